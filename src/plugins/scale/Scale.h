// What the drivers of scales share. Each protocol adds Dll_Hello, Dll_GetVersion and its way to weigh.
#pragma once

#include "plugins/common/Plugin.h"

inline _CSerialPort Port;
inline bool Overloaded = false; // said the last answer

constexpr char Stx = 2, Etx = 3;

// Nothing when anything but digits stands there: a disturbed byte must not be sold as a weight.
std::optional<int32_t> Scale_Number(std::string_view digits);
