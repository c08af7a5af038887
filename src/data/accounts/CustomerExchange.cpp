/*
 * Writes all customers with their balances into one file, and checks whether a customer's data
 * will do for an Italian electronic invoice. The check collects one bit for each problem instead
 * of stopping at the first, and 0 means that none was found. ItalianCodeProblems also finds out
 * whether the customer counts as having a VAT number; SdiCodeIsRight depends on that and has to
 * come after it.
 */
#include "data/accounts/CustomerExchange.h"
#include "core/CheckDigits.h"
#include "core/Letters.h"
#include "core/file/File.h"
#include "data/accounts/Accounts.h"
#include "data/records/CsvLines.h"

namespace {

bool Fits(const Stringx& text, size_t most) { return !text.IsEmpty() && text.Length() <= most; }

// Also true of an empty text. Optional fields rely on this, required ones are tested with Fits as
// well.
bool AllOf(const Stringx& text, bool (*isRight)(char)) { return std::ranges::all_of(text.View(), isRight); }

bool IsLetterOrDigit(char letter) {
    return IsDecimalDigit(letter) || (AsCapital(letter) >= 'A' && AsCapital(letter) <= 'Z');
}
// The cast turns bytes from 128 on, as in accented letters, into numbers above the limit, even
// where char is signed.
bool IsPlain(char letter) { return static_cast<uint8_t>(letter) >= 32 && static_cast<uint8_t>(letter) <= 127; }

uint32_t AddressProblems(const CustomerRecord& customer) {
    const Stringx zip = Text(customer.ZipCode), second = Text(customer.Address2);
    return (Fits(Text(customer.FullName), 80) ? 0 : +BadName) | (Fits(Text(customer.Address), 60) ? 0 : +BadAddress) |
           (Fits(Text(customer.City), 60) ? 0 : +BadCity) |
           (Fits(zip, 5) && AllOf(zip, IsDecimalDigit) ? 0 : +BadZipCode) |
           (second.Length() <= 20 && AllOf(second, IsPlain) ? 0 : +BadAddress2);
}

// A public administration needs the number in VatCode1; others may do with the code in VatCode2
// alone. hasVatNumber is set for any number that was entered, even a wrong one, as that has its
// own problem bit.
uint32_t ItalianCodeProblems(const CustomerRecord& customer, bool& hasVatNumber) {
    const Stringx number = Text(customer.VatCode1), code = Text(customer.VatCode2);
    uint32_t problems = 0;
    if (number.IsEmpty() ? customer.PublicAdministration : !VatNumber_IsValid(number.View())) problems |= BadVatNumber;
    hasVatNumber = !number.IsEmpty() || customer.PublicAdministration;
    if (code.IsEmpty()) return problems | (hasVatNumber ? 0 : +BadTaxCode);
    // The number was checked above, so the same fault isn't reported twice.
    if (code == number) return problems;
    // Codes that begin with 8 or 9 are built like a VAT number and have its check digits. A valid
    // one makes up for a missing VatCode1 in hasVatNumber.
    const bool isOfCompany = code[0] == '8' || code[0] == '9';
    const bool isValid = isOfCompany ? VatNumber_IsValid(code.View()) : TaxCode_IsValid(code.View());
    hasVatNumber |= isOfCompany && isValid;
    return problems | (isValid ? 0 : +BadTaxCode);
}

// Tests the shape only: an @ with a dot somewhere after it, no blank, no dot right beside the @
// and none at the end.
bool IsPlausibleAddress(const Stringx& address) {
    const auto has = [&](const char* part) { return address.Find(part) != Stringx::All; };
    return !has(" ") && !has(".@") && !has("@.") && !address.View().ends_with('.') && address.MatchWildcard("*@*.*");
}

// Seven letters or digits are enough by themselves. Otherwise a customer with a VAT number needs a
// Pec, and one without has to leave the code empty. Capitals come first, so the refused
// placeholder is also found in small letters.
bool SdiCodeIsRight(const CustomerRecord& customer, bool isItalian, bool hasVatNumber) {
    Stringx code = Text(customer.SdiCode);
    code.MakeUpper();
    if (!AllOf(code, IsLetterOrDigit) || code == (isItalian ? "XXXXXXX" : "0000000")) return false;
    if (customer.PublicAdministration) return code.Length() == 6;
    return code.Length() == 7 || (hasVatNumber ? !Text(customer.Pec).IsEmpty() : code.IsEmpty());
}

} // namespace

bool Customer_ExportWithBalances(const Path& file) {
    std::string text;
    for (const auto& customer : Table<CustomerRecord>()) {
        const auto account = CustomerAccount_Find(customer.Number);
        text += Record_CsvLine(customer.Number, customer.Record).View();
        // A customer without an account gets a zero, so that his line has as many fields as the
        // others.
        text += account ? Stringx("|E;|N", {+account->Balance}).View() : "0,00;\n";
    }
    return File_Replace(file, TextBytes(text));
}

uint32_t Customer_CheckEInvoiceData(const CustomerRecord& customer) {
    Stringx country = Text(customer.Country);
    country.MakeUpper();
    const bool isItalian = country.IsEmpty() || country == "IT";
    // Stays true for customers abroad: their number must not be empty, but its digits aren't
    // checked.
    bool hasVatNumber = true;
    uint32_t problems = AddressProblems(customer);
    if (!country.IsEmpty() && country.Length() != 2) problems |= BadCountry;
    if (isItalian) problems |= ItalianCodeProblems(customer, hasVatNumber);
    if (!isItalian && Text(customer.VatCode1).IsEmpty()) problems |= BadVatNumber;
    if (const Stringx pec = Text(customer.Pec); !pec.IsEmpty() && !IsPlausibleAddress(pec)) problems |= BadPec;
    if (!SdiCodeIsRight(customer, isItalian, hasVatNumber)) problems |= BadSdiCode;
    return problems;
}
