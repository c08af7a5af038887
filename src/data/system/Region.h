// What follows from the country that the till stands in.
#pragma once

#include "data/system/SetupRecord.h"

void App_SetNumberStyleForCurrency(Region); // how all amounts are printed from now on
