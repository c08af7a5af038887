// What an operating mode or a reduced model leaves out.
#pragma once

#include <cstdint>

enum class Feature : uint8_t {
    NetworkRole = 1,
    EightMenus,
    CourseLevels,
    Seats,
    ComboMenus,
    WeighedItems,
    LayoutEditing,
    CustomerBalance, // and the list of cards
    ItemPhotos,
    CashInOut,
    HandheldClosing,
    FiscalPrinterA,
    ServerRole = 24
};

bool SysMode_FeatureEnabled(Feature);
