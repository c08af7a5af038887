/*
 * Checks that edited settings come into force only when they are saved, by Save or at the end of
 * the object, and that a failed write changes nothing.
 */
#include "data/system/SetupEdit.h"

#include "Shop.h"
#include "platform/Disk.h"

#include <gtest/gtest.h>

TEST(SetupEdit, SettingsAreStoredOnceOrNotInForce) {
    const Shop shop; // ::Setup: a test has a Setup of its own
    {
        SetupEdit settings;
        settings->PosNumber = 7;
        settings->Country = Region::France;
        EXPECT_EQ(::Setup().PosNumber, 1);
    }
    EXPECT_EQ(::Setup().PosNumber, 7);
    // Empties the settings in memory, so that the 7 can only come from the store.
    Setup_Use({});
    ASSERT_TRUE(Setup_Load());
    EXPECT_EQ(::Setup().PosNumber, 7);
    EXPECT_EQ(::Setup().Country, Region::France);

    struct BrokenDisk : Disk {
        BrokenDisk() { Disk_Use(this); }
        ~BrokenDisk() override { Disk_Use(nullptr); }
        int Write(int, std::span<const uint8_t>, int64_t) override {
            errno = EIO;
            return -1;
        }
        void Pause(int) override {}
    } broken;
    SetupEdit settings;
    settings->PosNumber = 8;
    EXPECT_FALSE(settings.Save());
    EXPECT_EQ(::Setup().PosNumber, 7);
}

TEST(SetupEdit, WhatHasComeWhileAScreenStoodOpenStays) {
    const Shop shop;
    SetupEdit open;
    // This temporary object saves at the end of the line. The older copy in open must then store
    // its own change without undoing the VAT rate.
    SetupEdit()->VatRates[0] = 1300;
    open->PosNumber = 7;
    EXPECT_TRUE(open.Save());
    EXPECT_EQ(::Setup().VatRates[0], 1300);
    EXPECT_EQ(::Setup().PosNumber, 7);
}
