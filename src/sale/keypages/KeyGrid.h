// The grid of item keys on a key page.
#pragma once

#include "data/keys/KeypadLayout.h"

// Fills the page's key area with keys as large as those of the style; the page's other keys keep their places and move
// behind them. Without such a style the page keeps the item keys that it has.
void KeyGrid_Apply(KeypadLayoutRecord&, uint8_t style);

std::vector<uint8_t> KeyGrid_ItemKeys(const KeypadLayoutRecord&);      // those that the till fills with items
void KeyGrid_SetLink(KeypadLayoutRecord&, uint8_t key, uint16_t page); // 0 switches the key off
