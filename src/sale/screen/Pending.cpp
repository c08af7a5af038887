#include "gui/screen/StatusText.h"
#include "sale/bill/EqualSplit.h"
#include "sale/screen/SaleKeys.h"

bool Track_SplitPartExists(uint8_t, uint16_t) { return false; }
bool Reg_ReprintLastDocument(Sale& sale) {
    App_ShowMessage(sale.Event, StatusText::NoFunction);
    return false;
}
