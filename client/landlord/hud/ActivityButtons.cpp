#include "landlord/table/BaseGameLayer.h"

void BaseGameLayer::viewResultBtns(bool useCache) {}
