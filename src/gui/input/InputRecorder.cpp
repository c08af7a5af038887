/*
 * Writes a file of one header followed by rows of equal size, one for each key or touch message.
 * Open must succeed before Append writes anything.
 */
#include "gui/input/InputRecorder.h"

#include "platform/Thread.h"

namespace {

constexpr uint32_t Magic = 0xAEFE4321, Version = 1;
// These numbers go into the file as Kind, so their order must stay.
enum Type : uint32_t { KeyType, TouchType };

struct [[gnu::packed]] RecordingHeader {
    uint32_t Magic1 = Magic, Magic2 = Magic, Release = Version, RecordSize = 60, HeaderSize = 20;
};
struct [[gnu::packed]] RecordingRow {
    uint32_t Ticks, Kind;
    Any<uint16_t> Values[3]; // a key's index or character, 0 or 1 for a character; a touch's place and phase
    uint8_t Unused[46];
};
// Both are written as raw bytes, so a changed field must be made up for in Unused: 4 + 4 + 3 * 2 +
// 46 = 60.
static_assert(sizeof(RecordingHeader) == 20 && sizeof(RecordingRow) == 60);

} // namespace

bool InputRecorder::Open(const Path& path, bool append) {
    if (File.IsOpen()) return false;
    RecordingHeader header;
    if (!append) {
        if (File.Open(path, Create | Truncate) && File.Write(BytesOf(header))) return true;
    } else if (File.Open(path, AtEnd) && File.Seek(0) && File.ReadExact(RoomOf(header))) {
        // Rows are added only behind a header with both marks and the same version; otherwise the
        // file is closed and left as it was.
        if (header.Magic1 == Magic && header.Magic2 == Magic && header.Release == Version) return File.Seek(0, 2);
    }
    File.Close();
    return false;
}

bool InputRecorder::Append(const TouchMessage& touch) {
    return Append(TouchType,
                  {static_cast<uint16_t>(touch.X), static_cast<uint16_t>(touch.Y), static_cast<uint16_t>(touch.Phase)});
}

bool InputRecorder::Append(const KeyMessage& key) {
    const bool isCharacter = key.Key.Is == WindowKey::Character;
    // An "A" is stored as 65, 1, 0.
    return Append(KeyType, {isCharacter ? key.Key.Letter : static_cast<uint8_t>(key.Key.Is), isCharacter, 0});
}

bool InputRecorder::Append(uint32_t type, const uint16_t (&values)[3]) {
    if (!File.IsOpen()) return false;
    RecordingRow row{Ticks_Now(), type, {}, {}};
    std::ranges::copy(values, row.Values);
    return File.Write(BytesOf(row)) && File.Flush();
}
