// The bill goes on the room of a guest. The server tells the hotel's system.
#pragma once

#include "sale/screen/Sale.h"

void HotelCharge_Screen(Sale&);
std::optional<bool> HotelCharge_TakeBack(TrackRecord&); // the guest pays here after all; nothing: no answer
