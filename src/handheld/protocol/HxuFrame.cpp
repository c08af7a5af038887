#include "handheld/protocol/HxuFrame.h"

#include "core/DateTime.h"
#include "data/records/TimeRanges.h"
#include "data/system/SystemData.h"

namespace {

int HxuTimeRange_Active() { // -1: none
    CTimeRangeCursor ranges;
    if (!ranges.Read(1)) return -1;
    const int now = Time_NowHHMM(), weekday = Date_TodayWeekDay();
    const auto& slots = ranges.Record.Slots;
    const auto active = std::ranges::find_if(slots, [=](const TimeSlot& slot) { return slot.Holds(weekday, now); });
    return active == std::end(slots) ? -1 : static_cast<int>(active - slots);
}

} // namespace

uint16_t HxuFrame_Crc16(Bytes bytes, uint16_t running) {
    for (const uint8_t byte : bytes) {
        running ^= byte;
        for (int bit = 0; bit < 8; ++bit) running = running & 1 ? running >> 1 ^ 0x8408 : running >> 1;
    }
    return running;
}

uint16_t HxuFrame_Crc(const HxuFrameHeader& header, Bytes payload) {
    return HxuFrame_Crc16(payload, HxuFrame_Crc16(BytesOf(header).subspan(1, offsetof(HxuFrameHeader, Crc) - 1)));
}

Buffer HxuFrame_Make(HxuFrameHeader header, Bytes payload) {
    header.Start = HxuFrameHeader::StartByte;
    header.Length = static_cast<uint32_t>(payload.size());
    header.Crc = HxuFrame_Crc(header, payload);
    Buffer frame(sizeof header + payload.size());
    std::ranges::copy(payload, std::ranges::copy(BytesOf(header), frame.begin()).out);
    return frame;
}

void HxuFrame_Stamp(HxuFrameHeader& header) {
    const PackedClock now = Clock_ReadPacked();
    header.Year = now.Year;
    header.Month = now.Month;
    header.Day = now.Day;
    header.Hour = now.Hour;
    header.Minute = now.Minute;
    header.Second = now.Second;
    header.TimeRange = static_cast<uint8_t>(HxuTimeRange_Active() + 1);
    header.Flags = header.TimeRange ? 0xF0 : 0x80;
    const SystemDataRecord data = SystemData_Get();
    header.DataGeneration = std::max<uint8_t>(data.Sequence, 1);
    header.LayoutGeneration = data.DataVersion;
}
