/*
 * Notes in a small text file when a report began, one file in each report folder. The first
 * booking writes it and later ones find it there, so the time stays that of the first.
 */
#include "reports/stats/ReportDay.h"

#include "core/DateTime.h"
#include "core/file/File.h"

Path ReportDay_File(const Path& folder) { return folder + "\\ReportDateTime.txt"; }

std::optional<ReportDay> ReportDay_Read(const Path& folder) {
    const auto content = File_Read(ReportDay_File(folder));
    if (!content) return {};
    const Stringx text(BytesText(*content));
    std::vector<Stringx> words = text.SplitAny(" \t\r\n");
    std::erase_if(words, [](const Stringx& word) { return word.IsEmpty(); });
    // A file with fewer than two words counts as missing, and ReportDay_Begin then writes it anew.
    if (words.size() < 2) return {};
    return ReportDay{words[0], words[1]};
}

bool ReportDay_Begin(const Path& folder) {
    if (ReportDay_Read(folder)) return true;
    const Stringx text("|1D|n|2O", {Date_TodayYYMMDD(), Time_NowHHMMSS()});
    return File_Replace(ReportDay_File(folder), TextBytes(text.View()));
}

void ReportDays_Begin(const CSetupList& list, uint8_t terminal) {
    // A folder that fails doesn't hold up the others; as its file is still missing, the next call
    // tries again.
    for (const Path& folder : list.FoldersOf(terminal)) ReportDay_Begin(folder);
}
