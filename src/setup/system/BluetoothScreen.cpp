// The till's own access point for handhelds: on, off, and visible while a new one is paired.
#include "core/AddressText.h"
#include "data/system/SetupEdit.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/settings/ValueRows.h"
#include "handheld/stations/Bluetooth.h"
#include "setup/Hooks.h"
#include "setup/system/SystemMenus.h"
#include "zones/BluetoothZones.h"

namespace {

class BluetoothScreen : public SettingsScreen {
    using Zones = BluetoothZones;
    static constexpr uint8_t Switch = 203, BeginPairing = 216, EndPairing = 231;
    static constexpr int OffIcon = 105, OnIcon = 106, PairingIcon = 71, PageModeMs = 6000;

    void Prepare(EventRecord&) override;
    void OnOther(EventRecord&) override;
    void Update() override;
    void Leave(EventRecord&) override;

    void TurnOn();
    Stringx Status() const;

    UsbAccessPoint& Point = Bluetooth_AccessPoint();
    SetupEdit Settings;
    std::optional<uint64_t> Address; // of the module, while it is on
    bool HasFailed = false, IsSilent = false, IsPairing = false;
    std::optional<SavedArea> BelowPairing;
};

void BluetoothScreen::Prepare(EventRecord&) {
    if (Settings->BluetoothAccessPoint) TurnOn();
    Update();
}

// A module that doesn't tell its address stays off.
void BluetoothScreen::TurnOn() {
    const WaitBox wait({7, " "});
    const bool runs = Point.Start();
    Address = runs ? Point.Mux.GetBthMAC() : std::nullopt;
    HasFailed = !runs;
    IsSilent = runs && !Address;
    Settings->BluetoothAccessPoint = Address.has_value();
    if (!Address) Point.Stop();
}

Stringx BluetoothScreen::Status() const {
    if (!UsbAccessPoint::IsPlugged()) return Word("BXG2 NOT Connected ERROR #3");
    if (HasFailed) return Word("STATUS ERROR #1");
    return Word(IsSilent ? "BXG2 Detected : STATUS ERROR #2" : "BXG2 Detected : STATUS OK");
}

void BluetoothScreen::Update() {
    const TouchZone lamp = ScreenLayout_Zone(Zones::On), pairing = ScreenLayout_Zone(Zones::Paired);
    Icon_Draw(Address ? OnIcon : OffIcon, lamp.X0, lamp.Y0);
    Zone_DrawValue(Zones::Address,
                   Address ? Mac_Format(static_cast<uint32_t>(*Address), static_cast<uint16_t>(*Address >> 32)) : "");
    Zone_DrawValue(Zones::Status, Status());
    ScreenLayout_EnableZone(Zones::On, !Address);
    ScreenLayout_EnableZones(Zones::Off, Zones::Pair, Address && !IsPairing);
    ScreenLayout_EnableZone(Zones::Paired, IsPairing);
    if (IsPairing == BelowPairing.has_value()) return;
    if (IsPairing) {
        BelowPairing.emplace().Save(pairing.Area());
        Icon_Draw(PairingIcon, pairing.X0, pairing.Y0);
    } else {
        BelowPairing->Restore();
        BelowPairing.reset();
    }
}

void BluetoothScreen::OnOther(EventRecord& event) {
    if (event.Code == Switch) {
        Point.Stop();
        Address.reset();
        Settings->BluetoothAccessPoint = 0;
        if (event.Arg) TurnOn();
        HandheldLinksChanged();
    } else if (event.Code == BeginPairing || event.Code == EndPairing) {
        IsPairing = event.Code == BeginPairing;
        if (IsPairing) Point.Mux.SetBthName(StationName, true);
        Point.Mux.SetPageMode(true, IsPairing, PageModeMs);
    }
}

void BluetoothScreen::Leave(EventRecord&) {
    if (Address) {
        Point.Mux.SetBthName(StationName, true);
        Point.Mux.SetPageMode(true, false, PageModeMs);
    }
    HandheldLinksChanged();
    if (!Settings.Save()) Tell(SettingsSay::Failure);
}

} // namespace

void BtAccessPoint_Screen(EventRecord& event) { BluetoothScreen().Run(event); }
