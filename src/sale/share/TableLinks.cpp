/*
 * Draws the tables of a room with their state and lets the waiter join some to one bill, release a
 * group or dissolve all links. Touches go to the map, which decides what may be chosen together;
 * the buttons send its choice to the bill desk. After each such action the map is rebuilt from the
 * stored bills, which also drops the choice. Show then redraws everything and lays the touch zones
 * over the tables in map order.
 */
#include "sale/share/ShareScreens.h"

#include "bill/BillDesk.h"
#include "core/file/DataFolders.h"
#include "data/bill/BillNumbers.h"
#include "data/system/Dictionary.h"
#include "data/system/Role.h"
#include "gui/draw/Display.h"
#include "gui/draw/DrawText.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/screen/WatchedScreen.h"
#include "gui/widgets/ButtonSet.h"
#include "link/protocol/LockList.h"
#include "sale/screen/KeyMessages.h"
#include "sale/screen/OrderView.h"
#include "sale/screen/SaleMessages.h"
#include "sale/share/LinkMap.h"
#include "sale/table/OpenTable.h"
#include "zones/Codes.h"
#include "zones/Screens.h"
#include "zones/TableLinksZones.h"
#include "zones/Theme.h"

namespace {

constexpr int OnScreen = ClassCApp::ScreenLayer, NumberFont = 14, SmallFont = 22;
constexpr Colour HeadInk = Theme::Ok, MemberInk = Theme::Bad;

class TableLinks : public Screen {
public:
    explicit TableLinks(const KeypadLayoutRecord& room)
        : Room(room), Map(room), Free(StatePicture("Link.bmp")), Busy(StatePicture("ToLinkBusy.bmp")),
          Linked(StatePicture("OnLinking.bmp")),
          Floor(Path("|t\\|s\\|3#_Layer.bmp", {DataFolder(DataFolders::Menu), "DOZIVUZ", room.PictureNo})) {}

private:
    // Called while the members are still being initialized, so Room has to stay declared before
    // the pictures.
    CImage StatePicture(const char* name) const {
        const uint16_t set = Room.PictureNo;
        return CImage(Path("|s\\|3#\\|3#_|i_|s", {DataFolder(DataFolders::Layer), set, set, 0, name}),
                      PictureKey::Corner);
    }

    void Enter(EventRecord&) override {
        SaleView().Hide();
        Link.emplace(TableLinksZones::Link);
        Release.emplace(TableLinksZones::Release);
        Show();
    }

    void Turn(EventRecord& event) override { Screen_FollowKey(event); }
    bool TakesKeys() const override { return true; }

    void On(EventRecord& event) override {
        switch (event.Code) {
        case ZoneCode::Back: return Screen_GoTo(event, Screens::Sales);
        case ZoneCode::Choose:
            // The zone's index is the table's index in the map, because Show fills both in the
            // same order. A refused touch changes nothing.
            if (!Map.Touch(event.ZoneIndex)) Tell(SaleSays::NotNow, {Word("only one may be occupied")});
            break;
        case EventCode::Button: Change(event.KeyId == Link->Value ? LinkAction::Link : LinkAction::Release); break;
        case ZoneCode::Clear:
            // A refusal keeps the choice, as the map is rebuilt only after the links are
            // dissolved.
            if (!Confirm(Says::Sure)) return;
            Bills().Link(LinkAction::Dissolve, {});
            Map = LinkMap(Room);
        }
        Show();
    }

    void Change(LinkAction action) {
        // Copied before the map is replaced, since the numbers are still needed to find who holds
        // a table.
        const std::vector<uint16_t> chosen = Map.Chosen();
        const bool isDone = Bills().Link(action, chosen);
        Map = LinkMap(Room);
        const auto held = std::ranges::find_if(chosen, [](uint16_t table) { return TableLocks.IsHeld({0, table}); });
        // A table in the lock list explains the failure better than the general message, so it is
        // looked for first.
        if (!isDone && held != chosen.end()) return Table_TellHolder({0, *held});
        if (!isDone) return Tell(SaleSays::NotNow, {Word("only one may be occupied")});
        if (Till_IsClient()) Tell(Says::Done);
    }

    void Show() {
        const Rect area = Room.VisibleRect;
        App.Hold(true);
        if (Room.Kind == PageKind::Rooms) App.DrawImage(OnScreen, Floor, area.X0, area.Y0, area);
        // Ends at the shorter of the two lists. A rebuilt map has the same tables in the same
        // order, as these come from the room's keys alone, so no zone of an earlier pass is left
        // over.
        for (size_t i = 0; i < Map.Tables.size() && i < CurrentLayout.Zones.size(); ++i) {
            const Rect place = Map.Tables[i].Place;
            TouchZone& zone = CurrentLayout.Zones[i];
            zone.On = 1;
            zone.X0 = place.X0, zone.Y0 = place.Y0, zone.X1 = place.X1, zone.Y1 = place.Y1;
            Draw(Map.Tables[i]);
        }
        if (!Map.CanLink()) Link->ShowIf(false); // they may share their place
        // At most one of the two buttons is shown, since CanLink is false whenever CanRelease is
        // true.
        Release->ShowIf(Map.CanRelease());
        Link->ShowIf(Map.CanLink());
        App.Hold(false);
    }

    void Draw(const MappedTable& table) const {
        // A group goes before rows: a linked table shows as linked even if its bill has rows.
        const CImage& picture = table.Head ? Linked : table.HasRows ? Busy : Free;
        // Centred on the key: a place 100 wide and a picture 60 wide give an offset of 20. A
        // larger picture gives a negative offset and overlaps evenly.
        const int x = table.Place.X0 + (table.Place.Width() - picture.Width()) / 2;
        const int y = table.Place.Y0 + (table.Place.Height() - picture.Height()) / 2;
        const Rect plate{x + 3, y + 2, x + picture.Width() - 4, y + picture.Height() - 3};
        const auto write = [&](uint16_t number, int font, Colour ink, char h, char v) {
            DrawInBox(OnScreen, plate, Stringx(number).View(), {font, ink, NoColour, h, v}, Breaks::Never);
        };
        App.DrawImageTransparent(OnScreen, picture, x, y);
        // Table 7 in the group of 5 shows a large 5 in the middle and a small 7 in the corner; the
        // head shows its number once.
        write(table.Head ? table.Head : table.Number, NumberFont, table.Head ? HeadInk : 0, 'C', 'C');
        if (table.Head && table.Head != table.Number) write(table.Number, SmallFont, MemberInk, 'R', 'B');
        if (table.IsChosen) App.DrawRect(OnScreen, table.Place, Theme::Accent, 5);
    }

    // A reference that is read again for each new map, so the layout must outlive the screen.
    const KeypadLayoutRecord& Room;
    LinkMap Map;
    const CImage Free, Busy, Linked, Floor;
    std::optional<ZoneButton> Link, Release;
};

} // namespace

void TableLink_Overlay(Sale& sale) {
    // An empty table bill is put away before the map is built, because the map reads the stored
    // bills in its constructor. A bill with rows stays in hand.
    if (sale.Bill.RowCount == 0 && IsTableBill(sale.Bill)) {
        if (!Table_PutAway(sale.Bill)) return Tell(KeySays::ServerBusy), Screen_GoTo(sale.Event, Screens::Sales);
        Track_New(sale.Bill, sale.Entry);
    }
    TableLinks(*sale.Event.KeyLayerPanel).Run(sale.Event);
}
