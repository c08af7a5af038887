#include "shell/RemoteView.h"

#include "core/store/TableRecord.h"
#include "data/records/Texts.h"
#include "data/system/SetupRecord.h"
#include "gui/screen/RemoteScreen.h"
#include "platform/Secrets.h"

#include <random>

namespace {

constexpr const char* LibraryFile = "\\Flash disk\\q7r\\vnc\\Tight_VNC_CE.dll";
constexpr const char* PasswordName = "remote-view";

RemoteScreen Remote;

// A till makes its own when it is first asked for one; whoever looks after it finds it beside its other secrets.
std::string Password() {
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
    if (!on) Remote.Stop();
    if (!on || Remote.Port()) return on;
    return Remote.Start(LibraryFile, name.IsEmpty() ? Stringx("POS |i", {Setup().PosNumber}) : name, Password());
}

bool RemoteView_IsRunning() { return Remote.Port() != 0; }

bool RemoteView_StartStored() {
    if (Setup().RemoteAssistance == Assistance::Off) return false;
    TableCursor<TextSetupRecord> texts;
    texts.Read(1);
    return RemoteView_Enable(true, Stringx("|t", {texts.Record.RemoteAssistance}));
}
