// What all screens with panels have in common, and the simplest of them.
#pragma once

#include "gui/screen/Screen.h"
#include "gui/settings/FieldPanel.h"
#include "gui/settings/SettingsMessages.h"

class SettingsScreen : public Screen {
protected:
    explicit SettingsScreen(const PanelPlace& place = {}) : Area{place} {}

    virtual void Prepare(EventRecord&) = 0; // fields and buttons; the layout stands
    virtual void OnButton(EventRecord&, uint16_t /*value*/) {}
    virtual void OnOther(EventRecord&) {} // a code of the screen's own
    virtual void Update() {}              // after each event: the buttons that show now

    void Enter(EventRecord&) override;
    void On(EventRecord&) override;
    bool TakesKeys() const override { return true; } // else the next keyboard would find them
    void RunInside(EventRecord&, uint16_t screen, const std::function<void()>& run); // and goes on as it was

    PanelArea Area;
};

// One panel of fields. What it changed is put in force in Leave, on every way out.
class BlockMenu : public SettingsScreen {
protected:
    explicit BlockMenu(Room edited, const PanelPlace& = {});
    void Enter(EventRecord&) override;
    void On(EventRecord&) override;

    CFieldPanel Fields;
};
