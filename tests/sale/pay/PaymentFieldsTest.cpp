/*
 * Checks what the payment page shows for a part of a bill and for its payments. The fixture gives
 * PaymentFields a page of plain keys; a test calls ShowPart or ShowPayments and then looks at the
 * texts on the screen and at which keys of that page were switched on.
 */
#include "sale/pay/PaymentFields.h"
#include "data/bill/Rows.h"
#include "data/records/Payments.h"
#include "gui/TestScreen.h"
#include "sale/order/OrderShop.h"

namespace {

// Every key has a line of its own.
KeypadLayoutRecord PaymentPage() {
    // Two columns of 30 keys, each key 390 wide and 24 high with a gap behind it, so no two
    // overlap. Key 33 is the fourth of the second column, at 400, 75.
    KeypadLayoutRecord page{};
    for (uint16_t i = 0; i < 60; ++i) {
        const auto y = static_cast<uint16_t>(i % 30 * 25);
        const auto x = static_cast<uint16_t>(i / 30 * 400);
        page.Keys[i].Place = {x, y, static_cast<uint16_t>(x + 390), static_cast<uint16_t>(y + 24)};
    }
    return page;
}

TrackRow Paid(uint32_t amount) {
    TrackRow row{};
    row.Type = RowType::Payment;
    row.Item = PaymentCash;
    row.Quantity = 1;
    row.Amount = amount;
    return row;
}

// A text also counts when it is found inside a longer one, so label and amount may stand in one
// field.
bool Has(const std::vector<std::string>& texts, std::string_view text) {
    return std::ranges::any_of(texts, [&](const std::string& shown) { return shown.find(text) != shown.npos; });
}

} // namespace

class PaymentFieldsShown : public TestScreen {
protected:
    OrderShop Shop;
    // Fields works on this very page, which is why the tests can read the keys' state from it. It
    // has to be declared before Fields.
    KeypadLayoutRecord Page = PaymentPage();
    PaymentFields Fields{Page};
    const std::array<Stringx, VatCodes> VatTexts{"Meal", "Drinks"};
    const VatRates Rates{2000, 1000};
};

TEST_F(PaymentFieldsShown, APartWithTheDiscountOfItsCustomer) {
    PaymentSplit split({6000, 4000}, Rates);
    // One part holds the whole 100.00, of which both VAT codes have a share, so both texts show.
    split.AddEqualParts(1);
    split.Balance();
    Fields.ShowPart(split.Parts[0], CCustomerCursor(), VatTexts);
    EXPECT_TRUE(Has(Texts(), "Meal") && Has(Texts(), "Drinks"));
    EXPECT_TRUE(Page.Keys[10].On && !Page.Keys[11].On);

    Shop.Put<CustomerRecord>(3, "Rossi");
    CCustomerCursor customer;
    customer.Read(3);
    // 1000 is 10 %, so 10.00 comes off and 90.00 is left to pay. This follows Balance, which gives
    // the part the amounts that the discount is taken from.
    split.SetDiscount(split.Parts[0], 1000);
    split.SetSingleVat(split.Parts[0], 1);
    Fields.ShowPart(split.Parts[0], customer, VatTexts);
    EXPECT_TRUE(Has(Texts(), "Rossi"));
    EXPECT_FALSE(Has(Texts(), "Drinks")) << "all of it under one VAT code";
    EXPECT_TRUE(Has(Texts(), "-10,00") && Has(Texts(), "90,00"));
}

TEST_F(PaymentFieldsShown, PaymentsUntilThePartIsPaid) {
    TrackRecord part{};
    part.RunningTotal = 1000;
    Fields.ShowPayments(part, -1);
    EXPECT_TRUE(Has(Texts(), "Give"));
    EXPECT_FALSE(Page.Keys[33].On);

    const std::vector<TrackRow> rows(8, Paid(200));
    SetRows(part, rows);
    // The total is set by hand, as the rows are put in without a recompute. Eight times 2.00 is
    // 16.00 for a part of 10.00, which leaves 6.00 change.
    part.PaidTotal = 1600;
    Fields.ShowPayments(part, -1);
    EXPECT_TRUE(Has(Texts(), "Change") && Has(Texts(), "6,00"));
    EXPECT_TRUE(Page.Keys[38].On && !Page.Keys[39].On) << "more than there are lines";
}
