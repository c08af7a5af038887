// Every table of the main store, whatever its records mean: each one has its own place and outlives what happens to
// the till.
#include "KillDuring.h"
#include "Shop.h"
#include "data/items/PluRecord.h"
#include "data/records/Cards.h"
#include "data/records/Condiments.h"
#include "data/records/Cooks.h"
#include "data/records/Currencies.h"
#include "data/records/Customers.h"
#include "data/records/Devices.h"
#include "data/records/Discounts.h"
#include "data/records/DocumentRanges.h"
#include "data/records/Documents.h"
#include "data/records/Groups.h"
#include "data/records/Lists.h"
#include "data/records/Macros.h"
#include "data/records/Menus.h"
#include "data/records/Modifiers.h"
#include "data/records/Notes.h"
#include "data/records/Payments.h"
#include "data/records/Printers.h"
#include "data/records/Promotions.h"
#include "data/records/Texts.h"
#include "data/records/TimeRanges.h"
#include "data/records/TrackSetups.h"

#include <gtest/gtest.h>

namespace {

// A record full of one number, in digits: no table changes those when it is loaded.
template<class R> R Full(int number) {
    const Stringx text("|8#", {number});
    R record;
    const Room bytes = RoomOf(record);
    // The eight characters repeat through the whole record, so byte 8 has the same one as byte 0.
    for (size_t i = 0; i < bytes.size(); i++) bytes[i] = static_cast<uint8_t>(text.View()[i % 8]);
    return record;
}

// Plain function pointers hide the record type, so tables of different records fit into one array
// and can be walked by index. Record numbers run from 1 to Capacity().
struct AnyTable {
    uint16_t (*Capacity)();
    bool (*Write)(uint16_t n, int number);
    bool (*Holds)(uint16_t n, int number);
};

// The lambdas capture nothing, so they turn into function pointers and the whole entry can be
// constexpr. Holds reads with a cursor of its own, so it sees what the table has and not what a
// writer left in its cursor.
template<class R>
constexpr AnyTable TableOf{[] { return Table_Capacity<R>(); },
                           [](uint16_t n, int number) {
                               TableCursor<R> cursor;
                               cursor.Record = Full<R>(number);
                               return cursor.Write(n);
                           },
                           [](uint16_t n, int number) {
                               const R wanted = Full<R>(number);
                               TableCursor<R> cursor;
                               // The last two bytes are not compared, so a value that the table
                               // puts there itself, such as a checksum, does not count as a
                               // difference.
                               return cursor.Read(n) && std::ranges::equal(BytesOf(cursor.Record).first(sizeof(R) - 2),
                                                                           BytesOf(wanted).first(sizeof(R) - 2));
                           }};

template<class... R> constexpr std::array<AnyTable, sizeof...(R)> TablesOf{TableOf<R>...};
// The place in this list is the table's index in both tests. The address of an entry is also the
// key under which the second test remembers its writes.
constexpr auto& AllTables =
    TablesOf<PluRecord, GroupRecord, WaiterRecord, PaymentRecord, ModifierRecord, CondimentRecord, CookRecord,
             CustomerRecord, DocumentRecord, PrinterRecord, CompanyRecord, CardRecord, DiscountChargeRecord, NoteRecord,
             TrackSetupRecord, PromotionRecord, ListRecord, TimeRangeRecord, MenuRecord, DocRangeRecord,
             HeaderFooterRecord, RefundReasonRecord, CardProfile, CategoryRecord, WaiterProfile, TextRowsRecord,
             TextSetupRecord, DayMenuRecord, RoomNameTable, VatLabelRecord, ReportAggregateRecord, MacroRecord,
             DeviceRecord, CurrencyRecord>;

TEST(AllTables, KeepEachRecordOverARestart) {
    Shop shop;
    // The number names both table and record: index 2, record 5 gives 300005. Records of two
    // tables that shared a place would therefore differ.
    const auto number = [](size_t table, uint16_t n) { return static_cast<int>(table + 1) * 100'000 + n; };
    {
        StoreBatch batch;
        for (size_t t = 0; t < AllTables.size(); t++) {
            for (uint16_t n = 1; n <= AllTables[t].Capacity(); n++) ASSERT_TRUE(AllTables[t].Write(n, number(t, n)));
        }
        ASSERT_TRUE(batch.Commit());
    }
    // Everything is written before the first record is read back, so a table that wrote over
    // another's records is found out here.
    Shop::Start();
    for (size_t t = 0; t < AllTables.size(); t++) {
        EXPECT_GT(AllTables[t].Capacity(), 0) << t;
        for (uint16_t n = 1; n <= AllTables[t].Capacity(); n++)
            ASSERT_TRUE(AllTables[t].Holds(n, number(t, n))) << "table " << t << ", record " << n;
    }
}

TEST(AllTables, HoldTheOldOrTheNewRecordAfterAKill) {
    constexpr size_t records = 3; // of each table, one after the other
    const auto tableOf = [](int number) -> const AnyTable& { return AllTables[number % AllTables.size()]; };
    // With 34 tables, write 1 goes to record 1 of table 1, write 35 to record 2 of the same table
    // and write 103 to record 1 again. So places are soon overwritten, and there is an old record
    // to fall back on. A table with fewer than three records uses those it has.
    const auto recordOf = [&](int number) {
        const auto capacity = std::min<size_t>(tableOf(number).Capacity(), records);
        return static_cast<uint16_t>(number / AllTables.size() % capacity + 1);
    };
    Shop shop;
    int written = 0;
    using Place = std::pair<const AnyTable*, uint16_t>;
    std::map<Place, int> last;
    for (int i = 0; i < Rounds() && !HasFailure(); i++) {
        // The store is closed before the kill, so the first call has to open it again. "written"
        // stays as it is during a round, which makes n the count within it.
        const auto work = [&](int n) {
            if (n == 1) Shop::Start();
            return tableOf(written + n).Write(recordOf(written + n), written + n);
        };
        PageStore_Close(MainStore); // only the one that is killed has it open
        // Rounds 0, 1 and 2 pass 0, 37 and 74. As 37 and 3000 have no common divisor, no value
        // comes back before round 3000.
        const int done = KillDuring(work, i * 37 % 3000);
        Shop::Start();
        for (int n = 0; n < done; n++) {
            written++;
            last[Place(&tableOf(written), recordOf(written))] = written;
        }
        // This write may have come through whole without being counted. If so, its number is the
        // one to expect from now on; if not, the place must still hold its older number, and a
        // half-written record matches neither. The number is used again in the next round, since
        // "written" does not move.
        const int next = written + 1; // was being written
        const Place atWork(&tableOf(next), recordOf(next));
        if (atWork.first->Holds(atWork.second, next)) last[atWork] = next;
        for (const auto& [place, number] : last)
            EXPECT_TRUE(place.first->Holds(place.second, number)) << "write " << number << " of " << written;
    }
}

} // namespace
