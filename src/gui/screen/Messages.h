// What the till says to a person. Each message is a row: the number of its box, its code and its text.
#pragma once

#include "gui/screen/MsgBox.h"

struct Msg {
    int Number;
    const char* Text; // a template; "_" begins the second line
    int Code = 0;     // shown before the text
};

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
