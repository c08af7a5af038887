/*
 * Fills a popup menu with the refund reasons of the shop and returns the number of the chosen one.
 */
#include "sale/pick/Reasons.h"

#include "data/records/Texts.h"
#include "gui/widgets/PopupMenu.h"

std::optional<uint8_t> Reason_Choose() {
    constexpr Point place{330, 100};
    CPopupMenu menu;
    bool hasReasons = false;
    for (const auto& reason : Table<RefundReasonRecord>()) {
        menu.AddItem(1, Stringx("|t", {reason.Record.Text}), reason.Number);
        hasReasons = true;
    }
    // This is an optional that holds 0, so callers can tell it from a cancelled menu.
    if (!hasReasons) return 0;
    menu.Load(1);
    const auto chosen = menu.Run(place.X, place.Y, "Void/refund", true);
    return chosen ? std::optional(static_cast<uint8_t>(*chosen)) : std::nullopt;
}
