/*
 * Answers each request to show a condiment page with false.
 */
#include "sale/keypages/CondimentPage.h"

bool CondimentPage_Show(Sale&, uint16_t) { return false; }
