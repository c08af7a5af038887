// A text file of named sections:
//     $Promo 1
//     NAME=Two for one
//     $END PROMO 1
#pragma once

#include "core/Stringx.h"

#include <optional>
#include <utility>

struct TextSection {
    Stringx Name; // upper case, as the keys are
    std::vector<std::pair<Stringx, Stringx>> Pairs;

    Stringx Value(const char* key) const; // of the first pair with that key, else empty
};

std::optional<std::vector<TextSection>> SectionBook_Load(const Path&); // a section without its end line: nothing
