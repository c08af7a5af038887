/*
 * Turns a reservation and its surroundings into what the screens show: texts in layout zones, grid
 * styles, time ranges and printer messages. Zones come in pairs, the first giving the place and
 * the one behind it the look, and colours are packed into zone coordinates that hold no position.
 * Drawing the fields goes through the zone text helper once for each field, so a screen only has
 * to name its first zone. Printing and the report of a failed printer both use the ticket printer
 * of the setup.
 */
#include "sale/reservations/ReservationTexts.h"

#include "data/records/Printers.h"
#include "data/records/Waiters.h"
#include "data/system/SetupRecord.h"
#include "gui/draw/DrawText.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/widgets/Gridx.h"
#include "gui/widgets/ZoneText.h"
#include "print/PrintMessages.h"
#include "print/documents/SmallTickets.h"
#include "sale/screen/KeyMessages.h"
#include "zones/Theme.h"

// A zero in the look zone keeps the alignment that ZoneText has set. Otherwise its code replaces
// the horizontal letter and its argument the vertical one.
CTextField Reservation_ZoneText(size_t zone) {
    CTextField text = ZoneText(zone, zone + 1, Packing::HighLow);
    const TouchZone place = ScreenLayout_Zone(zone), look = ScreenLayout_Zone(zone + 1);
    text.X = place.X0;
    text.Y = place.Y0;
    if (look.Code) text.H = static_cast<char>(look.Code);
    if (look.Arg) text.V = static_cast<char>(look.Arg);
    return text;
}

void Reservation_StyleGrid(Gridx& grid, size_t zone, size_t inks) {
    constexpr uint8_t plainHeight = 22;
    const TouchZone rows = ScreenLayout_Zone(zone), look = ScreenLayout_Zone(inks);
    grid.VisibleRows = rows.Code;
    // A layout that gives no height gets rows of 22.
    grid.RowHeight = rows.Arg ? rows.Arg : plainHeight;
    grid.SetBackColour(Zone_Colour(rows.X1, rows.Y1, Packing::HighLow));
    grid.SetTextColour(Zone_Colour(look.X0, look.Y0, Packing::HighLow));
    grid.SelectedInk = Theme::White;
    grid.SelectedBack = Zone_Colour(look.X1, look.Y1, Packing::HighLow);
}

void Reservation_DrawFields(const ReservationRecord& record, size_t firstZone, const Stringx& time) {
    CWaiterCursor writer;
    writer.Read(record.Operator);
    const auto number = [](int value) { return value ? Stringx(value) : Stringx(); };
    const Stringx written("|i) |t - |1D |2O", {record.Operator, writer.Name, record.WrittenDate, record.WrittenTime});
    const Stringx texts[ReservationFields] = {Text(record.Name),
                                              record.Date ? Stringx("|1D", {record.Date}) : Stringx(),
                                              time,
                                              number(record.Covers),
                                              number(record.Table),
                                              Text(record.Phone),
                                              Text(record.Note),
                                              record.WrittenDate ? written : Stringx()};
    // The texts stand in the order of ReservationField, two zones for each: the table is field 4,
    // so it is written at firstZone + 8 and takes its look from firstZone + 9.
    for (size_t i = 0; i < ReservationFields; ++i)
        Reservation_ZoneText(firstZone + 2 * i).SetText(texts[i].IsEmpty() ? " " : texts[i]);
}

// Compares the raw records byte by byte and in order, so a reservation that was added, removed or
// moved in the list makes the books differ.
bool Reservations_AreSame(const DayBook& shown, const DayBook& now) {
    return std::ranges::equal(shown.All, now.All, [](const ReservationEntry& one, const ReservationEntry& other) {
        return std::ranges::equal(BytesOf(one.Record), BytesOf(other.Record));
    });
}

std::vector<ServiceRange> Ranges_OfDay() {
    const ServiceRanges ranges = ServiceRanges::Current();
    std::vector<ServiceRange> all = ranges.Of(0);
    std::ranges::copy(ranges.Of(1), std::back_inserter(all));
    return all;
}

Stringx Range_Text(const ServiceRange& range) { return Stringx("|O - |O", {range.Start, range.End}); }

void Reservation_PrintOrTell(const ReservationRecord& record) {
    if (!Print_Reservation(record, Setup().TicketPrinter)) Reservation_TellPrinter();
}

void Reservation_TellPrinter() { Printer_TellFault(Setup().TicketPrinter); }
