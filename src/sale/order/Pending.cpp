/*
 * Tells whether the bill has an open combo row, and changes nothing.
 */
#include "sale/order/ComboRows.h"

#include "data/bill/Rows.h"

bool Combo_ComposeRows(Sale& sale, bool) { return AnyRow(sale.Bill, RowTypes{RowType::OpenCombo}); }
