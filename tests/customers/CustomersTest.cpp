/*
 * Tests the customers of a shop: what each field of a draft accepts, which number a new customer
 * gets, how the lists are searched, the export and the check before an electronic invoice. Each
 * test that needs stored data makes a DeskShop first, which brings the customer Miller and running
 * accounts. Drafts are only checked and shaped in memory; Customer_Change and Customer_Add put
 * customers into the store, where the lists and the export find them.
 */
#include "core/file/File.h"
#include "customers/CustomerDraft.h"
#include "customers/CustomerLists.h"
#include "customers/CustomerPages.h"
#include "customers/DeskShop.h"
#include "data/accounts/AccountStore.h"
#include "data/accounts/CustomerExchange.h"

namespace {

using enum CustomerField;

CustomerRecord Called(const char* name) {
    CustomerRecord customer{};
    Stringx(name).CopyTo(customer.FullName, '\0');
    return customer;
}

// Puts a space after each name, the last one included, so expected strings end with a space.
std::string Names(const std::vector<ListedCustomer>& customers) {
    std::string names;
    for (const ListedCustomer& customer : customers) names += std::string(customer.Name.View()) + ' ';
    return names;
}

TEST(CustomerDraft, EachFieldTakesWhatItMay) {
    DeskShop shop;
    // The numbers of companies are checked by the rules of the shop's country, so it has to be set
    // before a draft takes them.
    shop.Settings([](SetupRecord& settings) { settings.Country = Region::France; });
    const struct {
        CustomerField Field;
        const char* Typed;
        int32_t Value;
        const char* Shown; // null: refused
    } cases[] = {
        {Discount, "0,50", 50, "0,50"},
        {Discount, "100,01", 10001, nullptr},
        {Siret, "00000000000000", 0, "00000000000000"},
        {Siret, "12345678200010", 0, "12345678200010"},
        {Siret, "12345678200011", 0, nullptr},
        {VatNumber, "11123456782", 0, "11123456782"},
        {VatNumber, "FR11123456782", 0, "11123456782"},
        {VatNumber, "12123456782", 0, nullptr},
        {VatNumber, "", 0, ""},
        {Number, "9", DeskShop::Miller, nullptr},
        {Number, "8", 8, "8"},
        {Number, "65545", 65545, nullptr},
        {Pec, "a@pec.it", 0, "a@pec.it"},
        {ZipCode, "12345678901", 0, nullptr},
    };
    // Worked cases: a discount of 10001 is over 100,00 and is refused. The two long Siret numbers
    // differ in their last digit alone, so that digit is checked. The VAT number typed with FR is
    // shown without it. Number 65545 is 65536 + 9 and would become Miller's 9 if it were cut to 16
    // bits.
    for (const auto& c : cases) {
        // A new draft for each case, so that no value is left over from the one before.
        CustomerDraft draft{.IsNew = true};
        EXPECT_EQ(draft.Take(c.Field, c.Typed, c.Value), c.Shown != nullptr) << c.Typed;
        if (c.Shown) {
            EXPECT_EQ(draft.Shown(c.Field), c.Shown);
        }
    }
    for (const char* country : {"DE", ""}) { // a foreigner in France, then anybody elsewhere
        CustomerDraft draft;
        draft.TakeCountry(country);
        // Changes the shop in the second round only, so the first one still tests a foreign
        // customer under French rules.
        if (!*country) shop.Settings([](SetupRecord& settings) { settings.Country = Region::Standard; });
        for (const CustomerField field : {Siret, VatNumber})
            for (const char* number : {"00743110157", "DE123456789", "BE0403170701", "RSSMRA80A01H501U"})
                EXPECT_TRUE(draft.Take(field, number, 0)) << number;
    }
}

TEST(CustomerDraft, AVatNumberIsNotInHisOwnWay) {
    DeskShop shop;
    CustomerDraft draft{.Number = 3, .Record = Called("Baker")};
    ASSERT_TRUE(draft.Take(VatNumber, "11123456782", 0));
    ASSERT_TRUE(Customer_Change(3, draft.Record));
    // 0 means that nobody else has it. The stored record with this VAT number is the draft's own,
    // number 3, and does not count.
    EXPECT_EQ(draft.OtherHolderOfVatNumber(), 0);
    // The same data under another number: now customer 3 is somebody else.
    draft.Number = 4;
    EXPECT_EQ(draft.OtherHolderOfVatNumber(), 3);
}

TEST(Customers, ANewOneNeverTakesAnothersPlace) {
    DeskShop shop;
    // The second argument is the number that is wished for; 0 wishes for none. Miller's is taken,
    // so another one is given.
    const NewCustomer made = Customer_Add(Called("Late"), DeskShop::Miller);
    EXPECT_EQ(made.Outcome, NewCustomer::Saved);
    EXPECT_NE(made.Number, DeskShop::Miller);
    EXPECT_EQ(Customer_Add(Called("  "), 0).Outcome, NewCustomer::Nameless);

    ASSERT_TRUE(AccountChange(DeskShop::Miller).Post(AccountMovement_Build(MovementKind::Charge, -1250), ""));
    ASSERT_TRUE(CCustomerCursor().Delete(DeskShop::Miller)); // by an older backup, which leaves his account
    // Miller's number is free among the customers but his account still has a balance. Nine more
    // customers would reach number 9 if free numbers were simply handed out from the lowest, and a
    // Baker would get Miller's debt.
    for (int i = 0; i < DeskShop::Miller; i++) EXPECT_NE(Customer_Add(Called("Baker"), 0).Number, DeskShop::Miller);
    EXPECT_NE(Customer_Add(Called("Baker"), DeskShop::Miller).Number, DeskShop::Miller);
    // The same name as the account's holder: he gets his old number back without asking for it.
    EXPECT_EQ(Customer_Add(Called("Miller"), 0).Number, DeskShop::Miller);
}

TEST(Customers, LettersTakeTurnsWithinTheirGroup) {
    DeskShop shop;
    // DeskShop brings Miller, who would otherwise turn up among the names.
    for (const auto& customer : Table<CustomerRecord>()) CCustomerCursor().Delete(customer.Number);
    for (const char* name : {"carl", "Adam", "Éric", "3 Suisses", "Cole"}) Customer_Add(Called(name), 0);
    LetterColumn column;
    EXPECT_EQ(Names(Customers_OfLetter(*column.First())), "Adam ");
    // Key 0 has customers with A and C. Each touch goes on to the next letter that has any,
    // passing over B, and then starts again with A.
    EXPECT_EQ(Names(Customers_OfLetter(*column.Touch(0))), "carl Cole ");
    EXPECT_EQ(Names(Customers_OfLetter(*column.Touch(0))), "Adam ");
    // No customer begins with a letter of this group, so there is nothing to show.
    EXPECT_FALSE(column.Touch(1));
    // The last group also takes names that begin with a digit or an accented letter.
    EXPECT_EQ(Names(Customers_OfLetter(*column.Touch(8))), "Éric 3 Suisses ");
    EXPECT_EQ(Names(Customers_Containing("L")), "carl Cole ");
    // Accents do not matter in a search, whether they are typed or left out.
    for (const char* typed : {"eric", "éric"}) EXPECT_EQ(Names(Customers_Containing(typed)), "Éric ");
}

TEST(Customers, AreExportedWithTheirBalances) {
    DeskShop shop;
    Customer_Add(Called("Last"), 10);
    ASSERT_TRUE(AccountChange(DeskShop::Miller).Post(AccountMovement_Build(MovementKind::Charge, -1250), ""));
    const Path file = AccountFolder() + "\\DbCustomers.csv";
    ASSERT_TRUE(Customer_ExportWithBalances(file));
    const Buffer bytes = *File_Read(file);
    // The second part runs across the line's end: Miller's line has to close with his balance, and
    // the line of customer 10 has to follow at once.
    ExpectInOrder({bytes.begin(), bytes.end()}, {"9;Miller;Lyon;", ";-12,50;\n10;Last;", ";0,00;\n"});
}

TEST(Customers, AnElectronicInvoiceNamesAllThatIsWrong) {
    const struct {
        const char *Country, *VatNumber, *TaxCode, *Sdi, *Pec;
        bool IsPublic;
        uint32_t Problems;
    } cases[] = {
        {"", "00743110157", "", "0000000", "", false, 0},
        {"FR", "11123456782", "", "0000000", "", false, BadSdiCode},
        {"FR", "", "", "XXXXXXX", "", false, BadVatNumber},
        {"it", "00743110157", "", "xxxxxxx", "", false, BadSdiCode},
        {"IT", "00743110157", "", "", "a@pec.it", false, 0},
        {"IT", "00743110157", "", "", "a@pec.", false, BadPec},
        {"IT", "00743110157", "", "ABC1234", "", true, BadSdiCode},
        {"IT", "00743110158", "", "ABC123", "", true, BadVatNumber},
        {"IT", "", "", "", "", false, BadTaxCode},
        {"IT", "", "RSSMRA85T10A562S", "", "", false, 0},
    };
    for (const auto& c : cases) {
        // Name and address are complete, so the only problems that can appear are those of the
        // case's own codes.
        CustomerRecord customer = Called("Rossi");
        Stringx("Via Roma 1").CopyTo(customer.Address, '\0');
        Stringx("Milano").CopyTo(customer.City, '\0');
        Stringx("20100").CopyTo(customer.ZipCode, '\0');
        Stringx(c.Country).CopyTo(customer.Country, '\0');
        Stringx(c.VatNumber).CopyTo(customer.VatCode1, '\0');
        Stringx(c.TaxCode).CopyTo(customer.VatCode2, '\0');
        Stringx(c.Sdi).CopyTo(customer.SdiCode, '\0');
        Stringx(c.Pec).CopyTo(customer.Pec, '\0');
        customer.PublicAdministration = c.IsPublic;
        // Problems are bits, compared as a whole, so a false alarm fails as well as a missing one.
        // Among the cases: a public administration has a code of six characters, not seven, and a
        // tax code is asked for when there is no VAT number. A failure prints the index of its
        // case.
        EXPECT_EQ(Customer_CheckEInvoiceData(customer), c.Problems) << &c - cases;
    }
    // An empty record reports five problems at once; the check does not stop at the first.
    EXPECT_EQ(Customer_CheckEInvoiceData({}), BadName | BadAddress | BadCity | BadZipCode | BadTaxCode);
}

} // namespace
