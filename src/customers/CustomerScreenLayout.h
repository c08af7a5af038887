// "CustomerBkg.bin": where the parts of the customer chooser stand on the picture of the same name.
#pragma once

#include <cstdint>

struct [[gnu::packed]] CustomerScreenLayout {
    struct [[gnu::packed]] Corner {
        uint16_t X, Y;
    };
    struct [[gnu::packed]] Area { // of a picture button only the first corner counts
        uint16_t X0, Y0, X1, Y1;
        Corner From() const { return {X0, Y0}; }
    };

    Corner Rows;
    uint8_t RowCount;
    uint16_t NameWidth, NumberWidth;
    Corner Letters;
    uint16_t LetterStep;
    Corner Name, City, Address, Codes, Telephone1, Telephone2, Email, Discount;
    Area Leave, New, ByTelephone, Up, Down, LetterColumn, Back, Take, Choose;
    Corner Edit, Account;
    Area ByName;
};
static_assert(sizeof(CustomerScreenLayout) == 135 && alignof(CustomerScreenLayout) == 1);
