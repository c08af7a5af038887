// Italian tax numbers, checked before they are printed on a document.
#pragma once

#include <string_view>

bool TaxCode_IsValid(std::string_view);   // personal tax code: 16 characters
bool VatNumber_IsValid(std::string_view); // 11 digits
