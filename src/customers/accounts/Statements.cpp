/*
 * Gathers movements of an account under a statement number, or replaces them all by one summary.
 * Each function opens the account, changes its file in memory and writes it with a single Save at
 * the end, so an early return comes before anything is written. A statement is itself a movement,
 * and its bills are tied to it by carrying the same StatementNumber.
 */
#include "customers/accounts/Statements.h"
#include "data/accounts/AccountStore.h"
#include "data/system/Dictionary.h"

bool CustomerAccount_CloseStatement(uint16_t customer, const StatementOrder& order) {
    AccountChange account(customer);
    AccountFile& file = account.Movements();
    if (order.Movements.empty() || file.Entries.empty()) return false;

    AccountMovement statement = AccountMovement_Build(MovementKind::Statement, 0);
    statement.StatementNumber = order.Number ? order.Number : ++file.Head.LastStatement;
    statement.StatementMonth = order.Month & 15;
    statement.Settled = order.Settled;
    bool hasGrown = false;
    for (AccountMovement* movement : file.Movements(order.Movements)) {
        // A bill belongs to one statement only. Skipping those that have a number also keeps a
        // repeated order from adding them twice.
        if (!IsOfBill(movement->Kind) || movement->StatementNumber != 0) continue;
        movement->StatementNumber = statement.StatementNumber;
        statement.Amount += movement->Amount;
        if (order.Settled) statement.PaymentNumber = movement->PaymentNumber; // whose reversal opens it again
        hasGrown = true;
    }

    const auto earlier = std::ranges::find_if(file.Entries, [&](const AccountEntry& entry) {
        return entry.Movement.Kind == MovementKind::Statement && entry.Movement.StatementNumber == order.Number;
    });
    // The new bills join the statement that is there: 900 before and a bill of 100 give 1000. The
    // entry keeps its text, so the length must be carried over with it.
    if (earlier != file.Entries.end()) {
        statement.Amount += earlier->Movement.Amount;
        statement.TextLength = earlier->Movement.TextLength;
        statement.Settled |= earlier->Movement.Settled; // printing it again doesn't make it due again
        statement.PaymentNumber = earlier->Movement.PaymentNumber;
        earlier->Movement = statement;
    } else if (hasGrown) {
        // Without any bill gathered, no empty statement is added.
        file.Add(statement, {});
    }
    return account.Save();
}

// The amount is taken from the head and not summed from the bills. The statement is added even if
// no key matches.
bool CustomerAccount_CloseStatementByKeys(const StatementHead& head, std::span<const StatementKey> keys) {
    AccountChange account(head.Customer);
    AccountFile& file = account.Movements();
    if (file.Entries.empty()) return false;

    AccountMovement statement{};
    statement.Kind = MovementKind::Statement;
    statement.Amount = head.Amount;
    statement.Date = head.Date & 0xFFFFF;
    statement.Reference = head.Reference;
    statement.DocumentType = head.DocumentType;
    statement.Terminal = head.Terminal;
    statement.Operator = head.Operator;
    statement.StatementNumber = ++file.Head.LastStatement;
    for (AccountEntry& entry : file.Entries) {
        AccountMovement& bill = entry.Movement;
        const auto names = [&](const StatementKey& key) {
            return key.Date == bill.Date && key.DocumentType == bill.DocumentType && key.Reference == bill.Reference &&
                   key.Terminal == bill.Terminal;
        };
        // All four parts of the key must agree, and a charge that is already in a statement stays
        // there.
        if (bill.Kind == MovementKind::Charge && bill.StatementNumber == 0 && std::ranges::any_of(keys, names))
            bill.StatementNumber = statement.StatementNumber;
    }
    file.Add(statement, {});
    return account.Save();
}

bool CustomerAccount_Summarise(uint16_t customer, uint16_t waiter) {
    AccountChange account(customer);
    AccountFile& file = account.Movements();
    if (file.Entries.empty()) return false;

    // The balance and the VAT sums have to be taken before the entries are cleared below.
    AccountMovement summary = AccountMovement_Build(MovementKind::CarriedForward, account.Balance());
    summary.Operator = waiter;
    // A balance of 0 leaves nothing to pay, and the next summary will then pass over this one.
    summary.Settled = summary.Amount == 0;
    for (const auto& [open, text, id] : file.Entries) { // also of the summary before
        if (open.Settled) continue;
        // The sign depends on the kind of movement, so that kinds which count against each other
        // are offset in the sums.
        const int sign = VatSign(open.Kind);
        for (size_t code = 0; code < std::size(summary.VatBase); code++) {
            summary.VatBase[code] = summary.VatBase[code] + sign * open.VatBase[code];
            summary.VatAmount[code] = summary.VatAmount[code] + sign * open.VatAmount[code];
        }
    }
    file.Entries.clear();
    AccountFileHead_Init(file.Head, customer);
    file.Add(summary, Stringx("|42a|n", {Word("Customer Account Summary")}).View());
    return account.Save();
}
