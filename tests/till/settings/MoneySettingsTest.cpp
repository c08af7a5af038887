// Payments, documents, discounts, modifiers and VAT, as a manager programs them.
#include "till/Days.h"
#include "till/SettingsHand.h"

#include "FullDisk.h"

#include "data/records/Currencies.h"
#include "data/records/Customers.h"
#include "data/records/Discounts.h"
#include "data/records/Documents.h"
#include "data/records/Modifiers.h"
#include "data/records/Payments.h"
#include "data/system/DocumentNumber.h"
#include "data/system/SetupEdit.h"
#include "fiscal/files/GenericData.h"
#include "gui/settings/TableEditLock.h"
#include "reports/stats/StatBatch.h"
#include "zones/Screens.h"

namespace {

// Both runs use one folder, so the second till starts from what the first has left on disk. The
// saved voucher must come back changed, and the cheque that was left without saving must still
// have its old name.
TEST(Settings, AChangeIsThereAfterARestartAndBackForgetsOne) {
    TillFolder folder;
    SettingsHand::On(folder, Screens::Payments, [](Till&, SettingsHand& hand) {
        hand.Row("Meal voucher");
        hand.Picture("settings-list");
        hand.Action();
        hand.Type("PRICE", "8.50");
        hand.Toggle("Open DK");
        hand.Row("PRICE");
        hand.Picture("settings-record");
        hand.Row("PRICE");
        hand.Save();
        hand.Open("Cheque");
        hand.Type("DESCRIPTION", "Forgotten");
        hand.Second();
    });
    SettingsHand::On(folder, Screens::Payments, [](Till& till, SettingsHand& hand) {
        EXPECT_TRUE(Stored<PaymentRecord>(5).OpenDrawer);
        EXPECT_TRUE(hand.MayTouch("Cheque"));
        hand.Open("Meal voucher");
        EXPECT_EQ(hand.ValueOf("PRICE"), "8,50");
        // Empty input and zero are different answers for a price: an empty one leaves 8,50 as it
        // was, while "0" really sets 0,00.
        hand.Type("PRICE", "");
        EXPECT_EQ(hand.ValueOf("PRICE"), "8,50") << "only looked at";
        hand.Type("PRICE", "0");
        EXPECT_EQ(hand.ValueOf("PRICE"), "0,00");
        // Emptying a text asks first. The answer false keeps "Meal voucher", and true leaves the
        // field empty.
        hand.Type("DESCRIPTION", "");
        till.Answer(false);
        EXPECT_EQ(hand.ValueOf("DESCRIPTION"), "Meal voucher");
        hand.Type("DESCRIPTION", "");
        till.Answer(true);
        EXPECT_EQ(hand.ValueOf("DESCRIPTION"), "");
    });
}

TEST(Settings, ATableThatAnotherTillEditsCanOnlyBeRead) {
    TillFolder folder;
    SettingsHand::On(folder, Screens::Navigation, [](Till& till, SettingsHand& hand) {
        // Static, so that the lambda without captures that is put into ClaimTable.Call can still
        // write to it.
        static std::vector<int> asked;
        till.Do([] {
            SetupRecord linked = ::Setup();
            linked.Networked = 1;
            Setup_Use(linked);
            // The comma notes the table first and then answers 7, the number that the message on
            // the screen has to name.
            ClaimTable.Call = [](uint8_t table) { return asked.push_back(table), std::optional<uint16_t>(7); };
        });
        hand.GoTo(Screens::Modifiers);
        EXPECT_TRUE(till.Shows("Till 7 is changing"));
        till.Answer(true);
        EXPECT_FALSE(hand.MayTouch("Double"));
        hand.Exit();
        // Exactly two calls, in this order. One more claim while the table is being read would
        // lengthen the vector and fail here.
        EXPECT_EQ(asked, (std::vector{4, 255}));
    });
}

// Follows two payments that are linked to company 2. The link gives them its name, clears their
// cash flag and counts them in VoucherPayments. Renaming or erasing the company then reaches the
// payment that is still linked and leaves alone the one that was made cash again.
TEST(PaymentsMenu, VouchersFollowTheirCompany) {
    TillFolder folder;
    SettingsHand::On(folder, Screens::Companies, [](Till& till, SettingsHand& hand) {
        hand.Open("2");
        hand.Type("NAME", "Lunch Pass International");
        hand.Save();
        hand.GoTo(Screens::Payments);
        hand.Open("Cash");
        EXPECT_FALSE(hand.MayTouch("TICKET LUNCH")) << "all cash would be vouchers, for good";
        hand.Second();
        for (const char* payment : {"9", "10"}) {
            hand.Open(payment);
            hand.Toggle("CASH");
            hand.Choose("TICKET LUNCH", "Lunch Pass International");
            EXPECT_FALSE(hand.MayTouch("Use to Account"));
            hand.Save();
        }
        // The 24 characters of the company's name are cut to the first 16 in the payment: "Lunch
        // Pass Inter".
        EXPECT_EQ(Text(Stored<PaymentRecord>(9).Name), "Lunch Pass Inter");
        EXPECT_FALSE(Stored<PaymentRecord>(9).IsCash) << "nobody gets change for it";
        EXPECT_EQ(int{Stored<CompanyRecord>(2).VoucherPayments}, 2);
        hand.Open("9");
        // Making payment 9 cash again undoes the link: its name goes back to Cash and the
        // company's count falls from 2 to 1.
        hand.Toggle("CASH");
        hand.Save();
        EXPECT_EQ(Text(Stored<PaymentRecord>(9).Name), "Cash");
        EXPECT_EQ(int{Stored<CompanyRecord>(2).VoucherPayments}, 1);

        hand.Row("Account");
        hand.Second();
        EXPECT_TRUE(till.Shows("the till needs it"));
        till.Answer(true);
        // The same edit is left twice, first without saving and then with it, so the first round
        // must still find Cash in the record and the second Banknotes.
        for (const bool save : {false, true}) {
            hand.Open("9");
            hand.Type("DESCRIPTION", "Banknotes");
            hand.Exit();
            EXPECT_TRUE(till.Shows("Save the changes"));
            till.Answer(save);
            EXPECT_EQ(Text(Stored<PaymentRecord>(9).Name), save ? "Banknotes" : "Cash");
            // Leaving has closed the list of payments, and the second round needs it again to open
            // 9.
            if (!save) hand.GoTo(Screens::Payments);
        }
        hand.GoTo(Screens::Navigation);
        hand.GoTo(Screens::Companies);
        hand.Open("2");
        hand.Type("NAME", "Midi Pass");
        hand.Save();
        EXPECT_EQ(Text(Stored<PaymentRecord>(10).Name), "Midi Pass");
        // Erasing the company takes payment 10 along, which still depends on it. Payment 9 stays,
        // since its link was undone above.
        hand.Second();
        till.Answer(true);
        EXPECT_FALSE(CPaymentCursor().Read(10));
        EXPECT_TRUE(CPaymentCursor().Read(9));

        // Gives the erased payment 10 figures in the statistics, so that making a new one under
        // this number has something to warn about. Number 11 has none and must open without a box.
        till.Do([] {
            StatBatch paid;
            paid.Add(StatOf(StatKind::Payment, 10), 12, 9600);
            EXPECT_TRUE(paid.Commit(CSetupList::Of(false), 1));
        });
        hand.GoTo(Screens::Payments);
        hand.Open("10");
        EXPECT_TRUE(till.Shows("amounts of an erased one")) << "the month's report counts them with the new one's";
        till.Answer(true);
        hand.Second();
        hand.Open("11");
        EXPECT_FALSE(till.HasBox());
    });
}

TEST(CurrenciesMenu, OneThatGuestsPayWithIsNotErased) {
    TillFolder folder;
    // One flag serves as both the situation and the expected result: a currency in use brings up a
    // box naming the payment and its record stays, and an unused one is gone without a box.
    const auto erase = [&](bool isUsed) {
        SettingsHand::On(folder, Screens::Currencies, [=](Till& till, SettingsHand& hand) {
            hand.Row("Franken");
            hand.Second();
            EXPECT_EQ(till.Shows("Banknotes"), isUsed);
            if (isUsed) till.Answer(true);
            EXPECT_EQ(TableCursor<CurrencyRecord>().Read(1), isUsed);
        });
    };
    SettingsHand::On(folder, Screens::Payments, [](Till& till, SettingsHand& hand) {
        till.Do([] { EXPECT_TRUE(MasterEdit<CurrencyRecord>::Store(1, {"Franken", 950, 0, 0})); });
        hand.Open("9");
        hand.Toggle("CASH");
        hand.Choose("Currency", "Franken");
        hand.Type("DESCRIPTION", "Banknotes");
        hand.Save();
    });
    erase(true);
    SettingsHand::On(folder, Screens::Payments, [](Till&, SettingsHand& hand) {
        hand.Open("Banknotes");
        // Taking the currency away also brings back the name Cash, although Banknotes had been
        // typed, and it frees the currency for the second erase.
        hand.Choose("Currency", "NONE");
        hand.Save();
        EXPECT_EQ(Text(Stored<PaymentRecord>(9).Name), "Cash");
    });
    erase(false);
}

// A twin is stored on both sides, so each change of one document has to be followed in the other.
// The steps link 1 with 3, move the link to 6 and then erase 6, checking the opposite record each
// time.
TEST(DocumentsMenu, TwinsNameEachOtherAndAnUntouchedCounterGoesOn) {
    TillFolder folder;
    SettingsHand::On(folder, Screens::Documents, [](Till& till, SettingsHand& hand) {
        const auto twinOf = [](uint16_t n) { return int{Stored<DocumentRecord>(n).TwinDocument}; };
        hand.Open("Receipt");
        hand.Picture("documents");
        till.Do([] { DocumentNumber(1).Use(); }); // printed for a handheld meanwhile
        hand.Choose("Twice", "Invoice");
        hand.Save();
        // The counter moved to 2 while the record was open. Since the field wasn't edited, saving
        // must not put back the value that was read on opening. A typed value, as the 500 below,
        // is written.
        EXPECT_EQ(DocCounters_Get(1), 2u);
        EXPECT_EQ(twinOf(3), 1);

        hand.Open("Receipt");
        hand.Type("Counter", "500");
        hand.Open("Twice");
        hand.Picture("options");
        hand.Open("Staff meal");
        hand.Toggle("Suspended");
        // Suspended brings Always Customer with it: the field can't be touched, yet the stored
        // record must have it on.
        EXPECT_FALSE(hand.MayTouch("Always Customer"));
        hand.Save();
        EXPECT_EQ(DocCounters_Get(1), 500u);
        EXPECT_TRUE(Stored<DocumentRecord>(1).AlwaysCustomer);
        // Moving the twin from Invoice to Staff meal has to clear the old partner, so 3 holds 0
        // and 6 now holds 1.
        EXPECT_EQ(std::pair(twinOf(3), twinOf(6)), std::pair(0, 1));

        hand.Row("Staff meal");
        hand.Second();
        till.Answer(true);
        EXPECT_EQ(twinOf(1), 0);
    });
}

TEST(DocumentsMenu, GivesNoNumberTwiceInADay) {
    TillFolder folder;
    folder.Run([](Till& till) { till.Do([] { SellAtCounter(101, 2); }); });
    SettingsHand::On(folder, Screens::Documents, [](Till& till, SettingsHand& hand) {
        hand.Open("Receipt");
        // The sales have moved the counter to 3, so 2 would be given a second time today. The save
        // is refused and 3 stays, whereas 20 lies ahead of all given numbers and is accepted.
        hand.Type("Counter", "2");
        hand.Save();
        EXPECT_TRUE(till.Shows("before the day is closed")) << "a copy of one receipt would have both on it";
        till.Answer(true);
        EXPECT_EQ(DocCounters_Get(1), 3u);
        hand.Type("Counter", "20");
        hand.Save();
        EXPECT_EQ(DocCounters_Get(1), 20u);
        hand.Row("Pre-bill");
        hand.Row("Receipt");
        // Erasing the document and making it anew under the same number must not restart its
        // counter, or the day's numbers would come again. It still stands at 20 afterwards.
        hand.Second();
        till.Answer(true);
        hand.Open("1");
        hand.Type("Description", "Bon");
        hand.Save();
        EXPECT_EQ(Text(Stored<DocumentRecord>(1).Name), "Bon");
        EXPECT_EQ(DocCounters_Get(1), 20u);
    });
}

TEST(DiscountsMenu, ACoverChargeIsASurchargeByAmount) {
    TillFolder folder;
    SettingsHand::On(folder, Screens::Discounts, [](Till&, SettingsHand& hand) {
        hand.Open("3");
        EXPECT_FALSE(hand.MayTouch("Covers"));
        hand.Second();
        hand.Open("Happy hour");
        hand.Type("%", "15");
        EXPECT_EQ(hand.ValueOf("%"), "15,00");
        hand.Toggle("Covers");
        hand.Save();
        const auto cover = Stored<DiscountChargeRecord>(11);
        // Switching on Covers alone has to set all three flags, turning a discount in percent into
        // a surcharge by amount.
        EXPECT_TRUE(cover.IsCover && cover.IsAmount && !cover.IsDiscount);
    });
}

TEST(ModifiersMenu, ValueAndFreePriceFollowTheType) {
    TillFolder folder;
    SettingsHand::On(folder, Screens::Modifiers, [](Till&, SettingsHand& hand) {
        hand.Open("Half portion");
        // The stored digits stay the same and the type decides how they are read: 500 is 0,500
        // with three decimals and 5,00 with two.
        EXPECT_EQ(hand.ValueOf("€ / %"), "0,500");
        hand.Choose("Type", "PLU");
        EXPECT_EQ(hand.ValueOf("€ / %"), "5,00");
        // Free Price is switched on while Amount is, and taking Amount back must clear it too, or
        // the record would be saved with a flag that its type doesn't allow.
        hand.Toggle("Amount");
        hand.Toggle("Free Price");
        hand.Toggle("Amount");
        hand.Save();
        EXPECT_FALSE(Stored<ModifierRecord>(4).FreePrice);
    });
}

TEST(VatMenu, RatesChangeOnlyAfterAClosing) {
    TillFolder folder;
    SettingsHand::On(folder, Screens::Vat, [](Till& till, SettingsHand& hand) {
        hand.Type("VAT 2%", "7");
        hand.Picture("vat");
        hand.Exit();
        // Rates are kept in hundredths of a percent, so the typed 7 is stored as 700. VatRates
        // counts from 0, which puts VAT 2% at index 1.
        EXPECT_EQ(::Setup().VatRates[1], 700);
        {
            // The file has no room until the end of this block. The change to 8 must then be
            // refused as a whole, so that the rate is still 700 afterwards.
            const NoRoomFor full("Statistics.last"); // what was sold at 7 % can't be kept apart
            hand.GoTo(Screens::Vat);
            hand.Type("VAT 2%", "8");
            hand.Exit();
            EXPECT_TRUE(till.HasBox());
            till.Answer(true);
        }
        EXPECT_EQ(::Setup().VatRates[1], 700);
        till.Do([] { NF525_WriteOutOfWork({}); });
        hand.GoTo(Screens::Vat);
        till.Answer(true);
        EXPECT_EQ(till.Screen(), Screens::MainMenu);
        hand.GoTo(Screens::SetupMenu);
        hand.GoTo(Screens::SystemSettings);
        EXPECT_FALSE(hand.MayTouch("Tax Excluded")) << "what is cancelled later must be signed as it was sold";
    });
}

} // namespace
