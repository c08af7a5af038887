/*
 * Shows the payments that can settle bills in a menu headed by the amount due, and returns the
 * number of the chosen one.
 */
#include "customers/PaymentPick.h"

#include "data/records/Payments.h"
#include "gui/widgets/PopupMenu.h"

// Cash passes whatever its AccountPayment says.
bool Payment_PaysBills(const CPaymentCursor& payment) {
    return payment.Number == PaymentCash || !payment.Record.AccountPayment;
}

std::optional<uint16_t> PaymentPick_Run(int32_t due) {
    constexpr Point place{330, 100};
    CPopupMenu menu;
    for (const CPaymentCursor& payment : Table<CPaymentCursor>()) {
        const uint32_t price = payment.Record.Price; // all that tells a company's vouchers apart
        const Stringx text = price ? Stringx("|t |E", {payment.Name, price}) : payment.Name;
        // The item carries the payment's own 16-bit number, so the cast of the chosen value below
        // loses nothing.
        if (Payment_PaysBills(payment)) menu.AddItem(1, text, payment.Number);
    }
    menu.Load(1);
    const auto chosen = menu.Run(place.X, place.Y, Stringx("|E", {due}), true);
    if (!chosen) return std::nullopt;
    return static_cast<uint16_t>(*chosen);
}
