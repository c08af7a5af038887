#include "gui/lists/SearchList.h"
#include "data/system/CodePage.h"

bool NameMatches(const Stringx& name, const Stringx& typed) {
    const auto plain = [](const Stringx& text) -> Stringx { return Shop_PlainLetters(std::string(text.View())); };
    return typed.IsEmpty() || Stringx("|U", {plain(name)}).MatchWildcard(Stringx("*|U*", {plain(typed)}).CStr());
}
