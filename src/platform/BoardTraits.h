// The board that the till runs on, and how it differs from the others.
#pragma once

#include <cstdint>

struct BoardTraits {
    uint8_t Type;
    const char *Library, *Adapter;    // the board's own library; the name of its network adapter
    const char *Package, *OldPackage; // how its software packages are named; null: it takes none
    uint32_t PictureMemory;           // KB
    bool Reduced;                     // without some features
    bool OwnDisplay;                  // a customer display that its library drives
    bool RgbLed, KeyLed;              // in its case; beside the reader of operator keys
    bool IsSecond;                    // the newer hardware
};

// Set in the registry, below "Board": "Type", 0 to 19, and "Second", 1 for the newer hardware.
const BoardTraits& Board();

uint8_t Board_GetType();
uint16_t Board_GetModelId(); // the type, or 0xFFFF for a reduced one
