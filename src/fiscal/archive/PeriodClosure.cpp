/*
 * Closes days, months and years, and picks up a closing that was interrupted. A record on the disk
 * is saved before the grand totals are closed and then after each step: audit row, sealed archive,
 * restarted files. After a power cut NF525_FinishArchive goes on from the saved step, and
 * NF525_FinishOpenBills registers the open bills and drops the record. The lock of the documents
 * is held from the first check until the files are restarted, so no sale falls between. The rest
 * answers from the grand totals and the running tax counters what was sold since a closing, and
 * leads over into a new fiscal year.
 */
#include "fiscal/archive/PeriodClosure.h"

#include "bill/TrackStore.h"
#include "bill/TrackTotals.h"
#include "core/DateTime.h"
#include "core/file/FileSystem.h"
#include "core/file/StepNote.h"
#include "data/system/BusinessDay.h"
#include "data/system/DocumentNumber.h"
#include "fiscal/archive/ArchiveUpload.h"
#include "fiscal/archive/Archives.h"
#include "fiscal/files/Folders.h"
#include "fiscal/files/GenericData.h"
#include "fiscal/rows/AuditTrail.h"
#include "fiscal/rows/GrandTotals.h"
#include "fiscal/rows/TaxCounters.h"
#include "fiscal/store/DocumentStore.h"
#include "fiscal/store/FiscalStore.h"
#include "fiscal/store/PeriodTaxes.h"
#include "fiscal/store/YearNumbers.h"

namespace {

constexpr ReportPeriod FiscalPeriods[] = {ReportPeriod::Day, ReportPeriod::Month, ReportPeriod::Year};

// What is done of a closure. Each step may be done again.
enum class Done : uint8_t { Nothing, Audited, Sealed, Restarted };

// Keeps what a repeat needs and can't read again, because the files it was taken from change on
// the way. As long as it is on the disk, something of the closure is still to be done.
struct [[gnu::packed]] ClosureRecord {
    Done Step;
    ReportPeriod Period;
    uint32_t Number;
    uint32_t Closing; // its number among all closings of the grand totals
    uint16_t Operator;
    uint16_t OpenBills;
    int32_t OpenTotal;
    char Stamp[12];
    char Previous[57]; // signature of the last archive
    uint16_t Crc;

    ArchiveOrder Archive() const { return {Period, Number, Stringx("|s", {Stamp}), Stringx("|s", {Previous})}; }
};

bool HasOldYear = false; // the numbers have begun anew, but its days are not closed as a year

Path RecordFile() { return Nf525_Path(NfFolder::Live, "NFClosure.bin"); }

bool Reached(ClosureRecord& closure, Done step) {
    closure.Step = step;
    return Record_Save(RecordFile(), closure);
}

void Forget() { StepNote_Drop(RecordFile()); }

Stringx LetterOf(ReportPeriod period) { return Stringx(ReportPeriod_Letter(period)); }

void Note(AuditType type, uint16_t user, AuditCode code, const Stringx& note) {
    NF525_AuditEvent(AuditedOn::EveryTill, type, user, code, note);
}

uint8_t ThisMonth() { return static_cast<uint8_t>(Clock_ReadPacked().Month); }

bool AuditClosure(ClosureRecord& closure) {
    Stringx text = LetterOf(closure.Period);
    if (closure.OpenBills != 0)
        text += Stringx("; compte en cours : |i x EUR |E", {+closure.OpenBills, +closure.OpenTotal}).View();
    const NfGenericData data = NfGenericData_Get();
    if (data.HotelCharges != 0 || data.HotelAmount != 0)
        text += Stringx(";Hotel Charge : |l x Eur |E", {+data.HotelCharges, +data.HotelAmount}).View();
    // The row is written before the step is saved. A power cut between the two gives a second row,
    // not a missing one.
    Note(AuditType::PeriodClosure, closure.Operator, AuditCode::ZReport, text);
    return Reached(closure, Done::Audited);
}

// Sets values and adds nothing, so it may run twice for the same closure.
bool BeginNextPeriod(const ClosureRecord& closure) {
    if (closure.Period == ReportPeriod::Year) HasOldYear = false;
    return NF525_WriteOutOfWork(closure.Period) && SystemData_SetCounter32(closure.Number, closure.Period) &&
           NfGenericData_Change([&](NfGenericData& data) {
               data.HotelCharges = 0;
               data.HotelAmount = 0;
               if (closure.Period == ReportPeriod::Day) data.FirstDate = 0;
               // Four bits are enough for a month: 12 & 15 is still 12.
               if (closure.Period == ReportPeriod::Month) data.SettledMonth = ThisMonth() & 15u;
           });
}

// What was set aside goes first: without the file that follows it, its documents would count again.
bool RestartFiles(const Held& held, ClosureRecord& closure) {
    const Path working = Nf525_Folder(NfFolder::NextArchive), archive = NF525_ArchivePath(closure.Archive());
    if (!Folder_Empty(working) || TheDisk().FlushFolder(working.View()) < 0) return false;
    // The last numbers are kept before the files are begun anew.
    if (!YearNumbers_Keep(FiscalDocuments.LastNumbers(held))) return false;
    if (!FiscalDocuments.CreateFile(held) || !FiscalDocuments.CreateProgressives(held)) return false;
    if (!BeginNextPeriod(closure)) return false;
    SasUpload_Add(archive);
    NF525_CopyArchivesToCard();
    // Must come after the working folder was emptied, since its zip is put there for the next
    // archive. Like the upload and the card, it doesn't hold up the closure when it fails.
    NF525_ArchiveFullAuditTrail();
    Note(AuditType::PeriodArchive, closure.Operator, AuditCode::None, GrandTotal_LastSummary());
    return Reached(closure, Done::Restarted);
}

// Goes on from the saved step: with Sealed, the audit row and the build are passed over and only
// the files are restarted. A sealed archive must not be built again, because the restart may have
// begun and the new, empty files would take the place of the sealed ones. While the archive isn't
// made, the document store is told to wait, and NF525_ClosePeriod refuses.
bool MakeArchive(const Held& held, ClosureRecord& closure) {
    const bool isMade =
        (closure.Step >= Done::Audited || AuditClosure(closure)) &&
        (closure.Step >= Done::Sealed || (NF525_BuildArchive(closure.Archive()) && Reached(closure, Done::Sealed))) &&
        (closure.Step >= Done::Restarted || RestartFiles(held, closure));
    FiscalDocuments.AwaitArchive(held, !isMade);
    if (!isMade) Note(AuditType::IntegrityFault, closure.Operator, AuditCode::ArchiveFailed, LetterOf(closure.Period));
    return isMade;
}

std::optional<ClosureRecord> Begin(ReportPeriod period, uint32_t number, uint16_t user,
                                   std::span<const TrackRecord> open) {
    GrandTotalState totals;
    const auto last = ArchiveInfo_ReadLast();
    if (!last || GrandTotal_Load(totals) != FileCheck::Sound) return {};
    ClosureRecord closure{};
    closure.Period = period;
    closure.Number = number;
    // The number that the closing is about to get. NF525_FinishArchive tells by it whether the
    // closing took place.
    closure.Closing = totals.NextClosing;
    closure.Operator = user;
    closure.OpenBills = static_cast<uint16_t>(open.size());
    for (const TrackRecord& bill : open) closure.OpenTotal += bill.RunningTotal;
    Stringx(Date_NowStamp()).CopyTo(closure.Stamp);
    (*last)[ArchiveColumn::PreviousSignature].CopyTo(closure.Previous);
    // Saved before the grand totals are closed. Otherwise a power cut right after the closing
    // would leave no sign that an archive is due.
    return Reached(closure, Done::Nothing) ? std::optional(closure) : std::nullopt;
}

// Nobody owes what is practised, nor the parts of a bill that are paid and signed.
std::vector<TrackRecord> LoadOwed() {
    std::vector<TrackRecord> open = Track_LoadAllOpen();
    std::erase_if(open, [](const TrackRecord& bill) { return bill.Training != 0; });
    // From here on RunningTotal is what remains unpaid, in these copies only; Begin adds it up for
    // the audit row.
    for (TrackRecord& bill : open) bill.RunningTotal = Track_Unpaid(bill);
    return open;
}

bool HasUnclosedSales(const Held& held) {
    // The first slot tells it: while it is free, no rate has been counted since the last closing
    // of a day.
    TaxCounterRecord taxes;
    return PeriodTaxes_Check(held, taxes) && taxes.Rate[0] != TaxCounterRecord::Free;
}

} // namespace

// The open bills are loaded first and registered last, when the files are restarted and the lock
// is released, so they stand in the new period. The record is dropped only after them; if the
// power goes in between, NF525_FinishOpenBills does the rest.
Closure NF525_ClosePeriod(ReportPeriod period, uint32_t number, uint16_t user) {
    std::vector<TrackRecord> open = LoadOwed(); // their lock comes before that of the documents
    {
        const Held held(FiscalDocuments.Guard);
        if (FiscalDocuments.AwaitsArchive(held)) return Closure::Refused;
        if (period != ReportPeriod::Day && HasUnclosedSales(held)) return Closure::NeedsDay;
        auto closure = Begin(period, number, user, open);
        if (!closure || !TaxCounter_ClosePeriod(held, period, number)) {
            // The closing didn't take place, so its record must not stay.
            Forget();
            Note(AuditType::IntegrityFault, user, AuditCode::ZReportFailed, LetterOf(period));
            return Closure::Refused;
        }
        // The period is closed all the same. The record stays, and the next start goes on from its
        // step.
        if (!MakeArchive(held, *closure)) return Closure::NoArchive;
    }
    for (TrackRecord& bill : open) NF525_RegisterDocument(bill, FiscalKind::OpenAtClosure);
    Forget();
    return Closure::Done;
}

// Knows the last closed number only: when that is 41, the answer for 40 is false.
bool NF525_IsClosed(ReportPeriod period, uint32_t number) {
    const Held held(FiscalDocuments.Guard);
    GrandTotalState totals;
    return GrandTotal_Load(totals) == FileCheck::Sound && totals.Numbers[static_cast<size_t>(period)] == number;
}

int64_t NF525_TotalSince(ReportPeriod period) {
    const Held held(FiscalDocuments.Guard);
    GrandTotalState totals;
    TaxCounterRecord taxes;
    if (GrandTotal_Load(totals) != FileCheck::Sound || !PeriodTaxes_Check(held, taxes)) return 0;
    // ReportPeriod must grow from day to year for this. After a day's closing the month is still
    // running, and its sum counts: 1000 closed and 50 since make 1050. After the closing of the
    // month or of a year the sum belongs to a finished period, and only the 50 count.
    const int64_t closed = totals.LastPeriod < period ? totals.Total[static_cast<size_t>(period)] : 0;
    return closed + TaxCounter_SumTotals(taxes);
}

std::map<uint16_t, PeriodVat> NF525_VatSince(ReportPeriod period) {
    const Held held(FiscalDocuments.Guard);
    GrandTotalState totals;
    TaxCounterRecord taxes;
    if (GrandTotal_Load(totals) != FileCheck::Sound || !PeriodTaxes_Check(held, taxes)) return {};
    std::map<uint16_t, PeriodVat> rates;
    // A rate may stand among the closed sums and in the running counters. Both go under one key:
    // at rate 2000, a VAT of 500 and one of 100 make 600.
    const auto add = [&](uint16_t rate, int64_t vat, int64_t total) {
        if (rate == TaxCounterRecord::Free) return;
        rates[rate].Vat += vat;
        rates[rate].Total += total;
    };
    const auto slot = static_cast<size_t>(period);
    if (totals.LastPeriod < period)
        for (const TaxRateTotals& closed : totals.Rates) add(closed.Rate, closed.Vat[slot], closed.Total[slot]);
    for (size_t i = 0; i < std::size(taxes.Rate); i++) add(taxes.Rate[i], taxes.Vat[i], taxes.Total[i]);
    return rates;
}

// True also when there is nothing to finish. After a success the record stays, because
// NF525_FinishOpenBills looks for it.
bool NF525_FinishArchive(const Held& documents) {
    FiscalDocuments.AwaitArchive(documents, false);
    ClosureRecord closure;
    GrandTotalState totals;
    if (!Record_Load(RecordFile(), closure) || GrandTotal_Load(totals) != FileCheck::Sound) return true;
    // With 57 in the record, 58 as the next closing means that it took place, and 57 that the
    // power went before.
    if (totals.NextClosing == closure.Closing + 1) {
        // It has counted them, but the power may have gone before they began anew.
        const bool isCounted = closure.Period == ReportPeriod::Day && closure.Step < Done::Restarted;
        if (isCounted) FiscalDocuments.Load(documents, [](const DocumentLines&) { return true; }); // their last numbers
        return (!isCounted || TaxCounter_Reset()) && MakeArchive(documents, closure);
    }
    Forget(); // it never came to the closing
    return true;
}

void NF525_FinishOpenBills() {
    if (!File_Exists(RecordFile())) return;
    // NF525_ClosePeriod may have registered some of them before the power went, so each is
    // registered once.
    for (TrackRecord& bill : LoadOwed()) NF525_RegisterOnce(bill, FiscalKind::OpenAtClosure);
    Forget();
}

void NF525_AuditZReportCancelled(ReportPeriod period, uint16_t user) {
    NF525_AuditEvent(AuditedOn::ShopTill, AuditType::PeriodClosure, user, AuditCode::ZReportCancelled,
                     period == ReportPeriod::Shifts ? "" : LetterOf(period));
}

void NF525_CheckPeriodNumbers() {
    GrandTotalState totals;
    if (GrandTotal_Load(totals) != FileCheck::Sound) return;
    for (const ReportPeriod period : FiscalPeriods) {
        const uint32_t number = totals.Numbers[static_cast<size_t>(period)];
        // A zero in the grand totals leaves the till's counter alone. The audit row is written
        // only when the counter was really changed.
        if (number != 0 && number != SystemData_GetCounter32(period) && SystemData_SetCounter32(number, period))
            Note(AuditType::IntegrityFault, 0, AuditCode::ZCounterCorrected, LetterOf(period));
    }
}

bool NF525_LoadPeriodNumbers() {
    GrandTotalState totals;
    return GrandTotal_Load(totals) == FileCheck::Sound &&
           SystemData_Change([&](SystemDataRecord& data) { std::ranges::copy(totals.Numbers, data.ReportCounters); });
}

bool NF525_SettleMonth() {
    const auto isMonthClosed = [] { // before the first sale of this one
        GrandTotalState totals;
        // Without the last two digits only year and month are compared: 240315 / 100 is 2403.
        return Business.FirstDocument / 100 == Date_TodayYYMMDD() / 100 &&
               GrandTotal_Load(totals) == FileCheck::Sound && totals.LastPeriod != ReportPeriod::Day;
    };
    // Without a note of being out of work it counts as after a day's closing, thus not as idle.
    const bool isIdle = NF525_ReadOutOfWork().value_or(ReportPeriod::Day) != ReportPeriod::Day;
    return (isIdle || isMonthClosed()) && NfGenericData_SetMonth(ThisMonth());
}

void NF525_LookForOldYear() {
    NfRestaurantData shop{};
    GrandTotalState totals;
    GrandTotal_Load(totals);
    HasOldYear = false;
    if (!NF525_ReadRestaurantData(shop) || shop.YearStart == 0 || totals.YearSince.IsEmpty()) return;
    const int thisYear = 2000 + NfRestaurantData_NextYearChange(shop) - 1;
    // Both sides are eight digits with the year first, so the order of the text is that of the
    // dates. A next change in 25 and a start on 401 give 20240401; a year running since 20230401
    // is older and still has to be closed.
    HasOldYear =
        totals.YearSince.Left(8).View() < Stringx("|i|4#", {thisYear, NfRestaurantData_YearStart(shop)}).View();
}

YearChange NF525_FiscalYearChange() {
    NfRestaurantData shop{};
    if (!NF525_ReadRestaurantData(shop) || shop.YearStart == 0) return YearChange::NotDue;
    const uint32_t today = Date_TodayYYMMDD();
    // A change in year 25 and a start on 401 make 250401, in the same form as today's date. From
    // that day on the change is due only if the last closing was that of a year and the till has
    // been out of work since.
    if (today < shop.NextYearChange * 10000u + NfRestaurantData_YearStart(shop))
        return HasOldYear ? YearChange::NeedsYearlyZ : YearChange::NotDue;
    return NF525_ReadOutOfWork() == ReportPeriod::Year ? YearChange::Due : YearChange::NeedsYearlyZ;
}

bool NF525_BeginFiscalYear() {
    NfRestaurantData shop{};
    if (!NF525_ReadRestaurantData(shop)) return false;
    // The date goes last: after a power cut the change is still due.
    shop.NextYearChange = NfRestaurantData_NextYearChange(shop);
    const bool isReset = DocCounters_Reset() && YearNumbers_Forget() && [] {
        const Held held(FiscalDocuments.Guard);
        return FiscalDocuments.CreateProgressives(held);
    }();
    return isReset && NF525_WriteRestaurantData(shop);
}
