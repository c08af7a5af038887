#include "print/ports/DeviceLine.h"

#include "print/devices/net/DeviceManager.h"

namespace {

struct {
    std::mutex Guard;
    std::condition_variable Freed;
    std::set<DevicePort> Busy, Asked; // of those that are busy: somebody is asked about them
} Ports;

bool Take(DevicePort port) {
    if (port.Kind == PortKind::Disabled || port.Number == 0) return false;
    std::unique_lock guard(Ports.Guard);
    Ports.Freed.wait(guard, [port] { return !Ports.Busy.contains(port) || Ports.Asked.contains(port); });
    return Ports.Busy.insert(port).second;
}

PortBank BankOf(PortKind kind) {
    return kind == PortKind::Local ? PortBank::Com : kind == PortKind::Lan ? PortBank::Lan : PortBank::Bluetooth;
}

} // namespace

DeviceLine::DeviceLine(DevicePort port) : Port(port), Taken(Take(port)), Listed(BankOf(port.Kind)) {}

DeviceLine::~DeviceLine() {
    if (!Taken) return;
    Line->PurgeRx(); // a connection that is closed with unread bytes may lose what is still on its way to the printer
    Listed.Close();
    Device.reset();
    const std::lock_guard guard(Ports.Guard);
    Ports.Busy.erase(Port);
    Ports.Freed.notify_all();
}

bool DeviceLine::Ask(const std::function<bool()>& person) const {
    const auto note = [this](bool isAsked) {
        const std::lock_guard guard(Ports.Guard);
        isAsked ? void(Ports.Asked.insert(Port)) : void(Ports.Asked.erase(Port));
        Ports.Freed.notify_all();
    };
    note(true);
    const bool answer = person();
    note(false);
    return answer;
}

bool DeviceLine::Open(const LineSettings& settings) {
    if (!Taken) return false;
    if (!Device && !Listed.IsOpen() && Port_Target(BankOf(Port.Kind), Port.Number).empty()) {
        const ManagedType type = Port.Kind == PortKind::Lan ? ManagedType::TicketBox : ManagedType::BluetoothLink;
        Device = TheDeviceManager().Ensure(type, Port.Number);
        if (!Device) return false;
        Line = Device->GetCommDevice();
    }
    return (Device || Listed.IsOpen() || Listed.Open(Port.Number)) && Line->Configure(settings);
}

size_t DeviceLine::Read(Room room, int ms) {
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(ms);
    size_t count = 0;
    while (count < room.size() && (Device || Listed.IsOpen())) {
        const size_t arrived = Line->Read(room.subspan(count));
        count += arrived;
        if (arrived > 0) continue;
        const auto left = std::chrono::ceil<std::chrono::milliseconds>(end - std::chrono::steady_clock::now()).count();
        const Handle arrival = Line->GetRxEvent();
        if (left <= 0 || IsDead() || Wait_Objects({&arrival, 1}, false, static_cast<int>(left)) != 0) break;
    }
    return count;
}

std::string DeviceLine::DeskFile() const {
    const std::string target = Port_Target(BankOf(Port.Kind), Port.Number);
    return Port_IsFile(target) ? target : std::string();
}
