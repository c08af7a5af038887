// A key page whose keys are filled, page by page, with what there is to choose from.
#pragma once

#include "data/keys/KeypadLayout.h"
#include "gui/draw/Image.h"
#include "gui/lists/Pages.h"
#include "gui/screen/EventRecord.h"

#include <functional>

struct PanelEntry {
    uint16_t Id = 0;
    Stringx Text;
    Command Kind = Command::None;
    bool IsCounted = false; // its stock stands on the key
    bool OffWhenOut = false;
};

enum class PanelStyle : uint8_t { Payments = 1, Choices = 2 }; // folder of the key pictures

class CKeyLayerPanel {
public:
    enum : uint16_t { PrevButton = 1000, NextButton, EnterButton }; // what these keys send, as buttons do

    explicit CKeyLayerPanel(KeypadLayoutRecord& active) : Active(active) {} // the one that touches are looked up in

    // Draws the page and makes it the active one. False: it is damaged or has no key pictures; nothing has changed.
    bool Load(uint16_t layer, PanelStyle);

    void Fill(std::vector<PanelEntry>); // and draws the first of them
    void DrawKeys();
    void DrawPicture() const;          // with nothing on the keys
    bool TurnPage(const EventRecord&); // false: the touch was for somebody else
    void ShowEnter(bool);

    Path PictureFile(const char* name) const; // in the page's picture set

    std::function<int(uint16_t item)> StockOf;

private:
    void Blank(const KeypadKey&) const;
    void DrawKey(KeypadKey&, const PanelEntry&, size_t& ground) const;
    void DrawStock(const KeypadKey&, int level) const;
    void ShowButton(unsigned key, uint16_t value, const CImage&, bool on);
    std::span<KeypadKey> PageKeys();
    bool IsOff(const PanelEntry&) const;

    KeypadLayoutRecord& Active;
    std::vector<PanelEntry> Entries;
    Pages Shown{.Free = true};
    CImage Picture, Off, Prev, Next, Enter;
    std::vector<CImage> Grounds; // used in turn
};
