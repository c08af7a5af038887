// Orders and payments. A terminal that misses its answer asks again: nothing may happen twice.
#include "handheld/orders/OrderDedup.h"
#include "handheld/orders/Services.h"

#include "bill/Chronology.h"
#include "bill/DrinkCards.h"
#include "bill/ItemPrices.h"
#include "bill/PortionMasks.h"
#include "bill/SalesDesk.h"
#include "bill/SpareRoom.h"
#include "bill/TrackPayments.h"
#include "bill/TrackTotals.h"
#include "bill/VoidLog.h"
#include "bill/stock/StockControl.h"
#include "customers/cards/TicketCheck.h"
#include "data/bill/RowMarks.h"
#include "data/bill/RowSearch.h"
#include "data/bill/RowUpkeep.h"
#include "data/bill/Rows.h"
#include "data/records/Documents.h"
#include "data/records/Modifiers.h"
#include "data/system/FeatureLimits.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "handheld/download/MasterLists.h"
#include "handheld/orders/HandheldDesk.h"
#include "handheld/orders/OrderImport.h"
#include "handheld/orders/OrderRows.h"
#include "link/Requests.h"
#include "link/protocol/OlderTills.h"
#include "link/protocol/RoutedBill.h"
#include "net/client/BillInHand.h"
#include "sale/bill/RowSelection.h"
#include "sale/close/BillAlarms.h"
#include "sale/close/Closing.h"
#include "sale/close/Issue.h"
#include "sale/menus/MenuComposition.h"
#include "sale/menus/MenuExpansion.h"
#include "sale/menus/PartPicker.h"
#include "sale/pay/Adjustments.h"
#include "sale/pay/BillCustomer.h"
#include "sale/pay/PaymentCheck.h"
#include "sale/pay/Payments.h"
#include "sale/promotions/Promotions.h"
#include "sale/screen/WaiterRights.h"
#include "sale/table/PriceLists.h"

namespace {

struct Verdict {
    bool IsAck;
    HxuStatus Status = HxuStatus::Done;
};
constexpr Verdict Taken{true}, Refused{false}, NoRoom{true, HxuStatus::NoRoom}, NoStock{true, HxuStatus::NoStock},
    Held{true, HxuStatus::Held};

Verdict VerdictOn(ImportResult refusal) {
    if (refusal == ImportResult::SoldOut) return NoStock;
    return refusal == ImportResult::NoRoom ? NoRoom : Refused;
}
Verdict VerdictOn(Kept order) {
    if (order == Kept::NoStock) return NoStock;
    return order == Kept::Yes ? Taken : Refused;
}
bool IsTaken(Verdict verdict) { return verdict.IsAck && verdict.Status == HxuStatus::Done; }

struct SentOrder {
    const HxuRequest& Request;
    const HxuOrder& Order;
    const Holder From = Holder_Of(Request.Head, Order.Waiter);

    BillKey Place() const { return {HandheldBills().KindOf(Request.Head, Order), Order.Number}; }
    uint16_t Number() const { return HxuOrder_Number(Request.Head, BytesOf(Order)); }
    const TrackRecord* Unheard() const { return HxuOrderDedup_Unheard(Request.Head, Order); }

    // Also when this till has started anew since.
    bool IsKnown() const {
        return !HxuOrderDedup_CountsAnew(Request.Head, Order) && HandheldBills().Knows(From, Number());
    }

    void Release(const TrackRecord& bill) const { HandheldBills().Release({bill.Kind, bill.Number}, From); }

    // NoAnswer: neither has its terminal one, and asks again.
    template<class Change> Kept Once(const TrackRecord& bill, Change change) const {
        HxuOrderDedup_Announce(Request.Head, Order, {bill.Kind, bill.Number});
        const Kept kept = change();
        HxuOrderDedup_Record(Request.Head, kept == Kept::Yes);
        if (kept == Kept::NoAnswer) HxuOrderDedup_KeepUnheard(Request.Head, Order, bill);
        return kept;
    }
};

// With what is on them by now. The rest is paid in cash. False: nobody knows what that is.
bool PayWithCards(TrackRecord& bill) {
    if (bill.CardIndex == 0) return true;
    Bill_AddTruncationRows(bill);
    return Track_RedistributeCardPayments(bill, Card_Credit) != CardResult::NotConfirmed;
}

// An invoice or an account needs its customer, whom a terminal can't name.
bool TakeDocument(TrackRecord& bill, uint16_t number) {
    CDocumentCursor document;
    CWaiterCursor waiter;
    if (!document.Read(number) || !IsForHandhelds(document) || document.Record.Suspended) return false;
    if (!waiter.Read(bill.CurrentOperator)) return false;
    if (!Track_IsComplete(bill)) return false;
    const bool isPractice = document.Record.TrainingDocument;
    const bool isOwed = AnyRow(bill, [](const TrackRow& row) { return row.Saved; });
    if (bill.Training && !isPractice) return false; // its number would be missing among the sales
    if (isPractice && !bill.Training && (isOwed || !May(waiter.Record, Right::AllowTraining))) return false;
    bill.Training = isPractice;
    bill.DocumentType = number;
    if (!Bill_SettleUnseen(bill, !document.Record.NoFinalize)) return false;
    if (document.Record.NoFinalize) return Document_PreBillsAreOn();
    if (bill.ServiceMode < BillOffer::Whole && Track_HasPayment2(bill)) return false; // nobody would owe it
    const bool hasSales = AnyRow(bill, LineRows);
    return !(hasSales && Bill_IsWorthNothing(bill)) && PayWithCards(bill) && Track_PayRestInCash(bill);
}

// What was taken off for points that were spent elsewhere meanwhile. Nobody can be asked: the paper tells what is due.
void TakeBackSpentPoints(TrackRecord& bill, const HxuOrder& order) {
    if (HxuOrder_CloseDocument(order)) Fidelity_IsCovered(bill);
}

void DropTakenBack(TrackRecord& bill) {
    DropRows(bill, [](const TrackRow& row) { return row.Marked; });
    Track_Recompute(bill);
}

bool HasStock(TrackRecord bill) { return !bill.HasStockItems || Stock().CheckTrack(bill); }

bool Fits(const HxuOrder& order, const TrackRecord& bill, char terminalKind) {
    const int mostRows = terminalKind == 'C' ? JoinedRows : JoinedRows / 2;
    if (order.Replaces || bill.RowCount == 0) return true;
    return bill.RowCount + order.RowCount <= mostRows && bill.ExtraRecordCount + order.NoteCount <= TextRoom;
}

// Those that a terminal has added to a menu on the bill share its link, and the till could only take back all of them.
void LinkMenusApart(TrackRecord& bill) {
    std::array<uint32_t, 256> known{};
    for (int i = 0; i < bill.RowCount; ++i) {
        const TrackRow menu = bill.Row[i];
        if (!Is(menu, RowType::ComboMenu)) continue;
        const uint32_t earlier = std::exchange(known[menu.LinkGroup], known[menu.LinkGroup] | menu.Parts);
        const uint32_t own = menu.Parts & ~earlier;
        if (earlier && own) Track_SplitOffParts(bill, menu.LinkGroup, own);
    }
    Track_ClearMarks(bill);
}

// A terminal may name the price list of a menu itself, whose dishes come behind it.
void TaxDishesOfNewLists(TrackRecord& bill) {
    for (const TrackRow& row : Rows(bill)) {
        const bool isOfMenu = ModifierRows(row) && !row.Saved && row.LinkGroup && row.MenuPosition == 0;
        const auto list = isOfMenu ? Modifier_PriceLevel(row.Item) : std::nullopt;
        if (list) Menu_TaxDishes(bill, row, *list);
    }
}

// Of what the guests may have paid. New lines on the same order don't hide it.
void TellLowerService(TrackRecord& bill, const TrackRecord& before) {
    Track_Recompute(bill); // or the voids would tell it again
    if (!bill.Provisional) return;
    const ChronoAside ofTheBill;
    TrackRecord known = bill;
    bool isNew = false;
    DropRows(known, [&](const TrackRow& row) {
        if (!AttachedRows(row)) isNew = LineRows(row) && !row.Saved;
        return isNew && !Row_IsForBill(row);
    });
    Track_Recompute(known);
    Track_TellLowerCharges(known, before);
    Track_TellLostCards(known, before); // that were given away
    Track_TakeVoidLog(bill, known);
}

// Whatever can refuse the order comes before the voids, of which the stock hears at once.
Verdict PutOnto(TrackRecord& bill, const HxuOrder& order, char terminalKind) {
    const uint16_t document = HxuOrder_CloseDocument(order);
    if (bill.PaysByParts) return Held; // by the till where its guests pay
    if (order.RowCount == 0) return Refused;
    if (bill.RowCount == 0 && order.Row[0].Type == RowType::Document) return Refused; // it has been paid meanwhile
    if (!Fits(order, bill, terminalKind) || (bill.RowCount == 0 && !SpareRoom_IsLeft())) return NoRoom;
    Track_FoldFormerRounds(bill); // something may be taken back
    const TrackRecord before = bill;
    const auto [imported, payments, changedGroups] = HxuOrder_ImportRows(order, bill);
    if (imported != ImportResult::Done) return VerdictOn(imported);
    if (!Menu_ExpandPendingRows(bill)) return NoRoom;
    if (!HasStock(bill)) return NoStock;
    TakeBackSpentPoints(bill, order);
    const auto isPaid = [&](TrackRecord& paid) {
        if (!payments.empty() && !Promotions_GiveUnseen(paid)) return false;
        return HxuOrder_AddPayments(order, payments, paid) && (!document || TakeDocument(paid, document));
    };
    const auto canBePaid = [&](TrackRecord trial) {
        const ChronoAside ofTheBill;
        DropTakenBack(trial);
        const bool isBelowZero = trial.RunningTotal < std::min(+before.RunningTotal, 0); // by its discounts
        return !isBelowZero && isPaid(trial);
    };
    if (!canBePaid(bill)) return Refused;
    Track_KeepMenuPrices(bill, before); // which holds also when what was taken back has gone
    TellLowerService(bill, before);
    const bool isStillMade = !document && !bill.Provisional; // later it is only about money
    uint32_t unheard = 0;
    if (isStillMade) unheard = Track_MakeAgainIf(bill, [](const TrackRow& row) { return row.Marked != 0; });
    if (const ImportResult voided = HxuOrder_VoidCancelled(bill); voided != ImportResult::Done)
        return VerdictOn(voided);
    TaxDishesOfNewLists(bill);
    Menu_SellAsDishes(bill, before, PriceList_Of(bill, order.Waiter));
    LinkMenusApart(bill);
    if (Setup().AutoFrenchMenu) Menu_DissolveDear(bill, before, PriceList_Of(bill, order.Waiter));
    if (!document) unheard |= Track_MakeAgainIf(bill, [](const TrackRow& row) { return !row.Saved; });
    Promotions_GiveAnew(bill, changedGroups);

    if (Setup().AutoFrenchMenu) Menu_ComposeTrack(bill, PriceList_Of(bill, order.Waiter));
    Track_OrderModifiersAfterItems(bill);
    Promotions_GiveUnseen(bill);
    Track_AddKindCharge(bill);
    Track_RenewCardCharge(bill);
    Track_Recompute(bill);
    bill.DocumentType = 0;
    Track_StampNow(bill);
    if (!isPaid(bill)) return Refused;
    if (unheard) Kitchen_Alarm(bill, Kitchen_Names(unheard));
    return Taken;
}

// An order that the server had already is only closed.
Verdict CloseIfAsked(TrackRecord& bill, const HxuOrder& order) {
    const uint16_t document = HxuOrder_CloseDocument(order);
    TakeBackSpentPoints(bill, order);
    return !document || TakeDocument(bill, document) ? Taken : Refused;
}

bool OnlyTakesBack(const HxuOrder& order) {
    const auto isNews = [](const HxuOrderRow& row) { return !FollowsInOrder(row) && !row.IsCancelled(); };
    return order.RowCount && std::ranges::none_of(order.Rows(), isNews);
}

// Over: it was served, and others may sit there by now. Stored: only its document is missing.
enum class Standing : uint8_t { New, Outdated, Stored, Over };

Standing StandingOf(const SentOrder& sent, bool isKnown, const TrackRecord& bill) {
    const TrackRecord* unheard = sent.Unheard();
    const bool takesAllBack = unheard && unheard->RowCount == 0; // the server was asked to void it
    const bool haveLeft = bill.RowCount == 0 || (unheard && !IsSameBill(*unheard, bill));
    if ((isKnown || takesAllBack) && haveLeft) return Standing::Over;
    const bool isAsShown = HandheldBill_IsAsShown(sent.Request.Head, sent.Order, bill);
    const auto hasArrived = [&] {
        return HandheldBills().Knows(sent.From, sent.Number()) || Bill_HasArrived(*unheard, bill);
    };
    if (isKnown || (unheard && !takesAllBack && !isAsShown && hasArrived())) return Standing::Stored;
    const bool hasGone = bill.RowCount == 0 && OnlyTakesBack(sent.Order); // to another table, or home
    return hasGone || (sent.Order.Replaces && !isAsShown) ? Standing::Outdated : Standing::New;
}

// What has no number is sold at the counter. Number 0: nobody knows one.
BillKey PlaceFor(const SentOrder& sent) {
    if (const TrackRecord* unheard = sent.Unheard()) return {static_cast<uint8_t>(unheard->Kind), unheard->Number};
    return sent.Order.Number ? sent.Place() : BillKey{HotelKind, Sales().NextCounterSale()};
}

// Nothing is left of the bill but its history.
void VoidWhole(const SentOrder& sent, TrackRecord& bill) {
    const bool mayVoid = !bill.SplitParts && !bill.PaysByParts && May(CurrentWaiter(bill), Right::VoidRefund);
    const auto voidBill = [&] {
        Track_CountVoided(bill, sent.Order.VoidedQuantity, sent.Order.VoidedAmount); // before it was sent
        const Kept kept = HandheldBills().Void(bill, sent.From);
        if (kept == Kept::NoAnswer) EndRows(bill, 0);
        return kept;
    };
    const Kept kept = mayVoid ? sent.Once(bill, voidBill) : Kept::No;
    if (kept == Kept::NoAnswer) return;
    if (kept == Kept::Yes) Ticket_WithdrawPayments(bill);
    if (kept == Kept::Yes && bill.PrintFailMask) Kitchen_Alarm(bill, Kitchen_Names(bill.PrintFailMask));
    if (kept == Kept::Yes || !sent.Order.Replaces) sent.Release(bill);
    return kept == Kept::Yes ? sent.Request.Ack() : sent.Request.Nak();
}

// An older server doesn't note payments: there the bill tells, if it can be opened. Rows that are gone may have been
// taken back by others.
bool WasPaid(const SentOrder& sent, const TrackRecord* bill) {
    if (TheServerKnows(LinkLevel::NumberedPayments)) return sent.IsKnown();
    const TrackRecord* unheard = sent.Unheard();
    return unheard && bill && !Bill_HasRowsOf(*unheard, *bill);
}

std::optional<BillParts> PartsToClose(const HxuOrder& order, const TrackRecord& stored) {
    auto parts = HxuBill_Split(order, stored);
    if (!parts || (parts->Rest.RowCount && !May(CurrentWaiter(parts->Paid), Right::Finalize))) return {};
    return TakeDocument(parts->Paid, parts->Paid.DocumentType) ? parts : std::nullopt;
}

Kept Pay(const SentOrder& sent, TrackRecord& bill) {
    if (!HandheldBills().IsWithKitchen(bill)) return Kept::No;
    TakeBackSpentPoints(bill, sent.Order);
    auto parts = PartsToClose(sent.Order, bill);
    if (!parts) return Kept::No;
    return sent.Once(bill, [&] { return HandheldBills().Close(sent.Order, *parts, sent.From, sent.Number()); });
}

bool TakeRoutedRows(Bytes sent, RoutedBill& routed) {
    HxuOrder order{};
    if (sent.size() != sizeof order) return false;
    const ChronoAside ofTheBillOnScreen; // the till that asked has told of it
    std::ranges::copy(sent, RoomOf(order).begin());
    const auto parts = order.IsSound() ? PartsToClose(order, routed.Document) : std::nullopt;
    if (parts) routed = {parts->Paid, parts->Rest, order.VoidedQuantity, order.VoidedAmount};
    return parts.has_value();
}

} // namespace

void HxuBill_ServeOtherTills() { TakeHandheldRows.Call = TakeRoutedRows; }

// The terminal hears of it when the bill is on the disk, and doesn't wait for the kitchen.
void HxuOrder_Serve(const HxuRequest& request) {
    const auto order = request.ReceiveOrder();
    if (!order) return;
    if (HxuOrderDedup_Find(request.Head, *order)) return request.Ack();
    const SentOrder sent{request, *order};
    const bool isKnown = sent.IsKnown();
    if (isKnown && !HxuOrder_CloseDocument(*order)) return request.Ack();
    const BillKey place = PlaceFor(sent);
    TrackRecord bill{};
    const OpenAnswer opened = place.Number ? HandheldBill_Open(place, sent.From, bill) : OpenAnswer::NoAnswer;
    if (opened == OpenAnswer::NoAnswer || (sent.Unheard() && opened == OpenAnswer::InUse)) return;
    if (opened == OpenAnswer::TooManyRows) return request.Ack(HxuStatus::NoRoom);
    if (isKnown && opened == OpenAnswer::NotAllowed) return request.Ack(); // others sit there, whom he doesn't serve
    if (opened != OpenAnswer::New && opened != OpenAnswer::Loaded) return request.Ack(HxuStatus::Held);

    const Standing standing = StandingOf(sent, isKnown, bill);
    if (standing == Standing::Over) return sent.Release(bill), request.Ack();
    if (standing == Standing::New && HxuOrder_TakesAllBack(*order, bill)) return VoidWhole(sent, bill);
    Verdict verdict = Refused;
    if (standing == Standing::New) verdict = PutOnto(bill, *order, request.Head.Kind);
    if (standing == Standing::Stored) verdict = CloseIfAsked(bill, *order);
    if (IsTaken(verdict)) {
        const Kept kept = sent.Once(bill, [&] { return HandheldBills().Store(bill, sent.From, sent.Number()); });
        if (kept == Kept::NoAnswer) return;
        verdict = VerdictOn(kept);
    }
    if (!IsTaken(verdict)) {
        const bool goesOn = order->Replaces && standing != Standing::Outdated; // it still shows the bill
        if (!goesOn) sent.Release(bill);
        return verdict.IsAck ? request.Ack(verdict.Status) : request.Nak();
    }
    request.Ack();
    HandheldBill_ForgetShown(request.Head);
    HandheldBills().Complete(bill, sent.From);
}

void HxuBill_Close(const HxuRequest& request) {
    if (!SysMode_FeatureEnabled(Feature::HandheldClosing)) return request.Nak();
    const auto order = request.ReceiveOrder();
    if (!order) return;
    if (HxuOrderDedup_Find(request.Head, *order)) return request.Ack();
    const SentOrder sent{request, *order};
    TrackRecord bill{};
    const OpenAnswer opened = HandheldBill_Open(sent.Place(), sent.From, bill);
    if (opened == OpenAnswer::NoAnswer) return;
    const bool isOpen = opened == OpenAnswer::Loaded || opened == OpenAnswer::New;
    const bool wasClosed = WasPaid(sent, isOpen ? &bill : nullptr);
    if (sent.Unheard() && !wasClosed && opened == OpenAnswer::InUse) return;
    const bool isHis = opened == OpenAnswer::Loaded && bill.RowCount && !HandheldBill_HasChanged(request.Head, bill);
    Kept closed = Kept::No;
    if (wasClosed)
        closed = sent.Once(bill, [] { return Kept::Yes; });
    else if (isHis) // or what was ordered since would be left unpaid
        closed = Pay(sent, bill);
    if (closed == Kept::NoAnswer) return;
    if (isOpen) sent.Release(bill);
    if (closed != Kept::Yes) return request.Nak(HandheldBills().WhyOpen());
    HandheldBill_ForgetShown(request.Head);
    request.Ack();
}
