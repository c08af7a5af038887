/*
 * Plays the maker in tests of upgrades: it creates a key pair, puts the public half and an image
 * version where the till keeps its own, and packs signed upgrades. PutUpgrade builds the inner
 * package, signs its bytes and wraps both in a zip. Each Maker has a fresh key and overwrites the
 * key file, so only the latest one's signatures match it.
 */
#pragma once

#include "Files.h"
#include "core/archive/ZipArchive.h"
#include "platform/Paths.h"
#include "platform/Registry.h"

#include <openssl/pem.h>

// The maker, whose public key the till has.
class Maker {
public:
    Maker() {
        BIO* file = BIO_new_file(Path_OnHost((Own + "Dll\\PackageKey.pem").View()).c_str(), "w");
        PEM_write_bio_PUBKEY(file, Key.get());
        BIO_free(file);
        Registry_Write("Quendal", "ImgVer", "1.0");
    }

    std::string Sign(const std::string& package) const {
        const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> signing(EVP_MD_CTX_new(), EVP_MD_CTX_free);
        uint8_t signature[256];
        // Holds the room at first and the true length after signing. A P-256 signature takes at
        // most 72 bytes.
        size_t length = sizeof signature;
        EVP_DigestSignInit(signing.get(), nullptr, EVP_sha256(), nullptr, Key.get());
        EVP_DigestSign(signing.get(), signature, &length, reinterpret_cast<const uint8_t*>(package.data()),
                       package.size());
        return {signature, signature + length};
    }

    void PutUpgrade(const Path& folder, bool tampered = false) const {
        const Stringx name = "Q7RSwUpg_4_05_033_01_110";
        PutPackage(Own + "p.qgz", {{"Dll\\New.dll", "new"}, {"Dll\\Newer.dll", "new"}});
        const std::string signature = Sign(FileText(Own + "p.qgz"));
        // Packed again after signing, so the signature belongs to the earlier bytes.
        if (tampered) PutPackage(Own + "p.qgz", {{"Dll\\New.dll", "evil"}});
        PutPackage<ZipArchive>(
            folder + name.View() + ".zip",
            {{name + ".qgz", FileText(Own + "p.qgz")}, {name + ".sig", signature}, {"ImportData.fls", "unsigned"}});
    }

private:
    const Path Own = "\\Flash Disk\\Q7R\\";
    std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> Key{EVP_EC_gen("P-256"), EVP_PKEY_free};
};
