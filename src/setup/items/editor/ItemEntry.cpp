/*
 * Turns touches on the item pages into changes of the item being edited. A button's value is
 * either a field number, a page, a note line's type or a single action, and is tested in that
 * order. Fields then go by their number to a toggle, a choice or a number prompt, and a cancelled
 * prompt changes nothing. Most changes wait for the save, but barcodes and new photos are stored
 * at once.
 */
#include "setup/items/editor/PluEditScreen.h"

#include "core/board/Buzzer.h"
#include "data/records/Lists.h"
#include "data/system/SetupRecord.h"
#include "gui/keys/ItemPhoto.h"
#include "gui/screen/Ask.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/settings/SettingsMessages.h"
#include "gui/widgets/PopupMenu.h"
#include "zones/ItemProgrammingZones.h"

namespace {

// Shares its range with VAT indexes and choice values, so none of these may be 254;
// ItemEdit::NoTax has 255.
constexpr int32_t AsItIs = 254; // among the choices for several items
constexpr int32_t MostCount = 9999, MostPrice = 999999;

bool IsAmong(int field, int first, int count) { return field >= first && field < first + count; }

} // namespace

// Gives the Value of the chosen option, not its place in the menu, so callers may leave options
// out.
std::optional<int32_t> PluEditScreen::Pick(const Stringx& title, const std::vector<Option>& options) {
    CPopupMenu menu;
    for (const Option& option : options) menu.AddItem(1, option.Name, static_cast<int32_t>(option.Value));
    menu.Load(1);
    const TouchZone at = ScreenLayout_Zone(ItemProgrammingZones::Choices);
    return menu.Run(at.X0, at.Y0, title, true);
}

void PluEditScreen::OnPageButton(uint16_t value) {
    const auto named = [](OptionList list, std::initializer_list<uint32_t> values) {
        std::vector<Option> options;
        for (const uint32_t one : values) options.push_back({one, list.NameOf(one)});
        return options;
    };
    if (Edit.Selection.empty()) return;
    // Field numbers lie below all other button values, so this test has to come first.
    if (value < ItemField::Count) return EditField(value);
    if (IsAmong(value, static_cast<int>(ItemPage::General), 6)) {
        Page = static_cast<ItemPage>(value);
        // A slot chosen on the page of lists doesn't outlast a change of page.
        ListSlot = 0;
    } else if (IsAmong(value, ItemButton::NoteTypes, NoteLines)) {
        const auto type =
            Pick(Word(" Type        "), OptionList::Rows(Dizionario, {"NONE", "Document", "Long Descrip."}).Entries());
        if (type) Edit.ChangeNote().LineTypes[value - ItemButton::NoteTypes] = static_cast<::NoteLine>(*type);
    }
    switch (value) {
    case ItemButton::Type:
        // Offers only four of the types, but each with its own number, so the pick can be cast
        // straight to PluType.
        if (const auto type = Pick(Word("Item Type"), named(ItemType_Names(), {0, 1, 2, 6})))
            Edit.SetType(static_cast<PluType>(*type));
        break;
    case ItemButton::Description:
        if (const auto name = AskText(" ", Text(Edit.Item.Record.Description), 19)) Edit.SetName(*name);
        break;
    case ItemButton::AddStock:
        if (const auto count = AskNumber(Word("Stock Qty").CStr(), 0, MostCount)) Edit.AddStock(*count);
        break;
    case ItemButton::Photo: return TakePhoto();
    // Only a mark: the file is deleted by Save, and a photo taken before that lifts the mark.
    case ItemButton::RemovePhoto: Edit.PictureDeleted = Edit.IsChanged = true; break;
    case ItemButton::ClearList: return Edit.SetList(ListSlot, 0, 0);
    case ItemButton::ByHand: {
        const PluRecord& item = Edit.Item.Record;
        // Switches the kind between by hand and condiments; the list in the slot stays the same.
        return Edit.SetList(ListSlot, item.Links[ListSlot],
                            item.LinkBytes[ListSlot] == ByHandKind ? static_cast<uint8_t>(ListKind::Condiments)
                                                                   : ByHandKind);
    }
    case ItemButton::AddBarcode:
        if (const auto code = AskText(" ", "", 30); code && !code->IsEmpty()) AddBarcode(*code);
        break;
    case ItemButton::RemoveBarcode:
        if (Confirm(SettingsSay::AreYouSure)) PluEdit_RemoveBarcode(Barcodes.at(Codes.Selected().at(0)).Card);
        break;
    }
}

void PluEditScreen::EditField(int field) {
    // Goes by the order of the field numbers: those below the prices and the menu flags are on or
    // off, and what no test catches is a number.
    if (field < ItemField::Prices || IsAmong(field, ItemField::Menus, MenuSets))
        Edit.Toggle(field);
    else if (IsAmong(field, ItemField::Taxes, PriceLevels))
        ChooseTax(field - ItemField::Taxes);
    else if (IsAmong(field, ItemField::Lists, ItemLinks))
        ListSlot = field - ItemField::Lists;
    else if (field == ItemField::StockMode || IsAmong(field, ItemField::Priority, 5))
        Choose(field);
    else
        EditNumber(field);
}

// For several items the first touch takes a value back, and the next one asks for another.
void PluEditScreen::EditNumber(int field) {
    // If all cost the same, the first touch leaves each item its own cost, and only the second one
    // opens the prompt.
    if (Edit.IsSeveral() && Edit.ApplyFlags[field]) return Edit.Leave(field);
    const std::map<int, const char*> titles{{ItemField::Cost, "Cost"},
                                            {ItemField::Commission, "Commission "},
                                            {ItemField::StockQuantity, "Stock Qty"},
                                            {ItemField::StockMinimum, "Stock Min"},
                                            {ItemField::TareValue, "Tare"}};
    // A field without a title here is a price, numbered from 1: ItemField::Prices + 2 is price 3.
    const Stringx title = titles.contains(field) ? Word(titles.at(field))
                                                 : Stringx("|t |i", {Word("Price"), field - ItemField::Prices + 1});
    const bool isAmount = field < ItemField::Taxes, isPercent = field == ItemField::Commission;
    int32_t most = isAmount ? MostPrice : MostCount;
    if (isPercent) most = UINT16_MAX;
    const auto typed = AskNumber(title.CStr(), 0, most, isAmount ? 2 : 0);
    // The value is kept in hundredths of a percent: 5 becomes 500, while 250 stays and means 2.5
    // %.
    if (typed) Edit.Set(field, isPercent && *typed < 100 ? *typed * 100 : *typed); // whoever types 5 means 5 %
}

void PluEditScreen::ChooseTax(int level) {
    std::vector<Option> rates;
    for (uint32_t index = 0; index < std::size(Setup().VatRates); index++)
        if (Setup().VatRates[index] != 0) rates.push_back({index, Stringx("|E", {+Setup().VatRates[index]})});
    rates.push_back({ItemEdit::NoTax, Word("No Tax")});
    if (Edit.IsSeveral()) rates.push_back({AsItIs, "-"});
    const auto chosen = Pick(Word("VAT %"), rates);
    // An empty result, when nothing was chosen, equals no number and so passes both tests.
    if (chosen == AsItIs) return Edit.Leave(ItemField::Taxes + level);
    if (chosen) Edit.SetTax(level, *chosen);
}

void PluEditScreen::Choose(int field) {
    const OptionList list = ItemField_Choices(field);
    std::vector<Option> options = list.Entries();
    if (Edit.IsSeveral()) options.push_back({AsItIs, "-"});
    const auto chosen = Pick(list.Title, options);
    // Tested before Set, which would otherwise write 254 into the items as a value.
    if (chosen == AsItIs) return Edit.Leave(field);
    if (chosen) Edit.Set(field, *chosen);
}

void PluEditScreen::TouchList() {
    const uint16_t row = Lists.SelectRow();
    CListCursor list;
    // A touch beside the rows, or on a list that can't be read, empties the slot. The row is
    // tested first, as NoRow is no index into AllLists.
    if (row == Gridx::NoRow || !list.Read(AllLists[row].Record)) return Edit.SetList(ListSlot, 0, 0);
    // The kind is kept beside the number, so both change together.
    Edit.SetList(ListSlot, list.Number, static_cast<uint8_t>(list.Record.Kind));
}

void PluEditScreen::EditNoteLine(int line) {
    // ChangeNote is called only once there is a text; a cancelled prompt must not mark the note as
    // changed, or Save would write it.
    if (const auto text = AskText(" ", Text(Edit.Note.Lines[line]), 40))
        text->CopyTo(Edit.ChangeNote().Lines[line], '\0');
}

// It is written at once, so its item must be there.
void PluEditScreen::AddBarcode(const Stringx& code) {
    // A new item is saved first and must be complete enough for that; if this fails, or several
    // are selected, there is only a beep.
    if (Edit.IsSeveral() || (Edit.IsNew && !(Edit.MaySave() && Edit.Save()))) return Buzzer_BeepLong();
    if (Edit.IsNew) {
        // Starts afresh from the stored item, so the flags of the new one are gone and a later
        // save updates instead of creating.
        Edit = ItemEdit(Edit.Selection);
        LoadList();
    }
    PluEdit_AssignBarcode(code, Edit.Item.Number);
}

void PluEditScreen::TakePhoto() {
    const std::vector<Path> files = PictureFiles.Now();
    const auto chosen = IconPicker_Run(files);
    if (!chosen) return;
    if (!ItemPhoto_Store(Edit.Item.Number, files[*chosen])) return Tell(SettingsSay::Failure);
    // Without this, a removal marked earlier would make Save delete the photo that was just
    // stored.
    Edit.PictureDeleted = false;
}
