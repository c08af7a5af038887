/*
 * Holds the one remote console in a pointer, and that pointer is the whole state: it tells whether
 * the view runs, gives the port and lets connections go out. RemoteView_Enable fills and empties
 * it, also for RemoteView_StartStored.
 */
#include "shell/RemoteView.h"

#include "core/store/TableRecord.h"
#include "data/records/Texts.h"
#include "data/system/SetupRecord.h"
#include "platform/BoardTraits.h"
#include "platform/Secrets.h"
#include "service/RemoteConsole.h"

#include <random>

namespace {

constexpr const char* LibraryFile = "\\Flash disk\\q7r\\vnc\\Tight_VNC_CE.dll";
constexpr const char* PasswordName = "remote-view";

constexpr const char* KeyboardPicture = "\\Flash disk\\q7r\\vnc\\ZQ_Cur_KeyboardLayout.bmp";
constexpr uint8_t BoardWithKeyField = 7;

std::unique_ptr<CRemoteConsole> Remote; // while it runs

// A till makes its own when it is first asked for one; whoever looks after it finds it beside its other secrets.
std::string Password() {
    // Lacks l, o, 0 and 1, which are easily misread. That leaves 32 characters, a power of two, so
    // the remainder below favours none of them.
    constexpr std::string_view letters = "abcdefghijkmnpqrstuvwxyz23456789";
    constexpr int length = 8; // all that the protocol looks at
    std::random_device chance;
    std::string made;
    for (int i = 0; i < length; i++) made += letters[chance() % letters.size()];
    Secret_Make(PasswordName, made);
    return Secret_Read(PasswordName).value_or("");
}

} // namespace

bool RemoteView_Enable(bool on, const Stringx& name) {
    if (!on) Remote.reset();
    // Switching on what already runs changes nothing: the console keeps its name even if another
    // is given.
    if (!on || Remote) return on;
    auto console = std::make_unique<CRemoteConsole>(Board_GetType() == BoardWithKeyField ? KeyboardPicture : "");
    // Remote is set only after a successful start, so the other functions don't meet a console
    // that failed to start.
    if (console->Start(LibraryFile, name.IsEmpty() ? Stringx("POS |i", {Setup().PosNumber}) : name, Password()))
        Remote = std::move(console);
    return Remote != nullptr;
}

bool RemoteView_IsRunning() { return Remote != nullptr; }
int RemoteView_Port() { return Remote ? Remote->Port() : 0; }

bool RemoteView_ConnectTo(const std::string& host, int port) {
    constexpr int patienceMs = 10'000;
    return Remote && Remote->ConnectTo(host, port, patienceMs);
}

bool RemoteView_StartStored() {
    if (Setup().RemoteAssistance == Assistance::Off) return false;
    TableCursor<TextSetupRecord> texts;
    texts.Read(1);
    return RemoteView_Enable(true, Stringx("|t", {texts.Record.RemoteAssistance}));
}
