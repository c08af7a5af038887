// A month to choose a day from.
#pragma once

#include "core/Types.h"

#include <optional>

std::optional<uint32_t> AskDate(Point corner); // yymmdd; opens over the screen with the present month

class Stringx;
Stringx Calendar_WeekDayName(int day); // from 0, Monday
