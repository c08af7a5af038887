// One of several lists on a screen, in the till's colours. Its zone gives corner, rows and the code of their touches.
#pragma once

#include "gui/lists/ZoneGrid.h"

class ChoiceGrid : public ZoneGrid {
public:
    struct ColumnLook {
        CellType Type;
        uint16_t Width;
        char Align = 'L';
    };

    ChoiceGrid() : ZoneGrid(3) {}

    void Lay(uint8_t zone, std::initializer_list<ColumnLook>); // its page keys are the two zones behind it
    GridxRow& Add(Args cells) { return SetRow(Rows.size(), cells); }
    bool On(const EventRecord&); // false: the touch was for somebody else

    std::optional<size_t> SelectedRow() const;
    void ShowSelected(std::optional<size_t> row); // and the page that it is on

private:
    uint8_t RowCode = 0;
};
