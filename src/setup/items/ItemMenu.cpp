/*
 * Lets one item be edited as a list of fields, with defaults that a new item takes over from its
 * department. Each touch is compared with the item as it was before, so that dependent values can
 * follow. Saving checks the department, stores the record and then starts stock counting if need
 * be. Parts and lists have editors of their own: the item is saved and noted in the menu object,
 * and the screen function runs the editor once that object is gone.
 */
#include "core/board/Buzzer.h"
#include "data/items/DeptCursor.h"
#include "data/items/ItemFields.h"
#include "data/records/Notes.h"
#include "gui/keys/ItemPhoto.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/widgets/IconPicker.h"
#include "setup/items/ItemExtras.h"
#include "setup/items/ItemListScreen.h"
#include "setup/items/ItemScreens.h"
#include "setup/lists/ListEditor.h"
#include "zones/ItemMenuZones.h"
#include "zones/Screens.h"

namespace {

constexpr uint8_t OpenItemCode = 216;

bool IsDepartment(uint16_t, const PluRecord& record) { return DeptList_IsNumbered(record); }

class ItemMenu : public ItemListScreen {
public:
    ItemMenu() : ItemListScreen(ItemMenuZones::All) {}

    CPluCursor Passed;      // to the editor of its parts or lists, which follows; number 0: none
    uint16_t SavedItem = 0; // for the screen that asked for it
    bool WasAsked() const { return Asker != nullptr; }

private:
    void Prepare(EventRecord&) override;
    void AddFields();
    void OnButton(EventRecord&, uint16_t value) override;
    void OnOther(EventRecord&) override;
    // The item must be stored already, since the photo is filed under its number.
    void Turn(EventRecord&) override { Photo.ShowIf(List.IsCurrent() && Stored() && !Pictures.Now().empty()); }
    void Update() override;
    // All three start equal: Given shows later which fields were touched, Shown what the last
    // touch changed.
    void Default(PluRecord& item, uint16_t n) override { Shown = Given = item = PluRecord_MakeDefault(n); }
    void Opened() override;
    void Changed(uint16_t) override;
    void FollowDepartment();
    bool Saving() override;
    bool Store() override;
    void Closed() override;

    std::optional<CPluCursor> Stored() const; // the selected item
    void TakePhoto();
    void PassOn(EventRecord&, bool toParts);

    PluRecord Given{}; // a new item, as it would be if nobody had touched a field
    PluRecord Shown{}; // the open item before the last touch
    // Set at opening if the item had no price yet, and kept until another is opened, even when the
    // first price has been typed.
    bool IsBeingMade = false;
    // Set only if the menus of the day asked for an item; closing the item then leaves the screen
    // too.
    EventRecord* Asker = nullptr;
    ZoneButton Photo, Parts, Lists;
    UsbPictures Pictures;
};

void ItemMenu::Prepare(EventRecord& event) {
    ItemListScreen::Prepare(event);
    // Both must match: the code alone also comes from this screen itself, when it returns from the
    // parts or lists.
    if (event.NextScreen == Screens::DayMenus && event.PendingCode == OpenItemCode) Asker = &event;
    Photo.Place(ItemMenuZones::Photo);
    Parts.Place(ItemMenuZones::Parts);
    Lists.Place(ItemMenuZones::Lists);
    AddFields();
}

// Gives the first line of a note as its name. A number without a record gets an empty name, and 0
// is offered as "none" ahead of the stored notes.
OptionList NoteChoices() {
    OptionList notes = OptionList::Records<NoteRecord>();
    notes.Lookup = [](uint32_t n) {
        CNoteCursor note;
        return note.Read(static_cast<uint16_t>(n)) ? Text(note.Record.Lines[0]) : Stringx("");
    };
    notes.Entries = [] {
        std::vector<Option> options{{0, Word("NONE")}};
        for (const auto& note : Table<NoteRecord>()) options.push_back({note.Number, Text(note.Record.Lines[0])});
        return options;
    };
    return notes;
}

void ItemMenu::AddFields() {
    using R = PluRecord;
    namespace F = ItemField;
    const auto add = [this](const Field& field) { Fields.AddField(Dizionario, field); };
    const auto flags = [&](std::initializer_list<int> ids) {
        for (const int id : ids) add(Field::Flag(ItemFlag_Caption(id), ItemField_Place(id)));
    };
    const auto choice = [&](const char* label, int id) {
        add(Field::Choice(label, ItemField_Place(id), ItemField_Choices(id)));
    };
    // Adds fields that lie side by side, labelled from 1 but placed from 0: the third printer has
    // the label of 3 and the place F::Printers + 2.
    const auto run = [&](int first, int count, auto field) {
        for (int i = 0; i < count; i++) add(field(i + 1, ItemField_Place(first + i)));
    };
    // The type is fixed once the item is stored, because its links mean lists for a plain item and
    // parts for a menu.
    add(Field::Choice("Data type", FIELD(R, Type), ItemType_Names()).EditableIf([this] { return IsNew; }));
    add(Field::Choice("Department", FIELD(R, DeptIndex), OptionList::Records<R>(IsDepartment)).OnChange([this] {
        FollowDepartment();
    }));
    add(Field::Text("Description", FIELD(R, Description), TextFill::Blanks));
    choice("Key style", F::KeyStyle);
    flags({F::Disabled});
    add(Field::Flag("Without VAT", FIELD(R, TaxFree)));
    flags({F::Weight, F::ShareOnBill, F::EndOfMeal, F::NoKitchenSplit});
    run(F::Prices, PriceLevels, [](int n, BitField at) {
        return Field::Amount(Stringx("|t |i", {Word("Price"), n}), at).Limits(0, 9999999);
    });
    run(F::Printers, 32, [](int n, BitField at) { return Field::Flag(Printer_Label(n), at); });
    run(F::Taxes, PriceLevels, [](int n, BitField at) {
        return Field::Choice(Stringx("|t |i%", {Word("VAT"), n}), at, OptionList::VatRates());
    });
    add(Field::Choice("Note", ItemField_Place(F::Note), NoteChoices()));
    choice("Stock Mode", F::StockMode);
    flags({F::StockLock});
    add(Field::Percent("Commission %", ItemField_Place(F::Commission)));
    choice("Priority RQM", F::Priority);
    add(Field::Choice("Key Type", FIELD(R, KeySize),
                      OptionList::Rows(Dizionario, {"Standard", "2x Width", "2x Width 2x Height"})));
    run(F::Menus, MenuSets, [](int n, BitField at) { return Field::Flag(Stringx("|t |i", {Word("Menu'"), n}), at); });
    flags({F::NotOnHandhelds, F::OnReporting, F::OpenPrice, F::NoZeroPrice, F::NoExtraCombo, F::Dispencer});
    choice("Scale Mode", F::ScaleMode);
    add(Field::Amount("Cost", ItemField_Place(F::Cost)).Limits(0, 9999999));
    flags({F::OpenText});
}

// Where there is one department only, nobody need choose it.
void ItemMenu::Opened() {
    IsBeingMade = !ItemFields_HasPrice(Edited);
    Shown = Edited;
    const auto departments = OptionList::Records<PluRecord>(IsDepartment).Entries();
    // An only department is filled in just for a new item that has none, and its VAT and printers
    // come along as if it had been chosen by hand.
    if (!IsNew || Edited.DeptIndex != 0 || departments.size() != 1) return;
    Edited.DeptIndex = static_cast<uint16_t>(departments.front().Value);
    FollowDepartment();
}

void ItemMenu::Changed(uint16_t) {
    // Shown must still hold the state before this touch here; it catches up only afterwards, ready
    // for the next one.
    ItemFields_FollowFirstPrice(Edited, Shown, IsBeingMade);
    Shown = Edited;
}

// A new beer has the VAT and the printers of the other beers.
void ItemMenu::FollowDepartment() {
    if (!IsNew) return;
    // Starts from the previous defaults, so what the department doesn't supply stays as it was.
    PluRecord like = Given;
    like.DeptIndex = Edited.DeptIndex;
    Dept_TakeVat(like);
    // A department without a readable first item leaves the printers of the previous defaults.
    if (CPluCursor first; first.Read(Dept_FirstItemOf(Edited))) like.PrinterMask = first.Record.PrinterMask;
    // A field equal to Given counts as untouched and follows. If Given has printers 1 and the user
    // has added 2, the masks differ and the choice stays.
    if (Edited.TaxIndexes == Given.TaxIndexes) Edited.TaxIndexes = like.TaxIndexes;
    if (Edited.TaxFree == Given.TaxFree) Edited.TaxFree = like.TaxFree;
    if (Edited.PrinterMask == Given.PrinterMask) Edited.PrinterMask = like.PrinterMask;
    // The new defaults become the yardstick, so that a second change of department still replaces
    // what the first one brought.
    Given = like;
    Shown = Edited;
}

std::optional<CPluCursor> ItemMenu::Stored() const {
    CPluCursor item;
    if (!item.Read(List.SelectedNumber())) return std::nullopt;
    return item;
}

void ItemMenu::Update() {
    ItemListScreen::Update();
    // Judged by the fields as they are now, saved or not: PassOn stores them before the other
    // editor starts.
    const bool hasParts = IsOpen() && IsComposed(Edited) && Edited.DeptIndex != 0;
    Parts.ShowIf(hasParts);
    // With no item open the button leads to the manager of all lists, so it shows only while
    // nothing is selected.
    Lists.ShowIf(IsOpen() ? Edited.Type == PluType::Item : !List.HasSelection());
}

// Departments and the levels of combo menus are made elsewhere; as items they would be in no list.
bool ItemMenu::Saving() {
    // Items that exist already pass unchecked. A new one needs a department and must be of a kind
    // that the list would show.
    if (!IsNew || (Edited.DeptIndex != 0 && PluList_IsItem(Edited))) return true;
    const bool hasDepartments = !OptionList::Records<PluRecord>(IsDepartment).Entries().empty();
    // With a department set, it was the kind that failed, and there is only a beep. Otherwise the
    // message depends on whether there is a department to choose.
    if (Edited.DeptIndex != 0)
        Buzzer_BeepLong();
    else
        Tell(hasDepartments ? ItemsSay::ChooseDepartment : ItemsSay::NeedsDepartments);
    return false;
}

bool ItemMenu::Store() {
    // Read before Item_Store, which would replace the very record that tells whether counting is
    // new. For a new item nothing is found, and Before stands in.
    const auto before = Stored(); // perhaps another till has begun to count it
    if (!Item_Store(Number, Edited)) return false;
    Stock_BeginCounting(Number, before ? before->Record : Before, Edited);
    if (Asker) SavedItem = Number;
    return true;
}

void ItemMenu::Closed() {
    if (Asker) Screen_Leave(*Asker);
}

void ItemMenu::OnOther(EventRecord& event) {
    CPluCursor item;
    // A free number may be opened as well and starts a new item; a number that holds a department
    // or a combo level is ignored.
    if (event.Code == OpenItemCode && event.KeyId >= 1 && event.KeyId <= Table_Capacity<PluRecord>() &&
        (!item.Read(event.KeyId) || PluList_IsItem(item.Record)))
        Open(event.KeyId);
    // A captured code goes to the selected item, but only if that is stored: a barcode refers to
    // its item by number.
    if (event.Code == EventCode::Captured && List.IsActive && Stored())
        PluEdit_AssignBarcode(event.CaptureText, List.SelectedNumber());
}

void ItemMenu::OnButton(EventRecord& event, uint16_t value) {
    switch (value) {
    case ItemMenuZones::Photo: return TakePhoto();
    case ItemMenuZones::Parts: return PassOn(event, true);
    case ItemMenuZones::Lists: return IsOpen() ? PassOn(event, false) : Screen_GoTo(event, Screens::ListManager);
    default: ItemListScreen::OnButton(event, value);
    }
}

void ItemMenu::TakePhoto() {
    const std::vector<Path> files = Pictures.Now();
    const TouchZone size = ScreenLayout_Zone(ItemMenuZones::PhotoSize);
    const auto chosen = IconPicker_Run(files);
    if (chosen && !ItemPhoto_Store(List.SelectedNumber(), files[*chosen], {size.X0, size.Y0}))
        Tell(SettingsSay::Failure);
}

// What was typed so far is saved: the other editors work on the stored item.
void ItemMenu::PassOn(EventRecord& event, bool toParts) {
    // A new item counts as changed even if no field was touched, since the next editor needs a
    // record to read.
    const bool isChanged = IsNew || !std::ranges::equal(BytesOf(Before), BytesOf(Edited));
    // The right to store is asked only if there is something to write, but the department check
    // runs either way.
    if ((isChanged && !MayStore()) || !Saving()) return;
    if (isChanged && !Store()) return Tell(SettingsSay::Failure);
    // Read anew after storing, so the next editor gets the stored record. Its number, no longer 0,
    // is what tells PluMenu_Screen to go on.
    if (!Passed.Read(Number)) return;
    const bool isCombo = Edited.Type == PluType::ComboMenu;
    Screen_GoTo(event, !toParts ? Screens::ListLinks : isCombo ? Screens::ComboComposition : Screens::MenuComposition);
}

} // namespace

uint16_t PluMenu_Screen(EventRecord& event) {
    auto menu = std::make_optional<ItemMenu>();
    menu->Run(event);
    // Everything needed later is copied out here, as the reset below destroys the menu.
    CPluCursor item = menu->Passed;
    const uint16_t saved = menu->SavedItem;
    const bool wasAsked = menu->WasAsked();
    // The menu with its list and fields is gone before the next editor runs, so the two are never
    // alive together.
    menu.reset();
    if (item.Number == 0) return saved;
    if (IsComposed(item.Record))
        MenuComposition_Screen(event, item);
    else
        ListEditor_Run(event, item);
    if (wasAsked) return item.Number;
    // Comes back to the same item: the posted code 216 carries its number, and OnOther opens it.
    // Without a next screen nothing is posted.
    if (event.NextScreen != NoScreen) Screen_Post(event, Screens::ItemMenu, OpenItemCode, 0, item.Number, 0);
    return 0;
}
