// How the keys of a style look: a folder "Style\nnn_..." with the picture of a key and the places in it.
#pragma once

#include "gui/draw/Image.h"

struct [[gnu::packed]] KeyGeometry { // file "Key0x.bin" or "KeyFoto0x.bin"; places relative to the key's corner
    struct [[gnu::packed]] Area {
        uint16_t X0, Y0, X1, Y1;
    };
    Area Caption, Photo;
    Colour CaptionColour;    // where a photo is shown beside the caption
    uint16_t ArrowX, ArrowY; // mark on department keys
    uint8_t Unused[26];
};
static_assert(sizeof(KeyGeometry) == 50 && alignof(KeyGeometry) == 1);

struct KeyStyle {
    // Below this number a frame over the photo, from it on a ground under the photo.
    static constexpr uint8_t FirstGround = 11;

    uint8_t Number = 0, Variant = 0;
    bool ForDepartment = false;
    CImage Ground, Arrow;
    std::optional<KeyGeometry> Places;

    bool Load(bool forDepartment, uint8_t number, uint8_t variant); // false: no picture, the key is a plain box
};
