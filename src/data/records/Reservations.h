// Reserved tables, one file each, in a folder for each day.
#pragma once

#include "core/Stringx.h"
#include "core/Types.h"

#include <optional>
#include <vector>

struct [[gnu::packed]] ReservationRecord {
    uint32_t IdTime, IdDate; // when it was first written: its name among the tills
    uint8_t State;           // 2: the guests have come
    uint16_t Covers;
    uint16_t Table; // 0: none yet
    uint8_t TrackKind;
    uint16_t Operator;
    uint32_t Date; // yymmdd
    uint16_t Time; // hhmm
    uint16_t Customer;
    char Name[51];
    char Phone[21];
    char Note[43];
    uint8_t Service; // 0 first, 1 second
    uint32_t WrittenTime, WrittenDate;
    uint8_t Unused148[14];
    uint16_t Crc;
};
static_assert(sizeof(ReservationRecord) == 164 && alignof(ReservationRecord) == 1);
constexpr uint8_t ReservationComing = 0, ReservationCancelled = 1, ReservationDone = 2;

struct ReservationEntry {
    ReservationRecord Record{};
    Path File;              // empty: it was not stored here yet
    uint16_t ListIndex = 0; // among the files of its day
};

Path Reservation_Folder();
std::optional<ReservationEntry> Reservation_ReadFile(const Path&);
bool Reservation_Write(ReservationEntry&); // a new one gets its identity
bool Reservation_DeleteFile(const ReservationRecord&);
void Reservation_LeaveOtherDays(const ReservationRecord&); // it was moved while this till was away
bool Reservation_IsAsKnown(const ReservationRecord&);      // no other till has seated, erased or changed it since

// A change that the server has not confirmed yet, on the disk until it has.
struct [[gnu::packed]] UnsentReservation {
    ReservationRecord Known; // as the server has it
    ReservationRecord Now;
    uint16_t Crc;
};
bool Reservation_NoteUnsent(const ReservationRecord& before, const ReservationRecord& now);
bool Reservation_IsUnsent(const ReservationRecord&);
bool Reservation_IsShared(const ReservationRecord&); // all tills expect its guests, as this one does
void Reservation_NoteSent(const ReservationRecord&);
std::vector<UnsentReservation> Reservation_AllUnsent();

uint32_t DayAfter(uint32_t yymmdd, int days);

// The reservations of one day, or of all, by date and time.
struct DayBook {
    static constexpr int AnyService = 255;

    static DayBook Of(uint32_t yymmdd);
    static DayBook Expected(); // today, and after midnight still last evening
    static DayBook Since(uint32_t yymmdd);
    static DayBook OfAllDays(); // days without any lose their folder

    std::vector<ReservationEntry> All;
    std::vector<uint16_t> Shown; // places in All, all of them until Search

    void Search(const Stringx& name);                      // may hold wildcards
    std::vector<uint16_t> In(int from, int to) const;      // of those shown: hhmm, each to its last minute
    int Covers(const std::vector<uint16_t>& places) const; // of those who haven't cancelled
    const ReservationEntry* ForTable(int table, int service = AnyService) const; // null: free
    std::vector<ReservationRecord> Due(int kind, int table) const; // whose guests are expected there in this service
    std::vector<ReservationRecord> Others(const ReservationRecord&) const; // who come to the same table
    bool Clashes(const ReservationRecord&) const;                          // one of them at the same time
};
