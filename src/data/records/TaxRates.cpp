/*
 * Turns the eight VAT rates of the settings into text rows, compares the rates of two settings and
 * puts one imported row into the record that the caller passes. Rows count from 1, the arrays from
 * 0.
 */
#include "data/records/TaxRates.h"

#include "data/system/SetupRecord.h"

constexpr int Rates = 8;

std::string TaxRates_FormatList() {
    std::string text;
    for (int i = 0; i < Rates; i++) text += Stringx("|i;|E;\n", {i + 1, +Setup().VatRates[i]}).View();
    return text;
}

std::string TaxRates_ExportCsv() {
    std::string text;
    for (int i = 0; i < Rates; i++) {
        // A zero letter becomes an empty field, not a NUL character in the text.
        const std::string_view letter(&Setup().VatIndexChars[i], Setup().VatIndexChars[i] ? 1 : 0);
        text += Stringx("|i;|E;|s;\n", {i + 1, +Setup().VatRates[i], letter}).View();
    }
    return text + "\n\n";
}

bool TaxRates_AreSame(const SetupRecord& a, const SetupRecord& b) {
    // The letters don't count: settings that differ in VatIndexChars alone are the same here.
    return std::ranges::equal(BytesOf(a.VatRates), BytesOf(b.VatRates)) && a.TaxExcluded == b.TaxExcluded;
}

bool TaxRates_ImportCsv(SetupRecord& settings, int index, uint16_t rate, char letter) {
    // Row 1 goes to element 0, row 8 to element 7; 0 and 9 change nothing.
    if (index < 1 || index > Rates) return false;
    settings.VatRates[index - 1] = rate;
    settings.VatIndexChars[index - 1] = letter;
    return true;
}
