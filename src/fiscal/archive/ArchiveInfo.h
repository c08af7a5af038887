// "ArchiveInfo.csv": one signed row, by which each archive hangs on the one before it. The till's own file holds that
// of the last archive with its two signatures exchanged.
#pragma once

#include "fiscal/Nf525.h"
#include "fiscal/rows/SignedCsv.h"

constexpr const char* ArchiveInfoName = "ArchiveInfo.csv";
constexpr int ArchiveRelease = 2;

enum class ArchiveColumn { Release, Signature, DateTime, Mac, Period, PreviousSignature, Count };

struct ArchiveInfoRow : CsvRow<ArchiveColumn, static_cast<size_t>(ArchiveColumn::Count)> {
    static ArchiveInfoRow New(ReportPeriod, const Stringx& previous); // of now, not signed

    bool IsInitial() const; // there is no archive yet
    bool IsOfThisRelease() const;
    ReportPeriod Period() const;
    ArchiveInfoRow Swapped() const;
    Stringx Text() const; // for the audit trail

    // Over the totals that this file of closings ends with
    bool Sign(const Path& grandTotals);
    bool IsSigned(const Path& grandTotals) const;
};

Path ArchiveInfo_File(); // the till's own
bool ArchiveInfo_Create();
std::optional<ArchiveInfoRow> ArchiveInfo_ReadLast(const Path& = ArchiveInfo_File());
bool ArchiveInfo_Write(const ArchiveInfoRow&, const Path& = ArchiveInfo_File());
