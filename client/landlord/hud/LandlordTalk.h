// How the landlord table says what its players say and throw.
#pragma once

#include "tables/TableGame.h"

extern const TableGame landlordTable;
