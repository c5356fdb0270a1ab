// The anchors of the visible area, by the name that the table knows them by.
#pragma once

#include "framework/QELVisibleRect.h"

using VisibleRect = qel::QELVisibleRect;
