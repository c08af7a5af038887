#include "sale/table/TablePictures.h"

#include "core/file/DataFolders.h"
#include "gui/draw/DrawText.h"

Path TableSets_Folder() { return DataFolder(DataFolders::Icons) + "\\Rooms\\Icons"; }

Path TableSet_Picture(uint8_t set, const Stringx& state) {
    return Path("|t\\|3#\\|3#_|t.bmp", {TableSets_Folder(), set, set, state});
}

void Table_DrawGroupNumbers(Rect box, uint16_t own, uint16_t head) {
    constexpr FontSpec font(Face::Haettenschweiler, 26);
    constexpr Colour black = 0, white = 0xFFFFFF, faded = 0xB0B0B0;
    if (own != head) DrawInBox(0, box, Stringx(int{own}).View(), {font, faded, NoColour, 'R', 'B'}, Breaks::Never);
    for (const auto& [by, ink] : {std::pair(-1, white), std::pair(1, white), std::pair(0, black)})
        DrawInBox(0, {box.X0 + by, box.Y0 + by, box.X1 + by, box.Y1 + by}, Stringx(int{head}).View(),
                  {font, ink, NoColour, 'C', 'B'}, Breaks::Never);
}
