/*
 * Checks the tax counters: amounts are added to slots in memory, ending an update stores them for
 * TaxCounter_Read, and a control record beside them tells whether that update was finished.
 */
#include "fiscal/rows/TaxCounters.h"

#include "fiscal/FiscalShop.h"

#include <gtest/gtest.h>

TEST(TaxCounters, RatesShareSlotsUntaxedAmountsHaveTheirOwn) {
    TaxCounterRecord taxes = TaxCounter_Empty();
    EXPECT_TRUE(TaxCounter_AddAmounts(taxes, 2000, 1200, 200, 1000));
    EXPECT_TRUE(TaxCounter_AddAmounts(taxes, 0, 500, 0, 500));
    EXPECT_TRUE(TaxCounter_AddAmounts(taxes, 2000, -600, -100, -500));
    EXPECT_EQ(taxes.Total[0], 600);
    EXPECT_EQ(taxes.Total[1], 500);
    EXPECT_EQ(taxes.Negative, -600);
    for (uint16_t rate = 1; rate <= 7; ++rate) EXPECT_TRUE(TaxCounter_AddAmounts(taxes, rate, 1, 0, 1));
    EXPECT_FALSE(TaxCounter_AddAmounts(taxes, 8, 1, 0, 1)) << "there are nine slots";
    // 600 + 500 + 7 * 1: the refused rate adds nothing, and Negative, which gathers the negative
    // amounts apart, isn't part of the sum.
    EXPECT_EQ(TaxCounter_SumTotals(taxes), 1107);
}

TEST(TaxCounters, TellWhetherTheLastUpdateWasFinished) {
    const FiscalShop shop;
    TaxCounterRecord taxes = TaxCounter_Empty(), read;
    TaxCounter_AddAmounts(taxes, 2000, 1200, 200, 1000);
    EXPECT_TRUE(TaxCounter_EndUpdate(taxes));
    EXPECT_EQ(TaxCounter_Read(read), CounterCheck::Sound);
    EXPECT_EQ(TaxCounter_SumTotals(read), 1200);
    EXPECT_TRUE(TaxCounter_BeginUpdate(taxes));
    EXPECT_EQ(TaxCounter_Read(read), CounterCheck::Unfinished);
    // The checksum is one off, so the record no longer fits the counters; that counts as damage
    // and not as an open update.
    const TaxControlRecord other{'E', static_cast<uint16_t>(taxes.Crc + 1)};
    EXPECT_TRUE(File_Replace(Nf525_Path(NfFolder::Live, "TaxCtrlCounter.bin"), BytesOf(other)));
    EXPECT_EQ(TaxCounter_Read(read), CounterCheck::Damaged);
}

TEST(TaxCounters, AreSetAsideAsATable) {
    const FiscalShop shop;
    TaxCounterRecord taxes = TaxCounter_Empty();
    TaxCounter_AddAmounts(taxes, 2000, 1200, 200, 1000);
    EXPECT_TRUE(TaxCounter_SetAside(taxes));
    const auto files = Folder_Entries(Nf525_Path(NfFolder::NextArchive, "TaxCounter_*.csv"), Look::Files);
    ASSERT_EQ(files.size(), 1);
    const auto bytes = File_Read(files[0].Full());
    const std::string text(bytes->begin(), bytes->end());
    // Rate, net, VAT and total. A slot not in use shows the rate 65535, the largest uint16_t, as
    // 655,35.
    EXPECT_TRUE(text.starts_with("20,00;10,00;2,00;12,00;\r\n655,35;0,00;0,00;0,00;\r\n")) << text;
    EXPECT_EQ(std::ranges::count(text, '\n'), 9);
}
