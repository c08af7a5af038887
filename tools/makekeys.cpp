// Part of the installation: makes the keys that the till signs with. Keys that exist stay. An auditor's key goes to
// "host/auditor.pem".
#include "fiscal/crypto/NfCrypto.h"
#include "platform/Paths.h"

#include <filesystem>
#include <fstream>

int main() {
    if (!NfCrypto_MakeKeys() || !NfCrypto_Init()) {
        fprintf(stderr, "The till's signing keys could not be stored.\n");
        return 1;
    }
    std::filesystem::create_directories(Root_Folder() + "/host");
    std::ofstream(Root_Folder() + "/host/auditor.pem") << NfCrypto_GetPublicKeyPem160().View();
    return 0;
}
