// Checks the signature of a software package with the public key "PackageKey.pem" that lies beside this library.
// Without that key no package is accepted. The maker signs with
//     openssl dgst -sha256 -sign private.pem -out Package.sig Package.qgz
#include <openssl/evp.h>
#include <openssl/pem.h>

#include <dlfcn.h>
#include <filesystem>
#include <fstream>
#include <memory>
#include <string>

namespace {

using Key = std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)>;

Key PublicKey() {
    Dl_info self{};
    dladdr(reinterpret_cast<void*>(&PublicKey), &self);
    const auto path = std::filesystem::path(self.dli_fname ? self.dli_fname : "").replace_filename("PackageKey.pem");
    const std::unique_ptr<BIO, decltype(&BIO_free)> file(BIO_new_file(path.c_str(), "r"), BIO_free);
    return {file ? PEM_read_bio_PUBKEY(file.get(), nullptr, nullptr, nullptr) : nullptr, EVP_PKEY_free};
}

} // namespace

extern "C" int Dll_Init() { return PublicKey() != nullptr; }

extern "C" int Dll_VerifiyPacket(const char* packagePath, const char* signaturePath) {
    std::ifstream package(packagePath, std::ios::binary), signatureFile(signaturePath, std::ios::binary);
    const std::string signature(std::istreambuf_iterator<char>(signatureFile), {});
    const Key key = PublicKey();
    const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> check(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    if (!package || !key || EVP_DigestVerifyInit(check.get(), nullptr, EVP_sha256(), nullptr, key.get()) != 1) return 0;

    std::string piece(1 << 16, '\0');
    while (package.read(piece.data(), static_cast<std::streamsize>(piece.size())).gcount() > 0)
        EVP_DigestVerifyUpdate(check.get(), piece.data(), static_cast<size_t>(package.gcount()));
    const auto* bytes = reinterpret_cast<const unsigned char*>(signature.data());
    return package.eof() && EVP_DigestVerifyFinal(check.get(), bytes, signature.size()) == 1;
}
