// How the poker tables say what their players say and throw.
#pragma once

#include "tables/TableGame.h"

extern const TableGame pokerTable;
