// Items on the left, and on the right six pages of fields for those that are selected.
#pragma once

#include "data/records/Lists.h"
#include "gui/lists/GridPager.h"
#include "gui/screen/Screen.h"
#include "gui/settings/TableEditLock.h"
#include "gui/widgets/ButtonSet.h"
#include "gui/widgets/IconPicker.h"
#include "setup/items/FlatKeys.h"
#include "setup/items/ItemExtras.h"
#include "setup/items/editor/ItemEdit.h"
#include "setup/items/editor/ItemRows.h"

// What its buttons say. Those of fields say the field's number, those of filters are an ItemFilter.
namespace ItemButton {
enum : uint16_t {
    NoteTypes = 189, // three
    Type = 195,
    Description,
    New,
    Save,
    Up = 200,
    Down,
    Photo = 205,
    RemovePhoto,
    ClearList,
    ListsUp,
    ListsDown,
    Parts,
    AddStock = 217,
    ClearSelection,
    ByHand,
    Jump = 222,
    AddBarcode = 228,
    RemoveBarcode,
    Several
};
} // namespace ItemButton

enum class ItemPage : uint16_t { General = 211, Stock, Printers, Lists, Notes, Flags };

class PluEditScreen : public Screen {
public:
    std::optional<CPluCursor> Composing; // the menu whose parts are to be edited next

private:
    enum Code : uint8_t {
        NoteLine = 192,
        Tab = 203,
        ListTouched = 229,
        ItemTouched,
        SearchKey = 240,
        BarcodeTouched = 250
    };
    static constexpr char ClearKey = 16, DeleteKey = 17;
    static constexpr uint8_t ByHandKind = 4, NoteLines = 3;

    void Enter(EventRecord&) override;
    void On(EventRecord&) override;
    void Turn(EventRecord&) override;
    bool HasStatusBar() const override { return false; } // the tabs stand in its place

    // The list and the selection: PluEditScreen.cpp
    void OnButton(EventRecord&, uint16_t value);
    void OnKey(const EventRecord&);
    void TypeSearch(char);
    void TakeCode(const Stringx&);
    void SetFilter(ItemFilter);
    void LoadList(uint16_t showItem = 0);
    void TouchRow(size_t row);
    void Step(int rows);
    void Select(std::set<uint16_t>);
    bool IsSelected(const ItemRow&) const;
    uint16_t PickedDepartment() const;
    void NewItem();
    bool Save();
    bool AskToSave(); // true: there were changes, and nothing is selected any more
    void Compose(EventRecord&);
    void Draw();
    void DrawList();
    void DrawHeader();

    // What the pages show: ItemPages.cpp
    void CreateGrids();
    void DrawPage();
    void DrawGeneralPage();
    void DrawStockPage();
    void DrawKpPage();
    void DrawListPage();
    void DrawEntries(const CListCursor&);
    void DrawNotePage();
    void DrawFlagPage();
    void DrawKeypad();
    void FlagKey(int field, Rect, const Stringx& caption = {});
    void ValueKey(int field, Rect);
    void PictureKey(uint16_t value, size_t zone, uint16_t look = 0);
    Stringx ValueText(int field) const;

    // What their keys do: ItemEntry.cpp
    void OnPageButton(uint16_t value);
    void EditField(int field);
    void EditNumber(int field);
    void ChooseTax(int level);
    void Choose(int field);
    void TouchList();
    void EditNoteLine(int line);
    void AddBarcode(const Stringx&);
    void TakePhoto();
    static std::optional<int32_t> Pick(const Stringx& title, const std::vector<Option>&);

    std::optional<TableEditLock> TableHeld;
    ItemEdit Edit;
    ItemQuery Query;
    ItemFilter FilterBefore = ItemFilter::All;
    std::vector<ItemRow> Rows;
    ItemPage Page = ItemPage::General;
    bool SelectsSeveral = true, KeypadShown = false, HasPhotos = false;
    int ListSlot = 0;
    std::vector<RecordRow> AllLists;
    std::vector<Barcode> Barcodes;
    std::string Scanned;
    UsbPictures PictureFiles;

    Gridx Items{2}, Lists{2}, ListItems{2}, Codes{1};
    CButton Up, Down, ListsUp, ListsDown;
    GridPager Pager{Items, Up, Down}, ListsPager{Lists, ListsUp, ListsDown};
    std::optional<ButtonSet> Bar;
    FlatKeys Keys;
};
