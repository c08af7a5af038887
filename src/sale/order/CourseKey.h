// The courses of a table: starts one, moves rows to one, holds and fires them.
#pragma once

#include "sale/screen/Sale.h"

enum class CourseResult : uint8_t { Done = 0, Refused = 11, SendOrder = 100 };

constexpr uint16_t HoldAndFire = 0xFFFE; // number of the key that holds and fires

CourseResult Reg_CourseLevelKey(Sale&);
