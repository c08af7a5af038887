/*
 * Looks through a bill's rows before it is stored or closed, and asks for an employee's name. The
 * two checks leave the bill as it is; only the name entry writes to it.
 */
#include "sale/bill/BillChecks.h"

#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"
#include "data/records/Payments.h"
#include "gui/screen/Ask.h"

// A counter sale without rows passes, too. One row that is no payment, or whose payment can't be
// read, is enough for false.
bool Track_OnlyExcludedPayments(const TrackRecord& bill) {
    if (IsTableBill(bill)) return false;
    return std::ranges::all_of(Rows(bill), [](const TrackRow& row) {
        CPaymentCursor payment;
        return Is(row, RowType::Payment) && payment.Read(row.Item) && payment.Record.Gift;
    });
}

PriceCheck Track_CheckPricesBeforeStore(const TrackRecord& bill, Stringx& item) {
    // The first row with a fault decides; item is set only for a missing price.
    for (const TrackRow& row : Rows(bill)) {
        if (row.Amount == 0 && (row.PriceMissing || row.NoZeroPrice)) {
            CPluCursor plu;
            plu.Read(row.Item);
            item = plu.Name;
            return PriceCheck::PriceMissing;
        }
        if (Is(row, RowType::OpenCombo)) return PriceCheck::ComboOpen;
    }
    return PriceCheck::Passed;
}

void Track_EnterEmployeeName(TrackRecord& bill) {
    constexpr int most = 40;
    if (bill.EmployeeName[0]) return;
    const auto typed = AskText("Employee", "", most);
    if (!typed) return;
    const std::string_view text = typed->View();
    const size_t comma = text.find(',');
    // Only the first comma divides: "ab,cd,e" gives "ab" and "cd,e". Without one, all is the name
    // and the info is empty.
    const auto info = comma == text.npos ? std::string_view() : text.substr(comma + 1);
    Stringx(text.substr(0, comma)).CopyToBuffer(bill.EmployeeName, sizeof bill.EmployeeName - 1, '\0');
    Stringx(info).CopyToBuffer(bill.EmployeeInfo, sizeof bill.EmployeeInfo - 1, '\0');
}
