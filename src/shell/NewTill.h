// The first start of all: a till without any data makes itself an empty shop.
#pragma once

#include "core/Stringx.h"

Path SystemDataFile();
bool NewTill_IsOne();
bool NewTill_Create(); // its main store is open afterwards
void NewTill_Fill();   // with the records and key pages that it can't sell without; those that are there stay

// A newer version may have moved the keys of a page, and then it has painted it anew.
void NewVersion_TakePages();
