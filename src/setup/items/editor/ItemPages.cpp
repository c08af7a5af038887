#include "setup/items/editor/PluEditScreen.h"

#include "core/file/DataFolders.h"
#include "data/records/Condiments.h"
#include "data/records/Cooks.h"
#include "data/records/Lists.h"
#include "data/records/Menus.h"
#include "data/records/Printers.h"
#include "data/system/SetupRecord.h"
#include "gui/draw/Display.h"
#include "gui/keys/ItemPhoto.h"
#include "gui/screen/ScreenLayout.h"
#include "zones/ItemProgrammingZones.h"
#include "zones/Screens.h"
#include "zones/Theme.h"

namespace {

using ItemZone = ItemProgrammingZones;

Rect Place(size_t zone) { return ScreenLayout_Zone(zone).Area(); }

// One of the equal parts of a zone, or several side by side.
Rect PartOf(size_t zone, int columns, int rows, Point part, int count = 1) {
    constexpr int gap = 6;
    const Rect all = Place(zone);
    const int width = (all.X1 + 1 - all.X0) / columns, height = (all.Y1 + 1 - all.Y0) / rows;
    const int x = all.X0 + part.X * width, y = all.Y0 + part.Y * height;
    return {x, y, x + count * width - gap, y + height - gap};
}

void Heading(size_t zone, const char* text) { // above it
    const Rect field = Place(zone);
    Label_Draw({field.X0, field.Y0 - 22, field.X0 + 170, field.Y0 - 2}, Word(text), Theme::Soft);
}

void SetUpGrid(Gridx& grid, size_t zone, uint8_t rows, uint8_t code, std::initializer_list<int> widths) {
    const Point at{Place(zone).X0, Place(zone).Y0};
    int right = at.X;
    for (const int width : widths) {
        grid.AddColumn("", CellType::Text);
        grid.Columns.back().Width = static_cast<uint16_t>(width);
        grid.Columns.back().Font = 22;
        right += width + 5;
    }
    grid.Columns.front().H = widths.size() == 1 ? 'C' : 'R'; // off the edge
    grid.VisibleRows = rows;
    grid.SetTextColour(Theme::RowInk);
    grid.SetBackColour(Theme::RowGround);
    grid.SelectedInk = Theme::White;
    grid.SelectedBack = Theme::Accent;
    grid.SavesBackground = false;
    grid.Create(at, {.Row = code});
    grid.MoveTo({at.X, at.Y, right, at.Y + rows * grid.RowHeight});
}

void ShowGrid(Gridx& grid) {
    grid.SetVisible(true);
    grid.Draw();
}

// Nothing: it was erased.
std::optional<Stringx> ListEntryName(ListKind kind, uint16_t n) {
    const auto nameOf = [n](auto cursor) {
        return cursor.Read(n) ? std::optional(Record_Name(cursor.Record)) : std::nullopt;
    };
    if (n == 0) return Word("Nothing");
    switch (kind) {
    case ListKind::Items: return nameOf(CPluCursor());
    case ListKind::Cooks: return nameOf(CCookCursor());
    case ListKind::Condiments:
    case ListKind::None: break;
    }
    return nameOf(CCondimentCursor());
}

} // namespace

void PluEditScreen::CreateGrids() {
    SetUpGrid(Items, ItemZone::ItemRows, 28, ItemTouched, {34, 170});
    SetUpGrid(Lists, ItemZone::ListRows, 15, ListTouched, {34, 166});
    SetUpGrid(ListItems, ItemZone::ListEntries, 12, EventCode::None, {34, 166});
    SetUpGrid(Codes, ItemZone::BarcodeRows, 7, BarcodeTouched, {145});
    ListsUp.Create(Button_AtZone(ItemZone::ListsUp, ItemButton::ListsUp));
    ListsDown.Create(Button_AtZone(ItemZone::ListsDown, ItemButton::ListsDown));
    AllLists = Records<ListRecord>();
    for (const RecordRow& list : AllLists) Lists.SetRow(Lists.Rows.size(), {Stringx(int{list.Record}), list.Name});
}

void PluEditScreen::DrawPage() {
    constexpr const char* tabs[] = {"General", "Stock", "Kp", "List", "Note/Barcode", "Flag"};
    constexpr void (PluEditScreen::*pages[])() = {&PluEditScreen::DrawGeneralPage, &PluEditScreen::DrawStockPage,
                                                  &PluEditScreen::DrawKpPage,      &PluEditScreen::DrawListPage,
                                                  &PluEditScreen::DrawNotePage,    &PluEditScreen::DrawFlagPage};
    for (CWidget* widget : std::initializer_list<CWidget*>{&Lists, &ListItems, &Codes, &ListsUp, &ListsDown})
        widget->Hide();
    const Rect area = Place(ItemZone::Page);
    const bool isOpen = !Edit.Selection.empty() && !KeypadShown;
    if (!isOpen && !KeypadShown) return Screen_DrawPart(Screens::ItemProgramming, area);
    Area_Fill(area, Theme::Page);
    for (uint16_t i = 0; i < std::size(tabs); i++) {
        const auto page = static_cast<ItemPage>(static_cast<int>(ItemPage::General) + i);
        const bool isOff = !isOpen || (page == ItemPage::Lists && Edit.Item.Record.Type != PluType::Item);
        const KeyFace face = page == Page ? KeyFace::On : KeyFace::Plain;
        Keys.Add(static_cast<uint16_t>(page), Place(ItemZone::PageTabs + i), Word(tabs[i]),
                 isOff ? KeyFace::Off : face);
        if (const auto draw = pages[i]; isOpen && page == Page) (this->*draw)();
    }
    if (KeypadShown) DrawKeypad();
    if (Edit.MaySave()) PictureKey(ItemButton::Save, ItemZone::Save);
}

void PluEditScreen::PictureKey(uint16_t value, size_t zone, uint16_t look) {
    ButtonSpec key = Button_AtZone(zone, value);
    key.Picture += look;
    Keys.Add(key, KeyFace::Plain);
}

void PluEditScreen::FlagKey(int field, Rect box, const Stringx& caption) {
    const KeyFace face = Edit.Get(field) ? KeyFace::On : KeyFace::Plain;
    Keys.Add(static_cast<uint16_t>(field), box, caption.IsEmpty() ? Word(ItemFlag_Caption(field)) : caption,
             Edit.ApplyFlags[field] ? face : KeyFace::Mixed);
}

void PluEditScreen::ValueKey(int field, Rect box) {
    Keys.Add(static_cast<uint16_t>(field), box, ValueText(field), KeyFace::Value);
}

Stringx PluEditScreen::ValueText(int field) const {
    const int32_t value = Edit.Get(field);
    const bool isAmount = field >= ItemField::Prices && field < ItemField::Taxes;
    const bool isTax = field >= ItemField::Taxes && field < ItemField::Taxes + PriceLevels;
    if (field == ItemField::StockQuantity && Edit.StockAdded != 0)
        return Edit.ApplyFlags[field] ? Stringx("|-l+|l(|-l)", {value, Edit.StockAdded, value + Edit.StockAdded})
                                      : Stringx("+|l", {Edit.StockAdded});
    if (!Edit.ApplyFlags[field]) return isAmount || isTax ? "-,--" : "-";
    if (isAmount) return Stringx("|E", {value});
    if (isTax && Edit.Item.Record.TaxFree) return Word("No Tax");
    if (isTax)
        return Stringx("|E (|C)",
                       {+Setup().VatRates[value], Setup().VatIndexChars[value] ? Setup().VatIndexChars[value] : ' '});
    const bool isCount =
        field == ItemField::StockQuantity || field == ItemField::StockMinimum || field == ItemField::TareValue;
    return isCount ? Stringx("|-l", {value}) : ItemField_Choices(field).NameOf(value);
}

void PluEditScreen::DrawGeneralPage() {
    Heading(ItemZone::Prices, "PRICE");
    Heading(ItemZone::Taxes, "VAT %");
    Heading(ItemZone::MenuSets, " MENU'");
    for (int level = 0; level < PriceLevels; level++) {
        const Rect price = Place(ItemZone::Prices + level);
        Label_Draw({price.X0 - 40, price.Y0, price.X0 - 10, price.Y1}, Stringx(level + 1), Theme::Soft, 20, 'C');
        ValueKey(ItemField::Prices + level, price);
        ValueKey(ItemField::Taxes + level, Place(ItemZone::Taxes + level));
    }
    FlagKey(ItemField::Disabled, Place(ItemZone::Disabled));
    FlagKey(ItemField::OpenPrice, Place(ItemZone::OpenPrice));
    FlagKey(ItemField::NotOnHandhelds, Place(ItemZone::NotOnHandhelds));
    Heading(ItemZone::Priority, "Priority RQM");
    ValueKey(ItemField::Priority, Place(ItemZone::Priority));
    Heading(ItemZone::Type, "Data type");
    Keys.Add(ItemButton::Type, Place(ItemZone::Type),
             Edit.IsSeveral() ? "-" : ItemType_Names().NameOf(static_cast<uint32_t>(Edit.Item.Record.Type)),
             Edit.IsNew ? KeyFace::Value : KeyFace::Off);
    for (const auto& menu : Table<MenuRecord>())
        if (menu.Record.Enabled && menu.Number <= MenuSets)
            FlagKey(ItemField::Menus + menu.Number - 1, Place(ItemZone::MenuSets + menu.Number - 1),
                    Stringx("|t ", {menu.Name}));
    if (!Edit.IsSeveral() && IsComposed(Edit.Item.Record)) PictureKey(ItemButton::Parts, ItemZone::Parts);
}

void PluEditScreen::DrawStockPage() {
    const CImage photo = Edit.IsSeveral() || Edit.PictureDeleted ? CImage() : CImage(ItemPhoto_File(Edit.Item.Number));
    Area_Fill(Place(ItemZone::Photo), Theme::Tray);
    if (photo) Picture_DrawFitted(photo, Place(ItemZone::Photo), Theme::Tray);
    if (photo) PictureKey(ItemButton::RemovePhoto, ItemZone::RemovePhoto);
    if (HasPhotos && !Edit.IsSeveral()) PictureKey(ItemButton::Photo, ItemZone::TakePhoto);
    if (const CImage key(Path("|s\\PLU|5#.bmp", {DataFolder(DataFolders::Items), Edit.Item.Number}));
        key && !Edit.IsSeveral())
        Picture_DrawFitted(key, Place(ItemZone::KeyPicture), Theme::Page);

    Heading(ItemZone::StockQuantity, "Stock Qty");
    ValueKey(ItemField::StockQuantity, Place(ItemZone::StockQuantity));
    PictureKey(ItemButton::AddStock, ItemZone::AddStock);
    Heading(ItemZone::StockMinimum, "Stock Min");
    ValueKey(ItemField::StockMinimum, Place(ItemZone::StockMinimum));
    Heading(ItemZone::Cost, "Cost");
    ValueKey(ItemField::Cost, Place(ItemZone::Cost));
    Heading(ItemZone::StockMode, "Stock Mode");
    ValueKey(ItemField::StockMode, Place(ItemZone::StockMode));
    FlagKey(ItemField::StockLock, Place(ItemZone::StockLock));
    FlagKey(ItemField::StockAutoReset, Place(ItemZone::StockAutoReset));
}

void PluEditScreen::DrawKpPage() {
    constexpr int columns = 4, rows = KitchenPrinters / columns;
    bool hasPrinters = false;
    for (const CPrinterCursor& printer : Table<CPrinterCursor>()) {
        const int k = printer.Number - 1;
        if (k >= KitchenPrinters || !printer.Record.IsConnected()) continue;
        hasPrinters = true;
        FlagKey(ItemField::Printers + k, PartOf(ItemZone::Printers, columns, rows, {k / rows, k % rows}),
                Printer_Label(k + 1));
    }
    if (!hasPrinters) Label_Draw(Place(ItemZone::Printers), Word("First add kitchen printers"), Theme::Soft, 24, 'C');
}

void PluEditScreen::DrawFlagPage() {
    constexpr int columns = 2, rows = 9;
    for (int field = 0; field <= ItemField::ExtraPriceIncluded; field++)
        FlagKey(field, PartOf(ItemZone::Flags, columns, rows, {field / rows, field % rows}));
    const std::tuple<const char*, int, size_t> values[] = {{"Commission ", ItemField::Commission, ItemZone::Commission},
                                                           {"Scale Mode", ItemField::ScaleMode, ItemZone::ScaleMode},
                                                           {"Key style", ItemField::KeyStyle, ItemZone::KeyStyle},
                                                           {"Timer-Mode", ItemField::TimerMode, ItemZone::TimerMode}};
    for (const auto& [heading, field, zone] : values) {
        Heading(zone, heading);
        ValueKey(field, Place(zone));
    }
    FlagKey(ItemField::Tare, Place(ItemZone::Tare));
    const bool hasTare = Edit.ApplyFlags[ItemField::Tare] && Edit.Get(ItemField::Tare);
    Keys.Add(ItemField::TareValue, Place(ItemZone::TareValue), hasTare ? ValueText(ItemField::TareValue) : "",
             hasTare ? KeyFace::Value : KeyFace::Off);
}

void PluEditScreen::DrawListPage() {
    enum Look : uint16_t { Filled, Empty, CurrentFilled, CurrentMixed, CurrentEmpty };
    const auto isFilled = [&](int field) { return !Edit.ApplyFlags[field] || Edit.Get(field) != 0; };
    for (int slot = 0; slot < ItemLinks; slot++) {
        const int field = ItemField::Lists + slot;
        Look look = isFilled(field) ? Filled : Empty;
        if (slot == ListSlot) look = isFilled(field) ? CurrentFilled : CurrentEmpty;
        if (slot == ListSlot && !Edit.ApplyFlags[field]) look = CurrentMixed;
        Label_Draw(Place(ItemZone::SlotNumbers + slot), Stringx(slot + 1), Theme::Soft, 16, 'C');
        PictureKey(static_cast<uint16_t>(field), ItemZone::Slots + slot, look);
    }
    const int field = ItemField::Lists + ListSlot;
    CListCursor list;
    const bool hasList = Edit.ApplyFlags[field] && list.Read(static_cast<uint16_t>(Edit.Get(field)));
    for (size_t i = 0; i < AllLists.size(); i++)
        Lists.Rows[i].SelectedAs = hasList && AllLists[i].Record == list.Number;
    ShowGrid(Lists);
    ListsPager.Filled();
    if (hasList || isFilled(field)) PictureKey(ItemButton::ClearList, ItemZone::ClearList);
    if (hasList) DrawEntries(list);
}

void PluEditScreen::DrawEntries(const CListCursor& list) {
    Label_Draw(Place(ItemZone::ListName), list.Name, Theme::Gold, 20);
    ListItems.Clear();
    for (const uint16_t entry : list.Entries())
        if (const auto name = ListEntryName(list.Record.Kind, entry))
            ListItems.SetRow(ListItems.Rows.size(), {Stringx(int{entry}), *name});
    ShowGrid(ListItems);
    const uint8_t kind = Edit.Item.Record.LinkBytes[ListSlot];
    if (ListSlot < 2 && (kind == ByHandKind || kind == static_cast<uint8_t>(ListKind::Condiments)))
        Keys.Add(ItemButton::ByHand, Place(ItemZone::ByHand), Word("Manual Condiment"),
                 kind == ByHandKind ? KeyFace::On : KeyFace::Plain);
}

void PluEditScreen::DrawNotePage() {
    constexpr const char* types[] = {"NONE", "Document", "Long Descrip.", "Title"};
    for (uint16_t line = 0; line < NoteLines; line++) {
        Label_Draw(Place(ItemZone::NoteLabels + line), Word(" Type        "), Theme::Soft);
        Keys.Add(ItemButton::NoteTypes + line, Place(ItemZone::NoteTypes + line),
                 Word(types[static_cast<int>(Edit.Note.LineTypes[line]) & 3]), KeyFace::Value);
        const Stringx text = Edit.ApplyFlags[ItemField::Note] ? Text(Edit.Note.Lines[line]) : "{?}";
        Keys.Add({0, Place(ItemZone::NoteLines + line), 0, {}, text, ZoneEvent{NoteLine, 0, line}}, KeyFace::Value);
    }
    if (Edit.IsSeveral()) return;
    Heading(ItemZone::BarcodeRows, "Barcode");
    Barcodes = PluEdit_Barcodes(Edit.Item.Number);
    if (Codes.Rows.size() != Barcodes.size()) Codes.Clear();
    for (size_t i = 0; i < Barcodes.size(); i++) Codes.SetRow(i, {Barcodes[i].Code});
    ShowGrid(Codes);
    if (Codes.SelectedCount() != 0)
        PictureKey(ItemButton::RemoveBarcode, ItemZone::RemoveBarcode);
    else
        PictureKey(ItemButton::AddBarcode, ItemZone::AddBarcode);
}

void PluEditScreen::DrawKeypad() {
    constexpr std::string_view rows[] = {"1234567890", "qwertyuiop", "asdfghjkl'", "zxcvbnm.-*"};
    const auto key = [&](int column, int row, int columns, const Stringx& caption, char letter) {
        const Rect box = PartOf(ItemZone::Keypad, 10, 5, {column, row}, columns);
        Keys.Add({0, box, 0, {}, caption, ZoneEvent{SearchKey, static_cast<uint8_t>(letter)}},
                 letter == '\r' ? KeyFace::On : KeyFace::Plain);
    };
    for (int row = 0; row < std::ssize(rows); row++)
        for (int column = 0; column < std::ssize(rows[row]); column++)
            key(column, row, 1, Stringx("|U", {Stringx(rows[row][column])}), rows[row][column]);
    key(0, 4, 2, Word("Clear"), ClearKey);
    key(2, 4, 4, "", ' ');
    key(6, 4, 2, "<<", DeleteKey);
    key(8, 4, 2, "OK", '\r');
}
