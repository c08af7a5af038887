#include "net/server/DrinkQueue.h"

#include "core/DateTime.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "link/protocol/Codec.h"

namespace {

constexpr size_t MostDue = 250; // after so many orders without the machine, the waiters have long poured by hand

Path DrinksFile() { return DataFolder(DataFolders::Tracks) + "\\Drinks.bin"; }

} // namespace

DrinkQueue::DrinkQueue() : Last(static_cast<uint32_t>(Date_NowNumber())) {
    const auto file = File_Read(DrinksFile());
    IsKept = file.has_value();
    if (!file) return;
    Bytes rest = *file;
    for (DueDrinks due; Net::TakeFrom(rest, due);) Due.push_back(due);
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
    Due.push_back({++Last, takesBack, bill});
    File_Append(DrinksFile(), BytesOf(Due.back()));
    return &Due.back();
}

void DrinkQueue::Heard(uint32_t number) {
    const auto heard = std::ranges::find(Due, number, [](const DueDrinks& due) { return due.Number; });
    if (heard == Due.end()) return;
    Due.erase(Due.begin(), heard + 1);
    File_Replace(DrinksFile(), ArrayBytes(Due));
}
