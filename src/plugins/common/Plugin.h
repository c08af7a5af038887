// What the drivers share. Each is a library with its own copy of the core; only what is exported can be seen of it.
#pragma once

#include "core/ports/Deadline.h"
#include "core/ports/SerialPort.h"

#include <cstdio>

#define EXPORT extern "C" __attribute__((visibility("default")))

inline bool Send(_CCommDevice& port, std::string_view text) { return port.Write(TextBytes(text)); }

// Drops what the device has said before.
inline bool Request(_CCommDevice& port, std::string_view text) {
    port.PurgeRx();
    return Send(port, text);
}

// So many bytes, or those that came in time.
inline std::string Receive(_CSerialPort& port, size_t count, const Deadline& deadline) {
    std::string bytes;
    for (uint8_t byte = 0; bytes.size() < count;) {
        if (port.ReadByte(byte))
            bytes += static_cast<char>(byte);
        else if (port.IsDead() || !deadline.WaitFor(port.GetRxEvent()))
            break;
    }
    return bytes;
}

inline int WriteVersion(char* text, const char* word) {
    constexpr int version = 100;
    std::sprintf(text, "%s %d", word, version);
    return version;
}
