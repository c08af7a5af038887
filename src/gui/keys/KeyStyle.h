// How the keys of a style look: a folder "Style\nnn_..." with the picture of a key and the places in it.
#pragma once

#include "gui/draw/Image.h"

struct [[gnu::packed]] KeyArea { // relative to the key's corner
    uint16_t X0, Y0, X1, Y1;
};

struct [[gnu::packed]] KeyGeometry { // "KeyFoto0x.bin", "Key0x.bin"
    KeyArea Caption, Photo;
    Colour CaptionColour;    // beside a photo
    uint16_t ArrowX, ArrowY; // of the mark on department keys
    uint8_t Unused24[26];
};
static_assert(sizeof(KeyGeometry) == 50 && alignof(KeyGeometry) == 1);

struct KeyStyle {
    static constexpr uint8_t LastFrame = 10; // up to this number a frame over the photo, above it a ground under it

    uint8_t Number = 0, Variant = 0; // the variant is a colour; 0: none
    bool ForDepartment = false;
    CImage Picture, Arrow;
    std::optional<KeyGeometry> Places;

    // Keeps what is loaded when it is the same style. Without a picture the key is a plain box.
    void Take(uint8_t number, uint8_t variant, bool forDepartment);
    bool IsFrame() const { return Number <= LastFrame && !CoversPhoto(); }

private:
    bool CoversPhoto() const; // a frame without a window
    void Load();
};
