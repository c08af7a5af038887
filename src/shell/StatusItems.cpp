#include "shell/StatusItems.h"

#include "data/system/SetupRecord.h"
#include "gui/screen/StatusBar.h"

namespace {

constexpr uint8_t Ground = 2, White = 1, Blue = 9, Grey = 16, Yellow = 5; // of the palette

constexpr struct {
    StatusKind Kind;
    uint16_t Width;
    uint8_t Colour;
} Items[] = {{StatusKind::Text, 8, White},  {StatusKind::Clock, 142, White}, {StatusKind::Text, 170, Blue},
             {StatusKind::Text, 130, Grey}, {StatusKind::Text, 70, Grey},    {StatusKind::Text, 110, Grey},
             {StatusKind::Text, 150, Grey}, {StatusKind::Text, 110, Yellow}, {StatusKind::Text, 134, Yellow}};

} // namespace

void StatusItems_Create() {
    StatusBar.Init(0, 0, 1024, Ground);
    for (const auto& item : Items) StatusBar.AddItem(item.Kind, item.Width, item.Colour);
    StatusBar.SetText(TerminalItem, Stringx("POS |i", {Setup().PosNumber}));
}
