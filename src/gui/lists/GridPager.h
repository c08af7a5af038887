// Two buttons that page through a grid. Each hides while there is nothing on its side.
#pragma once

#include "gui/screen/EventRecord.h"
#include "gui/widgets/Button.h"
#include "gui/widgets/Gridx.h"

class GridPager {
public:
    GridPager(Gridx& grid, CButton& up, CButton& down) : Grid(grid), Up(up), Down(down) {}

    void Filled();               // after the grid was filled or drawn anew
    bool On(const EventRecord&); // false: the touch was for somebody else

private:
    Gridx& Grid;
    CButton &Up, &Down;
};
