/*
 * Loads and saves the record of the shop's identity, and answers questions about it. The country
 * decides how strictly its numbers are checked and whether the VAT number is compared without its
 * letters. Two comparisons serve different ends: one notices any change of the numbers, the other
 * only a conflict between known ones. For printing, the record is read anew from its file and
 * turned into a ShopIdentity.
 */
#include "fiscal/files/RestaurantData.h"

#include "core/DateTime.h"
#include "core/file/File.h"
#include "data/table/Table.h"
#include "fiscal/Nf525.h"
#include "fiscal/files/IdentityChecks.h"

// Elsewhere companies have other numbers.
static bool IsFrench(const NfRestaurantData& shop) {
    // "FR" and "FRANCE" both give "FR"; a shop without a country is taken for French.
    const Stringx country = Text(shop.Country).Mid(0, 2); // also as a code
    return country.IsEmpty() || country.IsSame("FR");
}

NfRestaurantData NfRestaurantData_New() {
    NfRestaurantData data{};
    data.PrintsNotes = 1;
    return data;
}

Path NfRestaurantData_File() { return Nf525_Path(NfFolder::Live, "NFRestaurant.dat"); }

bool NF525_ReadRestaurantData(NfRestaurantData& data, const Path& path) {
    NfRestaurantData stored;
    if (!Record_Load(path, stored) || stored.Crc == 0) return false; // a file of zeros has the right checksum, too
    data = stored;
    return true;
}

bool NF525_WriteRestaurantData(NfRestaurantData& data, const Path& path) { return Record_Save(path, data); }

uint16_t NfRestaurantData_YearStart(const NfRestaurantData& data) {
    // Stored as day x 100 + month: 1 April is 104 and gives 4 * 100 + 1 = 401, which can be
    // compared with the end of a YYMMDD date.
    return static_cast<uint16_t>(data.YearStart % 100 * 100 + data.YearStart / 100);
}

uint8_t NfRestaurantData_NextYearChange(const NfRestaurantData& data) {
    const uint32_t today = Date_TodayYYMMDD();
    // With a start on 1 April, 240315 gives 315 < 401 and the next change is in 24; from 240401 on
    // it is in 25.
    const bool hasBegun = today % 10000 >= NfRestaurantData_YearStart(data);
    return static_cast<uint8_t>(today / 10000 + hasBegun);
}

Stringx NfRestaurantData_Text(const NfRestaurantData& data) {
    return {"|s;|s;|s;|s;|s;|s;|s;|s;|2#|2#",
            {data.Company, data.Address, data.PostalCode, data.City, data.Country, data.VatNumber, data.NafCode,
             data.Siret, data.YearStart / 100, data.YearStart % 100}};
}

bool NfRestaurantData_MayHaveSiret(const NfRestaurantData& shop, const Stringx& siret) {
    return IsFrench(shop) ? Siret_IsValid(siret) : !siret.IsEmpty();
}

bool NfRestaurantData_MayHaveVatNumber(const NfRestaurantData& shop, const Stringx& number) {
    return IsFrench(shop) ? FrenchVat_IsValid(number) : !number.IsEmpty();
}

// A French form takes it without its country, a shop's first settings may have that.
static Stringx VatNumberOf(const NfRestaurantData& shop) {
    const Stringx number("|s", {shop.VatNumber});
    return IsFrench(shop) ? FrenchVat_WithoutCountry(number) : number;
}

bool NfRestaurantData_Differs(const NfRestaurantData& a, const NfRestaurantData& b) {
    // An empty number against a filled one is a difference here, unlike in
    // NfRestaurantData_AreTwoShops.
    return !Stringx("|s", {a.Siret}).IsSame(Stringx("|s", {b.Siret}).View()) ||
           !VatNumberOf(a).IsSame(VatNumberOf(b).View());
}

// A new till may not know its company yet, nor has each company both numbers.
bool NfRestaurantData_AreTwoShops(const NfRestaurantData& a, const NfRestaurantData& b) {
    const auto isKnown = [](const Stringx& number) {
        // Empty text and a row of zeros both count as unknown.
        return number.View().find_first_not_of('0') != std::string_view::npos;
    };
    const auto areTwo = [&](const Stringx& one, const Stringx& other) {
        return isKnown(one) && isKnown(other) && !one.IsSame(other.View());
    };
    // One pair of known, unequal numbers is enough, even if the other pair agrees.
    return areTwo(Text(a.Siret), Text(b.Siret)) || areTwo(VatNumberOf(a), VatNumberOf(b));
}

std::optional<ShopIdentity> NfRestaurantData_ForPaper() {
    NfRestaurantData data;
    // Without a readable record there is no identity at all, rather than one with empty fields.
    if (!NF525_ReadRestaurantData(data)) return {};
    return ShopIdentity{.Company = Text(data.Company),
                        .Address = Text(data.Address),
                        .PostalCode = Text(data.PostalCode),
                        .City = Text(data.City),
                        .Country = Text(data.Country),
                        .VatNumber = Text(data.VatNumber),
                        .NafCode = Text(data.NafCode),
                        .Siret = Text(data.Siret),
                        .Software = SoftwareRelease,
                        .Category = "B",
                        .Certificate = NF525_CertificateNumber(),
                        .BakeryMode = data.BakeryMode != 0};
}
