/*
 * Lays out the split screen from its key page and keeps it in step with a TableSplit. Draw comes
 * first: it makes the buttons, the fields and the list of documents anew at the places of the
 * page. Show can then run after each change; it fills both lists and the texts, then shows or
 * hides the buttons that depend on them. Buttons are found by key number, and the order of
 * Documents ties a document's key to its number, which DocumentOf reads back.
 */
#include "sale/table/split/SplitFurniture.h"

#include "bill/DrinkCards.h"
#include "core/file/DataFolders.h"
#include "data/bill/RowSearch.h"
#include "data/keys/KeyPages.h"
#include "data/records/Documents.h"
#include "data/records/Groups.h"
#include "data/system/Dictionary.h"
#include "gui/draw/Display.h"
#include "gui/keys/KeypadPage.h"
#include "gui/screen/EventRecord.h"
#include "gui/screen/StatusBar.h"
#include "gui/widgets/EditField.h"
#include "sale/close/Finalise.h"
#include "sale/pay/Payments.h"
#include "sale/screen/RegEntry.h"
#include "sale/screen/SalesPage.h"
#include "sale/table/split/TableSplit.h"
#include "zones/SplitKeys.h"
#include "zones/Theme.h"

namespace {

constexpr size_t MostDocuments = 6;

CTextField FieldAt(Rect place, uint8_t size, Colour ink, Colour ground, char align) {
    CTextField field;
    field.X = static_cast<uint16_t>(place.X0);
    field.Y = static_cast<uint16_t>(place.Y0);
    field.Width = static_cast<uint16_t>(place.Width());
    field.Height = static_cast<uint16_t>(place.Height());
    field.Typeface = Face::Impact;
    field.Size = size;
    field.TextColour = ink;
    field.BackColour = ground;
    field.H = align;
    field.V = 'C';
    return field;
}

void DrawKeyPictures(const KeypadLayoutRecord& page) {
    constexpr std::pair<Command, int> pictures[] = {
        {Command::Store, 19}, {Command::LinkPage, 18}, {Command::Payment, 16}};
    for (const auto& [command, picture] : pictures) {
        // A page without a key for the command goes without the picture; of several such keys the
        // first gets it.
        const auto key = std::ranges::find(page.Own(), command, &KeypadKey::Kind);
        if (key == page.Own().end()) continue;
        const CImage image(Path("|t\\Button_|3#.bmp", {DataFolder(DataFolders::Icons), picture}));
        App.DrawImage(ClassCApp::ScreenLayer, image, key->Place.X0, key->Place.Y0);
    }
}

// While the part has rows, the sum is worked out as if it were settled, and stays blank until
// something is paid. An empty part shows lastChange, blank at 0. A sum of -250 is shown as 250 to
// give, one of 250 as change.
Stringx ChangeText(const TrackRecord& part, int32_t lastChange) {
    const int32_t change = part.RowCount ? Bill_MoneyBack(Track_AsIfSettled(part)) : lastChange;
    if (part.RowCount ? part.PaidTotal == 0 : change == 0) return " ";
    return Stringx("|t |7E", {Word(change < 0 ? "Give    " : "Change  "), std::abs(change)});
}

} // namespace

void SplitFurniture::Draw(EventRecord& event, const TrackRecord& bill) {
    using namespace SplitCode;
    KeypadLayoutRecord& page = *event.KeyLayerPanel;
    SaleView().Hide();
    // Drawing again must not keep buttons of an earlier bill, such as those of its documents.
    Buttons.clear();
    Keypad_DrawLayout(page, KeyPage::TableSplit);
    DrawKeyPictures(page);
    const auto place = [&](int key) -> Rect { return page.Keys[key].Place; };
    Left.PlaceBeside(page, place(SplitKeys::LeftList), place(SplitKeys::LeftTotal),
                     {TableRow, TableUp, TableDown, TableAll});
    Right.PlaceBeside(page, place(SplitKeys::RightList), place(SplitKeys::RightTotal),
                      {PartRow, PartUp, PartDown, PartAll});
    Number = FieldAt(place(SplitKeys::TableNumber), 44, Theme::Inkt, Theme::Paper, 'R');
    Change = FieldAt(place(SplitKeys::Change), 20, Theme::Gold, Theme::Page, 'L');
    Reg_PlaceNumberField(page, {page.FieldX, page.FieldY});
    // Starts over, since the loop can only set it; one group outside Drinks is enough.
    HasCategories = false;
    for (const auto& group : Table<GroupRecord>()) HasCategories |= group.Record.Category != ::Drinks;
    CreateButtons(page);
    TableScreen_CreateDocumentButtons(page, bill);
    StatusBar.Refresh(true);
}

void SplitFurniture::CreateButtons(const KeypadLayoutRecord& page) {
    for (const uint16_t key : {SplitKeys::MoveBack, SplitKeys::MoveToPart, SplitKeys::Leave})
        Buttons[key].Create({.Value = key, .Box = page.Keys[key].Place});
    for (const uint16_t key : {SplitKeys::MoveBack, SplitKeys::MoveToPart})
        Buttons[key].SavesBackground = false; // the lists change below them
    constexpr uint16_t down = 3, up = 4;
    constexpr std::pair<uint16_t, uint16_t> pictures[] = {{SplitKeys::LeftDown, down},  {SplitKeys::LeftUp, up},
                                                          {SplitKeys::RightDown, down}, {SplitKeys::RightUp, up},
                                                          {SplitKeys::Portions, 9},     {SplitKeys::ToTable, 17}};
    // Only the corner comes from the key; the other two numbers of the box stay 0.
    for (const auto& [key, picture] : pictures)
        Buttons[key].Create({key, {page.Keys[key].Place.X0, page.Keys[key].Place.Y0, 0, 0}, picture});
    constexpr std::pair<uint16_t, const char*> named[] = {
        {SplitKeys::Seat, "Seat"}, {SplitKeys::Drinks, "Drink"}, {SplitKeys::Food, "Food"}};
    for (const auto& [key, name] : named) {
        const Path file("|s\\|3#\\|3#_btt|s.bmp",
                        {DataFolder(DataFolders::Layer), page.PictureNo, page.PictureNo, name});
        const Rect place = page.Keys[key].Place;
        Buttons[key].Create({.Value = key, .Box = {place.X0, place.Y0, 0, 0}, .File = file});
    }
    // These two are there whatever the bill holds; the other buttons made here are left to Want.
    Buttons[SplitKeys::Leave].Show();
    Buttons[SplitKeys::Portions].Show();
}

void SplitFurniture::TableScreen_CreateDocumentButtons(const KeypadLayoutRecord& page, const TrackRecord& bill) {
    constexpr uint16_t face = 680;
    Documents.clear();
    for (const auto& document : Table<CDocumentCursor>()) {
        // The key follows from the documents kept so far, so a skipped one leaves no gap: if 4 and
        // 9 have a key and 7 between them has none, 9 gets Document + 1.
        const auto key = static_cast<uint16_t>(SplitKeys::Document + Documents.size());
        // Has to come before Keys is read, as a page may have fewer keys than there are documents.
        if (Documents.size() == MostDocuments || key >= page.KeyCount) break;
        if (!Document_HasKeyFor(bill, document.Record)) continue;
        Buttons[key].Create({.Value = key, .Box = page.Keys[key].Place, .Picture = face, .Caption = document.Name});
        Buttons[key].Show();
        Documents.push_back(document.Number);
    }
}

uint16_t SplitFurniture::DocumentOf(uint16_t button) const {
    // For a button below Document the unsigned difference wraps to a huge index, so one comparison
    // catches both ends.
    const size_t index = button - size_t{SplitKeys::Document};
    return index < Documents.size() ? Documents[index] : uint16_t{0};
}

void SplitFurniture::Want(uint16_t key, bool shown) {
    // A button that is already as wanted is not drawn again.
    if (Buttons[key].IsVisible() != shown) Buttons[key].Show(shown);
}

void SplitFurniture::Show(TableSplit& split, const SplitLook& look) {
    Left.Show(split.Table, !look.IsPaid);
    // The list gets a copy with the promotions worked in; split.Part stays as it is, and the
    // change and the marks below are read from it.
    Right.Show(split.Part, split.PartToPay());
    Number.SetText(Stringx("|i.|i", {split.Table.Number, split.Counter}));
    Change.SetText(ChangeText(split.Part, look.LastChange));
    Want(SplitKeys::MoveBack, split.Part.MarkedCount);
    Want(SplitKeys::MoveToPart, split.Table.MarkedCount);
    // Paging is asked only after both lists have been filled, else the arrows would go by the rows
    // shown before.
    Want(SplitKeys::LeftUp, Left.List.Paging().HasUp());
    Want(SplitKeys::LeftDown, Left.List.Paging().HasDown());
    Want(SplitKeys::RightUp, Right.List.Paging().HasUp());
    Want(SplitKeys::RightDown, Right.List.Paging().HasDown());
    Want(SplitKeys::ToTable, look.HasNumber && split.Part.RowCount);
    Want(SplitKeys::Seat, Track_AnySeat(split.Table));
    Want(SplitKeys::Drinks, HasCategories && split.HasCategory(::Drinks));
    Want(SplitKeys::Food, split.HasCategory(::Food));
    CButton& portions = Buttons[SplitKeys::Portions];
    // Shown each time and not through Want, so that its face covers the number painted there
    // before; with no Portions it stays bare.
    portions.Show();
    if (!look.Portions) return;
    const Rect key = portions.Area();
    FieldAt({key.X0 + 6, key.Y0 + 4, key.X1 - 7, key.Y0 + 35}, 26, Theme::Gold, Theme::Panel, 'C')
        .SetText(Stringx(int{look.Portions}));
}
