#include "setup/rooms/RoomScreen.h"

#include "bill/TrackIndex.h"
#include "core/board/Buzzer.h"
#include "core/file/FileSystem.h"
#include "data/bill/BillNumbers.h"
#include "data/system/Dictionary.h"
#include "data/system/SystemData.h"
#include "gui/draw/Display.h"
#include "gui/draw/DrawText.h"
#include "gui/input/Touch.h"
#include "gui/screen/Ask.h"
#include "gui/screen/Screen.h"
#include "gui/widgets/ButtonGroup.h"
#include "gui/widgets/IconPicker.h"
#include "gui/widgets/ZoneText.h"
#include "sale/keypages/KeyLayerBuilder.h"
#include "sale/keypages/PagePictures.h"
#include "sale/screen/SaleMessages.h"
#include "sale/table/OpenTable.h"
#include "sale/table/TablePictures.h"
#include "setup/rooms/RoomStore.h"
#include "zones/Codes.h"
#include "zones/TableMapEditorZones.h"
#include "zones/Theme.h"

namespace {

constexpr Msg SaveRoom{22, "Save room_|t ?"}, InUse{6, "|t_just in use"};
constexpr Colour FitsInk = Theme::OkInk, IsPushedInk = Theme::Gold, NoRoomInk = Theme::Bad;
constexpr int LeastMove = 8, FrameWidth = 3;

class RoomScreen : public Screen {
public:
    explicit RoomScreen(RoomStore& store) : Store(store), Brush(RoomElements::Table(0, store.Kind, 0)) {}

private:
    using Zone = TableMapEditorZones;

    struct Drag {
        Point From, To;
        KeypadKey Element; // where it lay when the finger came down
        bool WasChosen = false, HasMoved = false;

        Rect Place() const;
    };

    void Enter(EventRecord&) override;
    void On(EventRecord&) override;
    void Leave(EventRecord&) override { Touch_SetMode(0); }
    bool TakesKeys() const override { return true; }

    FurnishedRoom& Shown() { return Store.Rooms[ShownRoom]; }
    void Draw();
    void DrawBrush() const;
    void TouchMap(const EventRecord&);
    void Grab(Point);
    void Drop(const Drag&);
    void Press(EventRecord&);
    void PickBrush(bool isTable);
    bool MayChange(const KeypadKey&) const;
    void Renumber();
    void Erase();
    void NextFloor();
    void Finish(EventRecord&);

    RoomStore& Store;
    size_t ShownRoom = 0, Floors = 0;
    KeypadKey Brush; // what a touch on the floor puts there
    uint16_t FirstNumber = 1;
    std::optional<size_t> Chosen;
    std::optional<Drag> Dragging;
    CButtonBar Tabs{Zone::RoomLast - Zone::Room + 1};
    UsbPictures Photos;
};

Rect RoomScreen::Drag::Place() const {
    const int x = HasMoved ? To.X - From.X : 0, y = HasMoved ? To.Y - From.Y : 0;
    return {Element.Place.X0 + x, Element.Place.Y0 + y, Element.Place.X1 + x, Element.Place.Y1 + y};
}

void RoomScreen::Enter(EventRecord&) {
    constexpr uint16_t selected = 200;
    for (TouchZone& zone : CurrentLayout.Zones) zone.OnPress = 1;
    if (Zone::Map < CurrentLayout.Zones.size()) { // it reaches beyond the floor, so that no release is missed
        TouchZone& map = CurrentLayout.Zones[Zone::Map];
        map.OnDrag = map.OnRelease = 1;
    }
    for (uint16_t room = 0; room < Store.Rooms.size(); ++room) {
        const TouchZone tab = ScreenLayout_Zone(Zone::Room + room);
        Tabs.Add({room, tab.Area(), static_cast<uint16_t>(tab.Value + selected), tab.Value, 0, Store.Rooms[room].Name});
    }
    Tabs.Select(0);
    Touch_SetMode(1);
    Draw();
    DrawBrush();
}

void RoomScreen::Draw() {
    Store.Paint(Shown());
    if (Chosen) App.DrawRect(PictureLayer, Shown().Elements.Keys[*Chosen].Place, FitsInk, FrameWidth);
    if (Dragging) {
        const Rect place = Dragging->Place();
        const auto fit = Shown().Elements.Fit(place, Store.Map(), Chosen);
        App.DrawImageTransparent(PictureLayer, RoomElement_Picture(Dragging->Element), place.X0, place.Y0);
        Colour ink = NoRoomInk;
        if (fit) ink = fit->X0 == place.X0 && fit->Y0 == place.Y0 ? FitsInk : IsPushedInk;
        App.DrawRect(PictureLayer, place, ink, FrameWidth);
    }
    App.Blit(PictureLayer, Store.Map(), ClassCApp::ScreenLayer, {Store.Map().X0, Store.Map().Y0});
}

void RoomScreen::DrawBrush() const {
    const TouchZone inks = ScreenLayout_Zone(Zone::Inks);
    const Colour ground = Zone_Colour(inks.X1, inks.Y1, Packing::HighByte);
    const Rect box = ScreenLayout_Zone(Zone::Brush).Area();
    App.FillRect(ClassCApp::ScreenLayer, box, ground);
    Picture_DrawFitted(RoomElement_Picture(Brush), box, ground);
    ZoneText(Zone::NextNumber, Zone::Inks, Packing::HighByte)
        .SetText(RoomElements::IsTable(Brush) ? Stringx(int{Store.FreeNumber(FirstNumber)}) : Stringx(" "));
}

void RoomScreen::On(EventRecord& event) {
    if (event.Code == ZoneCode::Choose) {
        TouchMap(event);
    } else if (event.Pressed) {
        Dragging.reset();
        Touch_SetMode(0); // as the dialogs expect it
        Press(event);
        if (!event.Running) return;
        Touch_SetMode(1);
    }
    Draw();
    if (!Dragging) DrawBrush();
}

void RoomScreen::TouchMap(const EventRecord& event) {
    const Point at{event.TouchX + Origin.X, event.TouchY + Origin.Y};
    if (event.Pressed) return Grab(at);
    if (!Dragging) return;
    Dragging->To = at;
    Dragging->HasMoved |= std::max(std::abs(at.X - Dragging->From.X), std::abs(at.Y - Dragging->From.Y)) >= LeastMove;
    if (event.Released) Drop(*std::exchange(Dragging, std::nullopt));
}

void RoomScreen::Grab(Point at) {
    Dragging.reset();
    if (!Store.Map().Holds(at)) return;
    const std::optional<size_t> before = std::exchange(Chosen, Shown().Elements.At(at));
    if (Chosen) {
        Dragging = Drag{at, at, Shown().Elements.Keys[*Chosen], Chosen == before};
        return;
    }
    const CImage picture = RoomElement_Picture(Brush);
    if (!picture || !Store.HasRoomForMore(Shown())) return Buzzer_BeepLong();
    const Point corner{std::max(at.X - picture.Width() / 2, 0), std::max(at.Y - picture.Height() / 2, 0)};
    Dragging = Drag{at, at, Brush};
    Dragging->Element.Place =
        KeyRect_Of({corner.X, corner.Y, corner.X + picture.Width() - 1, corner.Y + picture.Height() - 1});
    if (RoomElements::IsTable(Brush)) Dragging->Element.Value |= Store.FreeNumber(FirstNumber);
}

void RoomScreen::Drop(const Drag& drag) {
    if (Chosen && !drag.HasMoved) {
        if (drag.WasChosen) Chosen.reset();
        return;
    }
    std::vector<KeypadKey>& keys = Shown().Elements.Keys;
    const std::optional<Rect> place = Shown().Elements.Fit(drag.Place(), Store.Map(), Chosen);
    if (!place) return Buzzer_BeepLong();
    if (!Chosen) {
        Chosen = keys.size();
        keys.push_back(drag.Element);
    }
    keys[*Chosen].Place = KeyRect_Of(*place);
    Shown().IsChanged = true;
}

void RoomScreen::Press(EventRecord& event) {
    if (event.Code == EventCode::Button) {
        ShownRoom = event.KeyId;
        Tabs.Select(event.KeyId);
        return Chosen.reset();
    }
    switch (event.ZoneIndex) {
    case Zone::Tables:
    case Zone::Decoration: return PickBrush(event.ZoneIndex == Zone::Tables);
    case Zone::Number: return Renumber();
    case Zone::Erase: return Erase();
    case Zone::Floor: return NextFloor();
    case Zone::Back: return Finish(event);
    }
}

void RoomScreen::PickBrush(bool isTable) {
    std::vector<Path> files;
    for (const FolderEntry& file : Folder_Entries(
             isTable ? TableSets_Folder() + "\\*_Tbl.bmp" : RoomPictures_Folder() + "\\*_Pict.bmp", Look::Files))
        files.push_back(file.Full());
    std::ranges::sort(files, {}, &Path::View);
    const auto picked = IconPicker_Run(files);
    if (!picked) return;
    const auto number = static_cast<uint16_t>(files[*picked].FileName().ToLong());
    Brush =
        isTable ? RoomElements::Table(0, Store.Kind, static_cast<uint8_t>(number)) : RoomElements::Decoration(number);
}

// The bill of guests who sit there would be on no map any more.
bool RoomScreen::MayChange(const KeypadKey& element) const {
    const uint16_t number = element.LowValue();
    if (!RoomElements::IsTable(element) || !TrackIndex_Contains(Store.Kind, number)) return true;
    Tell(InUse, {Table_Label({Store.Kind, number})});
    return false;
}

// Of the chosen table, and of those that are placed from now on.
void RoomScreen::Renumber() {
    const auto typed = AskNumber(Word("Table:").CStr(), 1, LastTable); // others can't be opened
    if (!typed) return;
    FirstNumber = static_cast<uint16_t>(*typed);
    if (!Chosen || !RoomElements::IsTable(Shown().Elements.Keys[*Chosen])) return;
    if (Store.HasTable(FirstNumber)) return Tell(SaleSays::ValueRefused);
    if (!MayChange(Shown().Elements.Keys[*Chosen])) return;
    KeypadKey& table = Shown().Elements.Keys[*std::exchange(Chosen, std::nullopt)];
    table.Value = uint32_t{table.HighValue()} << 16 | FirstNumber;
    Shown().IsChanged = true;
}

void RoomScreen::Erase() {
    if (!Chosen) return Buzzer_BeepLong();
    std::vector<KeypadKey>& keys = Shown().Elements.Keys;
    if (!MayChange(keys[*Chosen])) return;
    keys.erase(keys.begin() + static_cast<ptrdiff_t>(*std::exchange(Chosen, std::nullopt)));
    Shown().IsChanged = true;
}

// The photos of the USB disk one after the other, then the plain floor.
void RoomScreen::NextFloor() {
    const std::vector<Path>& photos = Photos.Now();
    const size_t next = Floors++ % (photos.size() + 1);
    if (!Store.SetFloor(Shown(), next < photos.size() ? photos[next] : Path(""))) Buzzer_BeepLong();
}

void RoomScreen::Finish(EventRecord& event) {
    for (FurnishedRoom& room : Store.Rooms)
        if (room.IsChanged && Confirm(SaveRoom, {room.Name}) && !Store.Save(room)) Tell(SaleSays::Failure, {room.Name});
    KeyLayers_RunPending();
    Screen_Leave(event);
}

} // namespace

void TableMapEditor_Screen(EventRecord& event) {
    const auto store = std::make_unique<RoomStore>();
    if (store->Load(event.ScreenParam)) return RoomScreen(*store).Run(event);
    Tell(SaleSays::NotFound, {Word("Room")});
    Screen_GoTo(event, event.CurScreen);
}
