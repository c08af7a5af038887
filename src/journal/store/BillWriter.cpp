/*
 * Writes a bill that was closed, cancelled, settled in parts or voided to the journal as one
 * transaction, from heading to closing. The mode and the Voided flag decide which rows go in and
 * whether VAT, customer, shares and document follow. While the rows are built they gather in
 * BillMarks what only they can tell, so they must come before the document record and the closing,
 * which read those marks. What concerns the dispenser goes into a second transaction under the
 * same lock. The caller's bill is changed on the way: its stamp, till, service mode and journal
 * position.
 */
#include "core/Money.h"
#include "data/bill/RowUpkeep.h"
#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"
#include "data/promotions/GivenPromotions.h"
#include "data/records/Documents.h"
#include "data/records/Payments.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "journal/store/RowRecords.h"

#include <map>

namespace {

constexpr uint8_t EventMask = 31;

JournalEvent EventOf(const TrackRecord& bill, JournalMode mode) {
    // The order matters: a voided bill is a special one even if it was also offered, and a
    // cancellation keeps its own event although the bill was an offered one.
    if (bill.Voided) return JournalEvent::SpecialBill;
    if (mode != JournalMode::Cancellation && bill.ServiceMode == BillOffer::Whole) return JournalEvent::OfferedBill;
    if (mode != JournalMode::Cancellation && bill.ServiceMode == BillOffer::Self) return JournalEvent::SelfOfferedBill;
    // The event is in the low five bits of the mode, so a mode of 35 would give event 3.
    return static_cast<JournalEvent>(static_cast<uint8_t>(mode) & EventMask);
}

// What was signed keeps the time of its signature, also if its paper or a full disk has held it up.
void StampClosing(TrackRecord& bill) {
    if (!bill.ShortSignature[0]) Track_StampNow(bill);
    // Has to be filled before the closing is built, which compares the till of each payment with
    // it.
    if (!bill.EntryTerminal) bill.EntryTerminal = Setup().PosNumber;
}

JournalStamp ClosingOf(const TrackRecord& bill) {
    // Drops the seconds: 193005 becomes 1930. StampClosing must have run before.
    return {bill.StampDate, static_cast<uint32_t>(bill.StampTime / 100)};
}

// Without a reason, the same sort of event is something taken back, and goes into the main
// transaction instead.
bool IsRefund(const OrderEvent& event) { return !event.IsRound && event.RefundReason != 0; }

std::span<const OrderEvent> Events(const TrackRecord& bill) { return {bill.Events, bill.EventCount}; }

bool NeedsFollowUp(const TrackRecord& bill) {
    // A round for the dispenser is enough, even if nothing was refunded. The follow-up then has a
    // heading and a closing but no refund.
    const auto asks = [](const OrderEvent& event) { return IsRefund(event) || (event.IsRound && event.ForDispenser); };
    return std::ranges::any_of(Events(bill), asks);
}

void AddTakenBack(JournalTransaction& transaction, const TrackRecord& bill, BillMarks& marks, bool withTime = true) {
    uint16_t waiter = 0;
    // Events are read in their order, since a round names the operator for all that is taken back
    // behind it. After a round of waiter 4, one item taken back, a round of waiter 7 and another
    // item, the first counts for 4 and the second for 7. Before the first round the waiter is 0.
    for (const OrderEvent& event : Events(bill)) {
        if (event.IsRound && !event.ForDispenser) {
            waiter = event.Operator;
            Journal_BuildRound(transaction, waiter, withTime ? +event.RoundTime : 0u, event.OnScale);
        } else if (!event.IsRound && !IsRefund(event)) {
            Journal_BuildTakenBack(transaction, bill, event, waiter, marks);
        }
    }
}

void AddSplit(JournalTransaction& transaction, const TrackRecord& bill, JournalMode mode) {
    if (!bill.SplitId) return;
    auto& split = transaction.Add<JournalSplit>();
    split.SplitId = split.Index = bill.SplitId;
    split.Parts = bill.SplitParts;
    split.Quantity = bill.SplitParts;
    split.IsCopy = mode == JournalMode::SettledCopy;
}

// Its bill may be opened again, and others that had earned its new price with it taken back. 0: it has its own.
int32_t AmountBefore(const TrackRecord& bill, int item) {
    // Works out the full amount from the line and the rows attached to it. If the line now stands
    // at 900 and its full amount is 1000, the answer is 1000; if both are 1000, it is 0.
    const int32_t before = Line_FullAmount(Rows(bill).subspan(item, EndOfRun(bill, item, AttachedRows) - item));
    return before == static_cast<int32_t>(bill.Row[item].Amount) ? 0 : before;
}

void AddRows(JournalTransaction& transaction, const TrackRecord& bill, JournalMode mode, BillMarks& marks) {
    AddSplit(transaction, bill, mode);
    for (int i = 0; i < bill.RowCount; i++) {
        const TrackRow& row = bill.Row[i];
        // The payments of a bill settled in parts are written by AddSettledRows in the Settled
        // transaction, so the copy leaves them out.
        if (mode == JournalMode::SettledCopy && Is(row, RowType::Payment)) continue;
        const RowOrigin origin{.Waiter = WaiterOfRow(bill, row),
                               .RefundReason = static_cast<uint8_t>(bill.ReasonIndex),
                               .AmountBefore = LineRows(row) ? AmountBefore(bill, i) : 0};
        Journal_BuildRow(transaction, bill, row, origin, marks);
    }
    if (mode != JournalMode::SettledCopy) { // two blank payments end the rows in every journal
        for (int i = 0; i < 2; i++) Journal_BuildPayment(transaction, 0, 1, 0);
    }
    AddTakenBack(transaction, bill, marks);
}

// Of a bill that was settled in parts: what the parts were charged in place of the items, and the payments.
void AddSettledRows(JournalTransaction& transaction, const TrackRecord& bill, uint8_t textStore, BillMarks& marks) {
    constexpr uint16_t partCharge = 6; // its record of discounts and surcharges
    for (const TrackRow& row : Rows(bill)) {
        if (Is(row, RowType::FixedText)) Journal_BuildFreeText(transaction, row, textStore);
    }
    // Each VAT code that the parts were charged under becomes one surcharge row of quantity 1.
    // With 3000 under code 1 and 500 under code 2, two rows are written, and codes at zero add
    // none.
    for (uint8_t code = 0; bill.HasPartVat && code < std::size(bill.PartGross); code++) {
        if (!bill.PartGross[code]) continue;
        TrackRow charge{};
        charge.Type = RowType::FixedSurcharge;
        charge.Item = partCharge;
        charge.Quantity = 1;
        // Row amounts are stored unsigned. A negative one keeps its bits and has its sign again
        // when it is cast back to int32_t.
        charge.Amount = static_cast<uint32_t>(+bill.PartGross[code]);
        charge.VatCode = code;
        Journal_BuildRow(transaction, bill, charge, {}, marks);
    }
    for (const TrackRow& row : Rows(bill)) {
        if (!Is(row, RowType::Payment)) continue;
        Journal_BuildRow(transaction, bill, row, {}, marks);
        CPaymentCursor payment;
        // One payment that isn't cash, or whose record can't be read, clears the flag for the
        // whole bill, and no later payment sets it again.
        if (!payment.Read(row.Item) || !payment.Record.IsCash) marks.PaidFlag = false;
    }
}

// A bill that was voided as a whole: who did it, and all that was on it.
void AddVoidedRows(JournalTransaction& transaction, const TrackRecord& bill, BillMarks& marks) {
    constexpr RowTypes sold = LineRows + RowTypes{RowType::Covers};
    constexpr RowTypes written = sold + AdjustmentRows + CondimentRows + ModifierRows;
    uint16_t quantity = 0; // of what the kitchen didn't have yet
    int32_t amount = 0;
    Journal_BuildRound(transaction, bill.CurrentOperator, 0, false);
    // Each row is a copy, because its VAT code is changed below and the bill must keep its own.
    for (TrackRow row : Rows(bill)) {
        if (!written(row)) continue;
        // Only what was sold and not sent yet goes into the sums, and the quantity counts item
        // rows alone. An unsent item row of quantity 2 and amount 600 beside a sent one of 500
        // gives 2 and 600. Condiments, modifiers and adjustments are written but not summed.
        if (sold(row) && !row.Sent) {
            amount += static_cast<int32_t>(row.Amount);
            if (ItemRows(row)) quantity += row.Quantity;
        }
        const RowOrigin origin{.Waiter = WaiterOfRow(bill, row),
                               .VoidReason = static_cast<uint8_t>(bill.VoidReason),
                               .Ordered = row.Sent != 0,
                               .TakenBack = true};
        row.VatCode = NoVat;
        Journal_BuildRow(transaction, bill, row, origin, marks);
    }
    AddTakenBack(transaction, bill, marks, false);

    // AddSummary doesn't run for a voided bill, so its document record is made here. It has the
    // opening time in place of a document number, and the till that voids it rather than the one
    // of entry.
    auto& document = transaction.Add<JournalDocument>();
    document.Number = bill.OpenTime;
    document.Total = bill.RunningTotal;
    document.Terminal = Setup().PosNumber;
    if (quantity || amount) Journal_BuildSlotPayment(transaction, bill.CurrentOperator, quantity, amount);
}

struct MenuSale {
    uint16_t Waiter, Item, Share; // hundredths of a percent
    // Orders by waiter, item and share, as the key of a map needs it. The same item sold by two
    // waiters therefore makes two sums.
    auto operator<=>(const MenuSale&) const = default;
};
struct MenuSum {
    uint16_t Count = 0;
    int64_t Amount = 0;
};

// With what was added to it, and to its parts, and taken off.
int64_t AmountWithChanges(const TrackRecord& bill, int line) {
    const TrackRow& item = bill.Row[line];
    const auto belongs = [&](const TrackRow& row) {
        // The run goes on through rows that aren't lines, and through linked lines without a
        // commission. A linked line that has one ends the run, because MenuSums can count it by
        // itself. Without a link group, the next line ends it.
        return !LineRows(row) || (item.LinkGroup && row.LinkGroup == item.LinkGroup && !row.Commission);
    };
    int64_t amount = item.Amount;
    for (int i = line + 1; i < EndOfRun(bill, line, belongs); i++) {
        const int64_t change = bill.Row[i].Amount;
        // Only condiments and modifiers change the amount; linked lines and adjustments in the run
        // are passed over. A menu of 1200 with a condiment of 150 and a subtracting modifier of 50
        // comes to 1300.
        if ((CondimentRows + ModifierRows)(bill.Row[i])) amount += SubtractingRows(bill.Row[i]) ? -change : change;
    }
    return amount;
}

// What waiters earn by the items that have a commission of their own. Who gives one away earns nothing by it.
std::map<MenuSale, MenuSum> MenuSums(const TrackRecord& bill) {
    constexpr RowTypes menus{RowType::Item, RowType::Menu, RowType::ComboMenu};
    std::map<MenuSale, MenuSum> sums;
    for (int i = 0; i < bill.RowCount; i++) {
        const TrackRow& menu = bill.Row[i];
        CPluCursor item;
        if (!menus(menu) || !menu.Commission || Row_IsFree(menu) || !item.Read(menu.Item)) continue;
        const int64_t amount = AmountWithChanges(bill, i);
        // The commission is worked out for one piece and then multiplied, so rounding happens per
        // piece. Three for 1000 give a unit of 333; at 10 percent, stored as 1000, that is 33 each
        // and 99 in all, not 100. A quantity of 0 is never divided by.
        const int64_t unit = menu.Quantity > 1 ? Amount_DivRound(amount, menu.Quantity) : amount;
        MenuSum& sum = sums[{WaiterOfRow(bill, menu), menu.Item, item.Record.Commission}];
        sum.Count += menu.Quantity;
        sum.Amount += menu.Quantity * Amount_Percent(unit, item.Record.Commission);
    }
    return sums;
}

void AddShares(JournalTransaction& transaction, const TrackRecord& bill) {
    for (int slot = 0; slot < WaiterRoom; slot++) {
        // A slot is left out only if both of its shares are zero.
        if (!bill.WaiterShares[slot] && !bill.ItemShares[slot]) continue;
        auto& share = transaction.Add<JournalShare>();
        share.Waiter = bill.WaiterSlots[slot];
        share.First = share.Amount = bill.WaiterShares[slot];
        share.Second = bill.ItemShares[slot];
    }
    // The map hands the sums out sorted by its key, so their records come in that order, not in
    // the order of the rows.
    for (const auto& [sale, sum] : MenuSums(bill)) {
        auto& share = transaction.Add<JournalShare>();
        share.Waiter = sale.Waiter;
        share.MenuItem = share.Index = sale.Item;
        share.MenuShare = sale.Share;
        share.Vat = sale.Share;
        share.MenuCount = sum.Count;
        share.Quantity = sum.Count;
        share.Second = static_cast<int32_t>(sum.Amount);
    }
}

void AddCustomer(JournalTransaction& transaction, const TrackRecord& bill) {
    if (!bill.Customer) return;
    auto& customer = transaction.Add<JournalCustomer>();
    customer.Customer = bill.Customer;
    const auto text = Record_Text(BytesOf(bill.EmployeeInfo), 0, sizeof customer.Text);
    Stringx(text).CopyToBuffer(customer.Text, sizeof customer.Text, '\0');
    // The number is repeated only where the text leaves room for it and at least one byte more.
    // Were the field 40 bytes and the number 4, a text of up to 35 would allow it.
    if (text.size() < sizeof customer.Text - sizeof bill.Customer) customer.RepeatCustomer();
    customer.Vat = NoVat;
}

void AddDocument(JournalTransaction& transaction, const TrackRecord& bill, BillMarks& marks) {
    if (bill.ServiceMode == BillOffer::Whole) {
        auto& waiter = transaction.Add<JournalDocumentWaiter>();
        // The slot can be out of range when no waiter was noted. It is checked before it is used
        // as an index, and waiter 0 is recorded then.
        const bool isKnown = bill.SecondTotalSlot < WaiterRoom;
        waiter.Waiter = waiter.Index = isKnown ? +bill.WaiterSlots[bill.SecondTotalSlot] : uint16_t{0};
        waiter.Vat = NoVat;
    }
    CDocumentCursor type;
    const bool isKnown = type.Read(bill.DocumentType);
    marks.NoDocumentNumber = isKnown && type.Record.NoPrintProgressive;
    auto& document = transaction.Add<JournalDocument>();
    document.Type = bill.DocumentType;
    if (isKnown) type.Name.CopyTo(document.Name);
    document.Terminal = bill.EntryTerminal;
    document.Number = bill.CloseStamp;
    // A bill offered as a whole is worth nothing here. Who offered it is in the waiter record just
    // before.
    document.Total = bill.ServiceMode == BillOffer::Whole ? 0 : bill.RunningTotal;
    document.OnAccount = marks.OnAccount;
}

void AddSummary(JournalTransaction& transaction, const TrackRecord& bill, BillMarks& marks) {
    Journal_BuildVatRecords(transaction, bill);
    AddCustomer(transaction, bill);
    // Nobody earns a share of a bill offered to oneself.
    if (bill.ServiceMode != BillOffer::Self) AddShares(transaction, bill);
    AddDocument(transaction, bill, marks);
}

void AddSignatures(JournalTransaction& transaction, const TrackRecord& bill) {
    auto& signatures = transaction.Add<JournalSignatures>();
    std::copy_n(bill.PreviousSignature, sizeof signatures.Previous, signatures.Previous);
    std::copy_n(bill.ShortSignature, sizeof signatures.Own, signatures.Own);
}

void AddVoids(JournalTransaction& transaction, const TrackRecord& bill) {
    for (int slot = 0; slot < WaiterRoom; slot++) {
        if (!bill.VoidQuantities[slot] && !bill.VoidAmounts[slot]) continue;
        Journal_BuildSlotPayment(transaction, bill.WaiterSlots[slot], bill.VoidQuantities[slot],
                                 bill.VoidAmounts[slot]);
    }
}

void AddHotelCharge(JournalTransaction& transaction, const TrackRecord& bill) {
    if (!bill.HotelOrderNumber) return;
    auto& charge = transaction.Add<JournalHotelCharge>();
    std::copy_n(bill.RoomText, sizeof charge.Room, charge.Room);
    charge.Number = bill.HotelOrderNumber;
}

// One more than the stored counter: while that is 41, bills are written with period 42.
uint32_t CurrentPeriod() { return SystemData_GetCounter32(ReportPeriod::Day) + 1; }

// What was refunded at the dispenser, apart from the sale.
bool WriteFollowUp(const Held& held, TrackRecord bill, Journal journal) {
    // Works on a copy of the bill, so the reason set below doesn't reach the caller's. The sale is
    // already committed at this point, and the lock still held keeps other writers from getting
    // between the two.
    JournalTransaction transaction(held, journal);
    Journal_BuildHeading(transaction, bill, ClosingOf(bill));
    BillMarks marks;
    uint16_t waiter = 0;
    for (const OrderEvent& event : Events(bill)) {
        // Rounds of either sort change the waiter here, while AddTakenBack passes over those for
        // the dispenser.
        if (event.IsRound) waiter = event.Operator;
        if (!IsRefund(event)) continue;
        Journal_BuildRefund(transaction, bill, event, waiter, marks);
        // The closing takes its refund reason from the bill, so with several refunds the last
        // one's reason ends up there.
        bill.ReasonIndex = event.RefundReason;
    }
    return transaction.Commit(Journal_BuildClosing(transaction, bill, marks, JournalEvent::FollowUp, CurrentPeriod()));
}

} // namespace

bool Journal_WriteTrack(TrackRecord& bill, JournalMode mode, Journal journal, uint8_t textStore) {
    constexpr std::array notSales{JournalMode::Cancellation, JournalMode::SettledCopy, JournalMode::Settled};
    // Held until the function returns, so that the sale and its follow-up stay together in the
    // journal.
    const Held held(JournalLock);
    // Any mode outside the list is a sale and marks the day as not closed. This happens before the
    // transaction is built, and stays so if the commit fails.
    if (std::ranges::find(notSales, mode) == notSales.end())
        SystemData_Change([](SystemDataRecord& data) { data.DayClosed = 0; });

    // Has to come before the heading, which takes its closing time from the stamp.
    StampClosing(bill);
    JournalTransaction transaction(held, journal);
    Journal_BuildHeading(transaction, bill, ClosingOf(bill));
    BillMarks marks{.SlipChange = static_cast<uint32_t>(bill.SlipChange),
                    .HasEvents = bill.Voided || bill.EventCount != 0};
    if (bill.Voided) {
        AddVoidedRows(transaction, bill, marks);
    } else if (mode == JournalMode::Settled) {
        AddSettledRows(transaction, bill, textStore, marks);
    } else {
        AddRows(transaction, bill, mode, marks);
    }
    if (bill.Voided || mode == JournalMode::SettledCopy) {
        // The closing reads the service mode below. Without this, a settled copy of an offered
        // bill would be entered as offered once more. The caller's bill keeps the change.
        bill.ServiceMode = BillOffer::None;
    } else {
        AddSummary(transaction, bill, marks);
    }
    if (bill.PromotionCard) Journal_BuildCardRecords(transaction, JournalKind::BillCard, bill.PromotionCard, 0);
    AddSignatures(transaction, bill);
    AddVoids(transaction, bill);
    AddHotelCharge(transaction, bill);
    if (!transaction.Commit(Journal_BuildClosing(transaction, bill, marks, EventOf(bill, mode), CurrentPeriod())))
        return false;
    // Taken before the follow-up is written, so the bill points to its sale. If the follow-up then
    // fails, the answer is false although the sale is in the journal and this position is set.
    bill.JournalPosition = transaction.Place();
    return !NeedsFollowUp(bill) || WriteFollowUp(held, bill, journal);
}
