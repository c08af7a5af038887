// Whole files as texts.
#pragma once

#include "core/Stringx.h"

#include <optional>

std::optional<std::string> File_ReadText(const Path&);
