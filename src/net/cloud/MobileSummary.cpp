/*
 * Fills the figures of the day into a text layout and sends the result to up to two FTP accounts,
 * again and again from a worker thread. An upload picks the layout for the till's language, has
 * MobileSummary_Text replace the placeholders, writes a file to the export folder, sends it and
 * deletes it. The worker ticks once a minute and counts down to the interval from the settings,
 * which it reads anew at each tick.
 */
#include "net/cloud/MobileSummary.h"

#include "core/DateTime.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/Folder.h"
#include "core/file/TextLines.h"
#include "core/sync/Worker.h"
#include "data/records/FtpDestinations.h"
#include "data/system/Dictionary.h"
#include "data/system/Role.h"
#include "data/table/Table.h"
#include "link/ftp/FtpSession.h"

namespace {

std::optional<Worker> Uploader;

std::vector<Stringx> MobileLayout() {
    const Path begin = DataFolder(DataFolders::Documents) + "\\Mobile\\FinancialLayout_";
    // The first three letters of the language's file name, in capitals, choose the layout. If no
    // file has them, the English one serves.
    Stringx language = Stringx(Dict_Language(static_cast<uint8_t>(Setup().Language)).File).Left(3);
    language.MakeUpper();
    const auto own = Folder_Entries(begin + language.View() + ".*", Files);
    return File_ReadLines(own.empty() ? begin + "ENG.txt" : own.front().Full());
}

Stringx MobileFileName() {
    Stringx till = Text(Setup().PosName);
    till.MakeUpper();
    std::string name(till.View());
    // Drops spaces and what Windows forbids in a file name: "BAR 1" gives "q7rmobile_BAR1.txt".
    std::erase_if(name,
                  [](char letter) { return std::string_view(" \\/:*?\"<>|").find(letter) != std::string_view::npos; });
    return "q7rmobile_" + name + ".txt";
}

} // namespace

std::string MobileSummary_Text(const std::vector<Stringx>& layout, const TrueReportSummary& day) {
    const auto amount = [](int32_t value) { return Stringx("|9E", {value}); };
    const auto count = [](int32_t value) { return Stringx("|9I", {static_cast<uint16_t>(value)}); };
    const std::pair<const char*, Stringx> figures[] = {
        {"<PAGATO>", amount(day.Taken)},    {"<COPERTI>", count(day.CoversPaid)},
        {"<STORNO>", amount(day.Voided)},   {"<VENDUTO>", amount(day.OnOpenBills)},
        {"<TAVOLI>", count(day.OpenBills)}, {"<SEDUTI>", count(day.OpenCovers)}};
    std::string text(Stringx("|1D |2O\n", {Date_TodayYYMMDD(), Time_NowHHMMSS()}).View());
    for (Stringx line : layout) {
        for (const auto& [place, figure] : figures) line.Replace(place, figure.CStr());
        text.append(line.View()).append("\n");
    }
    return text;
}

bool MobileSummary_Upload() {
    // Read even if it is switched off, since the second account takes its host and port from here.
    const std::optional first = FtpDestination_Read(FtpUse::Reports);
    const std::vector<Stringx> layout = MobileLayout();
    const Path file = DataFolder(DataFolders::Export) + "\\" + MobileFileName().View();
    if (layout.empty() || !File_Replace(file, TextBytes(MobileSummary_Text(layout, TrueReport_ReadSummary()))))
        return false;
    bool isSent = false;
    for (auto account : {first, FtpDestination_IfEnabled(FtpUse::SecondReports)}) {
        // An account that is switched off or has no user is passed over without spoiling the
        // result.
        if (!account || Text(account->User).IsEmpty()) continue;
        std::ranges::copy(first->Host, account->Host);
        account->Port = first->Port;
        Stringx("zreport").CopyTo(account->WorkFolder, '\0');
        FtpSession session;
        // The right side is evaluated at each turn, so the second account gets the file even if
        // the first already has it.
        isSent |= session.Connect(*account) && session.PutToWorkFolder(file, file.FileName());
    }
    File_Delete(file);
    return isSent;
}

void MobileReportUpload_Start() {
    const auto eachMinute = [minutesLeft = 0]() mutable {
        constexpr int intervals[] = {0, 5, 30, 60};
        // Zero means no upload, and a client till is held to it whatever its setting says.
        const int interval = Till_IsClient() ? 0 : intervals[Setup().MobileUploadInterval];
        // With an interval of 5, the first tick counts 0 down to -1 and uploads, four more only
        // count, and the fifth reaches 0 and uploads again. A shorter setting takes effect once
        // the running countdown has ended; zero stops the uploads at the next tick.
        if (interval == 0 || --minutesLeft > 0) return;
        minutesLeft = interval;
        MobileSummary_Upload();
    };
    Uploader.emplace(eachMinute, 60000).Wake();
}

void MobileReportUpload_Stop() { Uploader.reset(); }
