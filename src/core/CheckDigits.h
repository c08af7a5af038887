// Numbers that carry a check digit: Italian tax numbers, barcodes.
#pragma once

#include <string_view>

bool TaxCode_IsValid(std::string_view);   // personal tax code: 16 characters
bool VatNumber_IsValid(std::string_view); // 11 digits
bool Ean13_IsValid(std::string_view);     // barcode of 13 digits
char Ean13_CheckDigit(std::string_view);  // the last of them, for the first 12
