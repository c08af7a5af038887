// A waiter goes to a table, leaves it, moves its guests, or calls their next course.
#include "handheld/orders/Services.h"

#include "bill/ChronoFiles.h"
#include "bill/TrackStore.h"
#include "data/system/SystemData.h"
#include "handheld/orders/HandheldDesk.h"
#include "handheld/orders/OrderDedup.h"
#include "handheld/orders/OrderRows.h"
#include "sale/promotions/Promotions.h"
#include "sale/reservations/OpeningCheck.h"
#include "sale/screen/WaiterRights.h"
#include "sale/table/OpenTable.h"

namespace {

struct [[gnu::packed]] MoveRequest {
    uint8_t Kind;
    uint16_t Waiter, Source, Target;
};

// Only a bill that is there stays held.
OpenAnswer OpenExisting(BillKey key, const Holder& holder, TrackRecord& bill) {
    const OpenAnswer opened = HandheldBill_Open(key, holder, bill);
    if (opened == OpenAnswer::New) HandheldBills().Release(key, holder);
    return opened;
}

HxuStatus StatusOf(MoveAnswer answer) {
    switch (answer) {
    case MoveAnswer::Moved:
    case MoveAnswer::Joined: return HxuStatus::Done;
    case MoveAnswer::InUse: return HxuStatus::NotFound;
    case MoveAnswer::NotAllowed: return HxuStatus::NotHisBill;
    default: return HxuStatus::NotJoined;
    }
}

std::optional<MoveAnswer> MoveTo(BillKey target, TrackRecord& bill, const Holder& holder, uint16_t order) {
    if (bill.Owner != 0) return MoveAnswer::Failed; // of joined tables
    if (Track_IsKept(target) && CurrentWaiter(bill).LockedOnBill) return MoveAnswer::NotAllowed;
    return HandheldBills().Move(bill, target, holder, order);
}

} // namespace

void HxuTableRequest_Serve(const HxuRequest& request) {
    if (!Reservation_ExpectedAt({request.Head.BillKind, request.Head.Value}).empty())
        return request.Ack(HxuStatus::Reserved);
    HxuTableRequest_ServeReserved(request);
}

void HxuTableRequest_ServeReserved(const HxuRequest& request) {
    const Holder holder = Holder_Of(request.Head, request.Head.Waiter);
    TrackRecord bill{};
    switch (HandheldBill_Open({request.Head.BillKind, request.Head.Value}, holder, bill)) {
    case OpenAnswer::NoAnswer: return;
    case OpenAnswer::InUse:
    case OpenAnswer::NotAllowed: return request.Ack(HxuStatus::Held);
    case OpenAnswer::TooManyRows: return request.Ack(HxuStatus::TooManyRows);
    case OpenAnswer::New:
    case OpenAnswer::Loaded: break;
    }
    if (bill.RowCount == 0) {
        HandheldBill_ForgetShown(request.Head);
        HxuOrderDedup_TableIsFree(request.Head);
        return request.Ack(HxuStatus::Free);
    }
    HandheldBill_NoteShown(request.Head, bill);
    if (auto order = HxuOrder_FromTrack(bill)) {
        const bool isDue = bill.PaidTotal == 0 && Promotions_GiveUnseen(bill); // joined tables earn more together
        if (isDue) order->RunningTotal = Bill_Owed(bill);
        return request.Ack(HxuStatus::BillFollows, HxuOrder_Compact(*order, request.Form()));
    }
    HandheldBills().Release({bill.Kind, bill.Number}, holder);
    request.Ack(HxuStatus::TooManyRows);
}

void HxuTable_Leave(const HxuRequest& request) {
    request.Ack();
    HandheldBill_Leave(request.Head);
}

void HxuTrack_Move(const HxuRequest& request) {
    MoveRequest move{};
    const auto payload = request.Link.ReceivePayload(request.Head, sizeof move);
    if (!payload || payload->size() != sizeof move) return request.Nak();
    std::ranges::copy(*payload, RoomOf(move).begin());
    if (move.Source == move.Target) return request.Ack(HxuStatus::NotFound);
    if (!HandheldBill_CanBeAt({move.Kind, move.Target})) return request.Ack(HxuStatus::NoTarget);

    const Holder holder = Holder_Of(request.Head, move.Waiter);
    TrackRecord bill{};
    const OpenAnswer opened = OpenExisting({move.Kind, move.Source}, holder, bill);
    if (opened == OpenAnswer::NoAnswer) return;
    const uint16_t order = HxuOrder_Number(request.Head, BytesOf(move));
    if (opened == OpenAnswer::New && HandheldBills().Knows(holder, order)) return request.Ack(); // it asks again
    if (opened != OpenAnswer::Loaded)
        return request.Ack(opened == OpenAnswer::NotAllowed ? HxuStatus::NotHisBill : HxuStatus::NotFound);
    const BillKey source{bill.Kind, bill.Number}, target = Track_HeadOf({move.Kind, move.Target});
    const auto answer = MoveTo(target, bill, holder, order);
    HandheldBills().Release(source, holder);
    if (!answer) return;
    const HxuStatus status = StatusOf(*answer);
    request.Ack(status);
    if (status != HxuStatus::Done) return;
    Chrono(bill, {ChronoCode::Moved, 0, bill.Kind, bill.Number, source.Kind, source.Number});
    Chrono_SavePending(bill);
    HandheldBills().TellMove(bill, Table_Label({move.Kind, move.Source}), Table_Label({move.Kind, move.Target}));
}

void HxuCourse_ReleaseNext(const HxuRequest& request) {
    const Holder holder = Holder_Of(request.Head, request.Head.Waiter);
    TrackRecord bill{};
    const OpenAnswer opened = OpenExisting({request.Head.BillKind, request.Head.Value}, holder, bill);
    if (opened != OpenAnswer::New && opened != OpenAnswer::Loaded) return request.Nak();
    request.Ack();
    if (opened != OpenAnswer::Loaded) return;
    if (HxuOrderDedup_HasCalled(request.Head)) return HandheldBills().Release({bill.Kind, bill.Number}, holder);
    HandheldBills().CallNextCourse(bill, holder);
}
