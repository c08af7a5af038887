/*
 * Checks that the keys offered for payments, documents and choices change with the occasion for
 * which they are asked.
 */
#include "sale/keypages/KeyLayerFill.h"
#include "Shop.h"
#include "data/records/Documents.h"
#include "data/records/Payments.h"
#include "sale/selection/ChoiceLists.h"

#include <gtest/gtest.h>

namespace {

// An id that is not in the list gives Command::None, which the tests below take to mean that no
// such key is offered.
Command KindOfKey(const std::vector<PanelEntry>& entries, uint16_t id) {
    const auto entry = std::ranges::find(entries, id, &PanelEntry::Id);
    return entry == entries.end() ? Command::None : entry->Kind;
}

TEST(KeyLayerFill, OffersWhatFitsTheOccasion) {
    Shop shop;
    shop.Put<PaymentRecord>(5, "Lunch", [](PaymentRecord& payment) {
        payment.Price = 850;
        payment.CompleteMenu = 1;
    });
    EXPECT_EQ(KindOfKey(KeyLayer_Payments(), 5), Command::Payment);
    EXPECT_EQ(KindOfKey(KeyLayer_Payments(), PaymentAccount), Command::None);
    EXPECT_EQ(KindOfKey(KeyLayer_Payments(PaymentsFor::All), PaymentAccount), Command::Payment);
    // The same payment 5 that was a plain payment above becomes a meal voucher here.
    EXPECT_EQ(KindOfKey(KeyLayer_Payments(PaymentsFor::CompleteMenus), 5), Command::MealVoucher);
    EXPECT_EQ(KindOfKey(KeyLayer_Payments(PaymentsFor::CompleteMenus), PaymentCash), Command::None);

    shop.Put<DocumentRecord>(2, "Hidden", [](DocumentRecord& document) { document.Invisible = 1; });
    EXPECT_EQ(KindOfKey(KeyLayer_Documents(false), 2), Command::None);
    EXPECT_EQ(KindOfKey(KeyLayer_Documents(true), 2), Command::Document);

    EXPECT_EQ(KindOfKey(KeyLayer_Choices({ListKind::Cooks, {{3, "Rare"}}}), 3), Command::CookingInstruction);
    // An empty list still yields one entry; without it, at(0) would throw instead of reading past
    // the end.
    EXPECT_EQ(KeyLayer_Choices({ListKind::Items}).at(0).Text, "Nothing");
}

} // namespace
