/*
 * Holds the till's one table of bookable times, split into two services. Load and Replace check a
 * table's bytes before it takes the place of the one in memory, and Current hands out copies, so a
 * caller's ranges stay the same while another thread replaces them.
 */
#include "data/records/ServiceRanges.h"

#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "core/sync/Sync.h"
#include "data/records/Reservations.h"

#include <set>

namespace {

// Held for every access to OfTheTill.
Lock Guard;
ServiceRanges& OfTheTill() {
    static ServiceRanges ranges;
    return ranges;
}

Path RangeFile() { return Reservation_Folder() + "\\PrenoRange.bin"; }

} // namespace

ServiceRanges::ServiceRanges() {
    // Slot i starts at i / 2 hours, plus 30 minutes if i is odd: 38 gives 1900 to 1929, 39 gives
    // 1930 to 1959.
    constexpr uint8_t sevenInTheEvening = 38;
    Table.Split = sevenInTheEvening;
    for (int i = 0; i < Most; ++i) {
        const int start = i / 2 * 100 + i % 2 * 30;
        Table.Ranges[i] = {static_cast<uint16_t>(start), static_cast<uint16_t>(start + 29)};
    }
}

bool ServiceRanges::BeginShop() {
    constexpr ServiceRange lunch[] = {{1200, 1229}, {1230, 1259}, {1300, 1329},
                                      {1330, 1359}, {1400, 1429}, {1430, 1859}},
                           dinner[] = {{1900, 1929}, {1930, 1959}, {2000, 2029}, {2030, 2059},
                                       {2100, 2129}, {2130, 2159}, {2200, 2229}, {2230, 2359}};
    ServiceRanges first;
    // Lunch fills places 0 to 5, so the split of 6 points at 1900. The unused places after dinner
    // end the list.
    first.Table.Split = std::size(lunch);
    std::ranges::fill(first.Table.Ranges, ServiceRange{ServiceRange::Unused, ServiceRange::Unused});
    std::ranges::copy(lunch, first.Table.Ranges);
    std::ranges::copy(dinner, first.Table.Ranges + std::size(lunch));
    return Replace(first.ForOthers());
}

ServiceRanges ServiceRanges::Current() {
    const Held held(Guard);
    return OfTheTill();
}

// Starts must rise and at least one range must be in use. Split below Most keeps SecondStart
// inside the array; if it points at an unused place, every time of day belongs to the first
// service.
bool ServiceRanges::IsSound(const Image& table) {
    int last = -1;
    for (const ServiceRange& range : table.Ranges) {
        if (range.Start == ServiceRange::Unused) break;
        if (range.Start <= last || range.End <= range.Start || range.End > 2359) return false;
        last = range.Start;
    }
    return last >= 0 && table.Split < Most;
}

bool ServiceRanges::Load() {
    const auto bytes = File_Read(RangeFile());
    ServiceRanges read;
    if (!bytes || bytes->size() != sizeof(Image)) return false;
    std::ranges::copy(*bytes, RoomOf(read.Table).begin());
    if (!IsSound(read.Table)) return false;
    const Held held(Guard);
    OfTheTill() = read;
    return true;
}

bool ServiceRanges::Replace(Bytes image) {
    ServiceRanges next;
    if (image.size() != sizeof(Image)) return false;
    std::ranges::copy(image, RoomOf(next.Table).begin());
    if (!IsSound(next.Table)) return false;
    // The lock also spans the disk write, so file and memory change in the same order. The file
    // goes first: if it fails, the old table stays in force.
    const Held held(Guard);
    if (!Folder_CreatePath(Reservation_Folder()) || !File_Replace(RangeFile(), image)) return false;
    OfTheTill() = next;
    return true;
}

// Only the ends are compared, so a time before the first range or in a gap falls to the next one:
// with the shop's table, 1000 gives 0.
int ServiceRanges::IndexOf(int hhmm) const {
    for (int i = 0; i < Most && Table.Ranges[i].Start != ServiceRange::Unused; ++i) {
        if (hhmm <= Table.Ranges[i].End) return i;
    }
    return -1;
}

std::vector<ServiceRange> ServiceRanges::Of(int service) const {
    std::vector<ServiceRange> ranges;
    for (int i = service == 0 ? 0 : Table.Split; i < (service == 0 ? Table.Split : Most); ++i) {
        if (Table.Ranges[i].Start == ServiceRange::Unused) break;
        ranges.push_back(Table.Ranges[i]);
    }
    return ranges;
}

std::vector<ServiceRange> ServiceRanges::With(const std::vector<int>& times) const {
    // The set drops duplicates and sorts: in the shop's table 1905, 1210 and 1225 give places 0
    // and 6. Times after the last range give -1, which must go before it is used as an index.
    std::set<int> used;
    for (const int time : times) used.insert(IndexOf(time));
    used.erase(-1);
    std::vector<ServiceRange> ranges;
    for (const int index : used) ranges.push_back(Table.Ranges[index]);
    if (ranges.empty()) ranges.push_back({0, 2359});
    return ranges;
}
