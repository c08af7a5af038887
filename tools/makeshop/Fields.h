// A record of the shop as text: "payment 3 Card drawer=1". Each table describes the settings that its lines may have.
#pragma once

#include "data/table/Table.h"
#include "pages/Source.h"

template<class R> struct ShopField {
    const char* Setting;
    void (*Put)(R&, int32_t value);
};

// A number; "6.50" is 650; a letter is the VAT rate that has it; several numbers or printers are bits; nothing is 0.
int32_t ShopValue(const Statement&, const std::string& setting);
int32_t ShopVat(const Statement&); // it must be there

void ExpectOnce(const Statement&); // complains of a second line of that kind and number, which would replace the first

// "6.50" or "6" in hundredths
int32_t ShopAmount(const Statement&, const std::string& text);

std::vector<uint16_t> NumbersOf(const Statement&, const char* setting); // "1,2,5"

template<size_t K> void PutText(char (&field)[K], const std::string& text) {
    Stringx(TerminalText(text)).CopyTo(field, '\0');
}

template<class R, size_t K>
void PutSettings(const Statement& line, R& record, const ShopField<R> (&fields)[K],
                 std::initializer_list<const char*> others = {}) {
    for (const auto& setting : line.Settings) {
        const auto known =
            std::find_if(std::begin(fields), std::end(fields), [&](auto& one) { return setting.first == one.Setting; });
        if (known != std::end(fields)) {
            known->Put(record, ShopValue(line, setting.first));
        } else if (std::find(others.begin(), others.end(), setting.first) == others.end()) {
            Complain(line.At, "there is no setting " + setting.first);
        }
    }
}
