// Bills that go to the rooms of a hotel, through the server.
#include "till/link/Staff.h"

#include "Eventually.h"
#include "FakeFtp.h"
#include "Repeats.h"
#include "bill/ChronoFiles.h"
#include "bill/VatTotals.h"
#include "core/DateTime.h"
#include "data/accounts/Accounts.h"
#include "data/items/PluCursor.h"
#include "data/promotions/PromotionRules.h"
#include "data/records/Customers.h"
#include "data/records/Devices.h"
#include "data/records/FtpRecord.h"
#include "data/system/SetupRecord.h"
#include "fiscal/files/GenericData.h"
#include "fiscal/store/DocumentStore.h"
#include "history/Reopening.h"
#include "journal/reader/Lookup.h"
#include "link/protocol/BillCommands.h"
#include "net/client/BillNews.h"
#include "net/server/OpenBills.h"
#include "net/server/PosServer.h"
#include "reports/Books.h"
#include "till/CustomerDesk.h"
#include "till/TableHand.h"
#include "till/reports/Manager.h"
#include "zones/HotelChargeZones.h"
#include "zones/JournalBrowserZones.h"
#include "zones/SplitKeys.h"

namespace {

using namespace Staff;

// Later calls change the server's account alone, since it is the server that talks to the hotel.
// Another port is enough to make the hotel vanish or come back.
void ConnectHotel(TillProcess& at, uint16_t port) {
    at.Do([=] {
        DeviceRecord device{};
        device.Enabled = 1;
        device.Type = DeviceType::Hotel;
        device.Driver = 1;
        device.Document = PreBill; // the guest signs it
        FtpRecord account{port, "127.0.0.1", "till", "right", "", {}, 0};
        EXPECT_TRUE(Table_Write(1, device) && TableRec_Write(HotelAccountPage, HotelAccount, RoomOf(account)));
    });
}

// Both tills charge the rooms of one hotel, and the manager is at the client.
struct HotelShop : LinkedTills {
    HotelShop() {
        // The literal is in two parts because a hex escape takes every hex digit that follows:
        // "\xBF12" would be read as one number. The first cells of a line are room, first name and
        // last name, so "Lee" is in room 12.
        Hotel.Put("/home/Rack.txt", "\xEF\xBB\xBF" // in front of UTF-8
                                    "12;Ann;Lee;Half board;2 nights;VIP;;;;\r\n14;Bob;Ray;;;;;;;\r\n");
        for (TillProcess* till : {&Server, &Client}) ConnectHotel(*till, Hotel.Port());
        SignOn(Client, Manager);
    }
    // Each order adds one line break, so the tests count '\n' in this text to learn how many
    // orders the hotel was sent.
    std::string Tickets() {
        std::string all;
        for (const std::string& name : Hotel.Names("/home/"))
            if (name.ends_with(".tic")) all += Hotel.File(name);
        return all;
    }
    // The seventh column holds the amount, and a credit has a minus: 2.10 and -2.10 add up to 0.
    // Rounding comes before the cast, which would otherwise cut 209.99... down to 209.
    int32_t Charged() {
        int32_t cents = 0;
        std::istringstream lines(Tickets());
        for (std::string line, cell; std::getline(lines, line);) {
            if (line.find('\t') == line.npos) continue; // the end of the one before
            std::istringstream cells(line);
            for (int column = 1; column <= 7; column++) std::getline(cells, cell, '\t');
            cents += static_cast<int32_t>(std::lround(std::stod(cell) * 100));
        }
        return cents;
    }

    FakeFtp Hotel;
};

// The walk goes on as long as the callback returns true, so all documents are seen and those of
// other kinds are just left out of the sum.
int32_t SignedAs(FiscalKind kind) {
    int32_t cents = 0;
    FiscalDocuments_Walk([&](const DocumentLines& document) {
        if (document.Kind() == kind) cents += Csv_Amount(document.Fields()[FiscalColumn::DocumentTotal]);
        return true;
    });
    return cents;
}

// The bill must be open already. The touch on "Lee" picks room 12, and any box that comes up after
// the charge is left for the caller to check or answer.
void ChargeRoom(Till& till) {
    Function(till, Command::Hotel);
    till.TouchText("Lee");
    KeepPicture(till, "hotel-rooms");
    till.TouchButton(HotelChargeZones::Charge);
}

TEST(TwoTills, AClientChargesARoomOnceAndOnlyWhenTheHotelTakesIt) {
    HotelShop shop;
    Order(shop.Client, Table4, "Noisette");
    shop.Client.Do([](Till& till) {
        OpenTable(till, Table4);
        // The copy is taken before the charge, while the bill still has its rows, to be sent a
        // second time below.
        TrackRecord again = till.Records().Bill;
        ChargeRoom(till);
        EXPECT_FALSE(till.HasBox() || till.Shows("To pay"));
        till.Do([&] { // as a till that has not heard the answer
            std::ranges::copy("12", again.RoomText);
            again.EntryTerminal = ::Setup().PosNumber;
            // The watch is set up before the request goes out, so that the news of the bill can't
            // slip by before anybody waits for it.
            BillWatch watch({0, Table4});
            Server().Send<Net::BillClosed>({Table4, 0, 1, again.CurrentOperator, 0, 0}, again);
            watch.Wait();
        });
    });
    BothSee(shop, Table4, -1);
    shop.Client.Do([](Till& till) { EXPECT_EQ(TimesOn(Books_Of(till).Receipts, "12 Ann Lee"), 1); });
    const std::string tickets = shop.Tickets();
    // The bill was closed twice, but a single line at the hotel shows that the second request
    // charged nothing.
    EXPECT_EQ(std::ranges::count(tickets, '\n'), 1);
    EXPECT_NE(tickets.find("\t12\t"), tickets.npos) << tickets;
    EXPECT_NE(tickets.find("\t2.10\t"), tickets.npos) << tickets;
    // The journal entry may come after the tills see the table empty, so this waits for it instead
    // of checking at once.
    shop.Server.Until([] {
        const auto newest = JournalList_Fill(Journal::Main, 1);
        return !newest.empty() && newest[0].Bill.HotelOrderNumber && newest[0].Bill.RunningTotal == Noisette;
    });

    Order(shop.Client, Table5, "Cappuccino");
    // This list has no byte order mark, starts with a line of empty cells and has a name beyond
    // ASCII. The empty line must not take up the first place, which is touched below.
    shop.Hotel.Put("/home/Rack.txt", ";;;;;;;;;\r\n12;Zo\xC3\xA9;Lee;Half board;;;;;;\r\n");
    shop.Client.Do([](Till& till) {
        OpenTable(till, Table5);
        till.TouchKey(Command::Payment, 3);
        Function(till, Command::Hotel);
        EXPECT_TRUE(till.HasBox()) << "the hotel would charge what the card has paid";
        till.Answer(true);
        till.TouchAt(SecondLine); // the card is taken back
        till.TouchKey(Command::Clear);
        Function(till, Command::Hotel);
        till.TouchAt({100, 130}); // the first of the list, which a spreadsheet began with an empty line
        EXPECT_TRUE(till.Shows("Half board") && till.Shows("Zoé Lee"));
    });
    // The hotel goes away only now, after the guest was picked from its list. The charge then
    // fails, and the bill must still be there to be paid.
    ConnectHotel(shop.Server, 1); // where nobody answers
    shop.Client.Do([](Till& till) {
        till.TouchButton(HotelChargeZones::Charge);
        while (till.HasBox()) till.Answer(true);
        Pay(till);
    });
    BothSee(shop, Table5, -1);
    // The Noisette on the room isn't part of what was paid, so only the Cappuccino counts.
    shop.Server.Do([](Till& till) { EXPECT_EQ(Books_Of(till).Paid, Cappuccino); });
}

// Returns once neither till sees a bill at Table4, so it can be called again at once for the next
// guest.
void ChargeNoisette(LinkedTills& shop, bool isAtServer = false) {
    TillProcess& at = isAtServer ? shop.Server : shop.Client;
    Order(at, Table4, "Noisette");
    at.Do([](Till& till) {
        OpenTable(till, Table4);
        ChargeRoom(till);
        Books_Of(till);
    });
    BothSee(shop, Table4, -1);
}

// Stops where the till asks for a table: the caller has to type its number and '\r' before
// anything is moved.
void ReopenNoisette(Till& till) { // at the table that is typed next
    TouchUntil(till, true, Command::LinkPage, KeyPage::CurrentRoom);
    till.TouchKey(Command::Bills);
    till.TouchText("H-");
    EXPECT_TRUE(till.Shows("Noisette"));
    till.TouchButton(JournalBrowserZones::Reopen);
}

TEST(TwoTills, WhatAGuestPaysAfterAllLeavesHisRoom) {
    HotelShop shop;
    // Two charges that look the same, from the same table, are in the journal. Reopening one must
    // fetch the history of that one alone.
    for (int guest = 0; guest < 2; guest++) ChargeNoisette(shop);
    shop.Client.Do([](Till& till) {
        ReopenNoisette(till);
        till.Type("4\r");
        EXPECT_FALSE(till.HasBox());
        till.Do([] {
            const ChronoList history = Chrono_Load(BillKey{0, Table4});
            EXPECT_EQ(std::ranges::count(history, ChronoCode::RowAdded, &ChronoRecord::Code), 1) << "the other guest's";
        });
        Pay(till);
    });
    BothSee(shop, Table4, -1);
    shop.Server.Do([](Till& till) { EXPECT_EQ(Books_Of(till).Paid, Noisette); });
    const std::string tickets = shop.Tickets();
    // The hotel's first entry stays, and the credit is a line of its own with the negative amount.
    EXPECT_NE(tickets.find("\t-2.10\t"), tickets.npos) << tickets;
}

// The bar is the server's own till.
TEST(TwoTills, TheReceptionFindsWhatTheBarHasCharged) {
    HotelShop shop;
    SignOn(shop.Server, Waitress);
    shop.Server.Do([](Till& till) {
        // No table is opened first: this is a direct sale, and it gets one only when the client
        // reopens it at table 4.
        till.TouchText("Noisette");
        ChargeRoom(till);
        EXPECT_FALSE(till.HasBox());
        Books_Of(till);
    });
    shop.Client.Do([](Till& till) {
        ReopenNoisette(till);
        till.Type("4\r");
        EXPECT_FALSE(till.HasBox());
        Pay(till);
    });
    BothSee(shop, Table4, -1);
    // The charge of 210 cents and its credit of the same amount cancel out.
    EXPECT_EQ(shop.Charged(), 0);
    shop.Server.Do([](Till& till) {
        EXPECT_EQ(Books_Of(till).Paid, Noisette);
        // The charge was counted for the waitress at the server, and taking it back at the client
        // must reduce her figures, not those of the manager who did it.
        EXPECT_EQ(Counted(StatOf(2, WaiterItem::HotelCharge)), "0 x 0");
    });
}

struct ReopenedRoom : testing::TestWithParam<std::tuple<bool, bool>> {};

// The cable goes, or the server's power, at each frame in turn.
TEST_P(ReopenedRoom, OwesWhatTheGuestDoesNotPayHere) {
    const auto [killsServer, isChargedThere] = GetParam();
    HotelShop shop;
    bool isSignedOn = false; // at the server
    int32_t open = 0, rounds = 0;
    // Each round lets one more frame pass before the cut, so that the exchange is broken at a
    // different place every time.
    for (int frame = Repeats(2, 0); frame <= Repeats(4, 99) && !HasFailure(); frame++) {
        // A fresh table for each round keeps a bill that stayed open from being mixed up with the
        // next one.
        const uint32_t table = 101 + static_cast<uint32_t>(frame);
        // The exchange signs on in the first round only, unless the server was killed in between:
        // the flag is cleared below in that case, as the restarted till has nobody signed on.
        if (isChargedThere && !std::exchange(isSignedOn, true)) SignOn(shop.Server, Waitress);
        ChargeNoisette(shop, isChargedThere);
        rounds++;
        shop.Client.Do(ReopenNoisette);
        // Armed after the bill was found in the journal and before the table is typed, so that the
        // frames counted are those of the move itself.
        shop.CutAfter(frame, killsServer);
        isSignedOn &= !killsServer;
        shop.Client.Do([=](Till& till) {
            till.Type(std::to_string(table) + '\r');
            while (till.HasBox()) till.Answer(true);
        });
        const bool wasCut = shop.WasCut();
        WaitForLink(shop.Client);
        shop.Client.Do([](Till& till) {
            if (till.Screen() == Screens::JournalBrowser) till.Touch(JournalBrowserZones::Back);
            if (till.Records().Bill.RowCount) till.TouchKey(Command::Done);
            till.Do([] { EXPECT_TRUE(Reopening_Finish()); }); // as the start page does
        });
        // A bill that reached the table adds its 210 cents, one that stayed on the room adds
        // nothing.
        open += shop.Server.Ask([=](Till& till) { return Table_Total(till, table); });
        // Whatever the cut left behind, each Noisette is either on the room or open at a table.
        // After three rounds with one of them moved, 630 - 210 = 420 must be charged.
        EXPECT_EQ(shop.Charged(), rounds * Noisette - open) << frame;
        // The move was over before that many frames had passed, so a higher number would cut
        // nothing either.
        if (!wasCut) break;
    }
    // Without at least one bill moved, the sums above would agree although nothing had been
    // reopened.
    EXPECT_GT(open, 0);
    shop.Server.Do([=] { EXPECT_EQ(SignedAs(FiscalKind::MovedByServer), open) << "the books tell of it"; });
}

// Four runs: the cable or the server goes, and the bill was charged at the client or at the
// server.
INSTANTIATE_TEST_SUITE_P(TwoTills, ReopenedRoom, testing::Combine(testing::Bool(), testing::Bool()));

TEST(TwoTills, AGuestIsChargedWhatHeWouldPayHere) {
    HotelShop shop;
    shop.Client.Do([] {
        CPromotionCursor promotion;
        promotion.Record = {"Happy hour", 1, 1, 0, 0x7F, 101, 1231, 0, 2359, 0, 0, {}, 0};
        ASSERT_TRUE(promotion.Write(1) && PromotionRules_Save({PromotionRule_Parse("1;X;P105Q=3;Om1;").value()}));
        Serving::ProgramDrinkCard();
    });
    shop.Client.Do([](Till& till) {
        till.TouchText("Coffee");
        Serving(till, "").Post(Command::Item, Serving::DrinkCard); // he must drink for so much
        till.TouchText("Cappuccino");
        ChargeRoom(till);
        till.TouchText("Coffee");
        // Three Cappuccinos under the rule for a quantity of three: two of them are paid, 840
        // cents.
        till.TouchDigits("3");
        till.TouchText("Cappuccino");
        ChargeRoom(till);
        till.TouchText("Coffee");
        till.TouchText("Cappuccino");
        till.Type("$07002022\r");              // always gets 5 % off
        till.Records().Bill.AccountCharge = 1; // but his account has refused it
        ChargeRoom(till);
        EXPECT_FALSE(till.HasBox());
        OpenTable(till, Table5);
        till.TouchText("Coffee");
        till.TouchDigits("2");
        till.TouchText("Cappuccino");
        till.TouchKey(Command::Document, PreBill); // which he may have paid
        // The rule changes while the bill is open. The two Cappuccinos ordered before and the one
        // added after are all charged at half price.
        till.Do([] { EXPECT_TRUE(PromotionRules_Save({PromotionRule_Parse("1;X;P0Q=1;%*50;").value()})); });
        OpenTable(till, Table5);
        till.TouchText("Coffee");
        till.TouchText("Cappuccino");
        ChargeRoom(till);
        Books_Of(till);
    });
    // With a Cappuccino at 420 cents: 2000 for the card with the drink taken on it, 840 for two
    // out of three, 399 for one less 5 %, and 630 for three at half price, 3869 in all.
    EXPECT_EQ(shop.Charged(), 2000 + 2 * Cappuccino + 399 + 3 * Cappuccino / 2);
    shop.Server.Do([] {
        // The customer's discount counts, but his account must not be charged as well as the room.
        EXPECT_TRUE(CustomerAccount_ListBalances().empty());
        EXPECT_EQ(Counted(StatOf(1, WaiterItem::QuickErased)), "1 x 420");
    });
}

// Of an order's file: its sums by rate, which stand at these columns of each line.
std::map<std::string, int> SumsByRate(const std::string& file, std::span<const std::pair<int, int>> columns) {
    std::map<std::string, int> sums;
    std::istringstream lines(file);
    for (std::string line, cell; std::getline(lines, line);) {
        std::vector<std::string> cells;
        for (std::istringstream row(line); std::getline(row, cell, '\t');) cells.push_back(cell);
        // The number of cells is tested before any is read, which passes over short lines. Amounts
        // of zero are left out, or an unused rate would add an entry that the other file lacks.
        for (const auto& [rate, amount] : columns)
            if (cells.size() > 18 && std::stod(cells[amount]) != 0)
                sums[cells[rate]] += static_cast<int>(std::lround(std::stod(cells[amount]) * 100));
    }
    return sums;
}

TEST(TwoTills, ARoomsArticlesHaveTheVatOfItsTicket) {
    constexpr uint16_t moreau = 11;
    HotelShop shop;
    // Prices and rates must be the same in both processes: the client makes the bill, and the
    // server sends it to the hotel.
    for (TillProcess* till : {&shop.Server, &shop.Client})
        till->Do([] {
            CPluCursor dessert; // of the set menu
            EXPECT_TRUE(dessert.Read(1107));
            dessert.Record.SetTaxIndex(0, 1);
            EXPECT_TRUE(dessert.Write());
            CPluCursor voucher;
            EXPECT_TRUE(voucher.Read(105));
            voucher.Record.TaxFree = 1;
            EXPECT_TRUE(voucher.Write());
            CCustomerCursor company;
            EXPECT_TRUE(company.Read(moreau));
            company.Record.TaxIndex = 2; // 5,5 % in place of 10
            EXPECT_TRUE(company.Write());
            Serving::ProgramDrinkCard();
        });
    shop.Client.Do([](Till& till) {
        Serving clerk(till, "");
        clerk.Sell("Menus", "Plateau");
        ChargeRoom(till);
        EXPECT_FALSE(till.HasBox());
        clerk.Sell("Coffee", "Cappuccino");
        till.TouchText("Noisette");
        clerk.Post(Command::Customer, moreau);
        ChargeRoom(till);
        EXPECT_FALSE(till.HasBox());
        clerk.Post(Command::Item, Serving::DrinkCard); // what he doesn't drink of it is charged
        clerk.Sell("Coffee", "Noisette");
        ChargeRoom(till);
        EXPECT_FALSE(till.HasBox());
    });
    std::string articles;
    for (const std::string& name : shop.Hotel.Names("/home/"))
        if (name.ends_with(".art")) articles += shop.Hotel.File(name);
    // A ticket's line has room for two rates, each with its amount, while an article has just one.
    // That is why the first list has two pairs.
    constexpr std::pair<int, int> ofTicket[] = {{8, 10}, {12, 14}}, ofArticle[] = {{11, 13}};
    const auto sums = SumsByRate(shop.Tickets(), ofTicket);
    // The count makes sure that there is something to compare, since two empty maps would be equal
    // too.
    EXPECT_EQ(sums.size(), 4u) << shop.Tickets();
    EXPECT_EQ(SumsByRate(articles, ofArticle), sums) << articles;
}

// The server's clock is a little ahead, so that each charge seems to be older than the one before.
TEST(TwoTills, GuestsWhoHaveTheSameAreEachOnTheirRoom) {
    HotelShop shop;
    for (TillProcess* till : {&shop.Client, &shop.Server}) {
        // The comparison gives 0 for the client and 1 for the server, so their clocks stand at
        // 12:00:00 and 12:01:00.
        const uint32_t minute = till == &shop.Server;
        till->Do([=] {
            PackedClock noon = Clock_ReadPacked();
            noon.Hour = 12;
            noon.Minute = minute;
            noon.Second = 0;
            EXPECT_TRUE(Clock_SetPacked(noon));
        });
    }
    shop.Client.Do([](Till& till) {
        OpenTable(till, Table4);
        for (int guest = 0; guest < 2; guest++) till.TouchText("Noisette");
        till.TouchKey(Command::Done);
        OpenTable(till, Table4);
        till.TouchKey(Command::Store);
        // Each round moves one of the two Noisettes to a part of the bill and charges that part,
        // so the same room gets two orders that look the same.
        for (int guest = 0; guest < 2; guest++) {
            till.TouchText("Noisette");
            till.TouchButton(SplitKeys::MoveToPart);
            till.TouchKey(Command::LinkPage);
            ChargeRoom(till);
        }
        ReopenNoisette(till);
        till.Type("5\r");
        ChargeRoom(till);
    });
    BothSee(shop, Table5, -1);
    // Two charges, one credit for the reopened bill and its new charge: 210 + 210 - 210 + 210 =
    // 420.
    EXPECT_EQ(shop.Charged(), 2 * Noisette);
}

// Atomic because one thread sets it and another reads it. The test's own process has a separate
// copy, so the value must be fetched through Ask.
std::atomic<bool> HasAnswer = false; // in the client's process

TEST(TwoTills, TheKitchenDoesNotWaitForTheHotel) {
    HotelShop shop;
    SignOn(shop.Server, Waitress);
    // The system completes connections to a listening socket by itself, so the server gets through
    // to this port and then waits for a greeting that doesn't come.
    const TcpListener silent({{127, 0, 0, 1}, 0});
    // The guest is picked while the real hotel still answers, because the list of rooms comes from
    // there too.
    shop.Client.Do([](Till& till) {
        till.TouchText("Noisette");
        Function(till, Command::Hotel);
        till.TouchText("Lee");
    });
    ConnectHotel(shop.Server, silent.Port());
    shop.Client.Do([](Till& till) {
        // The touch lasts as long as the charge does. On a detached thread it leaves Do free to
        // return, and the test can go on meanwhile.
        std::thread([&till] {
            till.TouchButton(HotelChargeZones::Charge);
            HasAnswer = true;
        }).detach();
    });
    // A listener becomes readable when a connection is pending, which tells that the charge has
    // got as far as the hotel.
    ASSERT_TRUE(Eventually([&] {
        shop.Server.Do([](Till&) { Thread_Sleep(50); }); // meanwhile the cable carries
        return Socket_Wait(silent.Handle(), SocketReady::ToRead, 0);
    }));
    Order(shop.Server, Table5, "Cappuccino");
    shop.Server.Until([] { return TotalOf(Table5) == Cappuccino; });
    // The charge must still be under way here, otherwise the order might have got through only
    // after it had ended.
    EXPECT_FALSE(shop.Client.Ask([](Till&) { return int{HasAnswer}; }));
}

// Waits for the server to have the order, since the tests that use this go on to load the bill
// there.
void OrderNoisette(LinkedTills& shop) {
    Order(shop.Client, Table4, "Noisette");
    shop.Server.Until([] { return TotalOf(Table4) == Noisette; });
}

// To be called in the server's process, once the order has arrived. The literal is copied with its
// closing zero, which ends the room's text.
TrackRecord NoisetteForRoom12() {
    TrackRecord bill{};
    EXPECT_TRUE(Track_Load(0, Table4, bill));
    std::ranges::copy("12", bill.RoomText);
    return bill;
}

// As when the power has gone before the bill was closed.
TEST(TwoTills, AnOrderThatTheHotelHasIsNotSentAgain) {
    HotelShop shop;
    OrderNoisette(shop);
    shop.Server.Do([] {
        TrackRecord bill = NoisetteForRoom12();
        // Both copies come from the bill as it was before it had an order number, so the second
        // one doesn't know that it has been sent.
        TrackRecord first = bill, again = bill;
        EXPECT_EQ(HotelPlugin_PostTrack(first), HotelResult::Sent);
        EXPECT_EQ(HotelPlugin_PostTrack(again), HotelResult::Sent);
        // The same number shows that the second call recognised the order that was there and made
        // no new one.
        EXPECT_EQ(+again.HotelOrderNumber, +first.HotelOrderNumber);
        EXPECT_EQ(HotelPlugin_ChargeTrack(again, true), HotelResult::Sent);
        EXPECT_EQ(HotelPlugin_PostTrack(bill), HotelResult::Sent) << "he wants it on his room after all";
    });
    EXPECT_EQ(shop.Charged(), Noisette);
    // Three lines for four calls: the charge, its credit and the new charge. The repeated post
    // added none, and 210 - 210 + 210 leaves one Noisette.
    EXPECT_EQ(std::ranges::count(shop.Tickets(), '\n'), 3);
}

// The power went before the till noted that the hotel has it, and the hotel is away at the next start.
TEST(TwoTills, AnOpenBillLeavesTheRoomOnceTheHotelAnswersAgain) {
    HotelShop shop;
    OrderNoisette(shop);
    shop.Server.Do([] {
        TrackRecord bill = NoisetteForRoom12();
        Track_StoreVatTotals(bill);
        // The day of the year comes first and a counter fills the last five digits: on day 32 this
        // gives 3,200,001.
        const uint32_t number = static_cast<uint32_t>(Date_DayOfYear(0, 0, 0)) * 100'000 + 1;
        EXPECT_TRUE(HotelPlugin_Ensure());
        // The order goes out directly, past the step that would note it on the bill. The hotel
        // then has a charge that the till knows nothing of.
        EXPECT_EQ(HotelPlugin_SendOrder(number, bill, false), HotelResult::Sent);
    });
    EXPECT_EQ(shop.Charged(), Noisette);
    ConnectHotel(shop.Server, 1); // where nobody answers
    shop.Server.Do([] {
        TrackRecord bill = NoisetteForRoom12();
        // The hotel can't be asked, so the matter stays open and must not be taken as settled.
        EXPECT_FALSE(HotelPlugin_FinishTrack(bill));
    });
    ConnectHotel(shop.Server, shop.Hotel.Port());
    shop.Client.Do([](Till& till) {
        OpenTable(till, Table4);
        Pay(till);
        till.TouchText("Noisette");
        Function(till, Command::Hotel);
    });
    EXPECT_EQ(shop.Charged(), 0);
    // One line for the charge and one for its credit: asking twice didn't take the amount off
    // twice.
    EXPECT_EQ(std::ranges::count(shop.Tickets(), '\n'), 2);
    shop.Server.Do([] { EXPECT_EQ(NfGenericData_Get().HotelAmount, 0); });
}

// Its line ends within an order and stays away: the guest pays here, and nobody asks for a room any more.
TEST(TwoTills, ASilentHotelForgetsHalfAnOrderOnceItAnswersAgain) {
    HotelShop shop;
    shop.Hotel.Put("/home/lock.off", "");
    int halfOrders = 0;
    // Each round lets one more command through before the line ends, so the order breaks off at
    // another point.
    for (int commands = Repeats(16, 0); commands < 60 && !HasFailure() && halfOrders < Repeats(1, 99); commands++) {
        Order(shop.Client, Table4, "Noisette");
        shop.Client.Do([](Till& till) {
            OpenTable(till, Table4);
            Function(till, Command::Hotel);
            till.TouchText("Lee");
        });
        // Armed after the room was chosen, so that fetching the list uses up none of the commands.
        shop.Hotel.HangUpAfter(commands, true);
        const bool isRefused = shop.Client.Ask([](Till& till) {
            till.TouchButton(HotelChargeZones::Charge);
            const bool hasBox = till.HasBox();
            while (till.HasBox()) till.Answer(true);
            if (hasBox) Pay(till);
            return int{hasBox};
        });
        // No box means that the whole order got through before the hang-up, and a later one would
        // not break it either.
        if (!isRefused) break;
        // Only rounds that left an amount at the hotel count. When the line ended earlier, there
        // was nothing to take back.
        halfOrders += shop.Charged() != 0;
        // A short pause makes the server try again soon. It is set back to a minute below, so that
        // no retry gets in between while the next round is being prepared.
        shop.Server.Do([] { HotelPauseMs = 50; });
        shop.Hotel.HangUpAfter(-1);
        // The amount must be gone and lock.off must be back as well: the sum alone could be zero
        // while the server is still at work there.
        EXPECT_TRUE(Eventually([&] {
            shop.Server.Do([](Till&) { Thread_Sleep(20); }); // meanwhile the cable carries
            return shop.Charged() == 0 && shop.Hotel.File("/home/lock.off") != "(missing)";
        })) << commands;
        shop.Server.Do([] { HotelPauseMs = 60'000; });
    }
    EXPECT_GT(halfOrders, 0);
}

TEST(TwoTills, WhoPaysHereIsNotOnHisRoomToo) {
    HotelShop shop;
    Order(shop.Client, Table4, "Noisette");
    shop.Client.Do([](Till& till) {
        OpenTable(till, Table4);
        std::ranges::copy("12", till.Records().Bill.RoomText); // as a power cut on the way there leaves it
        Pay(till);
    });
    BothSee(shop, Table4, -1);
    shop.Server.Do([](Till& till) { EXPECT_EQ(Books_Of(till).Paid, Noisette); });
    // The room's text on the bill alone charges nothing. Only what was sent to the hotel counts.
    EXPECT_EQ(shop.Charged(), 0);
}

// Nobody is left who would ask the hotel again.
TEST(TwoTills, ARoomIsChargedOnceWhenTheServersOwnTillLosesItsPower) {
    HotelShop shop;
    shop.Client.Do([](Till& till) { SignOff(till); });
    SignOn(shop.Server, Manager);
    int32_t due = 0;
    // Every round stops the disk at a later step of the charge, before, during or after the order
    // to the hotel.
    for (int step = Repeats(10, 0); step < Repeats(24, 50) && !HasFailure(); step += Repeats(3, 1)) {
        Order(shop.Server, Table4, "Noisette");
        due += Noisette;
        shop.Server.Until([] { return TotalOf(Table4) == Noisette; });
        shop.Server.Do([] { // the last charge was in the old year, whose numbers were higher
            SystemData_SetHotelOrderNumber(static_cast<uint32_t>(Date_DayOfYear(0, 0, 0) + 364) * 100'000 + 7);
        });
        shop.Server.DoUntilKilled([=](Till& till) {
            OpenTable(till, Table4);
            Function(till, Command::Hotel);
            till.TouchText("Lee");
            // Created once the guest is chosen, so that the steps are counted from the charge on.
            // It is not deleted because it has to stay in force until the process dies.
            till.Do([=] { new DiskThatFails(step); });
            till.TouchButton(HotelChargeZones::Charge);
        });
        shop.Server.Start();
        WaitForLink(shop.Server);
        SignOn(shop.Server, Manager);
        const int32_t paid = shop.Server.Ask([](Till& till) {
            OpenTable(till, Table4);
            // Rows are left only if the charge was not completed before the restart. The guest
            // then pays here instead.
            if (till.Records().Bill.RowCount) Pay(till);
            return Books_Of(till).Paid;
        });
        // Both sides add up over the rounds: one Noisette on the room and one paid make 210 + 210
        // = 420. A higher sum would be a guest charged twice, a lower one a bill lost.
        EXPECT_EQ(shop.Charged() + paid, due) << step;
    }
    const int32_t charged = shop.Charged();
    EXPECT_GT(charged, 0);
    shop.Server.Do([=] {
        // The signed documents and the stored total must include the charges that were completed
        // only after a restart.
        EXPECT_EQ(SignedAs(FiscalKind::ServerRequest), charged);
        EXPECT_EQ(NfGenericData_Get().HotelAmount, charged);
    });
}

struct LostAnswer : testing::TestWithParam<bool> {};

// A table, then a part of another one
TEST_P(LostAnswer, LeavesABillOnItsRoomOnce) {
    HotelShop shop;
    for (const uint32_t table : {Table4, Table5}) {
        shop.Client.Do([=](Till& till) {
            OpenTable(till, table);
            till.TouchText("Noisette");
            if (table == Table5) till.TouchText("Cappuccino");
            till.TouchKey(Command::Done);
            OpenTable(till, table);
            // Table5 holds a Noisette and a Cappuccino, and just the Noisette goes to the room.
            // The rest has to survive the lost answer.
            if (table == Table5) {
                till.TouchKey(Command::Store);
                till.TouchText("Noisette");
                till.TouchButton(SplitKeys::MoveToPart);
                till.TouchKey(Command::LinkPage);
            }
            Function(till, Command::Hotel);
            till.TouchText("Lee");
        });
        // At this point the server has handled the request, but the client can't know. Asking
        // again must not charge the room again.
        shop.CutAtAnswerTo(Net::BillClosed::Code, GetParam());
        shop.Client.Do([](Till& till) {
            till.TouchButton(HotelChargeZones::Charge);
            // The client sorts it out by itself once the link is back, without asking the user.
            EXPECT_FALSE(till.HasBox());
        });
        EXPECT_TRUE(shop.WasCut());
        WaitForLink(shop.Client);
    }
    EXPECT_EQ(shop.Charged(), 2 * Noisette);
    shop.Client.Do([](Till& till) {
        // Leaving the split brings back the rest of Table5, from which only the charged part may
        // be missing.
        till.TouchButton(SplitKeys::Leave);
        EXPECT_EQ(till.Records().Bill.RunningTotal, Cappuccino);
        EXPECT_EQ(Books_Of(till).Paid, 0) << "nobody has paid here";
    });
}

INSTANTIATE_TEST_SUITE_P(TwoTills, LostAnswer, testing::Bool(), NameOfCut);

} // namespace
