/*
 * Holds the layout of the statistics files and turns a counter's key and part into a record
 * number. The table Kinds is indexed by StatKind, so its rows must stand in the order of the enum;
 * the assertion below it checks the number of rows and not their order. Sizes of kinds that follow
 * a table come from the setup in use, so they change with it, and files written earlier must then
 * be lengthened.
 */
#include "reports/stats/StatKinds.h"

#include "core/DateTime.h"
#include "data/system/SetupRecord.h"

namespace {

constexpr uint8_t Terminals = 32, TrackKinds = 7, VatCodes = 8, MediaCovers = 99;
// The highest Base is 24 with one entry, which makes 25.
constexpr uint32_t SystemRecords = 25; // of all who share that file
constexpr const char* SystemFile = "ReportSystem";

// clang-format off
constexpr StatKindInfo Kinds[] = {
    {.File = "ReportItem", .Table = ItemPair},
    {.File = "ReportGroup", .Table = GroupPair, .Each = 2, .Extra = 1, .KeepsLast = true},
    {.File = "ReportWaiter", .Table = WaiterPair, .Each = static_cast<uint8_t>(WaiterItem::Count)},
    {.File = "ReportDocument", .Table = DocumentPair, .Each = 10},
    {.File = "ReportPayment", .Table = PaymentPair, .KeepsLast = true},
    {.File = "ReportScoMagCoperti", .Table = DiscountPair, .Each = 2},
    {.File = "ReportCondiment", .Table = CondimentPair},
    {.File = SystemFile, .Entries = VatCodes},
    {.File = SystemFile, .Entries = ClosedOnAccount, .Base = 8},
    {.File = "ReportCustomerAccount", .Table = CustomerPair},
    {.File = SystemFile, .Entries = 1, .Base = 21},
    {.File = SystemFile, .Entries = 1, .Base = 22},
    {.File = SystemFile, .Entries = 1, .Base = 23},
    {.File = SystemFile, .Entries = 1, .Base = 24},
    {.File = "ReportRefundPlu", .Table = ItemPair, .Each = 30},
    {.File = "ReportPosSold", .Entries = Terminals},
    {.File = "ReportTrackVoid", .Entries = TrackKinds},
    {.File = "ReportPromo", .Table = PromotionPair},
    {.File = "ReportWaiterDrawer", .Table = WaiterPair, .Each = 30},
    {.File = "ReportMediaCoverTrk", .Entries = MediaCovers, .Each = 16},
    {.File = "ReportTaxOffer", .Entries = VatCodes},
    {.File = "ReportWaiterCauseVoid", .Table = WaiterPair, .Each = StatReasons},
    {.File = "ReportWaiterRefund", .Table = WaiterPair, .Each = StatReasons},
    {.File = "ReportGift", .Table = PaymentPair},
    {.File = "ReportTaxBefore", .Entries = 32, .Each = 2},
    {.File = "ReportDeposit", .Table = PaymentPair},
    {.File = "ReportWaiterPaym", .Table = PaymentPair, .Extra = 1, .KeepsLast = true},
    {.File = "ReportWaiterSold", .Table = ItemPair},
    {.File = "ReportOffer", .Table = ItemPair},
    {.File = "ReportWaiterVoid", .Table = ItemPair},
};
// clang-format on
static_assert(std::size(Kinds) == static_cast<size_t>(StatKind::Count));

uint32_t RecordsOf(StatKind kind) {
    const StatKindInfo& info = StatInfo(kind);
    return uint32_t{Stat_Entries(kind)} * info.Each + info.Extra;
}

} // namespace

const StatKindInfo& StatInfo(StatKind kind) { return Kinds[static_cast<size_t>(kind)]; }

uint16_t Stat_Entries(StatKind kind) {
    const StatKindInfo& info = StatInfo(kind);
    return info.Table == OnFixedPages ? info.Entries : Setup().Tables.Pairs[info.Table].Capacity;
}

// Compares addresses, not text: a kind belongs to the shared file when its row names SystemFile
// itself.
uint32_t Stat_FileRecords(StatKind kind) { return StatInfo(kind).File == SystemFile ? SystemRecords : RecordsOf(kind); }

Path Stat_File(const Path& folder, StatKind kind, uint16_t waiter) {
    const char* name = StatInfo(kind).File;
    return Stat_IsPerWaiter(kind) ? Path("|t\\|t_|4#.bin", {folder, name, waiter}) : Path("|t\\|t.bin", {folder, name});
}

// Waiter 2's WorkingTime, part 15 of 43, is record 1 * 43 + 15 + 1 = 59. The limit is tested
// before Base is added, so that a key too high can't reach a neighbour in the shared file: key 11
// of ClosedBills gives 0 and not 19. Key entries + 1 passes where Extra leaves room.
uint32_t StatPlace::Record() const {
    const StatKindInfo& info = StatInfo(Kind);
    if (Key == 0 || Part >= info.Each || (Stat_IsPerWaiter(Kind) && Waiter == 0)) return 0;
    const uint32_t record = uint32_t{Key - 1u} * info.Each + Part + 1;
    return record <= RecordsOf(Kind) ? record + info.Base : 0;
}

// From 2053 on the packed date goes beyond int32_t and turns negative, as 530101 << 12 does.
// Moment_Date shifts it back as unsigned, so take moments apart before comparing them.
int32_t Moment_Now() { return Moment_Of(Date_TodayYYMMDD(), Time_NowHHMM()); }

int Moment_MinutesBetween(int32_t from, int32_t to) {
    return std::max(Date_DiffMinutes(Moment_Date(from), Moment_Time(from), Moment_Date(to), Moment_Time(to)), 0);
}
