/*
 * Books money into or out of a customer's account and marks the movements it settles.
 * PostToAccount makes a note of the money, Post saves the movement with the account, and
 * FollowPayment then takes care of the fiscal row, the journal and the statistics. If that chain
 * breaks off, AccountPayment_Finish picks up the note and compares it with the account file to see
 * how far it got. Settling with credit brings in no new money, so it changes the account alone. A
 * payment number ties money to what it settled, and a cancellation finds its movements by it.
 */
#include "customers/accounts/Payments.h"
#include "customers/cash/MoneyNote.h"
#include "data/accounts/AccountStore.h"
#include "data/records/Currencies.h"
#include "data/records/Payments.h"
#include "data/system/Role.h"
#include "data/system/SystemData.h"
#include "fiscal/store/AccountPayment.h"
#include "journal/Journal.h"
#include "reports/stats/StatBatch.h"

namespace {

// Adds to the file in memory; the caller saves. New money draws the next number from the head,
// while a cancellation carries the number of the payment it undoes.
AccountMovement& AddMoney(AccountFile& file, const AccountPosting& posting) {
    constexpr int amountColumn = 32;
    CPaymentCursor payment;
    const bool isKnown = payment.Read(posting.Payment);
    const bool isCancellation = posting.Kind == MovementKind::PaymentCancelled;
    AccountMovement movement = AccountMovement_Build(posting.Kind, posting.Amount);
    movement.Reference = isKnown || isCancellation ? posting.Payment : 0;
    movement.Operator = posting.Operator;
    movement.PaymentNumber = isCancellation ? posting.Undoes : ++file.Head.LastPayment;
    // A deposit of 500 goes to the text as -500; a cancellation posted as -500 is passed on as it
    // is.
    const int32_t printed = isCancellation ? posting.Amount : -posting.Amount;
    const Stringx text("|t|?_|10E|n", {isKnown ? payment.Name : Stringx(""), amountColumn, printed});
    return file.Add(movement, text.View());
}

void Settle(AccountMovement& movement, uint16_t number) {
    movement.Settled = 1;
    movement.PaymentNumber = number;
}

void MarkPaid(AccountFile& file, const MovementIds& ids, uint16_t number) {
    for (AccountMovement* movement : file.Movements(ids))
        if (IsPayable(movement->Kind)) Settle(*movement, number);
}

// The money that is given back. Several movements may carry its number: those that it has settled.
AccountMovement* MoneyUndone(AccountFile& file, const AccountPosting& posting) {
    AccountMovement* found = nullptr;
    for (AccountEntry& entry : file.Entries) {
        AccountMovement& movement = entry.Movement;
        const bool isMoney =
            (movement.Kind == MovementKind::Deposit || movement.Kind == MovementKind::Payment) && !movement.Cancelled;
        // Compared without sign, since a deposit of 500 is undone by a posting of -500. If several
        // fit, the last in the file is taken.
        if (isMoney && movement.PaymentNumber == posting.Undoes &&
            std::abs(movement.Amount) == std::abs(posting.Amount))
            found = &movement;
    }
    return found;
}

// Opens again what the cancelled payment had settled. A posting that names no payment has nothing
// to open and passes.
bool Undo(AccountFile& file, const AccountPosting& posting) {
    if (posting.Undoes == 0) return true;
    AccountMovement* money = MoneyUndone(file, posting);
    if (!money) return false; // it is not given back twice
    // Set before the loop, which skips cancelled movements; otherwise it could open this same
    // deposit again.
    money->Cancelled = 1;
    if (money->Kind == MovementKind::Payment) money->PaymentNumber = 0;

    for (AccountEntry& entry : file.Entries) {
        AccountMovement& movement = entry.Movement;
        if (movement.PaymentNumber != posting.Undoes || movement.Cancelled || !IsPayable(movement.Kind)) continue;
        if (movement.Kind == MovementKind::Deposit && movement.Amount == 0) continue; // all of it is in a later one
        movement.Settled = 0;
        // Without a number the movement is free for another payment. A deposit keeps its own, by
        // which MoneyUndone can still find it.
        if (movement.Kind != MovementKind::Deposit) movement.PaymentNumber = 0;
    }
    return true;
}

std::optional<Posted> Post(const AccountPosting& posting) {
    AccountChange account(posting.Customer);
    AccountFile& file = account.Movements();
    if (posting.Kind == MovementKind::PaymentCancelled && (file.Entries.empty() || !Undo(file, posting))) return {};
    // Braces are evaluated from left to right, so the balance is read before AddMoney adds the
    // movement.
    const Posted posted{account.Balance(), AddMoney(file, posting).PaymentNumber};
    // Comes after AddMoney, because new money has no number until then.
    MarkPaid(file, posting.Settles, posted.Number);
    return account.Save(posting.Amount) ? std::optional(posted) : std::nullopt;
}

// Has to be made before Post: Before counts the entries without the new movement, and
// AccountPayment_Finish relies on that.
MoneyNote NoteOf(const AccountPosting& posting, uint8_t terminal, const MoneyRequest& request) {
    CashMovementRecord money{};
    money.Terminal = terminal;
    money.Waiter = posting.Operator;
    money.Payment = posting.Payment;
    money.Amount = posting.Amount;
    AccountChange account(posting.Customer);
    return {.For = MoneyFor::Account,
            .Site = StatSite::Till,
            .Movement = money,
            .Owner = posting.Customer,
            .Operation = static_cast<char>(posting.Kind),
            .Request = request,
            .Before = static_cast<int32_t>(account.Movements().Entries.size()),
            .Balance = account.Balance()};
}

bool CountPayment(const MoneyNote& note, bool isCancellation) {
    const CashMovementRecord& money = note.Movement;
    StatBatch batch;
    batch.MarkMoney(note.Mark);
    batch.Add(StatOf(StatKind::ClosedBills, ClosedOnAccount), 1, money.Amount);
    // Here the money stands in the place of the quantity, and the amount stays 0.
    batch.Add(StatOf(StatKind::CustomerAccount, note.Owner), money.Amount, 0);
    if (isCancellation) { // the owner sees who has taken it back, as with a bill
        batch.Add(StatOf(StatKind::LastBillVoided, 1), 1, -money.Amount);
        batch.Add(StatOf(money.Waiter, WaiterItem::LastBillVoided), 1, -money.Amount);
    }
    CPaymentCursor payment;
    payment.Read(money.Payment);
    const bool isCash = payment.Record.IsCash,
               isForeign = isCash && payment.Record.Currency; // then it is counted itself
    // Foreign cash is counted by its converted value; other payments by number, 1 when paid and -1
    // when cancelled.
    const int32_t quantity =
        isForeign ? Currency_Convert(money.Amount, payment.Record.Currency) : (isCancellation ? -1 : 1);
    batch.Add(StatOf(StatKind::Payment, money.Payment), quantity, money.Amount);
    batch.Add({StatKind::WaiterPayment, money.Waiter, money.Payment}, quantity, money.Amount);
    // Cash noted for another terminal is left out of this drawer.
    if (isCash && money.Terminal == Setup().PosNumber) batch.AddDrawer(money.Amount);
    return batch.CommitNews(CSetupList::Of(false), money.Terminal);
}

// Each step looks whether it was done before the power went.
bool FollowPayment(const MoneyNote& note) {
    // A step that fails ends the run, so nothing is counted while the fiscal row or the journal is
    // still owed. The next run skips what the note marks as done.
    const CashMovementRecord& money = note.Movement;
    const bool isCancellation = note.Operation == static_cast<char>(MovementKind::PaymentCancelled);
    if (!Till_IsClient() && !note.IsSigned() &&
        !NF525_WriteAccountRow({money.Waiter, note.Owner, money.Payment, money.Amount, note.Balance, money.Terminal}))
        return false;
    // The note holds the balance before the posting: 1000 and a payment of 500 give 1500. A
    // cancellation of -500 is journalled as 500, with Direction set.
    const AccountEvent event{.Direction = isCancellation,
                             .Period = SystemData_GetCounter32(ReportPeriod::Day) + 1,
                             .Balance = note.Balance + money.Amount,
                             .Customer = note.Owner,
                             .Operator = money.Waiter,
                             .Amount = isCancellation ? std::abs(money.Amount) : +money.Amount,
                             .Payment = money.Payment};
    if (Setup().JournalKind != JournalType::None && !note.IsJournalled() &&
        !Journal_WriteAccountOperation(event, Journal::Main))
        return false;
    return note.IsCounted() || CountPayment(note, isCancellation);
}

// Keeps a statement's total in step when one of its movements is reduced. A movement without a
// statement number changes nothing.
void ReduceStatementOf(AccountFile& file, const AccountMovement& bill, int32_t amount) {
    for (AccountEntry& entry : file.Entries) {
        AccountMovement& statement = entry.Movement;
        const bool hasBill = bill.StatementNumber != 0 && statement.StatementNumber == bill.StatementNumber;
        if (statement.Kind == MovementKind::Statement && hasBill) statement.Amount -= amount;
    }
}

bool IsDeposit(const AccountMovement* movement) { return movement->Kind == MovementKind::Deposit; }

// What the charges leave of the credits is taken out of the first deposit that has more; else out of several, and at
// last out of what was refunded. Its payment; 0: nobody has paid the rest in.
uint16_t TakeOut(AccountFile& file, std::vector<AccountMovement*> credits, int32_t left, uint16_t number) {
    // The second pass ranks higher: deposits come first, and within each group those with more
    // than is left. With 300 left and deposits of 200 and 500, the 500 gives it all and keeps 200.
    std::ranges::stable_partition(credits, [&](const AccountMovement* credit) { return credit->Amount > left; });
    std::ranges::stable_partition(credits, IsDeposit);
    uint16_t payment = 0;
    for (AccountMovement* credit : credits) {
        // Done before the amount is looked at, so that a credit from which nothing is taken is
        // settled too.
        Settle(*credit, number);
        // If no single deposit has enough, 300 out of 200 and 150 takes 200, then 100; the payment
        // returned is that of the last deposit used.
        const int32_t taken = std::min(left, +credit->Amount);
        if (taken <= 0) continue;
        left -= taken;
        credit->Amount -= taken;
        credit->UsedAmount = taken;
        credit->PartlyUsed = 1;
        ReduceStatementOf(file, *credit, taken);
        if (!IsDeposit(credit)) continue;
        credit->UsedAtOnce = 1;
        payment = static_cast<uint16_t>(credit->Reference);
    }
    return payment;
}

} // namespace

// Earlier money is finished before a new note is made. Once Post has saved, the result is returned
// even if FollowPayment fails; HasFollowed records that.
std::optional<Posted> PostToAccount(const AccountPosting& posting, uint8_t terminal, const MoneyRequest& request) {
    if (!Money_Finish()) return {};
    MoneyInWork money(NoteOf(posting, terminal, request));
    const auto posted = Post(posting);
    if (!posted) return {};
    money.Note.Balance = posted->Before;
    money.HasFollowed = FollowPayment(money.Note);
    money.IsBooked = true;
    return posted;
}

bool AccountPayment_Finish() {
    MoneyInWork money(MoneyFor::Account);
    const MoneyNote& note = money.Note;
    if (note.For == MoneyFor::Nothing) return true;
    // With Before at 7 and still seven entries, the movement was not saved and there is nothing to
    // follow. With eight it was, and the remaining steps are made up.
    if (!note.IsPosted && std::ssize(AccountFile_Read(note.Owner).Entries) <= note.Before) return true;
    money.IsBooked = true;
    return money.HasFollowed = FollowPayment(note);
}

// The caller supplies the number; none is drawn here. No ids is a success, an account without
// movements a failure.
bool CustomerAccount_MarkPaid(uint16_t customer, const MovementIds& ids, uint16_t payment) {
    if (ids.empty()) return true;
    AccountChange account(customer);
    if (account.Movements().Entries.empty()) return false;
    MarkPaid(account.Movements(), ids, payment);
    return account.Save();
}

// Charges and credits share one new number and the remaining deposit gets the next: after payment
// 7 they are 8 and 9.
bool CustomerAccount_SettleWithCredit(uint16_t customer, uint16_t waiter, const MovementIds& ids, int32_t left) {
    AccountChange account(customer);
    AccountFile& file = account.Movements();
    const uint16_t number = ++file.Head.LastPayment;
    std::vector<AccountMovement*> credits;
    // Wider than the amounts, so that the sum of many cannot overflow.
    int64_t credit = 0;
    for (AccountMovement* movement : file.Movements(ids)) {
        // Movements of a bill and a balance carried forward are credit only when positive;
        // otherwise they are settled like charges.
        const bool mayBeCredit = IsOfBill(movement->Kind) || movement->Kind == MovementKind::CarriedForward;
        const bool isCredit = IsDeposit(movement) || (mayBeCredit && movement->Amount > 0);
        if (!isCredit) {
            if (IsPayable(movement->Kind)) Settle(*movement, number);
        } else if (!movement->Settled && !movement->Cancelled) {
            credits.push_back(movement);
            credit += std::max(+movement->Amount, 0);
        }
    }
    if (credit == 0 || left < 0 || left > credit) return false; // the rest would be money that nobody has paid
    const uint16_t payment = TakeOut(file, credits, left, number);
    // Credits of 500 against charges of 200 leave 300: TakeOut lowers the credits to 200 and this
    // adds 300, so the sum stays 500. It follows TakeOut, which still works through pointers into
    // the file.
    if (left > 0) AddMoney(file, {MovementKind::Deposit, customer, waiter, payment, left}).UsedAtOnce = 1;
    return account.Save();
}
