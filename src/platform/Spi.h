// A device on an SPI bus that is only written to.
#pragma once

#include <cstdint>
#include <span>
#include <string>

class SpiDevice {
public:
    explicit SpiDevice(const std::string& device); // "/dev/spidev2.0"
    ~SpiDevice();
    SpiDevice(const SpiDevice&) = delete;
    SpiDevice& operator=(const SpiDevice&) = delete;

    bool IsOpen() const { return File >= 0; }
    bool Write(std::span<const uint8_t>) const;

private:
    const int File;
};
