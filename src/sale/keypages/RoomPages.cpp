/*
 * Makes one page for each named room that has a template, for every track kind. The template's
 * ground is drawn first; then each key gets its picture, caption and value, and the page is stored
 * together with its picture. Old room pages are cleared beforehand, so their numbers can be used
 * again. If no page is free, a generated sales page gives up its number, and the result tells the
 * caller to make the sales pages anew.
 */
#include "sale/keypages/RoomPages.h"

#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/store/PageStore.h"
#include "data/keys/KeyPages.h"
#include "data/records/TrackSetupStore.h"
#include "data/system/SystemData.h"
#include "gui/draw/Display.h"
#include "gui/draw/DrawText.h"
#include "gui/keys/KeyPainter.h"
#include "sale/keypages/PagePictures.h"

namespace {

constexpr uint32_t TrackPages = 0xE000; // plus the track kind from 1: what its quick button opens

struct RoomPlan {
    uint16_t Template;
    uint8_t Index;
    Stringx Name;
};

// Rooms without a name or a template are left out, so a place in the list can differ from the
// room's own index: with rooms 0 and 2 in use, room 2 stands at place 1. Buttons go by the place;
// the index is kept beside it.
std::vector<RoomPlan> RoomsOf(uint8_t kind) {
    std::vector<RoomPlan> rooms;
    const CTrackSetupCursor setup = TrackSetup_Of(kind);
    const auto pages = Keypad_Summaries();
    for (uint8_t room = 0; room < std::size(setup.Record.Rooms); room++) {
        const auto page = std::ranges::find_if(pages, [&](const KeypadSummary& p) {
            return p.Kind == PageKind::Rooms && !p.IsGenerated && p.Menu == kind + 1 && p.Group == room;
        });
        const Stringx name = setup.RoomName(room);
        if (!name.IsEmpty() && page != pages.end()) rooms.push_back({page->Number, room, name});
    }
    return rooms;
}

// Draws one room and gives its keys their meaning.
class RoomPage {
public:
    RoomPage(KeypadLayoutRecord& page, uint8_t kind, const std::vector<RoomPlan>& rooms, size_t shown)
        : Page(page), Kind(kind), Rooms(rooms), Shown(shown) {}
    void Make(uint16_t& nextTable);

private:
    void DropTemplateKeys();
    void MakeTable(KeypadKey&, uint16_t& nextTable) const;
    void MakeRoomButton(KeypadKey&);
    void MakeQuickButton(KeypadKey&) const;

    Path Picture(const Stringx& name) const {
        return Path("|s\\|3#\\|3#_|t.bmp", {DataFolder(DataFolders::Layer), Page.PictureNo, Page.PictureNo, name});
    }
    void DrawOnKey(const KeypadKey& key, const Stringx& picture) const {
        App.DrawImage(PictureLayer, CImage(Picture(picture)), key.Place.X0, key.Place.Y0,
                      {0, 0, key.Place.X1 - key.Place.X0, key.Place.Y1 - key.Place.Y0});
    }
    void Write(const KeypadKey& key, const Stringx& text) const {
        constexpr FontSpec caption = 13;
        TextBox_DrawWrapped(PictureLayer, key.Place, text.View(), {caption, Page.KeyTextColour, NoColour, 'C', 'C'});
    }

    KeypadLayoutRecord& Page;
    const uint8_t Kind;
    const std::vector<RoomPlan>& Rooms;
    const size_t Shown;
    // Also counts buttons for which there is no room, so it can exceed the number of rooms.
    size_t Buttons = 0; // to rooms, so far
};

// Closes the gaps among the page's own keys and lets the shared keys follow directly. The shared
// ones must be copied before KeyCount changes, since their position depends on it.
void RoomPage::DropTemplateKeys() {
    std::vector<KeypadKey> keys;
    for (const KeypadKey& key : Page.Own())
        if (!key.TemplateOnly) keys.push_back(key);
    const size_t count = keys.size();
    keys.insert(keys.end(), Page.Keys + Page.Own().size(), Page.Keys + Page.All().size());
    std::ranges::fill(Page.Keys, KeypadKey{});
    std::ranges::copy(keys, Page.Keys);
    Page.KeyCount = static_cast<uint16_t>(count);
}

// Keys are handled in the order of the page, and that order matters: a room button gets its room
// by counting, and a quick button refers to the room buttons before it.
void RoomPage::Make(uint16_t& nextTable) {
    DropTemplateKeys();
    for (size_t i = 0; i < Page.Own().size(); i++) {
        KeypadKey& key = Page.Keys[i];
        if (key.Reserved) continue;
        if (key.Kind == Command::Track && key.LowValue() == 0) {
            Write(key, TrackSetup_Of(key.HighValue() & 0xFF).Name);
        } else if (key.Kind == Command::Track) {
            MakeTable(key, nextTable);
        } else if (key.Kind == Command::LinkPage && key.LowValue() == KeyPage::Room) {
            MakeRoomButton(key);
        } else if (key.Kind == Command::LinkPage && key.LowValue() == KeyPage::FirstChoice) {
            MakeQuickButton(key);
        }
    }
}

// Tables of the first type are numbered one after the other, through all rooms.
void RoomPage::MakeTable(KeypadKey& key, uint16_t& nextTable) const {
    const int type = key.HighValue() & 0xFF;
    const CImage free(Picture(Stringx("|i_FREE", {type})), PictureKey::Corner);
    // Leaves before a number is used up, so a table type without this picture causes no gap in the
    // numbering.
    if (!free) return;
    // Centres the picture on the key: between 100 and 200, a width of 40 starts at (300 - 40) / 2
    // = 130.
    const int x = (key.Place.X0 + key.Place.X1 - free.Width()) / 2,
              y = (key.Place.Y0 + key.Place.Y1 - free.Height()) / 2;
    App.DrawImageTransparent(PictureLayer, free, x, y);
    // Only the low half is replaced; the upper one holds the table type. This has to come before
    // the number's picture is looked up, as that uses the new number.
    if (type == 0) key.Value = (key.Value & 0xFFFF0000) | nextTable++;
    const CImage number(Picture(Stringx("|i_TrkNO_|3#", {type, key.LowValue()})));
    if (number)
        App.DrawImage(PictureLayer, number, key.Place.X1 - number.Width(), key.Place.Y1 - number.Height());
    else
        Write(key, Stringx("|i", {key.LowValue()}));
}

// The first button leads to the first room in the list, the second to the next. Buttons beyond the
// last room are switched off and stay undrawn.
void RoomPage::MakeRoomButton(KeypadKey& key) {
    const size_t place = Buttons++;
    key.On = place < Rooms.size();
    if (!key.On) return;
    // Page, track kind and place share one value: kind 1 and place 2 add 0x02010000 to the page.
    key.Value = KeyPage::Room | Kind << 16 | static_cast<uint32_t>(place) << 24;
    DrawOnKey(key, place == Shown ? "BttRoomOn" : "BttRoomOff");
    Write(key, Rooms[place].Name);
}

// That of the last room with a button before it.
void RoomPage::MakeQuickButton(KeypadKey& key) const {
    // Without a button before it, the subtraction below would wrap around.
    if (Buttons == 0) return;
    // With 3 buttons but 2 rooms, this gives place 1, the last real room.
    const size_t place = std::min(Buttons, Rooms.size()) - 1;
    constexpr size_t most = std::size(TrackSetupRecord{}.QuickButtons);
    if (place >= most || !TrackSetup_Of(Kind).Record.QuickButtons[place].On) return;
    key.On = 1;
    // Kind 1 and place 2 give 0x2E002: the page 0xE002 with the place above it.
    key.Value = (TrackPages + Kind + 1) | static_cast<uint32_t>(place) << 16;
    DrawOnKey(key, "BttTrack");
    Write(key, QuickButton_Label(Kind, static_cast<int>(place)));
}

// False: it took the place of a sales page.
bool StorePage(KeypadLayoutRecord& page) {
    page.PageNo = Keypad_FindFreePage(FirstGeneratedPage - 1);
    const bool isFree = page.PageNo != 0;
    if (!isFree) page.PageNo = Keypad_FindReusablePage();
    if (page.PageNo != 0 && Keypad_Write(page, page.PageNo)) PagePicture_Save(page);
    return isFree;
}

} // namespace

bool RoomPages_Make() {
    for (const KeypadSummary& page : Keypad_Summaries())
        if (page.Kind == PageKind::Rooms && page.IsGenerated) Keypad_Clear(page.Number);
    bool hadRoom = true;
    // Kept outside both loops, so the numbering runs on through the rooms of all track kinds.
    uint16_t nextTable = 1;
    for (uint8_t kind = 0; kind < TrackKinds; kind++) {
        const std::vector<RoomPlan> rooms = RoomsOf(kind);
        for (size_t i = 0; i < rooms.size(); i++) {
            KeypadLayoutRecord page;
            // A room whose template or ground picture is missing is passed over, but its button
            // still appears on the other rooms' pages.
            if (!Keypad_Read(page, rooms[i].Template) || !PagePicture_DrawGround(page, PagePicture(page.PageNo)))
                continue;
            RoomPage(page, kind, rooms, i).Make(nextTable);
            page.InUse = 1;
            // Counted from 0 here, whereas templates carry the track kind from 1.
            page.Menu = kind;
            page.GroupNo = static_cast<uint16_t>(i);
            page.DeptNo = rooms[i].Index;
            // One false is enough for the whole result, yet the remaining rooms are still stored.
            hadRoom &= StorePage(page);
        }
    }
    return hadRoom;
}

// Gives the first generated sales page in the summaries, or 0 if there is none. Its content is
// lost when the caller writes to it.
uint16_t Keypad_FindReusablePage() {
    for (const KeypadSummary& page : Keypad_Summaries())
        if (page.Number >= FirstGeneratedPage && page.IsGenerated && page.Kind == PageKind::Sales) return page.Number;
    return 0;
}
