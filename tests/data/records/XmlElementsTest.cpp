/*
 * Compares the XML that Record_Xml makes of items, payments, customers and cards with the text
 * expected. The records start zeroed and get only the fields a test is about, so whatever else
 * appears in the text would be a mistake. Short records are compared whole, longer ones by
 * searching for a piece.
 */
#include "data/records/XmlElements.h"
#include "data/cards/CardBalances.h"
#include "data/items/PluRecord.h"
#include "data/records/Cards.h"
#include "data/records/Customers.h"
#include "data/records/Payments.h"

#include <gtest/gtest.h>

namespace {

// The template takes the field as an array, so a plain pointer does not compile here.
template<size_t K> void Put(char (&field)[K], const char* text) { Stringx(text).CopyTo(field, '\0'); }

TEST(XmlElements, TellOnlyWhatARecordHas) {
    PluRecord item{};
    Put(item.Description, "Fish & chips");
    item.GroupIndex = 3;
    item.DeptIndex = 900;
    // The closing tag is left off so that the second check can put more elements before it.
    const std::string plain = "<qnd:Plu qnd:PluType=\"Plu\">\n\t<qnd:UniqueId>5</qnd:UniqueId>\n"
                              "\t<qnd:Description>Fish &#38; chips</qnd:Description>\n"
                              "\t<qnd:GroupIndex>3</qnd:GroupIndex>\n\t<qnd:DeptIndex>900</qnd:DeptIndex>\n";
    EXPECT_EQ(Record_Xml(5, item), plain + "</qnd:Plu>\n");
    // The 2 itself is not told: Stock gives an empty element just as OpenPrice does with 1.
    item.Stock = 2;
    item.OpenPrice = 1;
    EXPECT_EQ(Record_Xml(5, item), plain + "\t<qnd:Stock/>\n\t<qnd:OpenPrice/>\n</qnd:Plu>\n");

    PaymentRecord payment{};
    Put(payment.Name, "Lunch");
    payment.Company = 1;
    payment.Price = 700;
    EXPECT_EQ(Record_Xml(20, payment), "<qnd:Paym qnd:Type=\"TicketLunch\">\n\t<qnd:UniqueId>20</qnd:UniqueId>\n"
                                       "\t<qnd:Description>Lunch</qnd:Description>\n"
                                       "\t<qnd:Amount>7,00</qnd:Amount>\n</qnd:Paym>\n");
}

TEST(XmlElements, CustomersHaveTheirAccount) {
    CustomerRecord customer{};
    Put(customer.FullName, "Rossi");
    Put(customer.Telephone3, "555");
    customer.VatCollectability = 3;
    // No balance is not the same as a balance of 0: without one the element is missing, with 0 it
    // reads 0,00.
    const std::string without = Record_Xml(9, customer, {});
    EXPECT_EQ(without.find("AccountBalance"), std::string::npos);
    // Only the third telephone field is filled, and its number must still be found.
    EXPECT_NE(without.find("\t<qnd:Tel>555</qnd:Tel>\n"), std::string::npos);
    EXPECT_NE(without.find("\t<qnd:EsigibilitaIVA>S</qnd:EsigibilitaIVA>\n</qnd:Customer>"), std::string::npos);
    EXPECT_NE(Record_Xml(9, customer, 0).find("<qnd:AccountBalance>0,00<"), std::string::npos);
}

TEST(XmlElements, ACardThatLogsInKeepsItsCode) {
    CardRecord card{};
    Put(card.Code, "C-1");
    CardBalance balance{};
    balance.Amount = 1500;
    balance.Points = 12;
    // Amount and points go in with every type, yet the Function card must end right after its
    // code. 1500 comes out as 15,00, and the Waiter card shows stars in place of C-1.
    const std::pair<CardType, const char*> cases[] = {{CardType::Function, "C-1</qnd:UniqueCode>\n</qnd:Card>"},
                                                      {CardType::CashLess, "<qnd:CardAmount>15,00<"},
                                                      {CardType::Fidelity, "<qnd:Points>12<"},
                                                      {CardType::Waiter, "<qnd:UniqueCode>***<"}};
    for (const auto& [type, part] : cases) {
        card.Type = type;
        EXPECT_NE(Record_Xml(1, card, balance).find(part), std::string::npos) << part;
    }
}

} // namespace
