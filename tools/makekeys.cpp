// Part of the installation: makes the keys that the till signs with. Keys that exist stay.
#include "fiscal/crypto/NfCrypto.h"

int main() {
    if (NfCrypto_MakeKeys()) return 0;
    fprintf(stderr, "The till's signing keys could not be stored.\n");
    return 1;
}
