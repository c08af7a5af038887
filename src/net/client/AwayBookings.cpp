/*
 * Tracks which reservations change while a client works without its server. Begin stores them as
 * the server knows them, End compares that list with the day book and notes what is new, changed
 * or erased, and Tell has the server delete the erased ones. Two files carry the state from call
 * to call, so the order matters.
 */
#include "net/client/AwayBookings.h"

#include "core/file/DataFolders.h"
#include "core/file/ListFile.h"
#include "data/records/Reservations.h"
#include "link/Requests.h"
#include "net/client/AwayPeople.h"

namespace {

using Bookings = std::vector<ReservationRecord>;

Path KnownFile() { return DataFolder(DataFolders::Tracks) + "\\AwayBookings.bin"; }
Path ErasedFile() { return DataFolder(DataFolders::Tracks) + "\\AwayErased.bin"; }

Bookings AllBookings() {
    Bookings all;
    for (const ReservationEntry& entry : DayBook::OfAllDays().All) all.push_back(entry.Record);
    return all;
}

// Date and time of the id alone decide, so a booking whose other fields changed is still found.
Bookings::iterator Find(Bookings& among, const ReservationRecord& one) {
    return std::ranges::find_if(among, [&](const ReservationRecord& other) {
        return other.IdDate == one.IdDate && other.IdTime == one.IdTime;
    });
}

// At the server somebody else may have his number. His name stays.
bool LeaveNewCustomersOut() {
    bool isDone = true;
    for (ReservationEntry& entry : DayBook::OfAllDays().All) {
        if (!AwayPeople_IsNew(entry.Record.Customer)) continue;
        entry.Record.Customer = 0;
        // A failed write doesn't stop the loop, but then AwayBookings_End notes nothing.
        isDone &= Reservation_Write(entry);
    }
    return isDone;
}

} // namespace

bool AwayBookings_Begin() {
    Bookings known = AllBookings();
    for (const UnsentReservation& news : Reservation_AllUnsent()) {
        // Undoes each unsent change in the list: the present record goes out, the one known before
        // comes in. An IdDate of 0 means that there was none.
        const auto own = Find(known, news.Now);
        if (own != known.end()) known.erase(own);
        if (news.Known.IdDate) known.push_back(news.Known);
    }
    return File_Replace(KnownFile(), ArrayBytes(known));
}

bool AwayBookings_End() {
    if (!LeaveNewCustomersOut()) return false;
    Bookings known = File_ReadList<ReservationRecord>(KnownFile()), now = AllBookings();
    Bookings erased = File_ReadList<ReservationRecord>(ErasedFile());
    bool isNoted = true;
    // With A and B known and B and C here now, C is noted with an empty record as its past, and A
    // counts as erased.
    for (const ReservationRecord& booking : now) {
        const auto before = Find(known, booking);
        if (before == known.end() || !Reservation_IsAsKnown(*before))
            isNoted &= Reservation_NoteUnsent(before == known.end() ? ReservationRecord{} : *before, booking);
    }
    for (const ReservationRecord& booking : known)
        if (Find(now, booking) == now.end() && Find(erased, booking) == erased.end()) erased.push_back(booking);
    return isNoted && File_Replace(ErasedFile(), ArrayBytes(erased));
}

void AwayBookings_Tell() {
    Bookings erased = File_ReadList<ReservationRecord>(ErasedFile());
    if (erased.empty()) return;
    std::erase_if(erased, [](const ReservationRecord& booking) {
        // What fails here stays listed for the next call.
        if (!PosLink_Reservation(Net::ReservationStep::Delete, BytesOf(booking))) return false;
        Reservation_DeleteFile(booking); // the server has just sent it
        return true;
    });
    File_Replace(ErasedFile(), ArrayBytes(erased));
}

void AwayBookings_Forget() {
    File_Delete(ErasedFile());
    for (const UnsentReservation& news : Reservation_AllUnsent()) {
        Reservation_DeleteFile(news.Now);
        Reservation_NoteSent(news.Now);
    }
}
