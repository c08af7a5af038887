/*
 * Turns the stored counters of the waiters into names, sums and working hours for the report
 * sections. Labels are looked up in a table of dictionary entries, and an item that is not in it
 * is named as a kind of track. The sums are taken from rows that the caller has read for one slot.
 * The working time joins the stored minutes with the moments of coming and going kept in the same
 * record, and for a waiter still at work it also depends on the clock.
 */
#include "reports/sections/waiters/WaiterCounters.h"

#include "core/DateTime.h"
#include "core/file/Folder.h"
#include "data/records/Texts.h"
#include "data/system/Dictionary.h"

namespace {

struct ItemLabel {
    WaiterItem Item;
    TextId Label;
};
// An item added to the enum needs an entry here, or WaiterItem_Label takes it for a kind of track.
constexpr ItemLabel Labels[] = {
    {WaiterItem::CounterSales, {Diz_WaiterReport, "Counter"}},
    {WaiterItem::Sold, {Diz_WaiterReport, "Sold"}},
    {WaiterItem::WaiterCommission, {Diz_WaiterReport, "Commission-Sold"}},
    {WaiterItem::ItemCommission, {Diz_WaiterReport, "Commission-Plu"}},
    {WaiterItem::Voided, {Diz_WaiterReport, "Voided"}},
    {WaiterItem::SelfOffered, {Diz_WaiterReport, "Self Offer"}},
    {WaiterItem::RowsOffered, {Diz_WaiterReport, "Single Offer"}},
    {WaiterItem::BillsOffered, {Diz_WaiterReport, "Order Offer"}},
    {WaiterItem::Tips, {Dizionario, "Tips"}},
    {WaiterItem::LastBillVoided, {Dizionario, "LastBill Voided"}},
    {WaiterItem::Covers, {Dizionario, "Cover      "}},
    {WaiterItem::Broken, {Diz_WaiterReport, "Broken"}},
    {WaiterItem::Spoilt, {Diz_WaiterReport, "Waste"}},
    {WaiterItem::Corked, {Diz_WaiterReport, "Cork"}},
    {WaiterItem::QuickErased, {Diz_WaiterReport, "Quick Erase"}},
    {WaiterItem::VoidedAfterNote, {Diz_WaiterReport, "Void After Note"}},
    {WaiterItem::BillsVoided, {Diz_WaiterReport, "Full Void"}},
    {WaiterItem::HotelCharge, {Diz_WaiterReport, "Hotel Charge"}},
    {WaiterItem::LastBillResumed, {Dizionario, "Last-Bill Resumed"}},
    {WaiterItem::Coupons, {Diz_WaiterReport, "Coupon"}},
    {WaiterItem::GameRefunds, {Diz_WaiterReport, "Refund Game"}},
    {WaiterItem::TracksErased, {Diz_WaiterReport, "Track Erasing"}},
};

// The record of the working time keeps moments where others keep amounts, one for each StatShift.
int32_t MomentOf(const StatRow& waiter, StatShift which) {
    return waiter.Records[static_cast<size_t>(WaiterItem::WorkingTime)].Amount[which];
}

} // namespace

Stringx WaiterReport_Word(const char* builtIn) { return Dict_Text({Diz_WaiterReport, builtIn}); }

Stringx WaiterItem_Label(WaiterItem item) {
    const auto found = std::ranges::find(Labels, item, &ItemLabel::Item);
    if (found != std::end(Labels)) return Dict_Text(found->Label);
    // The distance from FirstTrack is the number of the kind: the item two places behind it is
    // kind 2.
    return TrackKind_Name(static_cast<int>(item) - static_cast<int>(WaiterItem::FirstTrack));
}

std::optional<Stringx> Reason_Text(int reason) {
    RefundReasonRecord record{};
    // No record gives no value, while a record without text gives an empty string. PrintRefunds
    // tells the two apart.
    if (!Table_Read(static_cast<uint16_t>(reason), record)) return {};
    return Text(record.Text);
}

int32_t Waiter_CashedTotal(const StatRow& waiter) {
    int32_t sum = 0;
    for (int counter = 0; counter < CashedCounters; counter++) sum += waiter.Amount(counter);
    return sum;
}

std::vector<uint16_t> Waiters_Counted(const Path& folder, StatKind kind) {
    std::vector<uint16_t> waiters;
    for (const FolderEntry& entry : Folder_Entries(Path("|t\\|s_*.bin", {folder, StatInfo(kind).File}), Files))
        waiters.push_back(static_cast<uint16_t>(entry.Name.ToLong(entry.Name.FindLast("_") + 1)));
    // Puts the waiters in order of number, whatever order the folder lists them in.
    std::ranges::sort(waiters);
    return waiters;
}

StatSum Waiters_Sum(const StatFile& waiters, int slot, WaiterItem item) {
    StatSum sum;
    for (const StatRow& waiter : waiters.Rows(slot)) sum.Add(waiter.Sum(item));
    return sum;
}

Stringx DrawerLabel_Generic() { return Dict_Text({Diz_DrawerManager, "Generic #"}); }

// A date of 0 stands for a moment that was not recorded.
bool WorkingTime_HasBegun(const StatRow& waiter) { return Moment_Date(MomentOf(waiter, FirstArrival)) != 0; }

void WorkingTime_Print(ReportOut& out, const StatRow& waiter, int mostHours) {
    static constexpr LineText momentLine{
        .Printer = "|25a |1D   |O", .Text = "|25a |1D   |O", .FiscalB = "|23a |1D   |O", .Xml = "|25a |1D   |O"};
    static constexpr LineText hoursLine{
        .Printer = "|31a|8L:|2#", .Text = "|31a|8L:|2#", .FiscalB = "|29a|8L:|2#", .Xml = "|31a|8L:|2#"};
    const bool isDay = waiter.Slot == static_cast<int>(ReportPeriod::Day), hasBegun = WorkingTime_HasBegun(waiter);
    const auto print = [&](const char* label, int32_t moment) {
        // Moments are shown for a single day only; the line with the hours is printed for each
        // period.
        if (isDay) out.Line(momentLine, {WaiterReport_Word(label), Moment_Date(moment), Moment_Time(moment)});
    };

    int minutes = waiter.Sum(WaiterItem::WorkingTime).Quantity;
    if (hasBegun) print("Clock in at      :", MomentOf(waiter, FirstArrival));
    // An arrival that is set means the waiter is still at work, so the time since then is added to
    // the stored minutes: 450 and 95 give 545, printed as 9 hours and 5 minutes.
    if (const int32_t arrival = MomentOf(waiter, ThisArrival); Moment_Date(arrival) != 0) {
        const int32_t now = Moment_Now();
        minutes += Moment_MinutesBetween(arrival, now);
        if (hasBegun) print("Last Logoff at   :", now);
        // Limits the day of one who is still at work: at most 8 hours, 545 minutes become 480.
        // Longer periods and those who have left are not cut.
        if (isDay) minutes = std::min(minutes, mostHours * 60);
    } else if (hasBegun || !out.Is(ReportForm::Text)) {
        print("Clock out at     :", MomentOf(waiter, LastLeave));
    }
    out.Line(hoursLine, {Word("Working Hours (hh:mm)"), minutes / 60, minutes % 60});
}
