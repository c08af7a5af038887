// Finds documents in the journal, the newest first.
#pragma once

#include "journal/reader/BillReader.h"

constexpr uint16_t HotelDocument = 254; // as a type: the number is that of the hotel charge

struct DocumentId {
    uint8_t Terminal;
    uint16_t Type;
    uint32_t Number;
};

DocumentId DocumentId_Of(const TrackHeader& closed);
uint32_t Document_Time(const TrackHeader& closed); // hhmm, when it was closed or erased

std::vector<JournalDocEntry> JournalList_Fill(Journal, int transactions); // sales and cancellations among the newest

std::vector<JournalDocEntry> JournalList_WithNumber(Journal, uint32_t number); // of any till and type

std::optional<JournalDocEntry> Journal_FindDocument(Journal, const DocumentId&);
std::optional<JournalDocEntry> Journal_ReadEntryAt(const Path& copy, Journal, uint32_t heading);
bool Journal_StillHas(Journal, const TrackRecord& read); // not where a damaged one has begun anew since
std::optional<JournalDocEntry> Journal_FindTrack(const TrackRecord&, Journal); // written since it was closed
std::optional<JournalDocEntry> Journal_FindLastSaleOfWaiter(Journal, uint16_t waiter);

// The newest transaction of this sort; nothing: there is none with this number, or a later one.
std::optional<JournalClosing> Journal_FindSince(uint32_t transaction, JournalEvent, Journal);

// Of a table, or of one of its equal parts. Its day may be closed by now.
std::optional<JournalDocEntry> Journal_FindLastSaleOfTable(uint8_t kind, uint16_t table, JournalStamp opened);
bool Journal_WasVoided(uint8_t kind, uint16_t table, JournalStamp opened); // and nobody has paid any of it
bool IsSameOrPart(uint16_t bill, uint16_t other);                          // two parts are two bills

constexpr Journal Journal_OfStore(uint8_t store) {
    return Journal{store} == Journal::Training ? Journal::Training : Journal::Main;
}
bool Journal_SetPaidMark(Journal, const DocumentId&, bool paid);
