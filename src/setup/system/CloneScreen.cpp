// Copies this till's programming to others of the shop. They take it when nobody works at them.
#include "data/system/Dictionary.h"
#include "data/system/Role.h"
#include "gui/draw/Display.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/settings/ValueRows.h"
#include "link/ServerLink.h"
#include "net/files/ClonePackage.h"
#include "net/files/Packages.h"
#include "setup/system/SystemMenus.h"
#include "zones/Theme.h"

#include <bitset>

namespace {

class CloneScreen : public SettingsScreen {
    static constexpr size_t Tills = 32, Choices = Tills + 3; // then the kinds of pictures

    void Prepare(EventRecord&) override {}

    void OnButton(EventRecord&, uint16_t key) override {
        if (key > Choices) return Send();
        const size_t choice = key - 1u;
        if (key == 0 || key == Setup().PosNumber) return;
        const Rect box = ScreenLayout_Zone(choice).Area();
        const Colour bar = Chosen.flip(choice)[choice] ? Theme::Gold : Theme::Tray;
        App.FillRect(ClassCApp::ScreenLayer, {box.X0 + 8, box.Y1 + 4, box.X1 - 8, box.Y1 + 11}, bar);
    }

    bool Transfer(uint32_t tills) const {
        const WaitBox box(SettingsSay::Executing);
        return ClonePackage_Build(static_cast<uint8_t>(Chosen.to_ullong() >> Tills)) && PosLink_SendClonePackage(tills);
    }

    void Send() const {
        const auto tills = static_cast<uint32_t>(Chosen.to_ullong());
        if (!tills || !Server().IsStarted())
            return Tell(SettingsSay::NotNow, {Word(tills ? "no server" : "choose the tills first")});
        Tell(Transfer(tills) ? SettingsSay::Done : SettingsSay::Failure);
    }

    std::bitset<Choices> Chosen;
};

} // namespace

void Clone_Screen(EventRecord& event) { CloneScreen().Run(event); }
