/*
 * Stores, moves, erases and seats bookings, and keeps the till's own files in step with its server
 * where it asks one. Steps that touch two files go in an order from which Reservations_Start can
 * recover: a move between days is noted in MoveFile first, and a bill is saved before its booking
 * is deleted. Reservations_TakeOver works the other way and brings in changes that arrive, except
 * where a later one made here is still unsent.
 */
#include "sale/reservations/ReservationDesk.h"

#include "core/DateTime.h"
#include "core/file/DataFolders.h"
#include "core/file/StepNote.h"
#include "data/records/ServiceRanges.h"
#include "data/system/Role.h"
#include "data/table/Table.h"
#include "link/Requests.h"
#include "link/ServerLink.h"
#include "link/protocol/LockList.h"

static Path MoveFile() { return DataFolder(DataFolders::Tracks) + "\\ReservationMove.bin"; }

bool Reservation_IsStored(const ReservationRecord& record) { return record.IdDate || record.IdTime; }

bool Reservation_Store(ReservationEntry& entry, const ReservationRecord& before) {
    ReservationEntry next = entry;
    const bool movesDay = Reservation_IsStored(before) && next.Record.Date != before.Date;
    // The note must be on disk before the new file is written, and goes after the old one has been
    // deleted. A halt in between thus leaves a trace for UndoMove.
    if (movesDay) {
        next.File.Clear();
        UnsentReservation move{before, next.Record, 0};
        if (!Record_Save(MoveFile(), move)) return false;
    }
    if (!Reservation_Write(next)) return false;
    if (movesDay) {
        Reservation_DeleteFile(before);
        StepNote_Drop(MoveFile());
    }
    entry = next;
    if (!Till_AsksServer()) return true;
    // Noted before it is sent: the result is true even if the server can't be reached now.
    Reservation_NoteUnsent(before, next.Record);
    PosLink_SendReservations();
    return true;
}

// Nobody was told yet that it has moved.
static void UndoMove() {
    UnsentReservation move{};
    if (!StepNote_Load(MoveFile(), move)) return;
    // If the old booking is still there, the move didn't get as far as deleting it, so the new
    // copy goes. Otherwise the new one stays.
    if (Reservation_IsAsKnown(move.Known)) Reservation_DeleteFile(move.Now);
    StepNote_Drop(MoveFile());
}

// The bill of guests who had booked is opened for the moment of their booking.
static bool IsSeated(const ReservationRecord& record) {
    TrackHeader bill;
    if (record.State != ReservationComing || !Track_LoadHeader(record.TrackKind, record.Table, bill)) return false;
    // Passing the booking through an empty bill gives the name in the form a bill keeps, for the
    // comparison below. OpenTime has two digits more than Time: 193000 / 100 is 1930.
    TrackRecord theirs{};
    Track_TakeGuests(theirs, Reservation_Guests(record));
    return bill.OpenDate == record.Date && bill.OpenTime / 100 == record.Time &&
           Text(bill.GuestName) == Text(theirs.GuestName);
}

void Reservations_Start() {
    UndoMove();
    if (Till_IsClient()) return; // its server sends them anew
    for (const ReservationEntry& entry : DayBook::Of(Date_TodayYYMMDD()).All)
        if (IsSeated(entry.Record)) Reservation_DeleteFile(entry.Record);
}

bool Reservation_Erase(const ReservationRecord& record) {
    // The server goes first: if it gives no answer, the file here stays and the result is false.
    return (!Till_AsksServer() || PosLink_Reservation(Net::ReservationStep::Delete, BytesOf(record))) &&
           Reservation_DeleteFile(record);
}

uint16_t Reservation_CheckTable(const ReservationRecord& record) {
    if (Till_AsksServer()) {
        const auto table = PosLink_Reservation(Net::ReservationStep::Check, BytesOf(record));
        // The result 0 means that the table can't be had. A connected server that gives no answer
        // counts as 0 too; without a connection the till goes by its own index.
        if (table || Server().IsConnected()) return table.value_or(0);
    } // a till that can't ask has copies of the bills
    const bool isNow =
        record.Date == Date_TodayYYMMDD() && record.Service == ServiceRanges::Current().ServiceOf(Time_NowHHMM());
    // An open bill matters just for the service now running: with one on table 12, a booking for
    // now gives 0, one for tomorrow 12.
    return isNow && TrackIndex_Contains(record.TrackKind, record.Table) ? 0 : record.Table;
}

ReservedTable Reservation_Guests(const ReservationRecord& record) {
    // Clipped first, since the cast alone would turn 300 into 44.
    return {record.TrackKind, record.Table, static_cast<uint8_t>(std::min<uint16_t>(record.Covers, UINT8_MAX)),
            record.Customer,  record.Date,  record.Time,
            Text(record.Name)};
}

Seated Reservation_Seat(const ReservationRecord& record) {
    if (Till_AsksServer()) {
        if (!PosLink_Reservation(Net::ReservationStep::Seat, BytesOf(record))) return Seated::TableInUse;
    } else {
        TrackRecord bill{};
        if (!Track_CreateFromReservation(bill, Reservation_Guests(record)) ||
            TableLocks.IsHeld({static_cast<uint8_t>(bill.Kind), bill.Number}))
            return Seated::TableInUse;
        if (!Track_Save(bill.Kind, bill.Number, bill)) return Seated::NotStored;
    }
    Reservation_DeleteFile(record);
    return Seated::Yes;
}

void Reservations_TakeOver(Net::ReservationStep step, Bytes records) {
    if (step == Net::ReservationStep::Ranges) return void(ServiceRanges::Replace(records));
    for (ReservationEntry entry; Net::TakeFrom(records, entry.Record); entry = {}) {
        const bool isLater = Reservation_IsUnsent(entry.Record); // what was changed here: the server hears of it next
        if (step == Net::ReservationStep::Delete && (!isLater || Reservation_IsAsKnown(entry.Record)))
            Reservation_DeleteFile(entry.Record);
        if (step != Net::ReservationStep::Update || isLater) continue;
        // A record that is stored already isn't written again, but the other days are still
        // cleared of it. After a failed write they are left alone.
        if (Reservation_IsAsKnown(entry.Record) || Reservation_Write(entry)) Reservation_LeaveOtherDays(entry.Record);
    }
}

// A client gets its server's at each log-on.
bool ReservationRanges_Store(Bytes image) {
    const auto tellOthers = [&] { return PosLink_Reservation(Net::ReservationStep::Ranges, image).has_value(); };
    // A client takes over the ranges after its server has accepted them. Another till stores them
    // first, and the server's answer doesn't change the result.
    if (Till_IsClient()) return tellOthers() && ServiceRanges::Replace(image);
    if (!ServiceRanges::Replace(image)) return false;
    if (Till_AsksServer()) tellOthers();
    return true;
}
