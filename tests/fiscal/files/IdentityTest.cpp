/*
 * Checks the numbers by which a French company is known, when an invoice may do without them,
 * which waiter rights count for the audit, and how the shop's own data and its current period are
 * kept. Most tests call a check with small records made in place. Those that need files or
 * settings create a FiscalShop first, and the last one follows a single shop through a sale, a
 * cleared date and hotel charges.
 */
#include "core/DateTime.h"
#include "data/records/Waiters.h"
#include "fiscal/FiscalShop.h"
#include "fiscal/files/GenericData.h"
#include "fiscal/files/IdentityChecks.h"

#include <gtest/gtest.h>

TEST(Identity, ChecksCompanyNumbers) {
    // The last digit of a SIRET makes its Luhn sum a multiple of 10: 73282932000074 gives 50, and
    // with a 5 at the end 51. Zeros give 0 and pass. A VAT number begins with a key made from the
    // nine digits behind it: 732829320 modulo 97 is 43, and (12 + 3 * 43) modulo 97 is 44, so 45
    // is wrong.
    const struct {
        const char* Number;
        bool IsSiret, IsVat;
    } cases[] = {
        {"73282932000074", true, false},  {"73282932000075", false, false},
        {"00000000000000", true, false},  {" 73282932000074", false, false},
        {"73282932000074 ", true, false}, {"7328293200007x", false, false},
        {"44732829320", false, true},     {"45732829320", false, false},
        {"FR44732829320", false, false},  {"", false, false},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(Siret_IsValid(c.Number), c.IsSiret) << c.Number;
        EXPECT_EQ(FrenchVat_IsValid(c.Number), c.IsVat) << c.Number;
    }
}

TEST(Identity, InvoicesNeedACompany) {
    FiscalShop shop;
    shop.Settings([](SetupRecord& settings) { settings.Country = Region::France; });
    const auto company = [](const char* siret, const char* naf) {
        CustomerRecord record{};
        // The record is zeroed, so one letter is enough to make each of these fields count as
        // filled in.
        for (auto* field : {record.FullName, record.ZipCode, record.Address, record.City}) *field = 'x';
        // The French numbers go into the fields that hold the Italian codes further down: the
        // SIRET into VatCode2, the NAF code into SdiCode.
        Stringx(siret).CopyTo(record.VatCode2, '\0');
        Stringx(naf).CopyTo(record.SdiCode, '\0');
        return record;
    };
    shop.Put(8, company("73282932000074", "5610A"));
    shop.Put(9, company("73282932000074", ""));
    shop.Put(10, company("", ""));
    EXPECT_TRUE(NF525_DocumentNeedsCompany(FiscalShop::Receipt, 0));
    // True means that the document may be made. Customer 0 is none and 7 was never stored. Number
    // 9 has a SIRET without a NAF code and is refused, while 10 has neither and passes.
    for (const auto& [customer, may] : {std::pair(0, false), {7, false}, {8, true}, {9, false}, {10, true}})
        EXPECT_EQ(NF525_DocumentNeedsCompany(FiscalShop::InvoiceForm, customer), may) << customer;
    shop.Settings([](SetupRecord& settings) { settings.Country = Region::Standard; });
    shop.Put(8, company("RSSMRA80A01H501U", "ABC1234")); // an Italian's
    for (const auto& [customer, may] : {std::pair(7, false), {8, true}})
        EXPECT_EQ(NF525_DocumentNeedsCompany(FiscalShop::InvoiceForm, customer), may) << customer;
}

TEST(Identity, AuditedRightsDiffer) {
    WaiterRecord a{}, b{};
    // These two rights aren't audited, so a difference in them doesn't count.
    b.Photo = b.CompleteMenu = 1;
    EXPECT_FALSE(WaiterRights_Differ(a, b));
    b.Refund = 1;
    EXPECT_TRUE(WaiterRights_Differ(a, b));
    // Refund still differs here, but between two managers the single rights no longer matter.
    a.Manager = b.Manager = 1;
    EXPECT_FALSE(WaiterRights_Differ(a, b));
}

TEST(RestaurantData, IsWholeOrNotThere) {
    const FiscalShop shop;
    NfRestaurantData data = NfRestaurantData_New(), read;
    Stringx("Bistro").CopyTo(data.Company, '\0');
    Stringx("73282932000074").CopyTo(data.Siret, '\0');
    data.YearStart = 107;
    EXPECT_TRUE(NF525_WriteRestaurantData(data));
    EXPECT_TRUE(NF525_ReadRestaurantData(read));
    // Empty fields keep their semicolons, and the start of the year is filled up to four digits:
    // 107 becomes 0107.
    EXPECT_EQ(NfRestaurantData_Text(read), "Bistro;;;;;;;73282932000074;0107");
    // The same number with and without its FR prefix is no change.
    Stringx("FR44732829320").CopyTo(data.VatNumber, '\0');
    Stringx("44732829320").CopyTo(read.VatNumber, '\0');
    EXPECT_FALSE(NfRestaurantData_Differs(data, read));
    Stringx("45732829320").CopyTo(read.VatNumber, '\0');
    EXPECT_TRUE(NfRestaurantData_Differs(data, read));
    // The file has the right length, so a check of the size alone would take it for whole.
    const Buffer zeros(sizeof data);
    EXPECT_TRUE(File_Replace(NfRestaurantData_File(), zeros));
    EXPECT_FALSE(NF525_ReadRestaurantData(read));
}

TEST(RestaurantData, KnowsAnotherCompanyByEitherNumber) {
    const auto company = [](const char* siret, const char* vatNumber) {
        NfRestaurantData shop{};
        Stringx(siret).CopyTo(shop.Siret, '\0');
        Stringx(vatNumber).CopyTo(shop.VatNumber, '\0');
        return shop;
    };
    const NfRestaurantData own = company("73282932000074", "44732829320");
    // One number that differs is enough, even if the other is empty. Empty numbers and a SIRET of
    // zeros say nothing about the company.
    EXPECT_TRUE(NfRestaurantData_AreTwoShops(own, company("", "12345670785"))) << "it comes from Italy";
    EXPECT_TRUE(NfRestaurantData_AreTwoShops(own, company("12345678200010", "")));
    EXPECT_FALSE(NfRestaurantData_AreTwoShops(own, company("00000000000000", "FR44732829320"))) << "not typed yet";
    EXPECT_FALSE(NfRestaurantData_AreTwoShops(own, company("", "")));
}

TEST(RestaurantData, HasFrenchNumbersOnlyInFrance) {
    // An empty country counts as France, and the case of the letters doesn't matter.
    for (const auto& [country, isFrench] : {std::pair("", true), {"FRANCE", true}, {"fr", true}, {"Italia", false}}) {
        NfRestaurantData data{};
        Stringx(country).CopyTo(data.Country, '\0');
        EXPECT_EQ(NfRestaurantData_MayHaveSiret(data, "RSSMRA80A01H501U"), !isFrench) << country;
        EXPECT_EQ(NfRestaurantData_MayHaveVatNumber(data, "00743110157"), !isFrench) << country;
        EXPECT_FALSE(NfRestaurantData_MayHaveSiret(data, "")) << country;
    }
}

TEST(GenericData, RemembersThePeriod) {
    const FiscalShop shop;
    EXPECT_EQ(NF525_ReadOutOfWork(), ReportPeriod::Year);
    TrackRecord bill = ClosedBill({Item(1)}, 1);
    // A bill that is open at the closure doesn't begin a period: neither the answer nor FirstDate
    // changes until the sale below.
    EXPECT_TRUE(NF525_RegisterDocument(bill, FiscalKind::OpenAtClosure));
    EXPECT_EQ(NF525_ReadOutOfWork(), ReportPeriod::Year);
    EXPECT_EQ(NfGenericData_Get().FirstDate, 0);
    EXPECT_TRUE(NF525_RegisterDocument(bill, FiscalKind::Sale));
    EXPECT_FALSE(NF525_ReadOutOfWork().has_value());
    EXPECT_EQ(NfGenericData_Get().FirstDate, Date_TodayYYMMDD());
    EXPECT_TRUE(NfGenericData_AddHotelCharges(1, 500) && NfGenericData_AddHotelCharges(-1, -500));
    EXPECT_EQ(NfGenericData_Get().HotelCharges, 0);
    // The date is cleared first, so only the hotel charge can have set it again.
    EXPECT_TRUE(NfGenericData_ClearDate() && NfGenericData_AddHotelCharges(1, 500));
    EXPECT_EQ(NfGenericData_Get().FirstDate, Date_TodayYYMMDD()) << "also a day on which only rooms are charged ends";
}
