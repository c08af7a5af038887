// The screen that a till shows while nobody works at it: the way in for each waiter.
#pragma once

struct EventRecord;

void StartScreen_Run(EventRecord&);
