/*
 * Checks how customer accounts keep two records in step: the movements in a file for each
 * customer, and an index file with one balance per customer. Tests post movements or charge bills,
 * then damage, delete or hide files, cut the power or restart, and compare BalanceOf, which asks
 * the index, with AccountFile::Balance, which comes from the movements. CustomerAccounts_Start
 * loads the balances and repairs them from the movements, so tests call it after they change files
 * by hand. CustomerAccounts_Stop is the point by which copies are on the storage card. Debts are
 * negative throughout.
 */
#include "data/accounts/Accounts.h"

#include "DiskModel.h"
#include "UnreadableDisk.h"
#include "bill/Bills.h"
#include "bill/TrackTotals.h"
#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "data/accounts/AccountBackup.h"
#include "data/accounts/AccountStore.h"

#include <gtest/gtest.h>

namespace {

// Customers 3, 5 and 7 exist before the accounts start. The destructor stops the accounts while
// the shop and its folder still stand, since members go after its body.
struct AccountsTest : testing::Test {
    AccountsTest() {
        for (const uint16_t n : {3, 5, 7}) shop.Put<CustomerRecord>(n, "Customer");
        EXPECT_TRUE(CustomerAccounts_Start());
    }
    ~AccountsTest() override { CustomerAccounts_Stop(); }
    BillShop shop;
};

// The number goes into CloseStamp, which tells bills of the same date apart when they are charged.
TrackRecord BillOf(uint16_t customer, uint32_t number, std::initializer_list<TrackRow> rows) {
    TrackRecord bill = Bill(rows);
    Track_Recompute(bill);
    bill.Customer = customer;
    bill.DocumentType = 1;
    bill.CloseStamp = number;
    return bill;
}

// The amount is posted with its sign, so a negative deposit serves as a debt wherever the kind
// does not matter.
bool Post(uint16_t customer, int32_t amount, MovementKind kind = MovementKind::Deposit) {
    return AccountChange(customer).Post(AccountMovement_Build(kind, amount), "text\r\n");
}

// Gives 0 both for a settled account and for one that the index does not have.
int32_t BalanceOf(uint16_t customer) {
    const auto account = CustomerAccount_Find(customer);
    return account ? account->Balance : 0;
}

// Gives the first byte of each index record in file order, which is the customer's number for the
// small numbers used here. An incomplete record at the end is passed over.
std::string Offsets() {
    const auto bytes = File_Read(AccountIndex_Path());
    std::string text;
    for (size_t at = 0; at + sizeof(AccountRecord) <= bytes->size(); at += sizeof(AccountRecord))
        text += std::to_string((*bytes)[at]) + ' ';
    return text;
}

} // namespace

// 1 x 3,00 and 2 x 4,00 make 1100. Charging the bill again reports success but books nothing, so a
// till that lost power can simply repeat itself.
TEST_F(AccountsTest, BillsAreChargedOnce) {
    const TrackRecord bill = BillOf(7, 12, {Item(3, 1), Item(4, 2)});
    EXPECT_TRUE(CustomerAccount_ChargeTrack(bill));
    EXPECT_TRUE(CustomerAccount_ChargeTrack(bill)) << "the till was switched off before it knew";
    EXPECT_EQ(BalanceOf(7), -1100);
    EXPECT_TRUE(CustomerAccount_ChargeTrack(BillOf(7, 13, {Item(1)})));
    EXPECT_EQ(BalanceOf(7), -1200);
    EXPECT_TRUE(CustomerAccount_ChargeTrack(bill, MovementKind::Credit));
    EXPECT_EQ(BalanceOf(7), -100);
    EXPECT_TRUE(CustomerAccount_RecordCancellation(BillOf(7, 13, {Item(1)}), 1));
    EXPECT_EQ(BalanceOf(7), 0);
    EXPECT_FALSE(CustomerAccount_ChargeTrack(BillOf(0, 14, {Item(1)}))) << "no customer";
    // Number 13 with another date is another bill and is charged, although the old 13 was charged
    // and cancelled before.
    TrackRecord next = BillOf(7, 13, {Item(1)}); // the numbers have begun anew
    next.StampDate = 991231;
    EXPECT_TRUE(CustomerAccount_ChargeTrack(next));
    EXPECT_EQ(BalanceOf(7), -100);
    EXPECT_TRUE(CustomerAccount_RecordCancellation(next, 1));
    EXPECT_EQ(BalanceOf(7), 0);
    {
        constexpr uint32_t weeksAgo = 200101; // when the power went
        AccountChange account(7);
        // The first charge now bears an older date than the bill that is sent again, which still
        // has to be known as charged.
        account.Movements().Entries[0].Movement.Date = weeksAgo;
        EXPECT_TRUE(account.Save());
    }
    EXPECT_TRUE(CustomerAccount_ChargeTrack(bill));
    EXPECT_EQ(BalanceOf(7), 0);

    const AccountFile file(7);
    // Three charges, one credit and two cancellations. The repeated charges and the bill without a
    // customer have left no entry.
    ASSERT_EQ(file.Entries.size(), 6);
    EXPECT_EQ(file.Entries[0].Text, "Counter Mode\r\n"
                                    " 1 x Item                             3,00\r\n"
                                    " 2 x Item                             8,00\r\n");
    // Skips the 14 characters of the first line. A row is 42 characters and its line end, and a
    // credit shows its price as negative.
    EXPECT_EQ(file.Entries[2].Text.substr(14, 44), " 1 x Item                            -3,00\r\n");
}

// Surcharges and discounts stand indented below their item. The payment row gives no line, since
// the account tells what was eaten.
TEST_F(AccountsTest, RowsReadAsOnTheBill) {
    TrackRow offered = Item(1);
    // An offered item reads "Offer" instead of its price, and so does the surcharge on it.
    offered.SecondTotal = 1;
    constexpr uint16_t kilos = 12;
    shop.Put<ModifierRecord>(kilos, "Kilos", [](ModifierRecord& modifier) { modifier.Type = ModifierType::Measure; });
    TrackRow weight = Row(RowType::ItemSurcharge, kilos);
    weight.Weighed = 1;
    weight.Measure = 235;
    // Day menus carry the amount of the whole row: 120 x 17,90 = 2148,00. A count of three digits
    // takes the place of the blank before the x.
    const TrackRecord bill =
        BillOf(7, 1,
               {Item(2), weight, Row(RowType::FixedDiscount, 7, 50), offered, Row(RowType::FixedSurcharge, 7, 10),
                Item(3), Row(RowType::PercentOff, BillShop::TenOff), Row(RowType::DayMenu, 1, 1790),
                Row(RowType::DayMenu, 1, 214800, 120), Row(RowType::Payment, BillShop::Cash, 100)});
    EXPECT_TRUE(CustomerAccount_ChargeTrack(bill));
    EXPECT_EQ(AccountFile(7).Entries[0].Text, "Counter Mode\r\n"
                                              " 1 x Item                             2,00\r\n"
                                              "     Kilos 0,235\r\n"
                                              "     5 % off                         -0,50\r\n"
                                              " 1 x Item                            Offer\r\n"
                                              "     5 % off                         Offer\r\n"
                                              " 1 x Item                             3,00\r\n"
                                              "     - 10 %                          -0,30\r\n"
                                              " 1 x Day Menu                        17,90\r\n"
                                              "120x Day Menu                      2148,00\r\n");
}

// A cashier types "Dupont", "Dupont,4711", or "Dupont, Martin" when he pays for both.
TEST_F(AccountsTest, AChargeTellsWhoAteForTheCustomer) {
    TrackRecord bill = BillOf(7, 1, {Item(2)});
    for (const auto& [info, told] : {std::pair("", "Dupont"), {"4711", "4711"}, {"Martin", "Dupont, Martin"}}) {
        Stringx("Dupont").CopyTo(bill.EmployeeName, '\0');
        Stringx(info).CopyTo(bill.EmployeeInfo, '\0');
        // Without a new number the second and third charge would pass for repeats of the first and
        // add no entry.
        bill.CloseStamp++;
        EXPECT_TRUE(CustomerAccount_ChargeTrack(bill));
        EXPECT_EQ(Text(AccountFile(7).Entries.back().Movement.EmployeeInfo), told);
    }
}

// New accounts are appended as they come, 7 3 5. A settled one keeps its place until the next
// start, which drops it and sorts the rest by number.
TEST_F(AccountsTest, SettledAccountsLeaveTheFileAtTheNextStart) {
    for (const auto& [customer, amount] : {std::pair(7, 500), {3, -1200}, {5, -1200}})
        EXPECT_TRUE(Post(customer, amount));
    EXPECT_EQ(Offsets(), "7 3 5 ");
    EXPECT_TRUE(Post(3, 1200));
    EXPECT_TRUE(CustomerAccounts_Start());
    EXPECT_EQ(Offsets(), "5 7 ");
    EXPECT_EQ(CustomerAccounts_Total(), -700);
    // An account that the file already has is changed in its place, so the order stays.
    EXPECT_TRUE(Post(7, 100));
    EXPECT_EQ(Offsets(), "5 7 ");
    EXPECT_TRUE(CustomerAccounts_Start());
    EXPECT_EQ(BalanceOf(7), 600);
}

// A statement repeats the amount of bills that are booked already. Rebuilding must not add it, or
// customer 7 would owe 500 instead of 250.
TEST_F(AccountsTest, DamagedBalancesComeFromTheMovements) {
    EXPECT_TRUE(Post(3, -1000) && Post(3, 400) && Post(7, -250) && Post(7, -250, MovementKind::Statement));
    auto bytes = *File_Read(AccountIndex_Path());
    // One flipped bit in the first record is enough for the balances to be taken from the
    // movements. A missing index file, further down, leads to the same.
    bytes[2] ^= 1;
    EXPECT_TRUE(File_Replace(AccountIndex_Path(), bytes));
    EXPECT_TRUE(CustomerAccounts_Start());
    EXPECT_EQ(BalanceOf(3), -600);
    EXPECT_EQ(BalanceOf(7), -250);
    EXPECT_TRUE(File_Delete(AccountIndex_Path()));
    EXPECT_TRUE(CustomerAccounts_Start());
    EXPECT_EQ(CustomerAccounts_Total(), -850);
}

TEST_F(AccountsTest, NoPowerCutPartsMovementAndBalance) {
    // Posted before the disk is watched, so no cut can undo it. This is the 1 in the bound below.
    EXPECT_TRUE(Post(3, -100));
    DiskModel disk;
    for (const uint16_t customer : {3, 7, 3}) {
        EXPECT_TRUE(Post(customer, -100));
        disk.Acknowledge();
    }
    // Every cut is followed by a start as after switching on. Movement and balance must agree,
    // whether or not the last posting got through, and the account must take new ones.
    disk.EachCut([&] {
        Shop::Start();
        ASSERT_TRUE(CustomerAccounts_Start());
        for (const uint16_t customer : {3, 7}) EXPECT_EQ(BalanceOf(customer), AccountFile(customer).Balance());
        // A posting that was acknowledged may not be lost, while one that was under way may or may
        // not be there: with two acknowledged the total is -300 or lower.
        EXPECT_LE(CustomerAccounts_Total(), -100 * (1 + disk.Acknowledged()));
        EXPECT_TRUE(Post(3, -1));
        EXPECT_EQ(BalanceOf(3), AccountFile(3).Balance());
    });
}

// A renamed folder stands for a card that is pulled out, and its old name for one that is put
// back.
TEST_F(AccountsTest, ComeBackFromTheStorageCard) {
    std::filesystem::create_directory(shop.Root.Folder + "/Storage Card");
    EXPECT_TRUE(Post(3, -100) && Post(7, -200));
    CustomerAccounts_Stop();
    EXPECT_TRUE(CustomerAccount_Reset(3));
    EXPECT_EQ(CustomerAccounts_Total(), -200);
    CustomerAccounts_Stop();
    EXPECT_FALSE(CustomerAccount_Restore(5)) << "it was never there";
    std::filesystem::rename(shop.Root.Folder + "/Storage Card", shop.Root.Folder + "/Other");
    EXPECT_TRUE(Post(7, -1)); // and its copy is made at any time from then on
    CustomerAccounts_Stop();
    // Both calls have to fail: a false from the first lets the second run.
    EXPECT_FALSE(CustomerAccount_Restore(7) || CustomerAccount_Restore(0)) << "no card";
    std::filesystem::rename(shop.Root.Folder + "/Other", shop.Root.Folder + "/Storage Card");
    EXPECT_TRUE(CustomerAccount_Restore(7));
    // The last -1 was posted while the card was out, so the copy does not have it and the account
    // falls back to -200.
    EXPECT_EQ(BalanceOf(7), -200);
    EXPECT_EQ(AccountFile(7).Balance(), -200);
    EXPECT_TRUE(Post(5, -50));
    EXPECT_TRUE(CustomerAccount_Restore(0));
}

TEST_F(AccountsTest, AnOldHeadIsRenewed) {
    AccountMovement payment = AccountMovement_Build(MovementKind::Payment, 100);
    payment.PaymentNumber = 9;
    EXPECT_TRUE(AccountChange(7).Post(payment, "paid\r\n"));
    auto bytes = *File_Read(AccountFile_Path(7));
    // Spoils the version in the head and leaves fifty stray bytes behind the movement. The refresh
    // has to restore version 1, keep payment number 9 and pass over the stray bytes without making
    // an entry of them.
    bytes[0] = 0;
    bytes.resize(bytes.size() + 50, 'x'); // and a power cut
    EXPECT_TRUE(File_Replace(AccountFile_Path(7), bytes));
    EXPECT_TRUE(AccountFileHead_Refresh(7));
    const AccountFile file(7);
    EXPECT_EQ(file.Head.Version, 1);
    EXPECT_EQ(file.Head.LastPayment, 9);
    ASSERT_EQ(file.Entries.size(), 1);
    EXPECT_EQ(file.Entries[0].Text, "paid\r\n");
}

TEST_F(AccountsTest, OnlyAClientBelievesItsServer) {
    EXPECT_TRUE(Post(7, -100));
    // Without a copy from a server there is nothing to merge. With one, a till that is not
    // networked keeps its own -100, and a networked one takes over the -300.
    EXPECT_FALSE(CustomerAccount_MergeNetCopy().has_value());
    const AccountRecord sent{.Customer = 7, .Balance = -300, .FileOffset = 960, .Unused10 = {}, .Crc = 0};
    EXPECT_TRUE(Folder_CreatePath(AccountFolder() + "\\CustomerNetClient"));
    EXPECT_TRUE(File_Replace(AccountFolder() + "\\CustomerNetClient\\SingleAccounts.bin", BytesOf(sent)));
    EXPECT_EQ(CustomerAccount_MergeNetCopy()->Balance, -100);
    shop.Settings([](SetupRecord& settings) { settings.Networked = 1; });
    EXPECT_EQ(CustomerAccount_MergeNetCopy()->Balance, -300);
    EXPECT_EQ(BalanceOf(7), -300);
}

// -1000 - 200 - 30 = -1230. The balance has to hold although the second movement can no longer be
// read as it was written.
TEST_F(AccountsTest, ADamagedMovementCostsNeitherTheBalanceNorTheMovementsBehindIt) {
    EXPECT_TRUE(Post(3, -1000) && Post(3, -200) && Post(3, -30));
    const MovementIds ids = AccountFile_Read(3).AllIds();
    auto bytes = *File_Read(AccountFile_Path(3));
    // An id is the movement's offset in the file, so this flips a bit inside the second movement
    // and leaves its neighbours whole.
    bytes[ids[1] + 2] ^= 1;
    EXPECT_TRUE(File_Replace(AccountFile_Path(3), bytes));
    EXPECT_TRUE(CustomerAccounts_Start());
    EXPECT_EQ(BalanceOf(3), -1230);

    EXPECT_TRUE(Post(3, -4) && CustomerAccounts_Start());
    EXPECT_EQ(BalanceOf(3), -1234);
    // By now the file is mended: both movements are found under their old ids with their old
    // amounts, so whatever refers to them by id still fits.
    const AccountFile mended = AccountFile_Read(3);
    ASSERT_TRUE(mended.IsWhole() && mended.Find(ids[1]) && mended.Find(ids[2]));
    // The plus hands over a plain value instead of a reference to the record's field.
    EXPECT_EQ(+mended.Find(ids[1])->Movement.Amount, -200);
    EXPECT_EQ(+mended.Find(ids[2])->Movement.Amount, -30);
    // The damaged file is kept beside the mended one, byte for byte.
    EXPECT_EQ(File_Read(AccountFile_Path(3) + ".bad"), bytes);
}

TEST_F(AccountsTest, OneThatStaysUnreadableGoesOnWithWhatItCameTo) {
    // Takes the balance and the number of movements that a new file has to begin with. Posting is
    // refused until the account has begun anew, and the one posted afterwards accounts for the 1
    // in each expectation.
    const auto beginAnew = [](int32_t balance, size_t movements) {
        const UnreadableDisk disk(AccountFile_Path(3).View());
        EXPECT_FALSE(Post(3, -1));
        EXPECT_TRUE(CustomerAccount_BeginAnew(3) && CustomerAccounts_Start());
        EXPECT_TRUE(Post(3, -1));
        EXPECT_EQ(BalanceOf(3), balance - 1);
        EXPECT_EQ(AccountFile(3).Balance(), balance - 1);
        EXPECT_EQ(AccountFile(3).Entries.size(), movements + 1);
    };
    EXPECT_TRUE(Post(3, -1000) && Post(3, -200));
    // There is no card yet, so the index is all that is left: a single movement carries the whole
    // -1200.
    beginAnew(-1200, 1);
    std::filesystem::create_directory(shop.Root.Folder + "/Storage Card");
    EXPECT_TRUE(Post(3, -30));
    CustomerAccounts_Stop();
    // The card has the movements themselves: the one that carried -1200, then -1 and -30. Three
    // come back instead of one sum.
    beginAnew(-1231, 3);
}

TEST_F(AccountsTest, ADebtIsKnownFromTheCardWhenItsMovementsAndAllBalancesAreUnreadable) {
    std::filesystem::create_directory(shop.Root.Folder + "/Storage Card");
    EXPECT_TRUE(Post(3, -1000) && Post(7, -5));
    CustomerAccounts_Stop();
    const UnreadableDisk disk(AccountFile_Path(3).View());
    // The index is given up as well, so the debt of customer 3 can come from the card alone.
    // Customer 7 still has a readable file of movements.
    EXPECT_TRUE(AccountIndex_BeginAnew() && CustomerAccount_BeginAnew(3));
    EXPECT_EQ(BalanceOf(3), -1000);
    EXPECT_EQ(AccountFile(3).Balance(), -1000);
    EXPECT_EQ(BalanceOf(7), -5);
}

TEST_F(AccountsTest, NoPowerCutLeavesADebtWithoutItsMovements) {
    EXPECT_TRUE(Post(3, -100) && Post(7, -5));
    // Watching begins after the postings, so the cuts fall into the reset.
    DiskModel disk;
    EXPECT_TRUE(CustomerAccount_Reset(3));
    disk.EachCut([&] {
        Shop::Start();
        ASSERT_TRUE(CustomerAccounts_Start());
        // Either both still tell -100 or both tell 0. A balance without movements would be a debt
        // that nobody can explain.
        EXPECT_EQ(BalanceOf(3), AccountFile_Read(3).Balance());
    });
}
