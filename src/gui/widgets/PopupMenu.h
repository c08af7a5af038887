// A list of picture buttons that opens over the screen. Its look lies in "PopupMenu\nnn".
#pragma once

#include "gui/widgets/TextField.h"
#include "gui/widgets/Widget.h"

#include <deque>

class CPopupMenu {
public:
    void AddItem(uint16_t number, const Stringx& text, int32_t value); // number: of its pictures
    void AddItemAuto(uint16_t number, const Stringx& text);            // the values count up from 0
    void Load(uint16_t menu);                                          // once the items are there

    // The value of the item that was touched; nothing: a touch beside the menu closed it. A y below 0 is the place of
    // the menu's lower edge.
    std::optional<int32_t> Run(int x, int y, const Stringx& title, bool shade, size_t rowsPerPage = 10,
                               size_t page = 0);

private:
    struct Part {
        CImage Plain, Other; // head and foot: the other one when a page follows there; items: pressed
        CImage Icon;
        Stringx Text;
        uint16_t Number = 0;
        int32_t Value = 0;
        CTextField Caption; // its place, and that of the icon, count from the part's corner
        Point IconPlace, Corner;

        void LoadSettings(const Path&);
        void Draw(bool other) const;
    };

    std::optional<int32_t> Loop(size_t page);
    void PlaceParts(int x, int y);
    void DrawPage(size_t page);
    void AddZone(const Part&, ZoneEvent, bool on);

    CWidget Window;
    Part Head, Foot;
    std::deque<Part> Items;
    size_t Rows = 10;
};
