/*
 * Writes closings as XML files into a folder that serves as the queue, and sends what waits there
 * to the enabled FTP servers. Nothing else records what is still to be sent: a file is pending as
 * long as it exists. Writing and sending are separate calls, so a file that fails to arrive is
 * offered again at the next sending.
 */
#include "reports/archive/XmlExport.h"

#include "core/DateTime.h"
#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "data/records/FtpDestinations.h"
#include "data/system/Role.h"
#include "link/ftp/FtpSession.h"
#include "reports/run/XmlReport.h"
#include "reports/stats/ReportDay.h"

namespace {

// A client may still have some of the days when it was alone.
Path XmlFolder() {
    return CSetupList::Of(false, Till_Linked() ? StatSite::Shop : StatSite::Till).Folder + "\\XMLTOAPP";
}

// The pattern must fit the names that Report_WriteXmlFile gives, or files would never be sent.
std::vector<FolderEntry> Waiting() { return Folder_Entries(XmlFolder() + "\\Q7RReport*.xml", Files); }

Stringx TillName() {
    std::string name(Stringx("|u", {Setup().PosName}).View());
    // Spaces go, and what a file name can't hold becomes an underscore: 1/2 : 3 turns into 1_2_3.
    std::erase(name, ' ');
    const auto isForbidden = [](char c) {
        return static_cast<uint8_t>(c) < ' ' || std::string_view("\\/:*?\"<>|").find(c) != std::string_view::npos;
    };
    std::ranges::replace_if(name, isForbidden, '_');
    return name;
}

// yy_mm_dd of the first sale
Stringx DayOf(const CSetupList& list) {
    // Without a stored day, today's date stands in.
    const Stringx date = ReportDay_Read(list.Folder).value_or(ReportDay{Stringx("|1D", {Date_TodayYYMMDD()}), ""}).Date;
    return Stringx("|2#_|2#_|2#", {date.ToLong(6), date.ToLong(3), date.ToLong(0)});
}

} // namespace

bool Report_XmlExportEnabled() { return FtpDestination_IfEnabled(FtpUse::Reports).has_value(); }

bool Report_WriteXmlFile(uint16_t waiter, uint32_t zNumber, ReportPeriod period) {
    ReportContext run(CSetupList::Of(false), period, ReportKind::Closing);
    run.Operator = waiter;
    // Day closing 42 of till 1 on 5 March 2024 begins with Q7RReport_2024_03_05_D042_01_, followed
    // by the till's name.
    const Path file("|s\\Q7RReport_20|s_|C|3#_|2#_|s.xml",
                    {XmlFolder(), DayOf(run.List), "DMYT"[run.Slot()], zNumber, Setup().PosNumber, TillName()});
    return Folder_CreatePath(XmlFolder()) && File_Replace(file, TextBytes(XmlReport_Text(run, zNumber)));
}

bool Report_XmlFilesWait() { return !Waiting().empty(); }

void Report_SendXmlFiles() {
    const std::vector<FolderEntry> files = Waiting();
    std::vector<int> arrived(files.size());
    int servers = 0;
    for (const FtpUse use : {FtpUse::Reports, FtpUse::SecondReports}) {
        const auto account = FtpDestination_IfEnabled(use);
        if (!account) continue;
        // Counted before connecting: a server that is down must still hold the files back.
        servers++;
        FtpSession session;
        if (!session.Connect(*account)) continue;
        for (size_t i = 0; i < files.size(); i++) arrived[i] += session.PutToWorkFolder(files[i].Full(), files[i].Name);
        session.Disconnect();
    }
    // With two servers and one down, a file has arrived once out of two and stays; the next pass
    // sends it to both again. Without any server 0 would equal 0 and delete unsent files, hence
    // the first test.
    for (size_t i = 0; i < files.size(); i++)
        if (servers > 0 && arrived[i] == servers) File_Delete(files[i].Full());
}
