/*
 * Lists the promotions in the order of their rules and edits one of them: name, days, hours,
 * weekdays, options and card level. Prepare reads the records that have a rule into Rows, and
 * Select copies one into the context, where the rule screen finds it too. An edited record is
 * written when its row is left or its rule is opened. A new one lives in Rows and the context
 * until it gets a rule. A changed order is saved on the way to the main menu.
 */
#include "gui/lists/ChoiceGrid.h"
#include "gui/screen/Ask.h"
#include "gui/settings/ValueRows.h"
#include "gui/widgets/ButtonGroup.h"
#include "gui/widgets/Calendar.h"
#include "reports/stats/SetupList.h"
#include "reports/stats/StatFile.h"
#include "setup/promotions/Programming.h"
#include "zones/Codes.h"
#include "zones/PromotionsZones.h"
#include "zones/Screens.h"

namespace {

class PromotionList : public SettingsScreen {
public:
    explicit PromotionList(PromotionEditContext& context) : Context(context), Edited(context.Record) {}

private:
    using Zones = PromotionsZones;
    using R = PromotionRecord;
    static constexpr uint8_t FieldTouched = 203, New = 223;
    static constexpr int Options = 3, Days = 7, Levels = 4;

    void Prepare(EventRecord&) override;
    void On(EventRecord&) override;
    void OnButton(EventRecord&, uint16_t) override;
    void OnOther(EventRecord&) override;
    void Update() override;

    void Select(std::optional<size_t> row);
    bool Leave();
    void StoreEdited();
    void Move(int by);
    void Create();
    uint16_t FreeNumber() const; // 0: there is none
    void Erase();
    void EditField(uint16_t zone);
    void SaveAndLeave(EventRecord&);
    std::vector<uint16_t> Order() const;
    static BitField OptionBit(int option) { return Field_Bits(FIELD(R, Active), option); }
    static std::optional<Stringx> AskName(const Stringx& start);

    struct Row {
        uint16_t Number;
        R Record;
    };
    std::vector<Row> Rows;
    std::optional<size_t> Selected;
    // Set by Move alone, so that leaving the list without a move doesn't write the rules again.
    bool OrderChanged = false;
    PromotionEditContext& Context;
    // Refers to Context.Record, so what is changed here is what the rule screen stores.
    R& Edited;

    ChoiceGrid List;
    ZoneButton MoveUp, MoveDown, Rule, Delete;
    CTriStateButton OptionKeys[Options], DayKeys[Days];
    CButtonBar LevelKeys{Levels};
};

void PromotionList::Prepare(EventRecord&) {
    const auto rules = PromotionRules(); // others may load new ones meanwhile
    // A rule whose record can't be read gets no row. A record without a rule gets none either.
    for (const PromotionRule& rule : *rules)
        if (CPromotionCursor promotion; promotion.Read(rule.Number)) Rows.push_back({rule.Number, promotion.Record});
    List.Lay(Zones::List, {{CellType::Text, 270}, {CellType::Check, 30}});
    MoveUp.Place(Zones::MoveUp);
    MoveDown.Place(Zones::MoveDown);
    Rule.Place(Zones::Rule);
    Delete.Place(Zones::Delete);
    for (uint8_t i = 0; i < Options; i++) OptionKeys[i].Create(TriState_AtZone(Zones::Option + i));
    for (uint8_t i = 0; i < Days; i++) DayKeys[i].Create(TriState_AtZone(Zones::Day + i));
    for (uint8_t i = 0; i < Levels; i++) LevelKeys.Add(TriState_AtZone(Zones::Level + i));
    // This empties the context as well: after the rule screen the list begins with nothing
    // selected.
    Select({});
    Update();
}

void PromotionList::Select(std::optional<size_t> row) {
    Selected = row;
    Context.Number = row ? Rows[*row].Number : uint16_t{0};
    // Overwrites whatever was edited, so the selected row has to be left by Leave or erased before
    // another is selected.
    Edited = row ? Rows[*row].Record : R{};
}

// False: the selected one is new and shall get its rule first.
bool PromotionList::Leave() {
    if (!Selected) return true;
    if (!Promotion_MayForget(Context)) return false;
    // Having a rule decides: with one the changes are written, without one the row goes. The row
    // must be erased before Select({}) forgets its index.
    if (Promotion_RuleOf(Context.Number))
        StoreEdited();
    else
        Rows.erase(Rows.begin() + static_cast<ptrdiff_t>(*Selected));
    Select({});
    return true;
}

void PromotionList::StoreEdited() {
    R& stored = Rows[*Selected].Record;
    // A new one isn't written without its rule, and an unchanged one not at all. The records are
    // compared byte by byte.
    if (!Promotion_RuleOf(Context.Number) || std::ranges::equal(BytesOf(Edited), BytesOf(stored))) return;
    CPromotionCursor promotion;
    promotion.Record = Edited;
    if (!promotion.Write(Context.Number)) return Tell(SettingsSay::Failure);
    // Taken over after the write only, so that a failed one still differs and the next call tries
    // again.
    stored = Edited;
}

void PromotionList::Update() {
    List.Clear();
    for (size_t i = 0; i < Rows.size(); i++) {
        // The selected row shows the edited name and state before they are stored. An empty
        // Selected equals no index, so then each row shows its own record.
        const R& record = i == Selected ? Edited : Rows[i].Record;
        List.Add({Text(record.Name), record.Active});
    }
    List.ShowSelected(Selected);
    MoveUp.ShowIf(Selected && *Selected > 0);
    MoveDown.ShowIf(Selected && *Selected + 1 < Rows.size());
    Rule.ShowIf(Selected.has_value());
    Delete.ShowIf(Selected.has_value());
    const auto show = [&](uint8_t zone, const Stringx& text) {
        Zone_DrawValue(zone, Selected ? text : "", Selected.has_value());
    };
    show(Zones::Name, Text(Edited.Name));
    // A day is kept as month times 100 plus day, without a year: 1231 is shown as 31/12. A time is
    // hour times 100 plus minute, so 2359 becomes 23:59.
    show(Zones::FirstDay, {"|2#/|2#", {Edited.FirstDay % 100, Edited.FirstDay / 100}});
    show(Zones::LastDay, {"|2#/|2#", {Edited.LastDay % 100, Edited.LastDay / 100}});
    show(Zones::StartTime, {"|2#:|2#", {Edited.StartTime / 100, Edited.StartTime % 100}});
    show(Zones::EndTime, {"|2#:|2#", {Edited.EndTime / 100, Edited.EndTime % 100}});
    for (int i = 0; i < Options; i++) OptionKeys[i].Show(OptionBit(i).Get(BytesOf(Edited)));
    // Bit 0 belongs to the first day key, bit 6 to the last.
    for (int i = 0; i < Days; i++) DayKeys[i].Show(Edited.Weekdays >> i & 1);
    LevelKeys.Select(Selected ? static_cast<uint16_t>(Zones::Level + Edited.CardLevel) : uint16_t{0});
}

void PromotionList::On(EventRecord& event) {
    if (!List.On(event)) return SettingsScreen::On(event);
    if (event.Code == EventCode::Button) return;
    const auto touched = List.SelectedRow();
    // The number is kept, not the row, because Leave may take a new promotion out. With rows 4, 9
    // and 6, where 9 has no rule, a touch on 6 means row 2, but once 9 is gone it is row 1. If
    // Leave refuses, Update shows the old selection again.
    const uint16_t next = touched ? Rows[*touched].Number : uint16_t{0};
    if (Leave() && next) Select(std::ranges::find(Rows, next, &Row::Number) - Rows.begin());
    Update();
}

void PromotionList::OnButton(EventRecord& event, uint16_t key) {
    if (!Selected) return;
    if (key == Zones::MoveUp || key == Zones::MoveDown) return Move(key == Zones::MoveUp ? -1 : 1);
    if (key == Zones::Delete) return Erase();
    if (key == Zones::Rule) {
        // The rule screen can be left without saving, so changes to a promotion that has a rule
        // are written now. A new one goes along in the context.
        StoreEdited();
        // The new rule takes its place among the others by this order, which also has the rows
        // without a rule.
        Context.Order = Order();
        return Screen_GoTo(event, Screens::PromotionRule);
    }
    // Each touch flips one bit: the third day key turns 0x7F, all days, into 0x7B.
    if (key >= Zones::Day && key <= Zones::DayLast) Edited.Weekdays ^= 1 << (key - Zones::Day);
    if (key >= Zones::Level && key <= Zones::LevelLast) Edited.CardLevel = key - Zones::Level;
    if (key >= Zones::Option && key <= Zones::OptionLast) {
        const BitField bit = OptionBit(key - Zones::Option);
        bit.Set(RoomOf(Edited), !bit.Get(BytesOf(Edited)));
    }
}

void PromotionList::OnOther(EventRecord& event) {
    if (event.Code == FieldTouched && Selected) EditField(event.ZoneIndex);
    if (event.Code == New) Create();
    if (event.Code == ZoneCode::Back) SaveAndLeave(event);
}

std::optional<Stringx> PromotionList::AskName(const Stringx& start) {
    // One character less than the field holds leaves room for the closing zero.
    auto name = AskText(Word("Promotion Name").CStr(), start, sizeof R::Name - 1);
    // A name of blanks alone becomes empty, and Create then gives one with the number.
    if (name) name->Trim();
    return name;
}

void PromotionList::EditField(uint16_t zone) {
    constexpr Point calendar{230, 130};
    if (zone == Zones::Name) {
        if (const auto name = AskName(Text(Edited.Name))) name->CopyTo(Edited.Name, '\0');
    } else if (zone == Zones::FirstDay || zone == Zones::LastDay) {
        const BitField day = zone == Zones::FirstDay ? FIELD(R, FirstDay) : FIELD(R, LastDay);
        // The remainder drops the year and keeps month and day, so a promotion comes back every
        // year: 20301231 becomes 1231.
        if (const auto date = AskDate(calendar)) day.Set(RoomOf(Edited), *date % 10000);
    } else if (const auto time = Keyboard_Ask({"HH:MM", KeyMode::Time, KeyboardPage::Amount})) {
        (zone == Zones::StartTime ? FIELD(R, StartTime) : FIELD(R, EndTime))
            .Set(RoomOf(Edited), static_cast<uint32_t>(time->Value));
    }
}

void PromotionList::Move(int by) {
    // Update hides the key at each end of the list, so the neighbour exists. Edited stays
    // untouched, as the selection moves along with its row.
    std::swap(Rows[*Selected], Rows[*Selected + by]);
    *Selected += by;
    OrderChanged = true;
}

// It is stored with its rule.
void PromotionList::Create() {
    if (!Leave()) return;
    const uint16_t number = FreeNumber();
    // When there is no free number no name is asked for, and nothing is added.
    const auto name = number ? AskName("") : std::nullopt;
    if (!name) return;
    // The start time stays 0, midnight. With the values below, a new promotion is active on all
    // days of the year, the whole day long.
    R record{};
    (name->IsEmpty() ? Stringx("|s |4#", {"Promo", number}) : *name).CopyTo(record.Name, '\0');
    record.Active = record.Automatic = 1;
    record.Weekdays = 0x7F;
    record.FirstDay = 101;
    record.LastDay = 1231;
    record.EndTime = 2359;
    Rows.push_back({number, record});
    Select(Rows.size() - 1);
}

// What an erased one has given still stands in the reports of its month and year, under the name that the number has.
uint16_t PromotionList::FreeNumber() const {
    const StatFile given(CSetupList::Of(false).Folder, StatKind::Promotion);
    const auto isInReports = [&](uint16_t n) {
        const auto records = given.Row(n, 0).Records;
        return std::ranges::any_of(BytesOf(records[0]), [](uint8_t byte) { return byte != 0; });
    };
    uint16_t spare = 0;
    for (CPromotionCursor free; free.FindFree(free.Number + 1);) {
        // A number already in a row is passed by, even if its record isn't stored yet and the file
        // still calls it free.
        if (std::ranges::count(Rows, free.Number, &Row::Number)) continue;
        if (!isInReports(free.Number)) return free.Number;
        // The first free number with old figures is kept for the case that no better one comes. If
        // 3 and 7 are free and 3 is in the reports, 7 is taken; if both are, it is 3.
        if (spare == 0) spare = free.Number;
    }
    return spare;
}

void PromotionList::Erase() {
    if (!Confirm(SettingsSay::EraseAll, {Text(Edited.Name)})) return;
    // The order still names the erased one. That does no harm, as it only sorts the rules that are
    // left. The row goes after this has worked.
    if (!Promotion_Erase(Context.Number, Order())) return Tell(SettingsSay::Failure);
    Rows.erase(Rows.begin() + static_cast<ptrdiff_t>(*Selected));
    Select({});
}

std::vector<uint16_t> PromotionList::Order() const {
    std::vector<uint16_t> order;
    for (const Row& row : Rows) order.push_back(row.Number);
    return order;
}

void PromotionList::SaveAndLeave(EventRecord& event) {
    if (!Leave()) return;
    // The rules are fetched anew here, so any that came in since Prepare are kept and go to the
    // end. A failure is told, but the screen is left all the same.
    if (OrderChanged && !PromotionRules_SaveInOrder(*PromotionRules(), Order())) Tell(SettingsSay::Failure);
    Screen_GoTo(event, Screens::MainMenu);
}

} // namespace

void PromotionListScreen_Run(EventRecord& event, PromotionEditContext& context) { PromotionList(context).Run(event); }
