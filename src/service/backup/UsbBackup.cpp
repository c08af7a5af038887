#include "service/backup/UsbBackup.h"

#include "core/DateTime.h"
#include "core/archive/FolderArchive.h"
#include "core/file/FolderContent.h"
#include "core/file/TextLines.h"
#include "data/system/SystemInfo.h"
#include "gui/draw/Display.h"
#include "platform/BoardTraits.h"
#include "service/diag/DiagPage.h"
#include "service/hwtest/Printf.h"

namespace {

constexpr const char* LauncherFile = "\\Flash Disk\\quendalstartuplauncher.ver";
constexpr const char* Stick = "\\USB Disk";
constexpr const char* Current = "\\USB Disk\\DroVelBackup";
constexpr const char* BackupOrder = "\\USB DISK\\quendal_backup_drovel.on";
constexpr const char* RestoreOrder = "\\USB DISK\\quendal_restore_drovel.on";
constexpr const char* InfoName = "\\q7r_backup_info.txt";
constexpr int Generations = 3;
constexpr int NoticeRow = 100;

Path Generation(int n) { return {"\\USB Disk\\Oldest_DroVelBackup\\|3#", {n}}; }
int FontSize() { return App.Height() <= 480 ? 14 : 20; }

bool Launcher_VersionAtLeast(unsigned major, unsigned minor) {
    const auto lines = File_ReadLines(LauncherFile);
    std::pair<unsigned, unsigned> version{};
    if (!lines.empty()) sscanf(lines[0].CStr(), "%u.%u", &version.first, &version.second);
    return version >= std::pair(major, minor);
}

bool UsbBackup_WaitForDisk(const char* heading) {
    if (Folder_Exists(Stick)) return true;
    CDiagPage page;
    page.Print(heading);
    const int x = (page.Width() - 601) / 2, y = (page.Height() - 101) / 2;
    bool isAborted = false;
    page.AddZone({{x, y, x + 600, y + 100},
                  "Waiting for USB Disk...     Touch Here To Abort",
                  [&] { isAborted = true; },
                  4,
                  0xF0F0F0});
    page.Run([&] {
        if (isAborted || Folder_Exists(Stick)) page.Leave();
    });
    return !isAborted;
}

struct Candidate {
    Stringx Name;
    const char* Remark;
};

// The archives that fit this till, the best first.
std::vector<Candidate> Candidates() {
    const uint8_t type = Board_GetType();
    const auto isOneOf = [type](std::initializer_list<int> types) { return std::ranges::count(types, type) != 0; };
    const auto nameFor = [](int board) { return Stringx("DroVelBackup_4_|2#_xxx.qgz", {board}); };
    std::vector<Candidate> all{{nameFor(type), ""}};
    if (isOneOf({6, 11, 12}))
        all.push_back({nameFor(type == 11 ? 6 : 11), " (Compatible backup from different Product ID)"});
    if (isOneOf({6, 11, 12, 14, 16})) all.push_back({"DroVelBackup_4_MULTI_01_L.qgz", " (Multiplatform backup)"});
    if (isOneOf({10, 15, 18, 19})) all.push_back({"DroVelBackup_4_MULTI_02_J.qgz", " (Multiplatform backup)"});
    return all;
}

bool IsWhole(CDiagPage& page, const Path& archive, const char* remark) {
    page.Print(Printf("Found backup archive:%s", remark));
    page.Print(archive);
    page.Print("Checking archive integrity...");
    return FolderArchive().TestFile(archive);
}

struct Found {
    Path Archive, Folder; // the folder that it came from
};

std::optional<Found> FindCurrent(CDiagPage& page) {
    for (const Candidate& candidate : Candidates()) {
        const Path archive = Path(Current) + "\\" + candidate.Name.View();
        if (!File_Exists(archive)) continue;
        if (IsWhole(page, archive, candidate.Remark)) return Found{archive, Current};
        page.Print("Archive not valid!");
        break;
    }
    return {};
}

// The launcher only looks into the current folder.
std::optional<Found> FindOlder(CDiagPage& page) {
    page.Print("Searching for oldest backup archive...");
    for (int n = 1; n <= Generations; n++) {
        for (const Candidate& candidate : Candidates()) {
            const Path older = Generation(n) + "\\" + candidate.Name.View();
            if (!File_Exists(older)) continue;
            const bool isWhole = IsWhole(page, older, "");
            page.Print(isWhole ? "Archive valid" : "Archive not valid");
            if (!isWhole) continue;
            page.Print("Copy archive to \\USB Disk\\DroVelBackup ...");
            const Path archive = Path(Current) + "\\" + candidate.Name.View();
            File_Move(archive, Path(Current) + "\\notvalid_drovelbackup.qgz");
            if (Folder_Create(Current) && File_CopyAndVerify(archive, older)) return Found{archive, Generation(n)};
        }
    }
    return {};
}

void ShowInfo(CDiagPage& page, const Found& found) {
    page.Print("INFO: The System Will be restored from archive:");
    page.Print(Stringx(" ") + found.Archive.View());
    page.Print("Archive Info:");
    if (!File_Exists(found.Folder + InfoName)) return;
    for (const Stringx& line : File_ReadLines(found.Folder + InfoName)) page.Print(line);
    page.Print("");
    page.Print("Touch the screen to continue");
    CDiagPage::WaitTouch();
}

void AgeGenerations() {
    Folder_Delete(Generation(Generations + 1));
    for (int n = Generations; n >= 1; n--) Folder_Move(Generation(n), Generation(n + 1));
    Folder_CreatePath(Generation(1));
}

void RollBack() {
    Folder_Delete(Generation(1));
    for (int n = 1; n <= Generations; n++) Folder_Move(Generation(n + 1), Generation(n));
}

// False: the technician would rather have no new backup than lose the last one.
bool KeepCurrent(CDiagPage& page) {
    while (Path_Exists(Path(Current) + "\\*.qgz") && !Folder_Copy(Current, Generation(1))) {
        if (page.AskYesNo("ERROR #1 archiving previous backup!_Try again?", NoticeRow, DiagColour::Bad)) continue;
        return page.AskYesNo("WARNING: The previous backup will be lost_Continue anyway with backup process?",
                             NoticeRow, DiagColour::Bad);
    }
    return true;
}

bool WriteInfo() {
    const DateTime7 now = Time_GetSystem();
    const Stringx text = Printf("DATE (dd-mm-yyyy): %02d-%02d-%04d\nTIME (hh.mn): %02d.%02d\n", now.Day, now.Month,
                                now.Year, now.Hour, now.Minute) +
                         SysInfo_Text({App.Width(), App.Height()});
    return File_Replace(Path(Stick) + InfoName, Buffer(text.View().begin(), text.View().end()));
}

bool Refuse(CDiagPage& page, const char* notice) {
    page.ShowNotice(notice, std::max(page.Row + 20, NoticeRow));
    return false;
}

} // namespace

bool Launcher_IsThere() { return File_Exists(LauncherFile); }

bool UsbRestore_Run() {
    CDiagPage page(FontSize());
    page.Print("System Restore:");
    if (!UsbBackup_WaitForDisk("System Restore:")) return false;
    if (!Launcher_VersionAtLeast(1, 11))
        return Refuse(
            page,
            "ERROR #3:  Couldn't execute the requested operation\nA newer version of Quendal Bootloader is needed");
    auto found = FindCurrent(page);
    if (!found) found = FindOlder(page);
    if (!found) return Refuse(page, "ERROR #2: Couldn't find a valid backup archive to restore");

    ShowInfo(page, *found);
    if (!page.AskYesNo("WARNING: All data will be LOST!_Do you want to execute restore?", page.Row + 20)) {
        page.Print("Operation aborted");
        return false;
    }
    File_Delete(BackupOrder);
    return File_Replace(RestoreOrder, {}) ||
           Refuse(page, "ERROR #1 During Operation_Please check that your usb disk is connected");
}

bool UsbBackup_Run() {
    CDiagPage page(FontSize());
    if (!UsbBackup_WaitForDisk("System Backup:")) return false;
    if (!Launcher_VersionAtLeast(1, 11))
        return Refuse(
            page,
            "ERROR #4 : Couldn't execute the requested operation\nA newer version of Quendal Bootloader is needed");
    if (!page.AskYesNo("Proceed with system backup now?", NoticeRow)) return false;

    File_Delete(RestoreOrder);
    page.Print("Archiving previous backups, please wait...");
    AgeGenerations();
    const bool isWanted = KeepCurrent(page);
    // The order last: the launcher would write over a backup that isn't safe yet.
    if (!isWanted || !File_Replace(BackupOrder, {})) {
        RollBack();
        return isWanted && Refuse(page, "ERROR #3  During Operation_Please check that your usb disk is connected");
    }
    if (!WriteInfo()) Refuse(page, "ERROR #2 During Operation_Please check that your usb disk is connected");
    Folder_Delete(Generation(Generations + 1));
    return true;
}
