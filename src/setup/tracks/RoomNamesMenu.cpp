#include "data/records/Texts.h"
#include "data/records/TrackSetupStore.h"
#include "data/system/Role.h"
#include "data/system/SystemData.h"
#include "data/table/MasterEdit.h"
#include "gui/settings/SettingsScreen.h"
#include "setup/tracks/TrackMenus.h"

namespace {

// A new room gets tables at once. Whoever wants it for other bills chooses it there.
bool GiveToTables(uint8_t room) {
    for (const auto& kind : Table<TrackSetupRecord>())
        if (std::ranges::count(kind.Record.Rooms, room)) return true;
    CTrackSetupCursor tables;
    if (!tables.Read(1)) return true;
    const auto free = std::ranges::find(tables.Record.Rooms, 0);
    if (free == std::end(tables.Record.Rooms)) return true;
    *free = room;
    return TrackSetup_Store(1, tables.Record);
}

class RoomNamesMenu : public BlockMenu {
public:
    RoomNamesMenu() : BlockMenu(RoomOf(Edited)) {}

private:
    void Enter(EventRecord& event) override {
        BlockMenu::Enter(event);
        if (!Till_IsClient()) return;
        Tell(SettingsSay::OnlyOnServer);
        Screen_Leave(event);
    }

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
        bool isStored = Table_Write(1, Edited);
        Master::Changed(TableTraits<RoomNameTable>, 1, sizeof Edited);
        for (uint8_t i = 0; i < std::size(Edited.Names); i++)
            if (Text(Before.Names[i]).IsEmpty() && !Text(Edited.Names[i]).IsEmpty()) isStored &= GiveToTables(i + 1);
        if (!isStored) Tell(SettingsSay::Failure);
    }

    RoomNameTable Edited{}, Before{};
};

} // namespace

void RoomNames_Screen(EventRecord& event) { RoomNamesMenu().Run(event); }
