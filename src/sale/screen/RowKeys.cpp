/*
 * Carries out the keys that act on rows of the open bill: touching and scrolling, hold, seat,
 * printing, quantity, subtotal, discounts and promotions. Touching a line sets marks in sale.Bill,
 * and other keys look at these marks and at the number in sale.Entry to decide what they act on.
 * Afterwards they clear what is used up and redraw the list, often through EndRowKey, so marks and
 * number have to be read before that.
 */
#include "bill/KitchenSplit.h"
#include "bill/OrderRounds.h"
#include "bill/SalesDesk.h"
#include "bill/TrackTotals.h"
#include "data/bill/Courses.h"
#include "data/bill/RowMarks.h"
#include "data/bill/RowSearch.h"
#include "data/bill/RowUpkeep.h"
#include "data/bill/Rows.h"
#include "data/keys/KeypadLayout.h"
#include "data/promotions/PromotionRules.h"
#include "data/records/Discounts.h"
#include "data/records/Payments.h"
#include "data/records/TrackSetups.h"
#include "data/system/Dictionary.h"
#include "data/system/FeatureLimits.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "gui/input/Macros.h"
#include "gui/lists/PickList.h"
#include "gui/screen/Ask.h"
#include "gui/screen/Screen.h"
#include "gui/screen/StatusText.h"
#include "gui/widgets/EditField.h"
#include "print/PrintMessages.h"
#include "print/documents/DiscountVoucher.h"
#include "sale/bill/MarkedRows.h"
#include "sale/bill/RowSelection.h"
#include "sale/bill/SeatBills.h"
#include "sale/menus/MenuComposition.h"
#include "sale/order/LineKeys.h"
#include "sale/pay/Payments.h"
#include "sale/promotions/Promotions.h"
#include "sale/screen/KeyMessages.h"
#include "sale/screen/OrderView.h"
#include "sale/screen/SaleKeys.h"
#include "sale/screen/WaiterRights.h"
#include "sale/table/SendOrder.h"
#include "sale/table/SplitOff.h"

namespace {

constexpr uint16_t ListUp = 221;
constexpr uint32_t MostSeats = 63;

// Drops the marks and the typed number and sets the quantity back to 1, so callers take what they
// need first. The redraw comes last, to show the bill without marks.
void EndRowKey(Sale& sale) {
    Track_ClearMarks(sale.Bill);
    Reg_ResetEntry(sale.Event, sale.Entry);
    OrderView_Refresh(sale);
}

void ToggleHold(TrackRecord& bill, int row) {
    TrackRow& held = bill.Row[row];
    if (!held.OnHold && Row_IsStored(bill, row)) return; // the kitchen has it
    held.OnHold = !held.OnHold;
    bill.Changed = bill.OrderDue = 1;
}

// A course waits, or goes, as a whole. Gives the row behind it.
int ToggleCourse(TrackRecord& bill, int head) {
    constexpr RowTypes next{RowType::Course};
    const int end = EndOfRun(bill, head, [&](const TrackRow& row) { return !next(row); });
    // Remembered before the loop, because the head itself is toggled first. Rows that differ from
    // the head are skipped: if the course is held and one item is already released, that item
    // stays released and the others join it.
    const bool waits = bill.Row[head].OnHold;
    for (int i = head; i < end; ++i)
        if (bill.Row[i].OnHold == waits) ToggleHold(bill, i);
    // Worked out anew from the rows: with courses 2 and 3 held, releasing 2 leaves 3 here, and
    // releasing both leaves 0.
    bill.HoldFrom = 0;
    bill.OrderDue = 1;
    const int firstHeld = FindRow(bill, [](const TrackRow& row) { return Is(row, RowType::Course) && row.OnHold; });
    if (firstHeld >= 0) bill.HoldFrom = bill.Row[firstHeld].Course;
    return end;
}

bool ChangeQuantityOfMarked(Sale& sale) {
    sale.Entry.Quantity = static_cast<uint16_t>(sale.Entry.Number ? sale.Entry.Number : 1);
    sale.Entry.QuantityTaken = 1;
    const TrackRecord before = sale.Bill;
    const bool isDone = Reg_ChangeMarkedRows(sale);
    if (isDone) {
        Reg_SettleChange(sale, before);
        Track_Recompute(sale.Bill);
    }
    EndRowKey(sale);
    return isDone;
}

bool RepeatLastItem(Sale& sale) {
    if (!Track_RepeatLastItem(sale.Bill, sale.Entry) || sale.Bill.MarkedCount == 0) { // else the order would be sent
        EndRowKey(sale);
        return Refuse(sale, StatusText::WrongSequence);
    }
    return Reg_SendOrder(sale, false); // which changes marked rows as they were entered
}

// Items that make a menu together get its price: the marked ones, or those of the whole bill.
bool ComposeMenus(Sale& sale) {
    const bool hasMarks = sale.Bill.MarkedCount != 0;
    const bool composed = hasMarks ? Menu_ComposeMarked(sale) : Menu_ComposeTrack(sale.Bill, SystemData.PriceLevel);
    if (composed && sale.Bill.HasStockItems) Bill_HoldStock(sale.Bill);
    if (composed) OrderView_ScrollToEnd(sale);
    EndRowKey(sale);
    return composed || (!hasMarks && Refuse(sale, StatusText::WrongSequence));
}

// The whole bill as the kitchen reads it: equal lines become one.
void Compact(Sale& sale) {
    Track_ClearMarks(sale.Bill);
    // Unless the bill is kept, promotions come off before the folding, and they are reckoned again
    // on the folded rows.
    if (!sale.Bill.KeepBill) Promotions_TakeBack(sale.Bill); // else the guests were told what they owe
    Track_FoldEqualLines(sale.Bill);
    sale.Bill.Changed = 1;
    // Else the next press of the subtotal key would be refused as a repetition.
    sale.Entry.SubtotalShown = 0;
    Promotions_Reckon(sale.Bill);
    OrderView_ScrollToEnd(sale);
    OrderView_Refresh(sale);
}

// A discount that the guest takes home: the till prints a voucher for it.
bool PrintVoucher(Sale& sale, const CDiscountCursor& discount) {
    const RegEntry& entry = sale.Entry;
    const bool isWholePercent = !discount.Record.IsAmount && entry.DecimalState == Decimals::None;
    // Percentages are counted in hundredths: 10 becomes 1000, the same as 10.00 typed, and 10.5
    // becomes 1050.
    const int64_t typed = isWholePercent ? int64_t{entry.Number} * 100 : Reg_TypedAmount(entry);
    // Nothing typed takes the record's own value; if that is 0 as well, the operator is asked, and
    // no answer ends the key without a voucher.
    int32_t value = static_cast<int32_t>(RowAmount(typed ? typed : +discount.Record.Value));
    if (value == 0) value = AskAmount(Word("Amount").CStr(), MostAmount).value_or(0);
    Reg_ResetEntry(sale.Event, sale.Entry);
    if (value == 0) return false;
    const PrintOutcome outcome = DiscountVoucher_Print(sale.Bill, discount, value);
    if (!WasPrinted(outcome.Result)) return Refuse(sale, KeySays::PrintingError, {outcome.Fault()});
    // Booked only after the printing went well, so a printing error leaves no voucher in the
    // books; in training nothing is booked.
    if (!sale.Bill.Training) Sales().BookVoucher(sale.Bill.CurrentOperator, discount.Number, value);
    Print_Tell(outcome);
    return true;
}

} // namespace

bool Reg_TouchRow(Sale& sale) {
    const int row = SaleView().RowAt(sale.Event.Arg);
    if (row < 0) return false;
    Track_FoldFormerRounds(sale.Bill); // it may be taken back
    Track_MarkRow(sale.Bill, row - sale.Bill.ViewTop, false, MarkUnit::Line);
    sale.Entry.LineTouched = true;
    OrderView_Refresh(sale);
    return true;
}

bool Reg_ScrollKey(Sale& sale) {
    // The last top still fills the list: with 25 rows and 10 visible it is 15, so paging down from
    // 10 stops at 15, not 20. A bill shorter than the list stays at 0.
    const int visible = SaleView().List.VisibleRows, last = std::max(sale.Bill.RowCount - visible, 0);
    const int by = sale.Event.KeyId == ListUp ? -visible : visible;
    sale.Bill.ViewTop = static_cast<uint8_t>(std::clamp(sale.Bill.ViewTop + by, 0, last));
    if (sale.Bill.MarkedCount && sale.Entry.LineTouched) Reg_ResetEntry(sale.Event, sale.Entry); // it was for them
    Track_ClearMarks(sale.Bill); // the next key must not act on rows that nobody sees
    OrderView_Refresh(sale);
    return true;
}

bool Reg_HoldAndFireKey(Sale& sale) {
    constexpr RowTypes items =
        CondimentRows + ModifierRows +
        RowTypes{RowType::Item, RowType::Instruction, RowType::PairItem, RowType::TripleItem, RowType::ComboMenu};
    TrackRecord& bill = sale.Bill;
    for (int i = Track_FirstMarkedRow(bill); i >= 0 && i < bill.RowCount;) {
        if (bill.Row[i].Marked && Is(bill.Row[i], RowType::Course)) {
            // Jumps behind the course, as its marked items would otherwise be toggled a second
            // time and end as they began.
            i = ToggleCourse(bill, i);
        } else {
            if (bill.Row[i].Marked && items(bill.Row[i])) ToggleHold(bill, i);
            ++i;
        }
    }
    Track_HoldMenus(bill);
    EndRowKey(sale);
    return true;
}

bool Reg_SeatKey(Sale& sale) {
    TrackRecord& bill = sale.Bill;
    const bool typed = sale.Entry.DigitsTyped;
    // A typed number goes before the key's own, and 0 that was not typed asks for the next seat.
    // Both this and the line above must come before the reset, which clears them.
    const uint32_t seat = typed ? sale.Entry.Number : sale.Event.KeyId;
    Reg_ResetEntry(sale.Event, sale.Entry);
    if (!SysMode_FeatureEnabled(Feature::Seats) || seat > MostSeats) return Refuse(sale, StatusText::WrongSequence);
    if (bill.MarkedCount) {
        bool isMoved = false; // a discount stays with its line
        for (TrackRow& row : Rows(bill)) {
            // An attached row keeps the answer of the last row that is not attached, so it moves
            // only if both are marked.
            if (!AttachedRows(row)) isMoved = row.Marked;
            if (isMoved && row.Marked) row.Seat = seat;
        }
        bill.Changed = 1;
        Track_ClearMarks(bill);
    } else if (seat || typed) {
        bill.SplitCounter = seat;
    } else {
        // The seats go round: with 4 covers, 3 is followed by 4 and then by 1. Without covers the
        // round ends at MostSeats.
        const uint32_t most = bill.Covers ? std::min<uint32_t>(bill.Covers, MostSeats) : MostSeats;
        bill.SplitCounter = bill.SplitCounter >= most ? 1 : bill.SplitCounter + 1;
    }
    OrderView_Refresh(sale);
    return true;
}

bool Reg_ToggleMarkedRowsPrint(Sale& sale) {
    constexpr RowTypes printed = CondimentRows + RowTypes{RowType::Item};
    const uint32_t leftOut = TrackSetup_Of(sale.Bill.Kind).Record.DisabledPrinters; // rows name them from the beginning
    const auto isMeant = [=](const TrackRow& row) {
        // True when no printer is left once the disabled ones are taken away: with 2 disabled, a
        // mask of 2 or 0 qualifies, but a mask of 6 does not, as 4 remains.
        return row.Marked && printed(row) && !(row.PrinterMask & ~leftOut);
    };
    if (!AnyRow(sale.Bill, isMeant)) return RefuseMarked(sale, SaleSays::NotNow, {Word("only the whole order")});
    for (TrackRow& row : Rows(sale.Bill))
        if (isMeant(row)) row.Sent = !row.Sent;
    sale.Bill.Changed = sale.Bill.OrderDue = 1;
    EndRowKey(sale);
    return true;
}

bool Reg_QuantityKey(Sale& sale) {
    RegEntry& entry = sale.Entry;
    const bool isQuantity = entry.Number != 0 && entry.DecimalState == Decimals::None;
    const uint64_t pieces = Reg_TypedPieces(entry);
    // The limit holds for the product: a macro's 12 for each of 10 pieces makes 120, above 99.
    // Without digits the key goes on to its other meanings below.
    if (entry.DigitsTyped && (!isQuantity || pieces > MostQuantity)) {
        Macro_End(); // or it would sell one
        return isQuantity ? TellItem(sale, ItemResult::QuantityTooHigh) : Refuse(sale, SaleSays::WrongValue);
    }
    if (sale.Event.DoublePress) return sale.Bill.MarkedCount ? ChangeQuantityOfMarked(sale) : RepeatLastItem(sale);
    const bool wasPressed = !entry.DigitsTyped && entry.QuantityTaken; // too slowly for a double press
    if (wasPressed && sale.Bill.MarkedCount) {
        // The first press moved the number to Quantity and left 0 here, while
        // ChangeQuantityOfMarked reads Number. So "3" and two slow presses ask for 3 pieces.
        entry.Number = entry.Quantity;
        return ChangeQuantityOfMarked(sale);
    }
    if (wasPressed) return Refuse(sale, SaleSays::WrongValue);
    if (!entry.DigitsTyped) return ComposeMenus(sale);
    entry.Quantity = static_cast<uint16_t>(pieces);
    entry.PlainEcho = 1;
    entry.Number = 0;
    // Clears DigitsTyped in the same byte, so that a second press is not taken for a typed number;
    // QuantityTaken has to be set after it.
    entry.LastKey = 0;
    entry.QuantityTaken = 1;
    RegNumberField.Clear();
    RegNumberField.ShowAs(Stringx("|ix", {entry.Quantity}).View()); // no part of a code that is typed next
    return true;
}

bool Reg_SubtotalKey(Sale& sale) {
    if (sale.Event.DoublePress) {
        Compact(sale);
        return true;
    }
    if (sale.Entry.SubtotalShown) // the guest may have been told before a quick key that begins with it
        return Macro_IsPlaying() || Refuse(sale, StatusText::WrongSequence);
    if (sale.Bill.RowCount == 0) return false;
    Promotions_Reckon(sale.Bill); // the guest is told what he owes
    const bool added = LineAdded(Order_AddLineChecked(sale, LineKind::Subtotal));
    if (added) Promotions_TakeSubtotal(sale.Bill);
    Reg_ResetEntry(sale.Event, sale.Entry);
    // Reg_ResetEntry leaves this bit alone, so it is written here either way. Once set, another
    // single press adds no second subtotal until the bit is cleared.
    sale.Entry.SubtotalShown = added;
    OrderView_Refresh(sale);
    return added;
}

// The record's own value may have become an amount, or a percentage, since the key was made.
static Command AsRecorded(Command ofKey, const DiscountChargeRecord& record) {
    // The key only says whether it is a discount or a surcharge, the record whether it is an
    // amount: a PercentSurcharge key on an amount record becomes FixedSurcharge.
    const bool isDiscount = ofKey == Command::PercentDiscount || ofKey == Command::FixedDiscount;
    if (record.IsAmount) return isDiscount ? Command::FixedDiscount : Command::FixedSurcharge;
    return isDiscount ? Command::PercentDiscount : Command::PercentSurcharge;
}

// "2" before the key of a returned cup is how many the guest brings, with or without "x", not 0,02. Nothing: one, or
// another amount was typed.
static int PiecesTyped(const RegEntry& entry, const DiscountChargeRecord& record) {
    constexpr uint32_t mostOfADigit = 9;
    if (!record.IsAmount || record.Value <= mostOfADigit || entry.Price) return 0;
    if (entry.QuantityTaken) return entry.Number ? 0 : +entry.Quantity;
    // With a record value of 25, "2" means two pieces, while "12" is an amount of 12.
    const bool isDigit = entry.DecimalState == Decimals::None && entry.Number <= mostOfADigit && !Setup().AutoCents;
    return isDigit ? static_cast<int>(entry.Number) : 0;
}

bool Reg_AdjustmentKey(Sale& sale) {
    RegEntry& entry = sale.Entry;
    if (!MayOrTell(sale, Right::DiscountSurcharge)) return false;
    CDiscountCursor discount;
    const bool isNamed = discount.Read(sale.Event.KeyId);
    if (isNamed && discount.Record.Coupon) return PrintVoucher(sale, discount);
    auto code = static_cast<Command>(sale.Event.Code);
    const int pieces = isNamed ? PiecesTyped(entry, discount.Record) : 0;
    const bool takesOwnValue = isNamed && discount.Record.Value && !entry.Price && (pieces || !entry.Number);
    if (takesOwnValue) code = AsRecorded(code, discount.Record);
    const bool isAmount = code == Command::FixedDiscount || code == Command::FixedSurcharge;
    const bool wholeUnits = isAmount && Setup().AutoCents && !entry.PointTyped;
    entry.Record = sale.Event.KeyId;
    if (wholeUnits) entry.Number = RowAmount(int64_t{entry.Number} * 100);
    // Comes after the step to cents, so the record's value times the pieces replaces the number as
    // it is: 25 for 2 pieces gives 50.
    if (pieces) entry.Number = RowAmount(int64_t{discount.Record.Value} * pieces);
    const bool isSlip = code == Command::FixedDiscount && entry.Record == PaymentCoupon && Setup().BonusTicket;
    // Copied before the line is added and the entry is reset, as the messages below still need
    // both.
    const auto value = static_cast<int32_t>(entry.Number), due = sale.Bill.RunningTotal;
    const bool isForPaid = sale.Bill.PaidTotal != 0 && sale.Bill.MarkedCount == 0;
    const LineResult result = Order_AddLineChecked(sale, static_cast<LineKind>(code));
    if (!LineAdded(result) && isSlip && value > due)
        Tell(SaleSays::NotNow, {Stringx("|t |E > |E", {Word("Bonus Ticket"), value, due})});
    if (LineAdded(result)) entry.SubtotalShown = 0;
    Reg_ResetEntry(sale.Event, entry);
    OrderView_Refresh(sale);
    if (LineAdded(result)) return true;
    const bool lacksValue = value == 0 && due != 0 && !(isNamed && discount.Record.Value);
    if (lacksValue) return Refuse(sale, KeySays::NothingEntered);
    if (isForPaid && result == LineResult::NothingToDiscount) {
        const bool hasDeposit = AnyRow(sale.Bill, [](auto& row) { return Is(row, RowType::Payment) && row.Saved; });
        const char* way = hasDeposit ? "touch the item first" : "touch the payment, then CL";
        return Refuse(sale, SaleSays::NotNow, {Word(way)});
    }
    const bool isTooMuch = result == LineResult::DiscountTooHigh || result == LineResult::ValueRefused;
    return Refuse(sale, isTooMuch ? StatusText::ValueError : StatusText::WrongSequence);
}

namespace {

// Of those that are switched on; 0: none.
uint16_t ChoosePromotion() {
    std::vector<uint16_t> numbers;
    std::vector<Stringx> names;
    const auto rules = PromotionRules(); // others may load new ones meanwhile
    for (const PromotionRule& rule : *rules) {
        CPromotionCursor promotion;
        if (!promotion.Read(rule.Number) || !promotion.Record.Active) continue;
        numbers.push_back(rule.Number);
        names.push_back(Text(promotion.Record.Name));
    }
    if (numbers.empty()) Tell(SaleSays::NotFound, {Word("Promotion")});
    // A single active promotion is taken without asking. Both lists are filled in step, so the
    // picked row is an index into numbers; a cancelled choice gives 0.
    if (numbers.size() < 2) return numbers.empty() ? 0 : numbers.front();
    const auto row = PickList(names, {.Title = Word("Promotion")});
    return row ? numbers[static_cast<size_t>(*row)] : 0;
}

} // namespace

bool Reg_PromotionKey(Sale& sale) {
    if (!MayOrTell(sale, Right::DiscountSurcharge)) return false;
    const uint16_t ofKey = sale.Event.KeyId, promotion = ofKey ? ofKey : ChoosePromotion();
    if (promotion == 0) return false;
    // The promotion is tried on a copy, and sale.Bill takes it over only if a promotion row with
    // this number is in it.
    TrackRecord bill = sale.Bill;
    const bool hasRoom = Promotions_RunChosen(bill, promotion);
    const bool isGiven =
        AnyRow(bill, [=](const TrackRow& row) { return Is(row, RowType::Promotion) && row.Item == promotion; });
    // Asks the old bill but pays on the copy: if the bill was paid exactly, what is due after the
    // promotion is settled too, before the copy is taken over.
    if (Bill_IsPaidExactly(sale.Bill)) Bill_PayWhatIsDue(bill);
    if (isGiven) sale.Bill = bill; // else a pre-bill still holds
    OrderView_Refresh(sale);
    if (!hasRoom) return Refuse(sale, SaleSays::BillFull);
    CPromotionCursor of;
    of.Read(promotion);
    return isGiven || Refuse(sale, KeySays::EarnsNothing, {Text(of.Record.Name)});
}
