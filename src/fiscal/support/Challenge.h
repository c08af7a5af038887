// A technician without his key answers a challenge. Only who knows the till's secret "support" can work the answer out.
#pragma once

#include "core/Stringx.h"

#include <optional>

Stringx SupportChallenge_Create(); // twelve hexadecimal digits

// What the support desk does. The answer is the five letters of the technician's number, and five digits.
Stringx SupportChallenge_Answer(const Stringx& technician, const Stringx& challenge, std::string_view secret);

std::optional<Stringx> SupportChallenge_Check(const Stringx& answer, const Stringx& challenge); // his key
