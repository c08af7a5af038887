#include "handheld/orders/ServerDesk.h"

#include "data/records/Documents.h"
#include "data/records/Printers.h"
#include "data/records/Waiters.h"
#include "data/system/SetupRecord.h"
#include "net/client/ServerLink.h"
#include "net/link/BillCommands.h"
#include "net/link/LockList.h"
#include "sale/bill/ChronoFiles.h"
#include "sale/bill/EqualSplit.h"
#include "sale/bill/TrackStore.h"

namespace {

Envelope From(const Holder& holder) { return {.Node = holder.Node}; }

uint8_t TillThatPrints(uint16_t number) {
    CDocumentCursor document;
    CPrinterCursor printer;
    const bool isKnown = document.Read(number) && printer.Read(document.Record.Printer) && printer.Record.PosId;
    return isKnown ? printer.Record.PosId : Setup().PosNumber;
}

template<class C> Kept KeptBy(const std::optional<Net::Reply<C>>& reply) {
    if (reply && reply->Answer.IsAccepted()) return Kept::Yes;
    return reply && reply->Data ? Kept::NoStock : Kept::No;
}

} // namespace

OpenAnswer ServerDesk::Open(BillKey key, const Holder& holder, TrackRecord& bill) {
    CWaiterCursor waiter;
    const bool signsIn = waiter.Read(holder.Waiter) && waiter.Record.MaxWorkingHours != 0;
    const auto reply =
        Server().Ask<Net::OpenBill>({key.Number, key.Kind, holder.Waiter, signsIn, holder.Letter}, {}, From(holder));
    if (!reply) return OpenAnswer::NoAnswer;
    const auto answer = reply->Data ? OpenAnswer::Loaded : static_cast<OpenAnswer>(reply->Answer.Decision);
    if (answer != OpenAnswer::New && !reply->Data) return answer == OpenAnswer::Loaded ? OpenAnswer::NoAnswer : answer;
    key.Number = static_cast<uint16_t>(reply->Answer.Number);
    TableLocks.Take(key, holder);
    if (reply->Data)
        bill = *reply->Data;
    else
        Track_StampIntoKind(key.Kind, key.Number, bill);
    if (!IsSplitBase(bill)) return answer;
    Release(key, holder);
    return OpenAnswer::NotAllowed;
}

void ServerDesk::Release(BillKey key, const Holder& holder) {
    if (TableLocks.HolderAgainst(key, holder)) return;
    TableLocks.Release(key);
    Server().Send<Net::ReleaseBill>({key.Number, key.Kind, 0, 0}, {}, From(holder));
}

Kept ServerDesk::Store(TrackRecord& bill, const Holder& holder) {
    bill.Terminal = Setup().PosNumber;
    Chrono_SavePending(bill);
    if (bill.DocumentType == 0)
        return KeptBy(Server().Ask<Net::SaveBill>({bill.Number, bill.Kind, holder.Waiter, 1, 1}, bill, From(holder)));
    const auto document = static_cast<uint8_t>(bill.DocumentType);
    bill.EntryTerminal = Setup().PosNumber;
    return KeptBy(Server().Ask<Net::OrderBill>(
        {bill.Number, bill.Kind, TillThatPrints(document), holder.Waiter, document, 1}, bill, From(holder)));
}

bool ServerDesk::Close(const HxuOrder& order, BillParts& parts, const Holder& holder) {
    const TrackRecord& paid = parts.Paid;
    CDocumentCursor document;
    document.Read(paid.DocumentType);
    Net::Route route{};
    route.Number = paid.Number;
    route.Kind = paid.Kind;
    route.Terminal = TillThatPrints(document.Number);
    route.Operator = holder.Waiter;
    route.Document = static_cast<uint8_t>(document.Number);
    route.HasOrder = 1;
    route.EndsBill = parts.Rest.RowCount == 0;
    route.IsNotFiled = document.Record.NoFinalize;
    Envelope envelope = From(holder);
    envelope.Terminal = Setup().PosNumber;
    const auto reply = Server().Ask<Net::CloseAtRoute>(route, {BytesOf(order).begin(), BytesOf(order).end()}, envelope);
    return reply && reply->Answer.IsAccepted();
}

MoveAnswer ServerDesk::Move(TrackRecord& bill, BillKey target, const Holder& holder) {
    const auto prepared =
        Server().Ask<Net::PrepareTransfer>({bill.Number, target.Number, bill.Kind, 0, target.Kind, holder.Waiter},
                                           {target.Kind, target.Number, {}, bill.SplitId}, From(holder));
    const auto answer = prepared ? static_cast<MoveAnswer>(prepared->Answer.Result) : MoveAnswer::Failed;
    if (answer != MoveAnswer::Moved && answer != MoveAnswer::Joined) return answer;
    const auto moved = Server().Ask<Net::TransferBill>(
        {bill.Number, target.Number, bill.Kind, target.Kind, holder.Waiter}, bill, From(holder));
    Release(target, holder);
    return moved && moved->Answer.Result ? answer : MoveAnswer::Failed;
}

void ServerDesk::CallNextCourse(TrackRecord& bill, const Holder& holder) {
    Server().Ask<Net::NextCourse>({bill.Number, bill.Kind, holder.Waiter}, {}, From(holder));
    TableLocks.Release({bill.Kind, bill.Number});
}
