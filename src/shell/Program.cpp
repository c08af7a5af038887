/*
 * Takes the till through its whole run and turns the way it ended into an exit status or a restart
 * flag. Program_Run claims the root folder, checks the board, completes interrupted file changes
 * and loads the configuration; then App.Run calls App_ThreadMain. That brings up the display, lets
 * RunTill start the till and run its screens, and stops the till before it acts on the result.
 */
#include "shell/Program.h"

#include "core/ErrorLog.h"
#include "core/Trace.h"
#include "core/board/BoardDevices.h"
#include "core/board/Buzzer.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/Staged.h"
#include "core/net/DebugServer.h"
#include "gui/draw/Display.h"
#include "gui/screen/Modal.h"
#include "platform/Paths.h"
#include "platform/Secrets.h"
#include "service/hwtest/TouchCheck.h"
#include "service/packages/Imports.h"
#include "shell/Dispatcher.h"
#include "shell/Pictures.h"
#include "shell/ShellMessages.h"
#include "shell/Start.h"

namespace {

constexpr const char* RestartFlag = "\\FLASH Disk\\quendal_restartdrovel.on"; // the launcher looks for it

// Everything is on the disk. The box stays until the power goes, or somebody closes the window.
[[noreturn]] void WaitForPowerOff() {
    CMsgBox box;
    box.ShowModeless(ShellSays::SwitchPowerOff.Number, ShellSays::SwitchPowerOff.Text);
    // Touches and keys are dropped in each round, so they neither pile up nor have an effect.
    for (;;) {
        BackgroundTurn();
        App.Touches.Clear();
        App.Keys.Clear();
        Pace();
    }
}

ProgramEnd RunTill(Session& session, bool isSeen) {
    Pictures_LoadAhead(isSeen); // without a window nobody waits for a picture
    Till_StartScreens();
    if (!TouchCal_CheckAtStart(isSeen)) return ProgramEnd::ToLauncher;
    if (!Till_Start(isSeen)) return ProgramEnd::SwitchOff;
    const Imported imported = Import_AtStart(true);
    // The import comes after Till_Start has loaded the shop's data, so new data is taken up by
    // another start.
    if (imported == Imported::Data) return ProgramEnd::Restart;
    if (imported == Imported::Upgrade) return ProgramEnd::SwitchOff;
    return App_ScreenDispatcher(session, Till_FirstScreen());
}

void App_ThreadMain(Session& session, Window* shown) {
    App.StartDisplay(1024, 768, shown);
    const ProgramEnd end = RunTill(session, shown != nullptr);
    // Before the flag and the box: whoever acts on either must find the books closed.
    Till_Stop();
    if (end == ProgramEnd::Restart) File_Replace(RestartFlag, {});
    if (end == ProgramEnd::SwitchOff) WaitForPowerOff();
    App.StopDisplay();
}

} // namespace

ExitStatus Program_Run(const WindowSettings& settings, Session& session) {
    if (!Root_Claim()) {
        fprintf(stderr, "q7r: a till runs already in %s.\n", Root_Folder().c_str());
        return ExitStatus::RunsAlready;
    }
    if (TheBoard().RefusesToStart()) {
        fprintf(stderr, "q7r: the library of this till's board does not start.\n");
        return ExitStatus::NoBoard;
    }
    ErrorLog().Setup("\\JQX_ErrorLog.txt", true, false);
    const char* const root = "\\Flash Disk\\Q7R";
    // Before Config_Load, which reads from this same folder.
    Staged::FinishInterrupted(root); // new software, the data of a backup: never half of it
    if (!Config_Load(root, "Cfg", "config.cfg")) {
        fprintf(stderr, "q7r: no flash disk in %s. ./till makes it.\n", Root_Folder().c_str());
        return ExitStatus::NoFlashDisk;
    }
    Staged::FinishInterrupted(DataFolder(DataFolders::Import));
    Till_KeepPrivate(); // not sooner: only now it is sure to be a till's folder
    const Path traceSettings = DataRoot() + "\\Cfg\\Trace.txt";
    Trace_LoadSwitches(traceSettings);
    DebugServer_Start(traceSettings);
    Buzzer_Start();
    // The result is 0 however the till ended. A restart reaches the launcher through the flag
    // file, and only a missing display changes the status here.
    const int result = App.Run(settings, [&session](Window* shown) {
        App_ThreadMain(session, shown);
        return 0;
    });
    Buzzer_Stop();
    return result == ClassCApp::NoDisplay ? ExitStatus::NoDisplay : ExitStatus::Done;
}

bool Program_RestartAtOnce() {
    // Without the flag, closing would end the till and not restart it, so the window then stays
    // open.
    if (!File_Replace(RestartFlag, {})) return false;
    App.Close();
    return true;
}
