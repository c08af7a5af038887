// Bills that are charged to a room, through the driver of the hotel's system. It is loaded at its first use.
#pragma once

#include "core/Stringx.h"

struct TrackRecord;

enum class HotelResult : uint8_t { Sent, NoDriver, NothingToCharge, Refused };

bool HotelPlugin_Ensure(); // false: no hotel, no account on its server, or no driver
HotelResult HotelPlugin_SendOrder(uint32_t number, const TrackRecord&, bool refund); // with its VAT totals stored
bool HotelPlugin_GetRoomList(const Path&); // also true when the hotel has no new one, and the file stays

// It may have fallen silent at the last order, and still hold half of it, or its lock.
bool HotelPlugin_IsUnsure();
bool HotelPlugin_PutRight(); // false: it does not answer
