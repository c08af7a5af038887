/*
 * Checks what storing or erasing a master record sets off besides the write itself: audit rows,
 * messages about changes, data state and status bits, look-ups and the entries of a list. The
 * fixture puts its own functions into the Audit and SendUpdate hooks; they turn each call into a
 * short text in one of two shared lists, which the tests then compare. Whether a change is audited
 * or sent depends on the link settings, so tests that need a network call Link before the first
 * edit.
 */
#include "data/table/MasterEdit.h"

#include "Shop.h"
#include "core/store/SlotMap.h"
#include "data/records/Cards.h"
#include "data/records/Customers.h"
#include "data/records/Lists.h"

#include <gtest/gtest.h>

namespace {

// One row for each audit entry: its code and the first two parts of its note, such as "1010
// 7;Cheque;".
std::vector<std::string> Audited;
// One text for each call, however many changes it brings: "O7O8" is a single message with two
// changes.
std::vector<std::string> Sent;

struct MasterEditTest : testing::Test {
    MasterEditTest() {
        Audited.clear();
        Sent.clear();
        Audit.Call = [](const AuditEntry& entry) {
            const auto fields = entry.Note.Split(';', false);
            const Stringx row("|i |t;|t;", {entry.Code, fields[0], fields[1]});
            Audited.emplace_back(row.View());
            return true;
        };
        SendUpdate.Call = [](std::span<const ChangeEntry> changes) {
            std::string text;
            for (const ChangeEntry& change : changes) text += change.Operation + std::to_string(change.Record);
            Sent.push_back(text);
        };
    }
    // Hooks and setup outlive the test, so they are put back for the next one.
    ~MasterEditTest() override {
        Audit.Call = nullptr;
        SendUpdate.Call = nullptr;
        Setup_Use({});
    }
    void Link(bool server) {
        shop.Settings([&](SetupRecord& settings) {
            settings.Networked = 1;
            settings.Server = server;
        });
    }
    // Made before the constructor's body sets the hooks and taken down after the destructor's body
    // has cleared them, so its own start and end are not recorded.
    Shop shop;
};

PaymentRecord Payment(const char* name, bool isCash = false) {
    PaymentRecord record{};
    Stringx(name).CopyTo(record.Name, '\0');
    record.IsCash = isCash;
    return record;
}

using Texts = std::vector<std::string>;

} // namespace

TEST_F(MasterEditTest, TellsWhatWasBeforeAndAfter) {
    EXPECT_TRUE(MasterEdit<PaymentRecord>::Store(7, Payment("Cheque")));
    EXPECT_TRUE(MasterEdit<PaymentRecord>::Store(7, Payment("Check")));
    EXPECT_TRUE(MasterEdit<PaymentRecord>::Erase(7));
    EXPECT_FALSE(MasterEdit<PaymentRecord>::Erase(7));
    // A new record gives one 1010 row, a change gives 1009 with the old name and 1010 with the new
    // one, and erasing gives 1011 with what was there. The second Erase finds nothing and adds no
    // row.
    EXPECT_EQ(Audited, (Texts{"1010 7;Cheque;", "1009 7;Cheque;", "1010 7;Check;", "1011 7;Check;"}));
    EXPECT_TRUE(Sent.empty()) << "a till alone has nobody to tell";
}

TEST_F(MasterEditTest, MarksOnlyWhatMatters) {
    EXPECT_TRUE(MasterEdit<PaymentRecord>::Store(7, Payment("Cheque")));
    EXPECT_EQ(SystemData_Get().State, DataState::Changed);
    // Set back by hand, so that the next store shows by itself that an identical record marks
    // nothing.
    SystemData_SetDataState(DataState::UpToDate);
    EXPECT_TRUE(MasterEdit<PaymentRecord>::Store(7, Payment("Cheque")));
    EXPECT_EQ(SystemData_Get().State, DataState::UpToDate);

    GroupRecord group{};
    Stringx("Drinks").CopyTo(group.Name, '\0');
    group.RenderedMenus = 255;
    EXPECT_TRUE(MasterEdit<GroupRecord>::Store(5, group));
    SystemData_SetStatusBits(0);
    // Only the colour changes, and the caller still passes 255 in RenderedMenus; the store has to
    // set that to 0 by itself.
    group.BackColours[0] = 3;
    EXPECT_TRUE(MasterEdit<GroupRecord>::Store(5, group));
    EXPECT_EQ(SystemData_GetStatusBits(), SalesPages);
    TableCursor<GroupRecord> stored;
    EXPECT_TRUE(stored.Read(5));
    EXPECT_EQ(stored.Record.RenderedMenus, 0) << "its pages are made anew";
}

TEST_F(MasterEditTest, TheServerAuditsForItsClients) {
    Link(false);
    EXPECT_TRUE(MasterEdit<PaymentRecord>::Store(7, Payment("Cheque")));
    EXPECT_TRUE(Audited.empty());
    EXPECT_EQ(Sent, Texts{"O7"});
}

TEST_F(MasterEditTest, ABatchIsToldOnce) {
    Link(true);
    {
        // Changes gather while the batch lives and go out when it ends, in the order they were
        // made. Record 8 is in the message twice, stored and then erased.
        const MasterBatch batch;
        for (uint16_t n = 7; n <= 9; ++n) EXPECT_TRUE(MasterEdit<PaymentRecord>::Store(n, Payment("Voucher")));
        EXPECT_TRUE(MasterEdit<PaymentRecord>::Erase(8));
        EXPECT_TRUE(Sent.empty());
    }
    EXPECT_EQ(Sent, Texts{"O7O8O9D8"});
}

TEST_F(MasterEditTest, LookUpsFollow) {
    CustomerRecord customer{};
    Stringx("Miller").CopyTo(customer.FullName, '\0');
    Stringx("555").CopyTo(customer.Telephone1, '\0');
    EXPECT_TRUE(MasterEdit<CustomerRecord>::Store(3, customer));
    EXPECT_EQ(CCustomerCursor().FindByTel1("555"), 3);

    CardRecord card{};
    Stringx("A1").CopyTo(card.Code, '\0');
    EXPECT_TRUE(MasterEdit<CardRecord>::Store(4, card));
    EXPECT_EQ(CCardCursor().FindByCode("A1"), 4);
    EXPECT_TRUE(MasterEdit<CardRecord>::Erase(4));
    EXPECT_EQ(CCardCursor().FindByCode("A1"), 0);
}

TEST_F(MasterEditTest, AListTakesItsEntriesAlong) {
    CListCursor list;
    const uint16_t n = list.Create(ListKind::Items, "Sauces");
    // Read after Create, so only the entry moves the code. When the code is back at this value
    // after Erase, the entry has gone with its list.
    const uint16_t before = SystemData_GetCode();
    EXPECT_TRUE(list.AddEntry(5));
    EXPECT_NE(SystemData_GetCode(), before);
    EXPECT_TRUE(MasterEdit<ListRecord>::Erase(n));
    EXPECT_EQ(SystemData_GetCode(), before);
}
