// Customers, and the companies whose meal vouchers the shop takes: one record form for both.
#pragma once

#include "data/table/Table.h"

#include <array>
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

class CCustomerCursor : public TableCursor<CustomerRecord> { // its second order is by name
public:
    using TableCursor::TableCursor;

    bool Delete(uint16_t n = 0);

    // The customer's number, with the record in the cursor; 0: none
    uint16_t FindByTel1(const Stringx& number);
    uint16_t FindByTel2(const Stringx& number);
    uint16_t FindByVatCode1(const Stringx& code);
};

class CCompanyCursor : public TableCursor<CompanyRecord> {
public:
    using TableCursor::TableCursor;

    uint16_t GetVoucherPayment(uint32_t value); // the payment of a voucher, made when it is new; 0: no room
};

// Sheets have it in groups, the till's keys only digits.
std::string Telephone_AsDialled(const Stringx& number);

// The customers anew into memory, with the orders by name, telephone number and initial. To be called after each change
// of a name or telephone number.
uint16_t Customer_BuildIndex();

// Where the customers of each initial begin in the order by name, from 1; 0: there are none. The last letter stands for
// all that have no key of their own.
constexpr int CustomerLetters = 27;
std::array<char, CustomerLetters> CustomerLetterIndex_Letters();
std::array<uint16_t, CustomerLetters> CustomerLetterIndex_GetPositions();
uint16_t CustomerLetterIndex_Find(const Stringx& name);

std::array<Stringx, 4> CustomerBlock(const CCustomerCursor&); // name, address, town, code: for paper and cards

// The beginning of the file of a customer's account movements.
struct [[gnu::packed]] AccountFileHead {
    uint8_t Version;
    uint16_t Length; // of the customer's record
    uint16_t Number;
    CustomerRecord Customer;
    uint16_t LastPayment, LastStatement; // numbers
    uint8_t Unnamed459[60];
};
static_assert(sizeof(AccountFileHead) == 519 && alignof(AccountFileHead) == 1);

void AccountFileHead_Init(AccountFileHead&, uint16_t customer);
