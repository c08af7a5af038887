#include "shell/StatusItems.h"

#include "bill/SpareRoom.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "gui/draw/IconFile.h"
#include "gui/screen/StatusBar.h"
#include "gui/screen/StatusBarFile.h"
#include "platform/Thread.h"

void StatusItems_Create() {
    constexpr uint8_t black = 2;
    StatusBar.Init(0, 0, 1024, black);
    const auto file = File_Read(DataFolder(DataFolders::Images) + "\\StatusBar.bin").value_or(Buffer());
    for (size_t at = 0; at + sizeof(StatusBarFileItem) <= file.size(); at += sizeof(StatusBarFileItem)) {
        StatusBarFileItem item;
        std::copy_n(file.begin() + static_cast<ptrdiff_t>(at), sizeof item, RoomOf(item).begin());
        const Path picture = Icon_File(item.Picture);
        StatusBar.AddItem(static_cast<StatusKind>(item.Kind), item.Width, item.Colour, item.Picture ? picture : Path());
    }
    StatusBar.SetText(TerminalItem, Stringx("POS |i", {Setup().PosNumber}));
}

void StatusItems_Show(uint8_t chosen) {
    int bit = 0;
    for (const StatusItem item :
         {ClockItem, TerminalItem, OperatorItem, ModeItem, CustomerItem, MenuItem, PriceListItem})
        StatusBar.ShowItem(item, chosen >> bit++ & 1);
    StatusBar.Redraw();
}

void StatusItems_Turn() {
    constexpr uint32_t everyMinute = 60'000, lowSpace = 3;
    static std::optional<uint32_t> looked;
    if (looked && Ticks_Now() - *looked < everyMinute) return;
    looked = Ticks_Now();
    StatusBar.RemoveMessage(lowSpace);
    if (Volume_FreePercent(VolumeKind::FlashDisk).value_or(0) <= 10 || !SpareRoom_IsLeft())
        StatusBar.AddMessage(lowSpace, Dict_Text({Diz_Msg, "Low Free Local storage space"}));
}
