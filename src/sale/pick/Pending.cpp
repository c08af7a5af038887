#include "sale/pick/MenuSelection.h"

bool MenuSelect_Screen(Sale&, SelectionMode, bool) { return false; }
