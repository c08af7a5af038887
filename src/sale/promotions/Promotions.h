// Promotions find what on the bill earns a better price.
#pragma once

#include "sale/screen/Sale.h"

bool Promotions_RunAutomatic(Sale&); // false: the operator was asked to choose, and did not
void Promotions_RunChosen(Sale&, uint16_t promotion);
