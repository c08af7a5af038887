#include "net/client/Away.h"

#include "bill/EqualSplit.h"
#include "bill/TrackIndex.h"
#include "bill/TrackStore.h"
#include "core/Checksum.h"
#include "core/file/DataFolders.h"
#include "core/file/FileSystem.h"
#include "core/file/ListFile.h"
#include "data/records/Documents.h"
#include "data/system/Dictionary.h"
#include "data/system/DocumentNumber.h"
#include "data/system/Role.h"
#include "data/system/SystemData.h"
#include "data/table/Table.h"
#include "fiscal/archive/PeriodClosure.h"
#include "fiscal/files/GenericData.h"
#include "fiscal/files/RestaurantData.h"
#include "fiscal/rows/GrandTotals.h"
#include "gui/screen/StatusBar.h"
#include "journal/export/PeriodExport.h"
#include "journal/reader/Lookup.h"
#include "link/Requests.h"
#include "link/protocol/BookCommands.h"
#include "link/protocol/LockList.h"
#include "link/protocol/OlderTills.h"
#include "net/client/AwayBookings.h"
#include "net/client/AwayBooks.h"
#include "net/client/BillInHand.h"
#include "net/client/BillNews.h"
#include "net/client/MasterData.h"
#include "reports/booking/Deposits.h"
#include "reports/stats/StatUpkeep.h"
#include "sale/close/BillAlarms.h"
#include "sale/table/OpenTable.h"

namespace {

enum class AwayEnd : uint8_t { Open, Paid, Voided };

struct [[gnu::packed]] AwayBill {
    uint8_t Kind : 7;
    uint8_t HasPreBill : 1; // the server would not know of one that it got here
    uint16_t Number;
    uint32_t OpenDate, OpenTime, Checksum;
    AwayEnd End;

    BillKey Key() const { return {Kind, Number}; }
    bool operator==(const AwayBill&) const = default;
};

Path BillsFile() { return DataFolder(DataFolders::Tracks) + "\\Away.bin"; }
Path NumbersFile() { return DataFolder(DataFolders::Tracks) + "\\AwayNumbers.bin"; } // the next ones, by document
Path DayFile() { return DataFolder(DataFolders::Tracks) + "\\AwayDay.bin"; } // the days closed, and the data's cycle
Path LeadFile() { return DataFolder(DataFolders::Tracks) + "\\AwayLead.bin"; }
Path MonthFile() { return DataFolder(DataFolders::Tracks) + "\\AwayMonth.bin"; } // that it has settled alone
constexpr uint16_t EndOfTheirYear = 0; // stands there in the place of a document

bool KeepDay() {
    const std::array<uint32_t, 2> now{SystemData_GetCounter32(ReportPeriod::Day), SystemData_GetCycle()};
    return File_Exists(BillsFile()) || File_Replace(DayFile(), ArrayBytes(now));
}

// Alone, this till numbers its closings behind those that it made alone before. The server has gone on since.
bool KeepLead() {
    GrandTotalState own;
    GrandTotal_Load(own);
    std::array<uint32_t, own.Numbers.size()> lead{};
    for (size_t i = 0; i < lead.size(); i++)
        if (own.Numbers[i] != 0) lead[i] = SystemData_GetCounter32(static_cast<ReportPeriod>(i)) - own.Numbers[i];
    return File_Replace(LeadFile(), ArrayBytes(lead));
}

bool SetClosings(bool asServer) {
    GrandTotalState own;
    GrandTotal_Load(own);
    const std::vector<uint32_t> lead = File_ReadList<uint32_t>(LeadFile());
    for (size_t i = 0; i < std::min(lead.size(), own.Numbers.size()); i++) {
        const auto period = static_cast<ReportPeriod>(i);
        const uint32_t here = own.Numbers[i], there = here + lead[i];
        if (here == 0 || (!asServer && SystemData_GetCounter32(period) != there)) continue;
        if (!SystemData_SetCounter32(asServer ? there : here, period)) return false;
    }
    return true;
}

// A client takes its server's month for its own. The days that it closed alone before still wait for theirs.
bool KeepMonth() {
    return File_Replace(MonthFile(), ArrayBytes(std::array{uint32_t{NfGenericData_Get().SettledMonth}}));
}

bool ResumeMonth() {
    GrandTotalState own;
    const std::vector<uint32_t> settled = File_ReadList<uint32_t>(MonthFile());
    if (settled.empty() || GrandTotal_Load(own) != FileCheck::Sound || own.LastPeriod != ReportPeriod::Day) return true;
    return NF525_WriteOutOfWork(ReportPeriod::Day) && NfGenericData_SetMonth(settled[0] & 15);
}

// Also of what was taken back or given away, which the report would lack if the bill went without it.
uint32_t AwayChecksum(const TrackRecord& bill) {
    uint32_t sum = Bill_Checksum(bill);
    const bool hasLog = std::ranges::any_of(bill.VoidAmounts, [](int32_t amount) { return amount != 0; });
    if (hasLog) sum = Crc32_Compute(BytesOf(bill.VoidAmounts), sum);
    return bill.SecondTotal ? Crc32_Compute(BytesOf(bill.SecondTotal), sum) : sum;
}

std::vector<AwayBill> OpenHere() {
    std::vector<AwayBill> open;
    for (const TrackRecord& bill : Track_LoadAllOpen())
        if (bill.RowCount)
            open.push_back({bill.Kind, bill.Provisional, bill.Number, bill.OpenDate, bill.OpenTime, AwayChecksum(bill),
                            AwayEnd::Open});
    return open;
}

bool IsOpenAtServer(const AwayBill& known, BillKey key, TrackRecord& there) {
    return Track_Load(key.Kind, key.Number, there) && there.OpenDate == known.OpenDate &&
           there.OpenTime == known.OpenTime;
}

// Its guests may sit at another table by now. Others who sat down in the same second were here, too.
AwayBill Followed(AwayBill settled, const std::vector<AwayBill>& all) {
    TrackRecord there{};
    if (IsOpenAtServer(settled, settled.Key(), there) || settled.Key() != WholeTable(settled.Key())) return settled;
    for (const TrackSummary& open : TrackIndex_CollectKinds(AllKinds)) {
        const BillKey place{static_cast<uint8_t>(open.Kind), open.Number};
        const bool isOther = std::ranges::any_of(all, [&](const AwayBill& other) {
            return WholeTable(other.Key()) == WholeTable(place) && other.OpenTime == settled.OpenTime;
        });
        if (isOther || place != WholeTable(place) || !IsOpenAtServer(settled, place, there)) continue;
        settled.Kind = place.Kind;
        settled.Number = place.Number;
        break;
    }
    return settled;
}

bool DropAtServer(const TrackRecord& there) {
    const BillKey key{there.Kind, there.Number};
    const auto reply = AskOrHangUp<Net::SaveBill>({key.Number, key.Kind, there.Waiter, 1, 1});
    if (!reply || !reply->Answer.IsAccepted()) return false;
    BillCopy_Delete(key);
    return true;
}

// The undivided bill goes with the last of its equal parts.
bool DropBaseAtServer(const AwayBill& settled) {
    const BillKey table = WholeTable(settled.Key());
    TrackRecord base{};
    return table == settled.Key() || Track_SplitPartExists(table.Kind, table.Number) ||
           !IsOpenAtServer(settled, table, base) || !IsSplitBase(base) || DropAtServer(base);
}

bool TellSettled(const AwayBill& bill) {
    const bool isVoided = bill.End == AwayEnd::Voided;
    if (!TheServerKnows(isVoided ? LinkLevel::VoidedAlone : LinkLevel::AwayBooks)) return Server().IsConnected();
    const auto heard = AskOrHangUp<Net::PaidAlone>({isVoided}, {bill.Kind, bill.Number, bill.OpenDate, bill.OpenTime});
    return heard && heard->Answer.IsAccepted();
}

// True: nobody can be asked to pay it again. If somebody has been, the server's report says so. What was ordered there
// since stays open, with what was paid or taken back here.
bool SettleAtServer(const AwayBill& settled) {
    if (!TellSettled(settled)) return false;
    StatusBar.RemoveMessage(BillAlarm_Of(PaidAlarm, settled));
    TrackRecord there{};
    const bool isOpen = IsOpenAtServer(settled, settled.Key(), there);
    const bool goesOn = isOpen && (IsSplitBase(there) || AwayChecksum(there) != settled.Checksum);
    if (!isOpen || (!goesOn && DropAtServer(there))) return DropBaseAtServer(settled);
    const char* how = settled.End == AwayEnd::Paid ? "Paid without the server :" : "Voided without the server :";
    StatusBar.AddMessage(BillAlarm_Of(PaidAlarm, settled),
                         Stringx("|t |t", {Dict_Text({Diz_Msg, how}), Table_Label(settled.Key())}));
    return false;
}

// The day was closed since.
AwayEnd EndOf(const AwayBill& gone) {
    const JournalStamp opened{gone.OpenDate, gone.OpenTime / 100};
    return Journal_WasVoided(gone.Kind, gone.Number, opened) ? AwayEnd::Voided : AwayEnd::Paid;
}

} // namespace

bool Away_KeepNumbers() {
    NfRestaurantData owner{};
    NF525_ReadRestaurantData(owner);
    std::vector<uint32_t> next(Table_Capacity<DocumentRecord>() + 1);
    next[EndOfTheirYear] = owner.NextYearChange;
    for (uint16_t document = 1; document < next.size(); document++) next[document] = DocCounters_Get(document);
    return File_Replace(NumbersFile(), ArrayBytes(next));
}

bool Away_Begin() {
    std::vector<AwayBill> bills = File_ReadList<AwayBill>(BillsFile());
    std::erase_if(bills, [](const AwayBill& bill) { return bill.End == AwayEnd::Open; });
    std::ranges::copy(OpenHere(), std::back_inserter(bills)); // a client has none of its own
    // Its day with the server is over, and that has its figures.
    const bool isNoted = KeepDay() && KeepLead() && ResumeMonth() && Away_KeepNumbers() && AwayBooks_Begin() &&
                         AwayBookings_Begin() && File_Replace(BillsFile(), ArrayBytes(bills)) &&
                         Deposits_LeaveToServer() &&
                         Report_ClearStatistics(CSetupList::Of(false, StatSite::Till), ReportPeriod::Day);
    // And its sales, which would be exported twice, and could be taken back twice.
    if (isNoted && Setup().JournalKind != JournalType::None)
        Journal_ExportPeriod(Journal_PlanExport(Journal::Main, SystemData_GetCounter32(ReportPeriod::Day)));
    return isNoted;
}

void Away_CountOwnClosings() {
    if (Till_IsClient() || !File_Exists(LeadFile())) return;
    SetClosings(false);
    NF525_LookForOldYear();
}

std::optional<BillKey> Away_OwnBill() {
    const std::vector<AwayBill> known = File_ReadList<AwayBill>(BillsFile());
    for (const AwayBill& open : OpenHere())
        if (std::ranges::find(known, open) == known.end()) return open.Key();
    return std::nullopt;
}

bool Away_End() {
    DBSync_FallBehind(); // what was programmed alone is not in the shop, which may have counted as far
    std::vector<AwayBill> bills = File_ReadList<AwayBill>(BillsFile());
    const std::vector<AwayBill> open = OpenHere();
    for (AwayBill& bill : bills)
        if (bill.End == AwayEnd::Open && std::ranges::find(open, bill) == open.end()) bill.End = EndOf(bill);
    // Without the server's count it would seem to have closed days meanwhile, and this till would begin anew.
    return AwayBooks_End() && AwayBookings_End() && Away_KeepNumbers() && KeepMonth() && SetClosings(true) &&
           (bills.empty() || File_Replace(BillsFile(), ArrayBytes(bills)));
}

void Away_Settle() {
    if (TheServerKnows(LinkLevel::AwayBooks)) AwayBooks_Tell();
    AwayBookings_Tell();
    if (!File_Exists(BillsFile())) return;
    const std::vector<AwayBill> all = File_ReadList<AwayBill>(BillsFile());
    std::vector<AwayBill> bills = all;
    std::erase_if(
        bills, [&](const AwayBill& bill) { return bill.End == AwayEnd::Open || SettleAtServer(Followed(bill, all)); });
    if (bills.empty())
        File_Delete(BillsFile());
    else
        File_Replace(BillsFile(), ArrayBytes(bills));
}

void Away_Forget() {
    AwayBooks_Forget();
    AwayBookings_Forget();
    Files_Delete(DataFolder(DataFolders::Tracks) + "\\Away*.bin");
}

// Whoever has closed no day alone has sold nothing: his copies are still what his server may have lost.
bool Away_IsUnsettled() {
    const auto then = File_ReadList<uint32_t>(DayFile());
    return File_Exists(BillsFile()) && (then.empty() || then[0] != SystemData_GetCounter32(ReportPeriod::Day));
}

bool Away_HasProgrammed() {
    const auto then = File_ReadList<uint32_t>(DayFile());
    return File_Exists(BillsFile()) && then.size() > 1 && then[1] != SystemData_GetCycle();
}

uint32_t Away_NextNumber(uint16_t document) {
    const std::vector<uint32_t> next = File_ReadList<uint32_t>(NumbersFile());
    return document < next.size() ? next[document] : 0;
}

bool Away_BeginYear(uint8_t endsIn) {
    if (Away_NextNumber(EndOfTheirYear) != endsIn) return File_Replace(NumbersFile(), {}) && DocCounters_Reset();
    return DocCounters_Reset() &&
           DocCounters_Raise([](uint16_t document) { return std::max(Away_NextNumber(document), 1u) - 1; });
}
