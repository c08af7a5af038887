// The key that tells who works at the till: its id is what a waiter's record holds.
#pragma once

#include "core/Stringx.h"
#include "core/board/IButton.h"

void App_SetKeyReader(CIButton*); // null: there is none

enum class KeyChange {
    None,
    Changed,   // also: taken away
    NotWatched // nobody is logged in with a key
};

// Since the last poll, reset or set. The id is only given with Changed; no key: eleven zeros.
KeyChange OperatorKey_Poll(Stringx* id = nullptr);     // 12 digits; None while the till asks for no keys
KeyChange OperatorKey_PollFull(Stringx* id = nullptr); // 16 digits
bool OperatorKey_WasTaken();                           // since the last poll; another one is for the screen to see
bool OperatorKey_Check();                              // false: a key is wanted, and another one or none lies there
std::optional<KeyId> OperatorKey_OnReader();           // the key that lies there now
Stringx OperatorKey_Text(const KeyId&);                // as a waiter's record holds it
void OperatorKey_Hide(bool);                           // from any thread: the reader says that it has none
void OperatorKey_Reset();
void OperatorKey_Set(const Stringx& id);
