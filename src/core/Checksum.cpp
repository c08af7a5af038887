#include "core/Checksum.h"

#include <openssl/evp.h>
#include <zlib.h>

namespace {

// Every record read or written is summed up, so eight bytes are taken at once: table k tells what a byte means to the
// checksum when k more bytes follow it.
constexpr auto Crc16Tables = [] {
    std::array<std::array<uint16_t, 256>, 8> tables{};
    for (unsigned i = 0; i < 256; i++) {
        uint16_t crc = static_cast<uint16_t>(i << 8);
        for (int bit = 0; bit < 8; bit++) crc = static_cast<uint16_t>(crc & 0x8000 ? crc << 1 ^ 0x1021 : crc << 1);
        tables[0][i] = crc;
    }
    for (size_t k = 1; k < tables.size(); k++)
        for (size_t i = 0; i < 256; i++) {
            const uint16_t before = tables[k - 1][i];
            tables[k][i] = static_cast<uint16_t>(before << 8 ^ tables[0][before >> 8]);
        }
    return tables;
}();

} // namespace

uint16_t Crc16(Bytes bytes, uint16_t crc) {
    const auto& t = Crc16Tables;
    for (; bytes.size() >= 8; bytes = bytes.subspan(8)) {
        const uint8_t* b = bytes.data();
        crc = static_cast<uint16_t>(t[7][b[0] ^ crc >> 8] ^ t[6][b[1] ^ (crc & 0xFF)] ^ t[5][b[2]] ^ t[4][b[3]] ^
                                    t[3][b[4]] ^ t[2][b[5]] ^ t[1][b[6]] ^ t[0][b[7]]);
    }
    for (const uint8_t b : bytes) crc = static_cast<uint16_t>(t[0][crc >> 8 ^ b] ^ crc << 8);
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
