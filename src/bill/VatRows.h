// For a printer that adds up the VAT by itself: what has several rates gets a row for each of them.
#pragma once

#include "data/bill/TrackRecord.h"

enum class DividedRows : uint8_t { Menus, All };
void Track_DivideByVat(TrackRecord&, DividedRows); // a copy that is printed, with the totals in its header
