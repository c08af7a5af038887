// Which of the menus that one row counts are meant.
#pragma once

#include "data/bill/TrackRecord.h"

enum class PartChoice { Split };

uint32_t BillSplit_Choose(const TrackRecord&, int row, PartChoice); // one bit each; 0: none
