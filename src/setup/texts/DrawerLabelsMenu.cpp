#include "data/records/DrawerLabels.h"
#include "data/table/MasterEdit.h"
#include "gui/settings/SettingsScreen.h"
#include "setup/texts/TextMenus.h"

namespace {

class DrawerLabelsMenu : public BlockMenu {
public:
    DrawerLabelsMenu() : BlockMenu(RoomOf(Edited), {.Y = 110, .RowHeight = 24}) {}

private:
    void Prepare(EventRecord&) override {
        Fields.ValueX = 210;
        for (int n = 1; n < FirstFreeLabel; n++) {
            Field field = Field::Text(Stringx("|t #|i", {Word("Text"), n}), FIELD_AT(DrawerTextLabel, Labels[n - 1]));
            Fields.AddField(Dizionario, n == CardChargeLabel ? field.Locked() : field);
        }
    }

    // The free labels may have grown meanwhile: they stay as they are now.
    void Leave(EventRecord&) override {
        const bool isStored = DrawerTextLabel_Change([&](DrawerTextLabel& labels) {
            for (uint8_t n = 1; n < FirstFreeLabel; n++) DrawerTextLabel_Set(labels, n, Text(Edited.Labels[n - 1]));
        });
        if (!isStored) return Tell(SettingsSay::Failure);
        Master::Changed({.Type = TableType::DrawerLabels}, 0, sizeof Edited);
    }

    DrawerTextLabel Edited = DrawerTextLabel_Load();
};

} // namespace

void DrawerLabels_Screen(EventRecord& event) { DrawerLabelsMenu().Run(event); }
