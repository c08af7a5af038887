// A document of one till is corrected at the other one.
#include "till/link/LinkedTills.h"

#include "data/records/Payments.h"
#include "journal/reader/Lookup.h"
#include "till/Books.h"
#include "till/TableHand.h"
#include "zones/JournalBrowserZones.h"
#include "zones/ListSelectionZones.h"

namespace {

using Zone = JournalBrowserZones;
constexpr uint32_t Receipt = 1;

void SignOnAndSell(TillProcess& at, const char* code, const char* item) {
    at.Do([=](Till& till) {
        till.Type(std::string(code) + '\r');
        till.TouchText(item);
        till.TouchKey(Command::Document, Receipt);
    });
}

void Choose(Till& till, const char* total) {
    till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
    till.TouchKey(Command::Bills);
    till.TouchText(total);
}

void Cancel(Till& till) {
    till.TouchButton(Zone::Mark);
    till.TouchButton(ListSelectionZones::New);
    till.Type("Mistake\r");
    till.TouchButton(ListSelectionZones::Ok);
    till.Touch(Zone::Back);
    EXPECT_FALSE(till.HasBox());
}

TEST(LinkedJournal, TheClientCancelsASaleOfTheServer) {
    LinkedTills shop;
    SignOnAndSell(shop.Server, "2222", "Cappuccino");
    SignOnAndSell(shop.Client, "1234", "Noisette");
    shop.Client.Do([](Till& till) {
        Choose(till, "4,20");
        EXPECT_TRUE(till.Shows("Cappuccino"));
        Cancel(till);
        EXPECT_NE(Books_Of(till).Receipts.back().find("(T1) Ticket 1/1"), std::string::npos);
    });
    shop.Server.Do([](Till& till) {
        EXPECT_EQ(Books_Of(till).Paid, 210);
        till.Do([] {
            const TrackRecord newest = JournalList_Fill(Journal::Main, 1).at(0).Bill;
            EXPECT_EQ(std::pair(+newest.Terminal, +newest.CloseStamp), std::pair(2, 2u))
                << "it bears the client's next number";
        });
    });
}

TEST(LinkedJournal, TheIssuerHearsOfEachChange) {
    LinkedTills shop;
    SignOnAndSell(shop.Client, "2222", "Noisette");
    shop.Server.Do([](Till& till) {
        till.Type("1234\r");
        Choose(till, "Noisette");
        till.TouchButton(Zone::Paid);
        till.TouchButton(Zone::Payments);
        till.TouchText("Card");
    });
    shop.Client.Until([] {
        const auto sold = Giornale_FindDocument(Journal::Main, {2, Receipt, 1});
        return sold && sold->Bill.Paid && sold->Bill.Row[1].Item == PaymentCard;
    });
    shop.Server.Do([](Till& till) { Cancel(till); });
    shop.Client.Until([] { return !Giornale_FindDocument(Journal::Main, {2, Receipt, 1}); });
}

} // namespace
