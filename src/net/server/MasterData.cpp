// Changes of the master data go to all tills, and to a tool that listens.
#include "net/server/Handlers.h"

#include "core/file/DataFolders.h"
#include "core/file/ListFile.h"
#include "core/file/TextFile.h"
#include "core/store/PageStore.h"
#include "data/records/Printers.h"
#include "data/records/Tables.h"
#include "data/records/Waiters.h"
#include "data/store/StoreUndo.h"
#include "data/system/SystemData.h"
#include "net/sync/RecordUpdates.h"

namespace Net {
namespace {

// Nobody is waited for: a till that misses it finds out by the cycle number.
void Spread(_CPosServer& server, Audience to, const Buffer& update) {
    LinkFrame frame = FrameOf<DbSyncUpdate>({}, update);
    frame.Head.Terminal = PeerState::NoTerminal;
    server.Service.SendFrame(frame);
    frame.Head.Terminal = 0;
    frame.Head.Cycle = SystemData_GetCycle();
    server.Push(to - server.Till(Setup().PosNumber), frame);
}

void BroadcastChanges(_CPosServer& server, std::span<const ChangeEntry> changes) {
    SystemData_NextCycle();
    const std::vector<Buffer> updates = DBSyncroBase::BuildUpdates(changes);
    for (const Buffer& update : updates) Spread(server, Everyone, update);
    if (updates.empty()) Spread(server, Everyone, {}); // so that they count along
}

// The number comes first: after a power cut the tills fetch whatever has arrived.
void PosServer_DbSyncUpdate(Call<DbSyncUpdate>& call) {
    SystemData_NextCycle();
    if (!DBSyncroBase::ReceiveUpdate(call.Data)) return call.Refuse();
    call.Reply();
    Spread(call.Server, AllBut(call.From), call.Data);
}

// Who sent the last one that was stored, and its number: the power can take the answer.
Path SheetNote() { return DataFolder(DataFolders::Networking) + "\\LastSheet.txt"; }

bool StoreWhole(std::span<const Buffer> updates, const Stringx& note) {
    StoreUndo undo;
    bool isTaken = static_cast<bool>(undo);
    DBSyncroBase::Quietly([&] {
        StoreBatch batch;
        for (const Buffer& update : updates) isTaken = isTaken && DBSyncroBase::ReceiveUpdate(update);
        isTaken = batch.Commit() && isTaken;
    });
    return isTaken && undo.Keep(SheetNote(), note.View());
}

// Half of it would stay, and its new records would come twice when it is read again. A till that has heard no answer
// asks without the data.
void PosServer_StoreSheet(Call<StoreSheet>& call) {
    const Stringx note("|i |i", {call.From.Terminal, +call.Head.Request});
    if (call.Data.empty()) return call.Accept(File_ReadText(SheetNote()) == note.View());
    const auto [update, last] = call.Question;
    std::vector<Buffer>& sheet = call.From.Sheet;
    if (update == 0) sheet.clear();
    if (update != sheet.size()) return call.Accept(false);
    sheet.push_back(call.Data);
    if (update < last) return call.Accept();
    const std::vector<Buffer> whole = std::exchange(sheet, {});
    SystemData_NextCycle();
    const bool isStored = StoreWhole(whole, note);
    if (!isStored) Tables_Load();
    call.Accept(isStored);
    for (const Buffer& one : whole)
        if (isStored) Spread(call.Server, AllBut(call.From), one);
}

void PosServer_DbSyncRequest(Call<DbSyncRequest>& call) {
    BroadcastChanges(call.Server, call.Data);
    call.Reply();
}

bool SetCode(uint16_t number, const Stringx& code, std::vector<ChangeEntry>& changes) {
    CWaiterCursor waiter;
    if (!waiter.Read(number)) return false;
    std::ranges::fill(waiter.Record.KeyCode, '\0');
    code.CopyToBuffer(waiter.Record.KeyCode, sizeof waiter.Record.KeyCode - 1, '\0');
    changes.push_back({number, TableType::Waiters, 'O', 0, 0});
    return MasterEdit<WaiterRecord>::Store(number, waiter.Record);
}

bool IsManager(uint16_t number) {
    CWaiterCursor waiter;
    return waiter.Read(number) && waiter.Record.Manager;
}

// A handheld knows its waiter by the first four letters of his code. That of a manager is changed at a till only: a
// handheld doesn't prove who holds it.
void PosServer_SetWaiterCode(Call<WaiterCode>& call) {
    const auto editsWaiters = [&](const _CPosPeer& slot) {
        return &slot != &call.From && slot.ClaimedTable == static_cast<uint16_t>(TableType::Waiters);
    };
    if (std::ranges::any_of(call.Server.Slots, editsWaiters)) return call.Reply({WaiterCode::TableInUse});
    const Stringx code(std::string(call.Data.begin(), std::ranges::find(call.Data, '\0')));
    const auto number = static_cast<uint16_t>(call.Question.Waiter);
    uint16_t holder = 0;
    for (const auto& waiter : Table<CWaiterCursor>())
        if (!holder && !code.IsEmpty() && waiter.Code().Mid(0, 4) == code) holder = waiter.Number;
    if (holder && holder != number && (call.Question.OnlyIfFree == 1 || IsManager(holder)))
        return call.Reply({WaiterCode::OfAnother});
    if (!CWaiterCursor().Read(number) || IsManager(number)) return call.Reply({WaiterCode::Unreadable});

    std::vector<ChangeEntry> changes;
    bool isSet = false;
    DBSyncroBase::Quietly([&] { isSet = (!holder || SetCode(holder, "", changes)) && SetCode(number, code, changes); });
    BroadcastChanges(call.Server, changes);
    call.Reply({isSet ? WaiterCode::Taken : WaiterCode::Unreadable});
}

constexpr Handler MasterDataFamily[] = {OnOrRefuse<PosServer_DbSyncUpdate>(), OnOrRefuse<PosServer_DbSyncRequest>(),
                                        On<PosServer_StoreSheet>(),
                                        On<PosServer_SetWaiterCode>(WaiterCode::Unreadable)};

} // namespace
} // namespace Net

Handlers MasterDataHandlers() { return Net::MasterDataFamily; }

static Path PrintersFile(uint8_t till) { // as they were when it logged on
    return {"|s\\Printers.|3#", {DataFolder(DataFolders::Networking), till}};
}

static std::vector<PrinterRecord> AllPrinters() {
    std::vector<PrinterRecord> all(Table_Capacity<PrinterRecord>() + 1);
    for (const auto& printer : Table<PrinterRecord>()) all[printer.Number] = printer.Record;
    return all;
}

// What a till fetches after a time away leaves the printers out: those of receipts and reports are its own. It gets all
// of the kitchen's that were changed since it came the last time: nobody knows what was lost with the connection. The
// reasons for which cash is taken are in no table, either: it would give their numbers to others.
void PosServer_PushUnfetched(_CPosServer& server, _CPosPeer& to) {
    const auto then = File_ReadList<PrinterRecord>(PrintersFile(to.Terminal)), now = AllPrinters();
    std::vector<ChangeEntry> changes{{1, TableType::DrawerLabels, 'O', 0, 0}};
    for (uint16_t n = 1; n <= KitchenPrinters && n < std::min(now.size(), then.size()); n++)
        if (!std::ranges::equal(BytesOf(now[n]), BytesOf(then[n])))
            changes.push_back({n, TableType::Printers, CPrinterCursor().Read(n) ? 'O' : 'D', 0, 0});
    for (const Buffer& update : DBSyncroBase::BuildUpdates(changes))
        server.Push(Only(to), Net::FrameOf<Net::DbSyncUpdate>({}, update));
    to.Printers = now;
}

void PosServer_KeepPrinters(_CPosPeer& till) {
    if (!till.Printers.empty()) File_Replace(PrintersFile(till.Terminal), ArrayBytes(std::exchange(till.Printers, {})));
}
