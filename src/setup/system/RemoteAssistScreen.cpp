#include "data/records/Texts.h"
#include "data/system/SetupEdit.h"
#include "gui/screen/Ask.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/settings/ValueRows.h"
#include "setup/Hooks.h"
#include "setup/system/SystemMenus.h"
#include "zones/RemoteAssistZones.h"

namespace {

class RemoteAssistScreen : public SettingsScreen {
    static constexpr uint8_t ModeTouched = 203, NameTouched = 232;
    static constexpr int Modes = 3, FirstChosenIcon = 74, LongestName = 7;

    void Prepare(EventRecord&) override {
        Table_Read(1, Texts);
        Update();
    }

    void Update() override {
        for (int mode = 0; mode < Modes; mode++) {
            const bool isChosen = mode == static_cast<int>(Settings->RemoteAssistance);
            const TouchZone zone = ScreenLayout_Zone(RemoteAssistZones::Mode + mode);
            Icon_Draw(FirstChosenIcon + mode + (isChosen ? 0 : Modes), zone.X0, zone.Y0);
        }
        Zone_DrawValue(RemoteAssistZones::Name, Text(Texts.RemoteAssistance));
    }

    void OnOther(EventRecord& event) override {
        if (event.Code == ModeTouched && event.Arg < Modes)
            Settings->RemoteAssistance = static_cast<Assistance>(event.Arg);
        const auto name = event.Code == NameTouched ? AskText("", "", LongestName) : std::nullopt;
        if (!name) return;
        name->CopyTo(Texts.RemoteAssistance, '\0');
        if (!Table_Write(1, Texts)) Tell(SettingsSay::Failure);
    }

    void Leave(EventRecord&) override {
        const bool wasOn = Setup().RemoteAssistance != Assistance::Off,
                   isOn = Settings->RemoteAssistance != Assistance::Off;
        if (!Settings.Save()) return Tell(SettingsSay::Failure);
        if (isOn != wasOn && EnableRemoteView(isOn, Text(Texts.RemoteAssistance)))
            Tell({70, "Remote Control Ready..", 77});
    }

    SetupEdit Settings;
    TextSetupRecord Texts{};
};

} // namespace

void RemoteAssist_Screen(EventRecord& event) { RemoteAssistScreen().Run(event); }
