// Stock, reservations, and what the end of a day does to all tills.
#include "net/server/OpenBills.h"

#include "bill/SpareRoom.h"
#include "bill/TrackIndex.h"
#include "bill/stock/StockControl.h"
#include "core/DateTime.h"
#include "core/file/DataFolders.h"
#include "core/file/ListFile.h"
#include "data/items/PluCursor.h"
#include "data/records/Reservations.h"
#include "data/records/ServiceRanges.h"
#include "data/records/TrackSetups.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "link/protocol/BookCommands.h"
#include "reports/closing/EraseBills.h"
#include "reports/stats/TrueReportSummary.h"
#include "sale/reservations/ReservationDesk.h"

namespace Net {
namespace {

// Near the end of a log-on: by now the till has read what it was told at the beginning.
void PosServer_SyncStock(Call<SyncStock>& call) {
    PosServer_KeepPrinters(call.From);
    const std::vector<StockEntry> all = Stock().Entries();
    SyncStock::AnswerData block;
    for (size_t i = call.Question.Value * StockPerFrame; i < all.size() && block.size() < StockPerFrame; i++)
        block.push_back(all[i]);
    call.Reply({block.size() < StockPerFrame, static_cast<uint32_t>(block.size())}, block);
}

void PosServer_GetStockList(Call<GetStockList>& call) {
    std::vector<StockEntry> entries = Stock().Entries();
    entries.resize(std::min(entries.size(), StockPerFrame));
    call.Reply({static_cast<uint32_t>(entries.size())}, entries);
}

void PosServer_StockMove(Call<StockMove>& call) {
    const auto [hasMore, more] = call.Question;
    if (!Stock().StoreEntry(call.Data, hasMore ? std::optional(more) : std::nullopt)) return call.Refuse();
    call.Server.Push<StockRelay>(Everyone, {}, Stock().GetLevel(call.Data.Item));
    call.Reply();
}

void PosServer_StockNews(Call<StockNews>& call) {
    call.Accept(Stock().TakeSold(call.Data, call.Question.Mark));
    Stock_PushLevels(call.Server, nullptr);
}

// Seated or erased: a till that was away may still send a change of it.
struct [[gnu::packed]] GoneReservation {
    uint32_t IdDate, IdTime;
    uint32_t Day; // from which it was erased, 0: its guests sit
};
Path GoneReservationsFile() { return DataFolder(DataFolders::Tracks) + "\\Reservations.bin"; }

void NoteGone(const ReservationRecord& gone, uint32_t day) {
    constexpr size_t most = 1000;
    std::vector<GoneReservation> all = File_ReadList<GoneReservation>(GoneReservationsFile());
    if (all.size() >= most) all.erase(all.begin());
    all.push_back({gone.IdDate, gone.IdTime, day});
    File_Replace(GoneReservationsFile(), ArrayBytes(all));
}

// A move to another day also begins with erasing; what stands again can be erased again.
bool IsGone(const ReservationRecord& changed) {
    std::vector<GoneReservation> all = File_ReadList<GoneReservation>(GoneReservationsFile());
    const auto isIt = [&](const GoneReservation& gone) {
        return gone.IdDate == changed.IdDate && gone.IdTime == changed.IdTime;
    };
    const bool isGone = std::ranges::any_of(
        all, [&](const GoneReservation& gone) { return isIt(gone) && (gone.Day == 0 || gone.Day == changed.Date); });
    if (!isGone && std::erase_if(all, isIt)) File_Replace(GoneReservationsFile(), ArrayBytes(all));
    return isGone;
}

// The table that the guests would sit at. 0: it was opened in this service, and belongs to no other.
uint16_t Reservation_TableState(const _CPosServer& server, const ReservationRecord& wanted) {
    const BillKey table = WholeTable({wanted.TrackKind, wanted.Table});
    const TrackLockEntry* lock = server.Locks.Of(table);
    if (!lock) return table.Number;
    const PackedClock opened = PackedClock::Of(lock->Clock);
    if (ServiceRanges::Current().ServiceOf(opened.Hour * 100 + opened.Minute) != wanted.Service) return table.Number;
    return lock->Link == 0xFFFF ? table.Number : lock->Link;
}

bool Seat(Call<Reservation>& call, const ReservationRecord& guests) {
    _CPosServer& server = call.Server;
    const BillKey booked{guests.TrackKind, guests.Table};
    if (booked.Kind >= BillKinds || !IsTableNumber(booked.Number) || WholeTable(booked) != booked) return false;
    const BillKey table = Track_HeadOf(booked);
    TrackRecord bill{};
    if (IsLocked(server, table) || !Track_CreateFromReservation(bill, Reservation_Guests(guests)) ||
        !Track_SaveAndLock(server, call.From, {.Letter = 'S'}, table, bill))
        return false;
    Track_Release(server, Everyone, table, &bill);
    NoteGone(guests, 0);
    NoteGone(guests, guests.Date);
    Reservation_DeleteFile(guests); // the server's own till may be busy, as below
    server.Push<ReservationRelay>(Everyone, {ReservationStep::Delete}, BytesOf(guests));
    return true;
}

// Each till keeps the reservations itself, the server's own too.
void PosServer_Reservation(Call<Reservation>& call) {
    ReservationRecord first{};
    std::copy_n(call.Data.begin(), std::min(call.Data.size(), sizeof first), RoomOf(first).begin());
    const ReservationStep step = call.Question.Step;
    if (step == ReservationStep::Seat) return call.Accept(Seat(call, first));
    if (step == ReservationStep::Check) {
        const bool isToday = first.Date == Date_TodayYYMMDD();
        const uint16_t table = isToday ? Reservation_TableState(call.Server, first) : first.Table;
        return call.Reply(Verdict::Of(table || !isToday, table));
    }
    if (step == ReservationStep::Update && IsGone(first)) {
        call.Server.Push<ReservationRelay>(Only(call.From), {ReservationStep::Delete}, call.Data);
        return call.Accept();
    }
    if (step == ReservationStep::Delete) NoteGone(first, first.Date);
    // The server's own till may be busy, and whoever logs on meanwhile gets what is on the disk.
    if (!call.From.IsOwnTill()) Reservations_TakeOver(step, call.Data);
    call.Server.Push<ReservationRelay>(AllBut(call.From), call.Question, call.Data);
    call.Accept();
}

// Not while one of them is at the printers: it would be stored again.
void PosServer_EraseTracks(Call<EraseBills>& call) {
    _CPosServer& server = call.Server;
    const EraseBills::Question asked = call.Question;
    const bool isInUse = std::ranges::any_of(server.Locks.All(), [&](const TrackLockEntry& lock) {
        return (lock.IsHeld && lock.Waiter == asked.Operator) ||
               ((asked.Kinds >> lock.Kind & 1) && server.IsBusy({lock.Kind, lock.Number}));
    });
    if (isInUse) return call.Reply({EraseBills::OperatorIsBusy, false});
    std::vector<uint8_t> kinds;
    for (uint8_t kind = 0; kind <= BillKinds; kind++)
        if (asked.Kinds >> kind & 1) kinds.push_back(kind);
    const bool isAnyLeft = std::erase_if(kinds, [&](uint8_t kind) { return !OpenBills_Erase(kind, asked.Operator); });
    Stock().Reload();
    if (isAnyLeft) call.Reply({EraseBills::OperatorIsBusy, !SpareRoom_IsLeft()});
    for (const uint8_t kind : kinds) {
        server.Locks.Remove({kind, 0});
        const LinkFrame notice = FrameOf<BillsErased>({kind, asked.Operator});
        if (!isAnyLeft) server.Answer(call.Back(), notice);
        server.Push(isAnyLeft ? Everyone : AllBut(call.From), notice);
    }
}

void PosServer_ClearAfterZ(Call<ClearAfterZ>& call) {
    _CPosServer& server = call.Server;
    if (const auto busy = std::ranges::find_if(server.Slots, &PeerState::ShowsLastBill); busy != server.Slots.end())
        return call.Reply(Verdict::Of(false, busy->Terminal));
    server.LastClosed.clear(); // the numbers may begin anew
    const bool endsDay =
        static_cast<ReportPeriod>(call.Question.Period) == ReportPeriod::Day && !call.Question.IsTraining;
    if (endsDay) server.ListVersion = 0;
    if (call.From.RunsZReport)
        call.From.EndsPeriod = call.Question;
    else
        server.Push<ReportReset>(AllBut(call.From), call.Question);
    if (endsDay) // the end of a shift leaves what the evening will need
        for (const StockLevel& level : Stock().EmptyDaily()) server.Push<StockRelay>(Everyone, {}, level);
    call.Accept();
}

void PosServer_GetReportSummary(Call<ReportSummary>& call) {
    const uint8_t kind = call.Question.Selector;
    call.Reply({}, TrueReport_ReadSummary(kind < TrackKinds ? kind : AllKinds));
}

constexpr Handler SharedDataFamily[] = {
    On<PosServer_SyncStock>(),        On<PosServer_GetStockList>(), OnOrRefuse<PosServer_StockMove>(),
    On<PosServer_Reservation>(),      On<PosServer_EraseTracks>(),  On<PosServer_ClearAfterZ>(),
    On<PosServer_GetReportSummary>(), On<PosServer_StockNews>(),
};

void PushAll(_CPosServer& server, const _CPosPeer& to, ReservationStep step, std::span<const ReservationRecord> all) {
    constexpr size_t perFrame = 1024 / sizeof(ReservationRecord);
    for (size_t count; !all.empty(); all = all.subspan(count)) {
        count = std::min(perFrame, all.size());
        server.Push<ReservationRelay>(Only(to), {step}, ArrayBytes(all.first(count)));
    }
}

} // namespace
} // namespace Net

// Also those of later days: a till that was away would give their tables once more, or keep them for nobody.
void PosServer_PushReservations(_CPosServer& server, const _CPosPeer& to) {
    const uint32_t today = Date_TodayYYMMDD();
    std::vector<ReservationRecord> gone, coming;
    for (const Net::GoneReservation& one : File_ReadList<Net::GoneReservation>(Net::GoneReservationsFile())) {
        if (one.Day < today) continue;
        ReservationRecord& record = gone.emplace_back();
        record.IdTime = one.IdTime, record.IdDate = one.IdDate, record.Date = one.Day;
    }
    for (const ReservationEntry& entry : DayBook::Since(today).All)
        if (entry.Record.State != ReservationDone) coming.push_back(entry.Record);
    Net::PushAll(server, to, Net::ReservationStep::Delete, gone);
    Net::PushAll(server, to, Net::ReservationStep::Update, coming);
    server.Push<Net::ReservationRelay>(Only(to), {Net::ReservationStep::Ranges}, ServiceRanges::Current().ForOthers());
}

Handlers SharedDataHandlers() { return Net::SharedDataFamily; }
