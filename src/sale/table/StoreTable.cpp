/*
 * Works out what storing a table comes to and returns the step that the caller takes next. Without
 * a number the bill is ordered and stored. With one it goes to payment in so many documents, or to
 * the split menu on a reduced board or a double press. The checks come first, and a refusal there
 * leaves the rows alone; from Track_OrderHeld on the bill itself is changed. The number lives in
 * the entry, so each path reads it before it resets the entry.
 */
#include "sale/table/StoreTable.h"

#include "bill/SalesDesk.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/Courses.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"
#include "data/system/Dictionary.h"
#include "data/system/Rights.h"
#include "data/system/SystemData.h"
#include "gui/screen/EventRecord.h"
#include "platform/BoardTraits.h"
#include "sale/bill/RowSelection.h"
#include "sale/close/CloseMessages.h"
#include "sale/pay/Adjustments.h"
#include "sale/pay/BillCustomer.h"
#include "sale/pay/PaymentCheck.h"
#include "sale/screen/KeyMessages.h"
#include "sale/screen/OrderView.h"
#include "sale/screen/WaiterRights.h"
#include "sale/table/SendOrder.h"
#include "sale/table/split/TableSplit.h"

namespace {

// From 10 to 15 documents the waiter is asked first; 16 and more are refused.
constexpr uint32_t MostDocuments = 15, AskedFrom = 10;

// For a path that is done with the entry. ScreenParam is set before this call where the next
// screen needs it, and has to survive the reset.
StoreStep End(Sale& sale, StoreStep step) {
    Reg_ResetEntry(sale.Event, sale.Entry);
    return step;
}

// The message is shown here, so the caller gets Refused and has nothing more to say.
StoreStep RefuseFor(Sale& sale, const Msg& why, const Stringx& what) {
    Refuse(sale, why, {what});
    return StoreStep::Refused;
}

// A key with an id counts as a number as well, even when nothing was typed: CountDocuments then
// takes 1.
bool HasNumber(const Sale& sale) {
    const bool quantity = sale.Entry.PlainEcho && sale.Entry.Quantity;
    return sale.Entry.Number != 0 || quantity || sale.Event.KeyId != 0;
}

// Nothing when the price of each item is known.
std::optional<StoreStep> WhatIsUnpriced(Sale& sale) {
    const int weight = Track_FindOpenItemSurcharge(sale.Bill), unpriced = Track_FindItemNeedingPrice(sale.Bill);
    // The open surcharge stands below the item it belongs to, so the search runs back from it:
    // with the surcharge in row 5 and its item in row 3, row 3 is named. Without such a surcharge
    // this is -1.
    const int unweighed = weight < 0 ? -1 : Track_FindTypeBackward(sale.Bill, RowType::Item, weight);
    if (unweighed < 0 && unpriced < 0) return {};
    // When both are missing, the weight is told first.
    const TrackRow& row = sale.Bill.Row[unweighed < 0 ? unpriced : unweighed];
    CPluCursor waiting;
    waiting.Read(row.Item);
    if (unweighed < 0) return RefuseFor(sale, WhyUnpriced(row), waiting.Name);
    return RefuseFor(sale, SaleSays::NotNow, Stringx("|t (|t)", {waiting.Name, Word("No Weight")}));
}

StoreStep PrepareSplit(Sale& sale) {
    constexpr RowTypes seats{RowType::Covers, RowType::Course};
    const TrackRecord& bill = sale.Bill;
    const uint32_t parts = sale.Entry.Number;
    // A total of 0 doesn't prove that the bill is empty, as rows may cancel out. Only one that
    // holds nothing but covers and courses has no sales.
    const bool hasSales = bill.RunningTotal || AnyRow(bill, [&](const TrackRow& row) { return !seats(row); });
    if (bill.SplitParts || !hasSales) return End(sale, StoreStep::NotNow);
    if (parts > MostSplitParts) return RefuseFor(sale, SaleSays::ValueRefused, "");
    if (parts < 2) return End(sale, StoreStep::NothingToSay);
    // Kept for the split menu before the reset clears the entry. From here on the number of parts
    // is at least 2.
    sale.Event.ScreenParam = static_cast<uint16_t>(parts);
    Reg_ResetEntry(sale.Event, sale.Entry);
    if (Track_HasOpenCombo(bill)) return StoreStep::OpenCombo;
    // The bill that is divided is the stored one: what was changed or taken back since would be forgotten.
    if (Track_FirstUnsavedRow(bill) >= 0 || bill.Changed) return StoreStep::NotStored;
    return WhatIsUnpriced(sale).value_or(StoreStep::ToSplitMenu);
}

// Nothing when the bill may be divided among so many documents.
std::optional<StoreStep> WhatIsMissing(Sale& sale) {
    Stringx item;
    switch (Track_CheckPricesBeforeStore(sale.Bill, item)) {
    case PriceCheck::OpenCombo: return RefuseFor(sale, SaleSays::NotNow, item);
    case PriceCheck::NoPrice: return RefuseFor(sale, KeySays::NeedsPrice, item);
    case PriceCheck::Passed: break;
    }
    // Passing the price check is not enough: an item may still wait for its weight.
    return WhatIsUnpriced(sale);
}

// Storing needs one right, finalizing in documents needs both.
bool MayStore(const TrackRecord& bill, bool inDocuments) {
    const WaiterRecord waiter = CurrentWaiter(bill);
    return May(waiter, Right::Finalize) && (!inDocuments || May(waiter, Right::CompleteMenu));
}

// 0: not so many.
uint8_t CountDocuments(Sale& sale) {
    const TrackRecord& bill = sale.Bill;
    // A number that was typed wins over the default of 1, and a quantity with a plain echo wins
    // over both.
    uint32_t documents = sale.Entry.Number ? sale.Entry.Number : 1;
    if (sale.Entry.PlainEcho) documents = sale.Entry.Quantity;
    const bool owesNothing = bill.RowCount == 1 && Is(bill.Row[0], RowType::Covers) && bill.RunningTotal == 0;
    if (owesNothing || documents > MostDocuments) return Refuse(sale, SaleSays::ValueRefused);
    static constexpr Msg sure{80, "Are you sure to finalize_|t documents ?"};
    // Below 10 the question is never put, as the first half of the condition settles it.
    const bool isSure = documents < AskedFrom || Confirm(sure, {Stringx(static_cast<int>(documents))});
    return isSure ? static_cast<uint8_t>(documents) : uint8_t{0};
}

// The entry is not reset on this path: InUse carries the number of documents to the payment. A
// bill that is already paid by parts keeps its total and its count, or the parts paid so far would
// be lost from them.
StoreStep PreparePayment(Sale& sale, uint8_t documents) {
    TrackRecord& bill = sale.Bill;
    sale.Entry.InUse = documents;
    if (!bill.PaysByParts) {
        bill.PartsTotal = static_cast<uint32_t>(bill.RunningTotal);
        bill.PartsClosed = 1;
    }
    return StoreStep::ToPayment;
}

// The part of a table goes back to the rest of it, with what was added, before it is shared.
StoreStep ReturnPart(Sale& sale, bool inDocuments) {
    // ScreenParam tells the table screen what comes next: 0 is plain storing, 3 is three
    // documents.
    const uint8_t documents = inDocuments ? CountDocuments(sale) : uint8_t{0};
    if (inDocuments && documents == 0) return End(sale, StoreStep::NothingToSay);
    sale.Event.ScreenParam = documents;
    return End(sale, StoreStep::ToTableScreen);
}

} // namespace

StoreStep Reg_StoreTable(Sale& sale) {
    TrackRecord& bill = sale.Bill;
    const bool inDocuments = HasNumber(sale);
    if (inDocuments && (Board().Reduced || sale.Event.DoublePress)) return PrepareSplit(sale);
    if (inDocuments) {
        if (const auto missing = WhatIsMissing(sale)) return *missing;
    }
    // Stands before the checks of discount and rights, and before anything is ordered, so a part
    // goes back without them.
    if (SystemData.PendingTable) return ReturnPart(sale, inDocuments);
    if (!inDocuments && Track_IsDiscountedAsWhole(bill)) // a regular takes his along: he is named again on his part
        return RefuseFor(sale, SaleSays::NotNow,
                         Word(Bill_IsForRegular(bill) ? "first 0, Customer" : "the whole bill has a discount"));
    if (!MayStore(bill, inDocuments)) {
        Reg_ResetEntry(sale.Event, sale.Entry);
        // Names the right that is lacking: Finalize when that one is missing, otherwise it can
        // only be CompleteMenu.
        TellNotAllowed(sale, May(CurrentWaiter(bill), Right::Finalize) ? Right::CompleteMenu : Right::Finalize);
        return StoreStep::Refused;
    }
    const uint8_t documents = inDocuments ? CountDocuments(sale) : uint8_t{0};
    if (inDocuments && documents == 0) return End(sale, StoreStep::NothingToSay); // and dishes that wait still do
    if (inDocuments && !bill.PaysByParts && !Fidelity_IsCovered(bill)) {
        OrderView_Refresh(sale); // the guests see what they owe now
        Bill_TellPayments(PaymentCheck::NotPaid);
        return End(sale, StoreStep::Refused);
    }
    if (inDocuments) Track_OrderHeld(bill);
    Track_AddKindCharge(bill); // of one that was brought here from the counter
    Order_GroupCourses(bill);
    // Charge and grouping come before this, so that they are in what is ordered. No value means
    // that all went well, an empty text that the bill was not stored, and another text is what the
    // print error names.
    const auto silent = Sales().OrderWhatIsNew(bill);
    if (silent && silent->IsEmpty()) return StoreStep::NotStored;
    // Also after a print error, but not when nothing was stored: then the new rows must go on
    // counting as new.
    bill.SavedRowCount = bill.RowCount; // who thinks better of paying may still take some of it back
    if (silent) return RefuseFor(sale, CloseSays::PrintError, *silent);
    return inDocuments ? PreparePayment(sale, documents) : StoreStep::ToTableScreen;
}
