// A guest calls at one till, and the other one knows.
#include "till/link/LinkedTills.h"

#include "core/DateTime.h"
#include "data/records/ServiceRanges.h"
#include "link/Requests.h"
#include "link/ServerLink.h"
#include "sale/reservations/RangeTimes.h"
#include "sale/reservations/ReservationDesk.h"
#include "till/link/Staff.h"
#include "zones/ReservationEditorZones.h"
#include "zones/ReservationListZones.h"
#include "zones/ReservationsZones.h"

namespace {

// Written as YYMMDD like today's date, so that Later - 1 is still a real day, 991230.
constexpr uint32_t Later = 991231;

// With an empty book at() throws, so a missing reservation fails the test instead of reading past
// the end.
ReservationEntry TheOnlyOne() { return DayBook::OfAllDays().All.at(0); }

// Changes the first reservation in the book of that till, or makes a new one if the book is empty.
// The record as it was goes along to Reservation_Store, so the tests that use this keep to one
// reservation or change the first.
template<class F> void ChangeIt(TillProcess& at, F change) {
    at.Do([=] {
        const DayBook book = DayBook::OfAllDays();
        const ReservationEntry before = book.All.empty() ? ReservationEntry{} : book.All[0];
        ReservationEntry next = before;
        change(next.Record);
        EXPECT_TRUE(Reservation_Store(next, before.Record));
    });
}

void Book(TillProcess& at, uint16_t table) {
    ChangeIt(at, [=](ReservationRecord& booked) {
        booked.Date = Date_TodayYYMMDD();
        booked.Table = table;
    });
}

void BookTable4(TillProcess& at) { Book(at, Staff::Table4); }

// Waits until both tills have exactly these numbers, so a lost reservation and a doubled one both
// fail. It looks at today and Later alone: one on a third day goes unnoticed here.
void BothHave(LinkedTills& shop, size_t today, size_t later) {
    for (TillProcess* till : {&shop.Client, &shop.Server})
        till->Until([=] {
            return DayBook::Of(Date_TodayYYMMDD()).All.size() == today && DayBook::Of(Later).All.size() == later;
        });
}

TEST(LinkedReservations, AreMovedAndSeatedAtEitherTill) {
    LinkedTills shop;
    Staff::SignOn(shop.Server, Staff::Waitress);
    Staff::SignOn(shop.Client, Staff::Manager);
    ChangeIt(shop.Client, [](ReservationRecord& booked) {
        booked.Date = Later;
        booked.Covers = 3;
        booked.Table = Staff::Table5;
    });
    BothHave(shop, 0, 1);
    ChangeIt(shop.Server, [](ReservationRecord& booked) { booked.Date = Date_TodayYYMMDD(); });
    BothHave(shop, 1, 0);
    shop.Client.Do([] {
        // A table that can be had comes back as it was asked for.
        EXPECT_EQ(Reservation_CheckTable(TheOnlyOne().Record), Staff::Table5);
        EXPECT_EQ(Reservation_Seat(TheOnlyOne().Record), Seated::Yes);
    });
    BothHave(shop, 0, 0);
    // The bill is opened by the client and must reach the server too, with the 3 covers that were
    // booked.
    for (TillProcess* till : {&shop.Client, &shop.Server})
        till->Until([] {
            TrackHeader bill;
            return Track_LoadHeader(0, Staff::Table5, bill) && bill.Covers == 3;
        });
}

TEST(LinkedReservations, WhatWasTakenWithoutTheServerReachesIt) {
    LinkedTills shop;
    Staff::SignOn(shop.Client, Staff::Manager);
    BookTable4(shop.Client);
    BothHave(shop, 1, 0);
    shop.Unplug(true);
    // Moved without the cable, so the server still has it under today until the link is back.
    ChangeIt(shop.Client, [](ReservationRecord& booked) { booked.Date = Later; });
    shop.Client.Do([] {
        // ChangeIt would alter the reservation that is there, so a second one is stored directly.
        ReservationEntry another;
        another.Record.Date = Date_TodayYYMMDD();
        another.Record.Table = Staff::Table5;
        EXPECT_EQ(Reservation_CheckTable(another.Record), Staff::Table5);
        EXPECT_TRUE(Reservation_Store(another, {}));
    });
    shop.Unplug(false);
    shop.Client.Until([] { return Server().IsConnected(); });
    // The moved one counts under Later and the new one under today. A server that kept the old day
    // as well would have two today.
    BothHave(shop, 1, 1);
}

// It would give their table once more.
TEST(LinkedReservations, ATillThatWasAwayLearnsOfThoseOfLaterDays) {
    LinkedTills shop;
    shop.Unplug(true);
    ChangeIt(shop.Server, [](ReservationRecord& booked) {
        booked.Date = Later;
        booked.Table = Staff::Table4;
    });
    shop.Unplug(false);
    BothHave(shop, 0, 1);
}

TEST(LinkedReservations, ATillThatWasAwayForgetsWhoMovedOrCameEarly) {
    LinkedTills shop;
    ChangeIt(shop.Server, [](ReservationRecord& booked) {
        // The day before Later, so that the move below leaves one day for another and neither is
        // today.
        booked.Date = Later - 1;
        booked.Table = Staff::Table4;
    });
    shop.Client.Until([] { return DayBook::OfAllDays().All.size() == 1; });
    shop.Unplug(true);
    ChangeIt(shop.Server, [](ReservationRecord& booked) { booked.Date = Later; });
    shop.Unplug(false);
    BothHave(shop, 0, 1);
    // BothHave does not look at the day that was left. A copy still standing there would make two
    // in the whole book.
    shop.Client.Until([] { return DayBook::OfAllDays().All.size() == 1; });
    shop.Unplug(true);
    shop.Server.Do([] { EXPECT_EQ(Reservation_Seat(TheOnlyOne().Record), Seated::Yes); });
    shop.Unplug(false);
    BothHave(shop, 0, 0);
}

// Three cases: the guests are seated, erased with a table, and erased without one. Each time the
// client changes the covers while it is cut off, and the server's removal must win over that late
// change.
TEST(LinkedReservations, AChangeFromATillThatWasAwayBringsNoGuestBack) {
    constexpr uint16_t none = 0;
    for (const auto& [sits, table] : {std::pair(true, Staff::Table4), {false, Staff::Table4}, {false, none}}) {
        LinkedTills shop;
        Book(shop.Client, static_cast<uint16_t>(table));
        BothHave(shop, 1, 0);
        shop.Unplug(true);
        ChangeIt(shop.Client, [](ReservationRecord& booked) { booked.Covers = 5; });
        shop.Server.Do([=] {
            const ReservationRecord guests = TheOnlyOne().Record;
            EXPECT_TRUE(sits ? Reservation_Seat(guests) == Seated::Yes : Reservation_Erase(guests));
        });
        shop.Unplug(false);
        // The server has none before the cable is back, so the counts alone could be right too
        // early. Once nothing is unsent, the client's change has gone out and can no longer bring
        // the guests back.
        shop.Client.Until([] { return Server().IsConnected() && Reservation_AllUnsent().empty(); });
        BothHave(shop, 0, 0);
    }
}

TEST(LinkedReservations, TwoWhoChangeOneAtOnceSeeTheSameAfterwards) {
    LinkedTills shop;
    BookTable4(shop.Client);
    BothHave(shop, 1, 0);
    shop.Server.Do([] {
        ReservationEntry booked = TheOnlyOne();
        const ReservationRecord before = booked.Record;
        booked.Record.Table = Staff::Table5;
        // Written and noted as unsent, but not sent yet. That leaves room for the client's change
        // to cross with this one.
        EXPECT_TRUE(Reservation_Write(booked) && Reservation_NoteUnsent(before, booked.Record));
    });
    ChangeIt(shop.Client, [](ReservationRecord& booked) { booked.Date = Later; });
    shop.Server.Do([] { PosLink_SendReservations(); });
    // Both must settle on the server's version, which is still for today; the client's move to
    // Later gives way.
    BothHave(shop, 1, 0);
}

// And back: half of each move erases it.
TEST(LinkedReservations, CanBeMovedToTheDayThatTheyHaveLeft) {
    LinkedTills shop;
    BookTable4(shop.Client);
    // The first round expects 0 today and 1 later, the second 1 and 0. Waiting after each keeps
    // the two moves from running into one.
    for (const bool isLater : {true, false}) {
        ChangeIt(shop.Client, [=](ReservationRecord& booked) { booked.Date = isLater ? Later : Date_TodayYYMMDD(); });
        BothHave(shop, !isLater, isLater);
    }
}

TEST(LinkedReservations, AFlickeringCableLosesNone) {
    LinkedTills shop;
    shop.Unplug(true);
    BookTable4(shop.Client);
    shop.Unplug(false);
    // The inner Do keeps the till's thread busy for three seconds, while the detached thread lets
    // the outer call return at once. So the client logs on to a server that is slow to answer.
    shop.Server.Do([](Till& till) { std::thread([&] { till.Do([] { sleep(3); }); }).detach(); }); // it prints
    // Two log-ons in a row, each repeated until it succeeds, while the booking taken without the
    // cable is still on its way.
    shop.Client.Do([] {
        while (!Server().LogOn()) continue;
        while (!Server().LogOn()) continue;
    });
    BothHave(shop, 1, 0);
}

TEST(LinkedReservations, WhoSitsIsNotExpectedAgainAfterALogOn) {
    LinkedTills shop;
    BookTable4(shop.Client);
    BothHave(shop, 1, 0);
    shop.Server.Do([](Till& till) { std::thread([&] { till.Do([] { sleep(3); }); }).detach(); }); // it prints
    // Seating and log-on both fall into the time when the server is busy. What the log-on brings
    // from the server may still list the guests, and they must not come back by it.
    shop.Client.Do([] {
        EXPECT_EQ(Reservation_Seat(TheOnlyOne().Record), Seated::Yes);
        while (!Server().LogOn()) continue;
    });
    BothHave(shop, 0, 0);
}

TEST(LinkedReservations, WhoSitsGetsNoSecondTableFromAnOpenPage) {
    LinkedTills shop;
    Staff::SignOn(shop.Client, Staff::Manager);
    ChangeIt(shop.Client, [](ReservationRecord& booked) {
        booked.Date = Date_TodayYYMMDD();
        booked.Table = Staff::Table4;
        booked.Covers = 3;
        // The literal is copied with its closing null, seven characters in all.
        std::ranges::copy("DURAND", booked.Name);
    });
    BothHave(shop, 1, 0);
    // The editor is opened before the server seats the guests, so from then on it shows a
    // reservation that is gone.
    shop.Client.Do([](Till& till) {
        till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
        till.TouchKey(Command::Reservations);
        till.TouchButton(ReservationsZones::List);
        till.TouchText("DURAND");
        till.TouchButton(ReservationListZones::Open);
    });
    shop.Server.Do([] { EXPECT_EQ(Reservation_Seat(TheOnlyOne().Record), Seated::Yes); });
    BothHave(shop, 0, 0);
    shop.Client.Do([](Till& till) {
        // Seating from the stale page is refused, and so is saving it below. Either would give the
        // guests a second life: a bill at table 5 or a new entry in the book.
        till.TouchButton(ReservationEditorZones::Seat);
        till.Type("5\r");
        till.Type("3\r");
        EXPECT_TRUE(till.Shows("another till has changed it"));
        till.Answer(true);
        till.TouchButton(ReservationEditorZones::Coming);
        till.TouchButton(ReservationEditorZones::Ok);
        EXPECT_TRUE(till.Shows("another till has changed it"));
        till.Answer(true);
        till.Do([] { EXPECT_FALSE(Track_Exists(0, Staff::Table5)); });
    });
    BothHave(shop, 0, 0);
}

// Its guests call again, and there is another table.
TEST(LinkedReservations, OneThatHasLostItsTableIsStillExpectedAtEachTill) {
    // Table 0 means none. The reservation loses its table, gets another and loses that too, and
    // each till must go on listing it until it is erased.
    LinkedTills shop;
    BookTable4(shop.Server);
    BothHave(shop, 1, 0);
    ChangeIt(shop.Client, [](ReservationRecord& booked) { booked.Table = 0; });
    for (TillProcess* till : {&shop.Server, &shop.Client})
        till->Until([] {
            const DayBook today = DayBook::Of(Date_TodayYYMMDD());
            return today.All.size() == 1 && today.All[0].Record.Table == 0;
        });
    ChangeIt(shop.Server, [](ReservationRecord& booked) { booked.Table = Staff::Table5; });
    // Each change starts from the till's own copy, so the client waits for the server's before it
    // makes the next.
    shop.Client.Until([] { return DayBook::OfAllDays().ForTable(Staff::Table5) != nullptr; });
    ChangeIt(shop.Client, [](ReservationRecord& booked) { booked.Table = 0; });
    shop.Server.Until([] { return DayBook::OfAllDays().ForTable(0) != nullptr; });
    shop.Client.Do([] { EXPECT_TRUE(Reservation_Erase(TheOnlyOne().Record)); });
    BothHave(shop, 0, 0);
}

// The bar has answered the telephone, and the book lies open at the door.
TEST(LinkedReservations, OneWithoutATableIsExpectedAtEachTillUntilItSits) {
    LinkedTills shop;
    Staff::SignOn(shop.Client, Staff::Manager);
    // The page is open before the call comes in, so the name has to appear on it without a touch.
    shop.Client.Do([](Till& till) {
        till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
        till.TouchKey(Command::Reservations);
    });
    ChangeIt(shop.Server, [](ReservationRecord& booked) {
        booked.Date = Date_TodayYYMMDD();
        booked.Time = static_cast<uint16_t>(Time_NowHHMM());
        std::ranges::copy("DURAND", booked.Name);
    });
    shop.Client.Do([](Till& till) { EXPECT_TRUE(Eventually([&] { return till.Shows("DURAND"); })); });
    shop.Unplug(true);
    shop.Server.Do([] {
        ReservationRecord guests = TheOnlyOne().Record;
        // The table is set in this copy alone; the book still has the guests without one. The
        // client must strike them off although the tables differ.
        guests.Table = Staff::Table4;
        EXPECT_EQ(Reservation_Seat(guests), Seated::Yes);
    });
    shop.Unplug(false);
    BothHave(shop, 0, 0);
}

// Two things cross the client's restart: a reservation without a table, which must stay, and the
// service times, where the client's 18:45 must give way to the 18:15 entered at the server
// meanwhile.
TEST(LinkedReservations, OneWithoutATableOutlivesTheNextLogOn) {
    LinkedTills shop;
    ChangeIt(shop.Client, [](ReservationRecord& booked) { booked.Date = Date_TodayYYMMDD(); });
    shop.Client.Do([] {
        RangeTimes times(ServiceRanges::Current());
        EXPECT_TRUE(times.Enter(1, 0, 1845) && ReservationRanges_Store(times.Image()));
    });
    // The server must have the client's times before the client is killed, or they could be lost
    // with it.
    shop.Server.Until([] { return ServiceRanges::Current().SecondStart() == 1845; });
    shop.Client.Kill();
    shop.Server.Do([] {
        RangeTimes times(ServiceRanges::Current());
        EXPECT_TRUE(times.Enter(1, 0, 1815) && ReservationRanges_Store(times.Image()));
    });
    shop.Client.Start();
    Staff::WaitForLink(shop.Client);
    shop.Client.Until([] { return DayBook::OfAllDays().All.size() == 1; });
    shop.Client.Until([] { return ServiceRanges::Current().SecondStart() == 1815; });
}

} // namespace
