// Values that the operator types in a window of their own. Nothing: cancelled.
#pragma once

#include "core/Stringx.h"

#include <functional>
#include <optional>

std::optional<Stringx> AskText(const char* title, const Stringx& start, int most);
std::optional<Stringx> AskCode(const char* title, int most); // typed or scanned
// Present: what it is now, and stays when nothing is typed.
std::optional<int32_t> AskNumber(const char* title, int32_t min, int32_t max, int decimals = 0, int32_t present = 0);
std::optional<int32_t> AskAmount(const char* title, int32_t max); // "12" is 12,00 where the shop types whole units

// Tests type here in a person's place. Nothing is shown then.
inline std::function<std::optional<Stringx>(const char* title)> TypeAnswer;
