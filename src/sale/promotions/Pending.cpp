#include "sale/promotions/Promotions.h"

bool Promotions_RunAutomatic(Sale&) { return true; }
