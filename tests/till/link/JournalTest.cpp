// A document of one till is corrected at the other one.
#include "till/link/LinkedTills.h"

#include "core/file/DataFolders.h"
#include "core/file/Folder.h"
#include "data/records/Payments.h"
#include "journal/reader/Lookup.h"
#include "net/client/Requests.h"
#include "till/Books.h"
#include "till/TableHand.h"
#include "till/link/Staff.h"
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

TEST(LinkedJournal, TheServerMailsForItsClient) {
    LinkedTills shop;
    SignOnAndSell(shop.Client, "1234", "Noisette");
    shop.Server.Do([](Till& till) { Books_Of(till); });
    shop.Client.Do([](Till& till) {
        constexpr Point saveCustomer{850, 730};
        till.Do([] { EXPECT_TRUE(PosLink_EmailWorker(false) && PosLink_EmailWorker(true)); });
        Choose(till, "Noisette");
        till.TouchButton(Zone::Mail);
        till.Type("guest@example.org\r");
        till.TouchAt(saveCustomer);
    });
    shop.Server.Until([] { return Folder_Entries(DataRoot() + "\\Dati\\EmailDoc\\*.head", Look::Files).size() == 1; });
}

// The client's power goes at one of its next changes of the disk.
class ReopeningAtAClientCutShort : public testing::TestWithParam<int> {};

TEST_P(ReopeningAtAClientCutShort, TheBillIsSoldOrOpen) {
    LinkedTills shop;
    SignOnAndSell(shop.Client, "1234", "Noisette");
    shop.Server.Do([](Till& till) { Books_Of(till); });
    shop.Client.Do([](Till& till) {
        Choose(till, "Noisette");
        till.TouchButton(Zone::Reopen);
    });
    shop.Client.DoUntilKilled([steps = GetParam()](Till& till) {
        const DiskThatFails disk(steps);
        till.Type("7\r");
        raise(SIGKILL);
    });
    shop.Client.Start();
    Staff::WaitForLink(shop.Client);
    shop.Server.Do([](Till& till) { EXPECT_EQ(Books_Of(till).Paid + Table_Total(till, 7), Staff::Noisette); });
}

INSTANTIATE_TEST_SUITE_P(Till, ReopeningAtAClientCutShort, testing::Values(2, 8, 16));

} // namespace
