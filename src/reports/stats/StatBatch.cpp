/*
 * Gathers the effects of a booking in memory and writes them to the statistics in one step. The
 * Add methods fill the batch, and Commit applies it under StatLock to each folder concerned,
 * together with a LastStep record that holds the marks of what was booked. Since counters and
 * marks go out in the same step, the Statistics_Have functions can tell whether a booking has
 * arrived. The drawer's total lives outside the step and is added afterwards; if that fails,
 * Drawer_Settle makes up for it before the next step.
 */
#include "reports/stats/StatBatch.h"

#include "core/DateTime.h"
#include "core/file/DataFolders.h"
#include "core/file/FileSystem.h"
#include "data/system/Role.h"
#include "data/system/SystemData.h"
#include "reports/stats/ItemModifiers.h"
#include "reports/stats/ReportDay.h"
#include "reports/stats/StatLog.h"
#include "reports/stats/StatUpkeep.h"

#include <algorithm>

namespace {

constexpr uint8_t Day = 0, Shifts = 3;
constexpr uint32_t CashRecordLength = 81; // a torn one is written over

// What the last step was, and the drawer's total before and after it: that one stands in a file of its own, which is
// written after the step.
struct [[gnu::packed]] LastStep {
    // The record is stored byte for byte as it stands here, so the order and size of its members
    // are the format of the file.
    uint32_t Mark;
    int32_t DrawerBefore, DrawerAfter;
    uint32_t MoneyMark, SeatsMark;
    uint32_t OlderMoney[7]; // a server's own till and the others book side by side
    DepositSum Deposits;    // as the server has told them
};

// One for each till. The report menu deletes what ends in "bin".
Path DepositsFile() { return DataFolder(DataFolders::Reports) + "\\Deposits.sum"; }

Path LastStepFile() { return DataFolder(DataFolders::Reports) + "\\Statistics.last"; }

// The step serves just for reading and is never committed.
LastStep LastStep_Read() { return StatStep().In(LastStepFile()).ReadRecord<LastStep>(0); }

void RememberMoney(LastStep& step, uint32_t mark) {
    // Goes from the back, or the newest mark would be copied into every place. With MoneyMark that
    // makes eight marks remembered.
    for (size_t i = std::size(step.OlderMoney) - 1; i > 0; i--) step.OlderMoney[i] = step.OlderMoney[i - 1];
    step.OlderMoney[0] = step.MoneyMark;
    step.MoneyMark = mark;
}

bool DrawerIsOwed = true; // perhaps: nobody knows yet how the last run of the program ended

// Finishes a step whose drawer money may not have been added. With 100.00 before and 130.00 after,
// a total still at 100.00 is raised to 130.00, and one already at 130.00 is left alone, so
// repeating it does no harm. A failure keeps the debt and stops the caller.
bool Drawer_Settle(const LastStep& last) {
    if (!DrawerIsOwed) return true;
    const bool isSettled = SystemData_Change([&](SystemDataRecord& data) {
        if (data.DrawerCashTotal == last.DrawerBefore) data.DrawerCashTotal = last.DrawerAfter;
    });
    DrawerIsOwed = !isSettled;
    return isSettled;
}

// The day and the shifts always count, month and year as the settings say, or where the law wants them closed.
bool IsCounted(int slot) {
    // With a PeriodSelector of 1 the slots 0, 1 and 3 count and slot 2 is passed over.
    return slot == Shifts || slot <= Setup().PeriodSelector || Setup().Country == Region::France;
}

// Counters have 32 bits and begin anew behind the last value.
int32_t Sum32(int32_t a, int32_t b) {
    // Goes through unsigned numbers because overflow of signed ones is undefined.
    return static_cast<int32_t>(static_cast<uint32_t>(a) + static_cast<uint32_t>(b));
}

// Those of waiters stay at the last value: nobody makes what he took back vanish by taking back more.
void Count(const StatPlace& place, const StatSum& more, auto& quantity, auto& amount) {
    using Limits = std::numeric_limits<int32_t>;
    const auto sum = [&](int32_t a, int32_t b) {
        // Added in 64 bits, so that the true sum is known before it is limited. From 2147483600,
        // 100 more leaves a waiter at 2147483647, while another kind goes on at -2147483596.
        const int64_t exact = int64_t{a} + b;
        const bool stays = place.Kind == StatKind::Waiter;
        return stays ? static_cast<int32_t>(std::clamp<int64_t>(exact, Limits::min(), Limits::max())) : Sum32(a, b);
    };
    quantity = sum(quantity, more.Quantity);
    amount = sum(amount, more.Amount);
}

template<class F> void ChangeRecord(StatStep& step, const Path& folder, const StatPlace& place, F change) {
    const StatCounter counter = StatCounter_In(step, folder, place);
    StatRecord record = counter.Read();
    change(record);
    counter.Write(record);
}

template<class F> void ChangeSlots(StatStep& step, const Path& folder, const StatPlace& place, F change) {
    ChangeRecord(step, folder, place, [&](StatRecord& record) {
        for (int slot = Day; slot < StatPeriods; slot++)
            if (IsCounted(slot)) change(record.Quantity[slot], record.Amount[slot]);
    });
}

std::optional<DepositSum> DepositsIn(const StatStep::File& file, uint8_t till) {
    const auto sum = file.ReadRecord<DepositSum>(till * sizeof(DepositSum));
    // Each till has its record at its own number. One from another day counts as none, so
    // yesterday's deposits need no clearing.
    return sum.Day == SystemData_GetCounter32(ReportPeriod::Day) ? std::optional(sum) : std::nullopt;
}

// Closes an open shift and adds its minutes to all periods. In this record the amounts are
// moments, not money. From 8:00 to 16:30 adds 510 minutes; a shorter stay than a minute counts as
// 1. Without an open arrival nothing happens, so a second leave or a folder he never came to
// changes nothing.
void End(StatRecord& shift, int32_t leave) {
    const int32_t arrival = shift.Amount[ThisArrival];
    if (arrival == 0) return;
    const int minutes = std::max(Moment_MinutesBetween(arrival, leave), 1);
    for (auto& worked : shift.Quantity) worked = Sum32(worked, minutes);
    shift.Amount[LastLeave] = leave;
    shift.Amount[ThisArrival] = 0;
}

} // namespace

void StatBatch::Add(StatPlace place, int32_t quantity, int32_t amount) {
    // Items without a record in the file are dropped here, so the writing code needs no test for
    // them.
    if (place.Record() == 0 || (quantity == 0 && amount == 0)) return;
    StatSum& sum = Places[place];
    Count(place, {quantity, amount}, sum.Quantity, sum.Amount);
}

void StatBatch::AddNumber(uint16_t documentType, uint32_t number) {
    if (number == 0 || StatOf(StatKind::Document, documentType, DocumentNumbers).Record() == 0) return;
    // The first number stays and the last one follows: 17, 18 and 19 leave 17 and 19.
    const auto [known, isNew] = Numbers.try_emplace(documentType, number, number);
    if (!isNew) known->second.second = number;
}

void StatBatch::AddModifier(uint16_t item, uint16_t modifier, int32_t quantity, int32_t amount) {
    StatSum& sum = Modifiers[{item, modifier}];
    sum.Quantity += quantity;
    sum.Amount += amount;
}

void StatBatch::AddArrival(uint16_t waiter, int32_t moment) {
    // The first arrival in a batch holds, whereas AddLeave keeps the last leave.
    if (StatOf(waiter, WaiterItem::WorkingTime).Record() != 0) Arrivals.try_emplace(waiter, moment);
}

void StatBatch::AddLeave(uint16_t waiter, int32_t moment) {
    if (StatOf(waiter, WaiterItem::WorkingTime).Record() != 0) Leaves[waiter] = moment;
}

void StatBatch::AddDrawer(int32_t amount) { Drawer += amount; }

// Money for this till goes straight into its drawer. That of another till is kept by number, and
// AddUpDeposits puts it on record at the server.
void StatBatch::AddDeposit(uint8_t till, int32_t amount) {
    (till == Setup().PosNumber ? Drawer : Deposits[till]) += amount;
}

void StatBatch::HearDeposits(DepositSum told, bool isOfToday) {
    Told = told;
    IsToldOfToday = isOfToday;
}

void StatBatch::AddCashLog(StatSite site, Bytes record) {
    // Records are strung together as they come. Each must be CashRecordLength long, or Commit
    // would later cut the log in the wrong place.
    Buffer& log = CashLogs[site];
    log.insert(log.end(), record.begin(), record.end());
}

// Adds what the batch holds to records in memory, without writing anything. All periods get it,
// whatever IsCounted says of them.
void StatBatch::AddTo(std::span<StatRecord> records, StatKind kind, uint16_t waiter) const {
    const uint32_t base = StatInfo(kind).Base + 1u;
    for (const auto& [place, sum] : Places) {
        // The subtraction is unsigned: a record before the first one wraps to a huge number and
        // fails the same test as one behind the end.
        if (place.Kind != kind || place.Waiter != waiter || place.Record() - base >= records.size()) continue;
        StatRecord& record = records[place.Record() - base];
        for (int slot = Day; slot < StatPeriods; slot++) Count(place, sum, record.Quantity[slot], record.Amount[slot]);
    }
}

std::set<uint16_t> StatBatch::WaitersOf(StatKind kind) const {
    std::set<uint16_t> waiters;
    for (const auto& [place, sum] : Places)
        if (place.Kind == kind) waiters.insert(place.Waiter);
    return waiters;
}

// Turns the batch into its own reversal. Refund counters keep their sign, and numbers, times, cash
// logs and what the server told stay as they are.
void StatBatch::Negate() {
    for (auto& [place, sum] : Places)
        if (place.Kind != StatKind::WaiterRefunds) sum = {-sum.Quantity, -sum.Amount};
    for (auto& [key, sum] : Modifiers) sum = {-sum.Quantity, -sum.Amount};
    Drawer = -Drawer;
    for (auto& [till, amount] : Deposits) amount = -amount;
}

void StatBatch::ChangeFolder(StatStep& step, const Path& folder) const {
    for (const auto& [place, sum] : Places) {
        ChangeSlots(step, folder, place, [&](auto& quantity, auto& amount) { Count(place, sum, quantity, amount); });
    }
    for (const auto& [type, numbers] : Numbers) {
        ChangeSlots(step, folder, StatOf(StatKind::Document, type, DocumentNumbers), [&](auto& first, auto& last) {
            const auto from = static_cast<int32_t>(numbers.first), to = static_cast<int32_t>(numbers.second);
            // A 0 means that no number is known yet. If 17 to 19 are stored and the batch has 12
            // to 14, the record becomes 12 to 19.
            first = first == 0 ? from : std::min(+first, from); // each till of a shop counts its own
            last = std::max(+last, to);
        });
    }
    for (const auto& [waiter, moment] : Arrivals) {
        // ChangeRecord and not ChangeSlots, as the slots of this record are kinds of moments and
        // not periods to be counted or skipped. An arrival that is already set stays, so coming
        // twice doesn't shorten the shift.
        ChangeRecord(step, folder, StatOf(waiter, WaiterItem::WorkingTime), [&](StatRecord& shift) {
            for (const StatShift slot : {FirstArrival, ThisArrival})
                if (shift.Amount[slot] == 0) shift.Amount[slot] = moment;
        });
    }
    if (!Modifiers.empty()) ItemModifiers_Change(step, folder, Modifiers);
}

void StatBatch::AddUpDeposits(StatStep& step) const {
    if (!Till_IsServer()) return;
    for (const auto& [till, amount] : Deposits) {
        StatStep::File& file = step.In(DepositsFile());
        // The first deposit of a day starts from 0 under the present day counter.
        DepositSum sum = DepositsIn(file, till).value_or(DepositSum{SystemData_GetCounter32(ReportPeriod::Day), 0});
        sum.Amount = Sum32(sum.Amount, amount);
        file.WriteRecord(till * sizeof sum, sum);
    }
}

// Writes the whole batch or, when it returns false, leaves it to be tried again. The order
// matters: the log is opened first, then the drawer of the previous step is settled, since the new
// DrawerBefore is taken from that total. The new last step joins the counters in one commit, and
// only then is the drawer changed.
bool StatBatch::Commit(const CSetupList& list, uint8_t terminal, uint32_t mark) const {
    const Held held(StatLock);
    if (!StatLog_Open(held) || !Folder_CreatePath(list.Folder)) return false;
    const LastStep last = LastStep_Read();
    if (!Drawer_Settle(last)) return false;
    // A batch that brings no word from the server goes on; one that repeats the word already on
    // record ends here as done.
    if (Told == last.Deposits) return true; // as at each log-on

    StatStep step;
    for (const Path& folder : list.FoldersOf(terminal)) ChangeFolder(step, folder);
    for (const auto& [waiter, moment] : Leaves) {
        for (const Path& folder : list.AllFolders()) // he may have come at a till of another group
            ChangeRecord(step, folder, StatOf(waiter, WaiterItem::WorkingTime),
                         [&](StatRecord& shift) { End(shift, moment); });
    }
    for (const auto& [site, records] : CashLogs) {
        if (!Folder_CreatePath(CSetupList::Of(false, site).Folder)) return false; // a server has two
        StatStep::File& log = step.In(CashMovements_File(site));
        // Rounds down to whole records: a log of 200 bytes holds 2 of 81, so writing begins at
        // 162.
        log.Write(log.Length() / CashRecordLength * CashRecordLength, records);
    }
    AddUpDeposits(step);
    LastStep next = last;
    int32_t drawer = Drawer;
    // The server tells a running total, so only the growth goes into the drawer. After 30.00 a
    // word of 50.00 adds 20.00; if the 30.00 was from another day, all 50.00 count.
    if (IsToldOfToday) drawer += Told->Amount - (last.Deposits.Day == Told->Day ? last.Deposits.Amount : 0);
    if (Told) next.Deposits = *Told;
    next.DrawerBefore = SystemData_Get().DrawerCashTotal;
    next.DrawerAfter = Sum32(next.DrawerBefore, drawer);
    // A mark of 0 leaves the previous one standing, as with the two below.
    if (mark) next.Mark = mark;
    if (MoneyMark) RememberMoney(next, MoneyMark);
    if (SeatsMark) next.SeatsMark = SeatsMark;
    step.In(LastStepFile()).WriteRecord(0, next);
    if (!step.Commit(held)) return false;
    DrawerIsOwed = drawer != 0 && !SystemData_AddDrawerCash(drawer); // then the next step begins with it
    // True even if the drawer couldn't be changed: the counters are written, and booking them
    // again would count them twice.
    return true;
}

bool StatBatch::CommitNews(const CSetupList& list, uint8_t terminal, uint32_t mark) const {
    if (!Commit(list, terminal, mark)) return false;
    // Done after the commit, so that a failed booking doesn't begin a report.
    ReportDays_Begin(list, terminal);
    return true;
}

bool Statistics_Rest(const Held& held) {
    LastStep last = LastStep_Read();
    if (!StatLog_Open(held) || !Drawer_Settle(last)) return false;
    StatStep step;
    // With both at 0 there is nothing left to settle. Otherwise a later total that happened to
    // equal DrawerBefore would be taken for an unfinished step at the next start. The marks stay.
    last.DrawerBefore = last.DrawerAfter = 0;
    step.In(LastStepFile()).WriteRecord(0, last);
    return step.Commit(held) && StatLog_Empty(held);
}

bool Statistics_Start() {
    const Path folder = CSetupList::Of(false).Folder;
    if (!Folder_Exists(folder) && !StatFolder_Create(folder)) return false;
    const Held held(StatLock);
    DrawerIsOwed = true;
    // The last step is read only once the log is open, and the drawer is checked anew because
    // DrawerIsOwed has just been set.
    return StatLog_Open(held, true) && Drawer_Settle(LastStep_Read());
}

void Statistics_Stop() {
    const Held held(StatLock);
    Statistics_Rest(held);
}

bool Statistics_Have(uint32_t mark) {
    const Held held(StatLock);
    // Knows the latest mark only. It is false, too, when the log can't be opened.
    return StatLog_Open(held) && LastStep_Read().Mark == mark;
}

bool Statistics_HaveMoney(uint32_t mark) {
    const Held held(StatLock);
    if (!StatLog_Open(held)) return false;
    const LastStep last = LastStep_Read();
    const auto isIt = [=](uint32_t known) { return known == mark; };
    // Looks further back than the other two, as bookings from several tills may have come in
    // between.
    return last.MoneyMark == mark || std::ranges::any_of(last.OlderMoney, isIt);
}

bool Statistics_HaveSeats(uint32_t mark) {
    const Held held(StatLock);
    return StatLog_Open(held) && LastStep_Read().SeatsMark == mark;
}

std::optional<DepositSum> Deposits_Of(uint8_t till) {
    const Held held(StatLock);
    // Gives nothing when the till's record is of another day.
    return DepositsIn(StatStep().In(DepositsFile()), till);
}
