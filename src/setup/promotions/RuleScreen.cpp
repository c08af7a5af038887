/*
 * Builds the rule of one promotion from named items, a type and up to two values. The offered list
 * is filled from a source or a search, and Add copies its selected rows into Named. The type
 * decides which values are asked for, and Save appears when these are there. The choices are then
 * written as text, parsed into a rule and stored together with the context's record. Going back
 * compares that text with the one at the start to find changes.
 */
#include "data/items/PluRecord.h"
#include "gui/draw/Display.h"
#include "gui/lists/ChoiceGrid.h"
#include "gui/screen/Ask.h"
#include "gui/screen/Modal.h"
#include "gui/settings/ValueRows.h"
#include "gui/widgets/ButtonGroup.h"
#include "setup/promotions/Programming.h"
#include "setup/promotions/PromotionTypes.h"
#include "zones/Codes.h"
#include "zones/PromotionRuleZones.h"
#include "zones/Screens.h"
#include "zones/Theme.h"

namespace {

class PromotionRuleScreen : public SettingsScreen {
public:
    explicit PromotionRuleScreen(PromotionEditContext& context) : Context(context) {}

private:
    using Zones = PromotionRuleZones;
    static constexpr uint8_t ValueTouched = 204;

    void Prepare(EventRecord&) override;
    void On(EventRecord&) override;
    void OnButton(EventRecord&, uint16_t) override;
    void OnOther(EventRecord&) override;
    void Update() override;

    void TakeStoredRule();
    void TypeChosen();
    void ChooseSource(PromotionSource);
    void FillOffered(const PromotionFilter&);
    void FillNamed();
    void Add();
    void Remove();
    void Mark();
    void AskValue(bool isSecond);
    void ShowHelp(bool on);
    void Save(EventRecord&);
    // Needs a chosen type. Its callers look at the save key first, which is shown only with one. A
    // value that the type doesn't ask for goes in as 0.
    Stringx RuleText() const {
        return PromotionRule_Text(Context.Number, *Type(), Named, First.value_or(0), Second.value_or(0));
    }
    const PromotionType* Type() const { return TypeList.SelectedRow() ? &Types[*TypeList.SelectedRow()] : nullptr; }

    PromotionEditContext& Context;
    const std::vector<PromotionType> Types = PromotionTypes_Load();
    PromotionSource Source = PromotionSource::Items;
    std::vector<RecordRow> Offered;
    std::vector<RuleItem> Named;
    std::optional<int32_t> First, Second;
    Stringx Opened; // the rule's text, if it had one

    ChoiceGrid OfferedList, NamedList, TypeList;
    CButtonBar Sources{3};
    ZoneButton Search, AddKey, RemoveKey, MarkKey, FirstKey, SecondKey, SaveKey, Help, CloseHelp;
    // Holds what the help picture covers, and also tells whether the help is open.
    std::optional<SavedArea> BelowHelp;
};

void PromotionRuleScreen::Prepare(EventRecord&) {
    Zone_DrawValue(Zones::Name, Text(Context.Record.Name));
    OfferedList.Lay(Zones::Offered, {{CellType::Number, 50}, {CellType::Text, 180}, {CellType::Text, 66, 'R'}});
    NamedList.Lay(Zones::Named, {{CellType::Check, 24}, {CellType::Text, 200}, {CellType::Text, 20}});
    OfferedList.MultipleSelection = NamedList.MultipleSelection = true;
    TypeList.Lay(Zones::Types, {{CellType::Number, 28}, {CellType::Text, 310}});
    // The types are numbered from 1, as in the record and in the names of the help pictures.
    for (const PromotionType& type : Types) TypeList.Add({TypeList.Rows.size() + 1, Word(type.Name.CStr())});
    for (uint8_t source = Zones::Source; source <= Zones::SourceLast; source++) Sources.Add(TriState_AtZone(source));
    uint8_t zone = Zones::Search;
    // The zones of these keys must follow each other in just this order. The keys for the two
    // values are missing here, as their zones depend on the type.
    for (ZoneButton* key : {&Search, &AddKey, &RemoveKey, &MarkKey, &SaveKey, &Help, &CloseHelp}) key->Place(zone++);
    // This comes before FillNamed, which shows the items it finds, and before Update, which needs
    // the type and the values.
    TakeStoredRule();
    FillOffered({});
    FillNamed();
    Update();
    // Must come after Update, which shows the save key when the stored rule is complete.
    if (SaveKey.IsVisible()) Opened = RuleText();
}

void PromotionRuleScreen::TakeStoredRule() {
    const auto rule = Promotion_RuleOf(Context.Number);
    const size_t type = Context.Record.Type;
    // The record counts types from 1, with 0 for none, so type 3 is row 2. If the file no longer
    // has so many types, the items are kept and the type must be chosen again.
    const bool hasType = rule && type != 0 && type <= Types.size();
    if (rule) Named = PromotionRuleItems_Fill(*rule);
    TypeList.ShowSelected(hasType ? std::optional(type - 1) : std::nullopt);
    // Clears both values, so the stored ones can be set only after it.
    TypeChosen();
    if (!hasType) return;
    First = PromotionRule_FirstValue(*rule, *Type());
    Second = rule->Action.Value;
}

// The values of another type mean something else: they are asked for again.
void PromotionRuleScreen::TypeChosen() {
    First = Second = std::nullopt;
    // Both keys are hidden at their old places before they get new ones.
    FirstKey.Show(false);
    SecondKey.Show(false);
    const PromotionType* type = Type();
    // Open help changes to the picture of the new type, or closes if there is none.
    if (BelowHelp) ShowHelp(type != nullptr);
    if (!type) return;
    FirstKey.Place(type->Set == 'A' ? Zones::Amount : Zones::Quantity);
    FirstKey.ShowIf(type->HasFirstValue());
    if (type->Action == PromotionType::None) return;
    // The zones follow the enum without None: Percent, 1, is at the first one and Price, 4, three
    // further on.
    SecondKey.Place(static_cast<uint8_t>(Zones::Action + int{type->Action} - 1));
    SecondKey.Show();
}

void PromotionRuleScreen::Update() {
    const PromotionType* type = Type();
    const auto show = [](uint8_t zone, bool isAsked, std::optional<int32_t> value, bool isAmount) {
        // Nothing is shown for a value that isn't asked for, and a question mark for one still
        // missing.
        Zone_DrawValue(zone, !isAsked ? "" : !value ? "?" : Stringx(isAmount ? "|E" : "|l", {*value}), isAsked);
    };
    show(Zones::FirstValue, FirstKey.IsVisible(), First, type && type->Set == 'A');
    show(Zones::SecondValue, SecondKey.IsVisible(), Second, type && type->SecondIsAmount());
    SaveKey.ShowIf(type && (First || !FirstKey.IsVisible()) && (Second || !SecondKey.IsVisible()));
    Help.ShowIf(type);
    // What follows lies below the open help and would be drawn over the picture.
    if (BelowHelp) return;
    Sources.Select(Zones::Source + static_cast<uint8_t>(Source));
    Search.ShowIf(true);
    AddKey.ShowIf(OfferedList.SelectedCount() != 0);
    RemoveKey.ShowIf(!Named.empty());
    MarkKey.ShowIf(NamedList.SelectedCount() != 0);
}

void PromotionRuleScreen::On(EventRecord& event) {
    // The types are asked first, and also while the help is open, so that one can look through the
    // pictures by touching them.
    if (TypeList.On(event)) {
        // A button of the list itself, unlike a touched row, chooses no type, so the values must
        // not be cleared.
        if (event.Code != EventCode::Button) TypeChosen();
    } else if (BelowHelp && event.Code == EventCode::Button && event.KeyId < Zones::Save) {
        return; // it lies below the picture
    } else if (BelowHelp || (!OfferedList.On(event) && !NamedList.On(event))) {
        return SettingsScreen::On(event);
    }
    Update();
}

void PromotionRuleScreen::OnOther(EventRecord& event) {
    if (event.Code == ValueTouched) AskValue(event.ZoneIndex == Zones::SecondValue);
    if (event.Code != ZoneCode::Back) return;
    // Opened is empty if there was no complete rule at the start, and then there is no question
    // about saving.
    const bool isChanged = !Opened.IsEmpty() && SaveKey.IsVisible() && RuleText() != Opened;
    // If saving fails the screen stays, as Save goes to the list only after it has worked. A "no"
    // goes on to the next line.
    if (isChanged && Confirm(Says::AskSave)) return Save(event);
    if (Promotion_MayForget(Context)) Screen_GoTo(event, Screens::Promotions);
}

void PromotionRuleScreen::OnButton(EventRecord& event, uint16_t key) {
    if (key >= Zones::Source && key <= Zones::SourceLast)
        return ChooseSource(static_cast<PromotionSource>(key - Zones::Source));
    // Stands before the switch because the values of these two keys change with the type.
    if (key == FirstKey.Value || key == SecondKey.Value) return AskValue(key == SecondKey.Value);
    switch (key) {
    case Zones::Add: return Add();
    case Zones::Remove: return Remove();
    case Zones::Mark: return Mark();
    case Zones::Save: return Save(event);
    case Zones::Help: return ShowHelp(true);
    case Zones::CloseHelp: return ShowHelp(false);
    case Zones::Search:
        // A cancelled search leaves the list as it is.
        if (const auto name = AskText("", "", sizeof PluRecord::Description)) FillOffered({.Name = *name});
    }
}

// What is selected narrows the next list: groups their departments, both their items.
void PromotionRuleScreen::ChooseSource(PromotionSource next) {
    // The exchange gives the filter the old source, whose rows are still selected, and sets the
    // new one in the same step. The records must be collected before FillOffered replaces them.
    PromotionFilter filter{.Of = std::exchange(Source, next)};
    for (const uint16_t row : OfferedList.Selected()) filter.Records.push_back(Offered[row].Record);
    FillOffered(filter);
}

void PromotionRuleScreen::FillOffered(const PromotionFilter& filter) {
    // Offered and the rows of the list run in parallel: Add and ChooseSource use a row's index in
    // both.
    Offered = PromotionItemList_Fill(Source, filter);
    OfferedList.Clear();
    for (const RecordRow& row : Offered)
        OfferedList.Add(
            {row.Shown, row.Name, Source == PromotionSource::Items ? Stringx("|E", {row.Amount}) : Stringx("")});
    OfferedList.Show();
}

void PromotionRuleScreen::FillNamed() {
    NamedList.Clear();
    for (const RuleItem& item : Named) NamedList.Add({item.Marked, item.Name, Stringx(item.Kind)});
    NamedList.Show();
}

void PromotionRuleScreen::Add() {
    for (size_t row = 0; row < Offered.size(); row++)
        if (OfferedList.Rows[row].SelectedAs)
            Named.push_back({PromotionSource_Letter(Source), Offered[row].Record, Offered[row].Name});
    OfferedList.ClearSelection();
    // The list stays where it was scrolled to, so that more can be added from there.
    OfferedList.Show(Gridx::SameTop);
    FillNamed();
}

// Without a selection: all of them.
void PromotionRuleScreen::Remove() {
    if (NamedList.SelectedCount() == 0) Named.clear();
    // Runs from the end, so that an erased item doesn't shift those still to be looked at away
    // from their rows in the list. After clear() it has nothing to do.
    for (size_t row = Named.size(); row-- > 0;)
        if (NamedList.Rows[row].SelectedAs) Named.erase(Named.begin() + static_cast<ptrdiff_t>(row));
    FillNamed();
}

void PromotionRuleScreen::Mark() {
    // The marks are changed before anything moves, as the selected rows refer to the list as
    // shown.
    for (const uint16_t row : NamedList.Selected()) Named[row].Marked = !Named[row].Marked;
    // Marked items come first, and otherwise the order stays: A, B, C with C marked become C, A,
    // B. The rule's text names them in this order.
    std::ranges::stable_partition(Named, &RuleItem::Marked);
    FillNamed();
}

void PromotionRuleScreen::AskValue(bool isSecond) {
    const PromotionType& type = *Type();
    const bool isAmount = isSecond ? type.SecondIsAmount() : type.Set == 'A';
    const bool isLevel = isSecond && type.Action == PromotionType::PriceLevel;
    const bool isPercent = isSecond && type.Action == PromotionType::Percent;
    // A price level runs from 1 to PriceLevels and a percentage from 0 to 100; other values have
    // no upper limit but the type's own.
    const int32_t most = isLevel ? int32_t{PriceLevels} : isPercent ? 100 : INT32_MAX;
    const auto value = AskNumber(Word(type.Name.CStr()).CStr(), isLevel ? 1 : 0, most, isAmount ? 2 : 0);
    // A cancelled question keeps the value that was there.
    if (value) (isSecond ? Second : First) = value;
}

void PromotionRuleScreen::ShowHelp(bool on) {
    constexpr int margin = 10;
    CloseHelp.Show(false);
    // The old picture is taken away first. Otherwise the area saved below would hold it, and
    // closing the help would bring it back.
    if (BelowHelp) BelowHelp->Restore();
    BelowHelp.reset();
    if (!on) return;
    const Rect area = ScreenLayout_Zone(Zones::HelpArea).Area();
    BelowHelp.emplace().Save(area);
    App.FillRect(ClassCApp::ScreenLayer, area, Theme::Tray); // as the picture's ground
    App.DrawRect(ClassCApp::ScreenLayer, {area.X0 + 1, area.Y0 + 1, area.X1 - 1, area.Y1 - 1}, Theme::Line, 2);
    // Needs a selected type, which both ways here ensure: the help key is shown only with one, and
    // TypeChosen opens nothing without. If the picture can't be loaded, the empty frame and its
    // closing key remain.
    const CImage picture(PromotionHelp_Path(*TypeList.SelectedRow() + 1));
    if (picture)
        App.DrawImage(ClassCApp::ScreenLayer, picture, area.X0 + (area.Width() - picture.Width()) / 2,
                      area.Y0 + margin);
    CloseHelp.Show();
}

void PromotionRuleScreen::Save(EventRecord& event) {
    if (Named.empty()) Add(); // who has touched the beer only doesn't mean everything
    // If nothing was selected either, the text has "P0" for the items. A text that can't be parsed
    // ends here, before the record is changed.
    const auto rule = PromotionRule_Parse(RuleText().View());
    if (!rule) return Tell(SettingsSay::WrongValue);
    // Set before the store, which writes the context's record along with the rule.
    Context.Record.Type = static_cast<uint8_t>(*TypeList.SelectedRow() + 1);
    if (!Promotion_Store(Context, *rule)) return Tell(SettingsSay::Failure);
    Screen_GoTo(event, Screens::Promotions);
}

} // namespace

void PromotionRuleScreen_Run(EventRecord& event, PromotionEditContext& context) {
    PromotionRuleScreen(context).Run(event);
}
