/*
 * Lays out the item keys of a page as a grid of equal cells and leaves out each cell that another
 * key of the page touches. The key array is rebuilt in a fixed order: grid keys, then the page's
 * other own keys, then the shared keys that follow its own. Because the own keys move, the page's
 * stored key indices are translated in the same pass. What counts as an item key is decided in one
 * place, so the keys that a new grid replaces are the same kind that is later handed out for
 * filling.
 */
#include "sale/keypages/KeyGrid.h"

#include "gui/keys/KeyStyle.h"

#include <algorithm>

namespace {

enum : uint8_t { LastColumn = 1, LastRow = 2, InnerKey = 3 };

bool IsItemKey(const KeypadKey& key) { return key.Kind == Command::Item && key.Value == 0 && !key.Reserved; }

// Both ends count, so two rectangles that meet in just one border line already touch.
bool Touches(const KeyRect& a, const KeyRect& b) {
    return a.X0 <= b.X1 && b.X0 <= a.X1 && a.Y0 <= b.Y1 && b.Y0 <= a.Y1;
}

// Keys of a grid share their border lines.
struct Grid {
    KeyRect Area;
    int Width, Height;

    // Rounds down to whole keys: an area 390 wide with keys of 100 has 3 columns, and the rest
    // stays empty.
    int Columns() const { return (Area.X1 - Area.X0) / Width; }
    int Rows() const { return (Area.Y1 - Area.Y0) / Height; }
    // The step is one less than the key size, which makes the borders coincide: with a width of
    // 100, column 2 starts at X0 + 198.
    KeyRect Cell(int row, int column) const {
        const auto x = static_cast<uint16_t>(Area.X0 + column * (Width - 1));
        const auto y = static_cast<uint16_t>(Area.Y0 + row * (Height - 1));
        return {x, y, static_cast<uint16_t>(x + Width), static_cast<uint16_t>(y + Height)};
    }
};

std::vector<KeypadKey> GridKeys(const Grid& grid, std::span<const KeypadKey> others) {
    const auto isFree = [&](int row, int column) {
        const KeyRect cell = grid.Cell(row, column);
        return row < grid.Rows() && column < grid.Columns() &&
               std::ranges::none_of(others, [&](const KeypadKey& key) { return Touches(key.Place, cell); });
    };
    std::vector<KeypadKey> keys;
    for (int row = 0; row < grid.Rows(); row++) {
        for (int column = 0; column < grid.Columns(); column++) {
            if (!isFree(row, column)) continue;
            KeypadKey key{};
            key.Kind = Command::Item;
            key.Place = grid.Cell(row, column);
            // A missing right neighbour outranks a missing lower one, so a corner key is
            // LastColumn. In a free grid of 3 by 2, the upper row gets InnerKey, InnerKey,
            // LastColumn and the lower one LastRow, LastRow, LastColumn. A cell blocked by another
            // key counts like the edge of the grid.
            key.GridCode = !isFree(row, column + 1) ? LastColumn : !isFree(row + 1, column) ? LastRow : InnerKey;
            keys.push_back(key);
        }
    }
    return keys;
}

} // namespace

void KeyGrid_Apply(KeypadLayoutRecord& page, uint8_t style) {
    KeyStyle look;
    look.Take(style, 0, false);
    if (!look.Picture) return;

    std::vector<KeypadKey> others;
    // Maps the old index of a key to its place among the others; dropped item keys stay at NoKey.
    std::array<uint8_t, KeypadLayoutRecord::MostKeys> places;
    places.fill(KeypadLayoutRecord::NoKey);
    for (size_t i = 0; i < page.Own().size(); i++) {
        if (IsItemKey(page.Keys[i])) continue;
        places[i] = static_cast<uint8_t>(others.size());
        others.push_back(page.Keys[i]);
    }
    std::vector<KeypadKey> keys = GridKeys({page.VisibleRect, look.Picture.Width(), look.Picture.Height()}, others);
    const std::vector<KeypadKey> shared(page.Keys + page.Own().size(), page.Keys + page.All().size());
    // The other and the shared keys have precedence in the array. When it is too small, grid keys
    // are cut from the end, which is the bottom of the grid.
    keys.resize(std::min(keys.size(), KeypadLayoutRecord::MostKeys - others.size() - shared.size()));
    // Must run after the cut, as the final number of grid keys is the offset: with 20 of them, the
    // key at place 1 among the others gets index 21.
    for (uint8_t* index : {&page.BackKeyIndex, &page.NextKeyIndex, &page.BarBackKey, &page.BarNextKey}) {
        const uint8_t place = *index < places.size() ? places[*index] : KeypadLayoutRecord::NoKey;
        *index = place == KeypadLayoutRecord::NoKey ? place : static_cast<uint8_t>(keys.size() + place);
    }
    keys.insert(keys.end(), others.begin(), others.end());
    std::ranges::fill(page.Keys, KeypadKey{});
    std::ranges::copy(shared, std::ranges::copy(keys, page.Keys).out);
    page.KeyCount = static_cast<uint16_t>(keys.size());
}

std::vector<uint8_t> KeyGrid_ItemKeys(const KeypadLayoutRecord& page) {
    std::vector<uint8_t> keys;
    for (size_t i = 0; i < page.Own().size(); i++)
        if (IsItemKey(page.Keys[i])) keys.push_back(static_cast<uint8_t>(i));
    return keys;
}

// An index beyond the key array is ignored, so the caller need not check whether the page has such
// a key.
void KeyGrid_SetLink(KeypadLayoutRecord& page, uint8_t key, uint16_t target) {
    if (key >= KeypadLayoutRecord::MostKeys) return;
    page.Keys[key].On = target != 0;
    page.Keys[key].Kind = target ? Command::LinkPage : Command::None;
    page.Keys[key].Value = target;
}
