/*
 * Takes a Sale and does nothing with it.
 */
#include "reports/PostedRequests.h"

void Report_HandlePostedRequest(Sale&) {}
