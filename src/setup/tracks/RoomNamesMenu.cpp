#include "data/records/Texts.h"
#include "data/system/SystemData.h"
#include "gui/settings/SettingsScreen.h"
#include "setup/tracks/TrackMenus.h"

namespace {

class RoomNamesMenu : public BlockMenu {
public:
    RoomNamesMenu() : BlockMenu(RoomOf(Edited)) {}

private:
    void Prepare(EventRecord&) override {
        Table_Read(1, Edited);
        Before = Edited;
        Fields.ValueX = 210;
        for (int i = 0; i < static_cast<int>(std::size(Edited.Names)); i++)
            Fields.AddField(Dizionario, Field::Text(Stringx("# |2#", {i + 1}), FIELD_AT(RoomNameTable, Names[i])));
    }

    void Leave(EventRecord&) override {
        if (std::ranges::equal(BytesOf(Edited), BytesOf(Before))) return;
        SystemData_SetStatusBits(RoomPages);
        if (!Table_Write(1, Edited)) Tell(SettingsSay::Failure, {""});
    }

    RoomNameTable Edited{}, Before{};
};

} // namespace

void RoomNames_Screen(EventRecord& event) { RoomNamesMenu().Run(event); }
