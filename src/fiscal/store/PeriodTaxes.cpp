#include "fiscal/store/PeriodTaxes.h"

#include "core/DateTime.h"
#include "fiscal/files/GenericData.h"
#include "fiscal/rows/AuditTrail.h"
#include "fiscal/rows/GrandTotals.h"
#include "fiscal/rows/TaxCounters.h"
#include "fiscal/store/DocumentStore.h"

namespace {

// The taxes of the period as its documents tell them. A closing that was interrupted may have left documents that it
// has counted already.
class DocumentTaxes {
public:
    DocumentTaxes() {
        const NfGenericData data = NfGenericData_Get();
        GrandTotalState totals;
        const bool isClosed = data.CountedClosing != 0 && GrandTotal_Load(totals) == FileCheck::Sound &&
                              data.CountedClosing < totals.NextClosing;
        if (isClosed) LastCounted = Stringx("|s", {data.CountedSignature});
    }
    void Take(const DocumentLines& document) {
        TaxCounter_AddDocument(Sum, document);
        if (!LastCounted.IsEmpty() && document.Fields()[FiscalColumn::Signature] == LastCounted.View())
            Sum = TaxCounter_Empty();
    }
    TaxCounterRecord Sum = TaxCounter_Empty();

private:
    Stringx LastCounted;
};

void Report(AuditType type, AuditCode code) { NF525_AuditEvent(AuditedOn::EveryTill, type, 0, code); }

} // namespace

bool PeriodTaxes_Check(const Held&, TaxCounterRecord& taxes, bool recount) {
    const CounterCheck check = TaxCounter_Read(taxes);
    if (check == CounterCheck::Sound && !recount) return true;
    DocumentTaxes period;
    FiscalDocuments_Walk([&](const DocumentLines& document) {
        period.Take(document);
        return true;
    });
    const bool isRight = std::ranges::equal(BytesOf(taxes), BytesOf(period.Sum));
    if (check == CounterCheck::Sound && isRight) return true;

    if (check == CounterCheck::Unfinished) Report(AuditType::IntegrityFault, AuditCode::DocumentIncomplete);
    if (check == CounterCheck::Damaged) Report(AuditType::IntegrityFault, AuditCode::TaxCounterFault);
    if (!TaxCounter_SetAside(taxes)) return false;
    taxes = period.Sum;
    if (!TaxCounter_EndUpdate(taxes)) return false;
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
