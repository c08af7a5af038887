#include "customers/cards/TicketCheck.h"

#include "MealVouchers.h"
#include "TestRoot.h"
#include "bill/Bills.h"
#include "core/DateTime.h"
#include "core/file/File.h"

#include <gtest/gtest.h>

namespace {

TEST(MealVoucher, ItsCodeIsTakenApartAndChecked) {
    const auto ticket = TicketCode_Parse("123456789120085021334516");
    ASSERT_FALSE(ticket) << "the sum is not 13";
    const std::string code = VoucherCode(123456789, 850, 2, 6);
    EXPECT_EQ(code, "123456789120085029134516");
    const UsedTicket read = TicketCode_Parse(code).value();
    EXPECT_EQ(std::tuple(+read.Serial, +read.Value, +read.Series, +read.Year), std::tuple(123456789u, 850, 2, 6));
    EXPECT_FALSE(TicketCode_Parse(code + "0"));
    EXPECT_FALSE(TicketCode_Parse(code.substr(1)));
}

TEST(MealVoucher, IsGoodFromDecemberBeforeToJanuaryAfter) {
    const struct {
        uint32_t Year, Today;
        bool Good;
    } cases[] = {{6, 260615, true},  {5, 260131, true}, {5, 260201, false}, {7, 261201, true},
                 {7, 261130, false}, {9, 300115, true}, {0, 291215, true},  {4, 260115, false}};
    for (const auto& c : cases) {
        UsedTicket ticket{};
        ticket.Year = c.Year;
        EXPECT_EQ(TicketCode_CheckYear(ticket, c.Today), c.Good) << c.Year << ' ' << c.Today;
    }
}

TEST(MealVoucher, ThoseOfTodayAreKnownAfterARestartWhateverStandsBeforeThem) {
    const TestRoot root;
    const Path file = "\\Flash Disk\\Tickets.bin";
    const std::string code = VoucherCode(900, 850, 1), old = VoucherCode(100, 850, 1);
    UsedTicket both[] = {*TicketCode_Parse(old), *TicketCode_Parse(code)};
    both[0].Date = 200101;
    both[1].Date = Date_TodayYYMMDD();
    ASSERT_TRUE(File_Replace(file, BytesOf(both)));

    ASSERT_TRUE(UsedTickets_Load(file));
    UsedTickets_Forget([](const UsedTicket&) { return true; }); // an older program didn't note that it was paid
    EXPECT_EQ(Ticket_Check(code).State, TicketState::UsedToday);
    EXPECT_EQ(Ticket_Check(old).State, TicketState::Valid);
    EXPECT_FALSE(UsedTickets_Add(both[1]));
    EXPECT_TRUE(UsedTickets_Withdraw(both[1]));
    EXPECT_EQ(File_Read(file)->size(), 0u);
    EXPECT_EQ(Ticket_Check(code).State, TicketState::Valid);
}

TEST(MealVoucher, ComesBackOnlyWithTheDocumentThatItPaid) {
    const TestRoot root;
    ASSERT_TRUE(UsedTickets_Load("\\Flash Disk\\Tickets.bin"));
    const std::string lunch = VoucherCode(100, 850, 1), dinner = VoucherCode(200, 850, 1);
    const std::string colleague = VoucherCode(300, 850, 1);
    const auto closed = [](uint16_t document, const std::string& voucher) {
        TrackRecord bill = Bill({Row(RowType::Payment, 0, 850)});
        bill.DocumentType = document;
        bill.CloseStamp = 1; // each kind of document begins with it
        bill.EntryTerminal = 1;
        EXPECT_EQ(Ticket_Check(voucher).State, TicketState::Valid);
        EXPECT_TRUE(Ticket_PayWithLastRead(bill.Row[0]));
        Ticket_SettlePayments(bill);
        return bill;
    };
    const TrackRecord receipt = closed(1, lunch);
    closed(1, colleague);
    closed(2, dinner); // an invoice
    const auto valid = [&] {
        return (Ticket_Check(lunch).State == TicketState::Valid) +
               (Ticket_Check(colleague).State == TicketState::Valid);
    };
    for (int times = 0; times < 2; ++times) { // the power went between
        EXPECT_TRUE(Ticket_GiveBackPayments(receipt, {850})) << "one was paid in cash";
        EXPECT_EQ(valid(), 1);
    }
    EXPECT_TRUE(Ticket_GiveBackPayments(receipt));
    EXPECT_EQ(valid(), 2);
    EXPECT_EQ(Ticket_Check(dinner).State, TicketState::UsedToday);
}

} // namespace
