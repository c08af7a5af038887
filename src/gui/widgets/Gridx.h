// The till's one table widget: rows of cells in fixed columns, to read, page through and select by touch.
#pragma once

#include "core/Template.h"
#include "gui/draw/ImageList.h"
#include "gui/lists/Pages.h"
#include "gui/widgets/Widget.h"

#include <functional>

enum class CellType : char {
    Text = 'C',
    Number = 'I',
    Amount = 'E', // the cents are drawn smaller
    Picture = 'P',
    Check = 'b',
    Date = 'D',
    Time = 'O',
    Record = 'X', // number of the record that the row shows
    Long = 'L'
};

// Where a cell's value lies in a record.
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
    uint8_t Font = 1; // a fixed one
    uint16_t Width = 100;
};

struct GridxCell {
    Stringx Text;
    uint32_t Value = 0;
};

struct GridxRow {
    std::vector<GridxCell> Cells;
    static constexpr Colour NotSet = 0x1000000; // then the grid's own colour holds
    Colour Ink = NotSet, Back = NotSet;
    uint16_t Number = 0; // as the row was filled: its place, or the number of a record
    bool Touchable = true;
    bool Struck = false;     // a line runs through it
    uint32_t SelectedAs = 0; // the first selected is 1; 0: not selected
};

// Which records a grid shows. For a number the text is empty.
using GridxFilter = std::function<bool(std::string_view text, uint32_t value)>;

struct GridxCodes {
    uint8_t Row = 215, PageUp = 221, PageDown = 222;
    uint8_t Area = 0; // of a swipe down over the whole grid; 0: none
};

class Gridx : public CWidget {
public:
    static constexpr Colour NotSet = GridxRow::NotSet;
    static constexpr uint16_t NoRow = 0xFFFF, TouchedRow = 0xFFFF;
    enum Top : uint16_t { LastFullPage = 0xFFFC, PageOfSelected, LastPage, SameTop }; // or the first row to show

    explicit Gridx(size_t columns) : ColumnRoom(columns) {}

    // Look and geometry, set before Create
    uint16_t XOffset = 0, YOffset = 0; // of the first cell in the window
    uint16_t ZoneShift = 0;            // of the touch zones, to the right
    uint8_t VisibleRows = 1, RowGap = 0;
    uint16_t RowHeight = 22;
    uint16_t TitleY = 0; // on the screen
    uint8_t TitleFont = 0;
    int16_t AreaY = 0;
    bool MultipleSelection = false;
    bool KeepsSelection = false; // a second touch on the selected row doesn't unselect it
    bool FreePaging = false;     // the last page may be half empty
    bool PictureGrounds = false; // the colours behind the rows are numbers of pictures, "Grid_nnn.bmp"
    Colour SelectedInk = NotSet, SelectedBack = NotSet;
    CImageList* Pictures = nullptr; // of the picture cells
    std::vector<GridxColumn> Columns;

    // False: the grid has no room for it. All columns come before the first row.
    bool AddColumn(const Stringx& title, CellType, GridxField = {});
    void SetTextColour(Colour ink) { Ink = ink; } // of new rows, and of those without a colour
    void SetBackColour(Colour back);

    // Rows. The arguments are those of the text, number, amount, picture and check columns, in their order; pictures
    // count from 1 there.
    std::vector<GridxRow> Rows;
    size_t Current = 0;                   // the row that SetCell and the like work on
    GridxRow& SetRow(size_t index, Args); // behind the last one: a new row
    GridxRow& InsertRowSorted(size_t column, Args);
    GridxRow& AddDefaultRow();
    void SetCell(size_t column, uint32_t value, const Stringx& text = {});
    void SortByColumn(size_t column, bool ascending);
    void RemoveCurrentRow();
    uint16_t DeleteSelected(); // gives the new top row
    void Clear();

    // Selection
    uint16_t SelectRow(uint16_t index = TouchedRow); // NoRow: it was unselected
    bool SetCurrentSelected(bool on);                // false: it was so already
    bool SelectAll();
    void ClearSelection();
    uint16_t ToggleLastSelected();          // NoRow: none is selected
    bool GoToFirstSelected();               // makes it the current one
    std::vector<uint16_t> Selected() const; // in the order they were selected
    size_t SelectedCount() const { return Selected().size(); }

    // Rows from a table of master data. Linked records name the next one.
    uint8_t TableId = 0; // TablePairNumber
    uint16_t FirstRecord = 0, LinkOffset = 0;
    void LoadFromTable(bool keepRejected, std::span<const GridxFilter> filters = {});

    // On the screen
    void Create(Point corner, GridxCodes = {}, const Path& ground = {});
    bool Draw(bool full = true, uint16_t top = SameTop); // full: with the picture behind it
    bool PageUp(bool full = true);                       // true: there is more above
    bool PageDown(bool full = true);
    uint16_t TopRow() const { return static_cast<uint16_t>(Top); }
    Pages Paging() const;

private:
    GridxRow NewRow() const;
    void FillRow(GridxRow&, Args) const;
    bool FillFromRecord(GridxRow&, Bytes record, std::span<const GridxFilter>) const;
    void ShowMoreBelow();
    uint32_t TopFor(uint16_t wanted) const;

    int Pitch() const { return RowHeight + RowGap; }
    template<class F> void ForVisibleColumns(Point corner, F draw) const;
    void DrawRows(Point);
    void DrawTitles(Point) const;
    void DrawRow(const GridxRow&, Point);
    void DrawGround(const GridxColumn&, Colour, Point);
    void DrawCell(const GridxColumn&, const GridxCell&, Colour, Point) const;

    size_t ColumnRoom;
    Colour Ink = NotSet, Back = NotSet;
    uint32_t Top = 0;
    CImage GroundPicture;
    Colour GroundNumber = NotSet; // of that picture
};
