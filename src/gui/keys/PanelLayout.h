// A panel of keys that a screen can have besides its layout: "<name>.binX", with the picture "<name>.bmp".
#pragma once

#include "core/Stringx.h"
#include "core/Types.h"

#include <optional>
#include <vector>

struct [[gnu::packed]] PanelLayoutHeader {
    uint8_t Unused0[8];
    uint16_t X, Y, Width, Height; // of the picture
    uint16_t Count;
    uint8_t Unused18[104];
};
static_assert(sizeof(PanelLayoutHeader) == 122);

struct [[gnu::packed]] PanelLayoutKey {
    uint16_t On : 1;
    uint16_t : 15;
    uint8_t Kind;
    uint16_t X0, Y0, X1, Y1; // the edges belong to it
    uint8_t Unused11[4];
    uint8_t Character;
    uint8_t Unused16[11];
};
static_assert(sizeof(PanelLayoutKey) == 27);

struct PanelLayout {
    PanelLayoutHeader Header{};
    std::vector<PanelLayoutKey> Keys;
};

// Without a folder: that of the screens.
std::optional<PanelLayout> PanelLayout_Load(uint16_t screen, const Path& folder = {}); // nothing: missing or cut off
bool PanelLayout_DrawPicture(const PanelLayoutHeader&, uint16_t screen, const Path& folder = {});
std::optional<size_t> PanelLayout_HitTest(const PanelLayout&, Point, uint8_t kind); // the first key there
