/*
 * Remembers the level each terminal last reported, and answers from that what it understands and
 * which ones are behind. LevelGuard covers every access to the map.
 */
#include "link/protocol/OlderTills.h"

#include "core/sync/Sync.h"
#include "data/system/Dictionary.h"

#include <map>

namespace {

Lock LevelGuard;
std::map<uint8_t, uint16_t> Levels;

} // namespace

void OlderTills_Note(uint8_t terminal, uint16_t level) {
    const Held held(LevelGuard);
    // Replaces the earlier level, so an updated till leaves the list once it is noted again.
    Levels[terminal] = level;
}

Stringx OlderTills_Text() {
    const Held held(LevelGuard);
    Stringx tills;
    for (const auto& [till, level] : Levels)
        if (level < LinkLevel::Own)
            tills += (till == TheServer ? Stringx(" |t", {Word("Server")}) : Stringx(" POS |i", {+till})).View();
    return tills.IsEmpty() ? "" : Dict_Text({Diz_Msg, "To be updated :"}) + tills.View();
}

bool TillKnows(uint8_t terminal, uint16_t level) {
    const Held held(LevelGuard);
    const auto till = Levels.find(terminal);
    // A till not noted yet counts as knowing nothing, not even level First.
    return till != Levels.end() && till->second >= level;
}
