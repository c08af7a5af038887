#include "link/protocol/OlderTills.h"

#include "core/sync/Sync.h"
#include "data/system/Dictionary.h"

#include <set>

namespace {

Lock ListGuard;
std::set<uint8_t> Outdated;

} // namespace

void OlderTills_Note(uint8_t terminal, uint16_t level) {
    const Held held(ListGuard);
    if (level < LinkLevel::Own)
        Outdated.insert(terminal);
    else
        Outdated.erase(terminal);
}

Stringx OlderTills_Text() {
    const Held held(ListGuard);
    if (Outdated.empty()) return "";
    Stringx text = Dict_Text({Diz_Msg, "To be updated :"});
    for (const uint8_t till : Outdated)
        text += (till == TheServer ? Stringx(" |t", {Word("Server")}) : Stringx(" POS |i", {+till})).View();
    return text;
}
