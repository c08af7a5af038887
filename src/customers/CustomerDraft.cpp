/*
 * Keeps the rules by which a customer's fields are labelled, shown and checked while he is typed.
 * TextField decides the way for most of them: a field in its table is text of limited length,
 * another one is treated as a number, a choice or nothing. The editor builds its question from
 * Label, Shown, Room and Value and hands the answer to Take, which writes into Record. Nothing is
 * stored in the customer table from here; it is only read, to find numbers that are already taken.
 */
#include "customers/CustomerDraft.h"
#include "data/system/SetupRecord.h"
#include "data/table/RecordField.h"
#include "fiscal/files/IdentityChecks.h"

namespace {

#define TEXT_FIELD(Member, label)                                                                                      \
    RecordField {                                                                                                      \
        FIELD(CustomerRecord, Member), FieldKind::Text, { Diz_Cliente, label }                                         \
    }

// Null says that the field is not text, and Label, Shown, Room and Take choose their branch by it.
// The map is built at the first call and lives until the program ends, so the pointer stays valid.
const RecordField* TextField(CustomerField field) {
    static const std::map<CustomerField, RecordField> fields = {
        {CustomerField::Name, TEXT_FIELD(FullName, "NAME        ")},
        {CustomerField::Address, TEXT_FIELD(Address, "ADDRESS     ")},
        {CustomerField::Address2, TEXT_FIELD(Address2, "ADDRESS 2   ")},
        {CustomerField::ZipCode, TEXT_FIELD(ZipCode, "ZIP         ")},
        {CustomerField::City, TEXT_FIELD(City, "CITY        ")},
        {CustomerField::Province, TEXT_FIELD(Province, "COUNTRY     ")},
        {CustomerField::Country, TEXT_FIELD(Country, "Nation      ")},
        {CustomerField::Siret, TEXT_FIELD(VatCode2, "VAT Code 2  ")},
        {CustomerField::VatNumber, TEXT_FIELD(VatCode1, "VAT Code 1  ")},
        {CustomerField::SdiCode, TEXT_FIELD(SdiCode, "NAF")},
        {CustomerField::Email, TEXT_FIELD(Email, "Email       ")},
        {CustomerField::Telephone1, TEXT_FIELD(Telephone1, "TEL. #      ")},
        {CustomerField::Telephone2, TEXT_FIELD(Telephone2, "TEL. #      ")},
        {CustomerField::Telephone3, TEXT_FIELD(Telephone3, "TEL. #      ")},
        {CustomerField::Pec, TEXT_FIELD(Pec, "PEC")},
    };
    const auto found = fields.find(field);
    return found == fields.end() ? nullptr : &found->second;
}

} // namespace

// The remainder keeps every index inside the list: 4 gives the first name again.
Stringx Collectability_Name(size_t index) {
    constexpr const char* names[] = {"Non Attivo", "Immediata", "Differita", "Scissione"};
    return Word(names[index % std::size(names)]);
}

// An index behind the last rate means no tax, so it has to be sorted out before the rates are
// read.
Stringx CustomerTax_Name(size_t index) {
    if (index >= std::size(Setup().VatRates)) return Dict_Text({Diz_Cliente, "No"});
    return {"|E", {+Setup().VatRates[index]}};
}

// The window has no zone for Pec, so for a new customer it borrows the one of MaxDebit. Pec has
// the value of ZoneCount and must never serve as the index of a zone.
CustomerField CustomerDraft::FieldOf(CustomerField zone) const {
    return IsNew && zone == CustomerField::MaxDebit ? CustomerField::Pec : zone;
}

Stringx CustomerDraft::Label(CustomerField field) const {
    if (const RecordField* text = TextField(field)) return Dict_Text(text->Label);
    const char* label = "CUSTOMER    ";
    if (field == CustomerField::Discount) label = "Discount %  ";
    if (field == CustomerField::MaxDebit) label = "Max Debit   ";
    return Dict_Text({Diz_Cliente, label});
}

Stringx CustomerDraft::Shown(CustomerField field) const {
    if (const RecordField* text = TextField(field)) return Field_Text(BytesOf(Record), *text);
    switch (field) {
    // A new customer's discount of 0 stays blank, while a known customer's is shown as an amount.
    case CustomerField::Discount: return IsNew && !Record.Discount ? Stringx("") : Stringx("|E", {Value(field)});
    case CustomerField::MaxDebit: return {"|E", {Value(field)}};
    case CustomerField::Number: return Number ? Stringx(+Number) : Stringx("");
    case CustomerField::Collectability: return Collectability_Name(Record.VatCollectability);
    case CustomerField::Tax: return CustomerTax_Name(Record.TaxIndex);
    default: return "";
    }
}

// One byte is kept for the closing zero: a place of 31 bytes takes 30 letters.
size_t CustomerDraft::Room(CustomerField field) const {
    const RecordField* text = TextField(field);
    return text ? text->Place.Size - 1u : 0;
}

int32_t CustomerDraft::Value(CustomerField field) const {
    switch (field) {
    case CustomerField::Discount: return Record.Discount;
    case CustomerField::MaxDebit: return Record.MaxDebit;
    case CustomerField::Number: return Number;
    default: return 0;
    }
}

bool CustomerDraft::Take(CustomerField field, const Stringx& given, int32_t value) {
    const Stringx country = Text(Record.Country); // elsewhere companies have other numbers
    const bool isFrench = Setup().Country == Region::France && (country.IsEmpty() || country == "FR");
    // The country is taken off before anything is checked, so that the check, the length and the
    // stored text all go by the same form.
    const Stringx typed = isFrench && field == CustomerField::VatNumber ? FrenchVat_WithoutCountry(given) : given;
    if (isFrench && field == CustomerField::Siret && !Siret_IsValid(typed)) return false;
    // An empty VAT number passes, so that a wrong one can be removed again.
    if (isFrench && field == CustomerField::VatNumber && !typed.IsEmpty() && !FrenchVat_IsValid(typed)) return false;
    if (const RecordField* text = TextField(field))
        return typed.Length() <= Room(field) && Field_Take(RoomOf(Record), *text, typed);
    if (value < 0) return false;

    if (field == CustomerField::Discount) {
        // The discount counts in hundredths of a percent: 1250 is 12.5 %, and 10001 is refused.
        constexpr int32_t all = 100'00;
        if (value > all) return false;
        Record.Discount = static_cast<uint16_t>(value);
    } else if (field == CustomerField::MaxDebit) {
        Record.MaxDebit = value;
    } else if (field == CustomerField::Number) {
        if (!IsNew) return value == Number; // accounts and cards know him by it
        // The capacity is compared before the value is narrowed to 16 bits, since 65537 would
        // become 1 and pass for another customer's number.
        if (value > Table_Capacity<CustomerRecord>() || CCustomerCursor().Read(static_cast<uint16_t>(value)))
            return false;
        Number = static_cast<uint16_t>(value);
    }
    return true;
}

void CustomerDraft::TakeCountry(const Stringx& code) {
    code.Mid(0, 2).CopyTo(Record.Country, '\0');
    const bool isInvoicedInItaly = Setup().Language == UiLanguage::Italian;
    // With the Italian setup a foreign code replaces whatever SdiCode held: FR leaves seven X
    // there. IT does not touch it.
    if (isInvoicedInItaly && code != "IT") Stringx("XXXXXXX").CopyTo(Record.SdiCode, '\0');
}

uint16_t CustomerDraft::OtherHolderOfVatNumber() const {
    const Stringx wanted = Text(Record.VatCode1);
    // Without this, all customers who have no VAT number would count as holders of the same one.
    if (wanted.IsEmpty()) return 0;
    // A known customer is left out of the search, or he would be found as the holder of his own
    // number. A new one is not in the table yet, so every record counts.
    for (const auto& customer : Table<CustomerRecord>())
        if ((IsNew || customer.Number != Number) && Text(customer.Record.VatCode1) == wanted) return customer.Number;
    return 0;
}
