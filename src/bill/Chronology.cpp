/*
 * Gathers the events of the bill a thread works on until Chrono_TakePending hands them over to be
 * stored. The list does not say which bill it belongs to, so it must be taken before the thread
 * turns to another; ChronoAside does that when it is made and puts the list back when it ends. The
 * remaining functions build records and keep the opening first and the document last.
 */
#include "bill/Chronology.h"

#include "data/bill/Rows.h"
#include "data/records/TrackSetups.h"

namespace {

// The server and the queue have threads of their own, each with a bill of its own.
thread_local ChronoList Pending;

ChronoRecord RowEvent(const TrackRow& row, ChronoCode code, uint32_t before = 0) {
    return {code, static_cast<uint16_t>(row.Type), row.Item, row.Quantity, row.Amount, before};
}

} // namespace

bool Chrono_IsEnabled(uint8_t kind) { return TrackSetup_Of(kind).Record.DangerTime != 0; }

void Chrono(const TrackRecord& bill, const ChronoRecord& event) {
    if (!bill.NoChronology && Chrono_IsEnabled(bill.Kind)) Pending.push_back(event);
}

void Chrono(const TrackRecord& bill, ChronoCode code, const TrackRow& row, uint32_t before) {
    Chrono(bill, RowEvent(row, code, before));
}

void Chrono_DocumentIssued(const TrackRecord& bill) {
    // Checked here as well, because this changes the list without going through Chrono.
    if (bill.NoChronology || !Chrono_IsEnabled(bill.Kind)) return;
    Chrono_SetDocument(Pending, {ChronoCode::Document, 0, bill.DocumentType, bill.EntryTerminal, bill.CloseStamp});
}

ChronoList Chrono_TakePending() { return std::exchange(Pending, {}); }

ChronoAside::~ChronoAside() { Pending = std::move(Waiting); }

void Chrono_SetOpening(ChronoList& list, const ChronoRecord& opening) {
    if (!list.empty() && list.front().Code == ChronoCode::Opened)
        list.front() = opening;
    else
        list.insert(list.begin(), opening);
}

void Chrono_SetDocument(ChronoList& list, const ChronoRecord& document) {
    // A document is replaced only while nothing has followed it; otherwise the new one is added
    // and both stay.
    if (!list.empty() && list.back().Code == ChronoCode::Document)
        list.back() = document;
    else
        list.push_back(document);
}

void Chrono_AddRows(ChronoList& list, const TrackRecord& bill, ChronoCode code) {
    for (const TrackRow& row : Rows(bill)) list.push_back(RowEvent(row, code));
}

ChronoRecord Chrono_OpeningOf(const TrackRecord& bill) {
    const bool isClosed = bill.StampDate != 0;
    const uint32_t time = isClosed ? bill.StampTime : bill.OpenTime;
    // Without its last two digits a time such as 143025 becomes 1430 and fits into 16 bits.
    return {ChronoCode::Opened,
            bill.Terminal,
            bill.CurrentOperator,
            static_cast<uint16_t>(time / 100),
            static_cast<uint32_t>(bill.RunningTotal),
            isClosed ? bill.StampDate : bill.OpenDate};
}
