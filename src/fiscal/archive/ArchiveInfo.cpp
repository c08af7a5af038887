/*
 * Builds, signs, checks and stores the single row that ties an archive to the one before it. A row
 * comes from New without a signature, and Sign fills it in from the closing totals and the
 * previous signature. SignedText serves both Sign and IsSigned, so a change to it also makes rows
 * signed earlier fail the check.
 */
#include "fiscal/archive/ArchiveInfo.h"

#include "core/DateTime.h"
#include "fiscal/rows/GrandTotals.h"
#include "platform/Network.h"

namespace {

constexpr std::string_view Header =
    "(1) Archive Release;(2) Signature;(3) Date Time;(4) Mac Address;(5) Period;(6) Previus Signature;\r\n";

// Joins the period's totals by rate without separators, leaving out zeros: 1200, 0 and 550 add two
// numbers. Grand total, time, MAC and period letter follow. The release is not covered, and the
// previous signature goes to the chain functions separately. Empty when the totals file is not
// sound.
std::optional<std::string> SignedText(const ArchiveInfoRow& row, const Path& grandTotals) {
    GrandTotalState totals;
    if (GrandTotal_Load(totals, grandTotals) != FileCheck::Sound) return {};
    std::string text;
    for (const TaxRateTotals& rate : totals.Rates)
        if (const int64_t total = rate.Total[static_cast<size_t>(row.Period())]) text += Stringx("|w", {total}).View();
    if (text.empty()) text = "000";
    const Stringx rest("|w|s|s|C", {totals.Grand, row[ArchiveColumn::DateTime], row[ArchiveColumn::Mac],
                                    row[ArchiveColumn::Period][0]});
    return text.append(rest.View());
}

} // namespace

ArchiveInfoRow ArchiveInfoRow::New(ReportPeriod period, const Stringx& previous) {
    const auto adapter = Network_Adapter();
    ArchiveInfoRow row;
    row[ArchiveColumn::Release] = Stringx(ArchiveRelease);
    row[ArchiveColumn::Signature] = "";
    row[ArchiveColumn::DateTime] = "20" + Date_NowStamp();
    row[ArchiveColumn::Mac] = adapter ? adapter->Mac : "00-00-00-00-00-00";
    row[ArchiveColumn::Period] = Stringx(ReportPeriod_Letter(period));
    row[ArchiveColumn::PreviousSignature] = previous;
    return row;
}

// Matches the row that ArchiveInfo_Create writes; its period says nothing.
bool ArchiveInfoRow::IsInitial() const {
    return (*this)[ArchiveColumn::Signature].IsEmpty() && (*this)[ArchiveColumn::PreviousSignature] == NoSignature;
}

bool ArchiveInfoRow::IsOfThisRelease() const { return (*this)[ArchiveColumn::Release].ToLong() == ArchiveRelease; }

// Any letter other than J and M counts as the year.
ReportPeriod ArchiveInfoRow::Period() const {
    const char letter = (*this)[ArchiveColumn::Period][0];
    return letter == 'J' ? ReportPeriod::Day : letter == 'M' ? ReportPeriod::Month : ReportPeriod::Year;
}

// Signature B with previous A becomes signature A with previous B. A second call restores the
// signed order, which IsSigned needs.
ArchiveInfoRow ArchiveInfoRow::Swapped() const {
    ArchiveInfoRow row = *this;
    std::swap(row[ArchiveColumn::Signature], row[ArchiveColumn::PreviousSignature]);
    return row;
}

Stringx ArchiveInfoRow::Text() const {
    const ArchiveInfoRow& row = *this;
    return Stringx("|C;|s;|s;|s;|s;",
                   {row[ArchiveColumn::Period][0], row[ArchiveColumn::Signature], row[ArchiveColumn::DateTime],
                    row[ArchiveColumn::Mac], row[ArchiveColumn::PreviousSignature]});
}

// On failure the signature is left empty, even if the row had one before.
bool ArchiveInfoRow::Sign(const Path& grandTotals) {
    const auto text = SignedText(*this, grandTotals);
    (*this)[ArchiveColumn::Signature] = text ? Chain_Sign(*text, (*this)[ArchiveColumn::PreviousSignature]) : "";
    return !(*this)[ArchiveColumn::Signature].IsEmpty();
}

bool ArchiveInfoRow::IsSigned(const Path& grandTotals) const {
    const auto text = SignedText(*this, grandTotals);
    return text && Chain_Verify(*text, (*this)[ArchiveColumn::PreviousSignature], (*this)[ArchiveColumn::Signature]);
}

Path ArchiveInfo_File() { return Nf525_Path(NfFolder::Live, ArchiveInfoName); }

bool ArchiveInfo_Create() { return ArchiveInfo_Write(ArchiveInfoRow::New(ReportPeriod::Day, NoSignature)); }

// The check for an integer also turns down a file that holds only its header. Neither release nor
// signature is verified here; callers have IsOfThisRelease and IsSigned for that.
std::optional<ArchiveInfoRow> ArchiveInfo_ReadLast(const Path& path) {
    const auto line = Csv_LastLine(path);
    ArchiveInfoRow row;
    if (!line || !row.Parse(*line) || !row[ArchiveColumn::Release].IsInteger()) return {};
    return row;
}

bool ArchiveInfo_Write(const ArchiveInfoRow& row, const Path& path) {
    return File_Replace(path, TextBytes(std::string(Header) + row.Line()));
}
