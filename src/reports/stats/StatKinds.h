// The statistics files: what each counts, and how many counters it has.
// A counter has a quantity and an amount for each period: day, month, year and shifts (see ReportPeriod).
#pragma once

#include "core/Stringx.h"
#include "core/Types.h"
#include "data/table/TableLayout.h"

#include <compare>

constexpr int StatPeriods = 4;

struct [[gnu::packed]] StatRecord {
    Any<int32_t> Quantity[StatPeriods];
    Any<int32_t> Amount[StatPeriods];
};
static_assert(sizeof(StatRecord) == 32 && alignof(StatRecord) == 1);

struct StatSum {
    int32_t Quantity = 0, Amount = 0;

    void Add(const StatSum& more) {
        Quantity += more.Quantity;
        Amount += more.Amount;
    }
};

enum class StatKind : uint8_t {
    Item,
    Group, // a group's items, then what was sold on the group alone
    Waiter,
    Document, // StatDocument
    Payment,  // the last one is the change; its quantity the change that was given as a slip
    Discount, // also surcharges and covers: sold, then offered
    Condiment,
    Tax,         // the quantity is the turnover with VAT, the amount the VAT
    ClosedBills, // StatClosed
    CustomerAccount,
    LastBillVoided,
    CardCharge,
    Justificatif,
    LastBillResumed,
    Refund, // of an item, by reason
    Terminal,
    VoidedTrack, // by kind of track
    Promotion,
    WaiterDrawer, // by the drawer's reasons
    Cover,        // by kind of track: sold, offered
    TaxOffered,
    WaiterVoids, // by reason
    WaiterRefunds,
    Gift,
    TaxBefore, // as Tax, but at a rate that the code has no longer; then, in the year's slot, that rate and the code
    DepositSettledAlone, // by payment: came in here, but another till has closed the bill while it worked alone
    // These have a file for each waiter
    WaiterPayment, // behind the payments the change
    WaiterSold,
    WaiterOffered,
    WaiterVoided,
    Count
};

// Counters of one waiter.
enum class WaiterItem : uint8_t {
    CounterSales,
    FirstTrack, // and six more, one a kind of track
    Sold = 8,
    WaiterCommission,
    ItemCommission,
    Voided,
    SelfOffered,
    RowsOffered,
    BillsOffered,
    WorkingTime,
    Tips,
    LastBillVoided,
    Covers,
    Wasted = 18, // plus the reason, 1 to 3:
    Broken,
    Spoilt,
    Corked,
    CashMovements = 32,
    QuickErased,
    VoidedAfterNote,
    BillsVoided,
    HotelCharge,
    LastBillResumed,
    Coupons,
    GameRefunds = 41,
    TracksErased,
    Count
};
constexpr WaiterItem Wasted_As(uint8_t reason) {
    return static_cast<WaiterItem>(static_cast<int>(WaiterItem::Wasted) + reason);
}

// Counters of one document type: eight VAT codes, what bears none, and the numbers used.
enum StatDocument : uint8_t { DocumentUntaxed = 8, DocumentNumbers = 9 };

// Closed bills by kind of track, 1 to 7; then:
enum StatClosed : uint8_t { ClosedAtCounter = 8, ClosedUnpaid = 9, ClosedOnAccount = 10 };

// Where a waiter's WorkingTime keeps moments in place of amounts, each as yymmdd << 12 | hhmm; 0: none.
enum StatShift : uint8_t { FirstArrival, LastLeave, ThisArrival };
constexpr int32_t Moment_Of(uint32_t date, int time) { return static_cast<int32_t>(date << 12) | time; }
constexpr uint32_t Moment_Date(int32_t moment) { return static_cast<uint32_t>(moment) >> 12; }
constexpr int Moment_Time(int32_t moment) { return moment & 0xFFF; }
int32_t Moment_Now();
int Moment_MinutesBetween(int32_t from, int32_t to); // 0 where the clock was put back meanwhile

constexpr uint8_t StatReasons = 31; // the last one stands for no reason

struct StatKindInfo {
    const char* File; // without folder and ".bin"
    TablePairNumber Table = OnFixedPages;
    uint16_t Entries = 0;   // of kinds that follow no table
    uint8_t Each = 1;       // counters of an entry
    uint8_t Extra = 0;      // behind the last entry
    uint8_t Base = 0;       // counters of others before them in the same file
    bool KeepsLast = false; // when the table grows, the last counter stays behind the new ones
};
const StatKindInfo& StatInfo(StatKind);

uint16_t Stat_Entries(StatKind);     // in use now
uint32_t Stat_FileRecords(StatKind); // of the whole file, also those of others in it
constexpr bool Stat_IsPerWaiter(StatKind kind) { return kind >= StatKind::WaiterPayment; }
Path Stat_File(const Path& folder, StatKind, uint16_t waiter = 0);

// A counter. Keys count from 1, as the records of the tables do.
struct StatPlace {
    StatKind Kind;
    uint16_t Waiter = 0; // whose file it is
    uint16_t Key = 0;
    uint8_t Part = 0; // which of the key's counters, from 0

    uint32_t Record() const; // in its file, from 1; 0: there is no such counter
    auto operator<=>(const StatPlace&) const = default;
};

inline StatPlace StatOf(StatKind kind, uint16_t key, uint8_t part = 0) { return {kind, 0, key, part}; }
inline StatPlace StatOf(uint16_t waiter, WaiterItem item) {
    return {StatKind::Waiter, 0, waiter, static_cast<uint8_t>(item)};
}
inline StatPlace StatOfReason(StatKind kind, uint16_t key, uint8_t reason) {
    return {kind, 0, key, static_cast<uint8_t>((reason ? reason : StatReasons) - 1)};
}
