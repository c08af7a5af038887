/*
 * Edits the start times of the two services as plain lists and turns them back into ranges that
 * have an end. Times beyond the 24 shown of a service wait in Hidden and move up after a deletion.
 * Image joins the lists and settles overlaps between the services.
 */
#include "sale/reservations/RangeTimes.h"

#include <algorithm>

namespace {

constexpr uint16_t EndOfDay = 2359;

// HHMM isn't a plain number: 1230 gives 1229, but 1200 gives 1159, hence the 41. Midnight (0) must
// not be passed in; Image passes starts that have an earlier one before them.
uint16_t MinuteBefore(uint16_t hhmm) { return hhmm - (hhmm % 100 ? 1 : 41); }

void KeepAscending(std::vector<uint16_t>& times) {
    // Begins at -1 so that 0000 is kept. A time that isn't later than the last one kept is
    // dropped: 1245, 1230, 1300 becomes 1245, 1300.
    int last = -1;
    std::erase_if(times, [&](uint16_t time) { return time <= last || (last = time, false); });
}

} // namespace

RangeTimes::RangeTimes(const ServiceRanges& ranges) {
    for (const int service : {0, 1})
        for (const ServiceRange& range : ranges.Of(service))
            (Shown[service].size() < MostShown ? Shown : Hidden)[service].push_back(range.Start);
}

bool RangeTimes::Enter(int service, size_t row, int time) {
    std::vector<uint16_t>& times = Shown[service];
    const std::vector<uint16_t>& other = Shown[1 - service];
    if (time < 0 || time >= EndOfDay || time % 100 > 59 || row >= MostShown) return false;
    if (!other.empty() && (service == 0 ? time >= other.front() : time <= other.back())) return false;
    if (row > 0 && row < times.size() && time <= times[row - 1]) return false;
    times.resize(std::max(times.size(), row + 1));
    times[row] = static_cast<uint16_t>(time);
    KeepAscending(times);
    return true;
}

bool RangeTimes::Delete(int service, size_t row) {
    std::vector<uint16_t>& times = Shown[service];
    // Service 0 must keep a time, while service 1 may become empty.
    if (row >= times.size() || (service == 0 && times.size() == 1)) return false;
    times.erase(times.begin() + static_cast<ptrdiff_t>(row));
    if (std::vector<uint16_t>& later = Hidden[service]; !later.empty()) { // the list has room for one more now
        times.push_back(later.front());
        later.erase(later.begin());
        KeepAscending(times);
    }
    return true;
}

Buffer RangeTimes::Image() const {
    std::array<std::vector<uint16_t>, 2> all = Shown;
    for (const int service : {0, 1}) {
        std::ranges::copy(Hidden[service], std::back_inserter(all[service]));
        KeepAscending(all[service]);
    }
    if (!all[1].empty()) std::erase_if(all[0], [&](uint16_t time) { return time >= all[1].front(); });
    // Service 0 gives way, so that the shown times of service 1 still fit; at least one entry is
    // left free for it.
    all[0].resize(std::min(all[0].size(), ServiceRanges::Most - std::max<size_t>(Shown[1].size(), 1)));
    std::vector<uint16_t> starts = all[0];
    std::ranges::copy(all[1], std::back_inserter(starts));
    starts.resize(std::min<size_t>(starts.size(), ServiceRanges::Most));

    Buffer image{static_cast<uint8_t>(all[0].size())};
    for (size_t i = 0; i < ServiceRanges::Most; ++i) {
        ServiceRange range{ServiceRange::Unused, ServiceRange::Unused};
        // A range ends a minute before the next start, across the services too: 1100, 1200 and
        // 1800 give 1100-1159, 1200-1759 and 1800-2359.
        if (i < starts.size()) range = {starts[i], i + 1 < starts.size() ? MinuteBefore(starts[i + 1]) : EndOfDay};
        std::ranges::copy(BytesOf(range), std::back_inserter(image));
    }
    return image;
}
