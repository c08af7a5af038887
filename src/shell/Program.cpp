#include "shell/Program.h"

#include "core/Trace.h"
#include "core/board/Buzzer.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "gui/draw/Display.h"
#include "gui/screen/Modal.h"
#include "platform/Paths.h"
#include "service/packages/Imports.h"
#include "shell/Dispatcher.h"
#include "shell/ShellMessages.h"
#include "shell/Start.h"

namespace {

constexpr const char* RestartFlag = "\\FLASH Disk\\quendal_restartdrovel.on"; // the launcher looks for it

// Everything is on the disk. The box stays until the power goes, or somebody closes the window.
[[noreturn]] void WaitForPowerOff() {
    CMsgBox box;
    box.ShowModeless(ShellSays::SwitchPowerOff.Number, ShellSays::SwitchPowerOff.Text);
    for (;;) {
        BackgroundTurn();
        App.Touches.Clear();
        App.Keys.Clear();
        Pace();
    }
}

ProgramEnd RunTill(Session& session, bool isSeen) {
    if (!Till_Start(isSeen)) return ProgramEnd::SwitchOff;
    const Imported imported = Import_AtStart(true);
    if (imported == Imported::Data) return ProgramEnd::Restart;
    if (imported == Imported::Upgrade) return ProgramEnd::SwitchOff;
    return App_ScreenDispatcher(session, Till_FirstScreen());
}

void App_ThreadMain(Session& session, Window* shown) {
    App.StartDisplay(1024, 768, shown);
    const ProgramEnd end = RunTill(session, shown != nullptr);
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
    if (!Config_Load("\\Flash Disk\\Q7R", "Cfg", "config.cfg")) {
        fprintf(stderr, "q7r: no flash disk in %s. ./till makes it.\n", Root_Folder().c_str());
        return ExitStatus::NoFlashDisk;
    }
    Trace_LoadSwitches(DataRoot() + "\\Cfg\\Trace.txt");
    Buzzer_Start();
    const int result = App.Run(settings, [&session](Window* shown) {
        App_ThreadMain(session, shown);
        return 0;
    });
    Buzzer_Stop();
    return result == ClassCApp::NoDisplay ? ExitStatus::NoDisplay : ExitStatus::Done;
}
