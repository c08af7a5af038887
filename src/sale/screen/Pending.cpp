#include "sale/order/ItemEntry.h"
#include "sale/screen/OperatorKey.h"
#include "sale/screen/SalesScreen.h"
#include "sale/screen/ScannedCode.h"

ItemResult Reg_EnterPlu(Sale&, bool) { return ItemResult::NotFound; }
bool Reg_WeighItem(Sale&, uint16_t) { return false; }
bool Reg_OperatorKey(Sale&, uint16_t) { return false; }
bool Reg_ScannedCode(Sale&) { return false; }
void SalesScreen_Run(Sale&) {}
