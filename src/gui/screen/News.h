// What the background services have changed, for whoever stands behind every screen.
#pragma once

#include "gui/Hooks.h"

TickResult Background_News(); // since it was asked last, also while a box stood before the screen

// As long as a question, a keyboard or a list waits for somebody.
class PersonAsked {
public:
    PersonAsked();
    ~PersonAsked();
    PersonAsked(const PersonAsked&) = delete;
    PersonAsked& operator=(const PersonAsked&) = delete;

    static bool OnlyThat(); // the program waits for nothing else
};
inline Hook<void> PersonAnswered;

inline Hook<void, TickResult> FollowNews; // each turn of a screen: to wait for a lost server, or to ask a person
