/*
 * Reads the table keys of a room together with their stored bills, then keeps a choice in which at
 * most one bill or group takes part. Touch maintains the head and the bill flag along with the
 * marks, and the other methods derive from these what can be done. To see changed bills the map
 * has to be built anew.
 */
#include "sale/share/LinkMap.h"

#include "bill/TrackStore.h"
#include "data/bill/TrackRecord.h"
#include "sale/table/TableGroups.h"

LinkMap::LinkMap(const KeypadLayoutRecord& room) {
    for (const KeypadKey& key : room.Own()) {
        if (key.Kind != Command::Track || key.LowValue() == 0 || Tables.size() == MostTables) continue;
        MappedTable& table = Tables.emplace_back(MappedTable{key.LowValue(), key.Place});
        TrackHeader bill{};
        if (!Track_LoadHeader(0, table.Number, bill)) continue;
        table.Head = bill.Owner == HeadOfGroup ? table.Number : bill.Owner;
        table.HasRows = bill.RowCount != 0;
    }
}

bool LinkMap::Touch(size_t index) {
    if (index >= Tables.size()) return false;
    MappedTable& touched = Tables[index];
    if (touched.IsChosen) {
        touched.IsChosen = false;
        // Only a free table that isn't the head leaves alone; otherwise the whole choice falls.
        if (touched.Head == 0 && touched.Number != Head) return true;
        for (MappedTable& table : Tables) table.IsChosen = false;
        Head = 0;
        HasBill = false;
        return true;
    }
    const bool bringsBill = touched.HasRows || touched.Head;
    if (bringsBill && HasBill) return false;
    // A bill takes over from a free head: 5 free, then 7 with rows, makes Chosen return 7, 5.
    if (bringsBill || Head == 0) Head = touched.Head ? touched.Head : touched.Number;
    HasBill |= bringsBill;
    for (MappedTable& table : Tables) table.IsChosen |= &table == &touched || (touched.Head && table.Head == Head);
    return true;
}

bool LinkMap::CanRelease() const {
    // Without a head nothing is chosen, and all_of would be true.
    return Head && std::ranges::all_of(Tables, [](const MappedTable& table) { return !table.IsChosen || table.Head; });
}

std::vector<uint16_t> LinkMap::Chosen() const {
    std::vector<uint16_t> numbers;
    if (Head) numbers.push_back(Head);
    for (const MappedTable& table : Tables) {
        if (table.IsChosen && table.Number != Head) numbers.push_back(table.Number);
    }
    return numbers;
}
