#include "bill/DrinkCards.h"

#include "bill/KindCharge.h"
#include "bill/TrackTotals.h"
#include "bill/VoidLog.h"
#include "core/Money.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/RowMarks.h"
#include "data/bill/RowSearch.h"
#include "data/bill/RowUpkeep.h"
#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"
#include "data/records/Discounts.h"

namespace {

// One that was given away with the whole bill stays a gift.
bool IsOwed(const TrackRow& row) { return Row_IsForCards(row) && !row.SecondTotal; }

// That of a guest who has paid for himself stays as it is.
int FindCharge(const TrackRecord& bill) {
    return FindRow(bill, [&](const TrackRow& row) { return IsOwed(row) && Row_IsOfPayer(bill, row); });
}

int32_t ChargedForCards(const TrackRecord& settled) {
    const int row = FindCharge(settled);
    return row < 0 ? 0 : static_cast<int32_t>(settled.Row[row].Amount);
}

// Service at its kind of table comes to the charge, too, and points pay for it: as if they were drunk, or not, they
// would change that on the next document.
TrackRecord WithoutService(TrackRecord bill) {
    DropRows(bill, [](const TrackRow& row) { return Row_IsKindCharge(row) || IsFidelityDiscount(row); });
    Track_Recompute(bill);
    return bill;
}

// VAT on top and a regular's percentage change the charge, too: together they come to what the cards are for.
void BringTo(TrackRecord& settled, int64_t value) {
    constexpr int mostTries = 20;
    const int charge = FindCharge(settled);
    for (int tries = 0; charge >= 0 && tries < mostTries; ++tries) {
        const int32_t total = WithoutService(settled).RunningTotal;
        if (total == 0 || total == value) return;            // who gets all for nothing has his cards, too
        if (total < value && tries == mostTries - 1) return; // the VAT skips that cent: nobody pays one more
        settled.Row[charge].Amount = RowAmount(settled.Row[charge].Amount + value - total);
        Track_Recompute(settled);
    }
}

TrackRow LastLine(const TrackRecord& bill) {
    constexpr RowTypes heads = LineRows + RowTypes{RowType::Subtotal};
    const int last = FindRowBack(
        bill, [&](const TrackRow& row) { return heads(row) && !Row_IsForBill(row) && Row_IsOfPayer(bill, row); });
    return last < 0 ? TrackRow{} : bill.Row[last];
}

struct OffTheBill {
    std::vector<TrackRow> Cards, Payments; // equal cards of a guest are one row
    int64_t Worth = 0;                     // of the cards
};

void AddCard(std::vector<TrackRow>& cards, const TrackRow& card) {
    const auto same = std::ranges::find_if(cards, [&](const TrackRow& other) {
        return other.Type == card.Type && other.Item == card.Item && other.Seat == card.Seat &&
               other.ExtraSelection == card.ExtraSelection && other.Sent == card.Sent &&
               (card.Shared || other.UnitPrice == card.UnitPrice);
    });
    if (same == cards.end())
        cards.push_back(card);
    else
        same->Quantity += card.Quantity;
}

// What the payer has drunk stays, without the charge of the last time.
OffTheBill TakeCardsOff(TrackRecord& settled, const TrackRecord& bill) {
    OffTheBill off;
    bool isOfCard = false; // a discount goes with its card: else the line before would get it
    DropRows(settled, [&](const TrackRow& row) {
        if (isOfCard && AttachedRows(row) && !Row_IsForBill(row) && !Row_IsForCards(row)) {
            off.Cards.push_back(row);
            return true;
        }
        isOfCard = false;
        if (Is(row, RowType::Payment)) {
            off.Payments.push_back(row);
            return true;
        }
        if (!Row_IsOfPayer(bill, row)) return false;
        CPluCursor item;
        const bool isSold = Is(row, RowType::Item) && !Row_IsFree(row); // who is given a card owes nothing for it
        isOfCard = isSold && item.Read(row.Item) && item.Record.Type == PluType::DrinkCard;
        if (!isOfCard) return IsOwed(row);
        off.Worth += DrinkCard_Worth(bill, row, item.Record);
        AddCard(off.Cards, row);
        return true;
    });
    return off;
}

// Behind a gift it would be one, also once the bill is in the order of its courses.
void AddCharge(std::vector<TrackRow>& cards, const TrackRecord& drunk, int64_t amount) {
    TrackRow surcharge{};
    surcharge.Type = RowType::FixedSurcharge;
    surcharge.Item = surcharge.Quantity = DrinkCardSettlement;
    surcharge.Amount = RowAmount(amount);
    surcharge.VatCode = NoVat;
    surcharge.Seat = drunk.SeatFilter;
    const TrackRow last = LastLine(drunk);
    surcharge.Course = last.SecondTotal ? cards.back().Course : last.Course;
    cards.insert(last.SecondTotal ? cards.end() : cards.begin(), surcharge);
}

} // namespace

int32_t DrinkCard_Worth(const TrackRecord& bill, const TrackRow& row, const PluRecord& card) {
    const bool knowsPrice = !row.Shared && !row.OfferReason && row.UnitPrice; // of when it was ordered
    const int64_t price = knowsPrice ? +row.UnitPrice : +card.Prices[0];
    const auto worth = static_cast<int32_t>(RowAmount(price * row.Quantity));
    return row.ExtraSelection ? Part_ShareOf(bill, worth) : worth;
}

bool Track_SettleDrinkCards(TrackRecord& bill) {
    if (bill.PaysByParts) return false; // done before it was divided
    TrackRecord settled = bill;
    Track_ClearMarks(settled);
    auto [cards, payments, worth] = TakeCardsOff(settled, bill);
    if (cards.empty() && settled.RowCount + std::ssize(payments) == bill.RowCount) return false;

    const TrackRecord drunk = WithoutService(settled);
    if (!cards.empty() && drunk.RunningTotal < worth) AddCharge(cards, drunk, worth - drunk.RunningTotal);
    cards.insert(cards.end(), payments.begin(), payments.end());
    if (!InsertRows(settled, settled.RowCount, cards)) return false;
    Track_Recompute(settled);
    BringTo(settled, worth);
    if (settled.RunningTotal == bill.RunningTotal) { // what a card paid too much stays the change that it was made
        settled.VoucherExcess = bill.VoucherExcess;
        settled.Change = bill.Change;
    }
    bill = settled;
    return true;
}

void Track_TellLostCards(TrackRecord& bill, const TrackRecord& before) {
    TrackRecord was = before, now = bill;
    Track_SettleDrinkCards(was);
    Track_SettleDrinkCards(now);
    const int32_t lost = std::min(ChargedForCards(was) - ChargedForCards(now), was.RunningTotal - now.RunningTotal);
    if (lost > 0) Track_CountVoided(bill, 0, lost);
}

int32_t DrinkCards_Charge(TrackRecord bill) { return Track_SettleDrinkCards(bill) ? ChargedForCards(bill) : 0; }

void Track_RenewCardCharge(TrackRecord& bill) {
    const int charge = FindCharge(bill);
    if (charge < 0 || bill.PaysByParts) return;
    const auto drop = [&](int row) {
        if (row < bill.SavedRowCount) --bill.SavedRowCount;
        DropRow(bill, row);
    };
    bill.Row[charge].Amount = RowAmount(DrinkCards_Charge(bill));
    for (int row = bill.RowCount - 1; row > charge; --row) // a line that was cut has left some behind each piece
        if (IsOwed(bill.Row[row]) && Row_IsOfPayer(bill, bill.Row[row])) drop(row);
    if (bill.Row[charge].Amount == 0) drop(charge);
    Track_Recompute(bill);
}

TrackRecord Track_AsIfSettled(TrackRecord bill) {
    bill.NoChronology = 1; // nothing of it has happened
    Track_SettleDrinkCards(bill);
    return bill;
}

int32_t Bill_Owed(const TrackRecord& bill) {
    return bill.PaysByParts ? Track_Unpaid(bill) : Bill_Payable(Track_AsIfSettled(bill));
}
