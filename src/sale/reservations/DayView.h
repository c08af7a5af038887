// The reservations of one day, in strips: one for each range of time.
#pragma once

#include "data/records/Reservations.h"
#include "data/records/ServiceRanges.h"

class DayView {
public:
    static constexpr size_t Strips = 5, Cells = 6;

    void Load(uint32_t date); // a search goes on
    void Search(const Stringx& guest);
    void EndSearch();

    void ShowFrom(size_t range);
    void ShowTime(int hhmm);
    void Turn(size_t strip, bool forward);

    const ServiceRange* RangeOf(size_t strip) const; // null: the strip is empty
    std::vector<uint16_t> In(size_t strip) const;    // places in the book
    bool HasLeft(size_t strip) const { return FirstCell[strip] > 0; }
    bool HasRight(size_t strip) const { return FirstCell[strip] + Cells < In(strip).size(); }
    bool HasLater() const { return First + Strips < Ranges.size(); }
    std::vector<ReservationRecord> OfService() const; // that the first strip belongs to

    void Reservation_DrawDayView() const;

    uint32_t Date = 0;
    DayBook Book;
    size_t First = 0;
    bool IsSearched() const { return Guest.has_value(); }

private:
    void Reservation_DrawRangeColumn(size_t strip) const;

    std::vector<ServiceRange> Ranges;
    std::array<size_t, Strips> FirstCell{};
    std::optional<Stringx> Guest;
};
