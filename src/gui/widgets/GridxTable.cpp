#include "core/store/TableRecord.h"
#include "data/system/SetupRecord.h"
#include "gui/widgets/Gridx.h"

namespace {

constexpr uint16_t MostRecords = 999; // longer tables have lists of their own

uint32_t NumberAt(Bytes record, size_t offset, size_t length) {
    uint32_t value = 0;
    for (size_t i = 0; i < std::min<size_t>(length, 4) && offset + i < record.size(); i++)
        value |= static_cast<uint32_t>(record[offset + i]) << 8 * i;
    return value;
}

uint32_t ValueOf(Bytes record, const GridxField& field) {
    const uint32_t value = NumberAt(record, field.Offset, field.Length);
    if (!field.Bits || field.Bits > field.EndBit || field.EndBit > 32) return value;
    return value >> (field.EndBit - field.Bits) & 0xFFFFFFFF >> (32 - field.Bits);
}

std::string_view TextOf(Bytes record, const GridxField& field) {
    const size_t offset = std::min<size_t>(field.Offset, record.size());
    const size_t room = std::min<size_t>(field.Length, record.size() - offset);
    const std::string_view all(reinterpret_cast<const char*>(record.data()) + offset, room);
    return all.substr(0, all.find('\0'));
}

GridxCell CellOf(CellType type, uint32_t value) {
    switch (type) {
    case CellType::Amount: return {Stringx("|E", {value}), value};
    case CellType::Date: return {Stringx("|D", {value}), value};
    case CellType::Time: return {Stringx("|O", {value}), value};
    default: return {Stringx(std::to_string(static_cast<int32_t>(value))), value};
    }
}

} // namespace

// False: the filter of one of the columns refuses the record.
bool Gridx::FillFromRecord(GridxRow& row, Bytes record, std::span<const GridxFilter> filters) const {
    for (size_t i = 0; i < Columns.size(); i++) {
        const GridxColumn& column = Columns[i];
        const bool isText = column.Type == CellType::Text;
        const std::string_view text = isText ? TextOf(record, column.Field) : std::string_view();
        uint32_t value = 0;
        if (!isText) value = column.Type == CellType::Record ? row.Number : ValueOf(record, column.Field);
        if (i < filters.size() && filters[i] && !filters[i](text, value)) return false;
        row.Cells[i] = isText ? GridxCell{text, 0} : CellOf(column.Type, value);
    }
    return true;
}

void Gridx::LoadFromTable(bool keepRejected, std::span<const GridxFilter> filters) {
    if (TableId >= PairCount) return;
    const TablePair table = Setup().Tables.Pairs[TableId];
    Buffer record(Table_RecordLength(TableId));
    bool accepted = true;
    uint16_t n = FirstRecord ? FirstRecord : 1;
    for (uint16_t counter = 1; n && !record.empty() && counter <= table.Capacity; counter++) {
        const bool read = counter <= MostRecords && n <= table.Capacity && TableRec_Read(table.First, n, record);
        GridxRow row = NewRow();
        row.Number = n;
        accepted = read && FillFromRecord(row, record, filters);
        if (accepted || keepRejected) Rows.push_back(std::move(row));
        n = read && FirstRecord ? static_cast<uint16_t>(NumberAt(record, LinkOffset, 2)) : n + 1;
    }
    if (keepRejected && !accepted) Rows.pop_back();
    Current = 0;
    ShowMoreBelow();
}
