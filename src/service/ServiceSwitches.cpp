#include "service/ServiceSwitches.h"

#include "core/file/TextLines.h"
#include "platform/Volumes.h"

std::optional<Path> ServiceMarker_FindVolume() {
    for (const Volume& volume : Volumes_List())
        if (File_GetSize(volume.Folder + ServiceMarkerName) >= 0) return Path(volume.Folder);
    return {};
}

// No word switches the master reset on: it would take the fiscal records with it.
uint8_t ServiceMenu_ReadSwitches(const Path& volume) {
    uint8_t switches = 0;
    for (const Stringx& line : File_ReadLines(volume + ServiceMarkerName)) {
        for (const Stringx& word : line.SplitAny(" \t")) {
            if (word == "CUSTOMER_ACCOUNT=ON") switches |= AccountResetSwitch;
            if (word == "CARDS_RESET=ON") switches |= CardResetSwitch;
        }
    }
    return switches;
}
