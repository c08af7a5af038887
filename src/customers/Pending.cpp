#include "customers/CustomerChooser.h"

CustomerChoice Customer_Screen(bool, bool) { return {}; }
