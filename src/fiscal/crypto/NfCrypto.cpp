/*
 * Signs and verifies texts and whole files with ECDSA, using one key for rows and another for
 * files. A Feed pours the message into a signer or verifier, so both kinds of message take the
 * same path through SigningKey. NfCrypto_MakeKeys has to come first, then NfCrypto_Init, which
 * loads both keys, tries them and puts them into Keys. What signs, verifies or gives out a public
 * key answers empty or false while Keys is null, and Guarded gives the same answer when Crypto++
 * throws.
 */
#include "fiscal/crypto/NfCrypto.h"
#include "core/file/File.h"
#include "platform/Secrets.h"

#include <crypto++/base64.h>
#include <crypto++/eccrypto.h>
#include <crypto++/filters.h>
#include <crypto++/oids.h>
#include <crypto++/osrng.h>
#include <crypto++/sha.h>

namespace {

using CryptoPP::byte;

// Hands a message to a signer or verifier, piece by piece; false when it can't be read.
using Feed = std::function<bool(CryptoPP::HashTransformation&)>;

// The feed keeps a view, not the characters, so the text must outlive it.
Feed FromText(std::string_view text) {
    return [text](CryptoPP::HashTransformation& message) {
        message.Update(reinterpret_cast<const byte*>(text.data()), text.size());
        return true;
    };
}

Feed FromFile(const Path& path) {
    return [path](CryptoPP::HashTransformation& message) {
        _CFile file;
        if (!file.Open(path, ReadOnly | ShareAll)) return false;
        Buffer block(65536);
        // A count of zero is the end of the file and the one way to succeed. When Read fails the
        // loop ends with false, so a file read in part gets no signature.
        for (uint32_t count; file.Read(block, count);) {
            if (count == 0) return true;
            message.Update(block.data(), count);
        }
        return false;
    };
}

std::string ToText(const byte* half, size_t size) {
    std::string text;
    CryptoPP::StringSource(half, size, true, new CryptoPP::Base64Encoder(new CryptoPP::StringSink(text), false));
    // Base64 in its URL form, padding included. The comma is not in this alphabet, so it can part
    // the two halves.
    std::replace(text.begin(), text.end(), '+', '-');
    std::replace(text.begin(), text.end(), '/', '_');
    return text;
}

std::string Decoded(std::string_view half, size_t size) {
    std::string text(half), bytes;
    std::replace(text.begin(), text.end(), '-', '+');
    std::replace(text.begin(), text.end(), '_', '/');
    CryptoPP::StringSource(text, true, new CryptoPP::Base64Decoder(new CryptoPP::StringSink(bytes)));
    // Verify notices the empty text, as both halves together are then too short.
    return bytes.size() == size ? bytes : std::string();
}

// A signature is two numbers of Half bytes, written as two Base64 texts with a comma between them.
template<class Hash, size_t Half> class SigningKey {
    using Scheme = CryptoPP::ECDSA<CryptoPP::ECP, Hash>;
    // Padding counts: 21 bytes give (21 + 2) / 3 * 4 = 28 characters, 28 bytes give 40. With the
    // comma a signature has 57 or 81.
    static constexpr size_t HalfText = (Half + 2) / 3 * 4;

public:
    SigningKey(const char* secret, const CryptoPP::OID& curve) : Secret(secret), Curve(curve) {}

    bool Make() const {
        // A key that is there stays, or what it signed could no longer be verified. Just the
        // private exponent is stored; Load gets the rest from it and the curve.
        if (Secret_Read(Secret)) return true;
        CryptoPP::AutoSeededRandomPool random;
        typename Scheme::PrivateKey key;
        key.Initialize(random, Curve);
        return Secret_Make(Secret, CryptoPP::IntToString(key.GetPrivateExponent()));
    }

    bool Load() {
        const auto exponent = Secret_Read(Secret);
        if (!exponent) return false;
        Private.Initialize(Curve, CryptoPP::Integer(exponent->c_str()));
        CryptoPP::AutoSeededRandomPool random;
        if (!Private.Validate(random, 2)) return false;
        Private.MakePublicKey(Public);
        return true;
    }

    // Each call works on its own copy of the key: its curve keeps scratch numbers that threads must not share.
    std::string Sign(const Feed& feed) const {
        CryptoPP::AutoSeededRandomPool random;
        const typename Scheme::Signer signer(Private);
        std::unique_ptr<CryptoPP::PK_MessageAccumulator> message(signer.NewSignatureAccumulator(random));
        if (!feed(*message)) return {};
        byte raw[2 * Half];
        // The order of secp160r1 has 161 bits, so a half takes 21 bytes, not 20. If Half didn't
        // fit the curve, signing would overrun raw.
        if (signer.SignatureLength() != sizeof raw) return {};
        // A new random number goes into each signature, so the same message signed twice gives
        // different texts. Compare with Verify, not by text.
        signer.SignAndRestart(random, *message, raw, false);
        return ToText(raw, Half) + ',' + ToText(raw + Half, Half);
    }

    bool Verify(const Feed& feed, std::string_view signature) const {
        // The size comes first, so that the index and both cuts stay inside the view.
        if (signature.size() < 2 * HalfText + 1 || signature[HalfText] != ',') return false;
        const std::string raw =
            Decoded(signature.substr(0, HalfText), Half) + Decoded(signature.substr(HalfText + 1, HalfText), Half);
        if (raw.size() != 2 * Half) return false;
        const typename Scheme::Verifier verifier(Public);
        std::unique_ptr<CryptoPP::PK_MessageAccumulator> message(verifier.NewVerificationAccumulator());
        verifier.InputSignature(*message, reinterpret_cast<const byte*>(raw.data()), raw.size());
        return feed(*message) && verifier.VerifyAndRestart(*message);
    }

    std::string Pem() const {
        typename Scheme::PublicKey key = Public;
        key.AccessGroupParameters().SetEncodeAsOID(true);
        std::string text;
        CryptoPP::Base64Encoder lines(new CryptoPP::StringSink(text), true, 64);
        key.Save(lines);
        lines.MessageEnd();
        return "-----BEGIN PUBLIC KEY-----\n" + text + "-----END PUBLIC KEY-----\n";
    }

private:
    const char* const Secret;
    const CryptoPP::OID Curve;
    typename Scheme::PrivateKey Private;
    typename Scheme::PublicKey Public;
};

struct SigningKeys {
    SigningKey<CryptoPP::SHA1, 21> Rows{"sign-rows", CryptoPP::ASN1::secp160r1()};
    SigningKey<CryptoPP::SHA224, 28> Files{"sign-files", CryptoPP::ASN1::secp224r1()};
};
std::unique_ptr<const SigningKeys> Keys; // only read once it is there

// The library throws; the till's functions answer.
template<class F> auto Guarded(F work) -> decltype(work()) {
    try {
        return work();
    } catch (const CryptoPP::Exception&) {
        // False for a bool, an empty text for a signature. Other exceptions pass through.
        return {};
    }
}

// A key must accept its own signature, and refuse it for another text and after a change. An empty
// signature fails the first Verify, so signature[0] exists.
template<class Key> bool Passes(const Key& key, const Feed& message) {
    std::string signature = key.Sign(message);
    if (!key.Verify(message, signature) || key.Verify(FromText("xBCDEabcde"), signature)) return false;
    signature[0] = signature[0] == 'A' ? 'B' : 'A';
    return !key.Verify(message, signature);
}

} // namespace

bool NfCrypto_MakeKeys() {
    return Guarded([] { return SigningKeys().Rows.Make() && SigningKeys().Files.Make(); });
}

bool NfCrypto_Init(const Path* testFile) {
    // After a failed try there are no keys at all. Nothing locks Keys, so no other thread may sign
    // or verify during this call.
    Keys.reset();
    return Guarded([&] {
        auto keys = std::make_unique<SigningKeys>();
        const Feed message = FromText("ABCDEabcde");
        if (!keys->Rows.Load() || !keys->Files.Load()) return false;
        if (!Passes(keys->Rows, message) || !Passes(keys->Files, message)) return false;
        if (testFile && !Passes(keys->Files, FromFile(*testFile))) return false;
        Keys = std::move(keys);
        return true;
    });
}

Stringx NfCrypto_SignBuffer(std::string_view text) {
    return Guarded([&] { return Keys ? Keys->Rows.Sign(FromText(text)) : std::string(); });
}

bool NfCrypto_VerifyBuffer(std::string_view text, std::string_view signature) {
    return Guarded([&] { return Keys && Keys->Rows.Verify(FromText(text), signature); });
}

Stringx NfCrypto_SignFile(const Path& path) {
    return Guarded([&] { return Keys ? Keys->Files.Sign(FromFile(path)) : std::string(); });
}

bool NfCrypto_VerifyFile(const Path& path, std::string_view signature) {
    return Guarded([&] { return Keys && Keys->Files.Verify(FromFile(path), signature); });
}

Stringx NfCrypto_GetPublicKeyPem160() {
    return Guarded([] { return Keys ? Keys->Rows.Pem() : std::string(); });
}

Stringx NfCrypto_GetPublicKeyPem224() {
    return Guarded([] { return Keys ? Keys->Files.Pem() : std::string(); });
}
