/*
 * Reads and writes bit fields in byte records, lowest byte first.
 */
#include "core/BitField.h"

namespace {

// Checks no bounds; Get and Set do so before they call it.
template<class Record> uint32_t Word(Record record, const BitField& field) {
    uint32_t word = 0;
    for (int i = field.Size; i-- > 0;) word = word << 8 | record[field.Offset + i];
    return word;
}

} // namespace

uint32_t BitField::Get(Bytes record) const {
    return Offset + size_t(Size) <= record.size() ? Word(record, *this) >> Shift & Mask : 0;
}

bool BitField::Set(Room record, uint32_t value) const {
    if (Offset + size_t(Size) > record.size() || (value & ~Mask) != 0) return false;
    // Clears the field's own bits first, so its neighbours in the shared bytes survive.
    const uint32_t word = (Word(record, *this) & ~(Mask << Shift)) | value << Shift;
    for (int i = 0; i < Size; i++) record[Offset + i] = static_cast<uint8_t>(word >> i * 8);
    return true;
}
