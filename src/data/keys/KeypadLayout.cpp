#include "data/keys/KeypadLayout.h"

#include "core/file/File.h"
#include "data/system/SetupRecord.h"

static_assert(sizeof(KeypadLayoutRecord) == KeypadPages * PageData);

// The first page of a layout, 0: there is no such number.
static uint16_t PageOf(uint16_t n) {
    const TablePair table = Setup().Tables.Pairs[KeypadPair];
    return n == 0 || n > table.Capacity ? 0 : static_cast<uint16_t>(table.First + (n - 1) * KeypadPages);
}

bool Keypad_Read(KeypadLayoutRecord& record, uint16_t n, uint8_t store) {
    const uint16_t first = PageOf(n);
    bool done = first != 0;
    for (uint16_t i = 0; done && i < KeypadPages; i++)
        done = PageStore_Read(store, first + i, 0, RoomOf(record).subspan(i * PageData, PageData));
    return done && record.Name[0] != '\0' && record.Crc == Record_Crc(record);
}

bool Keypad_Write(KeypadLayoutRecord& record, uint16_t n, uint8_t store) {
    const uint16_t first = PageOf(n);
    record.Crc = Record_Crc(record);
    StoreBatch batch;
    bool done = first != 0;
    for (uint16_t i = 0; done && i < KeypadPages; i++)
        done = PageStore_Write(store, first + i, 0, BytesOf(record).subspan(i * PageData, PageData));
    return batch.Commit() && done;
}
