// The tests of the till's hardware. They run before its data are read, each on a page of its own.
#pragma once

#include "core/Types.h"

bool HwTest_Menu(); // true: a backup or restore of the whole system was ordered from the launcher

void HwTest_SystemInfo();
void HwTest_TouchKeyboard();
void HwTest_Rfid();
void HwTest_DallasKey();

void HwTest_Beeper();
void HwTest_Drawers();
void HwTest_Backlight();
void HwTest_Bluetooth();

void HwTest_SerialLoopback();
void HwTest_SerialSearch();

void HwTest_Ram();
void HwTest_Storage();
bool Ram_HoldsPatterns(Room); // one pass over whole megabytes

void HwTest_NetworkSettings();
void HwTest_PingScan();
void HwTest_DeviceSearch();
