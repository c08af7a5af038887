// The screen that a till shows while nobody works at it: the way in for each waiter.
#pragma once

struct Sale;

void StartScreen_Run(Sale&);
