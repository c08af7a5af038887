/*
 * Writes bytes to an SPI device through its device file, which stays open as long as the object
 * lives.
 */
#include "platform/Spi.h"

#include <algorithm>
#include <fcntl.h>
#include <unistd.h>

SpiDevice::SpiDevice(const std::string& device) : File(open(device.c_str(), O_WRONLY | O_CLOEXEC)) {}

SpiDevice::~SpiDevice() {
    if (IsOpen()) close(File);
}

bool SpiDevice::Write(std::span<const uint8_t> bytes) const {
    constexpr size_t mostAtOnce = 4096; // that the driver takes
    while (!bytes.empty()) {
        // 10'000 bytes go as 4096, 4096 and 1808; after a failure the earlier pieces have already
        // been sent.
        const ssize_t written = write(File, bytes.data(), std::min(bytes.size(), mostAtOnce));
        if (written <= 0) return false;
        bytes = bytes.subspan(static_cast<size_t>(written));
    }
    return true;
}
