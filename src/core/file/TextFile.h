// Whole files as texts.
#pragma once

#include "core/Stringx.h"

#include <optional>

inline Bytes TextBytes(std::string_view text) { return {reinterpret_cast<const uint8_t*>(text.data()), text.size()}; }

std::optional<std::string> File_ReadText(const Path&);
