// The values of the small states that rows and bills keep in two bits.
#pragma once

#include "core/Types.h"

// CreditMode: whether the drinks dispenser has been told what it may pour.
namespace Dispensed {
enum : uint8_t { Never, Due, Credited };
}

// CallState: what the kitchen knows of a row's course.
namespace CourseCall {
enum : uint8_t { None, WithCourse, Called, Ended }; // ended: what is left of it waits for another call
}
