/*
 * Draws a bill as a touchable card, with a skin that says where each text stands and a picture
 * behind it. A skin has to be loaded before Draw, since the size of the card and all places come
 * from it. Draw puts the widget and its one touch zone in place, then the picture, and then writes
 * head, people and rows over it, all measured from the stored corner. Cards of the journal show
 * most parts whatever the skin says, while other cards follow its switches.
 */
#include "sale/screen/BillCard.h"

#include "bill/DrinkCards.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "data/bill/TrackRecord.h"
#include "data/records/Customers.h"
#include "data/records/Documents.h"
#include "data/records/Waiters.h"
#include "data/system/Dictionary.h"
#include "gui/draw/Display.h"
#include "gui/draw/DrawText.h"
#include "journal/reader/Lookup.h"

namespace {

constexpr int CustomerPitch = 20, Gap = 6;

// Small letters are those of counter sales. Some states look the same for both.
const char* PictureOf(char state) {
    // Each entry lists all letters that share a picture, so C and c both give CUT. A letter found
    // nowhere, such as S, gives STD.
    constexpr struct {
        const char *Letters, *Name;
    } pictures[] = {{"?E", "Ext"},    {"e", "Ext_B"},    {"V", "ExtInc"},    {"v", "ExtInc_B"},   {"Cc", "CUT"},
                    {"D", "DEL"},     {"d", "DEL_B"},    {"F", "FULLVOID"},  {"f", "FULLVOID_B"}, {"H", "HOTEL"},
                    {"h", "HOTEL_B"}, {"I", "INC"},      {"i", "INC_B"},     {"L", "LOCK"},       {"l", "LOCK_B"},
                    {"M", "MOVE"},    {"m", "MOVE_B"},   {"O", "OFFER"},     {"o", "OFFER_B"},    {"s", "STD_B"},
                    {"Aa", "AUTO_B"}, {"r", "Refund_B"}, {"Xx", "AUTODEL_B"}};
    for (const auto& picture : pictures)
        if (std::string_view(picture.Letters).find(state) != std::string_view::npos) return picture.Name;
    return "STD";
}

// Outside the journal this is the first four letters of the document's name and the closing stamp,
// or nothing when the document type is unknown.
Stringx DocumentText(const TrackRecord& bill, bool journal) {
    if (journal) return Card_Document(bill);
    CDocumentCursor document;
    return document.Read(bill.DocumentType) ? Stringx("|t |l", {document.Name.Mid(0, 4), bill.CloseStamp}) : "";
}

} // namespace

Path WaiterPhoto(uint16_t waiter) { return Path("|t\\WAI|5#.bmp", {DataFolder(DataFolders::Waiters), waiter}); }

// Each of the two looks has its own skin file and its own picture, so selecting a card may also
// move its texts.
bool BillCard::LoadSkin(const Path& prefix, bool selected) {
    const Path name = prefix + (selected ? "_On" : "_Off");
    return Load(name + ".bin", name + ".bmp");
}

// All states share one skin file and differ only in the picture: D takes DEL.bmp. Changing the
// state therefore does not read the skin again.
bool BillCard::LoadDocumentSkin(const Path& prefix, char state) {
    return Load(prefix + "STD.bin", prefix + PictureOf(state) + ".bmp");
}

bool BillCard::Load(const Path& skin, const Path& picture) {
    if (!(skin == SkinFile)) {
        const auto bytes = File_Read(skin);
        // The file is copied over the skin as it is, so one that is too short is turned down
        // before anything has changed. Bytes beyond the size of the skin are ignored.
        if (!bytes || bytes->size() < sizeof Skin) return false;
        std::copy_n(bytes->begin(), sizeof Skin, RoomOf(Skin).begin());
        // Remembered only after the skin was read, so a file that failed is tried again next time.
        SkinFile = skin;
    }
    return SetImage(picture);
}

void BillCard::Draw(Point at, const TrackRecord& bill, const CardOptions& options) {
    const Rect area{at.X, at.Y, at.X + Size().X, at.Y + Size().Y};
    // Compares with the corner of the last drawing, so it has to come before Corner is set. What
    // lay behind the card at its old place does not belong to the new one.
    if (IsVisible() && (at.X != Corner.X || at.Y != Corner.Y)) DropBackground();
    if (!IsCreated() && !Create(area, 'B')) return;
    // Everything written below is placed from Corner, so it must be set before the first text.
    Corner = at;
    MoveTo(area);
    ClearZones();
    // One zone over the whole card; a touch anywhere on it reports the code and value that the
    // caller gave.
    AddZone({0, 0, Width, Height}, {options.Code, 0, options.Value}, true);
    SetVisible(true);
    DrawAt(at.X, at.Y);
    DrawHead(bill, options);
    DrawPeople(bill, options);
    DrawRows(bill, options);
}

void BillCard::Write(const CardText& place, const Stringx& text, int down) const {
    // The text may run up to 6 before the right edge: on a card 200 wide, one that starts at 10
    // gets 184.
    Screen_DrawText(Corner.X + place.X, Corner.Y + place.Y + down, text.View(), {place.Font, place.Ink},
                    Width - place.X - Gap, From::Corner);
}

void BillCard::DrawHead(const TrackRecord& bill, const CardOptions& options) const {
    const bool all = options.Journal;
    if (all || Skin.Number.Shown) Write(Skin.Number, Card_Number(bill, options.Journal));
    // The seat is the one part that the journal leaves out.
    if (!all && Skin.Seat.Shown) DrawSeat(bill.ShownSeat);
    if (all || Skin.Date.Shown) Write(Skin.Date, Stringx("|1D", {+bill.OpenDate}));
    // The opening time loses its last two digits: 193045 becomes 1930.
    const uint32_t time = options.Journal ? Document_Time(bill) : bill.OpenTime / 100;
    if (all || Skin.Time.Shown) Write(Skin.Time, Stringx("|O", {time}));
    if (all || Skin.Total.Shown) {
        const Stringx total("|6E", {options.Journal ? options.Sign * bill.RunningTotal : Bill_Owed(bill)});
        // Here X is the right edge and not the start: the text begins at the corner of the card,
        // is X wide and is aligned to the right. Write cannot do this.
        Screen_DrawText(Corner.X, Corner.Y + Skin.Total.Y, total.View(),
                        {Skin.Total.Font, Skin.Total.Ink, NoColour, 'R'}, Skin.Total.X, From::Corner);
    }
    Write(Skin.Document, DocumentText(bill, options.Journal));
}

// With a dark edge: it may stand on any picture.
void BillCard::DrawSeat(int seat) const {
    const Stringx text("|2#", {seat});
    // Two copies in ink 0, one up and to the left, one down and to the right. The coloured number
    // comes last, or they would cover it.
    for (const int shift : {-1, 1}) {
        CardText edge = Skin.Seat;
        edge.X += shift;
        edge.Ink = 0;
        Write(edge, text, shift);
    }
    Write(Skin.Seat, text);
}

void BillCard::DrawPeople(const TrackRecord& bill, const CardOptions& options) const {
    if (CWaiterCursor waiter; waiter.Read(bill.Waiter)) {
        if (options.Journal || Skin.Waiter.Shown) Write(Skin.Waiter, waiter.Name);
        // The journal tries the photo even if the waiter's record names none. For an unknown
        // waiter neither name nor photo is drawn.
        if (Skin.PhotoShown && (options.Journal || waiter.Record.Photo))
            App.DrawImageTransparent(ClassCApp::ScreenLayer, CImage(WaiterPhoto(bill.Waiter), PictureKey::White),
                                     Corner.X + Skin.PhotoX, Corner.Y + Skin.PhotoY);
    }
    // This also leaves out the room of a hotel guest, which is written in the same block.
    if (!Skin.Customer.Shown) return;
    std::vector<Stringx> lines;
    if (CCustomerCursor customer; bill.Customer && customer.Read(bill.Customer)) {
        const auto block = CustomerBlock(customer);
        lines = {block[0], block[1], block[2], Stringx("|t |t", {Word("Vat Code 2:"), block[3]})};
    }
    if (options.Journal && bill.HotelOrderNumber) lines.push_back(Stringx("|t", {bill.RoomText}));
    // The room follows the four lines of the customer, 80 below the first, or takes the first
    // place when there is no customer.
    for (size_t i = 0; i < lines.size(); ++i) Write(Skin.Customer, lines[i], static_cast<int>(i) * CustomerPitch);
}

void BillCard::DrawRows(const TrackRecord& bill, const CardOptions& options) const {
    const int left = Corner.X + Skin.RowsLeft, width = Skin.RowsRight - Skin.RowsLeft;
    const TextStyle text{Skin.RowsFont, Skin.RowsInk}, amount{Skin.RowsFont, Skin.RowsInk, NoColour, 'R'};
    const Font font(Skin.RowsFont);
    int y = Corner.Y + Skin.RowsTop;
    for (const CardLine& line : Card_Lines(bill, options, Skin.MostRows)) {
        // A row that would not fit completely is left out with all that follow. With a height of
        // 100, a first row at 60 and rows of 18, the second ends at 96 and a third has no room.
        if (y + Skin.RowHeight > Corner.Y + Height) break;
        if (line.IsRule) Screen_DrawText(left, y + 3, Stringx(11, "°").View(), text, width, From::Corner);
        Stringx figures = line.Amount;
        // Leading blanks would count in the width measured below and take room from the text.
        figures.TrimLeft();
        // The text gives way to the amount: with 180 for the row and figures 40 wide, it gets 134.
        Screen_DrawText(left, y, line.Text.View(), text, width - font.Width(figures.View()) - Gap, From::Corner);
        Screen_DrawText(left, y, figures.View(), amount, width, From::Corner);
        y += Skin.RowHeight;
    }
}
