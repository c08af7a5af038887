/*
 * Builds the paths of table pictures and writes the numbers of joined tables over them.
 */
#include "sale/table/TablePictures.h"

#include "core/file/DataFolders.h"
#include "gui/draw/DrawText.h"

Path TableSets_Folder() { return DataFolder(DataFolders::Icons) + "\\Rooms\\Icons"; }

Path TableSet_Picture(uint8_t set, const Stringx& state) {
    return Path("|t\\|3#\\|3#_|t.bmp", {TableSets_Folder(), set, set, state});
}

void Table_DrawGroupNumbers(Rect box, uint16_t own, uint16_t head) {
    constexpr FontSpec font(Face::Haettenschweiler, 26), small(Face::Haettenschweiler, 16);
    constexpr Colour black = 0, white = 0xFFFFFF, faded = 0xB0B0B0;
    const Stringx number(int{own}), first(int{head});
    // The head's number is centred, so the table's own needs its width free on both sides: 20
    // beside 30 takes 70. Otherwise it goes small to the top.
    const bool isBeside = 2 * Font(font).Width(number.View()) + Font(font).Width(first.View()) <= box.Width();
    const TextStyle style{isBeside ? font : small, faded, NoColour, 'R', isBeside ? 'B' : 'T'};
    if (own != head) DrawInBox(0, box, number.View(), style, Breaks::Never);
    // White a pixel to either side, then black on top: the order makes the outline.
    for (const auto& [by, ink] : {std::pair(-1, white), std::pair(1, white), std::pair(0, black)})
        DrawInBox(0, {box.X0 + by, box.Y0 + by, box.X1 + by, box.Y1 + by}, first.View(),
                  {font, ink, NoColour, 'C', 'B'}, Breaks::Never);
}
