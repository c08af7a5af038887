// A row of a bill as a list on the screen shows it.
#pragma once

#include "core/Stringx.h"

#include <optional>

struct TrackRecord;
struct TrackRow;

enum class ViewUse : uint8_t { Sales, Split }; // the list beside the keypad, or one of two bills side by side

struct ViewRow {
    std::optional<int32_t> Seat, Count;
    char Marker = ' '; // a letter of the font of signs
    Stringx Text;
    std::optional<int32_t> Amount;
};

std::optional<ViewRow> ViewRow_Of(const TrackRecord&, const TrackRow&, ViewUse); // nothing: the row isn't shown

struct ViewGrounds {
    Colour Plain, Sent; // of rows that the kitchen hasn't, and of those that it has
};

// The colours tell the state of a row and of its course. One object for each time that a list is filled: it is asked
// row by row, from the first one.
class ViewColours {
public:
    ViewColours(const TrackRecord& bill, ViewUse use, const ViewGrounds& grounds)
        : Bill(bill), Use(use), Grounds(grounds) {}

    struct Pair {
        Colour Ink, Back;
    };
    Pair Of(const TrackRow&);

private:
    static constexpr uint8_t None = 0xFF;

    Colour BackOf(const TrackRow&);
    Colour BackOfCourse(const TrackRow&);
    bool IsServedNow(const TrackRow&) const;
    bool IsShared(const TrackRow&) const; // where guests pay apart
    Colour InkOf(const TrackRow&) const;

    const TrackRecord& Bill;
    const ViewUse Use;
    const ViewGrounds Grounds;
    uint8_t CurrentCourse = None, SentCourse = None;
};
