#include "net/client/LogOn.h"

#include "bill/stock/StockControl.h"
#include "core/DateTime.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "data/records/Documents.h"
#include "data/records/Reservations.h"
#include "data/system/DocumentNumber.h"
#include "data/system/Release.h"
#include "data/system/Role.h"
#include "data/system/SetupEdit.h"
#include "data/system/SystemData.h"
#include "fiscal/files/RestaurantData.h"
#include "fiscal/store/Progressives.h"
#include "journal/reader/BillReader.h"
#include "journal/store/Maintenance.h"
#include "link/FetchFile.h"
#include "link/Requests.h"
#include "link/ServerLink.h"
#include "link/protocol/Addresses.h"
#include "link/protocol/AskOnce.h"
#include "link/protocol/BookCommands.h"
#include "link/protocol/OlderTills.h"
#include "net/client/Away.h"
#include "net/client/AwayBooks.h"
#include "net/client/BillNews.h"
#include "net/client/IdleJobs.h"
#include "net/client/MasterData.h"
#include "net/client/PeriodEnd.h"
#include "net/client/PlainServer.h"
#include "net/client/Pushes.h"
#include "net/client/ServerBillDesk.h"
#include "net/client/UnheardMoney.h"
#include "net/files/Packages.h"
#include "net/server/PosServer.h"
#include "platform/BoardTraits.h"
#include "platform/Thread.h"
#include "print/ports/PrinterTable.h"
#include "reports/stats/StatUpkeep.h"

namespace {

constexpr uint32_t BillListMs = 60'000;

bool IsUpgraded = false;
bool HasJustStarted = true; // without what it had in its hand
bool IsSameDay = true;      // and shop, as at the last log-on
bool MissedClosing = false; // of the day
bool MissedShift = false;   // one has ended

using ClosedPeriods = std::array<uint32_t, 4>; // by ReportPeriod
std::optional<ClosedPeriods> Unnoticed; // the next ones begin here as soon as nobody waits for an answer any more

void TakeClock(uint64_t now) {
    if (now == Date_NowNumber()) return;
    const auto pair = [now](uint64_t unit) { return static_cast<uint8_t>(now / unit % 100); };
    const auto year = static_cast<uint16_t>(2000 + pair(10'000'000'000));
    if (!Time_SetSystem({pair(1'000'000), pair(100'000'000), year, pair(10'000), pair(100), pair(1)})) return;
    SetupEdit settings; // with the time: that of yesterday's start would be later than this morning's
    settings->ClockReferenceDate = Date_TodayYYMMDD();
    settings->ClockReferenceTime = Time_NowHHMM();
}

constexpr ReportPeriod AllPeriods[] = {ReportPeriod::Day, ReportPeriod::Month, ReportPeriod::Year,
                                       ReportPeriod::Shifts};

ClosedPeriods ClosedHere() {
    ClosedPeriods closed;
    std::ranges::transform(AllPeriods, closed.begin(), SystemData_GetCounter32);
    return closed;
}

// A till that has counted by itself so far keeps its figures. An older server tells of days only.
ClosedPeriods ClosedAt(const Net::LogonReply& server) {
    ClosedPeriods closed = ClosedHere();
    closed[0] = server.ZNumber;
    if (server.Level < LinkLevel::Periods) return closed;
    std::ranges::copy(server.Closed, closed.begin() + 1);
    if (!SystemData_Get().CountsAsServer) {
        SystemData_Change([&](SystemDataRecord& data) {
            std::ranges::copy(server.Closed, data.ReportCounters + 1);
            data.CountsAsServer = 1;
        });
    }
    return closed;
}

void BeginPeriods(const ClosedPeriods& closed) {
    const ClosedPeriods before = ClosedHere();
    if (before[0] < closed[0]) PosClient_ResetReports(ReportPeriod::Day, true, std::nullopt);
    for (const ReportPeriod period : AllPeriods) {
        const auto at = static_cast<size_t>(period);
        if (before[at] > closed[at]) // by a server that was put back, or a new one: nothing was closed
            SystemData_SetCounter32(closed[at], period);
        else if (before[at] != closed[at])
            PosClient_ResetReports(period, false, closed[at]);
    }
}

// They were closed while this till was away. What the server had booked for it by then belongs to them, too.
void TakeClosedPeriods(const ClosedPeriods& closed) {
    const ClosedPeriods before = ClosedHere();
    if (before == closed) return;
    PosLink_BookUnheard();
    if (!Server().IsConnected()) return;                // the next log-on does it
    if (before[0] > closed[0]) Away_KeepNumbers();      // it was put back, or is another one
    if (closed[0] > before[0] + 1) DBSync_FallBehind(); // the data's cycle may have come round since
    IsSameDay &= before[0] == closed[0];
    MissedClosing |= before[0] < closed[0];
    MissedShift |= before.back() < closed.back();
    if (AskedOnce_IsWaiting())
        Unnoticed = closed;
    else
        BeginPeriods(closed);
}

bool TakeFiscalData() {
    auto servers = PosLink_FetchOwner();
    if (!servers) return false;
    NfRestaurantData own{};
    const bool hasOwn = NF525_ReadRestaurantData(own);
    if (hasOwn && std::ranges::equal(BytesOf(own), BytesOf(*servers))) return true;
    if (hasOwn && NfRestaurantData_Differs(own, *servers)) { // of another shop, which may have counted as far
        DBSync_FallBehind();
        IsSameDay = false; // what that has sold with this till's number was sold at another one
    }
    if (hasOwn && NfRestaurantData_AreTwoShops(own, *servers)) {
        Away_Forget();
        const bool isEmpty = Report_ClearUpperPeriods(CSetupList::Of(false));
        if (!DocCounters_Reset() || !isEmpty) return false; // how far this till's number has got, the server tells next
    }
    const bool isNewYear = hasOwn && own.NextYearChange != 0 && servers->NextYearChange > own.NextYearChange;
    return (!isNewYear || Away_BeginYear(servers->NextYearChange)) && NF525_WriteRestaurantData(*servers);
}

// Of this document or its twin. The server need not know it: it was away, or has lost its books since.
uint32_t LastBookedHere(uint16_t document, uint16_t twin) {
    uint32_t last = 0;
    Journal_Walk(Journal::Main, Direction::Backward, [&](uint32_t opening, std::span<const JournalRecord> records) {
        const TrackRecord bill = Journal_ReadRecords(records, opening).Bill;
        const bool isIt = bill.DocumentType == document || bill.DocumentType == twin;
        if (isIt && bill.DocumentType && bill.EntryTerminal == Setup().PosNumber) last = bill.CloseStamp;
        return last ? Walk::Stop : Walk::Go;
    });
    return last;
}

// A number that this till has given but the server never signed is given again.
void TakeNumberBack(uint16_t type, const DocumentProgressives& signedOnes) {
    const uint8_t own = Setup().PosNumber;
    const uint32_t next = DocCounters_Get(type);
    CDocumentCursor form;
    form.Read(type);
    const uint16_t twin = form.Record.TwinDocument;
    const uint32_t behind = std::max(signedOnes.Get({own, type}), signedOnes.Get({own, twin})) + 1;
    if (next == 0 || next == behind) return;
    CDocumentCursor other;
    other.Read(twin);
    const bool areSigned = !form.Record.DisablePrinting && !other.Record.DisablePrinting; // else nobody knows the last
    const uint32_t booked = std::max(Away_NextNumber(type), LastBookedHere(type, twin) + 1);
    DocCounters_Set(type, std::max(behind, areSigned ? std::min(next, booked) : next));
}

// The server knows nothing of a document whose first number it never signed.
bool LacksItsFirst(const TableCursor<DocumentRecord>& document, const DocumentProgressives& signedOnes) {
    const bool isSale = !document.Record.NoFinalize && !document.Record.TrainingDocument;
    return isSale && DocCounters_Get(document.Number) == 2 && !signedOnes.Get({Setup().PosNumber, document.Number});
}

bool PosLink_FetchDocumentCounters() {
    const auto reply = Server().Ask<Net::GetDocCounters>();
    if (!reply) return false;
    PosLink_TellUnprinted(reply->Data);
    if (!Till_IsClient()) return true;
    DocumentProgressives signedOnes;
    signedOnes.Deserialise(ArrayBytes(reply->Data));
    for (const Net::LastDocument& last : reply->Data) {
        if (last.Terminal != Setup().PosNumber) continue;
        if (HasJustStarted && IsSameDay) PosLink_BookLostSale(last); // which looks at the till's own numbers
        TakeNumberBack(last.Type, signedOnes);
    }
    for (const auto& document : Table<DocumentRecord>())
        if (LacksItsFirst(document, signedOnes)) TakeNumberBack(document.Number, signedOnes);
    return true;
}

bool PosLink_SyncStock() {
    std::vector<StockLevel> levels;
    for (uint32_t block = 0;; block++) {
        const auto reply = Server().Ask<Net::SyncStock>({block});
        if (!reply || levels.size() > UINT16_MAX) return false;
        levels.insert(levels.end(), reply->Data.begin(), reply->Data.end());
        if (reply->Answer.IsLast || reply->Data.empty()) break;
    }
    if (!Till_IsClient()) return true;
    File_Replace(DataFolder(DataFolders::Database) + "\\StockControlData.bin", ArrayBytes(levels));
    Stock().Reload();
    return true;
}

// Who has closed more has gone on since this till was there last. A till that was alone has closed a day of its own.
bool MayBePutBack(const ClosedPeriods& closed) {
    const ClosedPeriods here = ClosedHere();
    for (size_t i = 0; i < closed.size(); i++)
        if (closed[i] > here[i]) return false;
    return closed[0] < here[0] || !Away_IsUnsettled();
}

bool TakeOpenBills(const ClosedPeriods& closed) {
    std::optional<OpenBillList> list;
    for (const uint32_t since = Ticks_Now(); Ticks_Now() - since < BillListMs; Server().Serve(10))
        if ((list = Pushes_TakeBillList()) || !Server().IsConnected()) break;
    if (!list || (Till_IsClient() && MayBePutBack(closed) && !BillNews_GiveBack(*list))) return false;
    BillNews_ReplaceAll(*list);
    return true;
}

// The server sends these anew. An older one has none without a table.
void ForgetReservationsOfToday() {
    for (const ReservationEntry& entry : DayBook::Of(Date_TodayYYMMDD()).All)
        if (entry.Record.Table && Reservation_IsShared(entry.Record)) Reservation_DeleteFile(entry.Record);
}

bool FetchWhatIsNew(const Stringx& version) {
    if (!Server().Send<Net::EnableLink>()) return false;
    if (Till_IsClient() && version != FullRelease && PosLink_AlignVersion()) IsUpgraded = true;
    if (Till_IsClient() && !TakeFiscalData()) return false;
    if (DBSync_IsBehind()) DBSync_Resynchronise(); // or later, when nobody works here
    if (!PosLink_FetchDocumentCounters()) return false;
    PlainServer_Probe();
    return PosLink_SyncStock();
}

// Here, without the server.
void TellWhatHappened() {
    PosLink_SendReservations();
    if (Till_IsClient() && HasJustStarted) Server().Send<Net::MealVoucher>({Net::MealVoucher::ForgetLost, 0});
    Till_IsClient() ? Away_Settle() : AwayBooks_TellItself();
    ServerBills().TakeAgain();
    Client_BookUnheard(IsSameDay);
    PosLink_TellPoured();
}

bool PosLink_Logon() {
    Pushes_Begin();
    if (!Server().Connect(PosLink_ServerAddress(), PosLink_OwnNode(), PosLink_Dispatch)) return false;
    Server().Cycle = SystemData_GetCycle();
    const auto question =
        Net::FrameOf<Net::LogOn>({Setup().PosNumber, LinkLevel::Own, static_cast<uint32_t>(Board_GetType())});
    const auto answer = Server().Exchange(question, {}, Net::LogOn::Code, Net::LogOn::WaitMs);
    const auto reply = answer ? Net::ReplyOf<Net::LogOn>(*answer) : std::nullopt;
    if (!reply || !reply->Data) return false;

    const Net::LogonReply& server = *reply->Data;
    SystemData.CounterSales = server.ListVersion;
    OlderTills_Note(TheServer, server.Level);
    const ClosedPeriods closed = Till_IsClient() ? ClosedAt(server) : ClosedHere();
    if (!TakeOpenBills(closed)) return false;
    if (Till_IsClient()) {
        DBSync_HeardCycle(answer->Head.Cycle);
        TakeClock(server.Now);
        TakeClosedPeriods(closed);
        ForgetReservationsOfToday();
    }
    PosLink_BookUnheard(); // before the server tells what others have changed since
    if (!FetchWhatIsNew(Text(server.Version))) return false;
    Printers_FindLanFiscal();
    TellWhatHappened();
    const bool isLoggedOn = Server().IsConnected();
    HasJustStarted &= !isLoggedOn;
    IsSameDay |= isLoggedOn;
    MissedClosing &= !isLoggedOn;
    MissedShift &= !isLoggedOn;
    return isLoggedOn;
}

} // namespace

void PosLink_Start() {
    if (Till_IsServer())
        PosServer_Start();
    else
        PosListener_Open();
    DBSync_Start();
    if (Till_Linked()) Server().Start(PosLink_Logon);
}

void PosLink_Stop() {
    Server().Stop();
    PosServer_Stop();
    PosListener_Close();
}

TickResult PosLink_Turn() {
    if (!Server().IsStarted()) return TickResult::Nothing;
    if (Unnoticed && !AskedOnce_IsWaiting()) BeginPeriods(*std::exchange(Unnoticed, std::nullopt));
    Server().Serve();
    return Server().IsConnected() ? Pushes_TakeResult() : TickResult::LinkLost;
}

// A till needs its server also when its disk is full.
std::optional<NfRestaurantData> PosLink_FetchOwner() {
    const Buffer data = PosLink_FetchData(Net::FileKind::FiscalData, Setup().PosNumber);
    NfRestaurantData owner{};
    if (data.size() != sizeof owner) return std::nullopt;
    std::ranges::copy(data, RoomOf(owner).begin());
    const bool isSound = owner.Crc != 0 && owner.Crc == Record_Crc(owner);
    return isSound ? std::optional(owner) : std::nullopt;
}

bool PosLink_HasJustStarted() { return HasJustStarted; }
bool PosLink_MissedClosing() { return MissedClosing; }
bool PosLink_MissedShift() { return MissedShift; }
bool PosLink_WasUpgraded() { return IsUpgraded; }
