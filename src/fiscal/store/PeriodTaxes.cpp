#include "fiscal/store/PeriodTaxes.h"

#include "core/DateTime.h"
#include "fiscal/files/GenericData.h"
#include "fiscal/rows/AuditTrail.h"
#include "fiscal/rows/GrandTotals.h"
#include "fiscal/rows/TaxCounters.h"
#include "fiscal/store/DocumentStore.h"

static void Report(AuditType type, AuditCode code) { NF525_AuditEvent(AuditedOn::EveryTill, type, 0, code); }

DocumentTaxes::DocumentTaxes() : Sum(TaxCounter_Empty()) {
    const NfGenericData data = NfGenericData_Get();
    GrandTotalState totals;
    const bool isClosed = data.CountedClosing != 0 && GrandTotal_Load(totals) == FileCheck::Sound &&
                          data.CountedClosing < totals.NextClosing;
    if (isClosed) LastCounted = Stringx("|s", {data.CountedSignature});
}

void DocumentTaxes::Take(const DocumentLines& document) {
    const bool isCounted = !LastCounted.IsEmpty() && document.Fields()[FiscalColumn::Signature] == LastCounted.View();
    HasWork = !isCounted && (HasWork || document.Kind() != FiscalKind::OpenAtClosure);
    if (isCounted)
        Sum = TaxCounter_Empty();
    else
        TaxCounter_AddDocument(Sum, document);
}

bool PeriodTaxes_Check(const Held& documents, TaxCounterRecord& taxes) {
    if (TaxCounter_Read(taxes) == CounterCheck::Sound) return true;
    DocumentTaxes counted;
    FiscalDocuments_Walk([&](const DocumentLines& document) {
        counted.Take(document);
        return true;
    });
    taxes = counted.Sum;
    return PeriodTaxes_Correct(documents, taxes);
}

bool PeriodTaxes_Correct(const Held&, const TaxCounterRecord& right) {
    TaxCounterRecord used, next = right;
    const CounterCheck check = TaxCounter_Read(used);
    if (check == CounterCheck::Sound && std::ranges::equal(BytesOf(used), BytesOf(right))) return true;

    if (check == CounterCheck::Unfinished) Report(AuditType::IntegrityFault, AuditCode::DocumentIncomplete);
    if (check == CounterCheck::Damaged) Report(AuditType::IntegrityFault, AuditCode::TaxCounterFault);
    if (!TaxCounter_SetAside(used) || !TaxCounter_EndUpdate(next)) return false;
    Report(AuditType::EditorFunction, AuditCode::TaxCounterRecovered);
    return true;
}

std::optional<Stringx> TaxCounter_ClosePeriod(const Held& documents, ReportPeriod period, uint32_t number) {
    TaxCounterRecord taxes;
    GrandTotalState totals;
    if (!PeriodTaxes_Check(documents, taxes) || GrandTotal_Load(totals) != FileCheck::Sound) return {};
    const ClosingOrder order{period, "20" + Date_NowStamp(), number};
    const bool takesTaxes = period == ReportPeriod::Day; // longer periods consist of days

    const NfGenericData before = NfGenericData_Get();
    const bool isMarked = !takesTaxes || NfGenericData_Change([&](NfGenericData& data) {
        data.CountedClosing = totals.NextClosing;
        FiscalDocuments.LastSignature(documents).CopyTo(data.CountedSignature, ' ');
    });
    if (!isMarked) return {};
    if (takesTaxes) TaxCounter_BeginUpdate(taxes);
    const auto summary = GrandTotal_WriteClosing(order, taxes);
    if (takesTaxes && summary) taxes = TaxCounter_Empty();
    if (takesTaxes) TaxCounter_EndUpdate(taxes);
    if (summary) NF525_WriteOutOfWork(period);
    if (!summary) NfGenericData_Change([&](NfGenericData& data) { data = before; });
    return summary;
}
