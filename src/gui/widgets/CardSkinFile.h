// Where the texts of a bill stand on its card, as a file beside the card's pictures holds it. Places count from the
// corner of the card.
#pragma once

#include <cstdint>

struct [[gnu::packed]] CardText {
    uint16_t X, Y; // of the total: its right edge
    uint8_t Font;
    uint32_t Ink : 24;
    uint32_t Shown : 1;
    uint32_t : 7;
};

struct [[gnu::packed]] CardSkin {
    uint16_t X0, Y0, X1, Y1; // the lower corner lies beyond the card
    uint8_t Unused8[8];
    uint16_t RowsLeft, RowsRight, RowsTop;
    uint32_t RowsInk;
    uint8_t RowsFont, MostRows, RowHeight;
    CardText Number, Date, Waiter, Time, Total, Document;
    uint16_t PhotoX, PhotoY;
    uint8_t Unused87[4];
    uint8_t PhotoShown : 1;
    uint8_t : 7;
    CardText Customer, Seat;
    uint8_t Unused110[9];
};
static_assert(sizeof(CardSkin) == 119 && alignof(CardSkin) == 1);
