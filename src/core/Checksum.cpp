#include "core/Checksum.h"

#include <openssl/evp.h>
#include <zlib.h>

namespace {

constexpr std::array<uint16_t, 256> Crc16Table = [] {
    std::array<uint16_t, 256> table{};
    for (unsigned i = 0; i < 256; i++) {
        uint16_t crc = static_cast<uint16_t>(i << 8);
        for (int bit = 0; bit < 8; bit++) crc = static_cast<uint16_t>(crc & 0x8000 ? crc << 1 ^ 0x1021 : crc << 1);
        table[i] = crc;
    }
    return table;
}();

} // namespace

uint16_t Crc16(Bytes bytes, uint16_t crc) {
    for (const uint8_t b : bytes) crc = static_cast<uint16_t>(Crc16Table[crc >> 8 ^ b] ^ crc << 8);
    return crc;
}

uint32_t Crc32_Compute(Bytes bytes, uint32_t crc) {
    // zlib takes a missing buffer for the wish to begin anew
    return bytes.empty() ? crc : static_cast<uint32_t>(crc32_z(crc, bytes.data(), bytes.size()));
}

uint32_t Crc32_Update(Bytes bytes, uint32_t running) { return ~Crc32_Compute(bytes, ~running); }

struct Sha1::Context {
    EVP_MD_CTX* Evp = EVP_MD_CTX_new();
    ~Context() { EVP_MD_CTX_free(Evp); }
    void Begin() { EVP_DigestInit_ex(Evp, EVP_sha1(), nullptr); }
};

Sha1::Sha1() : State(std::make_unique<Context>()) { State->Begin(); }
Sha1::~Sha1() = default;

void Sha1::Update(Bytes bytes) { EVP_DigestUpdate(State->Evp, bytes.data(), bytes.size()); }

Sha1::Digest Sha1::Final() {
    Digest digest;
    EVP_DigestFinal_ex(State->Evp, digest.data(), nullptr);
    State->Begin();
    return digest;
}

std::string Sha1::HexDigest() {
    std::string text;
    for (const uint8_t byte : Final()) {
        text += "0123456789abcdef"[byte >> 4];
        text += "0123456789abcdef"[byte & 15];
    }
    return text;
}
