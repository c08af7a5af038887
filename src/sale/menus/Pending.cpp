#include "sale/menus/MenuExpansion.h"

bool Menu_ExpandHead(Sale&, int) { return true; }
