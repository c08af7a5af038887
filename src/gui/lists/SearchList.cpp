#include "gui/lists/SearchList.h"

bool NameMatches(const Stringx& name, const Stringx& typed) {
    return typed.IsEmpty() || Stringx("|U", {name}).MatchWildcard(Stringx("*|U*", {typed}).CStr());
}
