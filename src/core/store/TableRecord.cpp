#include "core/store/TableRecord.h"

#include "core/Checksum.h"
#include "core/file/File.h"

namespace {

constexpr size_t MostAtOnce = 160 * PageSize;

struct Place {
    uint16_t Page;
    uint32_t Offset;
};

Place PlaceOf(uint16_t firstPage, uint16_t n, size_t length) {
    const size_t aPage = PageData / length;
    return {static_cast<uint16_t>(firstPage + (n - 1) / aPage), static_cast<uint32_t>((n - 1) % aPage * length)};
}

uint16_t StoredCrc(Bytes record) { return static_cast<uint16_t>(record.end()[-2] | record.end()[-1] << 8); }

void Stamp(Room record) {
    const uint16_t crc = Crc16(record.first(record.size() - 2));
    record.end()[-2] = static_cast<uint8_t>(crc);
    record.end()[-1] = static_cast<uint8_t>(crc >> 8);
}

bool IsZero(Bytes record) {
    return std::all_of(record.begin(), record.end(), [](uint8_t byte) { return byte == 0; });
}

} // namespace

bool TableRec_HasRightCrc(Bytes record) { return StoredCrc(record) == Crc16(record.first(record.size() - 2)); }

void TableRec_Blank(Room record) {
    std::fill(record.begin(), record.end(), 0);
    std::fill(record.end() - 2, record.end(), 0xFF);
}

bool TableRec_Read(uint16_t firstPage, uint16_t n, Room record, uint8_t store) {
    if (n != 0) {
        const Place place = PlaceOf(firstPage, n, record.size());
        if (PageStore_Read(store, place.Page, place.Offset, record) && TableRec_HasRightCrc(record) && !IsZero(record))
            return true;
    }
    TableRec_Blank(record);
    return false;
}

bool TableRec_Write(uint16_t firstPage, uint16_t n, Room record, uint8_t store) {
    if (n == 0) return false; // its place would be a neighbour's
    Stamp(record);
    const Place place = PlaceOf(firstPage, n, record.size());
    return PageStore_Write(store, place.Page, place.Offset, record);
}

bool TableRec_WriteToFile(uint16_t firstPage, uint16_t n, Room record, _CFile& file, bool stamp) {
    if (n == 0) return false;
    if (stamp) Stamp(record);
    const Place place = PlaceOf(firstPage, n, record.size());
    return file.Seek(int64_t(place.Page) * PageSize + place.Offset) && file.Write(record);
}

bool TableRec_Erase(uint16_t firstPage, uint16_t n, size_t length, uint8_t store) {
    if (n == 0) return false;
    Buffer erased(length);
    erased.back() = 0xFF;
    const Place place = PlaceOf(firstPage, n, length);
    return PageStore_Write(store, place.Page, place.Offset, erased);
}

bool TableRec_VerifyAndBlank(uint16_t firstPage, uint16_t n, size_t length, uint8_t store) {
    if (n == 0) return false;
    Buffer record(length);
    const Place place = PlaceOf(firstPage, n, length);
    const bool there = PageStore_Read(store, place.Page, place.Offset, record) && TableRec_HasRightCrc(record);
    return TableRec_Erase(firstPage, n, length, store) && there;
}

bool TableRec_BlankRange(uint16_t firstPage, uint16_t first, uint16_t last, size_t length, uint8_t store) {
    if (first == 0 || last < first) return false;
    const Place from = PlaceOf(firstPage, first, length), to = PlaceOf(firstPage, last, length);
    size_t left = (to.Page - from.Page) * PageSize + to.Offset + length - from.Offset;
    const Buffer blank(std::min(left, MostAtOnce), 0xFF);
    for (uint32_t offset = from.Offset; left > 0; offset += MostAtOnce) {
        const size_t count = std::min(left, MostAtOnce);
        if (!PageStore_Write(store, from.Page, offset, Bytes(blank).first(count))) return false;
        left -= count;
    }
    return true;
}
