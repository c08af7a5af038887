#include "handheld/stations/BxgAccessPoint.h"

#include "core/Stringx.h"
#include "core/ports/Deadline.h"
#include "handheld/stations/IwrapReplies.h"
#include "platform/Line.h"
#include "platform/Registry.h"

namespace {

constexpr int BxgReadyMs = 5000, BxgAnswerMs = 2000;
constexpr char BxgPingSetting[] = "SET CONTROL PING 10\r\n";

std::string BxgPassword() { return Registry_Read("Stations", "Password").value_or("vopel_3158"); }

IwrapLine WordsOf(const std::string& line) { return IwrapLine(Buffer(line.begin(), line.end())); }

} // namespace

class _CDev_BxgAccessPoint::Module {
public:
    Module(NetAddress host, const BxgRecord::Module& found) : Info(found.Info), Control(host) {
        Control.Port = found.ControlPort;
    }

    bool IsUp() const { return Line != NoHandle && Line_Waiting(Line) >= 0; }
    void HangUp() {
        if (Line != NoHandle) Line_Close(std::exchange(Line, NoHandle));
        Arrived.clear();
    }
    bool Send(const std::string& text) const { return Line_Write(Line, Buffer(text.begin(), text.end()), BxgAnswerMs); }

    bool LogIn() {
        if (IsUp()) return true;
        HangUp();
        Line = Net_OpenLine(Control, BxgAnswerMs);
        if (ReadLine("READY", BxgReadyMs) && Send(BxgPassword() + "\r\n") && Send(BxgPingSetting)) return true;
        HangUp();
        return false;
    }

    // The next line that begins so; what the box asks meanwhile is answered. Null: only that.
    std::optional<std::string> ReadLine(const char* expected, int ms) {
        for (const Deadline deadline(ms); const auto line = NextLine(deadline);) {
            if (line->starts_with("PING")) Send(std::string("PONG\r\n").append(BxgPingSetting));
            if (line->starts_with("ERROR PASSWORD NEEDED")) Send(BxgPassword() + "\t\n");
            if (expected && line->starts_with(expected)) return line;
        }
        return std::nullopt;
    }

    std::optional<std::string> Ask(const std::string& command, const char* expected, int ms = BxgAnswerMs) {
        if (!LogIn()) return std::nullopt;
        ReadLine(nullptr, 10);
        if (!Send("LOCK\r\n" + command + "\r\n")) return std::nullopt;
        const auto answer = expected ? ReadLine(expected, ms) : std::string();
        Send("UNLOCK\r\n");
        return answer;
    }
    bool Tell(const std::string& command) { return Ask(command, nullptr).has_value(); }
    bool Set(const std::string& setting) {
        return Tell("SET BLUETOOTH " + setting) && Tell("save BTSET /etc/quendal.conf");
    }

    bool ReadSettings() {
        const auto pageMode = Ask("SET", "SET BLUETOOTH PAGEMODE");
        const int mode = pageMode ? WordsOf(*pageMode).Number(3) : -1;
        if (mode < 0 || mode > 4) return false;
        Visible = mode != 0 && mode != 2;
        uint8_t* ip = Info.Forward.Ip;
        uint16_t port = 0;
        std::sscanf(Ask("SET", "SET BLUETOOTH LISTEN 2").value_or("").c_str(),
                    "SET BLUETOOTH LISTEN 2 \"%hhu.%hhu.%hhu.%hhu:%hu", &ip[0], &ip[1], &ip[2], &ip[3], &port);
        Info.Forward.Port = port;
        return true;
    }

    bool CloseLinks() {
        const auto head = Ask("LIST", "LIST ");
        const int count = head ? WordsOf(*head).Number(1) : -1;
        std::vector<int> links;
        while (std::ssize(links) < count) {
            const auto line = ReadLine("LIST ", BxgAnswerMs);
            if (!line) break;
            links.push_back(WordsOf(*line).Number(1));
        }
        return std::ranges::count_if(links, [&](int link) { return Tell("CLOSE " + std::to_string(link)); }) == count;
    }

    bool Inquire(std::vector<BtModuleInfo>& found, size_t most, int ms) {
        constexpr int stepMs = 1250;
        const int steps = ms >= 12000 ? 10 : ms <= 3000 ? 2 : ms / stepMs;
        if (!LogIn() || !Send("INQUIRY " + std::to_string(steps) + "\r\n")) return false;
        const auto head = ReadLine("INQUIRY ", (steps + 1) * stepMs);
        if (!head) return false;
        const size_t first = found.size();
        for (int left = WordsOf(*head).Number(1); left > 0 && found.size() < most; left--) {
            const auto line = ReadLine("INQUIRY ", BxgAnswerMs);
            if (!line) break;
            found.push_back({BtAddress_Parse(WordsOf(*line).Word(1))});
        }
        for (BtModuleInfo& device : std::span(found).subspan(first)) {
            const std::string question = "NAME " + BtAddress_Text(device.Address, false);
            if (!Send(question + "\r\n")) return false;
            const auto quoted = Stringx(ReadLine(question.c_str(), 6000).value_or("")).Split('"', false);
            if (quoted.size() > 1) device.Name = quoted[1].View();
        }
        return true;
    }

    BtModuleInfo Info;
    bool Visible = false;

private:
    std::optional<std::string> NextLine(const Deadline& deadline) {
        constexpr size_t room = 3000;
        for (size_t end = 0;;) {
            if ((end = Arrived.find("\r\n")) != Arrived.npos) {
                const std::string line = Arrived.substr(0, end);
                Arrived.erase(0, end + 2);
                return line;
            }
            if (Arrived.size() >= room) Arrived.clear(); // it is no line, and would stop all that follow
            if (!IsUp() || deadline.IsOver() || !deadline.WaitFor(Line)) return std::nullopt;
            uint8_t bytes[room];
            Arrived.append(bytes, bytes + Line_Read(Line, Room(bytes).first(room - Arrived.size())));
        }
    }

    NetAddress Control;
    Handle Line = NoHandle;
    std::string Arrived;
};

_CDev_BxgAccessPoint::_CDev_BxgAccessPoint() = default;
_CDev_BxgAccessPoint::~_CDev_BxgAccessPoint() { Close(); }

bool _CDev_BxgAccessPoint::Open(const BxgRecord& device) {
    Close();
    Device = device;
    for (const BxgRecord::Module& found : device.Modules) Modules.emplace_back(device.Host, found);
    const auto isReady = [](Module& module) { return module.Ask("INFO", "READY", BxgReadyMs).has_value(); };
    if (Modules.empty() || !std::ranges::all_of(Modules, isReady) ||
        !std::ranges::all_of(Modules, &Module::ReadSettings)) {
        Close();
        return false;
    }
    const auto answerPings = [this] {
        const Held held(Guard);
        for (Module& module : Modules) module.ReadLine(nullptr, 5);
    };
    KeepAlive = std::make_unique<Worker>(answerPings, 1000);
    return true;
}

void _CDev_BxgAccessPoint::Close() {
    KeepAlive.reset();
    for (Module& module : Modules) module.HangUp();
    Modules.clear();
}

std::span<_CDev_BxgAccessPoint::Module> _CDev_BxgAccessPoint::Chosen(int module) {
    if (module == AllModules) return Modules;
    return module >= 0 && module < std::ssize(Modules) ? std::span(Modules).subspan(module, 1) : std::span<Module>();
}

bool _CDev_BxgAccessPoint::IsConnected() {
    const Held held(Guard);
    return !Modules.empty() && (Modules[0].Ask("INFO", "READY", BxgReadyMs) || Modules[0].IsUp());
}

bool _CDev_BxgAccessPoint::Reset() {
    const Held held(Guard);
    return !Modules.empty() && Modules[0].Tell("RESET");
}

std::vector<BtModuleInfo> _CDev_BxgAccessPoint::GetDeviceInfo() {
    const Held held(Guard);
    std::vector<BtModuleInfo> modules;
    for (const Module& module : Modules) modules.push_back(module.Info);
    return modules;
}

bool _CDev_BxgAccessPoint::Change(int module, const Setting& set, const Setting& undo) {
    const Held held(Guard);
    const std::span<Module> modules = Chosen(module);
    for (size_t i = 0; i < modules.size(); i++) {
        if (set(modules[i])) continue;
        for (size_t back = i + 1; module == AllModules && back-- > 0;) undo(modules[back]);
        return false;
    }
    return !modules.empty();
}

bool _CDev_BxgAccessPoint::SetForwardAddress(int module, const NetAddress& to) {
    const Stringx setting("LISTEN 2 |i.|i.|i.|i:|i 0 0", {to.Ip[0], to.Ip[1], to.Ip[2], to.Ip[3], to.Port});
    return Change(
        module, [&](Module& one) { return one.Set(setting.CStr()); }, [](Module& one) { return one.Set("LISTEN 2"); });
}

bool _CDev_BxgAccessPoint::SetVisible(int module, bool visible) {
    const auto to = [](bool on) {
        return [on](Module& one) {
            if (!one.Set(on ? "PAGEMODE 3" : "PAGEMODE 2")) return false;
            one.Visible = on;
            return true;
        };
    };
    return Change(module, to(visible), to(!visible));
}

bool _CDev_BxgAccessPoint::SetName(int module, const std::string& name) {
    const auto call = [](Module& one, const std::string& text) {
        return BtName_IsSafe(text) && one.Set("NAME \"" + text + '"');
    };
    if (!BtName_IsSafe(name) || !Change(
                                    module, [&](Module& one) { return call(one, name); },
                                    [&](Module& one) { return call(one, one.Info.Name); }))
        return false;
    const Held held(Guard);
    for (Module& one : Chosen(module)) one.Info.Name = name;
    return true;
}

std::optional<bool> _CDev_BxgAccessPoint::GetVisible(int module) {
    const Held held(Guard);
    if (Chosen(module).size() != 1) return std::nullopt;
    return Chosen(module)[0].Visible;
}

bool _CDev_BxgAccessPoint::CloseAllLinks() {
    const Held held(Guard);
    return !Modules.empty() && std::ranges::count_if(Modules, &Module::CloseLinks) == std::ssize(Modules);
}

std::optional<std::vector<BtModuleInfo>> _CDev_BxgAccessPoint::Inquiry(int module, size_t most, int ms) {
    const Held held(Guard);
    std::vector<BtModuleInfo> found;
    const auto inquire = [&](Module& one) { return one.Inquire(found, most, ms); };
    if (Chosen(module).empty() || !std::ranges::all_of(Chosen(module), inquire)) return std::nullopt;
    return found;
}

Handle _CDev_BxgAccessPoint::Call(int module, uint64_t address, int ms) {
    const Held held(Guard);
    for (Module& one : Chosen(module)) {
        const auto answer = one.Ask("CALL " + BtAddress_Text(address, false) + " 1 RFCOMM\r\n", "CONNECT ", ms);
        if (!answer) continue;
        NetAddress data = Device.Host;
        data.Port = static_cast<uint16_t>(WordsOf(*answer).Number(3));
        if (const Handle line = Net_OpenLine(data, ms); line != NoHandle) {
            Socket_Set(line, SocketSetting::KeepAlive, 1);
            return line;
        }
    }
    return NoHandle;
}
