#include "sale/pick/MenuSelection.h"
#include "sale/pick/PaymentPick.h"

bool MenuSelect_Screen(Sale&, SelectionMode, bool) { return false; }
std::optional<PickedPayment> PaymentPick_Run(int32_t) { return std::nullopt; }
