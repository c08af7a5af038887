// The histories on the disk: one file for each open bill, which becomes that of its document when the bill is closed.
#pragma once

#include "bill/BillDesk.h"
#include "bill/Chronology.h"
#include "core/Hook.h"

struct ChronoDocument {
    uint8_t Kind = 0;
    uint8_t Terminal = 0;
    uint16_t Type = 0;
    uint32_t CloseStamp = 0;
};

void Chrono_Init(); // makes the folder

// What happened since the last time goes to the file of the bill, headed by who stores it, when and where. False: it
// waits for the next time.
bool Chrono_SavePending(const TrackRecord&);
bool Chrono_SaveTrack(const TrackRecord&); // a history from the rows, for a bill that came without one

bool Chrono_Append(BillKey, std::span<const ChronoRecord>);
bool Chrono_Append(const ChronoDocument&, std::span<const ChronoRecord>);
ChronoList Chrono_Load(BillKey);
ChronoList Chrono_Load(const ChronoDocument&);

// Those of a client lie with its server.
inline Hook<bool, BillKey, std::span<const ChronoRecord>> SendChronology;
inline Hook<ChronoList, BillKey> FetchChronology;
inline Hook<ChronoList, const ChronoDocument&> FetchDocumentChronology;
inline Hook<bool, const ChronoDocument&, BillKey> ReopenChronology;

bool Chrono_CloseToDocument(BillKey, const ChronoDocument&, bool keepsOpen); // a bill that stays open keeps its own
bool Chrono_ReopenFromDocument(const ChronoDocument&, BillKey);
bool Chrono_CopyFile(BillKey to, BillKey from);
bool Chrono_MoveFile(BillKey to, BillKey from); // behind what the other one has

constexpr uint8_t AllChronoKinds = 255;
void Chrono_DeleteKind(uint8_t kind); // after a Z report
void Chrono_DeleteOpen(uint8_t kind);
