/*
 * Writes, clears and checks the mode block in the option memory of a box. Each call first asks the
 * box at its numbered address for its record, because the MAC in it goes into the block. Checking
 * seals the stored block anew and compares the two, so a block copied from another box does not
 * pass.
 */
#include "handheld/stations/StationMode.h"

#include "core/Checksum.h"
#include "platform/Registry.h"

#include <bit>

namespace {

// std::bit_cast compiles only while this is exactly as large as OptionBlock, so a new field must
// come out of Unused10.
struct [[gnu::packed]] DeviceModeBlock {
    uint8_t Version;
    DeviceId MaskedMac;
    uint8_t Mode;
    uint8_t FromRecord[2], Unused10[9];
    uint16_t Crc;
};

std::optional<uint64_t> ModeSetting(const char* name) {
    const auto text = Registry_Read("Stations", name);
    if (!text) return std::nullopt;
    return std::strtoull(text->c_str(), nullptr, 16);
}

// With the MAC and the checksum that the block must have in this box.
std::optional<DeviceModeBlock> SealedFor(const BoxRecord& box, DeviceModeBlock block) {
    const auto mask = ModeSetting("ModeMask"), start = ModeSetting("ModeCrc");
    if (!mask || !start) return std::nullopt;
    block.MaskedMac = Mac_Bytes(Mac_Number(box.Mac) ^ *mask);
    // Comes after the MAC, since the checksum covers all but its own last two bytes.
    block.Crc = Crc16(BytesOf(block).first(sizeof block - 2), static_cast<uint16_t>(*start));
    return block;
}

bool WriteModeBlock(const BoxKind& kind, int number, int ms, bool restart, bool clear) {
    _CUdpVntLink finder(kind.Family);
    const auto box = finder.QueryByIp(kind.Address(number), ms);
    if (!box) return false;
    // Clearing writes zeros and so needs no registry settings. Setting carries two of the box's
    // present mode bytes along.
    const auto block =
        clear ? DeviceModeBlock{} : SealedFor(*box, {1, {}, kind.Mode, {box->ModeBytes[0], box->ModeBytes[1]}, {}, 0});
    if (!block || !finder.WriteOption(box->Mac, std::bit_cast<OptionBlock>(*block))) return false;
    if (restart) finder.Restart(box->Mac);
    return true;
}

} // namespace

bool Station_SetDeviceMode(const BoxKind& kind, int number, int ms, bool restart) {
    return WriteModeBlock(kind, number, ms, restart, false);
}

bool Station_ClearDeviceMode(const BoxKind& kind, int number, int ms, bool restart) {
    return WriteModeBlock(kind, number, ms, restart, true);
}

std::optional<bool> Station_IsDeviceModeSet(const BoxKind& kind, int number, int ms) {
    _CUdpVntLink finder(kind.Family);
    const auto box = finder.QueryByIp(kind.Address(number), ms);
    const auto stored = box ? finder.ReadOption(box->Mac) : std::nullopt;
    const auto sound = stored ? SealedFor(*box, std::bit_cast<DeviceModeBlock>(*stored)) : std::nullopt;
    // Sealing changes nothing in a block whose MAC and checksum were right. A difference gives no
    // answer, rather than "not set".
    if (!sound || std::bit_cast<OptionBlock>(*sound) != *stored) return std::nullopt;
    return sound->Mode == kind.Mode;
}
