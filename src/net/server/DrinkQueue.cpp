/*
 * Keeps the orders for a drinks dispenser both in memory and in one file, so that they outlast a
 * restart. The constructor reads that file back, and its mere existence decides whether orders are
 * kept; Begin creates it. Add puts one record at the end of both under a rising number, which lets
 * Heard drop everything up to the number it gets.
 */
#include "net/server/DrinkQueue.h"

#include "core/DateTime.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "link/protocol/Codec.h"
#include "print/devices/Dispenser.h"

namespace {

constexpr size_t MostDue = 250; // after so many orders without the machine, the waiters have long poured by hand

// Their numbers tell when they were ordered.
bool IsPouredByHand(const DueDrinks& drinks) {
    const auto then = PackedClock::Of(drinks.Number), now = Clock_ReadPacked();
    const auto day = [](PackedClock at) { return at.Year * 10000 + at.Month * 100 + at.Day; };
    const auto time = [](PackedClock at) { return static_cast<int>(at.Hour * 100 + at.Minute); };
    return Date_DiffMinutes(day(then), time(then), day(now), time(now)) > PouredByHandMinutes;
}

Path DrinksFile() { return DataFolder(DataFolders::Tracks) + "\\Drinks.bin"; }

} // namespace

DrinkQueue::DrinkQueue() {
    const auto file = File_Read(DrinksFile());
    IsKept = file.has_value();
    if (!file) return;
    Bytes rest = *file;
    for (DueDrinks due; Net::TakeFrom(rest, due); Last = due.Number) Due.push_back(due);
    // Add would otherwise append behind the fragment, and later records would be read shifted.
    if (!rest.empty()) File_Replace(DrinksFile(), ArrayBytes(Due)); // the power cut one short
}

void DrinkQueue::Begin() {
    if (!IsKept) IsKept = File_Replace(DrinksFile(), {});
}

const DueDrinks* DrinkQueue::Add(const TrackRecord& bill, bool takesBack) {
    if (!IsKept) return nullptr;
    if (Due.size() == MostDue) {
        Due.clear();
        File_Replace(DrinksFile(), {});
    }
    // Numbers rise even when the clock stands still or is set back: with Last at 500 and the clock
    // at 480, the next is 501.
    Last = std::max(Last + 1, Clock_ReadPacked().Word());
    Due.push_back({Last, takesBack, bill});
    File_Append(DrinksFile(), BytesOf(Due.back()));
    // Points into the vector, so it holds only until the list changes.
    return &Due.back();
}

void DrinkQueue::Heard(uint32_t number) {
    const auto heard = std::ranges::find(Due, number, [](const DueDrinks& due) { return due.Number; });
    const size_t before = Due.size();
    if (heard != Due.end()) Due.erase(Due.begin(), heard + 1);
    std::erase_if(Due, IsPouredByHand);
    if (Due.size() != before) File_Replace(DrinksFile(), ArrayBytes(Due));
}
