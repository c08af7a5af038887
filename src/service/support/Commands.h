// Codes that a technician types on the start screen in place of a waiter's. What follows the first "." is the
// command's argument. The codes are settings: "support-codes" among the till's secrets, a slot and its code a line.
#pragma once

#include "core/Stringx.h"

struct EventRecord;

// All other values are the screen to go to.
enum class SupportResult : uint16_t {
    NoData = 0,
    ToLauncher = 6,
    WrongValue = 806,
    BrowsePictures = 993,
    SlideShow,
    NotOnClient,
    Unknown,
    Failed,
    Done = 999,
    Restart = 1638,
    SwitchOff = 0xFFFF
};

std::optional<SupportResult> SupportCommand_Run(const Stringx& typed); // nothing: it is no code

// Runs it, and tells or goes where its result says. False: it is no code.
bool SupportCommand_Take(EventRecord&, const Stringx& typed);
