// Documents that one till asks for and another one issues: the server passes the question on, and books the answer.
#include "net/server/OpenBills.h"

#include "bill/ChronoFiles.h"
#include "bill/TrackPayments.h"
#include "bill/TrackStore.h"
#include "bill/VoidLog.h"
#include "data/records/Documents.h"
#include "data/records/Printers.h"
#include "data/system/DocumentNumber.h"
#include "data/system/SetupRecord.h"
#include "fiscal/store/YearNumbers.h"
#include "link/protocol/OlderTills.h"
#include "link/protocol/RoutedBill.h"
#include "platform/Thread.h"
#include "print/documents/PrintDocument.h"
#include "sale/close/Closing.h"
#include "sale/close/DocumentQueue.h"
#include "sale/close/Issue.h"
#include "sale/close/OtherCloses.h"
#include "sale/pay/BillCustomer.h"
#include "sale/pay/PaymentCheck.h"
#include "sale/promotions/Promotions.h"
#include "sale/table/OwnBillDesk.h"
#include "sale/table/SplitOff.h"

namespace Net {
namespace {

constexpr uint32_t RelayMs = 45'000;

void EndRelay(_CPosServer& server, const OpenRelay& relay, bool isDone) {
    server.Answer(relay.From, MakeFrame(relay.Command, Verdict::Of(isDone), None{}));
}

// False: that till is not there.
template<class C> bool PassOnTo(Call<C>& call, uint8_t target, LinkFrame frame) {
    if (!call.Server.SlotOf(target)) return false;
    frame.Head.Terminal = call.From.Terminal;
    frame.Head.Subcode = call.Head.Subcode;
    call.Server.Push(call.Server.Till(target), frame);
    call.Server.Relays.push_back(
        {call.Back(), C::Code, call.From.Terminal, target, Ticks_Now(), call.Head.Node, call.Head.Subcode});
    return true;
}

// Nothing: nobody waits for this answer. The asker may have closed the bill elsewhere since, and wait for another one.
template<class C> std::optional<OpenRelay> TakeRelay(Call<C>& call, uint16_t command) {
    auto& relays = call.Server.Relays;
    const uint16_t order = call.Head.Subcode; // 0: not every till repeats it
    const auto found = std::ranges::find_if(relays, [&](const OpenRelay& relay) {
        return relay.Command == command && relay.AskedBy == call.Head.Terminal && relay.Target == call.From.Terminal &&
               (order == 0 || relay.Order == order);
    });
    if (found == relays.end()) return std::nullopt;
    const OpenRelay relay = *found;
    relays.erase(found);
    return relay;
}

bool EndsBill(const TrackHeader& part) { return part.PartsOpen == 1 && !part.ClosedOnce; }

void AfterSettled(_CPosServer& server, const Asker& asker, const TrackRecord& part) {
    const BillKey key = KeyOf(part);
    if (!part.NoChronology)
        Chrono_CloseToDocument(key, {key.Kind, part.EntryTerminal, part.DocumentType, part.CloseStamp},
                               !EndsBill(part));
    if (part.HasStockItems) Stock_PushLevels(server, &part);
    if (EndsBill(part)) {
        Track_DeleteForGood(key.Kind, key.Number);
        Track_Forget(server, Everyone, key, News::Closed);
    } else if (TrackRecord rest{}; Track_Load(key.Kind, key.Number, rest)) {
        server.Tell(Everyone, key, News::Changed, &rest);
    }
    server.Answer(asker, AnswerOf<SettleAt>({Verdict::Of(true)}));
}

void PosServer_SettleAt(Call<SettleAt>& call) {
    _CPosServer& server = call.Server;
    const TrackRecord& part = call.Data;
    if (call.WaitsFor(KeyOf(part))) return;
    if (!MayWrite(server, call.From, KeyOf(part))) return call.Accept(false);
    if (call.Question.Terminal != Setup().PosNumber) {
        const TrackUpdateRecord job{part.Kind, part.Number, News::SettleHere, sizeof part};
        const LinkFrame frame =
            MakeFrame(BillNews::Code, OneNumber{call.Question.Value}, Then<TrackUpdateRecord, TrackRecord>{job, part});
        if (!PassOnTo(call, call.Question.Terminal, frame)) call.Accept(false);
        return;
    }
    const auto settle = [](TrackRecord copy) { return Bill_CloseSettled(copy, {}) == SettledCheck::Fine; };
    server.Printer.Post({part, true, settle, [&server, asker = call.Back()](TrackRecord& settled, bool isDone) {
                             if (isDone) return AfterSettled(server, asker, settled);
                             server.Answer(asker, AnswerOf<SettleAt>({Verdict::Of(false)}));
                         }});
}

void PosServer_CloseAtRoute(Call<CloseAtRoute>& call) {
    const BillKey key = call.Key();
    if (call.WaitsFor(key)) return;
    if (!MayWrite(call.Server, call.From, key)) return call.Accept(false);
    if (call.Question.HasOrder) {
        TrackRecord bill{};
        if (!Track_Load(key.Kind, key.Number, bill)) return call.Accept(false);
        Track_DropAdded(bill);    // as the till that asks has done
        Fidelity_IsCovered(bill); // or points that were spent elsewhere pay for a part of it
        Pack(call.Data, StoredTrack(bill));
    }
    const uint8_t routed = DocRoute_FindTerminal(call.Question.Document, key);
    const bool isOnItsWay =
        RoutedBill_Of(call.Question.HasOrder, call.Data) &&
        PassOnTo(call, routed ? routed : call.Question.Terminal, FrameOf<RouteRelay>(call.Question, call.Data));
    if (!isOnItsWay) call.Refuse();
}

// Signed and booked as one. What is left of the table's bill, if anything, takes its place.
bool FileRouted(_CPosServer& server, const OpenRelay& relay, TrackRecord& bill, TrackRecord* rest, bool isBooked) {
    if (!isBooked) return Document_SignOnServer(bill);
    ClosedBill closed(bill);
    if (rest) closed.Bill.OpenTime ^= 1; // a bill of its own, or the queue would take the open one away
    if (rest && !SplitOff_Begin(closed.Bill, *rest, ForHandheld)) return false;
    if (!Document_QueueSigned(closed, [&] { server.Orders.Note(relay.Terminal, relay.Order); })) {
        server.Orders.Forget(relay.Terminal);
        SplitOff_Forget(closed.Bill);
        return false;
    }
    Document_RegisterClosed(server, closed, PeerState::NoTerminal, relay.AskedBy);
    bill = closed.Bill;
    return true;
}

// The table stays open, and its guests know what they owe.
void KeepPrebilled(_CPosServer& server, const RoutedBill& shown) {
    TrackRecord bill{};
    if (!Track_Load(shown.Document.Kind, shown.Document.Number, bill)) return;
    bill.CurrentOperator = shown.Document.CurrentOperator;
    Track_CountVoided(bill, shown.ErasedPieces, shown.Erased);
    Promotions_FollowPreBill(bill);
    Bill_SetTold(bill, shown.Document);
    if (Track_Save(bill.Kind, bill.Number, bill)) server.Tell(Everyone, KeyOf(bill), News::Changed, &bill);
}

// Its till has printed it. Only what is signed here is in the shop's books.
void PosServer_SettleDone(Call<SettleDone>& call) {
    const auto relay = TakeRelay(call, SettleAt::Code);
    if (!relay) return;
    CDocumentCursor document;
    const bool isPrinted = call.Data && document.Read(call.Data->DocumentType);
    EndRelay(call.Server, *relay,
             isPrinted && (document.Record.NoFinalize || FileRouted(call.Server, *relay, *call.Data, nullptr, true)));
}

void PosServer_RouteClosed(Call<RouteClosed>& call) {
    _CPosServer& server = call.Server;
    const Route route = call.Question;
    const auto relay = TakeRelay(call, CloseAtRoute::Code);
    if (!relay) return;
    auto routed = RoutedBill_Of(route.HasOrder, call.Data);
    if (!route.IsNumbered) {
        CDocumentCursor document;
        document.Read(route.Document);
        Audit_PrinterFailed(route.Operator, document.Record.Printer, call.From.Terminal);
    }
    if (!route.IsNumbered || !routed) return EndRelay(server, *relay, false);

    TrackRecord& bill = routed->Document;
    bill.DocumentType = route.Document;
    bill.CurrentOperator = route.Operator;
    if (route.HasOrder) { // its money lies at the till that serves the handheld, which the order doesn't tell
        if (!Cards_Cover(server, bill)) Track_PayRestInCash(bill);
        if (TillKnows(relay->AskedBy, LinkLevel::Deposits)) Track_SignPayments(bill, relay->AskedBy);
        call.Data.clear();
        Pack(call.Data, bill);
    }
    const bool endsBill = route.EndsBill || Track_HasNoSaleRows(routed->Rest);
    if (!route.IsNotFiled) Kitchen_NotePaid(bill);
    const bool isFiled = FileRouted(server, *relay, bill, endsBill ? nullptr : &routed->Rest, !route.IsNotFiled);
    if (isFiled && route.IsNotFiled) KeepPrebilled(server, *routed);
    EndRelay(server, *relay, isFiled);
    if (!route.IsNotFiled) Kitchen_MakePaid(server, bill, isFiled);
    if (!isFiled) return;

    RoutedBill_Stamp(false, call.Data, bill);
    const TrackUpdateRecord job{route.Kind, route.Number, News::NumberedBill, static_cast<uint16_t>(call.Data.size())};
    LinkFrame frame = MakeFrame(BillNews::Code, OneNumber{route.Document | uint32_t{route.EndsBill} << 16},
                                Then<TrackUpdateRecord, RouteData>{job, call.Data});
    frame.Head.Terminal = call.Head.Terminal;
    frame.Head.Subcode = call.Head.Subcode;
    server.Push(Only(call.From), frame);
}

// Of a till that has printed the document before it is signed.
void PosServer_CloseAtRouteDone(Call<CloseAtRouteDone>& call) {
    const auto relay = TakeRelay(call, CloseAtRoute::Code);
    if (!relay) return;
    auto& [bill, rest] = call.Data;
    bill.DocumentType = call.Question.Document;
    const bool isWhole = rest.has_value() == (call.Question.HasRest != 0);
    EndRelay(call.Server, *relay, isWhole && FileRouted(call.Server, *relay, bill, rest ? &*rest : nullptr, true));
}

// The first one that handhelds print; whoever learns has his own. 0: there is none.
uint16_t PreBillForHandhelds(const TrackHeader& bill) {
    for (const auto& document : Table<DocumentRecord>()) {
        const DocumentRecord& record = document.Record;
        if (record.BluetoothPrint && record.NoFinalize && record.TrainingDocument == bill.Training)
            return document.Number;
    }
    return 0;
}

// A pre-bill for the printer of a handheld.
void PosServer_NumberDocument(Call<NumberDocument>& call) {
    const BillKey key = Track_HeadOf(call.Key());
    if (call.WaitsFor(key, KitchenWaitMs)) return;
    // Whoever has it open would never hear that its guests know what they owe.
    const bool isInUse =
        call.Server.IsBusy(key) || call.Server.Locks.HolderAgainst(key, call.As(call.Question.Operator));
    TrackRecord bill{};
    const bool isThere = !isInUse && Track_Load(key.Kind, key.Number, bill);
    if (!isThere || !Waiter_MayOpen(call.Question.Operator, bill)) return call.Accept(false);
    const bool isDivided = bill.SplitParts || bill.PaysByParts; // each of its guests owes a part
    CDocumentCursor document;
    if (isDivided || !Document_PreBillsAreOn() || !document.Read(PreBillForHandhelds(bill))) return call.Accept(false);
    bill.CurrentOperator = call.Question.Operator;
    if (!Track_IsComplete(bill) || !Bill_SettleUnseen(bill, false)) return call.Accept(false);
    bill.DocumentType = document.Number;
    DocumentNumber number(bill.DocumentType);
    bill.CloseStamp = number.Value();
    bill.EntryTerminal = Setup().PosNumber; // whose number it is
    if (!Document_SignOnServer(bill) || !number.Use(0, true)) return call.Accept(false);
    KeepPrebilled(call.Server, {bill, {}, 0, 0});
    const std::string text = Document_Text(Document_OnPaper(bill, document.Record), PrinterType::Handheld,
                                           static_cast<DocumentCode>(bill.DocumentType));
    call.Reply(Verdict::Of(true), {text.begin(), text.end()});
}

// When not all fit, the asking till still gets its own.
void PosServer_GetDocCounters(Call<GetDocCounters>& call) {
    Many<LastDocument, SIZE_MAX> all;
    Unpack(YearNumbers().Serialise(), all);
    if (all.size() > GetDocCounters::Most) {
        std::ranges::stable_partition(all,
                                      [&](const LastDocument& last) { return last.Terminal == call.From.Terminal; });
        all.resize(GetDocCounters::Most);
    }
    call.Reply({}, {all.begin(), all.end()});
}

constexpr Handler RelaysFamily[] = {
    OnOrRefuse<PosServer_SettleAt>(),    OnOrRefuse<PosServer_SettleDone>(),       OnOrRefuse<PosServer_CloseAtRoute>(),
    OnOrRefuse<PosServer_RouteClosed>(), OnOrRefuse<PosServer_CloseAtRouteDone>(), On<PosServer_NumberDocument>(),
    On<PosServer_GetDocCounters>(),
};

} // namespace
} // namespace Net

Handlers RelayHandlers() { return Net::RelaysFamily; }

void Relays_Watch(_CPosServer& server) {
    std::erase_if(server.Relays, [&](const OpenRelay& relay) {
        // The table is free again when its till has gone. What is settled elsewhere is printed by now, and counts.
        const bool isGivenUp = relay.Command == Net::CloseAtRoute::Code && !server.SlotOf(relay.AskedBy);
        const bool isOver = isGivenUp || !server.SlotOf(relay.Target) || Ticks_Now() - relay.Since > Net::RelayMs;
        if (isOver) Net::EndRelay(server, relay, false);
        return isOver;
    });
}
