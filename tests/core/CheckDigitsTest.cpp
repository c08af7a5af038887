/*
 * Checks Italian tax codes and VAT numbers by length, characters and check character.
 */
#include "core/CheckDigits.h"

#include <gtest/gtest.h>

TEST(CheckDigits, PersonalTaxCodes) {
    EXPECT_TRUE(TaxCode_IsValid("RSSMRA85T10A562S"));
    EXPECT_TRUE(TaxCode_IsValid("rssmra85t10a562s"));
    EXPECT_FALSE(TaxCode_IsValid("RSSMRA85T10A562T")); // wrong check character
    EXPECT_FALSE(TaxCode_IsValid("RSSMRA85T10A562"));
    EXPECT_FALSE(TaxCode_IsValid("RSSMRA85T10A.62S"));
}

TEST(CheckDigits, VatNumbers) {
    // With each second digit doubled, less 9 where that exceeds 9, the first ten add up to 33, so
    // 7 is needed to reach 40.
    EXPECT_TRUE(VatNumber_IsValid("07643520567"));
    EXPECT_FALSE(VatNumber_IsValid("07643520568"));
    EXPECT_FALSE(VatNumber_IsValid("07643520007")); // no office 000
    EXPECT_FALSE(VatNumber_IsValid("0764352056"));
    EXPECT_FALSE(VatNumber_IsValid("0764352056A"));
}
