#include "social/posts/ScreenRecordController.h" // the registry knows the class from here
