// A client keeps a copy of all open bills and of their locks, for its maps and lists. The server's own till has the
// very files, and only follows the locks.
#pragma once

#include "link/protocol/BillCommands.h"
#include "link/protocol/LogOnBlock.h"
#include "print/ports/Printing.h"

// What a server lacks whose disk was put back as it was. It is on the list afterwards; false: the link was lost.
bool BillNews_GiveBack(OpenBillList&);
void BillNews_ReplaceAll(const OpenBillList&);
void BillCopy_Store(BillKey, TrackRecord);
void BillCopy_Delete(BillKey);
void BillCopy_DeleteDissolved(std::span<const Net::DissolvedTrack>);
void BillCopy_Rejoin(BillKey, uint32_t parts, const TrackRecord&);

// Follows a bill that the server is closing, as long as it lives. It begins before the server is asked: while a closing
// holds this till up, the outcome can be heard before the asker comes to his answer.
class BillWatch {
public:
    explicit BillWatch(BillKey);
    ~BillWatch();
    BillWatch(const BillWatch&) = delete;
    BillWatch& operator=(const BillWatch&) = delete;

    static BillWatch* Of(BillKey); // null: nobody waits for it
    static bool HasNumber(uint32_t number) { return Current && Current->Number == number; }
    void Wait(); // until there is an outcome; without one the link is down afterwards

    bool HasClosed() const;

    const BillKey Key;
    std::optional<Net::News> Outcome;
    std::optional<TrackRecord> Bill;   // as it was heard of last
    std::optional<uint32_t> Number;    // that this till has given it
    std::optional<PrintOutcome> Paper; // when this till was to print it

private:
    static inline BillWatch* Current = nullptr;
    BillWatch* const Outer;
    bool IsOrdered = false; // what was heard before is of an earlier job
};

// What this till does for the server: ServerJobs.cpp
void PosLink_CloseForServer(const TrackRecord&);
PrintOutcome PosLink_PrintLate(const TrackRecord&); // what the server has booked meanwhile
void PosLink_PrintForServer(const TrackRecord&);
void PosLink_PrintRouted(bool hasOrder, Bytes, uint16_t document);
void PosLink_SettleDone(const PosLinkHeader& asked, const TrackRecord&);
void PosLink_NoteSentToPrinter(const TrackRecord&);
void PosLink_TellUnprinted(std::span<const Net::LastDocument> signedOnes); // that the power has cut off
void PosLink_TellPoured(); // if it has the dispenser: what the server has told since then is poured now
void Client_BookOwnCopy(const TrackRecord&);   // a client has a journal and statistics of what it has closed
void Client_CancelUnheard(const TrackRecord&); // of which others have told this till before it was booked here
void Client_BookUnheard(bool isSameDay);       // at a log-on: what this till has numbered and the server booked since
void Client_LoadOwnCopies();                   // at start: the power may have left a part of the last one
bool Client_FinishOwnCopies();                 // false: a full disk still keeps one out of a book
