#include "customers/PaymentPick.h"

#include "data/records/Payments.h"
#include "gui/widgets/PopupMenu.h"

std::optional<uint16_t> PaymentPick_Run(int32_t due) {
    constexpr Point place{330, 100};
    CPopupMenu menu;
    for (const CPaymentCursor& payment : Table<CPaymentCursor>()) {
        if (!payment.Record.AccountPayment) menu.AddItem(1, payment.Name, payment.Number);
    }
    menu.Load(1);
    const auto chosen = menu.Run(place.X, place.Y, Stringx("|E", {due}), true);
    if (!chosen) return std::nullopt;
    return static_cast<uint16_t>(*chosen);
}
