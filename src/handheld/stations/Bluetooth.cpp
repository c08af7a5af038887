#include "handheld/stations/Bluetooth.h"

#include "core/Trace.h"
#include "data/records/Printers.h"
#include "data/system/SetupRecord.h"
#include "handheld/stations/BaseStation.h"
#include "print/devices/net/DeviceManager.h"

namespace {

constexpr char UsbName[] = "BXG2";
constexpr int LinksOfStation = 7, MostHandheldLinks = 44, RetryMs = 15000;

struct {
    Lock Guard; // of the adapter
    std::unique_ptr<_CQndBthAdapter> Adapter;
    bool AdapterTried = false;
    std::unique_ptr<Worker> Opener;
} Radio;

std::vector<DeviceStartParams> ListedStations() {
    std::vector<DeviceStartParams> stations;
    for (const DeviceEntry& entry : DeviceConfig_Read())
        if (entry.Type == ManagedType::AccessPoint && entry.Enabled && stations.size() < VantorPro::MostStations)
            stations.push_back(entry.Params);
    return stations;
}

} // namespace

UsbAccessPoint::UsbAccessPoint() {
    Mux.SetMaxFrameData(20);
    Mux.SetForward(OwnHost(HandheldPort));
}

bool UsbAccessPoint::IsPlugged() { return !Port_Listed(UsbName).empty() || !UsbSerial_List(UsbName).empty(); }

bool UsbAccessPoint::Start() {
    if (Mux.IsRunning() && !IsDead()) return true;
    Stop();
    const std::string listed = Port_Listed(UsbName);
    if (!Attach(Line_Open(listed.empty() ? std::string("usb:") + UsbName : listed, 2000))) return false;
    return Configure({.Baud = 115200, .Flow = FlowControl::RtsCts}) && Mux.Start() &&
           Mux.SetPageMode(true, false, 6000);
}

void UsbAccessPoint::Stop() {
    Mux.Stop();
    Close();
}

UsbAccessPoint& Bluetooth_AccessPoint() {
    static UsbAccessPoint accessPoint;
    return accessPoint;
}

VantorPro& Bluetooth_Stations() {
    static VantorPro stations;
    return stations;
}

void Bluetooth_Start() {
    if (Setup().BluetoothAccessPoint) Bluetooth_AccessPoint().Start();
    const std::vector<DeviceStartParams> stations = ListedStations();
    if (stations.empty()) return;
    Radio.Opener =
        std::make_unique<Worker>([stations] { Bluetooth_Stations().StartForwardAll(stations, HandheldPort); }, RetryMs);
    Radio.Opener->Wake();
}

void Bluetooth_Stop() {
    Radio.Opener.reset();
    Bluetooth_Stations().CloseAll();
    Bluetooth_AccessPoint().Stop();
    const Held held(Radio.Guard);
    Radio.Adapter.reset();
    Radio.AdapterTried = false;
}

int Bluetooth_LinkCount() {
    const int ofStations = LinksOfStation * static_cast<int>(ListedStations().size());
    return std::min(ofStations + (Bluetooth_AccessPoint().Mux.IsRunning() ? IwrapLinks : 0), MostHandheldLinks);
}

bool BthOutConnUsingIWrap_Start(int printer, const NetAddress& forward) {
    CPrinterCursor record;
    if (!record.Read(static_cast<uint16_t>(printer))) return false;
    const uint64_t address = std::strtoull(Text(record.Record.BtAddress).CStr(), nullptr, 16);
    if (address == 0) return false;
    Trace(TraceClass::Bluetooth, TraceLevel::Info, "BthOutConnUsingIWrap_Start", "Call BTH dev: %s\r\n",
          {BtAddress_Text(address, true).c_str()});
    const auto call = [&](_CIWrapTarn_MuxToTcp& mux) { return mux.CallBthDevice(address, forward, 10000, 30000); };
    if (Bluetooth_AccessPoint().Mux.IsRunning()) return call(Bluetooth_AccessPoint().Mux);

    // A shop that prints through its stations does not wait for an adapter each time.
    const Held held(Radio.Guard);
    if (!Radio.Adapter && (!std::exchange(Radio.AdapterTried, true) || Bluetooth_Stations().Count() == 0)) {
        Radio.Adapter = std::make_unique<_CQndBthAdapter>();
        if (!Radio.Adapter->Open(1)) Radio.Adapter.reset();
    }
    return Radio.Adapter ? call(Radio.Adapter->GetMux()) : Bluetooth_Stations().WithMux(call);
}
