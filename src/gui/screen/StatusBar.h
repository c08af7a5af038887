// The band that every screen shows: clock, operator, mode and the like. It draws only what has changed.
#pragma once

#include "core/Stringx.h"
#include "gui/draw/Image.h"

#include <utility>
#include <vector>

enum class StatusKind : uint8_t {
    Clock = 1,
    ClockSmall,
    ClockSmallBelow, // in the second line, below the item before it
    Text,
    TextSmall,
    TextSmallBelow,
    Operator, // as Text
    Picture
};

class CStatusBar {
public:
    static constexpr int Height = 25;
    static constexpr size_t MostItems = 20;
    static constexpr uint8_t NoItem = 255, KeepColour = 255;

    void Init(int x, int y, int width, uint8_t ground);
    uint8_t AddItem(StatusKind, uint16_t width, uint8_t colour, const Path& picture = {}); // of a picture: its x
    void SetText(uint8_t item, const Stringx&, uint8_t colour = KeepColour);
    void SetOperator(const Stringx& name, uint16_t id, bool plain);
    void Cover(uint8_t item, const Stringx&); // this text in its place, until another item is covered or none
    void Uncover() { Cover(NoItem, {}); }
    void ShowItem(uint8_t item, bool on);
    bool Refresh(bool force = false); // true: a new minute has begun
    void Redraw() { Changed = true; } // with the next Refresh
    // Without its place only a forced Refresh draws. Gives what it had before.
    bool Give(bool place) { return std::exchange(HasPlace, place); }
    Rect Below() const { return {0, HasPlace ? Height : 0, -1, -1}; } // what boxes shade: the band goes on

    void Alert(); // until the screen is touched
    void EndAlert();
    void Blink(bool on);

    // Messages that take turns with the band, one a second. From any thread.
    void AddMessage(uint32_t code, const Stringx&);
    void RemoveMessage(uint32_t code);

private:
    struct Item {
        StatusKind Kind;
        int X, Width;
        uint8_t Colour;
        bool Shown = true;
        Stringx Text{};
        CImage Picture{};
    };
    struct Message {
        uint32_t Code;
        Stringx Text;
    };
    bool NewSecond(uint8_t second);
    Colour InkFor(Colour usual) const;
    void DrawItem(const Item&, const Stringx& clock) const;
    void DrawCover() const;
    void DrawMessage();

    Rect Band{0, 0, 1023, Height - 1};
    uint8_t Ground = 2, NormalGround = 2; // of the palette
    std::vector<Item> Items;
    uint8_t CoveredItem = NoItem;
    Stringx CoverText;
    std::vector<Message> Messages;
    size_t NextMessage = 0;
    bool HasPlace = true, Changed = true, HasClock = false, Blinking = false, MessageShown = false;
    uint8_t Minute = 255, Second = 255;
};

extern CStatusBar StatusBar;
