/*
 * Makes a list of rows out of an account's movements and answers what the selected ones come to
 * and which ids go with them. Fill must run first: it builds the rows that pass the filter, and
 * two indexes over the whole file that also know the movements that aren't listed. The selection
 * is a flag in each row, so every answer is worked out anew from the rows, and a new Fill drops
 * it. Pointers to rows point into Rows and last until it is filled again.
 */
#include "customers/accounts/AccountRows.h"
#include "data/records/Documents.h"
#include "data/records/Payments.h"
#include "data/system/Dictionary.h"

namespace {

bool IsListed(const AccountMovement& movement, AccountFilter filter) {
    if (movement.Kind == MovementKind::PaymentCancelled) return false;
    // The statement stands for these bills in the list; AddBills finds them again when they are
    // needed.
    if (IsOfBill(movement.Kind) && movement.StatementNumber != 0) return false;
    const bool isPayable = IsPayable(movement.Kind), isMoney = Movement_IsMoney(movement);
    if (movement.Settled && isPayable && !isMoney) return false; // a debt that is paid
    // What is to be paid includes open deposits, since they can be set against the bills.
    if (filter.OnlyToPay && (!isPayable || movement.Settled)) return false;
    // The month is the middle pair of the date: 250314 / 100 is 2503, and % 100 gives 3. Money
    // passes whatever its month.
    return filter.Month == 0 || isMoney || movement.Date / 100 % 100 == filter.Month; // which pays any month
}

// The order matters: what reaches the end is taken for a deposit or payment, whose Reference is
// the number of a payment and not of a document.
Stringx Describe(const AccountMovement& movement) {
    if (movement.Kind == MovementKind::Cancellation) return Word("Canceled");
    if (movement.Kind == MovementKind::Statement) return Statement_Title(movement);
    if (movement.Kind == MovementKind::CarriedForward) return Word("Resume ");
    if (IsOfBill(movement.Kind)) {
        CDocumentCursor document;
        document.Read(movement.DocumentType);
        return document.Name;
    }
    CPaymentCursor payment;
    payment.Read(static_cast<uint16_t>(movement.Reference));
    if (!movement.UsedAtOnce) return payment.Name;
    // The used part of a deposit and what remains of it bear the same payment name, so the bracket
    // tells them apart.
    return {"|t (|t)", {payment.Name, movement.Settled ? Word("Paid    ") : Dict_Text({Diz_Card, "Current residual"})}};
}

// A deposit that has paid something already pays nothing more.
bool IsOpen(const AccountMovement& movement) { return IsPayable(movement.Kind) && !movement.Settled; }

} // namespace

// A balance carried forward is money from 0 up, and a debt below 0.
bool Movement_IsMoney(const AccountMovement& movement) {
    return movement.Kind == MovementKind::Deposit ||
           (movement.Kind == MovementKind::CarriedForward && movement.Amount >= 0);
}

Stringx Statement_Title(const AccountMovement& statement) {
    return {"|s (|t)", {Word("Resume "), Month_Name(statement.StatementMonth)}};
}

void AccountRows::Fill(const AccountFile& file, AccountFilter filter) {
    Rows.clear();
    BillsOfStatement.clear();
    Payments.clear();
    for (const auto& [movement, text, id] : file.Entries) {
        const bool isOfBill = IsOfBill(movement.Kind);
        // Indexed before the filter is asked, because these bills never get a row. Bills of one
        // statement keep the order of the file.
        if (isOfBill && movement.StatementNumber != 0) BillsOfStatement.emplace(+movement.StatementNumber, id);
        if (movement.Kind == MovementKind::Payment && !movement.Cancelled) Payments.insert(movement.PaymentNumber);
        // A bill of -12.50 is shown as 12.50, and a movement of a bill above 0 is shown below 0.
        // For the other kinds the sign is dropped, so a deposit of 20.00 shows as 20.00.
        if (IsListed(movement, filter))
            Rows.push_back({id, movement, Describe(movement), isOfBill ? -movement.Amount : std::abs(movement.Amount)});
    }
}

// A touch below the last row does nothing, nor does one on a cancelled row.
void AccountRows::Toggle(size_t index) {
    if (index >= Rows.size()) return;
    AccountRow& row = Rows[index];
    if (row.Movement.Cancelled) return;
    // Choosing another statement drops the whole selection first, bills and deposits included.
    // Touching the selected one just takes it back.
    if (!row.Selected && row.Movement.Kind == MovementKind::Statement && SelectedStatement()) ClearSelection();
    row.Selected = !row.Selected;
}

void AccountRows::SelectAll() {
    for (AccountRow& row : Rows) row.Selected = !row.Movement.Cancelled;
}

void AccountRows::ClearSelection() {
    for (AccountRow& row : Rows) row.Selected = false;
}

// Debts are below 0, so the sign is turned: bills of -30.00 with a deposit of 10.00 give 20.00 to
// pay, with a deposit of 50.00 they give -20.00. Selected rows that are settled or not payable add
// nothing.
int32_t AccountRows::Total() const {
    int32_t total = 0;
    for (const AccountRow& row : Rows)
        if (row.Selected && IsOpen(row.Movement)) total -= row.Movement.Amount;
    return total;
}

bool AccountRows::HasDebt() const {
    return std::ranges::any_of(
        Rows, [](const AccountRow& row) { return row.Selected && IsOpen(row.Movement) && row.Movement.Amount < 0; });
}

// A total of exactly 0 counts as covered. Deposits alone don't, as there must be an open debt
// among the rows.
bool AccountRows::PaysDebt() const {
    const auto isPayment = [](const AccountRow& row) { // a deposit doesn't pay what is paid
        return row.Selected && row.Movement.Kind == MovementKind::Payment;
    };
    return HasDebt() && Total() <= 0 && std::ranges::none_of(Rows, isPayment);
}

// A debt of 30.00 and a deposit of 50.00 make a total of -20.00, so 20.00 is left. It is 0 as well
// when the deposits don't cover the debt.
int32_t AccountRows::CreditLeft() const { return PaysDebt() ? -Total() : 0; }

size_t AccountRows::SelectedCount() const {
    return static_cast<size_t>(std::ranges::count(Rows, true, &AccountRow::Selected));
}

// Only a payment or a deposit qualifies, and of a deposit that was used at once, not the part that
// is still open.
const AccountRow* AccountRows::Reversible() const {
    if (SelectedCount() != 1) return nullptr;
    // The count above has shown that there is one, so the search can't end without a row.
    const AccountRow& row = *std::ranges::find(Rows, true, &AccountRow::Selected);
    const AccountMovement& money = row.Movement;
    const bool isRest = money.UsedAtOnce && (!money.Settled || money.Reference == 0); // of a refund: nobody paid it in
    // Bills that a payment has helped to pay would be open again without the deposit: the payment is reversed first.
    const bool isUsed = money.Kind == MovementKind::Deposit && money.Settled;
    // Payments comes from the whole file, so a payment that the filter hides holds the deposit
    // back too.
    if (isUsed && (money.Amount == 0 || Payments.contains(money.PaymentNumber))) return nullptr;
    return money.Kind == MovementKind::Payment || (money.Kind == MovementKind::Deposit && !isRest) ? &row : nullptr;
}

const AccountRow* AccountRows::SelectedStatement() const {
    const auto row = std::ranges::find_if(
        Rows, [](const AccountRow& row) { return row.Selected && row.Movement.Kind == MovementKind::Statement; });
    return row == Rows.end() ? nullptr : &*row;
}

// A statement without bills adds nothing. Fill indexes no bill under 0, the number of bills
// without a statement.
void AccountRows::AddBills(MovementIds& ids, const AccountRow& statement) const {
    const auto [first, end] = BillsOfStatement.equal_range(statement.Movement.StatementNumber);
    for (auto bill = first; bill != end; ++bill) ids.push_back(bill->second);
}

MovementIds AccountRows::SelectedIds() const {
    MovementIds ids;
    for (const AccountRow& row : Rows)
        if (row.Selected) ids.push_back(row.Id);
    return ids;
}

// The bills go in ahead of their statement. Selected rows that are already settled are left out,
// so that they aren't settled twice.
MovementIds AccountRows::ToSettle() const {
    MovementIds ids;
    for (const AccountRow& row : Rows) {
        if (!row.Selected || !IsOpen(row.Movement)) continue;
        if (row.Movement.Kind == MovementKind::Statement) AddBills(ids, row);
        ids.push_back(row.Id);
    }
    return ids;
}

// With other rows selected beside it, the statement goes in as itself, without its bills.
MovementIds AccountRows::ToRead() const {
    const AccountRow* statement = SelectedStatement();
    if (!statement || SelectedCount() != 1) return SelectedIds();
    MovementIds ids;
    AddBills(ids, *statement);
    return ids;
}

// All means all rows that passed the filter, not all movements of the file.
MovementIds AccountRows::ToPrint() const {
    MovementIds ids = SelectedIds();
    if (ids.empty()) std::ranges::transform(Rows, std::back_inserter(ids), &AccountRow::Id);
    return ids;
}
