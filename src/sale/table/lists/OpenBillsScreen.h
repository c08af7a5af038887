// All open bills of one kind as a list that can be sorted and searched.
#pragma once

#include "sale/screen/Sale.h"

void OpenTracks_Screen(Sale&); // the kind is the event's
