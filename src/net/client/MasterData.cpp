#include "net/client/MasterData.h"

#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "data/items/PluCursor.h"
#include "data/store/Hooks.h"
#include "data/store/ImportFile.h"
#include "data/system/SystemData.h"
#include "link/FetchFile.h"
#include "link/ServerLink.h"
#include "link/ServerWait.h"
#include "link/protocol/AskOnce.h"
#include "link/protocol/OlderTills.h"
#include "net/exchange/Export.h"
#include "net/exchange/ImportLines.h"
#include "net/sync/RecordUpdates.h"
#include "platform/Thread.h"
#include "reports/stats/StatUpkeep.h"

namespace Net {
namespace {

constexpr int SyncAttempts = 3;
constexpr NodeId SyncNode{'Q', 'u', 'e', 'n', 'd', 'a'};

std::atomic<uint8_t> ServersCycle = 0;

void SetOwnCycle(uint8_t cycle) {
    if (cycle != SystemData_GetCycle()) SystemData_Change([cycle](SystemDataRecord& data) { data.DataCycle = cycle; });
    Server().Cycle = cycle;
}

// Only a till that had all before this change has all now. One change may take several frames.
void FollowCycle(uint16_t heard) {
    const bool hadAll = !DBSync_IsBehind();
    const uint8_t before = ServersCycle.exchange(static_cast<uint8_t>(heard));
    if (hadAll && (heard == before || heard == before % 255 + 1))
        SetOwnCycle(ServersCycle);
    else
        DBSync_FallBehind();
}

void PosLink_OnDbSyncUpdate(Request<DbSyncUpdate>& push) {
    if (Till_IsClient()) {
        const bool isTaken = DBSyncroBase::ReceiveUpdate(push.Data);
        FollowCycle(push.Head.Cycle);
        if (!isTaken) DBSync_FallBehind();
    }
    Server().Send({{.Command = End}, {}});
    Pushes_Note(TickResult::BillsChanged);
}

struct Pong : Notice<Ping::AnswerCode> {};
void OnPong(Request<Pong>& push) { DBSync_HeardCycle(push.Head.Cycle); } // an import on the server changes it, too

std::set<RecordChecksum> ServersChecksums;

void PosClient_OnChecksumList(Request<ChecksumList>& push) {
    Bytes rest = push.Data;
    for (RecordChecksum sum{}; TakeFrom(rest, sum);) ServersChecksums.insert(sum);
    Server().Send({{.Command = End}, {}});
    if (!push.Question.Compare) return;
    constexpr size_t aFrame = UpdateRoom / sizeof(RecordChecksum);
    std::vector<uint64_t> others;
    for (const RecordChecksum& own : DBSync_OwnChecksums())
        if (!ServersChecksums.contains(own)) others.push_back(std::bit_cast<uint64_t>(own));
    ServersChecksums.clear();
    for (size_t at = 0; at < others.size(); at += aFrame)
        Server().Ask<PeerRecords>({at == 0},
                                  std::span<const uint64_t>(others).subspan(at, std::min(aFrame, others.size() - at)));
}

bool SendOneUpdate(const Buffer& update) {
    for (int attempt = 0; attempt < SyncAttempts; attempt++) {
        const auto answer =
            Server().Exchange(FrameOf<DbSyncUpdate>({}, update), {.Node = SyncNode}, End, DbSyncUpdate::WaitMs);
        if (answer) FollowCycle(answer->Head.Cycle);
        if (answer) return true;
    }
    return false;
}

bool SendAll(const std::vector<Buffer>& updates) { return std::ranges::all_of(updates, SendOneUpdate); }

// What another till has changed in the same moment has come here meanwhile. The server has this change behind it.
void CompareWith(const std::vector<Buffer>& updates, std::span<const ChangeEntry> changes) {
    if (DBSyncroBase::BuildUpdates(changes) != updates) DBSync_FallBehind();
}

// Once the server is back. Others may have changed the data meanwhile: then this till has fetched them, and its own
// change is there if the server had heard of it.
bool SendAgain(std::span<const ChangeEntry> changes, const std::vector<Buffer>& updates) {
    const uint8_t before = SystemData_GetCycle();
    const bool isBack = !Server().IsConnected() && !ServerWait_IsUp() && ClientLink_LogOn();
    if (isBack && SystemData_GetCycle() != before) {
        const auto isStored = [](const ChangeEntry& change) { return change.Operation == 'O'; };
        return std::ranges::all_of(changes, isStored) && DBSyncroBase::BuildUpdates(changes) == updates;
    }
    if (isBack && SendAll(updates)) return true;
    DBSync_FallBehind();
    return false;
}

// Is there while a change is on its way.
Path UnsentNote() { return DataFolder(DataFolders::Networking) + "\\Unsent.txt"; }

// A server that has nothing to sell may be a new machine: then no other till has the shop any more.
bool KeepLastCopy(const Path& dump) {
    if (ImportFile_HasItems(dump) || !CPluCursor().First()) return true;
    return Csv_ExportAll(ProfileOf::UsbDisk, Csv_ErasedSheets());
}

constexpr PushHandler DataPushes[] = {OnPush<PosLink_OnDbSyncUpdate>(), OnPush<OnPong>(),
                                      OnPush<PosClient_OnChecksumList>()};

} // namespace
} // namespace Net

PushHandlers MasterDataPushes() { return Net::DataPushes; }

// A change that doesn't reach the server is lost when this till fetches all: better than two shops in one.
bool DBSync_SendToServer(std::span<const ChangeEntry> changes) {
    if (DBSyncroBase::IsReceiving()) return true;
    if (Till_IsClient()) {
        const std::vector<Buffer> updates = DBSyncroBase::BuildUpdates(changes);
        File_Replace(Net::UnsentNote(), {});
        const bool isSent = Net::SendAll(updates) || Net::SendAgain(changes, updates);
        if (isSent) Net::CompareWith(updates, changes);
        File_Delete(Net::UnsentNote());
        return isSent;
    }
    constexpr size_t aFrame = Net::UpdateRoom / sizeof(ChangeEntry);
    for (size_t at = 0; at < changes.size(); at += aFrame) {
        const auto some = changes.subspan(at, std::min(aFrame, changes.size() - at));
        if (!Server().Send<Net::DbSyncRequest>({}, some, {.Node = Net::SyncNode})) SystemData_NextCycle();
    }
    return true;
}

// Whoever waits for a lost server may well switch the till off: it would go on with prices that only it knows.
void DBSync_Start() {
    if (!File_Exists(Net::UnsentNote())) return;
    if (Till_IsClient()) DBSync_FallBehind();
    File_Delete(Net::UnsentNote());
}

// An older server may have taken some of it.
bool DBSync_SendSheet(std::span<const ChangeEntry> changes) {
    using Net::StoreSheet;
    if (!Server().IsConnected()) return false; // nobody waits here for it
    if (!TheServerKnows(LinkLevel::WholeSheets)) return DBSync_SendToServer(changes);
    const std::vector<Buffer> updates = DBSyncroBase::BuildUpdates(changes);
    if (updates.empty()) return true;
    const auto last = static_cast<uint32_t>(updates.size() - 1);
    for (uint32_t i = 0; i < last; i++)
        if (!Server().Accepts<StoreSheet>({i, last}, updates[i])) return false;
    const auto answer =
        ExchangeOnce(Net::FrameOf<StoreSheet>({last, last}, updates[last]), StoreSheet::AnswerCode, StoreSheet::WaitMs);
    if (!answer || answer->Head.Param1 != Net::Accepted) return false;
    Net::FollowCycle(answer->Head.Cycle);
    Net::CompareWith(updates, changes);
    return true;
}

// This till's 255 may say that it fell behind before it knew the server's cycle.
void DBSync_HeardCycle(uint16_t cycle) {
    const bool isFirst = Net::ServersCycle.exchange(static_cast<uint8_t>(cycle)) == 0;
    if (isFirst && cycle == 255 && Till_IsClient()) DBSync_FallBehind();
}

// No server that has counted a change has 0.
void DBSync_FallBehind() { Net::SetOwnCycle(Net::ServersCycle == 0 ? 255 : 0); }

bool DBSync_IsBehind() { return Till_IsClient() && Net::ServersCycle != SystemData_GetCycle(); }

// What is changed meanwhile may be older or newer than what is fetched: then it is fetched again.
bool DBSync_Resynchronise() {
    constexpr int laterMs = 2000, mostWaits = 30;
    const Path dump = DataFolder(DataFolders::Import) + "\\ImportData.fls";
    for (int attempt = 0, waits = 0; attempt < Net::SyncAttempts;) {
        const uint8_t cycle = Net::ServersCycle;
        const Net::FileStatus status = PosLink_FetchFile(dump, Net::FileKind::Dump, Setup().PosNumber).Status;
        if (status == Net::FileStatus::Later && waits++ < mostWaits) {
            Thread_Sleep(laterMs);
            continue;
        }
        if (status != Net::FileStatus::Last || !Net::KeepLastCopy(dump)) return false;
        if (!ApplyImport(KeyPagesOf::ThisTill)) return false;
        if (cycle == Net::ServersCycle) {
            Net::SetOwnCycle(cycle);
            return true;
        }
        attempt++;
    }
    return false;
}

// A server that can't make its dump is not asked all the time.
bool DBSync_CatchUp() {
    constexpr uint32_t pauseMs = 60'000;
    static std::optional<uint32_t> failed;
    if (!Server().IsConnected() || !DBSync_IsBehind() || (failed && Ticks_Now() - *failed < pauseMs)) return false;
    failed = DBSync_Resynchronise() ? std::nullopt : std::optional(Ticks_Now());
    return true;
}
