/*
 * Moves rows or a whole bill into the second total and back, by changing SecondTotal in the rows
 * and deriving the bill's ServiceMode from them. The key handler checks rights, lets the waiter
 * choose, divides what is only partly meant and hands over to Track_ChangeTotal, which works on
 * the bill without asking anything. Marks decide the path: with them each marked row changes sides
 * by itself, without them all rows go the same way. Promotions are freed before the change and
 * given again only after the totals are recomputed.
 */
#include "sale/order/SecondTotal.h"

#include "bill/Chronology.h"
#include "bill/DrinkCards.h"
#include "bill/TimedItems.h"
#include "bill/TrackSplit.h"
#include "bill/TrackTotals.h"
#include "bill/VoidLog.h"
#include "core/board/Buzzer.h"
#include "core/file/DataFolders.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/RowMarks.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/system/Dictionary.h"
#include "data/system/Rights.h"
#include "data/system/SystemData.h"
#include "gui/draw/IconFile.h"
#include "gui/input/OperatorKey.h"
#include "gui/screen/Modal.h"
#include "gui/widgets/Button.h"
#include "sale/menus/MenuComposition.h"
#include "sale/menus/PartPicker.h"
#include "sale/promotions/Promotions.h"
#include "sale/screen/SaleMessages.h"

#include <deque>

namespace {

constexpr Msg ConfirmOwnUse{39, "Do you confirm_your self-consume ?"};

// The values double as button ids, so the id in the event can be cast straight back to a choice.
enum class OfferChoice : uint16_t { Offer = 1, SelfConsume = 3, Cancel = 214 };
struct OfferedChoice {
    OfferChoice Value;
    int Icon;
};

// These rows never change sides, and they don't count when the bill is judged to be given in part
// or whole.
constexpr RowTypes Uncounted{RowType::Subtotal, RowType::Payment, RowType::Document, RowType::Course};

// Self-consumption is offered only for a counter sale without marks, payments or a pending table,
// so it never meets the path for marked rows. An empty result means that the waiter may do
// neither.
std::vector<OfferedChoice> ChoicesFor(const TrackRecord& bill, const WaiterRecord& waiter) {
    std::vector<OfferedChoice> choices;
    const bool isWholeCounterSale = IsCounterSale(bill) && bill.MarkedCount == 0 && SystemData.PendingTable == 0;
    if (May(waiter, Right::SelfConsume) && isWholeCounterSale && !AnyRow(bill, RowTypes{RowType::Payment}))
        choices.push_back({OfferChoice::SelfConsume, 46});
    if (May(waiter, Right::Offer)) choices.push_back({OfferChoice::Offer, 47});
    return choices;
}

// One below the other; each in the middle of its cell.
OfferChoice Choose(Point corner, std::vector<OfferedChoice> choices) {
    constexpr int width = 200, height = 150;
    choices.push_back({OfferChoice::Cancel, 48});
    const Modal over;
    // A deque doesn't move its elements when it grows at the end, so a button stays where it was
    // when it was shown.
    std::deque<CButton> buttons;
    for (const auto& [value, icon] : choices) {
        const Path picture = Icon_File(icon);
        const CImage size(picture);
        const int x = corner.X + (width - size.Width()) / 2;
        // The number of buttons made so far is the index of the cell: the second one, with a
        // picture 110 high, starts 150 + 20 below the corner.
        const int y = corner.Y + static_cast<int>(buttons.size()) * height + (height - size.Height()) / 2;
        buttons.emplace_back(ButtonSpec{.Value = static_cast<uint16_t>(value), .Box = {x, y, 0, 0}, .File = picture});
        buttons.back().Show();
    }
    EventRecord event;
    return RunModal([&]() -> std::optional<OfferChoice> {
        if (OperatorKey_WasTaken()) return OfferChoice::Cancel;
        if (!Event_Poll(event) || event.Code != EventCode::Button) return {};
        App_IdleWait();
        return static_cast<OfferChoice>(event.KeyId);
    });
}

// Of a row that stands for several combo menus the waiter chooses some. False: none, or there is no room for them.
bool Track_SplitMarkedComponents(TrackRecord& bill) {
    // Only a menu row of more than one piece needs the question; with none of these the marks
    // already say exactly what is meant, and the answer is true.
    const int menus = FindRowBack(bill, [](const TrackRow& row) {
        return row.Marked && Is(row, RowType::ComboMenu) && row.Quantity > 1 && !Row_IsPortion(row);
    });
    if (menus < 0) return true;
    const uint32_t parts = BillSplit_Choose(bill, menus, PartChoice::ToSplit);
    return parts && Track_SplitOffParts(bill, bill.Row[menus].LinkGroup, parts);
}

// False: the line is not divided until the kitchen knows what was taken off it.
bool DivideMarked(TrackRecord& bill, uint16_t quantity) {
    const int row = Track_FirstMarkedRow(bill);
    // Of a row of 5, quantity 2 splits the row, while 5 or 0 takes it as it is. Without a marked
    // row there is nothing to divide either.
    const bool isWhole = quantity == 0 || row < 0 || quantity == bill.Row[row].Quantity;
    return isWhole || Track_SplitRowQuantity(bill, row, quantity, true) == RowSplit::Done;
}

// A bill with a SplitId can change only through its marks, and the first marked row must have no
// ExtraSelection; the whole bill can't be switched then.
bool CanChange(const TrackRecord& bill) {
    if (bill.SplitId == 0) return true;
    const int marked = Track_FirstMarkedRow(bill);
    return marked >= 0 && bill.Row[marked].ExtraSelection == 0;
}

bool CanBeGiven(const TrackRow& row) { return !Uncounted(row) && !Row_IsForCards(row); }

// One given and one sold row make Rows, given rows alone make Whole. A bill with nothing but
// uncounted rows is None, as nothing in it was given.
BillOffer OfferOf(const TrackRecord& bill) {
    const auto isGiven = [](const TrackRow& row) { return CanBeGiven(row) && row.SecondTotal; };
    const auto isSold = [](const TrackRow& row) { return CanBeGiven(row) && !row.SecondTotal; };
    if (!AnyRow(bill, isGiven)) return BillOffer::None;
    return AnyRow(bill, isSold) ? BillOffer::Rows : BillOffer::Whole;
}

// A dish that was given away alone would be paid again once its whole menu is free.
void JoinTheirMenus(TrackRecord& bill) {
    for (TrackRow& row : Rows(bill)) {
        const auto isItsMenu = [&](const TrackRow& menu) {
            return menu.Marked && Is(menu, RowType::ComboMenu) && menu.LinkGroup == row.LinkGroup;
        };
        // Only a marked row whose menu is marked too takes over the menu's side. If the dish is
        // given (1) and the menu is not (0), the dish goes back to 0 first, and the toggle then
        // brings both to 1.
        const int menu = row.Marked && row.LinkGroup ? FindRow(bill, isItsMenu) : -1;
        if (menu >= 0) row.SecondTotal = bill.Row[menu].SecondTotal;
    }
}

void ChangeMarked(TrackRecord& bill) {
    // Has to come before the loop, which flips each row from the side it is on.
    JoinTheirMenus(bill);
    for (TrackRow& row : Rows(bill)) {
        // This reaches unmarked rows as well, so it stands before the test for marks.
        if (Row_IsForCards(row)) row.SecondTotal = 0; // is for the cards that are left
        if (!row.Marked || !CanBeGiven(row)) continue;
        if (row.SecondTotal)
            row.SecondTotal = 0;
        else
            Track_GiveAway(bill, row);
    }
    Track_NameGiver(bill);
    // Derived from all rows after the loop, since the unmarked ones decide between a part and the
    // whole.
    bill.ServiceMode = OfferOf(bill);
    if (bill.ServiceMode == BillOffer::Whole) bill.SecondTotalSlot = Track_GiverOfAll(bill);
}

void ChangeAll(TrackRecord& bill, bool selfConsumed) {
    // Only a bill that is given as a whole goes back to sold. One that is given in part is
    // completed by the key, not reversed.
    const bool isGiven = selfConsumed || bill.ServiceMode != BillOffer::Whole;
    // Must be worked out before the loop, which overwrites the flags that tell given rows from
    // sold ones. If waiter 3 gave some rows and waiter 5 has the bill now, the remaining rows get
    // 5 and the earlier ones keep 3.
    const bool givesRest = !selfConsumed && bill.ServiceMode == BillOffer::Rows &&
                           Track_GiverOfAll(bill) != bill.CurrentWaiterSlot; // then each line names its giver
    for (TrackRow& row : Rows(bill)) {
        if (Uncounted(row)) continue;
        if (givesRest && !row.SecondTotal) row.WaiterSlot = bill.CurrentWaiterSlot;
        row.SecondTotal = isGiven;
    }
    bill.ServiceMode = selfConsumed ? BillOffer::Self : OfferOf(bill);
    if (bill.ServiceMode == BillOffer::Whole)
        bill.SecondTotalSlot = givesRest ? Track_GiverOfAll(bill) : bill.CurrentWaiterSlot;
}

OfferResult Refuse(const Msg& message, OfferResult result, Args args = {}) {
    Tell(message, args);
    return result;
}

} // namespace

void Track_GiveAway(const TrackRecord& bill, TrackRow& row) {
    Track_StopTimer({&row, 1}); // a gift has a price, too
    row.SecondTotal = 1;
    row.WaiterSlot = bill.CurrentWaiterSlot;
    // Comes last, so that the row passed on already bears its new side and its giver.
    Chrono(bill, ChronoCode::ToSecondTotal, row);
}

void Track_ChangeTotal(TrackRecord& bill, bool selfConsumed) {
    // The whole bill is copied because the rows and sums are changed in place, and what is told at
    // the end needs the old state to compare with.
    const TrackRecord before = bill;
    // Kept in a variable, as the marks are cleared halfway and the last steps still depend on
    // them.
    const bool hasMarks = bill.MarkedCount != 0;
    Track_StopTimers(bill, hasMarks);
    // The promotions of marked rows are released while the marks still show which rows are meant;
    // the list is what allows them to be given again below.
    const auto lost = hasMarks ? Promotions_FreeMarked(bill) : std::vector<LostPromotion>();
    hasMarks ? ChangeMarked(bill) : ChangeAll(bill, selfConsumed);
    Track_ClearMarks(bill);
    if (bill.ServiceMode == BillOffer::Whole) Chrono(bill, ChronoRecord{ChronoCode::SelfConsumed});
    bill.Changed = 1;
    bill.KeepBill = 0; // the guest owes something else now
    Track_Recompute(bill);
    Promotions_GiveAgain(bill, lost);
    if (bill.Provisional) Track_TellLowerCharges(bill, before); // gifts are told without their service
    if (!hasMarks) return;
    if (bill.Provisional) Track_TellLostCards(bill, before);
    Track_RenewCardCharge(bill);
}

// Nothing is for an empty bill or an unknown operator. Done is returned for a refusal too, once
// the waiter has been told, so it doesn't prove that the bill was changed.
OfferResult Reg_SecondTotalKey(Sale& sale, Point menu, uint16_t quantity) {
    TrackRecord& bill = sale.Bill;
    CWaiterCursor waiter;
    if (bill.RowCount == 0 || !waiter.Read(bill.CurrentOperator)) return OfferResult::Nothing;

    const auto choices = ChoicesFor(bill, waiter.Record);
    if (choices.empty()) return Refuse(SaleSays::NotAllowed, OfferResult::Done, {Waiter_Lacking(waiter, Right::Offer)});
    if (!CanChange(bill)) return Refuse(SaleSays::NotNow, OfferResult::Done);

    const OfferChoice choice = Choose(menu, choices);
    if (choice == OfferChoice::Cancel) return OfferResult::Cancelled;
    if (choice == OfferChoice::SelfConsume && !Confirm(ConfirmOwnUse)) return OfferResult::Cancelled;
    // Taken before any row is divided, so that the menus are composed later against the bill as
    // the waiter found it.
    const TrackRecord before = bill;
    const bool isOfMenu = AnyRow(bill, [](const TrackRow& row) { return row.Marked && Is(row, RowType::ComboMenu); });
    // With a marked combo menu the typed quantity is not used: the waiter picks the parts himself.
    const bool isDivided = isOfMenu ? Track_SplitMarkedComponents(bill) : DivideMarked(bill, quantity);
    if (!isDivided) {
        Buzzer_BeepLong();
        // Marked pieces with a RoundQuantity explain the refusal better than the general reason,
        // so they come first.
        const bool isDue = AnyRow(bill, [](const TrackRow& row) { return row.Marked && row.RoundQuantity; });
        const Stringx why = isOfMenu ? Stringx("") : Word("it can't be divided so"); // or he has chosen none
        return Refuse(SaleSays::NotNow, OfferResult::Cancelled, {isDue ? Word("send the order first") : why});
    }
    Track_ChangeTotal(bill, choice == OfferChoice::SelfConsume);
    Menu_ComposeRest(bill, before);
    return OfferResult::Done;
}
