// Machines that pour drinks when a sale tells them to. Any thread may call; without a machine all succeeds.
#pragma once

#include <cstdint>

struct TrackRecord;

constexpr int PouredByHandMinutes = 10; // no guest waits longer for his drink

bool DispenserPlugin_IsBound(); // this till has one

// The rows that wait for it are then marked as credited. What did not get through raises an alarm of the bill, and goes
// with its next order.
bool Dispenser_Serve(TrackRecord&);
bool Dispenser_TakeBack(TrackRecord&); // all that was credited

// For a bill that somebody else keeps: what did not get through goes with the next order, whichever that is. On the
// thread of the screens.
void Dispenser_Order(const TrackRecord&, bool takesBack);

void DispenserPlugin_ShowFailures(); // in the status bar; on the thread of the screens
