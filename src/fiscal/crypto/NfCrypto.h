// The till's two signing keys: one signs the rows of the fiscal files, the other whole files.
// Without them nothing is signed, so nothing is sold.
#pragma once

#include "core/Stringx.h"

constexpr char NfCryptoRelease[] = "1.0-TEST";
constexpr uint16_t RowSignatureLength = 57, FileSignatureLength = 81;

bool NfCrypto_MakeKeys(); // at installation; keys that exist stay

// Loads the keys and tries them out, also on a file when one is given. Until then all functions below fail.
bool NfCrypto_Init(const Path* testFile = nullptr);

Stringx NfCrypto_SignBuffer(std::string_view text); // empty: not signed
bool NfCrypto_VerifyBuffer(std::string_view text, std::string_view signature);
Stringx NfCrypto_SignFile(const Path&);
bool NfCrypto_VerifyFile(const Path&, std::string_view signature);

// For auditors, as PEM.
Stringx NfCrypto_GetPublicKeyPem160();
Stringx NfCrypto_GetPublicKeyPem224();
