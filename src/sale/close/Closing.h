// The steps that all ways to close a bill share.
#pragma once

#include "print/documents/PrintResult.h"

#include <cstdint>

struct DocumentRecord;
struct TrackRecord;

struct Booking {
    uint8_t JournalKind = 0;
    uint8_t JournalMode = 1; // 5 training
    uint8_t JournalArgument = 0;
    uint8_t Source = 0;
    uint8_t Store = 0; // page store for the master data
    bool Aggregates = true;
    bool BookedAsZero = false;
    bool ChargeAccount = false;
    int32_t Difference = 0;
};
bool BookBill(TrackRecord&, const Booking&); // journal, then statistics, then the customer's account

enum class KitchenTicket : uint8_t { Cancelled = 242, Reprint = 247, TakenBack = 248, Order = 254 };
PrintResult SendToKitchen(TrackRecord&, KitchenTicket);

enum class DrawerMoment : uint8_t { OnRequest = 1, OnFinalize = 2 };
bool OpenDrawerFor(const TrackRecord&, const DocumentRecord&, DrawerMoment);

void PrepareCopy(TrackRecord&, const DocumentRecord&, bool fiscal); // the rows as the document prints them
bool PrintChangeSlip(const TrackRecord&, const DocumentRecord&);
