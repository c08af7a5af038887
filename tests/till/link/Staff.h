// What the staff do at either of two linked tills.
#pragma once

#include "bill/BillDesk.h"
#include "bill/TrackStore.h"
#include "data/keys/KeyPages.h"
#include "data/records/Documents.h"
#include "data/records/Waiters.h"
#include "history/DocumentActions.h"
#include "link/ServerLink.h"
#include "link/protocol/LockList.h"
#include "link/protocol/SessionCommands.h"
#include "platform/Paths.h"
#include "till/Books.h"
#include "till/Serving.h"
#include "till/link/LinkedTills.h"
#include "zones/Screens.h"

#include <fstream>

namespace Staff {

constexpr uint32_t Table4 = 4, Table5 = 5, Table6 = 6, Cash = 1, Receipt = 1, PreBill = 2;
constexpr int32_t Noisette = 210, Cappuccino = 420;
constexpr const char *Manager = "1234", *Waitress = "2222";
constexpr Point FirstLine{150, 49}, SecondLine{150, 77}; // of the bill on the screen

// Also when it has not yet noticed that it lost its server.
inline void WaitForLink(TillProcess& at) {
    at.Until([] { return Server().Ask<Net::Ping>().has_value(); });
    at.Do([](Till& till) {
        while (till.Shows("Waiting For") || till.Shows("being closed")) continue;
    });
}

inline void SellWithoutPaper(LinkedTills& shop) {
    for (TillProcess* at : {&shop.Server, &shop.Client})
        at->Do([] {
            CDocumentCursor form;
            EXPECT_TRUE(form.Read(Receipt));
            form.Record.DisablePrinting = 1;
            EXPECT_TRUE(form.Write());
        });
}

inline void SignOn(TillProcess& at, const char* code) {
    at.Do([=](Till& till) {
        till.Type(std::string(code) + '\r');
        ASSERT_EQ(till.Screen(), Screens::Sales);
        EXPECT_FALSE(till.HasBox());
    });
}

// What is touched while the till waits for its server doesn't count. Whoever reads so touches again.
inline void TouchUntil(Till& till, bool showsTables, Command key, uint32_t value) {
    const auto isDone = [&] {
        return till.HasBox() || till.Screen() != Screens::Sales ||
               (till.Records().KeyPage.Kind == PageKind::Rooms) == showsTables;
    };
    for (int touches = 0; touches < 5 && !isDone(); touches++) {
        till.TouchKey(key, value);
        while (till.Shows("did not count")) continue;
    }
}

inline void OpenTable(Till& till, uint32_t table) {
    TouchUntil(till, true, Command::LinkPage, KeyPage::CurrentRoom);
    TouchUntil(till, false, Command::Track, table);
}

inline void Order(TillProcess& at, uint32_t table, const char* item, const char* paidNow = nullptr) {
    at.Do([=](Till& till) {
        OpenTable(till, table);
        till.TouchText(item);
        if (paidNow) till.TouchDigits(paidNow), till.TouchKey(Command::Payment, Cash);
        till.TouchKey(Command::Done);
        EXPECT_FALSE(till.HasBox());
    });
}

inline void Pay(Till& till) {
    till.TouchKey(Command::Payment, Cash);
    till.TouchKey(Command::Document, Receipt);
}

inline void LetWaitressGiveAway() {
    CWaiterCursor waiter;
    waiter.Read(2);
    waiter.Record.Offer = 1;
    EXPECT_TRUE(waiter.Write());
}

inline void GiveAwayFirstLine(Till& till) {
    constexpr Point onTheHouse{575, 125};
    till.TouchAt(FirstLine);
    Serving(till, "").Post(Command::Offer);
    till.TouchAt(onTheHouse);
}

inline void EraseBill(uint32_t table) { // on the till's own thread
    TrackRecord bill{};
    EXPECT_TRUE(Track_Load(0, static_cast<uint16_t>(table), bill) && Bills().Void(bill));
}

inline void ChangePaymentTo(uint16_t payment, ListedDocument sale) { // also there
    PaymentChange change = PaymentChange::Of(sale.Bill, 1);
    change.Lines.at(0).NewPayment = payment;
    change.Settle();
    EXPECT_TRUE(Document_ChangePayments(sale, change));
}

inline int32_t TotalOf(uint32_t table) { // as this till has it, once the kitchen has it; -1: no such bill
    TrackHeader bill;
    if (TableLocks.IsHeld({0, static_cast<uint16_t>(table)})) return -2;
    if (!Track_LoadHeader(0, static_cast<uint16_t>(table), bill)) return -1;
    return bill.OnServer ? -2 : bill.RunningTotal;
}

inline void BothSee(LinkedTills& shop, uint32_t table, int32_t total) {
    for (TillProcess* till : {&shop.Client, &shop.Server}) till->Until([=] { return TotalOf(table) == total; });
}

inline int TimesOn(const std::vector<std::string>& sheets, std::string_view text) {
    return static_cast<int>(std::ranges::count_if(sheets, [&](auto& sheet) { return sheet.find(text) != sheet.npos; }));
}

inline int DrawerOpened() { // of this till, so far
    std::ifstream events(Root_Folder() + "/host/devices/events.txt");
    int times = 0;
    for (std::string line; std::getline(events, line);) times += line.find("line 3 high") != line.npos;
    return times;
}

// Of the tests that are done twice: the cable goes, or a till's power.
inline std::string NameOfCut(const testing::TestParamInfo<bool>& one) { return one.param ? "Power" : "Cable"; }

} // namespace Staff
