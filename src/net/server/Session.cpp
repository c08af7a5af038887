// Logging on, and what a till holds as long as it is there.
#include "net/server/OpenBills.h"

#include "bill/TrackIndex.h"
#include "bill/TrackStore.h"
#include "core/DateTime.h"
#include "customers/mail/MailQueue.h"
#include "data/records/Reservations.h"
#include "data/system/Release.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "link/protocol/Addresses.h"
#include "link/protocol/Admission.h"
#include "link/protocol/BookCommands.h"
#include "link/protocol/LogOnBlock.h"
#include "link/protocol/Newcomers.h"
#include "link/protocol/OlderTills.h"
#include "reports/booking/Settlement.h"

namespace Net {
namespace {

constexpr size_t EntriesABlock = 100, MostPeerRecords = 1 << 16;

// Slots are compared by address, so the asker is skipped even if its values fit. Null means that
// nobody else fits.
template<class P> _CPosPeer* OtherWho(_CPosServer& server, const _CPosPeer& than, P fits) {
    const auto found = std::ranges::find_if(server.Slots, [&](auto& slot) { return &slot != &than && fits(slot); });
    return found == server.Slots.end() ? nullptr : &*found;
}

bool AnyTill(const _CPosServer& server, bool PeerState::*does) { return std::ranges::any_of(server.Slots, does); }

Audience OtherTills(_CPosServer& server) { return Everyone - server.Till(Setup().PosNumber); }

// Parts of split bills have no locks of their own.
void SendOpenBills(Call<LogOn>& call) {
    // A set, as a bill that is both locked and in the index must go out once only. It also sorts
    // the bills by kind and then number, and its size tells below when the last one is reached.
    std::set<std::pair<uint8_t, uint16_t>> keys;
    for (const TrackLockEntry& lock : call.Server.Locks.All()) keys.emplace(lock.Kind, +lock.Number);
    for (const TrackSummary& bill : TrackIndex_CollectKinds(AllKinds)) keys.emplace(+bill.Kind, +bill.Number);

    LogOnBlock::Data block;
    for (size_t done = 0; const auto& [kind, number] : keys) {
        const TrackLockEntry* lock = call.Server.Locks.Of({kind, number});
        TrackRecord bill{};
        // A till on the server's own node gets the keys and locks alone. The contents are loaded
        // just for tills on other nodes, and a bill that can't be loaded still goes out as an
        // entry without them.
        const bool isSent = call.Head.Node != call.Server.Node && Track_Load(kind, number, bill);
        // The lock found may stand under another number than the one asked for, so it is passed on
        // only if it is held and its number is this very one.
        LogOnBlock_Add(block, {kind, number}, lock && lock->IsHeld && lock->Number == number ? lock : nullptr,
                       isSent ? &bill : nullptr);
        // With 250 bills, blocks of 100 leave after the 100th and the 200th, and the last 50 go
        // out below. With exactly 100 nothing leaves here, since done is no longer less than the
        // size.
        if (++done % EntriesABlock == 0 && done < keys.size())
            call.Server.Answer(call.Back(), FrameOf<LogOnBlock>({0}, std::exchange(block, {})));
    }
    // Goes out even when there are no bills at all: the 1 tells the till that no further block
    // follows.
    call.Server.Answer(call.Back(), FrameOf<LogOnBlock>({1}, block));
}

// The server's own till is believed much, since it shares the server's files.
bool MayBe(const Call<LogOn>& call, uint8_t terminal) {
    // 0 and NoTerminal stand for no till and can't be logged on with. The server's own number
    // takes more: the connection must come from this machine and name this machine's node.
    if (terminal != Setup().PosNumber) return terminal != 0 && terminal != PeerState::NoTerminal;
    return NetAddress_IsThisMachine(call.From.Link.Peer()) && call.Head.Node == PosLink_OwnNode();
}

// A till that comes back takes its number over from the connection that it has lost.
void PosServer_Logon(Call<LogOn>& call) {
    _CPosServer& server = call.Server;
    const auto terminal = static_cast<uint8_t>(call.Question.Terminal);
    // While any slot keeps the gate closed, a log-on is neither accepted nor refused. Its frame is
    // parked at the connection, and nothing of the slot's earlier state has been touched yet.
    if (AnyTill(server, &PeerState::HasClosedGate)) {
        if (call.From.Link.IsConnected()) call.From.Parked = call.Frame; // mostly it opens again at once
        return;
    }
    if (!MayBe(call, terminal)) return call.Accept(false);
    const bool isOwn = terminal == Setup().PosNumber;
    if (!isOwn && !Newcomers_Admit({terminal, call.Head.Node, call.From.Link.Peer()})) return call.Accept(false);
    // Two slots must not hold one number, so the earlier connection goes before this one gets it.
    // A till that logs on twice over the same connection isn't sent away.
    if (_CPosPeer* before = server.SlotOf(terminal); before && before != &call.From) server.SendAway(*before);
    server.Forget(call.From);
    call.From.Terminal = terminal;
    server.LogOns[terminal]++;

    // Read anew at each log-on, because PosServer_ClearAfterZ sets it to 0 when a day ends.
    server.ListVersion = CounterSales_OfTheDay();
    OlderTills_Note(terminal, call.Question.Level);
    LogonReply reply{.ZNumber = SystemData_GetCounter32(ReportPeriod::Day),
                     .ListVersion = server.ListVersion,
                     .Now = Date_NowNumber(),
                     .Version = {},
                     .Level = LinkLevel::Own,
                     .Closed = {SystemData_GetCounter32(ReportPeriod::Month),
                                SystemData_GetCounter32(ReportPeriod::Year),
                                SystemData_GetCounter32(ReportPeriod::Shifts)},
                     .Reserved = {}};
    std::ranges::copy(FullRelease, reply.Version);
    // The reply goes first, then the open bills, and then, for other tills than the server's own,
    // reservations and corrections.
    call.Reply({}, reply);
    SendOpenBills(call);
    if (call.From.IsOwnTill()) return;
    PosServer_PushReservations(server, call.From);
    PosServer_PushCorrections(server, call.From);
}

// A Z report notice among the withheld frames may be out of date by now, so those are dropped
// before the link is enabled. If a report is still running, the till is told so afresh at the end.
void PosServer_EnableLink(Call<EnableLink>& call) {
    std::erase_if(call.From.Withheld, [](const LinkFrame& frame) { return frame.Head.Command == ZReportWait::Code; });
    call.Server.Enable(call.From);
    if (!call.From.IsOwnTill()) PosServer_PushUnfetched(call.Server, call.From);
    if (AnyTill(call.Server, &PeerState::RunsZReport) && !call.From.IsOwnTill())
        call.Server.Push<ZReportWait>(Only(call.From), {1});
}

// Who has announced a Z report asks until the sales that were under way are in the books: he may have to print them.
void PosServer_Continue(Call<Ping>& call) {
    // Closings, relays and bills at the printer or the hotel count as under way. They hold up only
    // the till that runs the Z report; a ping from any other is accepted regardless.
    const _CPosServer& server = call.Server;
    const bool isBusy =
        !server.Closings.empty() || !server.Relays.empty() || server.Printer.HasAnyBill() || server.Hotel.HasAnyBill();
    call.Accept(!call.From.RunsZReport || !isBusy);
}

// A closing that failed leaves the period open. Practice has no counter.
bool IsInBooks(const ClosedPeriod& closed) {
    // The counter has 32 bits and is cut to its lower 16 before it is compared: a counter of 65541
    // matches a ZNumber of 5.
    return closed.IsTraining ||
           static_cast<uint16_t>(SystemData_GetCounter32(static_cast<ReportPeriod>(closed.Period))) == closed.ZNumber;
}

// Start and end of a Z report. At the end, the period that PosServer_ClearAfterZ has kept in
// EndsPeriod is announced to the others, provided the books show it as closed. An end that comes
// while no report runs is ignored, so that nobody is told twice.
void PosServer_ZReportState(Call<ZReportState>& call) {
    const bool runs = call.Question.Value != 0;
    if (!runs && !AnyTill(call.Server, &PeerState::RunsZReport)) return;
    // Has to come before the loop, which empties EndsPeriod in every slot.
    if (const auto closed = call.From.EndsPeriod; closed && IsInBooks(*closed))
        call.Server.Push<ReportReset>(AllBut(call.From), *closed);
    // All slots are set, not just the caller's, so that at most one till runs a Z report: a second
    // one that starts takes it over from the first.
    for (_CPosPeer& slot : call.Server.Slots) {
        slot.RunsZReport = runs && &slot == &call.From;
        slot.EndsPeriod.reset();
    }
    // At the start the caller is left out, as it must not wait for itself. At the end it gets the
    // notice like the others. The server's own till gets neither.
    call.Server.Push<ZReportWait>(OtherTills(call.Server) - (runs ? Only(call.From) : Audience{0}), {runs});
}

// Closing the gate sends away all tills but the caller and the server's own, and from then on
// PosServer_Logon parks newcomers. Opening clears the mark in every slot, whoever had closed it.
void PosServer_LogonGate(Call<LogonGate>& call) {
    const bool closes = !call.Question.IsOpen;
    for (_CPosPeer& slot : call.Server.Slots) {
        if (closes && !slot.IsOwnTill() && &slot != &call.From) call.Server.SendAway(slot);
        slot.HasClosedGate = closes && &slot == &call.From;
    }
    call.Accept();
}

void PosServer_SetSessionValue(Call<SetSessionValue>& call) {
    const auto [which, value] = call.Question;
    // Only the low byte counts, so 0x0100 means off. As long as this is set in any slot,
    // PosServer_ClearAfterZ refuses to clear.
    if (which == SessionValue::LastBillPage) call.From.ShowsLastBill = (value & 0xFF) != 0;
    if (which == SessionValue::Account) call.From.Account = value;
    call.Accept();
}

// One bit for each table that another till has claimed: a claim on table 3 gives 1 << 3, which is
// 8. Numbers from 32 up have no bit, and shifting by them would be undefined. The asker's own
// claim is left out.
uint32_t ClaimedTables(Call<ClaimDataTable>& call) {
    constexpr uint32_t archiveIsDue = 1 << 8;
    uint32_t tables = SystemData_Get().Nf525State == FiscalFault::Archive ? archiveIsDue : 0;
    for (const _CPosPeer& slot : call.Server.Slots)
        if (&slot != &call.From && slot.ClaimedTable < 32) tables |= uint32_t{1} << slot.ClaimedTable;
    return tables;
}

// A query changes nothing. Release is stored like a claim but may stand in many slots at once, so
// it is never refused. A table that somebody else has is answered with the number of that till.
void PosServer_ClaimDataTable(Call<ClaimDataTable>& call) {
    const uint16_t table = call.Question.Table;
    if (table == ClaimDataTable::Query) return call.Reply({ClaimedTables(call)});
    const _CPosPeer* other = OtherWho(call.Server, call.From, [&](auto& slot) { return slot.ClaimedTable == table; });
    if (other && table != ClaimDataTable::Release) return call.Reply({other->Terminal});
    call.From.ClaimedTable = table;
    call.Reply({ClaimDataTable::Granted});
}

// Not even its holder gets it twice.
void PosServer_Claim(Call<ClaimDocument>& call) {
    // Each slot keeps one document, so a new claim gives up the one before. Number 0 is never
    // taken, and claiming it just lets go of the old one.
    const ClaimDocument::Question wanted = call.Question;
    const bool isTaken =
        wanted.Number && std::ranges::any_of(call.Server.Slots, [&](const _CPosPeer& slot) {
            const auto& has = slot.Document;
            return has.Number == wanted.Number && has.Type == wanted.Type && has.Terminal == wanted.Terminal;
        });
    if (!isTaken) call.From.Document = wanted;
    call.Reply({!isTaken});
}

// Unlike a document, a number may be claimed again by the slot that has it. 0 gives it back and is
// granted to any number of tills.
void PosServer_ClaimNumber(Call<ClaimNumber>& call) {
    const uint8_t number = call.Question.Number;
    const bool isFree = !number || !OtherWho(call.Server, call.From, [&](auto& slot) { return slot.Number == number; });
    if (isFree) call.From.Number = number;
    call.Accept(isFree);
}

// The head names the till that is meant, and its subcode becomes the command of the new frame. A
// terminal above 255 can't be a till, and the frame is dropped without an answer.
void PosServer_PassOn(Call<PassOn>& call) {
    if (call.Head.Terminal > UINT8_MAX) return;
    call.Server.Push(call.Server.Till(static_cast<uint8_t>(call.Head.Terminal)),
                     MakeFrame(call.Head.Subcode, call.Question, None{}));
}

void PosServer_SetPeerRecords(Call<PeerRecords>& call) {
    auto& records = call.From.Records;
    if (call.Question.Replace) records.clear();
    // Counted before anything is added, so a block is taken whole or not at all: with 65,000
    // records held, a block of 600 would exceed 65,536 and is refused.
    if (records.size() + call.Data.size() > MostPeerRecords) return call.Refuse();
    records.insert(records.end(), call.Data.begin(), call.Data.end());
    call.Reply();
}

// PosServer_SetPeerRecords is the one handler here that calls Refuse, hence its different entry.
constexpr Handler SessionFamily[] = {
    On<PosServer_Logon>(),
    On<PosServer_EnableLink>(),
    On<PosServer_Continue>(),
    On<PosServer_LogonGate>(),
    On<PosServer_ZReportState>(),
    On<PosServer_SetSessionValue>(),
    On<PosServer_Claim>(),
    On<PosServer_ClaimDataTable>(),
    On<PosServer_ClaimNumber>(),
    On<PosServer_PassOn>(),
    OnOrRefuse<PosServer_SetPeerRecords>(),
};

} // namespace
} // namespace Net

Handlers SessionHandlers() { return Net::SessionFamily; }

// Does for a till that has gone what it can no longer do itself. The others get the reset of the
// period first and are then released from waiting, in the same order as in PosServer_ZReportState.
void Session_End(_CPosServer& server, const PeerState& gone) {
    if (gone.EndsPeriod) server.Push<Net::ReportReset>(Net::OtherTills(server), *gone.EndsPeriod); // it goes on closing
    if (gone.RunsZReport) server.Push<Net::ZReportWait>(Net::OtherTills(server), {0});
    if (gone.HasStoppedMail) MailQueue_Rest(false);
}
