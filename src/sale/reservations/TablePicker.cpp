/*
 * Shows the map of a room and lets the waiter touch a table for one reservation. The constructor
 * loads the layout, makes a button for each room it finds and draws the first room; drawing gives
 * every table key a touch zone that carries its number. A touch comes back through On to Choose,
 * which closes at once for a table without other reservations and otherwise lists them and waits
 * for Ok. The counts on the map, the list and the check for clashes all rest on the day book read
 * at the start, and on a copy of the reservation that holds the choice so far.
 */
#include "sale/reservations/TablePicker.h"

#include "bill/TrackStore.h"
#include "core/file/DataFolders.h"
#include "data/keys/KeyPages.h"
#include "data/keys/KeypadLayout.h"
#include "data/records/TrackSetups.h"
#include "gui/draw/Display.h"
#include "gui/draw/DrawText.h"
#include "gui/screen/Modal.h"
#include "gui/screen/Screen.h"
#include "gui/widgets/ButtonGroup.h"
#include "gui/widgets/Gridx.h"
#include "sale/reservations/ReservationTexts.h"
#include "sale/table/TableGroups.h"
#include "sale/table/TablePictures.h"
#include "zones/Codes.h"
#include "zones/ReservationTablesZones.h"
#include "zones/Screens.h"
#include "zones/Theme.h"

namespace {

constexpr uint8_t TableTouched = 225, MostRooms = 8;
// Room buttons use their index as id, 0 to 7, so 8 is the first one free. Raising MostRooms
// without moving this would make a room answer as Ok.
constexpr uint16_t OkButton = 8;
constexpr Colour Clash = Theme::Bad;

class TablePicker : public Popup<std::optional<uint16_t>> {
public:
    explicit TablePicker(const ReservationRecord&);

private:
    void On(EventRecord&) override;
    void Reservation_DrawRoomMap(uint8_t room);
    void DrawTable(const KeypadKey&, TouchZone&) const;
    void Choose(uint16_t table);
    std::vector<ReservationRecord> Waiting(uint16_t table) const;
    // The room goes into the top byte of the page key: room 2 adds 0x02000000. False when no page
    // number is found or the page cannot be read.
    static bool ReadRoom(KeypadLayoutRecord& page, uint8_t room) {
        const uint16_t number = KeyPage_Number(KeyPage::Room | uint32_t{room} << 24);
        return number && Keypad_Read(page, number);
    }

    ReservationRecord Record;
    // Read once when the picker opens; what is reserved elsewhere meanwhile does not change it.
    const DayBook Day;
    // How many zones the layout itself has. Each drawing of a room cuts the list back to this,
    // which removes the zones added for the room before.
    size_t LayoutZones = 0;
    CButtonBar Rooms{MostRooms};
    CButton Ok;
    Gridx Guests{3};
};

TablePicker::TablePicker(const ReservationRecord& record) : Record(record), Day(DayBook::Of(record.Date)) {
    constexpr uint16_t selected = 200, okPicture = 104;
    Screen_LoadLayout(Event, Screens::ReservationTables);
    LayoutZones = CurrentLayout.Zones.size();
    CTrackSetupCursor kind;
    kind.Read(1);
    KeypadLayoutRecord page;
    // Stops at the first room without a page, so rooms behind a gap get no button.
    for (uint8_t room = 0; room < MostRooms && ReadRoom(page, room); ++room) {
        const TouchZone zone = ScreenLayout_Zone(ReservationTablesZones::Room + room);
        Rooms.Add({room, zone.Area(), static_cast<uint16_t>(zone.Value + selected), zone.Value, 0,
                   kind.RoomName(page.DeptNo)});
    }
    const TouchZone ok = ScreenLayout_Zone(ReservationTablesZones::Ok),
                    list = ScreenLayout_Zone(ReservationTablesZones::Guests);
    Ok.Create({OkButton, {ok.X0, ok.Y0, 0, 0}, okPicture});
    Ok.Show();
    // Time, covers and name, in the order in which Choose fills them.
    for (const auto& [width, align] : {std::pair(56, 'L'), std::pair(34, 'C'), std::pair(200, 'L')})
        Guests.Columns.push_back(
            {.Title = "", .Field = {}, .H = align, .Font = 0, .Width = static_cast<uint16_t>(width)});
    Reservation_StyleGrid(Guests, ReservationTablesZones::Guests, ReservationTablesZones::GuestInks);
    Guests.Create({list.X0, list.Y0});
    if (Record.Table) Reservation_ZoneText(ReservationTablesZones::Chosen).SetText(Stringx(int{Record.Table}));
    Reservation_DrawRoomMap(0);
}

// Asks the day book as if the reservation had this table already. It works on a copy, because the
// map asks this for each table and must not change the choice.
std::vector<ReservationRecord> TablePicker::Waiting(uint16_t table) const {
    ReservationRecord here = Record;
    here.Table = table;
    return Day.Others(here);
}

void TablePicker::Reservation_DrawRoomMap(uint8_t room) {
    KeypadLayoutRecord page;
    if (!ReadRoom(page, room)) return;
    Rooms.Select(room);
    const Rect map = page.VisibleRect;
    const CImage picture(Path("|t\\|3#_Layer.bmp", {DataFolder(DataFolders::Menu), page.PageNo}));
    App.DrawImage(ClassCApp::ScreenLayer, picture, map.X0, map.Y0, map);
    // The zones of the room before are switched off first: a room with fewer tables would
    // otherwise leave some that can still be touched.
    ScreenLayout_EnableZones(ReservationTablesZones::Table, ReservationTablesZones::TableLast, false);
    CurrentLayout.Zones.resize(LayoutZones);
    size_t zone = ReservationTablesZones::Table;
    for (const KeypadKey& key : page.Own()) {
        // Only keys that open a table count, and only those with a table number.
        if (key.Kind != Command::Track || !key.LowValue()) continue;
        const bool isLarger = zone > ReservationTablesZones::TableLast; // than the rooms that the layout was made for
        // The zones of the layout are used up first, then new ones are appended. The index is
        // checked below before it is used, and a table without a zone is not drawn either.
        const size_t place = isLarger ? ScreenLayout_AddZone(true, {}, 0, 0, 0) : zone++;
        if (place < CurrentLayout.Zones.size()) DrawTable(key, CurrentLayout.Zones[place]);
    }
}

void TablePicker::DrawTable(const KeypadKey& key, TouchZone& zone) const {
    // The zone keeps the count in one byte, so it stops at 255.
    const auto count = static_cast<uint8_t>(std::min<size_t>(Waiting(key.LowValue()).size(), UINT8_MAX));
    // Set before anything can return: a table with no reservation and no open bill gets no icon,
    // but it can be touched all the same.
    zone = {1, 0, 0, 0, key.Place.X0, key.Place.Y0, key.Place.X1, key.Place.Y1, TableTouched, count, key.LowValue()};
    TrackHeader bill{};
    // The bill is looked up only when nothing is reserved; with a count the header stays zero and
    // is not used further down.
    if (!count && (!Track_LoadHeader(static_cast<uint8_t>(key.HighValue()), key.LowValue(), bill) || !bill.Owner))
        return;
    const Rect box = key.Place;
    const CImage icon(TableSet_Picture(static_cast<uint8_t>(key.Value >> 24), count ? "Reserved" : "LinkFree"),
                      PictureKey::White);
    // Centres the icon in the box: 40 wide in a box of 60 starts 10 to the right. One that is
    // larger than the box starts at its edge instead of outside it.
    App.DrawImageTransparent(ClassCApp::ScreenLayer, icon, box.X0 + std::max(box.X1 - box.X0 - icon.Width(), 0) / 2,
                             box.Y0 + std::max(box.Y1 - box.Y0 - icon.Height(), 0) / 2);
    if (count)
        return DrawInBox(ClassCApp::ScreenLayer, {box.X0 + 14, box.Y0, box.X1, box.Y1}, Stringx(int{count}).View(),
                         {{Face::Haettenschweiler, 30}, Clash, NoColour, 'C', 'C'}, Breaks::Never);
    // A table that belongs to a group passes on the number of its owner, so touching it chooses
    // that one. The head keeps its own number.
    if (bill.Owner != HeadOfGroup) zone.Value = bill.Owner;
    Table_DrawGroupNumbers(box, key.LowValue(), zone.Value);
}

// A table can be reserved several times a day, but not twice for the same time.
void TablePicker::Choose(uint16_t table) {
    const std::vector<ReservationRecord> others = Waiting(table);
    if (others.empty()) return Close(table);
    // Must be set before Clashes is asked below, which judges the reservation with its new table.
    Record.Table = table;
    Reservation_ZoneText(ReservationTablesZones::Chosen).SetText(Stringx(int{table}));
    Guests.Clear();
    for (const ReservationRecord& other : others) {
        GridxRow& row =
            Guests.SetRow(Guests.Rows.size(), {Stringx("|O", {other.Time}), Stringx(int{other.Covers}), other.Name});
        if (other.Time == Record.Time) row.Back = Clash;
    }
    Guests.Draw();
    // With a clash Ok disappears and the waiter has to touch another table. At other times he may
    // still take this one.
    Ok.Show(!Day.Clashes(Record));
}

void TablePicker::On(EventRecord& event) {
    switch (event.Code) {
    case ZoneCode::Back: return Close(std::nullopt);
    case ZoneCode::Clear: return Close(uint16_t{0});
    case TableTouched: return Choose(event.KeyId);
    case EventCode::Button:
        // The plus hands over a plain value instead of a reference to the field. If no table was
        // ever chosen this is 0, the same answer as Clear.
        if (event.KeyId == OkButton) return Close(+Record.Table);
        // Any other button is a room. The list is emptied, but the table chosen so far stays in
        // the record, and Ok stays as it was.
        Guests.Clear();
        Guests.Draw();
        return Reservation_DrawRoomMap(static_cast<uint8_t>(event.KeyId));
    }
}

} // namespace

std::optional<uint16_t> Reservation_PickTable(const ReservationRecord& record) { return TablePicker(record).Run(); }
