// The functional area: keys that all pages of a family have in common, behind their own. A file keeps them for each
// family, which is the picture set of its pages; a change there reaches the pages when they are made anew.
#pragma once

#include "data/keys/KeypadLayout.h"

bool SharedKeys_Save(const KeypadLayoutRecord&); // those of the page become those of its family
bool SharedKeys_CopyToAll(uint16_t family);      // to the families that have some
bool SharedKeys_Take(KeypadLayoutRecord&);       // false: the page has none, or nothing has changed
void SharedKeys_Import();                        // into all pages made by hand
