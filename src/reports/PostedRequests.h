// Requests that others have left for the till that shows its screens: alarms, and reports that a server orders.
#pragma once

#include "sale/screen/Sale.h"

void Report_HandlePostedRequest(Sale&);
