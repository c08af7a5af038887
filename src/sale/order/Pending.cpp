#include "sale/order/ComboRows.h"
#include "sale/order/SecondTotal.h"

#include "data/bill/Rows.h"
#include "data/keys/KeypadLayout.h"
#include "gui/screen/EventRecord.h"

OfferResult Reg_SecondTotalKey(Sale&, Point, uint16_t) { return OfferResult::Nothing; }
bool Combo_ComposeRows(Sale& sale, bool) {
    return AnyRow(sale.Bill, [](const TrackRow& row) { return Is(row, RowType::OpenCombo); });
}
RowChange Reg_VoidMarkedRows(Sale& sale) {
    const int visible = sale.Event.KeyLayerPanel ? sale.Event.KeyLayerPanel->VisibleRows : 0;
    return Track_VoidMarkedRows(sale.Bill, static_cast<uint8_t>(visible), sale.Bill.SavedRowCount);
}
