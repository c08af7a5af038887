#include "history/Justificatif.h"

#include "core/Money.h"
#include "core/sync/Sync.h"
#include "data/bill/TrackRecord.h"
#include "data/system/Role.h"
#include "fiscal/files/RestaurantData.h"
#include "fiscal/store/FiscalStore.h"
#include "link/Requests.h"
#include "reports/stats/StatBatch.h"

#include <numeric>

namespace {

Lock OneJustificatif; // the server books for its clients

GrossAmounts GrossOf(const TrackRecord& bill) {
    GrossAmounts amounts{};
    for (size_t code = 0; code + 1 < amounts.size(); code++) amounts[code] = bill.VatAmount[code] + bill.VatBase[code];
    amounts.back() = bill.RunningTotal - SumOf(amounts);
    return amounts;
}

JustificatifRecord WholeOf(const TrackRecord& bill) {
    JustificatifRecord whole{};
    whole.DocumentNumber = bill.CloseStamp;
    whole.DocumentType = bill.DocumentType;
    whole.Terminal = bill.EntryTerminal;
    whole.Parts = bill.Covers == 0 || bill.SplitId != 0 ? 1 : bill.Covers;
    std::ranges::copy(GrossOf(bill), whole.Amounts);
    return whole;
}

} // namespace

int32_t SumOf(const GrossAmounts& amounts) { return std::accumulate(amounts.begin(), amounts.end(), 0); }

GrossAmounts Justificatif_Rest(const JustificatifRecord& left) {
    GrossAmounts amounts;
    std::ranges::copy(left.Amounts, amounts.begin());
    return amounts;
}

// Each rate has the share that it has of the whole bill; the last one takes what rounding leaves.
GrossAmounts Justificatif_ShareOf(const TrackRecord& bill, int32_t amount) {
    const GrossAmounts whole = GrossOf(bill);
    constexpr int64_t All = 10'000;
    GrossAmounts parts{};
    size_t last = 0;
    for (size_t i = 0; i < whole.size(); i++) {
        if (whole[i] == 0) continue;
        parts[last = i] =
            static_cast<int32_t>(Amount_DivRound(amount * Amount_DivRound(whole[i] * All, SumOf(whole)), All));
    }
    parts[last] += amount - SumOf(parts);
    return parts;
}

std::optional<JustificatifRecord> Justificatif_Left(const TrackRecord& bill) {
    NfRestaurantData shop{};
    if (bill.CloseStamp == 0 || bill.RunningTotal <= 0 || (NF525_ReadRestaurantData(shop) && !shop.PrintsNotes))
        return {};
    JustificatifRecord left = WholeOf(bill);
    if (!Till_IsClient())
        Justificatif_ReadRecord(left);
    else if (!PosLink_GetJustificatif(left, left.DocumentType, left.DocumentNumber, left.Terminal))
        return {};
    if (left.Printed == 0) left = WholeOf(bill);
    if (left.Parts == 0 || SumOf(Justificatif_Rest(left)) <= 0) return {};
    return left;
}

bool Justificatif_Book(const TrackRecord& bill, JustificatifRecord after) {
    const Held held(OneJustificatif);
    const auto before = Justificatif_Left(bill);
    if (!before || after.Printed != before->Printed + 1 || after.Parts >= before->Parts)
        return false; // another till was first
    GrossAmounts amounts = Justificatif_Rest(*before);
    for (size_t i = 0; i < amounts.size(); i++) amounts[i] -= after.Amounts[i];
    if (Till_IsClient()) return PosLink_PutJustificatif(after, 1, SumOf(amounts));

    const auto parts = static_cast<uint16_t>(before->Parts - after.Parts);
    const bool isCounted = bill.Covers != 0 || bill.SplitId != 0; // at the counter nobody says how many guests pay
    if (after.Parts == 0 && isCounted) std::ranges::fill(after.Amounts, 0); // what rounding has left
    if (after.Parts == 0 && SumOf(Justificatif_Rest(after)) > 0) after.Parts = 1;
    if (!NF525_RegisterJustificatif(bill, parts, after.Printed, amounts) || !Justificatif_WriteRecord(after))
        return false;
    StatBatch counted;
    counted.Add(StatOf(StatKind::Justificatif, 1), 1, SumOf(amounts));
    counted.Commit(CSetupList::Of(false), bill.EntryTerminal);
    return true;
}
