/*
 * Prints a slip for one reserved table and a list of many reservations. Both hand a lambda to
 * Ticket_Print, which opens the ticket, lets the lambda write its lines and reports whether it
 * came out. The small formatters above them turn packed dates, times and table numbers into text,
 * so that both papers show them alike.
 */
#include "print/documents/SmallTickets.h"

#include "core/DateTime.h"
#include "data/records/Reservations.h"
#include "data/system/Dictionary.h"
#include "print/documents/TicketLines.h"

namespace {

Stringx ReservedDay(uint32_t yymmdd) {
    constexpr const char* names[] = {"Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday", "Sunday"};
    // The digits are taken apart in pairs: 250314 gives day 14, month 3 and year 25, printed as
    // 14-03-2025.
    const int day = yymmdd % 100, month = yymmdd / 100 % 100, year = yymmdd / 10000 % 100;
    // The clamp keeps the index within the seven names, whatever the weekday function answers.
    const Stringx name = Dict_Text({Diz_Macro, names[std::clamp(Date_WeekDay(day, month, year), 0, 6)]});
    return Stringx("|s |2#-|2#-20|2#", {name.Mid(0, 3), day, month, year});
}

// 1930 is split into 19 and 30.
Stringx ReservedTime(uint16_t hhmm) { return Stringx("|2#:|2#", {hhmm / 100, hhmm % 100}); }
Stringx ReservedTable(uint16_t table) { return table ? Stringx("|t |i", {Word("Table:"), table}) : Stringx(""); }
Stringx PrintedAt() { return Stringx("|1D |2O", {Date_TodayYYMMDD(), Time_NowHHMMSS()}); }

} // namespace

bool Print_Reservation(const ReservationRecord& reservation, uint8_t printer) {
    return Ticket_Print(printer, [&](ReportOut& out) {
        const std::string rule(21, '_');
        const auto wide = [&](const Stringx& text) { out.Line(text.View(), WideLine); };
        wide(Word("Reserved To"));
        if (reservation.Table) wide(ReservedTable(reservation.Table));
        wide(rule);
        const Stringx name = Text(reservation.Name);
        // The name is cut to the paper's width. Up to 21 characters, the length of the rule, it is
        // printed double wide; a longer one is only made higher, as it would need too much room.
        out.Line(name.Mid(0, static_cast<uint16_t>(out.Width())).View(),
                 name.Length() <= rule.size() ? WideLine : HighLine);
        wide(Stringx("|t |i", {Word("Cover      "), reservation.Covers}));
        wide(rule);
        wide(ReservedDay(reservation.Date));
        wide(ReservedTime(reservation.Time));
        out.Line(PrintedAt().View());
    });
}

bool Print_ReservationList(std::span<const ReservationRecord> reservations, uint8_t printer) {
    return Ticket_Print(printer, [&](ReportOut& out) {
        out.Line(Word("Reserved To").View(), WideLine);
        const ReservationRecord* before = nullptr;
        uint32_t covers = 0;
        for (const ReservationRecord& one : reservations) {
            // Headings appear where a value differs from the row before, so the rows must come
            // sorted or days and times repeat.
            const bool isNewDay = !before || before->Date != one.Date;
            if (isNewDay) out.Line(ReservedDay(one.Date).View(), HighLine);
            // A new day prints its time even if the row before had the same one. The first row
            // counts as a new day, which also keeps the null pointer from being read here.
            if (isNewDay || before->Time != one.Time) out.Line(ReservedTime(one.Time).View(), {Emphasised});
            Stringx name = Text(one.Name).Mid(0, 30);
            name.MakeUpper(0);
            Ticket_Pair(out, name, Stringx(one.Covers));
            if (one.Table) out.Line((Stringx("  ") + ReservedTable(one.Table).View()).View());
            if (const Stringx note = Text(one.Note); !note.IsEmpty()) out.Line(note.View());
            covers += one.Covers;
            // Points into the caller's span, which outlives the loop.
            before = &one;
        }
        out.Rule();
        Ticket_Pair(out, Word("Reservation"), Stringx(static_cast<int>(reservations.size())));
        Ticket_Pair(out, Word("Cover      "), Stringx("|l", {covers}));
        out.Rule();
        out.Line(PrintedAt().View());
    });
}
