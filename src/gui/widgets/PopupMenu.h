// A list of picture buttons that opens over the screen. Its look lies in "PopupMenu\nnn".
#pragma once

#include "gui/widgets/TextField.h"
#include "gui/widgets/Widget.h"

class CPopupMenu : public CWidget {
public:
    void AddItem(uint16_t number, const Stringx& text, int32_t value); // number: of its pictures
    void AddItemAuto(uint16_t number, const Stringx& text);            // the value counts up from 0
    void Load(uint16_t menu);                                          // after the items were added

    // y below 0: the menu's lower edge stands there. Nothing: closed without a choice.
    std::optional<int32_t> Run(int x, int y, const Stringx& title, bool shade, uint8_t rows = 10, uint16_t page = 0);

private:
    struct Part {
        CImage First, Second, Icon; // header and footer: with and without a further page; items: released and pressed
        Stringx Text;
        uint16_t Number = 0;
        int32_t Value = 0;
        CTextField Caption; // its place counts from the part's corner
        int TextX = 0, TextY = 0, IconX = 0, IconY = 0;
        Point At;
        void LoadSettings(const Path&, const Path& icons);
        void DrawText() const;
    };
    void PlaceItems(int x, int y, size_t rows);
    void DrawPage(size_t page);
    void DrawItem(size_t item, bool pressed);

    Part Header, Footer;
    std::vector<Part> Items;
    size_t Rows = 10;
};
