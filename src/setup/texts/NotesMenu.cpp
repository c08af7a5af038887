#include "data/items/PluRecord.h"
#include "data/records/Notes.h"
#include "gui/settings/TableMenu.h"
#include "setup/texts/TextMenus.h"

namespace {

class NotesMenu : public TableMenu<NoteRecord> {
public:
    NotesMenu() : TableMenu({.Title = {Diz_Note, "NOTE"}, .Lock = TableType::Notes}) {}
    uint16_t Picked = 0;

private:
    void Prepare(EventRecord& event) override {
        constexpr const char *typeLabels[] = {"Type #1", "Type #2", "Type #3"}, *lineLabels[] = {"N#1", "N#2", "N#3"};
        const auto types = OptionList::Rows(Diz_TipoNote, {"NONE", "Document", "Long Descrip.", "Title"});
        for (int i = 0; i < 3; i++) {
            Fields.AddField(Diz_Note, Field::Choice(typeLabels[i], FIELD_AT(R, LineTypes[i]), types));
            Fields.AddField(Diz_Note, Field::Text(lineLabels[i], FIELD_AT(R, Lines[i])).ValueAt(185));
        }
        if (!event.PickerMode) return;
        List.Idle = Keys::Back;
        List.WithRow = Keys::PickOrOpen;
    }

    std::optional<ListRow> Line(uint16_t n, const R& note, bool) override { return ListRow{n, Text(note.Lines[0])}; }

    void On(EventRecord& event) override {
        const bool ends = event.PickerMode && (event.Code == PanelCode::Pick || event.Code == PanelCode::Back);
        if (!ends) return TableMenu::On(event);
        if (event.Code == PanelCode::Pick) Picked = List.SelectedNumber();
        Screen_Leave(event);
    }

    // Or the next note with its number would stand with them.
    bool Erase(uint16_t n) override {
        const MasterBatch batch;
        for (auto& item : Table<PluRecord>()) {
            if (item.Record.NoteIndex != n) continue;
            item.Record.NoteIndex = 0;
            if (!MasterEdit<PluRecord>::Store(item.Number, item.Record)) return false;
        }
        return TableMenu::Erase(n);
    }

    void Leave(EventRecord& event) override { event.PickerMode = 0; }
};

} // namespace

uint16_t Notes_Screen(EventRecord& event) {
    NotesMenu menu;
    menu.Run(event);
    return menu.Picked;
}
