// Checksums of records, files and messages.
#pragma once

#include "core/Types.h"

#include <array>
#include <memory>
#include <string>

// Polynomial 0x1021, most significant bit first. The result over one range is the start for the next.
uint16_t Crc16(Bytes, uint16_t start = 0);

// The CRC-32 of zip archives; an earlier result continues it.
uint32_t Crc32_Compute(Bytes, uint32_t start = 0);

// The same without the inversion before and after, as file transfers and backup lists use it.
uint32_t Crc32_Update(Bytes, uint32_t running);

class Sha1 {
public:
    using Digest = std::array<uint8_t, 20>;

    Sha1();
    ~Sha1();
    void Update(Bytes);
    Digest Final();          // and begins anew
    std::string HexDigest(); // the same in 40 lower-case digits

private:
    struct Context;
    std::unique_ptr<Context> State;
};
