// What the till says to a person. Each message is a row: the number of its box, its text and its code.
#pragma once

#include "gui/screen/MsgBox.h"

#include <functional>

struct Msg {
    int Number;
    const char* Text; // a template; "_" begins the second line
    int Code = 0;     // shown in front of the text
};

inline constexpr Msg NotEnabled{191, "Function not Enabled"}; // on this till

void Tell(const Msg&, Args = {});
bool Confirm(const Msg&, Args = {});

// Stands while the program works.
class WaitBox {
public:
    explicit WaitBox(const Msg&, Args = {});
    ~WaitBox();
    WaitBox(const WaitBox&) = delete;
    WaitBox& operator=(const WaitBox&) = delete;

private:
    CMsgBox Box;
};

// Tests read and answer here in a person's place. Nothing is shown then.
inline std::function<bool(const Msg&, const Stringx& text)> AnswerMessage;
