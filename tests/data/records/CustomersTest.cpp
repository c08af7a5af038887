/*
 * Covers the lookups that customers and companies offer beyond plain reading by number. Customers
 * are stored first and Customer_BuildIndex then sorts them; iteration, seeking and the letter
 * positions all speak of places in that order, counted from 1. The telephone test searches by
 * normalised digits, and the company test follows how voucher payments are reused, created and
 * finally refused.
 */
#include "data/records/Customers.h"
#include "Shop.h"
#include "data/records/Payments.h"

#include <gtest/gtest.h>

namespace {

void PutCustomer(Shop& shop, uint16_t n, const char* name, const char* telephone = "") {
    shop.Put<CustomerRecord>(n, name,
                             [&](CustomerRecord& customer) { Stringx(telephone).CopyTo(customer.Telephone1, 0); });
}

std::vector<std::string> NamesInOrder() {
    // Argument 1 picks the order by name; without it the table would be walked by record number.
    std::vector<std::string> names;
    for (const auto& customer : Table<CustomerRecord>(1)) names.emplace_back(customer.Name.View());
    return names;
}

TEST(Customers, StandInTheOrderOfTheirNames) {
    Shop shop;
    const char* names[] = {"bruno", "ALBA", "Émile", "7 Dwarfs", "Bru", "Albert"};
    for (uint16_t n = 1; n <= 6; n++) PutCustomer(shop, n, names[n - 1]);
    EXPECT_EQ(Customer_BuildIndex(), 6);
    // Most accented initials come before A, signs and digits behind Z.
    EXPECT_EQ(NamesInOrder(), (std::vector<std::string>{"Émile", "ALBA", "Albert", "Bru", "bruno", "7 Dwarfs"}));

    const auto positions = CustomerLetterIndex_GetPositions();
    // Slot 0 is the letter A and holds the place of ALBA, the second name. Bru is fourth, and a
    // letter without names gives 0.
    EXPECT_EQ(positions[0], 2);
    EXPECT_EQ(positions[1], 4);
    EXPECT_EQ(positions[2], 0);
    EXPECT_EQ(positions[CustomerLetters - 1], 1) << "the first one with any other initial";
    // Nobody is called so; only the initial counts, in either case, and leads to the first name
    // with B.
    EXPECT_EQ(CustomerLetterIndex_Find("boris"), 4);

    CCustomerCursor customer;
    EXPECT_TRUE(customer.Seek(4, 1));
    EXPECT_EQ(customer.Name, "Bru");
    // A place beyond the end leads to the last customer instead of failing.
    EXPECT_TRUE(customer.Seek(99, 1));
    EXPECT_EQ(customer.Name, "7 Dwarfs");
    EXPECT_TRUE(CCustomerCursor().Delete(5));
    // Delete takes the customer out of the order at once, without another build.
    EXPECT_EQ(NamesInOrder().size(), 5u);
}

TEST(Customers, GreekInitialsHaveTheirOwnKeys) {
    Shop shop;
    shop.Settings([](SetupRecord& settings) { settings.Language = UiLanguage::Greek; });
    PutCustomer(shop, 1, "\xC2\xE1\xF3");
    PutCustomer(shop, 2, "Smith");
    Customer_BuildIndex();
    EXPECT_EQ(CustomerLetterIndex_Letters()[1], '\xC2');
    EXPECT_NE(CustomerLetterIndex_GetPositions()[1], 0);
    // With Greek keys a Latin initial belongs to the last slot, the one for all others.
    EXPECT_NE(CustomerLetterIndex_GetPositions()[CustomerLetters - 1], 0);
}

TEST(Customers, AreFoundByNumbers) {
    Shop shop;
    PutCustomer(shop, 1, "No number");
    PutCustomer(shop, 2, "Anna", "0471 123456 ");
    PutCustomer(shop, 3, "Not indexed", "+39 333");
    PutCustomer(shop, 4, "Carlo", "(0471) 99/88-77");
    Customer_BuildIndex();
    CCustomerCursor customer;
    EXPECT_EQ(customer.FindByTel1(" 0471 123456"), 2);
    EXPECT_EQ(customer.Name, "Anna");
    EXPECT_EQ(customer.FindByTel1("0471123456"), 2) << "as it is keyed";
    // Brackets, blanks, slashes and dashes don't count, but the digits must match in full: 0471
    // alone finds nobody.
    EXPECT_EQ(customer.FindByTel1("0471998877"), 4);
    EXPECT_EQ(customer.FindByTel1("0471"), 0);
    EXPECT_EQ(customer.FindByTel1(""), 0);
    EXPECT_EQ(customer.FindByTel2("0471 123456"), 0);
    EXPECT_EQ(customer.FindByVatCode1(""), 0);
}

TEST(Companies, HaveOnePaymentForVouchersOfAValue) {
    Shop shop;
    shop.Put<CompanyRecord>(4, "Lunch and More Limited");
    // It has no price, so it stands for vouchers of any value and passes its drawer setting on to
    // the payments created for a value.
    shop.Put<PaymentRecord>(21, "Vouchers", [](PaymentRecord& payment) {
        payment.Company = 4;
        payment.OpenDrawer = 1;
    });
    CCompanyCursor company;
    ASSERT_TRUE(company.Read(4));
    EXPECT_EQ(company.GetVoucherPayment(520), 20);
    EXPECT_EQ(company.GetVoucherPayment(800), 22);
    EXPECT_EQ(company.GetVoucherPayment(520), 20);
    CPaymentCursor payment;
    ASSERT_TRUE(payment.Read(22));
    EXPECT_EQ(payment.Record.Price, 800);
    EXPECT_TRUE(payment.Record.OpenDrawer);
    EXPECT_EQ(payment.GetKind(), PaymentKind::MealVoucher);
    EXPECT_EQ(payment.Name, "Lunch and More Limited");
    ASSERT_TRUE(company.Read(4));
    EXPECT_EQ(company.Record.VoucherPayments, 2);

    // Also overwrites payment 22, made for 800 above. As 20 and 21 are in use too, no payment is
    // created for 999.
    for (uint16_t n = 22; n <= Table_Capacity<PaymentRecord>(); n++) shop.Put<PaymentRecord>(n, "Taken");
    EXPECT_EQ(company.GetVoucherPayment(999), 21) << "that of any value";
    shop.Put<PaymentRecord>(21, "Taken");
    EXPECT_EQ(company.GetVoucherPayment(999), 0);
}

} // namespace
