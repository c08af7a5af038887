/*
 * Shows waiters with photo and name, page by page, and answers with the number of the one touched,
 * or 0 when closed without a choice. List filters the waiter table and starts a new Page, Draw has
 * Page go through the slots, and DrawSlot writes the waiter's number into the slot's touch zone,
 * from where a touch brings it to On. One class serves two screens: a PickerLook gives the zones
 * and button values, and Searches tells the two apart.
 */
#include "customers/staff/WaiterPicker.h"
#include "core/file/DataFolders.h"
#include "customers/DeskScreen.h"
#include "data/records/Waiters.h"
#include "gui/draw/Display.h"
#include "gui/draw/IconFile.h"
#include "gui/input/OperatorKey.h"
#include "gui/lists/Pages.h"
#include "gui/lists/SearchList.h"
#include "gui/screen/Ask.h"
#include "gui/screen/Modal.h"
#include "gui/widgets/ZoneText.h"
#include "zones/JournalWaitersZones.h"
#include "zones/Screens.h"
#include "zones/Theme.h"
#include "zones/WaiterPickerZones.h"

namespace {

struct PickerLook {
    uint16_t Screen;
    uint8_t CountAt, FirstPhoto; // zones; those of the names follow the photos
    uint8_t AllAt;
    uint16_t Previous, Next, All; // what the buttons report
};
// The first photo zone also tells, in its Arg, how many slots a page has.
constexpr PickerLook WithSearch{Screens::WaiterPicker,
                                WaiterPickerZones::FirstPhoto,
                                WaiterPickerZones::FirstPhoto,
                                WaiterPickerZones::All,
                                0,
                                1,
                                3};
constexpr PickerLook OfJournal{Screens::JournalWaiters,
                               JournalWaitersZones::Previous,
                               JournalWaitersZones::Photo,
                               JournalWaitersZones::Everyone,
                               '$',
                               '%',
                               '<'};
// Must differ from the button values in both looks, since On tells the buttons apart by KeyId
// alone.
constexpr uint16_t SearchKey = 2;
constexpr int NoPhoto = 13, EmptySlot = 14;

class WaiterPicker : public Popup<uint16_t> {
public:
    WaiterPicker(const PickerLook&, bool offersAll);

private:
    void On(EventRecord&) override;
    void List(const Stringx& wanted);
    void Draw();
    void DrawSlot(size_t slot, int waiter) const;
    CTextField NameAt(const TouchZone&) const;
    bool Searches() const { return Look.Screen == Screens::WaiterPicker; }

    const PickerLook& Look;
    bool ShowsAll;
    std::vector<std::pair<uint16_t, Stringx>> Waiters;
    CellPages Page{1, 0};
    CButton Previous, Next, All, Search;
};

WaiterPicker::WaiterPicker(const PickerLook& look, bool offersAll) : Look(look), ShowsAll(offersAll) {
    // The layout comes first, as the buttons below read their places from it.
    if (!Screen_LoadLayout(Event, look.Screen)) Close(0);
    Previous.Create(Button_AtZone(WaiterPickerZones::Previous, look.Previous));
    Next.Create(Button_AtZone(WaiterPickerZones::Next, look.Next));
    All.Create(Button_AtZone(look.AllAt, look.All));
    if (Searches()) Search.Create({SearchKey, ScreenLayout_Zone(WaiterPickerZones::Search).Area()});
    Search.Show();
    List("");
}

void WaiterPicker::List(const Stringx& wanted) {
    Waiters.clear();
    for (const auto& waiter : Table<CWaiterCursor>()) {
        // The journal's list leaves out the last number of the table; the search list keeps it.
        const bool isNobody = !Searches() && waiter.Number == Table_Capacity<WaiterRecord>();
        if (!isNobody && NameMatches(waiter.Name, wanted)) Waiters.emplace_back(waiter.Number, waiter.Name);
    }
    Page = {ScreenLayout_Zone(Look.CountAt).Arg, static_cast<uint32_t>(Waiters.size())};
    // With search, the button for all takes the filter away, so it shows only while there is one.
    // The journal's keeps what the caller asked for.
    if (Searches()) ShowsAll = !wanted.IsEmpty();
    Draw();
}

CTextField WaiterPicker::NameAt(const TouchZone& place) const {
    CTextField name;
    name.X = place.X0;
    name.Y = place.Y0;
    name.H = name.V = 'C';
    // With search, one zone gives size and font for the names, X0 and Y0 being width and height.
    // In the journal each name's own zone does.
    const TouchZone look = Searches() ? ScreenLayout_Zone(WaiterPickerZones::Names) : place;
    const TouchZone inks = ScreenLayout_Zone(WaiterPickerZones::NameInks);
    name.Width = Searches() ? look.X0 : static_cast<uint16_t>(place.Area().Width());
    name.Height = Searches() ? look.Y0 : static_cast<uint16_t>(place.Area().Height());
    name.Typeface = static_cast<Face>(look.Code);
    if (look.Arg) name.Size = look.Arg;
    name.TextColour = Searches() ? Zone_Colour(inks.X1, inks.Y1, Packing::HighByte) : Theme::White;
    name.BackColour = Searches() ? Zone_Colour(inks.X0, inks.Y0, Packing::HighByte) : Theme::Page;
    return name;
}

void WaiterPicker::DrawSlot(size_t slot, int waiter) const {
    if (Look.FirstPhoto + slot >= CurrentLayout.Zones.size()) return;
    TouchZone& zone = CurrentLayout.Zones[Look.FirstPhoto + slot];
    // A negative waiter means a slot without one: number 0 turns its zone off, and a blank takes
    // the name's place.
    const auto& [number, name] =
        waiter < 0 ? std::pair(uint16_t{0}, Stringx(" ")) : Waiters[static_cast<size_t>(waiter)];
    zone.On = number != 0;
    zone.Value = number;

    const auto icon = [&](int picture) {
        const CImage image(Icon_File(picture));
        App.DrawImage(ClassCApp::ScreenLayer, image, zone.X0, zone.Y0);
    };
    const CImage photo = number ? CImage(Waiter_PhotoFile(number)) : CImage();
    icon(number && !photo ? NoPhoto : EmptySlot);
    if (photo)
        App.DrawImage(ClassCApp::ScreenLayer, photo, zone.X0, zone.Y0, {1, 1, zone.X1 - zone.X0, zone.Y1 - zone.Y0});
    // Names follow the photos: with FirstPhoto 20 and 12 slots, slot 3 has its photo in zone 23
    // and its name in zone 35.
    NameAt(ScreenLayout_Zone(Look.FirstPhoto + Page.PerPage + slot)).SetText(name);
}

void WaiterPicker::Draw() {
    Page.Draw([&](int slot, int waiter) { DrawSlot(static_cast<size_t>(slot), waiter); });
    Show(Previous, Page.HasUp());
    Show(Next, Page.HasDown());
    Show(All, ShowsAll);
}

void WaiterPicker::On(EventRecord& event) {
    if (event.Code == ZoneCode::Back || OperatorKey_WasTaken()) return Close(0);
    if (event.Code == ZoneCode::Choose) return Close(event.KeyId);
    if (event.Code != EventCode::Button) return;
    // The same button ends the search in one look and in the other closes with every waiter as the
    // answer.
    if (event.KeyId == Look.All) return Searches() ? List("") : Close(EveryWaiter);
    if (event.KeyId == SearchKey) {
        // Leaving the question without an answer keeps the list as it is.
        if (const auto wanted = AskText("", "", sizeof WaiterRecord::Name)) List(*wanted);
        return;
    }
    event.KeyId == Look.Next ? Page.Down() : Page.Up();
    Draw();
}

} // namespace

uint16_t WaiterPicker_Run() { return WaiterPicker(WithSearch, false).Run(); }
uint16_t WaiterPicker_RunForJournal(bool offersAll) { return WaiterPicker(OfJournal, offersAll).Run(); }
