// Customers, and the companies whose meal vouchers the shop takes: one record form for both.
#pragma once

#include "data/table/Table.h"

#include <cstddef>

struct [[gnu::packed]] CustomerRecord {
    static constexpr uint8_t NoTax = 15; // as TaxIndex

    char FullName[51];
    char City[31];
    char Address[61];
    char Address2[61];
    char ZipCode[11];
    char Province[11];
    char VatCode2[21]; // personal tax code; on paper "Vat Code 1:" stands before it
    char VatCode1[21]; // VAT number; on paper "Vat Code 2:"
    char Email[41];
    char Telephone1[21], Telephone2[21], Telephone3[21];
    uint16_t Discount; // hundredths of a percent
    uint16_t TaxIndex : 4;
    uint16_t TickBox16 : 1;
    uint16_t PublicAdministration : 1;
    uint16_t SendDocByEmail : 1;
    uint16_t VatCollectability : 2; // 0 not set, 1 at once, 2 deferred, 3 split
    uint16_t TickBox22 : 1;
    uint16_t : 6;
    uint16_t VoucherPayments; // companies: voucher payments made for it
    char SdiCode[11];
    char Country[3]; // empty: "IT"
    char Pec[41];    // certified e-mail
    uint8_t Unnamed433[10];
    int32_t MaxDebit;
    uint8_t Unnamed447;
    uint16_t Crc;
};
static_assert(sizeof(CustomerRecord) == 450 && alignof(CustomerRecord) == 1);
static_assert(offsetof(CustomerRecord, VatCode1) == 247 && offsetof(CustomerRecord, MaxDebit) == 443);

struct [[gnu::packed]] CompanyRecord : CustomerRecord {};
static_assert(sizeof(CompanyRecord) == 450 && alignof(CompanyRecord) == 1);
