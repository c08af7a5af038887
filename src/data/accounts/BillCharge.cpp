/*
 * Books a bill on its customer's account, and books its cancellation. Both ways build a movement
 * from the bill, open the account of bill.Customer and post the movement with a text for the
 * customer to read. IsThere recognises an earlier posting by the bill's CloseStamp, document type,
 * terminal and amount, so these must be final before either function is called. A posting that is
 * found counts as success, and nothing is posted again.
 */
#include "data/accounts/AccountStore.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/RowLook.h"
#include "data/bill/RowUpkeep.h"
#include "data/bill/Rows.h"
#include "data/records/Documents.h"
#include "data/records/TrackSetups.h"
#include "data/system/Dictionary.h"

namespace {

// The rows of a bill as its customer finds them on his account.
class ChargeText {
public:
    ChargeText(const TrackRecord& bill, int sign) : Bill(bill), Sign(sign) {}

    // Moves the text out at the end, so an object writes once. It holds the bill by reference, and
    // the bill has to outlive it.
    std::string Write() {
        AddTitle();
        for (const TrackRow& row : Rows(Bill)) {
            // A bill with PaysByParts lists its fixed texts and no other rows; without it, all
            // rows but the fixed texts are candidates.
            if (Is(row, RowType::FixedText) == bool(Bill.PaysByParts)) AddRow(row, Row_Shown(Bill, row));
        }
        return std::move(Text);
    }

private:
    void Add(const char* form, Args args) { Text.append(Stringx(form, args).View()); }

    void AddTitle() {
        if (!IsTableBill(Bill)) return Add("|t|n", {Word("Counter Mode")});
        Add("|t |l|n", {TrackSetup_Of(Bill.Kind).Name, Bill.Number});
    }

    void AddRow(const TrackRow& row, const RowLook& look) {
        // Two signs meet here: a row of 450 whose look has sign 1 gives 450 for a charge, and -450
        // for another kind of movement.
        const int32_t amount = Sign * look.Sign * static_cast<int32_t>(row.Amount);
        if (Is(row, RowType::FixedText)) return Add("|2I x |28a|9E|n", {row.Quantity, look.Name, int32_t(row.Amount)});

        constexpr RowTypes lines = LineRows + RowTypes{RowType::Covers};
        constexpr RowTypes notes = ModifierRows + RowTypes{RowType::Instruction};
        const bool isReplaced = Is(row, RowType::Promotion) && row.Promo == PromoKind::Replaced;
        // A look with sign 0 makes the amount 0. Such rows are dropped, but modifiers,
        // instructions and a replaced promotion still tell the customer something.
        if (Is(row, RowType::Payment) || (look.Sign == 0 && !notes(row) && !isReplaced)) return;

        constexpr uint16_t mostKeyed = 99; // but equal menus of a large party may be one line
        lines(row) ? Add(row.Quantity > mostKeyed ? "|ix " : "|2I x ", {row.Quantity}) : Add("|5B", {});
        const Stringx name = ModifierRows(row) ? ModifierText(row, look.Name) : look.Name;
        // Lines with a quantity show even an amount of 0, the others then show their name alone.
        // Name and amount take 28 + 9 = 37 places, and the word for an offer fills up to the same
        // 37: a name of 30 leaves it 7, one of 40 leaves 0.
        if (Is(row, RowType::Subtotal) || (!lines(row) && amount == 0))
            Add("|28s|n", {name});
        else if (row.SecondTotal)
            Add("|s|?S|n", {name, std::max(37 - name.Length(), 0), Word("Offer")});
        else
            Add("|28a|9E|n", {name, amount});
    }

    const TrackRecord& Bill;
    const int Sign;
    std::string Text;
};

AccountMovement MovementOf(const TrackRecord& bill, MovementKind kind, int32_t amount, uint16_t waiter) {
    AccountMovement movement = AccountMovement_Build(kind, amount);
    movement.Reference = bill.CloseStamp;
    movement.Operator = waiter;
    movement.DocumentType = bill.DocumentType;
    movement.Terminal = bill.Terminal;
    std::ranges::copy(bill.VatBase, movement.VatBase);
    std::ranges::copy(bill.VatAmount, movement.VatAmount);
    return movement;
}

// A personnel number says it all. But of two who eat together both are named, if there is room.
Stringx WhoAte(const TrackRecord& bill) {
    const Stringx name = Text(bill.EmployeeName), info = Text(bill.EmployeeInfo);
    if (info.IsEmpty()) return name;
    const bool isNumber = info.View().find_first_of("0123456789") != std::string_view::npos;
    const Stringx both("|t, |t", {name, info});
    // The joined text has to be shorter than the field, which leaves a byte for the closing zero.
    return isNumber || name.IsEmpty() || both.Length() >= int{sizeof AccountMovement::EmployeeInfo} ? info : both;
}

// Numbers begin anew some day, so only what happened since the bill was closed counts.
bool IsThere(const AccountFile& file, const AccountMovement& wanted, const TrackRecord& bill) {
    // Part of an amount may have moved to UsedAmount since, so the sum is compared: -3000 and
    // -2000 still match a wanted -5000.
    return std::ranges::any_of(file.Entries, [&](const AccountEntry& entry) {
        const AccountMovement& movement = entry.Movement;
        return movement.Kind == wanted.Kind && movement.Reference == wanted.Reference &&
               movement.DocumentType == wanted.DocumentType && movement.Terminal == wanted.Terminal &&
               movement.Amount + movement.UsedAmount == wanted.Amount &&
               !Track_IsStampedAfter(bill, movement.Date, movement.Time);
    });
}

} // namespace

// A charge lowers the balance: a RunningTotal of 2500 is posted as -2500, and as 2500 for other
// kinds. Earlier movements are searched only if mayBeBookedYet is set; without it the movement is
// posted in any case.
bool CustomerAccount_ChargeTrack(const TrackRecord& bill, MovementKind kind, bool mayBeBookedYet) {
    const int sign = kind == MovementKind::Charge ? 1 : -1;
    AccountMovement movement = MovementOf(bill, kind, -sign * bill.RunningTotal, bill.CurrentOperator);
    movement.Covers = bill.Covers;
    WhoAte(bill).CopyTo(movement.EmployeeInfo, '\0');
    AccountChange account(bill.Customer);
    return (mayBeBookedYet && IsThere(account.Movements(), movement, bill)) ||
           account.Post(movement, ChargeText(bill, sign).Write());
}

// Posts RunningTotal with the opposite sign of the charge. The kind is part of the comparison, so
// the charge itself isn't taken for its cancellation, while a second call finds the first one and
// returns true.
bool CustomerAccount_RecordCancellation(const TrackRecord& bill, uint16_t waiter) {
    CDocumentCursor document;
    document.Read(bill.DocumentType);
    const Stringx text("|t |t |l/|2# |1D|n",
                       {Word("Canceled"), document.Name, bill.CloseStamp, bill.Terminal, +bill.OpenDate});
    AccountChange account(bill.Customer);
    const AccountMovement movement = MovementOf(bill, MovementKind::Cancellation, bill.RunningTotal, waiter);
    return IsThere(account.Movements(), movement, bill) || account.Post(movement, text.View());
}
