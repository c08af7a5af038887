/*
 * Keeps a text file for each waiter and copies them all into a report. A declaration becomes one
 * block: the time, the given lines, then the declared total, the sum of the day's counters and the
 * difference. Blocks are appended, so several declarations in a day stand one below the other, and
 * writing the report leaves the files as they are.
 */
#include "reports/WaiterLog.h"

#include "core/DateTime.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "core/file/TextFile.h"
#include "data/system/Dictionary.h"
#include "reports/sections/waiters/WaiterCounters.h"

namespace {

int32_t CashedToday(const CSetupList& list, uint16_t waiter, bool wholeTerminal) {
    const StatFile counters(list.Folder, StatKind::Waiter);
    int32_t sum = 0;
    for (const StatRow& row : counters.Rows(static_cast<int>(ReportPeriod::Day)))
        if (wholeTerminal || row.Key == waiter) sum += Waiter_CashedTotal(row);
    return sum;
}

} // namespace

Path WaiterLog_Folder() { return DataFolder(DataFolders::Reports) + "\\WaiterLogFolder"; }

bool WaiterLog_AppendDeclaration(const CSetupList& list, std::span<const Stringx> lines, int32_t declared,
                                 uint16_t waiter, bool wholeTerminal) {
    // Waiter 42 gets 00042.waiter, also when the sum is that of the whole terminal.
    const Path file("|t\\|5#.waiter", {WaiterLog_Folder(), waiter});
    const DateTime7 now = Time_GetSystem();
    const int32_t cashed = CashedToday(list, waiter, wholeTerminal);
    std::string text;
    const auto add = [&](const char* form, Args args) { text += Stringx(form, args).View(); };
    const auto addSum = [&](const char* label, int32_t amount) {
        add("|42A|n", {Stringx("|t |11E", {Word(label), amount})});
    };

    // The heading is due once, so the file is looked for before the append below creates it.
    if (!File_Exists(file)) add("|5# |t|n", {waiter, Waiter_Name(waiter)});
    add("|n|2#/|2#/|4#|24B|2#:|2#:|2#|n|42C\n", {now.Day, now.Month, +now.Year, now.Hour, now.Minute, now.Second, '_'});
    for (const Stringx& line : lines) add("|s\n", {line});
    add("|42C|n", {'_'});
    addSum("Total ", declared);
    addSum("Report  ", cashed);
    // 10000 declared against 9500 cashed leaves 500; a minus means that less was declared than
    // cashed.
    addSum("Balance", declared - cashed);
    return Folder_CreatePath(WaiterLog_Folder()) && File_Append(file, TextBytes(text));
}

void WaiterLog_Write(ReportOut& out) {
    for (const FolderEntry& entry : Folder_Entries(WaiterLog_Folder() + "\\*.waiter", Files)) {
        // A file that can't be read counts as empty and doesn't keep the others from the report.
        std::string text = File_ReadText(entry.Full()).value_or("");
        std::erase(text, '\r');
        for (const Stringx& line : Stringx(text).Split('\n', false)) out.Line(line.View());
    }
}
