// A customer while his data are typed, and what each field takes.
#pragma once

#include "data/records/Customers.h"
#include "data/records/Waiters.h"
#include "data/system/Dictionary.h"

// The first ones in the order of the zones of the editor's window
enum class CustomerField : uint8_t {
    Name,
    Address,
    ZipCode,
    City,
    Province,
    Siret,
    Telephone1,
    VatNumber,
    Email,
    Discount,
    Number,
    SdiCode,
    Address2,
    Telephone2,
    Telephone3,
    SendsByEmail,
    AsksEmployee,
    Country,
    PublicBody,
    MaxDebit,
    Collectability,
    Tax,
    HasAccount,
    ZoneCount,
    Pec = ZoneCount // his certified e-mail address
};

struct CustomerDraft {
    bool IsNew = false;
    bool MayBeNameless = false; // only a mail goes to him
    uint16_t Number = 0;        // 0: a free one
    CustomerRecord Record{};
    CWaiterCursor By{}; // who types

    CustomerField FieldOf(CustomerField zone) const; // a new customer has no debit yet
    Stringx Label(CustomerField) const;
    Stringx Shown(CustomerField) const;
    size_t Room(CustomerField) const; // for letters; 0: it is a number
    int32_t Value(CustomerField) const;

    bool Take(CustomerField, const Stringx& given, int32_t value); // false: it is wrong, and nothing has changed
    void TakeCountry(const Stringx& code);
    uint16_t OtherHolderOfVatNumber() const; // 0: nobody
};

Stringx Collectability_Name(size_t); // 0 to 3
Stringx CustomerTax_Name(size_t index);
