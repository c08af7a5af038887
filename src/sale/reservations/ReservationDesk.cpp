#include "sale/reservations/ReservationDesk.h"

#include "bill/TrackStore.h"
#include "core/DateTime.h"
#include "data/records/ServiceRanges.h"
#include "data/table/Table.h"
#include "link/Requests.h"
#include "net/client/LogOn.h"

namespace {

bool IsStored(const ReservationRecord& record) { return record.IdDate || record.IdTime; }

} // namespace

// Other tills hear only of reservations with a table, and file them by their day.
bool Reservation_Store(ReservationEntry& entry, const ReservationRecord& before) {
    ReservationEntry next = entry;
    const bool movesDay = IsStored(before) && next.Record.Date != before.Date;
    if (movesDay) next.File.Clear();
    if (!Reservation_Write(next)) return false;
    if (movesDay) Reservation_DeleteFile(before);
    entry = next;
    if (!Till_AsksServer()) return true;
    if (before.Table && (movesDay || !next.Record.Table))
        PosLink_Reservation(Net::ReservationStep::Delete, BytesOf(before));
    PosLink_Reservation(Net::ReservationStep::Update, BytesOf(next.Record));
    return true;
}

bool Reservation_Erase(const ReservationRecord& record) {
    return (!Till_AsksServer() || PosLink_Reservation(Net::ReservationStep::Delete, BytesOf(record))) &&
           Reservation_DeleteFile(record);
}

uint16_t Reservation_CheckTable(const ReservationRecord& record) {
    if (Till_AsksServer()) return PosLink_Reservation(Net::ReservationStep::Check, BytesOf(record)).value_or(0);
    const bool isNow =
        record.Date == Date_TodayYYMMDD() && record.Service == ServiceRanges::Current().ServiceOf(Time_NowHHMM());
    return isNow && TrackIndex_Contains(record.TrackKind, record.Table) ? 0 : record.Table;
}

Seated Reservation_Seat(const ReservationRecord& record) {
    if (Till_AsksServer()) {
        if (!PosLink_Reservation(Net::ReservationStep::Seat, BytesOf(record))) return Seated::TableInUse;
    } else {
        if (Track_Exists(record.TrackKind, record.Table)) return Seated::TableInUse;
        TrackRecord bill{};
        Track_CreateFromReservation(bill, {record.TrackKind, record.Table, static_cast<uint8_t>(record.Covers),
                                           record.Customer, record.Date, record.Time, Text(record.Name)});
        if (!Track_Save(bill.Kind, bill.Number, bill)) {
            Track_Delete(bill.Kind, bill.Number); // from the list of open bills
            return Seated::NotStored;
        }
    }
    Reservation_DeleteFile(record);
    return Seated::Yes;
}

bool ReservationRanges_Store(Bytes image) {
    if (!ServiceRanges::Replace(image)) return false;
    if (Till_AsksServer()) PosLink_Reservation(Net::ReservationStep::Ranges, image);
    return true;
}
