// A grid and its two page keys, where the layout of the screen has them.
#pragma once

#include "gui/lists/GridPager.h"
#include "gui/widgets/ButtonSet.h"

class ZoneGrid : public Gridx {
public:
    explicit ZoneGrid(size_t columns) : Gridx(columns) {}

    void Column(CellType, uint16_t width, uint8_t font, char align = 'L');
    void Place(Point corner, uint8_t rows, uint8_t upZone, uint8_t downZone); // behind the last column, before the rows
    void Show(uint16_t top = 0);                                              // after it was filled
    bool Turns(const EventRecord& event) { return Pager.On(event); }          // false: it was no page key
    std::optional<size_t> Touch();                                            // the row that is selected now, if it is

private:
    ZoneButton Up, Down;
    GridPager Pager{*this, Up, Down};
};
