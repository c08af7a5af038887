// Orders and payments. A terminal that misses its answer asks again: nothing may happen twice.
#include "handheld/orders/OrderDedup.h"
#include "handheld/orders/Services.h"

#include "bill/Chronology.h"
#include "bill/DrinkCards.h"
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
constexpr Verdict Taken{true}, Refused{false}, NoRoom{true, HxuStatus::NoRoom}, NoStock{true, HxuStatus::NoStock};

Verdict VerdictOn(ImportResult refusal) {
    if (refusal == ImportResult::SoldOut) return NoStock;
    return refusal == ImportResult::NoRoom ? NoRoom : Refused;
}
bool IsTaken(Verdict verdict) { return verdict.IsAck && verdict.Status == HxuStatus::Done; }

BillKey BillOf(const HxuRequest& request, const HxuOrder& order) {
    return {HandheldBills().KindOf(request.Head, order), order.Number};
}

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
    if (order.RowCount == 0 || bill.PaysByParts) return Refused;
    if (bill.RowCount == 0 && order.Row[0].Type == RowType::Document) return Refused; // it has been paid meanwhile
    if (!Fits(order, bill, terminalKind) || (bill.RowCount == 0 && !SpareRoom_IsLeft())) return NoRoom;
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
    if (const ImportResult voided = HxuOrder_VoidCancelled(bill); voided != ImportResult::Done)
        return VerdictOn(voided);
    LinkMenusApart(bill);
    if (Setup().AutoFrenchMenu) Menu_DissolveDear(bill, before, PriceList_Of(bill, order.Waiter));
    if (!document) Track_MakeAgainWithAdditions(bill);
    Promotions_GiveAnew(bill, changedGroups);

    if (Setup().AutoFrenchMenu) Menu_ComposeTrack(bill, PriceList_Of(bill, order.Waiter));
    Track_OrderModifiersAfterItems(bill);
    Promotions_GiveUnseen(bill);
    Track_AddKindCharge(bill);
    Track_RenewCardCharge(bill);
    Track_Recompute(bill);
    bill.DocumentType = 0;
    Track_StampNow(bill);
    return isPaid(bill) ? Taken : Refused;
}

// Others may sit there by now.
bool HaveLeft(const TrackRecord* unheard, const TrackRecord& bill) {
    return bill.RowCount == 0 || (unheard && !IsSameBill(*unheard, bill));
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

// What has no number is sold at the counter. Number 0: nobody knows one.
BillKey PlaceFor(const HxuRequest& request, const HxuOrder& order, const TrackRecord* unheard) {
    if (unheard) return {static_cast<uint8_t>(unheard->Kind), unheard->Number};
    return order.Number ? BillOf(request, order) : BillKey{HotelKind, Sales().NextCounterSale()};
}

// Nothing: the server didn't answer, and the terminal asks again.
std::optional<Verdict> StoreOrder(const HxuRequest& request, const HxuOrder& order, TrackRecord& bill,
                                  const Holder& holder) {
    HxuOrderDedup_Announce(request.Head, order, {bill.Kind, bill.Number});
    const Kept kept = HandheldBills().Store(bill, holder, HxuOrder_Number(request.Head, order));
    HxuOrderDedup_Record(request.Head, kept == Kept::Yes);
    if (kept != Kept::NoAnswer) return kept == Kept::Yes ? Taken : kept == Kept::NoStock ? NoStock : Refused;
    HxuOrderDedup_KeepUnheard(request.Head, order, bill);
    return {};
}

// Nothing is left of the bill but its history.
void VoidWhole(const HxuRequest& request, const HxuOrder& order, TrackRecord& bill, const Holder& holder) {
    const BillKey place{bill.Kind, bill.Number};
    Kept kept = Kept::No;
    if (!bill.SplitParts && !bill.PaysByParts && May(CurrentWaiter(bill), Right::VoidRefund)) {
        HxuOrderDedup_Announce(request.Head, order, place);
        Track_CountVoided(bill, order.VoidedQuantity, order.VoidedAmount); // before it was sent
        kept = HandheldBills().Void(bill, holder);
        HxuOrderDedup_Record(request.Head, kept == Kept::Yes);
    }
    if (kept == Kept::NoAnswer) {
        EndRows(bill, 0);
        return HxuOrderDedup_KeepUnheard(request.Head, order, bill);
    }
    if (kept == Kept::Yes) Ticket_WithdrawPayments(bill);
    if (kept == Kept::Yes && bill.PrintFailMask) Kitchen_Alarm(bill, Kitchen_Names(bill.PrintFailMask));
    if (kept == Kept::Yes || !order.Replaces) HandheldBills().Release(place, holder);
    return kept == Kept::Yes ? request.Ack() : request.Nak();
}

// Also when this till has started anew since.
bool IsKnown(const HxuRequest& request, const HxuOrder& order, const Holder& holder) {
    const uint16_t number = HxuOrder_Number(request.Head, order);
    return !HxuOrderDedup_CountsAnew(request.Head, order) && HandheldBills().Knows(holder, number);
}

// An older server doesn't note payments: there the bill tells, if it can be opened. Rows that are gone may have been
// taken back by others.
bool WasPaid(const HxuRequest& request, const HxuOrder& order, const Holder& holder, const TrackRecord* bill) {
    if (TheServerKnows(LinkLevel::NumberedPayments)) return IsKnown(request, order, holder);
    const TrackRecord* unheard = HxuOrderDedup_Unheard(request.Head, order);
    return unheard && bill && !Bill_HasRowsOf(*unheard, *bill);
}

std::optional<BillParts> PartsToClose(const HxuOrder& order, const TrackRecord& stored) {
    auto parts = HxuBill_Split(order, stored);
    if (!parts || (parts->Rest.RowCount && !May(CurrentWaiter(parts->Paid), Right::Finalize))) return {};
    return TakeDocument(parts->Paid, parts->Paid.DocumentType) ? parts : std::nullopt;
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
    const Holder holder = Holder_Of(request.Head, order->Waiter);
    const uint16_t number = HxuOrder_Number(request.Head, *order);
    const bool isKnown = IsKnown(request, *order, holder);
    if (isKnown && !HxuOrder_CloseDocument(*order)) return request.Ack();
    const TrackRecord* unheard = HxuOrderDedup_Unheard(request.Head, *order);
    const BillKey place = PlaceFor(request, *order, unheard);
    TrackRecord bill{};
    const OpenAnswer opened = place.Number ? HandheldBill_Open(place, holder, bill) : OpenAnswer::NoAnswer;
    if (opened == OpenAnswer::NoAnswer || (unheard && opened == OpenAnswer::InUse)) return;
    if (opened == OpenAnswer::TooManyRows) return request.Ack(HxuStatus::NoRoom);
    if (isKnown && opened == OpenAnswer::NotAllowed) return request.Ack(); // others sit there, whom he doesn't serve
    if (opened != OpenAnswer::New && opened != OpenAnswer::Loaded) return request.Ack(HxuStatus::Held);

    const bool takesAllBack = unheard && unheard->RowCount == 0; // the server was asked to void it
    if ((isKnown || takesAllBack) && HaveLeft(unheard, bill)) {
        HandheldBills().Release({bill.Kind, bill.Number}, holder);
        return request.Ack();
    }
    const bool isAsShown = HandheldBill_IsAsShown(request.Head, *order, bill);
    const auto isThere = [&] { return HandheldBills().Knows(holder, number) || Bill_HasArrived(*unheard, bill); };
    const bool hasArrived = isKnown || (unheard && unheard->RowCount && !isAsShown && isThere());
    const bool hasGone = bill.RowCount == 0 && OnlyTakesBack(*order); // to another table, or home
    const bool isOutdated = !hasArrived && (hasGone || (order->Replaces && !isAsShown));
    if (!hasArrived && !isOutdated && HxuOrder_TakesAllBack(*order, bill))
        return VoidWhole(request, *order, bill, holder);
    Verdict verdict = isOutdated   ? Refused
                      : hasArrived ? CloseIfAsked(bill, *order)
                                   : PutOnto(bill, *order, request.Head.Kind);
    if (IsTaken(verdict)) {
        const auto stored = StoreOrder(request, *order, bill, holder);
        if (!stored) return;
        verdict = *stored;
    }
    if (!IsTaken(verdict)) {
        const bool goesOn = order->Replaces && !isOutdated; // it still shows the bill
        if (!goesOn) HandheldBills().Release({bill.Kind, bill.Number}, holder);
        return verdict.IsAck ? request.Ack(verdict.Status) : request.Nak();
    }
    request.Ack();
    HandheldBill_ForgetShown(request.Head);
    HandheldBills().Complete(bill, holder);
}

void HxuBill_Close(const HxuRequest& request) {
    if (!SysMode_FeatureEnabled(Feature::HandheldClosing)) return request.Nak();
    const auto order = request.ReceiveOrder();
    if (!order) return;
    if (HxuOrderDedup_Find(request.Head, *order)) return request.Ack();
    const Holder holder = Holder_Of(request.Head, order->Waiter);
    const uint16_t number = HxuOrder_Number(request.Head, *order);
    const TrackRecord* unheard = HxuOrderDedup_Unheard(request.Head, *order);
    TrackRecord bill{};
    const OpenAnswer opened = HandheldBill_Open(BillOf(request, *order), holder, bill);
    if (opened == OpenAnswer::NoAnswer) return;
    const bool isOpen = opened == OpenAnswer::Loaded || opened == OpenAnswer::New;
    const bool wasClosed = WasPaid(request, *order, holder, isOpen ? &bill : nullptr);
    if (unheard && !wasClosed && opened == OpenAnswer::InUse) return;
    const bool isHis = opened == OpenAnswer::Loaded && bill.RowCount && !HandheldBill_IsOfOthers(request.Head, bill);
    const bool isDue = isHis && !wasClosed && HandheldBills().IsWithKitchen(bill);
    if (isDue) TakeBackSpentPoints(bill, *order);
    auto parts = isDue ? PartsToClose(*order, bill) : std::nullopt;
    if (parts || wasClosed) HxuOrderDedup_Announce(request.Head, *order, {bill.Kind, bill.Number});
    const Kept closed = wasClosed ? Kept::Yes
                        : parts   ? HandheldBills().Close(*order, *parts, holder, number)
                                  : Kept::No;
    if (parts || wasClosed) HxuOrderDedup_Record(request.Head, closed == Kept::Yes);
    if (closed == Kept::NoAnswer) return HxuOrderDedup_KeepUnheard(request.Head, *order, bill);
    if (isOpen) HandheldBills().Release({bill.Kind, bill.Number}, holder);
    if (closed != Kept::Yes) return request.Nak(HandheldBills().WhyOpen());
    request.Ack();
}
