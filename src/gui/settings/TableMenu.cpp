/*
 * Runs the list of a table and the fields of one opened record, which take turns in the same Area.
 * Open loads a record and keeps its bytes in AsOpened; Save goes through MayStore, Saving, Store
 * and Saved in that order and ends in Close, which brings the list back. Number is 0 while no
 * record is open, and MayLeave tells from it whether a save was refused.
 */
#include "gui/settings/TableMenu.h"

#include "core/board/Buzzer.h"
#include "data/system/Dictionary.h"
#include "data/system/Role.h"
#include "zones/Codes.h"

RecordMenu::RecordMenu(const MenuRules& rules, Room edited)
    : SettingsScreen(rules.Place), Rules(rules), List(Area), Fields(Area, edited) {
    List.WithRow = rules.Erasing == EraseRule::Never ? Keys::Open : Keys::OpenOrErase;
    Fields.Changed = [this](uint16_t id) {
        IsChanged = true;
        Changed(id);
    };
}

void RecordMenu::Enter(EventRecord& event) {
    const bool isRefused = Rules.OnlyOnServer && Till_IsClient();
    if (isRefused) Tell(SettingsSay::OnlyOnServer);
    // The claim is made only if the screen isn't refused. Without it the list can still be paged,
    // but Open returns at once.
    List.IsActive = !isRefused && Held.emplace(Rules.Lock);
    SettingsScreen::Enter(event);
    List.Rows = AllRows();
    // The first pages may hold free numbers only.
    const auto used = std::ranges::find_if(List.Rows, [](const ListRow& row) { return !row.Text.IsEmpty(); });
    if (used != List.Rows.end()) List.BringIntoView(used->Number);
    // Prepare may have put another panel in front already.
    if (!Area.Current) List.Show();
    Update();
}

void RecordMenu::On(EventRecord& event) {
    const uint16_t selected = List.IsCurrent() ? List.SelectedNumber() : 0;
    if (event.Code == PanelCode::Open && selected) {
        Open(selected);
    } else if (event.Code == PanelCode::Erase && selected) {
        EraseSelected();
    } else if (event.Code == PanelCode::Save && Fields.IsCurrent()) {
        Save();
    } else if (event.Code == PanelCode::Back && Fields.IsCurrent()) {
        Close();
    } else if (event.Code != ZoneCode::Leave || MayLeave()) {
        return SettingsScreen::On(event);
    }
    if (event.Running) Update();
}

bool RecordMenu::HasChanged() const { return IsChanged || !std::ranges::equal(Fields.Record, AsOpened); }

// Exit stands beside the fields: who touches it believes that they are saved.
bool RecordMenu::MayLeave() {
    // Comes first, as the option may be the only change that HasChanged has to find.
    if (Fields.HasMarkedOption()) Fields.TakeMarkedOption();
    if (IsOpen() && HasChanged() && Confirm(Says::AskSave)) {
        Save();
        return !IsOpen(); // else it was refused
    }
    return true;
}

void RecordMenu::Open(uint16_t n) {
    if (!List.IsActive) return;
    IsChanged = false;
    Number = n;
    IsNew = !Load(n);
    List.Select(n);
    const Stringx title = Rules.Title.In(Dizionario);
    Fields.Title = title.IsEmpty() ? title : Stringx("|t |i", {title, n});
    Fields.EndEdit();
    Fields.ResetPaging();
    Opened();
    // Copied after Opened, so the bytes it fills in don't count as a change.
    AsOpened.assign(Fields.Record.begin(), Fields.Record.end());
    Fields.Show();
}

bool RecordMenu::MayStore() {
    // Renew has told the reason itself; a silent server lets the save go on.
    if (Held && !Held->Renew()) return false;
    const bool mayStore = TakeNews();
    if (!mayStore) Tell(SettingsSay::NotNow, {Word("another till has changed it")});
    return mayStore;
}

void RecordMenu::Save() {
    // Drawn again because TakeNews may have brought in values from another till.
    if (!MayStore() || !Saving()) return Fields.Draw();
    if (!Store()) return Tell(SettingsSay::Failure);
    Saved();
    Close();
}

void RecordMenu::Close() {
    const uint16_t closed = std::exchange(Number, uint16_t{0});
    List.Rows = AllRows();
    if (closed) List.Select(closed); // a new one had no row yet
    List.Show();
    Closed();
}

void RecordMenu::Refill() {
    List.Rows = AllRows();
    List.Draw();
}

EraseRule RecordMenu::Keep(const char* why) {
    Tell(SettingsSay::NotNow, {Word(why)});
    return EraseRule::Refused;
}

void RecordMenu::EraseSelected() {
    const uint16_t n = List.SelectedNumber();
    const EraseRule rule = MayErase(n);
    if (rule == EraseRule::Refused || rule == EraseRule::Never) return Buzzer_BeepLong();
    const Stringx name = std::ranges::find(List.Rows, n, &ListRow::Number)->Text;
    if (rule != EraseRule::AtOnce && !Confirm(SettingsSay::EraseAll, {name})) return;
    if (!Erase(n)) Tell(SettingsSay::Failure, {name});
    // A free number may keep its row, and the selection would then outlive the record.
    List.EndEdit();
    Refill();
}
