// The till's own drivers, loaded as the till loads them, against devices at the other end of a line.
#include "print/devices/Drivers.h"
#include "FakeDevice.h"
#include "FakeFtp.h"
#include "bill/Bills.h"
#include "bill/TrackTotals.h"
#include "bill/VatTotals.h"
#include "core/DateTime.h"
#include "core/file/File.h"
#include "core/ports/Deadline.h"
#include "core/ports/Route.h"
#include "data/records/Devices.h"
#include "data/records/FtpRecord.h"
#include "print/devices/DevicePlugins.h"
#include "print/devices/Dispenser.h"
#include "print/devices/Hotel.h"
#include "print/devices/Scale.h"

#include <gtest/gtest.h>

#include <regex>

namespace {

struct DeviceShop : BillShop {
    // The drivers must lie in the shop's own folder, and the record must name one of them, before
    // a test binds or calls a plugin. Connection 0 is used with serial lines and 1 with the
    // network.
    DeviceShop(DeviceType type, uint16_t driver, uint8_t connection = 0) {
        setenv("Q7R_ROOT", Root.Folder.c_str(), 1); // a driver finds the till's files by itself
        std::filesystem::copy(DRIVERS, Root.Folder + "/Flash Disk/Q7R/Device",
                              std::filesystem::copy_options::recursive);
        Put<DeviceRecord>(1, "", [&](DeviceRecord& device) {
            device.Enabled = 1;
            device.Type = type;
            device.Connection = connection;
            device.Port = 1;
            device.Driver = driver;
            device.Modifier = 15;
        });
    }
    ~DeviceShop() {
        // The drivers are let go while their root variable is still set and before the base class
        // takes the shop down.
        DevicePlugins_Release();
        unsetenv("Q7R_ROOT");
    }
};

// Says the next of its answers to each request.
FakeDevice::Answer Saying(std::vector<std::string> answers, size_t requestLength = 1) {
    // The bytes stay in arrived until the request is long enough or ends in a newline, so one that
    // comes in pieces gets a single answer. When the answers run out, the device stays silent.
    return [answers, requestLength, next = size_t{0}](std::string& arrived) mutable {
        if (arrived.size() < requestLength && !arrived.ends_with('\n')) return std::string();
        arrived.clear();
        return next < answers.size() ? answers[next++] : std::string();
    };
}

TEST(Drivers, ADispenserIsCreditedOnceForEachRowAndDebitedForWhatGoesBack) {
    for (const bool serial : {true, false}) {
        const DeviceShop shop(DeviceType::Dispenser, 1, !serial);
        // A whole frame has 17 bytes: the start byte, 14 characters, the end byte and a check
        // byte. Anything shorter, except the lone enquiry \x05, is left to grow.
        FakeDevice machine(serial, [frames = 0](std::string& arrived) mutable {
            if (arrived != "\x05" && arrived.size() < 17) return "";
            // The size is tested first, so enquiries do not count as frames. The second frame, the
            // first try for item 3, is refused.
            const bool refuses = arrived.size() == 17 && ++frames == 2;
            arrived.clear();
            return refuses ? "\x15" : "\x06";
        });
        if (!serial) FakeDevice::Connect("0.0.0.0:1", Port_Listed("LAN1"));
        ASSERT_EQ(DevicePlugins_Bind(), 0);
        TrackRecord bill = Bill({Item(1, 2), Item(2), Item(3)});
        // Frames carry the last three digits of the bill number and five of the item: bill 5012
        // with item 1 becomes 01200001.
        bill.Number = 5012;
        bill.Row[0].CreditMode = bill.Row[2].CreditMode = 1;
        // Item 1 is accepted and item 3 refused, so the whole call reports false. Item 2 has no
        // credit mode and does not appear on the line.
        EXPECT_FALSE(Dispenser_Serve(bill));
        Track_Recompute(bill);
        EXPECT_EQ(bill.CreditMode, 1) << "a drink still waits";
        // Only item 3 goes out again; a second frame for item 1 would give the guest two more
        // drinks.
        EXPECT_TRUE(Dispenser_Serve(bill));
        bill.EventCount = 1;
        bill.Events[0].ForDispenser = 1;
        bill.Events[0].Type = static_cast<uint32_t>(RowType::Item);
        bill.Events[0].Item = 345;
        bill.Events[0].Quantity = 2;
        // The event is two pieces of item 345 going back, sent as -0002. The second call finds it
        // done and sends nothing, yet still succeeds.
        EXPECT_TRUE(Dispenser_Serve(bill) && Dispenser_Serve(bill));
        TrackRecord refund = Bill({Item(1, 2)});
        refund.Number = 5012;
        // With a reason index the same kind of row is debited: quantity 2 goes out as -0002.
        refund.ReasonIndex = 1;
        refund.Row[0].CreditMode = 1;
        EXPECT_TRUE(Dispenser_Serve(refund));
        TrackRecord practice = Bill({Item(1)});
        // A practice bill succeeds without a byte on the line.
        practice.Training = 1;
        practice.Row[0].CreditMode = 1;
        EXPECT_TRUE(Dispenser_Serve(practice));
        // The byte behind \x03 is the exclusive or of all from the slash up to and including \x03.
        // For the first frame the digits cancel out to 0, slash and plus give 4, and 4 with 3
        // gives 7.
        EXPECT_EQ(machine.Unplug(), "\x05\x02/01200001+0002\x03\x07\x05\x02/01200003+0001\x03\x06"
                                    "\x05\x02/01200003+0001\x03\x06\x05\x02/01200345-0002\x03\x02"
                                    "\x05\x02/01200001-0002\x03\x01");
    }
}

TEST(Drivers, ADrinkThatMayHaveArrivedIsNotSentAgainAndOneThatHasNotGoesWithTheNext) {
    const DeviceShop shop(DeviceType::Dispenser, 1);
    FakeDevice machine(true, [next = 0](std::string& arrived) mutable {
        // In order: the first enquiry is accepted, the frame of item 1 gets no answer, and the
        // enquiry for item 2 is refused. From then on the machine accepts everything.
        constexpr const char* answers[] = {"\x06", "", "\x15"};
        if (arrived != "\x05" && arrived.size() < 17) return "";
        arrived.clear();
        return next < 3 ? answers[next++] : "\x06";
    });
    ASSERT_EQ(DevicePlugins_Bind(), 0);
    for (const uint16_t item : {1, 2, 3}) {
        TrackRecord bill = Bill({Item(item)});
        bill.Number = item;
        bill.Row[0].CreditMode = 1;
        Dispenser_Order(bill, false);
    }
    // Item 1 went out whole, so silence may only mean a lost answer and it is not repeated. Item 2
    // never got past its enquiry, so it follows once item 3 has gone through.
    EXPECT_EQ(machine.Unplug(), "\x05\x02/00100001+0001\x03\x06\x05\x05\x02/00300003+0001\x03\x06"
                                "\x05\x02/00200002+0001\x03\x06");
}

TEST(Drivers, ScalesGiveOnlyWeightsThatCameWhole) {
    struct Case {
        std::string Answer;
        int32_t Weight;
        bool Overloaded = false;
    };
    // Driver 1 expects \002, five characters and a return: noise in front is skipped, a minus may
    // take the place of a digit, and four digits or a colon among them give 0. Driver 3 sends a
    // decimal point, which is dropped, so 56.789 reads as 56789; a backquote in place of the @
    // means overload even with digits behind it.
    const std::pair<uint16_t, std::vector<Case>> protocols[] = {
        {1,
         {{"xx\00200987\r", 987},
          {"\002-0456\r", -456},
          {"\002?\002\r", 0, true},
          {"\0020098\r", 0},
          {"\00200:87\r", 0}}},
        {3,
         {{"\002@  56.789\r\003", 56789},
          {"\002@ -1.250 \r\003", -1250},
          {"\002@--------\r\003", 0, true},
          {"\002`  56.789\r\003", 0, true},
          {"\002@  5v.789\r\003", 0}}},
    };
    for (const auto& [driver, cases] : protocols) {
        const DeviceShop shop(DeviceType::Scale, driver);
        // The first answer is there twice, because one is used up before the first reading;
        // without the extra one every case would be checked against its neighbour's answer.
        std::vector<std::string> answers{cases[0].Answer};
        for (const Case& one : cases) answers.push_back(one.Answer);
        const FakeDevice scale(true, Saying(answers));
        ASSERT_EQ(DevicePlugins_Bind(), 0);
        for (const Case& one : cases) {
            EXPECT_EQ(ScalePlugin_ReadWeight(250), one.Weight) << one.Answer;
            // An overloaded scale and a damaged answer both give weight 0, and only this flag
            // tells them apart.
            EXPECT_EQ(ScalePlugin_IsOverFlow(), one.Overloaded) << one.Answer;
        }
    }
}

TEST(Drivers, APricingScaleIsAskedOnceASecond) {
    const DeviceShop shop(DeviceType::Scale, 2);
    // The first request ends in a newline and so is answered although it is shorter than 13 bytes;
    // the price request has exactly 13.
    FakeDevice scale(true, Saying({"\x06\r\n", "D\r\n00987\r\n"}, 13));
    ASSERT_EQ(DevicePlugins_Bind(), 0);
    EXPECT_EQ(ScalePlugin_ReadWeight(250), 0);
    int32_t weight = 0;
    // The reading is polled every 20 ms. Zero and ScaleBusy both mean that there is no weight yet,
    // and the deadline keeps a silent scale from hanging the test.
    for (const Deadline deadline(20000); (weight == 0 || weight == ScaleBusy) && !deadline.IsOver(); Thread_Sleep(20))
        weight = ScalePlugin_ReadWeight(250);
    EXPECT_EQ(weight, 987);
    // All that polling put a single price request on the line, with the price 250 written in five
    // digits.
    EXPECT_EQ(scale.Unplug(), "\x06\r\nG00250T0000\r\n");
}

TEST(Drivers, AScaleThatIsNotThereIsReported) {
    const DeviceShop shop(DeviceType::Scale, 1);
    FakeDevice::Connect("COM1", "/dev/none");
    // The tests with a working device expect 0 from the same call.
    EXPECT_EQ(DevicePlugins_Bind(), 2);
    EXPECT_FALSE(ScalePlugin_Hello());
}

TEST(Drivers, TheHotelGetsEachBillAfterThoseItHasNotTakenYet) {
    DeviceShop shop(DeviceType::Hotel, 1);
    ASSERT_TRUE(Time_SetSystem({5, 3, 2026, 0, 15, 0}));
    shop.Put<PluRecord>(1, "1=1");
    shop.Put<PluRecord>(2, "Tea");
    shop.Put<WaiterRecord>(1, "Ann");
    // The addition belongs to the item before it: 10.01 and 1.99 make 12.00, or 4.00 for each of
    // the three pieces. The tea is given away by its second total.
    TrackRecord bill = Bill({Row(RowType::Item, 1, 1001, 3), Row(RowType::Addition, 1, 199), Item(2)});
    bill.Row[2].SecondTotal = 1;
    // A tab separates the fields of the hotel's files, so the one in the room text has to arrive
    // as a space.
    Stringx("12\tLee").CopyTo(bill.RoomText, '\0');
    Track_Recompute(bill);
    Track_StoreVatTotals(bill);
    // No account is stored yet. The failure is not kept: the same call works once the record is
    // written.
    EXPECT_EQ(HotelPlugin_SendOrder(1, bill, false), HotelResult::NoDriver);

    FakeFtp server;
    FtpRecord account{server.Port(), "127.0.0.1", "till", "right", "", {}, 0};
    ASSERT_TRUE(TableRec_Write(20, 2, RoomOf(account)));
    for (const char* file : {"01-03-26.tic", "01-03-26.art", "lock.off"})
        server.Put(std::string("/home/") + file, "new\n\r");
    // The older file must be told by its date and not by its name as text, where 28 would sort
    // behind 01. Its content must not turn up in what is sent.
    server.Put("/home/28-02-26.tic", "old\n\r");
    EXPECT_EQ(HotelPlugin_SendOrder(1, EmptyBill(), false), HotelResult::NothingToCharge);
    ASSERT_EQ(HotelPlugin_SendOrder(6400001, bill, true), HotelResult::Sent);

    // The clock runs on during the test, so 00:15:07 is compared as 00:15.
    const auto withoutSeconds = [&](const char* file) {
        return std::regex_replace(server.File(file), std::regex(":\\d\\d\t"), "\t");
    };
    const std::string head = "6400001\t05-03-26\t00:15\t12 Lee\t1\t", none = "0.00\t0.00\t0.00\t0.00\t";
    // The waiting file now bears the day of the order and keeps its earlier lines in front. Of the
    // amounts only the 12.00 at 20% remains, because the tea cancels itself.
    EXPECT_EQ(withoutSeconds("/home/05-03-26.tic"),
              "new\n\r" + head + "\t-12.00\t-10.00\t20.00\t-2.00\t-12.00\t" + none + none + none + "\n\r");
    // The gift is written as two lines with opposite signs. The last amount of the first article,
    // 10.01, is its price without the addition.
    EXPECT_EQ(withoutSeconds("/home/05-03-26.art"),
              "new\n\r" + head + "1\t1=1\t-4.00\t-3\t-12.00\t-10.00\t20.00\t-2.00\t-10.01\t" + none + "Ann\n\r" + head +
                  "2\tTea\t-2.00\t-1\t-12.00\t-1.82\t10.00\t-0.18\t-2.00\t" + none + "Ann\n\r" + head +
                  "2\tTea\t2.00\t1\t12.00\t1.82\t10.00\t0.18\t2.00\t" + none + "Ann\n\r");
    EXPECT_EQ(server.File("/home/lock.off"), "new\n\r");

    const std::string sent = server.File("/home/05-03-26.tic"), articles = server.File("/home/05-03-26.art");
    EXPECT_EQ(HotelPlugin_SendOrder(6400001, bill, true), HotelResult::Sent);
    EXPECT_EQ(server.File("/home/05-03-26.tic"), sent) << "a till that lost its power sends it again";
    // Keeps seven digits and three characters more, so the line breaks off inside its date.
    // Finding the number alone must not count as having the ticket.
    server.Put("/home/05-03-26.tic", sent.substr(0, sent.find("6400001") + 10));
    EXPECT_EQ(HotelPlugin_SendOrder(6400001, bill, true), HotelResult::Sent);
    EXPECT_TRUE(server.File("/home/05-03-26.tic").ends_with("\t0.00\t\n\r")) << "only its beginning was there";

    // The power goes when the ticket is with the hotel, and its articles are not.
    const Path folder = Drivers_Folder(DeviceType::Hotel);
    // The driver's own copies are put back to the state before the order with the new ones still
    // in .tmp files, while the server has the ticket but not its articles.
    for (const std::string kind : {"tic", "art"}) {
        const std::string whole = kind == "tic" ? sent : articles;
        File_Replace(folder + "\\Date." + kind, TextBytes("new\n\r"));
        File_Replace(folder + "\\Date." + kind + ".tmp", TextBytes(whole));
        server.Put("/home/05-03-26." + kind, kind == "tic" ? whole : "new\n\r");
    }
    // Asking for the rooms is enough to settle the half-sent order: the ticket is taken back from
    // the hotel.
    EXPECT_TRUE(HotelPlugin_GetRoomList(DataRoot() + "\\None.txt"));
    EXPECT_EQ(server.File("/home/05-03-26.tic"), "new\n\r") << "the guest may pay in cash now";
    EXPECT_EQ(HotelPlugin_SendOrder(6400001, bill, true), HotelResult::Sent);
    // Only the sizes are compared, since the new lines may carry other seconds.
    EXPECT_EQ(server.File("/home/05-03-26.tic").size(), sent.size());
    EXPECT_EQ(server.File("/home/05-03-26.art").size(), articles.size());

    server.Put("/home/Rack.txt", "12");
    const Path rooms = DataRoot() + "\\RoomList.txt";
    EXPECT_TRUE(HotelPlugin_GetRoomList(rooms));
    EXPECT_EQ(File_Read(rooms), (Buffer{'1', '2'}));
    EXPECT_EQ(server.File("/home/Rack.dwn"), "(missing)");

    // Ten percent off all so far is taken off the VAT of both, whatever comes behind.
    bill = Bill({Row(RowType::Item, 1, 1000), Item(2), Row(RowType::Subtotal, 1, 0),
                 Row(RowType::PercentDiscount, 4, 0, 1000), Item(2, 5)});
    Track_Recompute(bill);
    Track_StoreVatTotals(bill);
    ASSERT_EQ(HotelPlugin_SendOrder(6400003, bill, false), HotelResult::Sent);
    const std::string reduced = server.File("/home/05-03-26.art");
    EXPECT_NE(reduced.find("\t-1.00\t1\t20.80\t-0.83\t20.00\t-0.17\t-1.00\t"), reduced.npos) << reduced;
    EXPECT_NE(reduced.find("\t-0.20\t1\t20.80\t-0.18\t10.00\t-0.02\t-0.20\t"), reduced.npos) << reduced;

    Stringx("none").CopyTo(account.WorkFolder, '\0');
    ASSERT_TRUE(TableRec_Write(20, 2, RoomOf(account)));
    const auto waiting = File_Read(folder + "\\Date.tic");
    // The server has no such folder. The refused order must not stay in the local copy, or a later
    // one would carry it to the hotel.
    EXPECT_EQ(HotelPlugin_SendOrder(6400002, bill, false), HotelResult::Refused);
    EXPECT_EQ(File_Read(folder + "\\Date.tic"), waiting) << "the guest would pay twice";
}

TEST(Drivers, TheHotelHasEachOrderOnceWhereverTheConnectionEnds) {
    DeviceShop shop(DeviceType::Hotel, 1);
    shop.Put<PluRecord>(2, "Tea");
    const TrackRecord bill = Bill({Item(2)});
    FakeFtp server;
    FtpRecord account{server.Port(), "127.0.0.1", "till", "right", "", {}, 0};
    ASSERT_TRUE(TableRec_Write(20, 2, RoomOf(account)));
    for (const char* file : {"28-02-26.tic", "28-02-26.art", "lock.off"})
        server.Put(std::string("/home/") + file, "new\n\r");
    const auto waiting = [&](const char* kind) { // of whichever day
        std::string all;
        for (const std::string& name : server.Names("/home/"))
            if (name.ends_with(kind)) all += server.File(name);
        // A dot does not match line ends in this regex, so what is left of each line is its order
        // number.
        return std::regex_replace(all, std::regex("\t.*"), "");
    };
    std::string orders = "new\n\r";
    uint32_t number = 6400000;
    bool wasCutOff = true;
    // The connection is cut after 0, 1, 2 and more commands, until an order gets through with
    // commands to spare. This covers each point at which it can break.
    for (uint16_t commands = 0; wasCutOff && !HasFailure(); commands++) {
        // Each round has its own date: 0 is 1 March, 27 is 28 March and 28 is 1 April.
        const auto day = static_cast<uint8_t>(1 + commands % 28), month = static_cast<uint8_t>(3 + commands / 28);
        ASSERT_TRUE(Time_SetSystem({day, month, 2026, 0, 15, 0})); // it takes nothing for weeks
        server.HangUpAfter(commands);
        // The number rises even after a failure, so an order that was reported as failed but did
        // arrive would show up as an unexpected number.
        const bool isSent = HotelPlugin_SendOrder(++number, bill, false) == HotelResult::Sent;
        // Passing -1 lifts the limit, and a negative return means that the cut did happen.
        wasCutOff = server.HangUpAfter(-1) < 0;
        if (isSent) orders += std::to_string(number) + "\n\r";
        // This gives the driver a connection without a limit to settle the broken order before the
        // files are compared.
        EXPECT_TRUE(HotelPlugin_GetRoomList(DataRoot() + "\\None.txt"));
        for (const char* kind : {".tic", ".art"}) EXPECT_EQ(waiting(kind), orders) << commands << kind;
    }
}

} // namespace
