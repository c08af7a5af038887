#include "sale/promotions/Promotions.h"

bool Promotions_RunAutomatic(Sale&) { return true; }
void Promotions_RunChosen(Sale&, uint16_t) {}
