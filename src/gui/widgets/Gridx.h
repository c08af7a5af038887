// The till's one table widget: rows of cells in fixed columns, to read, page through and select by touch.
#pragma once

#include "core/Template.h"
#include "gui/draw/ImageList.h"
#include "gui/lists/Pages.h"
#include "gui/widgets/Widget.h"

enum class CellType : char {
    Text = 'C',
    Number = 'I',
    Amount = 'E', // the cents are drawn smaller
    Picture = 'P',
    Check = 'b',
    Date = 'D',
    Time = 'O',
    Record = 'X', // the record's number
    Long = 'L'
};

// Where a cell's value lies in a record, for grids that show a table.
struct GridxField {
    uint16_t Length = 0, Offset = 0;
    uint8_t Bits = 0, EndBit = 0; // no bits: the whole field
};

struct GridxColumn {
    Stringx Title;
    CellType Type = CellType::Text;
    GridxField Field;
    bool Visible = true;
    char H = 'L';
    uint8_t Font = 1;
    uint16_t Width = 100;
};

struct GridxCell {
    Stringx Text;
    uint32_t Value = 0;
};

struct GridxRow {
    enum class Ground : uint8_t { None, Colour, Picture }; // Picture: Back is the number of "Grid_nnn.bmp"

    std::vector<GridxCell> Cells;
    Colour Ink, Back;
    Ground BackMode = Ground::None;
    uint16_t Number = 0; // index or record number, as the row was filled
    bool Touchable = true;
    bool Struck = false;     // a line runs through it
    uint32_t SelectedAs = 0; // how many were selected before it, plus 1; 0: it isn't selected
};

// Says which records a grid shows. Of a number the text is empty.
using GridxFilter = std::function<bool(std::string_view text, uint32_t value)>;

struct GridxCodes {
    uint8_t Row = 215, PageUp = 221, PageDown = 222;
    uint8_t Area = 0; // of a swipe down over the whole grid; 0: none
};

class Gridx : public CWidget {
public:
    static constexpr Colour NotSet = 0x1000000;
    static constexpr uint16_t NoRow = 0xFFFF, TouchedRow = 0xFFFF;
    enum Top : uint16_t { LastFullPage = 0xFFFC, PageOfSelected, LastPage, SameTop }; // or the first row to show

    explicit Gridx(size_t columns);

    // Geometry and look, to be set before Create
    uint16_t XOffset = 0, YOffset = 0, ZoneShift = 0;
    uint8_t VisibleRows = 1, RowGap = 0;
    uint16_t RowHeight = 22;
    uint16_t TitleY = 0;
    uint8_t TitleFont = 0;
    int16_t AreaY = 0;
    bool MultipleSelection = false, FreePaging = false, PictureGrounds = false;
    bool KeepsSelection = false; // a second touch doesn't unselect
    Colour SelectedInk = NotSet, SelectedBack = NotSet;
    CImageList* Pictures = nullptr; // of the picture cells
    std::vector<GridxColumn> Columns;

    bool AddColumn(const Stringx& title, CellType, GridxField = {}); // false: no room. All columns before the first row
    void SetTextColour(Colour);
    void SetBackColour(Colour);

    // Arguments for the text, number, amount, picture and check columns, in their order. Pictures count from 1 here.
    GridxRow& SetRow(size_t index, Args); // beyond the last row: appends one
    GridxRow& InsertRowSorted(size_t column, Args);
    GridxRow& AddDefaultRow();
    void SetCell(size_t column, uint32_t value, const Stringx& text = {}); // of the current row
    GridxCell& At(size_t row, size_t column);
    void SortByColumn(size_t column, bool ascending);
    void RemoveCurrentRow();
    uint16_t DeleteSelected(); // the new top row
    void Clear();

    std::vector<GridxRow> Rows;
    size_t Current = 0; // the row that SetCell and the like work on

    // Selection
    uint16_t SelectRow(uint16_t index = TouchedRow); // NoRow: it was unselected
    bool SetCurrentSelected(bool on);
    bool SelectAll();
    void ClearSelection();
    int ToggleLastSelected();               // -1: none
    bool GoToFirstSelected();               // makes it the current row
    std::vector<uint16_t> Selected() const; // in the order they were selected
    size_t SelectedCount() const;

    // From a table of master data; keepRejected: also the rows that a filter refused.
    uint16_t TableId = 0;
    uint16_t FirstRecord = 0, LinkOffset = 0; // for records that name the next one
    void LoadFromTable(bool keepRejected, const std::vector<GridxFilter>& filters = {});

    // On the screen
    void Create(Point corner, GridxCodes = {}, const Path& ground = {});
    bool Draw(bool full = true, uint16_t top = SameTop);
    bool PageDown(bool full = true); // true: more follows
    bool PageUp(bool full = true);
    uint16_t TopRow() const { return static_cast<uint16_t>(Shown.First); }

private:
    size_t ColumnRoom;
    Colour Ink = NotSet, Back = NotSet;
    Pages Shown;
};
