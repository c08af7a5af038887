/*
 * Follows reservations from their files to the day book that shows them, and checks the ranges of
 * hours that divide a day into services. Reserved writes an entry, and DayBook then reads a day
 * from its folder; a book is a snapshot, so tests fetch a new one after a change. Dates are year,
 * month and day in six digits, times hours and minutes. What is due depends on the system clock,
 * which the tests set themselves.
 */
#include "data/records/Reservations.h"

#include "Shop.h"
#include "core/DateTime.h"
#include "core/file/File.h"
#include "data/records/ServiceRanges.h"
#include "data/system/SetupEdit.h"

#include <gtest/gtest.h>

#include <set>

namespace {

// Hands back the entry as Reservation_Write completed it, with its file and IdTime, so that tests
// can change the same reservation later.
ReservationEntry Reserved(uint32_t date, uint16_t time, uint16_t table, const char* name = "Miller") {
    ReservationEntry entry;
    entry.Record.Date = date;
    entry.Record.Time = time;
    entry.Record.Table = table;
    entry.Record.Covers = 2;
    Stringx(name).CopyTo(entry.Record.Name, '\0');
    EXPECT_TRUE(Reservation_Write(entry));
    return entry;
}

// Places are indexes into All, and the order given is kept, so the result shows the sorting as
// well as the choice.
std::vector<int> TablesOf(const DayBook& book, const std::vector<uint16_t>& places) {
    std::vector<int> tables;
    for (const uint16_t place : places) tables.push_back(book.All[place].Record.Table);
    return tables;
}

using Tables = std::vector<int>;

} // namespace

TEST(Reservations, KeepTheirFile) {
    const Shop shop;
    ReservationEntry first = Reserved(261231, 1900, 4);
    // Stays open until the test ends, so the rewriting and deleting below have to work beside a
    // reader.
    _CFile reader; // somebody looks at the day meanwhile
    ASSERT_TRUE(reader.Open(first.File, ReadOnly | ShareAll));
    const ReservationEntry second = Reserved(261231, 1900, 5);
    EXPECT_FALSE(first.File == second.File) << "written in the same second";
    // The folder is the day reserved, while the name carries the day of writing and the record's
    // IdTime.
    const Stringx name("PRENO_|6#|6#.bin", {Date_TodayYYMMDD(), +first.Record.IdTime});
    EXPECT_EQ(first.File, Stringx("\\Flash Disk\\Q7R\\Dati\\Reservation\\261231\\") + name.View());

    first.Record.Table = 6;
    EXPECT_TRUE(Reservation_Write(first));
    // Has no file of its own, only the same identity in its record. It must replace the
    // reservation already there, which is why the book shows tables 7 and 5 and no third entry.
    ReservationEntry received; // from another till
    received.Record = first.Record;
    received.Record.Table = 7;
    EXPECT_TRUE(Reservation_Write(received));
    DayBook book = DayBook::Of(261231);
    EXPECT_EQ(TablesOf(book, book.Shown), (Tables{7, 5}));
    EXPECT_TRUE(Reservation_DeleteFile(first.Record));
    EXPECT_EQ(DayBook::Of(261231).All.size(), 1);
}

TEST(Reservations, OfTheSameSecondHaveANameOfTheirOwnAtEachTill) {
    constexpr uint8_t tills = 32;
    const Shop shop;
    std::set<std::string> names;
    for (uint8_t till = 1; till <= tills; till++) {
        SetupEdit()->PosNumber = till;
        const ReservationEntry entry = Reserved(261231, 1900, 4);
        names.emplace(entry.File.FileName().View());
        // Frees the name before the next till writes, so a difference can't come from avoiding a
        // file that exists.
        EXPECT_TRUE(Reservation_DeleteFile(entry.Record));
    }
    EXPECT_EQ(names.size(), tills);
}

TEST(Reservations, AreFoundByTimeTableAndGuest) {
    const Shop shop;
    Reserved(261231, 1900, 4);
    Reserved(261231, 1859, 4, "Jones");
    Reserved(261231, 1230, 2, "Mill");
    Reserved(270101, 1200, 9);
    DayBook book = DayBook::Of(261231);
    EXPECT_EQ(TablesOf(book, book.Shown), (Tables{2, 4, 4}));
    // Both limits belong to the range, so 12:30 and 18:59 are in and 19:00 is out. Two parties of
    // two make the 4 covers below.
    EXPECT_EQ(TablesOf(book, book.In(1230, 1859)), (Tables{2, 4}));
    EXPECT_EQ(book.Covers(book.In(1230, 1859)), 4);
    // The second argument is the service: 18:59 still belongs to service 0, and 19:00 opens
    // service 1. Without it the whole day is searched.
    EXPECT_STREQ(book.ForTable(4, 0)->Record.Name, "Jones");
    EXPECT_STREQ(book.ForTable(4, 1)->Record.Name, "Miller");
    EXPECT_EQ(book.ForTable(2, 1), nullptr);
    EXPECT_NE(book.ForTable(2), nullptr);
    book.Search("mill*");
    EXPECT_EQ(TablesOf(book, book.Shown), (Tables{2, 4}));
    EXPECT_EQ(TablesOf(book, book.In(1900, 1929)), Tables{4});
    EXPECT_EQ(DayBook::OfAllDays().All.size(), 4);
    EXPECT_TRUE(DayBook::Of(991231).All.empty());
}

TEST(Reservations, CancelledOnesMakeRoom) {
    const Shop shop;
    ReservationEntry first = Reserved(261231, 1200, 2, "Able");
    const ReservationRecord second = Reserved(261231, 1200, 2, "Baker").Record;
    DayBook book = DayBook::Of(261231);
    // Both want table 2 at noon. The second is in the book itself and must not clash with its own
    // entry once the first is cancelled.
    EXPECT_TRUE(book.Clashes(second));
    const int covers = book.Covers(book.Shown);
    first.Record.State = ReservationCancelled;
    EXPECT_TRUE(Reservation_Write(first));
    book = DayBook::Of(261231);
    EXPECT_FALSE(book.Clashes(second)) << "not with itself either";
    EXPECT_EQ(book.Covers(book.Shown), covers - first.Record.Covers);
    EXPECT_STREQ(book.ForTable(2)->Record.Name, "Baker");
}

TEST(Reservations, AreDueFromAnHourBeforeTheirServiceUntilTheyAreDone) {
    const Shop shop;
    ReservationEntry seated = Reserved(261231, 1230, 4, "Able");
    seated.Record.State = ReservationDone;
    EXPECT_TRUE(Reservation_Write(seated));
    Reserved(261231, 1330, 4, "Baker");
    Reserved(261231, 2100, 4, "Cook");
    const auto due = [](uint8_t hour, uint8_t minute) {
        EXPECT_TRUE(Time_SetSystem({31, 12, 2026, hour, minute, 0}));
        std::string initials;
        for (const ReservationRecord& guests : DayBook::Of(261231).Due(0, 4)) initials += guests.Name[0];
        return initials;
    };
    // Able is already done. Baker's time passes at 13:30, but he stays due as long as his service
    // lasts.
    EXPECT_EQ(due(12, 0), "B");
    EXPECT_EQ(due(17, 59), "B");
    // The second service starts at 19:00, so Cook appears at 18:00 and both are due for an hour;
    // at 19:00 Baker's service is over.
    EXPECT_EQ(due(18, 0), "BC");
    EXPECT_EQ(due(19, 0), "C");
}

TEST(Reservations, OfTheEveningAreExpectedUntilTheDayEnds) {
    const Shop shop;
    // The business day starts at 05:00, so half past midnight on 1 January still belongs to 31
    // December.
    SetupEdit()->StartingHour = 500;
    Reserved(261231, 1230, 4, "Able");
    Reserved(261231, 2330, 4, "Baker");
    Reserved(270101, 1230, 4, "Cook");
    Reserved(270101, 2100, 4, "Dunn");
    const auto due = [](uint8_t day, uint8_t month, uint16_t year, uint8_t hour) {
        EXPECT_TRUE(Time_SetSystem({day, month, year, hour, 30, 0}));
        std::string initials;
        for (const ReservationRecord& guests : DayBook::Expected().Due(0, 4)) initials += guests.Name[0];
        return initials;
    };
    EXPECT_EQ(due(31, 12, 2026, 23), "B");
    EXPECT_EQ(due(1, 1, 2027, 0), "B") << "their table isn't given away at midnight, nor kept for lunch";
    // The new day has begun: Baker is gone, Cook's lunch is due, and Dunn waits for the evening.
    EXPECT_EQ(due(1, 1, 2027, 5), "C");
}

TEST(Reservations, DamagedOnesAreLeftOut) {
    const Shop shop;
    const ReservationEntry entry = Reserved(261231, 1900, 4);
    auto bytes = *File_Read(entry.File);
    // A single changed bit must be enough to leave the reservation out; its file stays until it is
    // deleted below.
    bytes[11] ^= 1;
    EXPECT_TRUE(File_Replace(entry.File, bytes));
    EXPECT_TRUE(DayBook::Of(261231).All.empty());
    EXPECT_TRUE(File_Delete(entry.File));
    // Called for its side effect: reading all days removes the folder of a day that has no files
    // left.
    DayBook::OfAllDays();
    EXPECT_FALSE(Folder_Exists("\\Flash Disk\\Q7R\\Dati\\Reservation\\261231"));
}

TEST(ServiceRanges, DivideTheDay) {
    const ServiceRanges ranges;
    EXPECT_EQ(ranges.SecondStart(), 1900);
    EXPECT_EQ(ranges.ServiceOf(1859), 0);
    // Half-hour ranges: 19 hours before 19:00 make 38, the five hours after it make 10.
    EXPECT_EQ(ranges.Of(0).size(), 38);
    EXPECT_EQ(ranges.Of(1).size(), 10);
    // Each time is widened to its half hour, sorted and taken once. With no times at all, one
    // range covers the whole day.
    EXPECT_EQ(ranges.With({2000, 1230, 1230}), (std::vector<ServiceRange>{{1230, 1259}, {2000, 2029}}));
    EXPECT_EQ(ranges.With({}), (std::vector<ServiceRange>{{0, 2359}}));
}

TEST(ServiceRanges, OfAnotherTillLastIfTheyMakeSense) {
    const Shop shop;
    Buffer image(193, 0xFF);
    image[0] = 1;
    const uint16_t times[] = {1200, 1459, 1800, 2359};
    // Copied as bytes because the times start at an odd offset behind the first byte.
    std::copy_n(reinterpret_cast<const uint8_t*>(times), sizeof times, &image[1]);
    EXPECT_TRUE(ServiceRanges::Replace(image));
    EXPECT_EQ(ServiceRanges::Current().SecondStart(), 1800);
    EXPECT_EQ(ServiceRanges::Current().IndexOf(2359), 1);
    Buffer bad = image;
    bad[0] = 48;
    EXPECT_FALSE(ServiceRanges::Replace(bad));
    EXPECT_FALSE(ServiceRanges::Replace(Buffer(193, 0xFF)));
    EXPECT_FALSE(ServiceRanges::Replace(Buffer(5)));
    // Reads the stored ranges back, so the refused images must have changed neither the current
    // ranges nor the stored ones.
    EXPECT_TRUE(ServiceRanges::Load());
    EXPECT_EQ(ServiceRanges::Current().SecondStart(), 1800);
    // What ForOthers produces must be accepted by Replace; it also puts the default ranges back in
    // place of the ones set above.
    EXPECT_TRUE(ServiceRanges::Replace(ServiceRanges().ForOthers()));
}
