// Money on its way into the books, one amount at a time. What the power or a full disk leaves half done is finished by
// the next start, or before the next amount.
#pragma once

#include "core/sync/Sync.h"
#include "customers/cash/CashMovements.h"
#include "journal/JournalRecords.h"

enum class MoneyFor : uint8_t { Nothing, Drawer, Card, Account, Payments, Hours }; // Hours: of who works

struct [[gnu::packed]] MoneyNote {
    MoneyFor For = MoneyFor::Nothing;
    StatSite Site = StatSite::Till;
    CashMovementRecord Movement{}; // of an account: till, waiter, payment and amount
    uint16_t Owner = 0;            // the card, or the customer
    char Operation = 0;            // what happens: CardOperation, MovementKind or ClockStep
    bool IsPosted = false;         // the first book has it: known when the others could not be written
    MoneyRequest Request{};

    // How the books stood before
    int32_t Before = 0;  // what had gone onto the card, or the movements of the account
    int32_t Balance = 0; // of the account
    uint32_t Transaction = 0, Document = 0;
    uint32_t Mark = 0; // of its statistics

    bool IsSigned() const;
    bool IsJournalled() const;
    bool IsCounted() const;
};

class MoneyInWork {
public:
    explicit MoneyInWork(const MoneyNote&); // writes it down, with how the books stand
    explicit MoneyInWork(MoneyFor);         // what is left half done; For is Nothing when that was something else
    ~MoneyInWork();                         // the note goes, unless a book is missing
    MoneyInWork(const MoneyInWork&) = delete;
    MoneyInWork& operator=(const MoneyInWork&) = delete;

    MoneyNote Note{};
    bool IsNoted = false;    // on the disk
    bool IsBooked = false;   // then the till that asked for it gets this answer again
    bool HasFollowed = true; // into the other books

private:
    const bool IsLeft; // by a power cut or a full disk
    const Held Working;
};

// Finishes what begins in the statistics; follow writes the other books.
bool Money_FinishCounted(MoneyFor, bool (*follow)(const MoneyNote&));

void Money_Start();  // when the books are open
bool Money_Finish(); // false: a book still can't be written, and no other money may follow
