/*
 * Draws the default page of keys and then the current room's into one record, expects both to
 * succeed and saves their pictures under /tmp.
 */
#include "till/Till.h"

#include "data/keys/KeyPages.h"
#include "gui/keys/KeypadPage.h"

namespace {

TEST(SalesPages, Look) {
    TillFolder().Run([](Till& till) {
        KeypadLayoutRecord page;
        till.Do([&] { EXPECT_EQ(Keypad_DrawLayout(page, KeyPage::Default), PageDrawn::Yes); });
        till.SavePng("/tmp/pages-sales.png");
        till.Do([&] { EXPECT_EQ(Keypad_DrawLayout(page, KeyPage::CurrentRoom), PageDrawn::Yes); });
        till.SavePng("/tmp/pages-rooms.png");
    });
}

} // namespace
