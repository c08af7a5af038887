/*
 * Signs texts and files with the till's keys and checks the signatures both with the program's own
 * verification and with the openssl command, which gets nothing but the exported public key. The
 * fixture makes and loads the keys before each test body. After that the tests change signatures
 * and texts, sign from several threads, and spoil the key files to see that signing ends with
 * them.
 */
#include "fiscal/crypto/NfCrypto.h"
#include "TestRoot.h"
#include "core/file/File.h"

#include <crypto++/base64.h>
#include <crypto++/dsa.h>
#include <fstream>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <thread>

namespace {

struct NfCryptoTest : testing::Test {
    // Init fails without key files, so the keys are made first. A fatal failure here keeps gtest
    // from running the test's body.
    void SetUp() override { ASSERT_TRUE(NfCrypto_MakeKeys() && NfCrypto_Init()); }
    std::string Written(const char* name, std::string_view text) const {
        const std::string path = Root.Folder + "/" + name;
        std::ofstream(path, std::ios::binary) << text;
        return path;
    }
    // What an auditor does with the exported key.
    bool OpenSslAccepts(const char* hash, const Stringx& pem, const std::string& file, std::string signature) const {
        // The signature is written in the URL-safe Base64 alphabet, while this decoder knows '+'
        // and '/'.
        std::replace(signature.begin(), signature.end(), '-', '+');
        std::replace(signature.begin(), signature.end(), '_', '/');
        const size_t comma = signature.find(',');
        std::string raw;
        // Both halves are decoded into the same string, one behind the other, which is the P1363
        // layout of a DSA signature.
        for (const std::string& half : {signature.substr(0, comma), signature.substr(comma + 1)})
            CryptoPP::StringSource(half, true, new CryptoPP::Base64Decoder(new CryptoPP::StringSink(raw)));
        // The conversion returns how many of the 100 bytes it used, and the resize cuts off the
        // zeros behind them.
        std::string der(100, '\0');
        der.resize(CryptoPP::DSAConvertSignatureFormat(
            reinterpret_cast<CryptoPP::byte*>(der.data()), der.size(), CryptoPP::DSA_DER,
            reinterpret_cast<const CryptoPP::byte*>(raw.data()), raw.size(), CryptoPP::DSA_P1363));
        const std::string command = "openssl dgst -" + std::string(hash) + " -verify " +
                                    Written("key.pem", pem.View()) + " -signature " + Written("signature", der) + " " +
                                    file + " >/dev/null 2>&1";
        // A missing openssl counts as a refusal too, but then the two expected acceptances fail.
        return system(command.c_str()) == 0;
    }
    const TestRoot Root;
};

TEST_F(NfCryptoTest, OpenSslVerifiesWhatTheTillSigns) {
    const std::string text = "one row;of a file", file = Written("signed", text);
    const Stringx row = NfCrypto_SignBuffer(text), whole = NfCrypto_SignFile("\\signed");
    EXPECT_EQ(row.Length(), RowSignatureLength);
    EXPECT_EQ(whole.Length(), FileSignatureLength);
    EXPECT_TRUE(OpenSslAccepts("sha1", NfCrypto_GetPublicKeyPem160(), file, std::string(row.View())));
    EXPECT_TRUE(OpenSslAccepts("sha224", NfCrypto_GetPublicKeyPem224(), file, std::string(whole.View())));
    EXPECT_FALSE(OpenSslAccepts("sha1", NfCrypto_GetPublicKeyPem160(), Written("other", "x"), std::string(row.View())));
}

TEST_F(NfCryptoTest, AcceptsOnlyTheWholeSignatureOfTheSameText) {
    const std::string good(NfCrypto_SignBuffer("text").View());
    std::string changed = good, noComma = good;
    // The other letter is taken if an 'A' is there already, so the text really changes.
    changed[0] = changed[0] == 'A' ? 'B' : 'A';
    // The comma between the halves stands at index 28.
    noComma[28] = '.';
    EXPECT_TRUE(NfCrypto_VerifyBuffer("text", good));
    EXPECT_TRUE(NfCrypto_VerifyBuffer("text", good + ";what follows in the row"));
    // DSA draws a new random number for each signature, so equal texts don't give equal
    // signatures.
    EXPECT_NE(good, std::string(NfCrypto_SignBuffer("text").View()));
    for (const std::string& bad : {changed, noComma, good.substr(1), std::string(57, '!'), std::string()})
        EXPECT_FALSE(NfCrypto_VerifyBuffer("text", bad)) << bad;
    EXPECT_FALSE(NfCrypto_VerifyBuffer("texts", good));
    EXPECT_TRUE(NfCrypto_VerifyBuffer("", std::string(NfCrypto_SignBuffer("").View())));
    EXPECT_TRUE(NfCrypto_SignFile("\\missing").IsEmpty());
}

TEST_F(NfCryptoTest, ThreadsSignAtTheSameTime) {
    std::atomic<int> good = 0;
    std::vector<std::jthread> tills;
    for (int till = 0; till < 4; till++) {
        tills.emplace_back([&good, till] {
            for (int i = 0; i < 20; i++) {
                const std::string text = std::to_string(till * 100 + i);
                good += NfCrypto_VerifyBuffer(text, std::string(NfCrypto_SignBuffer(text).View()));
            }
        });
    }
    // Clearing the vector joins the threads, so the sum of 4 * 20 is complete when it is read.
    tills.clear();
    EXPECT_EQ(good, 80);
}

TEST_F(NfCryptoTest, KeysAreMadeOnceAndOnlyForTheTillsUser) {
    const std::string signature(NfCrypto_SignBuffer("text").View()), folder = Root.Folder + "/host/secrets";
    // A second call must keep the keys, or the signature made before it would no longer verify.
    EXPECT_TRUE(NfCrypto_MakeKeys());
    EXPECT_TRUE(NfCrypto_Init());
    EXPECT_TRUE(NfCrypto_VerifyBuffer("text", signature));
    for (const auto& entry : std::filesystem::directory_iterator(folder)) {
        struct stat state;
        stat(entry.path().c_str(), &state);
        EXPECT_EQ(state.st_mode & 0777, 0600u) << entry.path();
    }
    std::ofstream(folder + "/sign-rows") << "not a number";
    EXPECT_FALSE(NfCrypto_Init());
    // A failed Init leaves no earlier key in use, neither for signing nor for verifying.
    EXPECT_TRUE(NfCrypto_SignBuffer("text").IsEmpty());
    EXPECT_FALSE(NfCrypto_VerifyBuffer("text", signature));
    std::filesystem::remove_all(folder);
    EXPECT_FALSE(NfCrypto_Init());
}

} // namespace
