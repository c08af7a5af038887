#include "service/RemoteConsole.h"

#include "data/system/SystemInfo.h"
#include "gui/input/OperatorKey.h"
#include "service/Hooks.h"

namespace {

constexpr Point ConsoleSize{320, 240};
constexpr Rect CornerKey{230, 200, 310, 230};
constexpr int SwitchesHeight = 50;
constexpr ViewMode ByFunctionKey[] = {ViewMode::Panel, ViewMode::Half, ViewMode::Full, ViewMode::HalfWithStrip,
                                      ViewMode::FullWithStrip};

} // namespace

CRemoteConsole::CRemoteConsole(const Path& keyboardPicture)
    : Keyboard(keyboardPicture.IsEmpty() ? CImage() : CImage(keyboardPicture)), Console(*this, ConsoleSize),
      Strip(*this, {App.Width() / 2, Keyboard.Height() + SwitchesHeight}), Thread([this] {
          for (std::function<void()> job; Jobs.Get(job);) job();
      }) {
    SetLayout(ViewMode::Panel, ConsoleSize, Strip.Height());
    const int top = Keyboard.Height() + 10, bottom = top + 20;
    Strip.SetPicture(Keyboard, {});
    Strip.AddZone({{10, top, 70, bottom}, "HD/LD", [this] {
                       Show(Mode() == ViewMode::HalfWithStrip ? ViewMode::Full : ViewMode::Half);
                   }});
    Strip.AddZone({{90, top, 200, bottom}, "Console View", [this] { Show(ViewMode::Panel); }});
    KeyReaderZone = Strip.AddZone(
        {{220, top, 400, bottom}, "DISABLE Dallas Key", [this] { SetKeyReader(Strip.Zones[KeyReaderZone].IsOn); }});
}

CRemoteConsole::~CRemoteConsole() {
    Stop();
    Thread.Stop(Forever);
    if (Strip.Zones[KeyReaderZone].IsOn) SetKeyReader(true);
}

void CRemoteConsole::Later(std::function<void()> job) {
    Jobs.Post(job);
    Thread.Wake();
}

void CRemoteConsole::OnViewer(bool) {
    Later([this] {
        if (Strip.Zones[KeyReaderZone].IsOn) SetKeyReader(true);
        Show(ViewMode::Panel);
    });
}

void CRemoteConsole::OnOverlayPointer(Point at, TouchPhase phase) {
    if (Mode() == ViewMode::Panel) return Later([=, this] { Console.HandlePointer(at, phase); });
    if (at.Y >= Keyboard.Height()) return Later([=, this] { Strip.HandlePointer(at, phase); });
    App.Touches.Post({static_cast<int16_t>(2 * at.X), static_cast<int16_t>(App.Height() + 2 * at.Y), phase});
}

bool CRemoteConsole::OnFunctionKey(int number) {
    if (Mode() == ViewMode::Panel || number > std::ssize(ByFunctionKey)) return false;
    Later([=, this] { Show(ByFunctionKey[number - 1]); });
    return true;
}

void CRemoteConsole::Show(ViewMode mode) {
    SetMode(mode);
    mode == ViewMode::Panel ? ShowCommands() : Strip.Repaint();
}

void CRemoteConsole::ShowCommands() {
    Console.Zones = {{CornerKey, "Live View", [this] { Show(ViewMode::Half); }},
                     {{10, 10, 150, 40}, "Show System Info", [this] { ShowSystemInfo(); }},
                     {{10, 60, 150, 90}, "Show POS Status", [this] { ShowSystemInfo(); }},
                     {{10, 110, 150, 140}, "!! POS REBOOT !!", [this] { Reboot(); }}};
    if (Keyboard)
        Console.AddZone({{140, 160, 310, 190}, "Live View + zQ Keyb", [this] { Show(ViewMode::HalfWithStrip); }});
    Console.Repaint();
}

void CRemoteConsole::ShowSystemInfo() {
    Console.Zones = {{CornerKey, "Back", [this] { ShowCommands(); }}};
    Console.Repaint();
    const Stringx text = SysInfo_Text({App.Width(), App.Height()}, true);
    for (const Stringx& line : text.SplitAny("\r\n")) Console.Print(line, 10);
}

void CRemoteConsole::Reboot() {
    Console.Row = 0;
    Console.Print("Please close VNC connection", 154, DiagColour::Bad);
    Console.Print("POS Reboot in progress...", 154, DiagColour::Bad);
    Thread_Sleep(1000);
    if (Board_Reboot()) return;
    Console.Print("FAILED", 10);
    Thread_Sleep(2000);
    Console.Repaint();
}

// While it is off the till sees no key, whatever lies on the reader.
void CRemoteConsole::SetKeyReader(bool isEnabled) {
    DiagZone& zone = Strip.Zones[KeyReaderZone];
    zone.IsOn = !isEnabled;
    zone.Text = isEnabled ? "DISABLE Dallas Key" : "ENABLE Dallas Key";
    OperatorKey_Hide(!isEnabled);
    Strip.Repaint();
}
