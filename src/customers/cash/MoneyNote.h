// Money on its way into the books, one amount at a time. What the power leaves half done, the next start finishes.
#pragma once

#include "core/sync/Sync.h"
#include "customers/cash/CashMovements.h"
#include "journal/JournalRecords.h"

enum class MoneyFor : uint8_t { Nothing, Drawer, Card, Account };

struct [[gnu::packed]] MoneyNote {
    MoneyFor For = MoneyFor::Nothing;
    StatSite Site = StatSite::Till;
    CashMovementRecord Movement{}; // of an account: till, waiter, payment and amount
    uint16_t Owner = 0;            // the card, or the customer
    char Operation = 0;            // what happens to it: CardOperation or MovementKind
    uint8_t Unused = 0;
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
    explicit MoneyInWork(MoneyFor);         // what the last run has left; For is Nothing when that was something else
    ~MoneyInWork();                         // the note goes
    MoneyInWork(const MoneyInWork&) = delete;
    MoneyInWork& operator=(const MoneyInWork&) = delete;

    MoneyNote Note{};
    bool IsBooked = false; // then the till that asked for it gets this answer again

private:
    const Held Working;
};
