// What an operating mode or a reduced model leaves out.
#pragma once

#include <algorithm>
#include <cstdint>
#include <span>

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

inline std::span<const Feature> FeaturesLeftOut; // by the operating mode; the only one there is has everything

inline bool SysMode_FeatureEnabled(Feature feature) {
    return std::ranges::find(FeaturesLeftOut, feature) == FeaturesLeftOut.end();
}

void SysMode_ApplyFeatureLimits(); // to the settings in memory, and to the menus
