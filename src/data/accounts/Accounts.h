// Customers who buy on account: what each of them has or owes, and every movement that led there.
#pragma once

#include "core/Stringx.h"
#include "core/Types.h"

#include <optional>
#include <vector>

struct TrackRecord;

struct [[gnu::packed]] AccountRecord {
    uint16_t Customer;
    int32_t Balance;     // below 0: the customer owes
    uint32_t FileOffset; // of this record in the file of all accounts
    uint8_t Unused10[84];
    uint16_t Crc;
};
static_assert(sizeof(AccountRecord) == 96 && alignof(AccountRecord) == 1);

enum class MovementKind : char {
    Deposit = 'A',
    Charge = 'D',
    Cancellation = 'E',
    Credit = 'F',
    Payment = 'P',
    CarriedForward = 'R',
    Statement = 'W', // changes no balance
    PaymentCancelled = 'X'
};

constexpr bool IsOfBill(MovementKind kind) {
    return kind == MovementKind::Charge || kind == MovementKind::Cancellation || kind == MovementKind::Credit;
}
constexpr int VatSign(MovementKind kind) { // of what is taken back
    return kind == MovementKind::Cancellation || kind == MovementKind::Credit ? -1 : 1;
}
constexpr bool IsPayable(MovementKind kind) { // it is open until a payment settles it
    return IsOfBill(kind) || kind == MovementKind::Deposit || kind == MovementKind::Statement ||
           kind == MovementKind::CarriedForward;
}

struct [[gnu::packed]] AccountMovement { // a text of printable lines follows it
    MovementKind Kind;
    int32_t Amount; // what it changes of the balance
    uint32_t Date : 20, Time : 12;
    uint32_t Reference; // the document's number, or the payment's record
    uint32_t TextLength;
    uint16_t Operator;
    uint16_t DocumentType;
    uint8_t Terminal;
    Any<int32_t> VatBase[8];
    Any<int32_t> VatAmount[8];
    uint8_t Settled : 1; // by a payment or a statement
    uint8_t Cancelled : 1;
    uint8_t StatementMonth : 4;
    uint8_t UsedAtOnce : 1; // a deposit together with what it paid
    uint8_t PartlyUsed : 1;
    uint16_t Covers;
    uint16_t PaymentNumber;
    char EmployeeInfo[21]; // of the bill
    uint16_t StatementNumber;
    int32_t UsedAmount; // of a deposit that is partly used
    uint32_t Mark;      // of one that was brought from another till; else 0
    uint8_t Unused122[4];
    uint16_t Crc;
};
static_assert(sizeof(AccountMovement) == 128 && alignof(AccountMovement) == 1);

bool CustomerAccounts_Start(); // false: they can't be read or written
void CustomerAccounts_Stop();  // after the last backup

std::optional<AccountRecord> CustomerAccount_Find(uint16_t customer);
int32_t CustomerAccounts_Total(); // of all balances

struct AccountBalanceEntry {
    uint16_t Customer;
    int32_t Balance;
};
std::vector<AccountBalanceEntry> CustomerAccount_ListBalances(); // by customer

// The bill's rows and its total onto its customer's account; as a credit with their signs reversed. True: they are
// there, perhaps from an earlier try. False: nothing has changed.
bool CustomerAccount_ChargeTrack(const TrackRecord&, MovementKind = MovementKind::Charge, bool mayBeBookedYet = true);
bool CustomerAccount_RecordCancellation(const TrackRecord& cancelled, uint16_t waiter); // gives its total back

bool CustomerAccount_Reset(uint16_t customer); // without movements, nothing owed
// The same for one that is settled. False: it isn't, or has more movements than are known: others have added some.
bool CustomerAccount_Close(uint16_t customer, size_t known);

// On a client: the balance that its server has sent. Nothing: it has sent none.
std::optional<AccountRecord> CustomerAccount_MergeNetCopy();
bool AccountFileHead_TakeCustomer(uint16_t customer); // whose name or address has changed
bool AccountFileHead_Refresh(uint16_t customer);      // one of an older release, or damaged
