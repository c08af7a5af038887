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

constexpr Rect PhotoArea{385, 165, 781, 398};

constexpr Rect Sized(int x, int y, int width, int height) { return {x, y, x + width, y + height}; }

void Heading(int x, int y, const char* text, int width = 170) {
    Label_Draw(Sized(x, y, width, 20), Word(text), Theme::Soft);
}

void SetUpGrid(Gridx& grid, Point at, uint8_t rows, uint8_t code, std::initializer_list<int> widths) {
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
    return kind == ListKind::Items   ? nameOf(CPluCursor())
           : kind == ListKind::Cooks ? nameOf(CCookCursor())
                                     : nameOf(CCondimentCursor());
}

} // namespace

void PluEditScreen::CreateGrids() {
    SetUpGrid(Items, {76, 110}, 28, ItemTouched, {34, 170});
    SetUpGrid(Lists, {382, 280}, 15, ListTouched, {34, 166});
    SetUpGrid(ListItems, {670, 280}, 12, EventCode::None, {34, 166});
    SetUpGrid(Codes, {407, 550}, 7, BarcodeTouched, {145});
    ListsUp.Create({ItemButton::ListsUp, {599, 280, 0, 0}, 401});
    ListsDown.Create({ItemButton::ListsDown, {599, 553, 0, 0}, 400});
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
    const Rect area = ScreenLayout_Zone(ItemProgrammingZones::Page).Area();
    const bool isOpen = !Edit.Selection.empty() && !KeypadShown;
    if (!isOpen && !KeypadShown) return Screen_DrawPart(Screens::ItemProgramming, area);
    Area_Fill(area, Theme::Page);
    for (uint16_t i = 0; i < std::size(tabs); i++) {
        const auto page = static_cast<ItemPage>(static_cast<int>(ItemPage::General) + i);
        const bool isOff = !isOpen || (page == ItemPage::Lists && Edit.Item.Record.Type != PluType::Item);
        Keys.Add(static_cast<uint16_t>(page), Sized(367 + 108 * i, 92, 103, 43), Word(tabs[i]),
                 isOff          ? KeyFace::Off
                 : page == Page ? KeyFace::On
                                : KeyFace::Plain);
        if (const auto draw = pages[i]; isOpen && page == Page) (this->*draw)();
    }
    if (KeypadShown) DrawKeypad();
    if (Edit.MaySave()) PictureKey(ItemButton::Save, {860, 665}, 312);
}

void PluEditScreen::PictureKey(uint16_t value, Point at, uint16_t picture) {
    Keys.Add({value, {at.X, at.Y, 0, 0}, picture}, KeyFace::Plain);
}

void PluEditScreen::FlagKey(int field, Rect box, const Stringx& caption) {
    Keys.Add(static_cast<uint16_t>(field), box, caption.IsEmpty() ? Word(ItemFlag_Caption(field)) : caption,
             !Edit.ApplyFlags[field] ? KeyFace::Mixed
             : Edit.Get(field)       ? KeyFace::On
                                     : KeyFace::Plain);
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
    Heading(442, 162, "PRICE", 110);
    Heading(572, 162, "VAT %", 110);
    Heading(762, 162, " MENU'");
    for (int level = 0; level < PriceLevels; level++) {
        const int y = 186 + 49 * level;
        Label_Draw(Sized(402, y, 30, 40), Stringx(level + 1), Theme::Soft, 20, 'C');
        ValueKey(ItemField::Prices + level, Sized(442, y, 110, 40));
        ValueKey(ItemField::Taxes + level, Sized(572, y, 110, 40));
    }
    FlagKey(ItemField::Disabled, Sized(382, 500, 160, 44));
    FlagKey(ItemField::OpenPrice, Sized(382, 550, 160, 44));
    FlagKey(ItemField::NotOnHandhelds, Sized(382, 600, 160, 44));
    Heading(562, 480, "Priority RQM");
    ValueKey(ItemField::Priority, Sized(562, 502, 140, 40));
    Heading(562, 550, "Data type");
    Keys.Add(ItemButton::Type, Sized(562, 572, 140, 40),
             Edit.IsSeveral() ? "-" : ItemType_Names().NameOf(static_cast<uint32_t>(Edit.Item.Record.Type)),
             Edit.IsNew ? KeyFace::Value : KeyFace::Off);
    for (const auto& menu : Table<MenuRecord>())
        if (menu.Record.Enabled && menu.Number <= MenuSets)
            FlagKey(ItemField::Menus + menu.Number - 1, Sized(762, 186 + 44 * (menu.Number - 1), 170, 40),
                    Stringx("|t ", {menu.Name}));
    if (!Edit.IsSeveral() && IsComposed(Edit.Item.Record)) PictureKey(ItemButton::Parts, {716, 560}, 131);
}

void PluEditScreen::DrawStockPage() {
    const CImage photo = Edit.IsSeveral() || Edit.PictureDeleted ? CImage() : CImage(ItemPhoto_File(Edit.Item.Number));
    Area_Fill(PhotoArea, Theme::Tray);
    if (photo) Picture_DrawFitted(photo, PhotoArea, Theme::Tray);
    if (photo) PictureKey(ItemButton::RemovePhoto, {800, 297}, 196);
    if (HasPhotos && !Edit.IsSeveral()) PictureKey(ItemButton::Photo, {800, 185}, 130);
    if (const CImage key(Path("|s\\PLU|5#.bmp", {DataFolder(DataFolders::Items), Edit.Item.Number}));
        key && !Edit.IsSeveral())
        Picture_DrawFitted(key, Sized(800, 432, 160, 110), Theme::Page);

    Heading(385, 410, "Stock Qty");
    ValueKey(ItemField::StockQuantity, Sized(385, 432, 140, 40));
    PictureKey(ItemButton::AddStock, {532, 432}, 343);
    Heading(385, 480, "Stock Min");
    ValueKey(ItemField::StockMinimum, Sized(385, 502, 140, 40));
    Heading(385, 550, "Cost");
    ValueKey(ItemField::Cost, Sized(385, 572, 140, 40));
    Heading(621, 410, "Stock Mode");
    ValueKey(ItemField::StockMode, Sized(621, 432, 160, 40));
    FlagKey(ItemField::StockLock, Sized(621, 498, 160, 44));
    FlagKey(ItemField::StockAutoReset, Sized(621, 568, 160, 44));
}

void PluEditScreen::DrawKpPage() {
    for (const CPrinterCursor& printer : Table<CPrinterCursor>()) {
        const int k = printer.Number - 1;
        if (k < KitchenPrinters && printer.Record.IsConnected())
            FlagKey(ItemField::Printers + k, Sized(382 + 155 * (k / 8), 150 + 50 * (k % 8), 148, 44),
                    Printer_Label(k + 1));
    }
}

void PluEditScreen::DrawFlagPage() {
    for (int field = 0; field <= ItemField::ExtraPriceIncluded; field++)
        FlagKey(field, Sized(382 + 195 * (field / 9), 150 + 50 * (field % 9), 185, 44));
    const std::tuple<const char*, int, int> values[] = {{"Commission ", ItemField::Commission, 150},
                                                        {"Scale Mode", ItemField::ScaleMode, 222},
                                                        {"Key style", ItemField::KeyStyle, 400},
                                                        {"Timer-Mode", ItemField::TimerMode, 472}};
    for (const auto& [heading, field, y] : values) {
        Heading(790, y, heading);
        ValueKey(field, Sized(790, y + 22, 200, 40));
    }
    FlagKey(ItemField::Tare, Sized(790, 298, 200, 44));
    const bool hasTare = Edit.ApplyFlags[ItemField::Tare] && Edit.Get(ItemField::Tare);
    Keys.Add(ItemField::TareValue, Sized(790, 348, 200, 40), hasTare ? ValueText(ItemField::TareValue) : "",
             hasTare ? KeyFace::Value : KeyFace::Off);
}

void PluEditScreen::DrawListPage() {
    enum SlotPicture : uint16_t { Filled = 316, Empty, CurrentFilled, CurrentMixed, CurrentEmpty };
    for (int slot = 0; slot < ItemLinks; slot++) {
        const int field = ItemField::Lists + slot;
        const bool isFilled = !Edit.ApplyFlags[field] || Edit.Get(field) != 0;
        const SlotPicture current = !Edit.ApplyFlags[field] ? CurrentMixed : isFilled ? CurrentFilled : CurrentEmpty;
        Label_Draw(Sized(382 + 56 * slot, 150, 47, 22), Stringx(slot + 1), Theme::Soft, 16, 'C');
        PictureKey(static_cast<uint16_t>(field), {382 + 56 * slot, 174},
                   slot == ListSlot ? current
                   : isFilled       ? Filled
                                    : Empty);
    }
    const int field = ItemField::Lists + ListSlot;
    CListCursor list;
    const bool hasList = Edit.ApplyFlags[field] && list.Read(static_cast<uint16_t>(Edit.Get(field)));
    for (size_t i = 0; i < AllLists.size(); i++)
        Lists.Rows[i].SelectedAs = hasList && AllLists[i].Record == list.Number;
    ShowGrid(Lists);
    ListsPager.Filled();
    if (hasList || !Edit.ApplyFlags[field] || Edit.Get(field) != 0) PictureKey(ItemButton::ClearList, {895, 280}, 321);
    if (!hasList) return;

    Label_Draw(Sized(670, 248, 260, 28), list.Name, Theme::Gold, 20);
    ListItems.Clear();
    for (const uint16_t entry : list.Entries())
        if (const auto name = ListEntryName(list.Record.Kind, entry))
            ListItems.SetRow(ListItems.Rows.size(), {Stringx(int{entry}), *name});
    ShowGrid(ListItems);
    const uint8_t kind = Edit.Item.Record.LinkBytes[ListSlot];
    if (ListSlot < 2 && (kind == ByHandKind || kind == static_cast<uint8_t>(ListKind::Condiments)))
        Keys.Add(ItemButton::ByHand, Sized(382, 630, 210, 44), Word("Manual Condiment"),
                 kind == ByHandKind ? KeyFace::On : KeyFace::Plain);
}

void PluEditScreen::DrawNotePage() {
    constexpr const char* types[] = {"NONE", "Document", "Long Descrip.", "Title"};
    for (uint16_t line = 0; line < NoteLines; line++) {
        const int y = 150 + 120 * line;
        Label_Draw(Sized(407, y, 60, 38), Word(" Type        "), Theme::Soft);
        Keys.Add(ItemButton::NoteTypes + line, Sized(470, y, 170, 38),
                 Word(types[static_cast<int>(Edit.Note.LineTypes[line]) & 3]), KeyFace::Value);
        const Stringx text = Edit.ApplyFlags[ItemField::Note] ? Text(Edit.Note.Lines[line]) : "{?}";
        Keys.Add({0, Sized(407, y + 44, 500, 56), 0, {}, text, ZoneEvent{NoteLine, 0, line}}, KeyFace::Value);
    }
    if (Edit.IsSeveral()) return;
    Heading(407, 526, "Barcode");
    Barcodes = PluEdit_Barcodes(Edit.Item.Number);
    if (Codes.Rows.size() != Barcodes.size()) Codes.Clear();
    for (size_t i = 0; i < Barcodes.size(); i++) Codes.SetRow(i, {Barcodes[i].Code});
    ShowGrid(Codes);
    const bool isChosen = Codes.SelectedCount() != 0;
    PictureKey(isChosen ? ItemButton::RemoveBarcode : ItemButton::AddBarcode, {568, 606}, isChosen ? 402 : 403);
}

void PluEditScreen::DrawKeypad() {
    constexpr std::string_view rows[] = {"1234567890", "qwertyuiop", "asdfghjkl'", "zxcvbnm.-*"};
    const auto key = [&](int column, int row, int columns, const Stringx& caption, char letter) {
        const Rect box = Sized(372 + 64 * column, 170 + 68 * row, 64 * columns - 6, 62);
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
