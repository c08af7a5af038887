/*
 * Keeps one file with the amount in work and the last request of up to 32 tills. A MoneyInWork
 * made from a note records how the books stand before anything is booked, and its destructor saves
 * the result and clears or keeps the note. After an interruption the books are compared with those
 * numbers to see which steps are done. OneAmount is held for the whole life of a MoneyInWork, so
 * amounts follow one another.
 */
#include "customers/cash/MoneyNote.h"

#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/StepNote.h"
#include "customers/Slip.h"
#include "customers/accounts/Payments.h"
#include "customers/staff/Attendance.h"
#include "customers/staff/Rebooking.h"
#include "data/system/Role.h"
#include "data/system/SetupRecord.h"
#include "fiscal/store/DocumentStore.h"
#include "journal/reader/Lookup.h"
#include "journal/store/JournalFile.h"
#include "link/protocol/AskOnce.h"
#include "print/documents/PaperNote.h"
#include "reports/stats/StatBatch.h"

#include <algorithm>
#include <random>

namespace {

struct [[gnu::packed]] MoneyBook {
    MoneyRequest Last[32]; // the till that was heard last comes first
    MoneyNote InWork;
    uint16_t Crc;
} TheMoney{};

Lock OneAmount;

Path MoneyFile() { return DataFolder(DataFolders::Tracks) + "\\Money.bin"; }

uint32_t NextDocument(MoneyFor what) {
    const FiscalKind kind = what == MoneyFor::Account ? FiscalKind::AccountPayment : FiscalKind::MoneyOperation;
    return FiscalDocuments.NextNumber(Held(FiscalDocuments.Guard), kind);
}

JournalEvent EventOf(MoneyFor what) {
    switch (what) {
    case MoneyFor::Card: return JournalEvent::CardCharge;
    case MoneyFor::Account: return JournalEvent::AccountOperation;
    case MoneyFor::Payments: return JournalEvent::PaymentList;
    case MoneyFor::Hours: return JournalEvent::Attendance;
    case MoneyFor::Nothing:
    case MoneyFor::Drawer: break;
    }
    return JournalEvent::CashMovement;
}

void Remember(const MoneyRequest& request) {
    const auto isHis = [&](const MoneyRequest& last) { return last.Terminal == request.Terminal; };
    // The search leaves out the last place, so a till that isn't found takes over that one, the
    // longest unheard. With tills 3, 5, 7 in front, a request from 7 makes it 7, 3, 5.
    const auto place = std::find_if(std::begin(TheMoney.Last), std::end(TheMoney.Last) - 1, isHis);
    std::rotate(TheMoney.Last, place, place + 1);
    TheMoney.Last[0] = request;
}

// Else whoever keyed it before the power went would key it again.
void TellWithoutSlip(const CashMovementRecord& movement) {
    if (movement.Amount && movement.Terminal == Setup().PosNumber) PaperNote_Tell(Money_Text(movement.Amount, 0));
}

} // namespace

// Document is the next free number when the note was made: noted as 41, the amount is signed once
// the next is 42. This needs that no other document of the kind is signed in between.
bool MoneyNote::IsSigned() const { return NextDocument(For) > Document; }
bool MoneyNote::IsCounted() const { return Statistics_HaveMoney(Mark); }

bool MoneyNote::IsJournalled() const { return Journal_FindSince(Transaction, EventOf(For), Journal::Main).has_value(); }

// On a full disk money is booked all the same: the server may have it already, or a receipt is printed.
MoneyInWork::MoneyInWork(const MoneyNote& note) : Note(note), IsLeft(false), Working(OneAmount) {
    Note.Transaction = Journal_NextNumber(Held(JournalLock), Journal::Main).value_or(0);
    Note.Document = NextDocument(Note.For);
    // The lowest bit is set so that a random mark is never 0, the value in a note without one.
    Note.Mark = Till_IsClient() ? AskedOnce_Mark() : std::random_device()() | 1;
    TheMoney.InWork = Note;
    IsNoted = Record_Save(MoneyFile(), TheMoney);
}

// When the note is of another kind, For stays at Nothing, and the destructor then changes nothing.
MoneyInWork::MoneyInWork(MoneyFor what) : IsLeft(true), Working(OneAmount) {
    if (TheMoney.InWork.For == what) Note = TheMoney.InWork;
}

MoneyInWork::~MoneyInWork() {
    if (Note.For == MoneyFor::Nothing) return;
    if (IsBooked && Note.Request.Number) Remember(Note.Request);
    // IsPosted is read before it is set below, so a note that needs several tries is told only at
    // the first.
    if (IsLeft && IsBooked && !Note.IsPosted) TellWithoutSlip(Note.Movement);
    Note.IsPosted = true;
    TheMoney.InWork = HasFollowed ? MoneyNote() : Note;
    Record_Save(MoneyFile(), TheMoney);
}

void Money_Start() {
    {
        // Let go before Money_Finish, which takes the same lock for each note it looks at.
        const Held held(OneAmount);
        if (!StepNote_Load(MoneyFile(), TheMoney)) TheMoney = {};
    }
    Money_Finish();
}

bool Money_FinishCounted(MoneyFor what, bool (*follow)(const MoneyNote&)) {
    MoneyInWork money(what);
    const MoneyNote& note = money.Note;
    // Neither posted nor counted means that nothing was booked: HasFollowed is still true, so the
    // note is dropped.
    if (note.For == MoneyFor::Nothing || !(note.IsPosted || note.IsCounted())) return true;
    money.IsBooked = true;
    return money.HasFollowed = follow(note);
}

bool Money_Finish() {
    return CashMovement_Finish() && AccountPayment_Finish() && Rebooking_Finish() && Attendance_Finish();
}

std::vector<MoneyRequest> MoneyRequests_Booked() {
    const Held held(OneAmount);
    std::vector<MoneyRequest> booked(std::begin(TheMoney.Last), std::end(TheMoney.Last));
    std::erase_if(booked, [](const MoneyRequest& request) { return request.Number == 0; });
    return booked;
}
