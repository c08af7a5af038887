// Document types. Two that are twins name each other.
#pragma once

#include "data/records/Documents.h"

bool Document_Store(uint16_t n, const DocumentRecord&);
bool Document_Erase(uint16_t n);
