/*
 * Checks the running tax counters against the documents, settles a difference between them, and
 * closes a period into the grand totals. Sound counters are used as they are; otherwise
 * DocumentTaxes is given the documents in the order they were written, and Settle then chooses
 * between counters and sum. A mark in the generic data, made of a closing number, a signature and
 * taxes, tells the count which documents are already dealt with. Closing, keeping and resetting
 * all change that mark, so their order of writing matters.
 */
#include "fiscal/store/PeriodTaxes.h"

#include "core/DateTime.h"
#include "fiscal/files/GenericData.h"
#include "fiscal/rows/AuditTrail.h"
#include "fiscal/rows/GrandTotals.h"
#include "fiscal/rows/TaxCounters.h"
#include "fiscal/store/DocumentStore.h"

namespace {

void Report(AuditType type, AuditCode code, const Stringx& note = "") {
    NF525_AuditEvent(AuditedOn::EveryTill, type, 0, code, note);
}

template<class R> bool IsSame(const R& a, const R& b) { return std::ranges::equal(BytesOf(a), BytesOf(b)); }

} // namespace

DocumentTaxes::DocumentTaxes() : Sum(TaxCounter_Empty()), AtLastCounted(Sum) {
    Check = TaxCounter_Read(Used);
    const NfGenericData data = NfGenericData_Get();
    GrandTotalState totals;
    // A closing enters its own number while that is still the next one. With 8 marked, the mark
    // counts only once the totals have moved on to 9.
    const bool isMarked = data.CountedSignature[0] != '\0' && GrandTotal_Load(totals) == FileCheck::Sound &&
                          data.CountedClosing < totals.NextClosing; // else it is of a closing that never came
    if (isMarked) {
        LastCounted = Stringx("|s", {data.CountedSignature});
        if (!IsSame(data.CountedTaxes, TaxCounterRecord{})) AtLastCounted = data.CountedTaxes;
        // There is no document for Take to wait for, so the sum starts from the marked taxes at
        // once.
        if (data.CountedSignature[0] == ' ') Sum = AtLastCounted; // there was no document then
    }
    Compare();
}

void DocumentTaxes::Take(const DocumentLines& document) {
    Last = document.Fields()[FiscalColumn::Signature];
    const bool isCounted = !LastCounted.IsEmpty() && Last == LastCounted;
    // Work found before the marked document is forgotten there, as its closing has covered it.
    HasWork = !isCounted && (HasWork || document.EndsRest());
    TaxCounter_AddDocument(Sum, document);
    Compare(); // the closing may have counted them, and the power gone before they began anew
    if (!isCounted) return;
    // With documents of 100, 200 and 50 and an empty mark on the second, the sum goes 100, 300, 0
    // and then 50.
    Sum = AtLastCounted;
    Compare();
}

// Once true it stays true, since later documents move the sum past the counters.
void DocumentTaxes::Compare() { WereTheirs |= IsSame(Used, Sum); }

bool DocumentTaxes::Settle(const Held& documents, TaxCounterRecord& taxes) const {
    taxes = Used;
    if (Check == CounterCheck::Sound && IsSame(Used, Sum)) return true;
    const bool isReadable = Used.Crc == Record_Crc(Used);
    // If the sum went 100, 300, 350, counters of 300 have fallen behind and give way to signed
    // documents. Counters of 320 match no step and are kept. Unreadable counters are replaced in
    // either case.
    if (isReadable && !(WereTheirs && FiscalDocuments.AreSigned(documents))) return Keep();

    if (Check == CounterCheck::Unfinished) Report(AuditType::IntegrityFault, AuditCode::DocumentIncomplete);
    if (Check == CounterCheck::Damaged) Report(AuditType::IntegrityFault, AuditCode::TaxCounterFault);
    taxes = Sum;
    if (!TaxCounter_SetAside(Used) || !TaxCounter_EndUpdate(taxes)) return false;
    Report(AuditType::EditorFunction, AuditCode::TaxCounterRecovered);
    return true;
}

// From here on the counters are right again when they have grown by what the next documents come to.
bool DocumentTaxes::Keep() const {
    Report(AuditType::IntegrityFault, AuditCode::TaxCounterFault,
           {"Tax-Counter=|E;Documents=|E", {TaxCounter_SumTotals(Used), TaxCounter_SumTotals(Sum)}});
    GrandTotalState totals;
    if (GrandTotal_Load(totals) == FileCheck::Sound) {
        NfGenericData_Change([&](NfGenericData& data) {
            // One less than the next closing makes the mark valid at once, so a later count goes
            // on from the kept counters behind the last document.
            data.CountedClosing = totals.NextClosing - 1;
            Last.CopyTo(data.CountedSignature, ' ');
            data.CountedTaxes = Used;
        });
    }
    TaxCounterRecord kept = Used;
    // Sound counters need no writing; others have their update ended with the same taxes.
    return Check == CounterCheck::Sound || TaxCounter_EndUpdate(kept);
}

bool PeriodTaxes_Check(const Held& documents, TaxCounterRecord& taxes) {
    if (TaxCounter_Read(taxes) == CounterCheck::Sound) return true;
    DocumentTaxes counted;
    FiscalDocuments_Walk([&](const DocumentLines& document) {
        counted.Take(document);
        return true;
    });
    return counted.Settle(documents, taxes);
}

bool PeriodTaxes_Reset(const Held&) {
    // The mark goes first, and if that fails the counters are left alone.
    const bool isMarked = NfGenericData_Change([](NfGenericData& data) {
        data.CountedClosing = 0;
        std::ranges::fill(data.CountedSignature, '\0');
    });
    return isMarked && TaxCounter_Reset();
}

std::optional<Stringx> TaxCounter_ClosePeriod(const Held& documents, ReportPeriod period, uint32_t number) {
    TaxCounterRecord taxes;
    GrandTotalState totals;
    if (!PeriodTaxes_Check(documents, taxes) || GrandTotal_Load(totals) != FileCheck::Sound) return {};
    const ClosingOrder order{period, "20" + Date_NowStamp(), number};
    const bool takesTaxes = period == ReportPeriod::Day; // longer periods consist of days

    // The mark is written before the totals. If the power goes before they move on, its number is
    // not below the next closing and it is ignored; afterwards it keeps these documents from being
    // counted twice. A refused closing puts the earlier data back.
    const NfGenericData before = NfGenericData_Get();
    const bool isMarked = !takesTaxes || NfGenericData_Change([&](NfGenericData& data) {
        data.CountedClosing = totals.NextClosing;
        FiscalDocuments.LastSignature(documents).CopyTo(data.CountedSignature, ' ');
        data.CountedTaxes = TaxCounter_Empty();
    });
    if (!isMarked) return {};
    // Until the reset the counters stand as being updated, so that a power cut in between leads to
    // a recount.
    if (takesTaxes) TaxCounter_BeginUpdate(taxes);
    const auto summary = GrandTotal_WriteClosing(order, taxes);
    if (takesTaxes) summary ? TaxCounter_Reset() : TaxCounter_EndUpdate(taxes);
    if (summary) NF525_WriteOutOfWork(period);
    if (!summary) NfGenericData_Change([&](NfGenericData& data) { data = before; });
    return summary;
}
