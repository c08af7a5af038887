/*
 * Edits one list: rows offered on one side are copied into the entries on the other, where they
 * can be sorted, moved or removed. Offered and Entries mirror the rows of their grids, and row
 * numbers serve as indexes into both, so each change of a vector is followed by a new filling of
 * its grid. Nothing is stored until Store hands number, kind, name and entries to
 * ListEditor_SaveList.
 */
#include "setup/lists/ListScreens.h"

#include "core/board/Buzzer.h"
#include "gui/screen/Ask.h"
#include "gui/screen/Messages.h"
#include "gui/settings/SettingsMessages.h"
#include "gui/settings/ValueRows.h"
#include "gui/widgets/ButtonGroup.h"
#include "zones/Codes.h"
#include "zones/ListContentZones.h"
#include "zones/Screens.h"

namespace {

class ListContentScreen : public SettingsScreen {
public:
    explicit ListContentScreen(uint16_t number) : Number(number), Entries(List_EntryRows(number)) {
        // If the list cannot be read, as for a new one, the name stays empty and the kind stays
        // Condiments.
        if (CListCursor list; list.Read(number)) Name = list.Name, Kind = list.Record.Kind;
    }

private:
    using Zones = ListContentZones;

    void Prepare(EventRecord& event) override {
        SourceGrid.Lay(Zones::Offered, {{CellType::Number, 60}, {CellType::Text, 280}, {CellType::Text, 76, 'R'}});
        EntryGrid.Lay(Zones::Entries, {{CellType::Number, 60}, {CellType::Text, 320}});
        SourceGrid.MultipleSelection = EntryGrid.MultipleSelection = true;
        for (uint8_t zone = Zones::Kind; zone <= Zones::KindLast; ++zone) Kinds.Add(TriState_AtZone(zone));
        for (const uint8_t zone : {Zones::All, Zones::Search, Zones::Folders}) Filters.Add(TriState_AtZone(zone));
        uint8_t zone = Zones::Rename;
        // Zones are handed out in this order, beginning with Rename, so a new key must stand where
        // its zone number does.
        for (ZoneButton* key : {&Rename, &Add, &Nothing, &ByNumber, &ByName, &Up, &Down, &Remove, &Save})
            key->Place(zone++);
        Offer(Zones::All, List_Offered(Kind, ""));
        ListEditor_FillGrid(EntryGrid, Entries);
        Update();
        // A new list begins with the question for its name: a press of Rename is posted, to be
        // handled once the screen is running.
        if (Number == 0) Screen_Post(event, SameScreen, ZoneCode::Button, 0, Zones::Rename, 0);
    }

    void Offer(uint8_t filter, std::vector<RecordRow> rows) {
        Filters.Select(filter);
        Offered = std::move(rows);
        // Offer always ends the folder view; ShowFolders therefore sets the flag after calling it.
        ShowsFolders = false;
        ListEditor_FillGrid(SourceGrid, Offered);
    }

    void Update() override {
        Zone_DrawValue(Zones::Name, Number ? Stringx("|i ~ |t", {Number, Name}) : Name);
        // Kinds are counted from 1 and buttons from the first zone, hence the 1 that is taken off
        // here and added in OnButton.
        Kinds.Select(Zones::Kind + static_cast<int>(Kind) - 1);
        const std::vector<uint16_t> selected = EntryGrid.Selected();
        Rename.ShowIf(true);
        Add.ShowIf(SourceGrid.SelectedCount() != 0);
        // The row for nothing has record 0 and is offered once at most, and not as the first
        // entry.
        Nothing.ShowIf(!Entries.empty() && !std::ranges::count(Entries, 0, &RecordRow::Record));
        ByNumber.ShowIf(Entries.size() > 1);
        ByName.ShowIf(Entries.size() > 1);
        Up.ShowIf(selected.size() == 1 && selected[0] > 0);
        // With 3 entries, row 1 can go down (1 + 1 < 3) but row 2 cannot. Move relies on these two
        // conditions and checks nothing itself.
        Down.ShowIf(selected.size() == 1 && selected[0] + 1u < Entries.size());
        Remove.ShowIf(!selected.empty());
        // A new list needs at least one entry to be saved, while an existing one may be emptied.
        Save.ShowIf(HasChanged && (Number || !Entries.empty()));
    }

    void On(EventRecord& event) override {
        if (!SourceGrid.On(event) && !EntryGrid.On(event)) return SettingsScreen::On(event);
        // In the folder view a touched row is opened, not selected for adding: its content
        // replaces the folders, and the next touch selects rows as usual.
        if (const auto row = SourceGrid.SelectedRow(); row && ShowsFolders)
            Offer(Zones::Folders, List_Offered(Kind, "", Offered[*row].Record));
        Update();
    }

    void OnOther(EventRecord& event) override {
        if (event.Code != ZoneCode::Back) return;
        Save.IsVisible() && Confirm(Says::AskSave) ? Store(event) : Screen_GoTo(event, Screens::ListManager);
    }

    void OnButton(EventRecord& event, uint16_t key) override {
        if (key >= Zones::Kind && key <= Zones::KindLast)
            return ChooseKind(static_cast<ListKind>(key - Zones::Kind + 1));
        switch (key) {
        case Zones::All: return Offer(Zones::All, List_Offered(Kind, ""));
        case Zones::Search: return Search();
        case Zones::Folders: return ShowFolders();
        case Zones::Rename: return AskName();
        case Zones::Up: return Move(-1);
        case Zones::Down: return Move(1);
        case Zones::Save: return Store(event);
        case Zones::Add: AddSelected(); break;
        case Zones::Remove: RemoveSelected(); break;
        case Zones::Nothing: Entries.push_back(List_NothingRow()); break;
        // Both sorts are stable: entries that compare equal keep the order they had.
        case Zones::ByNumber: std::ranges::stable_sort(Entries, {}, &RecordRow::Record); break;
        case Zones::ByName: std::ranges::stable_sort(Entries, {}, [](const RecordRow& row) { return row.Name.View(); });
        }
        // Reached by the keys that change Entries and break; those that return mark and redraw for
        // themselves where needed.
        Changed();
    }

    void Changed() {
        HasChanged = true;
        ListEditor_FillGrid(EntryGrid, Entries);
    }

    void ChooseKind(ListKind kind) {
        // The entries belong to one kind, so another can be chosen only while the list is empty.
        if (kind != Kind && !Entries.empty()) return Buzzer_BeepLong();
        Kind = kind;
        Offer(Zones::All, List_Offered(Kind, ""));
    }

    void Search() {
        // A cancelled entry leaves the offered rows as they are.
        if (const auto typed = AskText("", "", NameLength)) Offer(Zones::Search, List_Offered(Kind, *typed));
    }

    void ShowFolders() {
        if (Kind == ListKind::Cooks) return Buzzer_BeepLong();
        Offer(Zones::Folders, List_Folders(Kind));
        ShowsFolders = true;
    }

    void AskName() {
        if (const auto typed = AskText("assign a name", Name, NameLength)) Name = *typed, HasChanged = true;
    }

    void AddSelected() {
        for (size_t row = 0; row < Offered.size(); ++row) {
            // Rows are added in the order of the grid, from top to bottom.
            if (SourceGrid.Rows[row].SelectedAs) Entries.push_back(Offered[row]);
        }
        SourceGrid.ShowSelected({});
    }

    void RemoveSelected() {
        // Runs backwards because erasing shifts the later entries: with rows 1 and 3 selected, 3
        // goes first and 1 keeps its index. The grid still has its old rows until Changed fills
        // it.
        for (size_t row = Entries.size(); row-- > 0;) {
            if (EntryGrid.Rows[row].SelectedAs) Entries.erase(Entries.begin() + static_cast<ptrdiff_t>(row));
        }
    }

    void Move(int step) {
        // Needs exactly one selected row, which holds while Up or Down is visible.
        const size_t row = *EntryGrid.SelectedRow();
        std::swap(Entries[row], Entries[row + step]);
        Changed();
        // Changed has filled the grid anew, so the moved entry is selected again and can be moved
        // further by the next press.
        EntryGrid.ShowSelected(row + step);
    }

    void Store(EventRecord& event) {
        // After a failure the screen stays open with the entries, so that saving can be tried
        // again.
        if (!ListEditor_SaveList(Number, Kind, Name, Entries)) return Tell(SettingsSay::Failure, {Name});
        Screen_GoTo(event, Screens::ListManager);
    }

    // One byte of the field is left for the end of the text.
    static constexpr int NameLength = sizeof ListRecord::Name - 1;

    const uint16_t Number;
    Stringx Name;
    ListKind Kind = ListKind::Condiments;
    std::vector<RecordRow> Offered, Entries;
    bool ShowsFolders = false, HasChanged = false;
    ChoiceGrid SourceGrid, EntryGrid;
    CButtonBar Kinds{3}, Filters{3};
    ZoneButton Rename, Add, Nothing, ByNumber, ByName, Up, Down, Remove, Save;
};

} // namespace

void ListContent_Screen(EventRecord& event) { ListContentScreen(event.ScreenParam).Run(event); }
