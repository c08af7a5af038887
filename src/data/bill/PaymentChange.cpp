/*
 * Lets the payments of a closed bill be replaced afterwards. PaymentChange::Of copies them into
 * lines, a caller edits the new values, Settle works out change and tips, and AppliedTo puts it
 * all into a copy of the bill. Serialise and Parse carry the change as bytes in between. Lines
 * belong to payment rows by their order alone, so none may be added, removed or moved. AppliedTo
 * takes the head as it is, so Settle has to run first if a line was edited.
 */
#include "data/bill/PaymentChange.h"

#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/records/Currencies.h"
#include "data/records/Payments.h"

PaymentRecord PaymentOfLine(uint16_t number) {
    CPaymentCursor payment;
    return payment.Read(number) ? payment.Record : PaymentRecord{};
}

// An open bill still has the tip in its change: 500 with a VoucherExcess of 200 gives 300, and
// never less than 0.
int32_t Change_Given(const TrackRecord& bill) {
    const bool isWithoutTip = bill.ClosingRecord != 0; // in the journal
    return isWithoutTip ? +bill.Change : std::max(bill.Change - bill.VoucherExcess, 0);
}

// Those by prepaid cards as the reports count them: the number of a card is not that of a payment.
static uint16_t PaymentOf(const TrackRow& row) { return Payment_IsCard(row) ? +PaymentCard : +row.Item; }

PaymentChange PaymentChange::Of(const TrackRecord& bill, uint16_t waiter) {
    PaymentChange change{};
    int32_t paid = 0;
    for (const TrackRow& row : Rows(bill)) {
        if (!Is(row, RowType::Payment)) continue;
        const auto amount = static_cast<int32_t>(row.Amount);
        change.Lines.push_back({PaymentOf(row), amount, PaymentOf(row), amount});
        paid += amount;
    }
    const int32_t tips = bill.VoucherExcess;
    int32_t slip = bill.SlipChange, money = std::max(paid - slip - bill.RunningTotal, 0);
    // The tip is taken whole from one of the two, money first. Paid 5000 for 4200 with a tip of
    // 300 leaves 500 as change.
    if (money >= tips)
        money -= tips;
    else if (slip >= tips)
        slip -= tips;
    change.Head = {waiter, bill.RunningTotal, money, slip, tips, money, bill.SlipChange, tips};
    return change;
}

// What a card pays too much at the end is a tip, unless its guest wanted money back. Cash and vouchers give change, of
// which he may have left some. What was left of vouchers was not given back as money.
void PaymentChange::Settle() {
    // over becomes what was paid beyond the sum due. It is added up in 64 bits, as many lines
    // could exceed 32.
    int64_t over = -int64_t{Head.Due}, cash = 0, onCard = 0;
    bool wasCard = false, nowGives = false;
    for (const PaymentChangeLine& line : Lines) {
        const PaymentRecord old = PaymentOfLine(line.OldPayment), now = PaymentOfLine(line.Payment());
        over += line.NewAmount;
        if (now.IsCash) cash += line.NewAmount;
        // Payments with Company are passed over, so the last of the others decides, before and
        // now.
        if (!old.Company) wasCard = !old.IsCash;
        if (!now.Company) onCard = now.IsCash ? 0 : line.NewAmount;
        nowGives |= now.IsCash || now.Company;
    }
    const auto tips = static_cast<int32_t>(std::max<int64_t>(over, 0));
    // Over 500 with 1500 on the card, the card was needed and the 500 are a tip. Over 2000, the
    // other payments cover the bill without it, and the excess becomes change.
    if (wasCard && Head.OldChange == 0 && Head.OldSlipChange == 0)
        Head.NewTips = over < onCard || !nowGives ? tips : 0; // else the others have paid for all
    else
        Head.NewTips = (wasCard && Head.OldChange > 0) || nowGives ? std::min(+Head.OldTips, tips) : tips;
    over -= Head.NewTips;
    // What exceeds the cash taken in can't be money handed back, so it stays on a slip, up to the
    // old slip. Over 700 with 500 in cash and an old slip of 300 gives a slip of 200 and change of
    // 500.
    Head.NewSlipChange = static_cast<int32_t>(std::clamp<int64_t>(over - cash, 0, std::max(+Head.OldSlipChange, 0)));
    Head.NewChange = static_cast<int32_t>(over - Head.NewSlipChange);
}

// The number of lines isn't stored but follows from the length: 30 bytes of head and 12 for each
// line, so 54 bytes hold two.
std::optional<PaymentChange> PaymentChange::Parse(Bytes bytes) {
    PaymentChange change{};
    if (bytes.size() < sizeof change.Head) return {};
    std::copy_n(bytes.begin(), sizeof change.Head, RoomOf(change.Head).begin());
    for (bytes = bytes.subspan(sizeof change.Head); bytes.size() >= sizeof(PaymentChangeLine);
         bytes = bytes.subspan(sizeof(PaymentChangeLine)))
        std::copy_n(bytes.begin(), sizeof(PaymentChangeLine), RoomOf(change.Lines.emplace_back()).begin());
    return change;
}

// Writes the packed structs as they lie in memory. Changing their fields changes the format that
// Parse expects.
Buffer PaymentChange::Serialise() const {
    Buffer bytes(BytesOf(Head).begin(), BytesOf(Head).end());
    for (const PaymentChangeLine& line : Lines) std::ranges::copy(BytesOf(line), std::back_inserter(bytes));
    return bytes;
}

std::optional<TrackRecord> PaymentChange::AppliedTo(const TrackRecord& before) const {
    // Works on a copy, so a refusal halfway leaves nothing half changed.
    TrackRecord bill = before;
    auto line = Lines.begin();
    for (TrackRow& row : Rows(bill)) {
        if (!Is(row, RowType::Payment)) continue;
        if (line == Lines.end() || line->OldPayment != PaymentOf(row)) return {};
        const PaymentChangeLine& now = *line++;
        // Comes before the refusals, so a bill with a card or account payment can be changed as
        // long as that line stays the same.
        if (!now.Changes()) continue;
        CPaymentCursor payment;
        const bool touchesAccount = row.Item == PaymentAccount || now.Payment() == PaymentAccount;
        if (Payment_IsCard(row) || touchesAccount || !payment.Read(now.Payment())) return {};
        if (payment.Record.Gift || PaymentOfLine(row.Item).Gift) return {}; // what games have won
        if (now.NewAmount < 0 || std::cmp_greater(now.NewAmount, MostAmount)) return {};
        // Has to compare before Item is overwritten. The same payment without a Price keeps its
        // quantity.
        if (now.Payment() != row.Item || payment.Record.Price)
            row.Quantity = static_cast<uint16_t>(payment.Record.PiecesIn(now.NewAmount));
        row.Item = now.Payment();
        row.Amount = static_cast<uint32_t>(now.NewAmount);
        row.Sent = payment.Record.IsCash;
        const uint8_t currency = payment.Record.Currency;
        row.ForeignAmount = currency ? Currency_Convert(now.NewAmount, currency) : 0;
    }
    // Lines left over mean that the bill has fewer payments than the change was made for.
    if (line != Lines.end()) return {};
    bill.Change = Head.NewChange;
    bill.SlipChange = Head.NewSlipChange;
    bill.VoucherExcess = Head.NewTips;
    return bill;
}
