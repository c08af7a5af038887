/*
 * Cuts a bill's item rows into single pieces, lets promotion rules claim them, and writes the rows
 * anew with what was earned. The constructor makes the pieces; an evaluation matches rules against
 * free pieces, notes each match as an application and works out its gift; Apply then folds like
 * pieces together and replaces the rows. The steps share each piece's State: what one rule has
 * used is gone for those after it, so the order of rules decides. Applications point into Entries,
 * which therefore must not grow or be sorted after construction.
 */
#include "sale/promotions/PromotionEngine.h"

#include "bill/ItemPrices.h"
#include "core/Money.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"
#include "data/records/Cards.h"

#include <map>

namespace {

using Pieces = std::span<PromotionEntry* const>;
constexpr RowTypes RowsOfPiece = AttachedRows - RowTypes{RowType::Promotion};
constexpr int LongBill = 80; // from here on pieces share rows: tables are still joined, and order terminals add to them

// What discounts and the like take off each piece of an item, a cent too much rather than too little.
struct TakenOff {
    int32_t All = 0, Fixed = 0; // fixed: whatever the piece costs
};
// Adding pieces - 1 before the division rounds up: 100 off 3 pieces is (2 + 100) / 3 = 34 for
// each. At least one piece must be passed. Fixed amounts are summed on their own, since they later
// set the lowest price that a piece can get.
TakenOff TakenOff_Of(const TrackRecord& bill, int item, int pieces) {
    constexpr RowTypes fixed{RowType::FixedDiscount, RowType::Deduction, RowType::ItemDiscount};
    const int end = EndOfRun(bill, item, RowsOfPiece);
    int64_t all = pieces - 1, amounts = pieces - 1;
    for (int i = item + 1; i < end; ++i) {
        if (SubtractingRows(bill.Row[i])) all += bill.Row[i].Amount;
        if (fixed(bill.Row[i])) amounts += bill.Row[i].Amount;
    }
    return {static_cast<int32_t>(all / pieces), static_cast<int32_t>(amounts / pieces)};
}

// Other gifts are for a whole piece: the guest would pay its new price for his share.
bool IsForShares(const PromotionAction& action) {
    const bool isForAll = action.On == PromotionOn::EachPiece || action.On == PromotionOn::All;
    const bool isPart = action.Gift == PromotionGift::PercentOff || action.Gift == PromotionGift::Free;
    return isForAll && (isPart || action.Gift == PromotionGift::Points);
}

// What one more piece did to its group. Match counts a group on Met or on Crossed, '&' apart, so
// Crossed is just for the piece that passes the limit; those behind it are Within and add nothing
// to the count.
enum class Step { Short, Crossed, Within, Met };

// Compares the sums before and after: for ']' with a limit of 3, single pieces give Short, Short,
// Crossed, Within, while '>' crosses at the fourth. An amount that jumps past the limit of '='
// stays Short.
Step PromotionGroup_Accumulate(PromotionGroup& group, uint32_t value) {
    const uint32_t before = group.Reached, now = group.Reached += value, limit = group.Threshold;
    switch (group.Operator) {
    case '=': return now == limit ? Step::Met : Step::Short;
    case '!': return now != limit ? Step::Met : Step::Short;
    case '&':
    case ']': return now < limit ? Step::Short : before < limit ? Step::Crossed : Step::Within;
    case '>': return now <= limit ? Step::Short : before <= limit ? Step::Crossed : Step::Within;
    case '<': return now < limit ? Step::Within : Step::Short;
    case '[': return now <= limit ? Step::Within : Step::Short;
    default: return Step::Short;
    }
}

// Less than a fifth of the amount is missing, or two pieces at most.
bool PromotionRule_IsNear(const PromotionRule& rule) {
    // Reached must come from a failed match, as Exhaust returns it. One near group is enough, even
    // if others are far off.
    return std::ranges::any_of(rule.Groups, [](const PromotionGroup& group) {
        const bool isMore = group.Operator == '>';
        const bool wantsSoMuch = isMore || group.Operator == '=' || group.Operator == ']' || group.Operator == '&';
        // A limit of 0 leaves here, so the division below has a divisor. 64 bits keep the one more
        // that '>' needs from overflowing.
        if (!wantsSoMuch || group.Threshold == 0 || group.Reached >= uint64_t{group.Threshold} + isMore) return false;
        const uint64_t missing = group.Threshold - group.Reached;
        // With 4100 of 5000 reached, 900 or 18 percent is missing: near. At 4000 it is 20 percent
        // and no longer near. For '>' 3 with 3 reached the difference is 0, though one more piece
        // is needed, and that is near, too.
        return group.Kind == 'A' ? missing * 100 / group.Threshold < 20 : missing <= 2;
    });
}

void Give(PromotionEntry& entry, PromoKind benefit, int64_t value) {
    entry.Benefit = benefit;
    entry.Value = static_cast<int32_t>(RowAmount(value));
}

void Reprice(PromotionEntry& entry, int32_t price) {
    // The exchange puts the new price into Amount and hands the old one on as Value. A price of 30
    // on a piece with 50 of fixed discounts becomes 50.
    Give(entry, PromoKind::Replaced, std::exchange(entry.Amount, std::max(price, entry.LeastPrice)));
}

// The price is that of a kilo or an hour where the item's own is. What stands on a label stays, and so does a lower one
// that somebody has typed for a bruised piece.
void RepriceUnit(PromotionEntry& entry, const TrackRecord& bill, const PromotionAction& action) {
    const bool isOfList = action.Gift == PromotionGift::PriceLevel;
    const int level = action.Value - 1;
    CPluCursor item;
    // Levels count from 1 in the action and from 0 in Prices. One outside the list, or an item
    // that can't be read, leaves the piece as it is.
    if ((isOfList && (level < 0 || level >= PriceLevels)) || !item.Read(entry.Item)) return;
    std::vector<TrackRow> line(bill.Row + entry.Row, bill.Row + bill.RowCount);
    const bool isTyped = !item.Record.OpenPrice && Line_IsOfNoList(line, item.Record);
    if (!isOfList) item.Record.OpenPrice = 0; // what was typed is of no list, but the offer is for it, too
    const int32_t price = isOfList ? +item.Record.Prices[level] : action.Value;
    const bool isOnLabel = isTyped && isOfList && price == 0; // and in no list
    if (isOnLabel || Line_HasOwnPrice(line, item.Record)) return;
    // This is the amount of the whole row at the new price, hence the division by its quantity for
    // one piece.
    const auto amount = Line_PriceAt(line, price);
    if (amount && !(isTyped && *amount > line[0].Amount))
        Reprice(entry, static_cast<int32_t>(Amount_DivRound(*amount, line[0].Quantity)));
}

// Savings are reckoned from Worth, so what was taken off before isn't given twice: a piece of 1000
// with 200 off saves 120 at 15 percent, not 150. A pair of gift and target that isn't handled
// leaves the piece without a benefit.
void GiveToPiece(PromotionEntry& entry, const PromotionAction& action, const TrackRecord& bill) {
    const int32_t value = action.Value;
    const bool toEach = action.On == PromotionOn::EachPiece;
    switch (action.Gift) {
    case PromotionGift::AmountOff: return Give(entry, PromoKind::Saving, std::min(entry.Worth, value));
    case PromotionGift::PercentOff:
        // 15 percent becomes 1500, which PromotionRow later puts into the row's Quantity.
        entry.Percent = static_cast<uint16_t>(value * 100);
        return Give(entry, PromoKind::Saving, Amount_DivRound(int64_t{entry.Worth} * value, 100));
    case PromotionGift::Free: return Give(entry, PromoKind::Saving, entry.Worth);
    case PromotionGift::Price: return RepriceUnit(entry, bill, action);
    case PromotionGift::PriceLevel:
        if (toEach) RepriceUnit(entry, bill, action);
        return;
    case PromotionGift::OneMore:
        if (!toEach) Give(entry, PromoKind::Extra, entry.Item);
        return;
    case PromotionGift::Conversion:
        if (action.On == PromotionOn::Cheapest) Give(entry, PromoKind::Conversion, value);
        return;
    case PromotionGift::None:
    case PromotionGift::PriceOfAll: // for all pieces together
    case PromotionGift::Points: return;
    }
}

// Needs at least one piece. byPrice begins with the cheapest, or with the dearest after the
// reversal, while pieces keeps the order of the bill: front and back mean different things in the
// two.
void GiveBenefit(const PromotionAction& action, Pieces pieces, const TrackRecord& bill) {
    std::vector<PromotionEntry*> byPrice(pieces.begin(), pieces.end());
    std::ranges::stable_sort(byPrice, {}, &PromotionEntry::Worth);
    if (action.On == PromotionOn::Dearest) std::ranges::reverse(byPrice);
    int64_t sum = 0;
    for (const PromotionEntry* piece : pieces) sum += piece->Worth;
    const int32_t value = action.Value;

    // A gift for all is put on one piece only. The writer makes a row for each Total, so on
    // several pieces it would be taken off several times.
    if (action.On == PromotionOn::All) {
        if (action.Gift == PromotionGift::AmountOff)
            Give(*byPrice.front(), PromoKind::Total, std::min<int64_t>(value, sum));
        if (action.Gift == PromotionGift::PercentOff)
            Give(*pieces.back(), PromoKind::Total, Amount_DivRound(sum * value, 100));
    } else if (action.On == PromotionOn::EachPiece && action.Gift == PromotionGift::Points) {
        // 2350 with a value of 100 earns 23 points, and the odd 50 is dropped. A value of 0 gives
        // none instead of dividing by zero.
        if (value != 0) Give(*pieces.back(), PromoKind::Points, sum / value);
    } else if (action.On == PromotionOn::Dearest && action.Gift == PromotionGift::PriceOfAll) {
        // Pieces of 900, 700 and 400 for 600 together save 1400: the dearest bears 900, the next
        // 500, the third nothing. FreeTooCheap has dropped matches that are worth less than the
        // price, so this doesn't start below zero.
        int64_t saved = sum - value;
        const bool isForSeveral = saved > byPrice.front()->Worth; // as that of fifty copies at half price
        for (PromotionEntry* piece : byPrice) {
            // With nothing to save, the first piece still gets a benefit of 0, and so the
            // promotion gets its row.
            if (saved == 0 && piece != byPrice.front()) break;
            piece->SharesGift = isForSeveral;
            Give(*piece, PromoKind::Saving, std::min<int64_t>(piece->Worth, saved));
            saved -= piece->Value;
        }
    } else {
        // For Free the value is a number of pieces: 2 frees the first two of byPrice. Without the
        // floor at 0 a negative value would turn into a huge size_t.
        size_t count = action.Gift == PromotionGift::Free ? std::max(value, 0) : 1;
        if (action.On == PromotionOn::EachPiece) count = pieces.size();
        byPrice.resize(std::min(count, byPrice.size()));
        for (PromotionEntry* piece : byPrice) GiveToPiece(*piece, action, bill);
    }
}

// Tries the new prices on copies, so the pieces are unchanged if the match is dropped. Only the
// sum counts: 50 more on one piece and 80 less on another is still a gain.
bool IsDearerForMembers(const PromotionAction& action, Pieces pieces, const TrackRecord& bill) {
    const bool isNewPrice = action.Gift == PromotionGift::Price || action.Gift == PromotionGift::PriceLevel;
    CPromotionCursor promotion;
    if (!isNewPrice || !promotion.Read(pieces.front()->Promotion) || !promotion.Record.CardLevel) return false;
    int64_t more = 0;
    for (const PromotionEntry* piece : pieces) {
        PromotionEntry repriced = *piece;
        GiveToPiece(repriced, action, bill);
        more += repriced.Amount - piece->Amount;
    }
    return more > 0;
}

// Makes the bill's rows anew, with the item rows cut into the pieces that have earned something and the rest.
class RowWriter {
public:
    RowWriter(const TrackRecord& bill, bool joinsGifts) : Bill(bill), JoinsGifts(joinsGifts), FreeGroups(bill) {}

    // Entries must be in ascending order of Row, as the engine's constructor makes them, or
    // equal_range fails. A row without pieces is copied; one with pieces is passed over together
    // with its attached rows, because WriteNode writes those with each part.
    void Write(std::span<const PromotionEntry> entries) {
        for (int at = 0; at < Bill.RowCount;) {
            const auto ofRow = std::ranges::equal_range(entries, at, {}, &PromotionEntry::Row);
            const int end = ofRow.empty() ? at + 1 : EndOfRun(Bill, at, RowsOfPiece);
            const size_t before = Rows.size();
            if (ofRow.empty()) Rows.push_back(Bill.Row[at]);
            std::vector<TrackRow> rest(Bill.Row + at, Bill.Row + end);
            for (const PromotionEntry& node : Folded(ofRow)) WriteNode(node, rest);
            if (Row_IsStored(Bill, at)) SavedRows += Rows.size() - before; // a delivery's fee stands behind what is new
            at = end;
        }
        WriteTotals();
    }

    std::vector<TrackRow> Rows;
    size_t SavedRows = 0;

private:
    // The application that keeps the piece, -1: none.
    static int KeeperOf(const PromotionEntry& piece) {
        // A row bears only one group number, so pieces kept by different applications may not be
        // folded into it.
        const bool isKept = piece.State == PromotionEntry::Used && (piece.Locks || !piece.Automatic);
        return isKept ? piece.Application : -1;
    }

    // Points are those of all pieces, though some of them have them: they change no price, so they cut no line.
    static bool EarnPointsTogether(const PromotionEntry& a, const PromotionEntry& b) {
        const auto hasNoGift = [](const PromotionEntry& piece) {
            const bool isPlain = piece.Benefit == PromoKind::None && piece.State == PromotionEntry::Used;
            return isPlain || piece.Benefit == PromoKind::Points;
        };
        return hasNoGift(a) && hasNoGift(b) && a.Application == b.Application;
    }

    // The order of the tests matters: points may join pieces with and without a benefit, so they
    // come before the test for equal benefits. Folded adds up values, which is why a Total or a
    // Conversion stays alone, and percentages must agree because the row holds just one.
    bool ShareRow(const PromotionEntry& a, const PromotionEntry& b) const {
        if (KeeperOf(a) != KeeperOf(b)) return false;
        if (EarnPointsTogether(a, b)) return true;
        if (a.Benefit != b.Benefit) return false;
        if ((a.State == PromotionEntry::TooLate) != (b.State == PromotionEntry::TooLate)) return false;
        if (a.Benefit == PromoKind::None) return true;
        const bool addsUp = a.Benefit != PromoKind::Total && a.Benefit != PromoKind::Conversion;
        const bool isOneGift = a.SharesGift && b.SharesGift && a.Application == b.Application;
        return (JoinsGifts || isOneGift) && addsUp && a.Promotion == b.Promotion && a.Percent == b.Percent;
    }

    // Nodes stand in the order of their first pieces. Where no promotion keeps its pieces, four
    // beers with the second and fourth free become 2 plain and 2 free if gifts are joined, else 2,
    // 1 and 1.
    std::vector<PromotionEntry> Folded(std::span<const PromotionEntry> pieces) const {
        std::vector<PromotionEntry> nodes;
        for (const PromotionEntry& piece : pieces) {
            const auto like = std::ranges::find_if(nodes, [&](auto& node) { return ShareRow(node, piece); });
            if (like == nodes.end()) {
                nodes.push_back(piece);
            } else {
                like->Quantity++;
                // A plain piece that came first takes on the Points of a later one, which would be
                // lost otherwise.
                if (piece.Benefit != PromoKind::None) like->Benefit = piece.Benefit;
                like->Amount += piece.Amount;
                like->Value += piece.Value;
            }
        }
        return nodes;
    }

    // Condiments and discounts of the row go with each part of it.
    void WriteNode(const PromotionEntry& node, std::vector<TrackRow>& rest) {
        // rest is what earlier nodes have left. A smaller node takes its share out of it, and the
        // last one takes it whole, so the attached amounts still add up.
        std::vector<TrackRow> part = rest;
        TrackRow& item = part.front();
        if (node.Quantity < item.Quantity) {
            for (size_t i = 1; i < part.size(); i++) {
                // Dividing first leaves the odd cents in rest: of 100 on 3 pieces, a part of one
                // gets 33 and 67 stay for two. item.Quantity must still be that of the uncut row,
                // so it is set only further down.
                part[i].Amount = part[i].Amount / item.Quantity * node.Quantity;
                rest[i].Amount -= part[i].Amount;
                ShareSumInExtra(rest[i], part[i], item.Quantity - node.Quantity, item.Quantity);
            }
            const bool hasGrown = item.RoundQuantity && item.RoundQuantity < item.Quantity; // the kitchen has some
            // With a RoundQuantity of 3 on 5 pieces, a part of 3 takes all 3 and the other 2
            // become new; a part of 2 leaves 1, and the rest isn't made new.
            item.RoundQuantity = std::min<uint16_t>(item.RoundQuantity, node.Quantity);
            rest[0].RoundQuantity -= item.RoundQuantity;
            if (hasGrown && rest[0].RoundQuantity == 0) // what is left is new, as a line of its own would be
                std::ranges::for_each(rest, Row_MakeNew);
            rest[0].Quantity -= node.Quantity;
            item.Quantity = node.Quantity;
            Row_ShareNewPieces(item, rest[0]);
        }
        // Taken from the pieces, not as a share of the row: they may have new prices, and the last
        // one bears the odd cents.
        item.Amount = RowAmount(node.Amount);
        item.Locked |= KeeperOf(node) >= 0 || node.Benefit == PromoKind::Extra;
        if (node.State == PromotionEntry::Used && !node.IsTold) item.UsedByGroup = GroupOf(node);
        if (node.State == PromotionEntry::TooLate) item.InPromoHour = 0;
        Rows.push_back(item);
        // The piece on top gets an item row of its own behind the attached rows of the first.
        // Cutting part down to the item keeps those rows from being written again below.
        if (node.Benefit == PromoKind::Extra) {
            Rows.insert(Rows.end(), part.begin() + 1, part.end());
            Rows.push_back(item);
            part.resize(1);
        }
        if (node.Benefit != PromoKind::None)
            (node.Benefit == PromoKind::Total ? Totals : Rows).push_back(PromotionRow(node, item));
        Rows.insert(Rows.end(), part.begin() + 1, part.end());
    }

    TrackRow PromotionRow(const PromotionEntry& node, const TrackRow& item) {
        TrackRow row{};
        row.Type = RowType::Promotion;
        row.Promo = node.Benefit;
        row.Item = node.Promotion;
        // Pieces for Extra, the percentage in hundredths where there is one, else 1.
        row.Quantity = node.Benefit == PromoKind::Extra ? node.Quantity : node.Percent ? node.Percent : uint16_t{1};
        row.Course = item.Course;
        row.Seat = item.Seat;
        row.Locked = item.Locked && !node.IsTold;
        // A Total or points may come from pieces with different VAT codes, so their row names
        // none.
        if (node.Benefit != PromoKind::Total && node.Benefit != PromoKind::Points) row.VatCode = item.VatCode;
        if (LowersTotal(node.Benefit)) {
            row.Amount = node.Benefit == PromoKind::Extra ? RowAmount(item.Amount) : RowAmount(node.Value);
            row.PromoGroup = GroupOf(node);
        } else {
            row.Extra = node.Benefit == PromoKind::Points ? std::min(node.Value, 0xFFFF) : node.Value;
        }
        return row;
    }

    void WriteTotals() {
        if (Totals.empty()) return;
        auto end = Rows.end();
        while (end != Rows.begin() && Is(end[-1], RowType::Payment)) --end;
        // Totals go before the payments at the end and behind a subtotal, which is added if none
        // stands there. A Total comes from a piece, so an item row exists and end[-1] is valid.
        // Adding the subtotal to Totals instead of Rows keeps the iterator valid.
        if (!Is(end[-1], RowType::Subtotal)) {
            TrackRow subtotal{};
            subtotal.Type = RowType::Subtotal;
            subtotal.Item = subtotal.Quantity = 1;
            subtotal.Amount = RowAmount(Bill.RunningTotal);
            Totals.insert(Totals.begin(), subtotal);
        }
        Rows.insert(end, Totals.begin(), Totals.end());
    }

    // Ties what was bought and what was given for it together: neither goes without the other.
    uint8_t GroupOf(const PromotionEntry& node) {
        // A number is drawn at first use only, so applications that write no group take none of
        // the few that 8 bits hold.
        const auto [group, isNew] = Groups.try_emplace(node.Application);
        if (isNew) group->second = FreeGroups.Next();
        return group->second;
    }

    const TrackRecord& Bill;
    const bool JoinsGifts;
    FreePromotionGroups FreeGroups;
    std::map<uint16_t, uint8_t> Groups; // by application
    std::vector<TrackRow> Totals;
};

} // namespace

PromotionEngine::PromotionEngine(const TrackRecord& bill, uint8_t group, std::optional<ItemPieces> pieces)
    : Bill(bill), GivesAgain(group != 0) {
    // Without rules there are no entries, and the later steps find nothing to do.
    if (Rules->empty()) return;
    if (CCardCursor card; bill.PromotionCard != 0 && card.Read(bill.PromotionCard)) {
        CardLevel = card.Record.Rank;
        CollectsPoints = card.Record.Type == CardType::Fidelity;
    }
    for (uint8_t at = 0; at < bill.RowCount; at++) {
        const TrackRow& row = bill.Row[at];
        const bool isOther = group != 0 && row.UsedByGroup != group;
        // Locked by the pre-bill and by no promotion: such pieces come in, but PiecesFor offers
        // them for points only.
        const bool isTold = row.Locked && row.OnPreBill && !row.UsedByGroup;
        const bool isPending = row.Amount == 0 && (row.Weighed || row.Timed || row.PriceMissing);
        // Nothing can be saved on what the guest doesn't pay, or has paid with his menu.
        if (!Is(row, RowType::Item) || row.Quantity == 0 || (row.Locked && !isTold) || Row_IsFree(row) ||
            Row_IsPart(row) || isOther || isPending || IsSeatPaid(bill, row))
            continue;
        CPluCursor item;
        item.Read(row.Item);
        const bool isShare = Row_IsShare(row);
        const int count = isShare ? 1 : row.Quantity;
        const auto unit = static_cast<int32_t>(row.Amount / count); // the last piece has the odd cents
        const TakenOff taken = TakenOff_Of(bill, at, count);
        PromotionEntry entry{.Row = at,
                             .Item = row.Item,
                             .Department = item.Record.DeptIndex,
                             .Group = item.Record.GroupIndex,
                             .Quantity = isShare ? row.Quantity : uint16_t{1},
                             .IsShare = isShare,
                             .IsTold = isTold,
                             .Amount = unit,
                             .Worth = std::max(unit - taken.All, 0),
                             .LeastPrice = taken.Fixed};
        // A row of 3 at 1000 gives 333, 333 and 334: the last copy is corrected afterwards. Rows
        // with a quantity of 0 were skipped, so there is a last one.
        Entries.insert(Entries.end(), count, entry);
        Entries.back().Amount = static_cast<int32_t>(row.Amount) - unit * (count - 1);
        Entries.back().Worth = std::max(Entries.back().Amount - taken.All, 0);
    }
    // Counts down what each item may still use: with 2 allowed and 3 on the bill, the third brings
    // it to -1 and is TooLate, which PiecesFor leaves out.
    for (PromotionEntry& entry : Entries)
        if (pieces && ((*pieces)[entry.Item] -= entry.Quantity) < 0) entry.State = PromotionEntry::TooLate;
}

void PromotionEngine::EvaluateAuto(Gifts gifts) {
    // Points come last: else whoever shows his card would pay the full price.
    PromotionRuleList rules = *Rules;
    std::ranges::stable_partition(rules, [](auto& rule) { return rule.Action.Gift != PromotionGift::Points; });
    for (const PromotionRule& rule : rules) {
        if (gifts == Gifts::Points && rule.Action.Gift != PromotionGift::Points) continue;
        CPromotionCursor promotion;
        if (!promotion.Read(rule.Number) || !Promotion_IsValidNow(promotion.Record)) continue;
        if (CardLevel < promotion.Record.CardLevel) continue;
        // What comes back holds the sums of the last, failed match, so a rule that has already
        // given something can still be offered for one more round.
        PromotionRule left = Exhaust(rule, true);
        if (promotion.Record.OfferWhenNear && PromotionRule_IsNear(left)) Offers.push_back(std::move(left));
    }
    ComputeBenefits();
}

void PromotionEngine::EvaluateKey(uint16_t promotion) {
    if (!CPromotionCursor().Read(promotion)) return;
    // Each rule with this number is used; neither the hour nor the card level is asked.
    for (const PromotionRule& rule : *Rules)
        if (rule.Number == promotion) Exhaust(rule, false);
    ComputeBenefits();
}

PromotionRule PromotionEngine::Exhaust(PromotionRule rule, bool automatic) {
    // Without a card there is nothing to earn: other promotions get the pieces.
    if (rule.Action.Gift == PromotionGift::Points && !CollectsPoints) return rule;
    const size_t first = Applications.size();
    const bool hasOneMore = GivesAgain && rule.Action.Gift == PromotionGift::OneMore;
    for (PromotionEntry* entry : PiecesFor(rule.Action)) // it wants also those that find no other piece now
        if (PromotionRule_HasItem(rule, entry->Item, entry->Department, entry->Group)) entry->Automatic = automatic;
    // Match leaves its pieces Taken. They must become Used, or Free after a failure, before the
    // next round, which looks at Free ones only.
    for (bool matched = true; matched;) {
        matched = Match(rule);
        PromotionAction action = rule.Action;
        // Must come before the pieces are gathered: TakeOneMore marks a further piece Taken, and
        // so it belongs to this application.
        if (matched && hasOneMore) action = {.Gift = TakeOneMore(action.On), .On = action.On, .Value = 1};
        Application pieces;
        for (PromotionEntry& entry : Entries) {
            if (entry.State != PromotionEntry::Taken) continue;
            entry.State = matched ? PromotionEntry::Used : PromotionEntry::Free;
            entry.Promotion = rule.Number;
            entry.Application = static_cast<uint16_t>(Applications.size());
            entry.Locks = rule.Kind == 'L';
            pieces.push_back(&entry);
        }
        // A match without pieces would use up nothing and repeat for ever.
        matched &= !pieces.empty();
        if (matched) Applications.emplace_back(action, std::move(pieces));
    }
    FreeTooCheap(first);
    return rule;
}

// Pieces that would cost more together are left to the promotions that follow. So are those that cost a member more
// than anybody else, as his price list may in the happy hour.
void PromotionEngine::FreeTooCheap(size_t first) {
    for (auto& [action, pieces] : std::span(Applications).subspan(first)) {
        const bool isForAll = action.On == PromotionOn::Dearest && action.Gift == PromotionGift::PriceOfAll;
        int64_t sum = 0;
        for (const PromotionEntry* piece : pieces) sum += piece->Worth;
        // Pieces worth 1400 go back if the price for all is 1500; at exactly 1500 they stay.
        if (isForAll ? sum >= action.Value : !IsDearerForMembers(action, pieces, Bill)) continue;
        for (PromotionEntry* piece : pieces) piece->State = PromotionEntry::Free;
        // Emptied, not erased: entries name their application by its place in the list.
        pieces.clear();
    }
}

// The one more was brought already. Where it has gone back, the others earn no new one.
PromotionGift PromotionEngine::TakeOneMore(PromotionOn on) {
    // Finds the cheapest or dearest matched piece, then a free one of the same item. If there is
    // none, the matched pieces are used up all the same, but with no gift.
    const PromotionEntry* like = nullptr;
    for (const PromotionEntry& entry : Entries) {
        if (entry.State != PromotionEntry::Taken) continue;
        if (!like || (on == PromotionOn::Dearest ? entry.Worth > like->Worth : entry.Worth < like->Worth))
            like = &entry;
    }
    const auto more = std::ranges::find_if(Entries, [&](const PromotionEntry& entry) {
        return like && entry.State == PromotionEntry::Free && entry.Item == like->Item;
    });
    if (more == Entries.end()) return PromotionGift::None;
    more->State = PromotionEntry::Taken;
    return PromotionGift::Free;
}

// What a match may take, in this order. Several for one price are the dearest ones, however they were typed.
std::vector<PromotionEntry*> PromotionEngine::PiecesFor(const PromotionAction& action) {
    const bool takesShares = GivesAgain || IsForShares(action); // again: they have earned it before
    const bool isForPoints = action.Gift == PromotionGift::Points;
    std::vector<PromotionEntry*> pieces;
    for (PromotionEntry& entry : Entries) {
        const bool mayTake = (takesShares || !entry.IsShare) && (isForPoints || !entry.IsTold);
        if (entry.State == PromotionEntry::Free && mayTake) pieces.push_back(&entry);
    }
    if (action.Gift == PromotionGift::PriceOfAll)
        std::ranges::stable_sort(pieces, std::greater(), &PromotionEntry::Worth);
    return pieces;
}

bool PromotionEngine::Match(PromotionRule& rule) {
    if (rule.Groups.empty()) return false;
    for (PromotionGroup& group : rule.Groups) group.Reached = 0;
    std::vector<bool> done(rule.Groups.size());
    size_t satisfied = 0;
    bool crossed = false, sameItem = false; // crossed: "at least" takes all that there is
    // A piece goes to the first open group that has it, and to no other. With '=' 3 the third
    // piece ends the match and a fourth waits for the next; with ']' 3 the third crosses, and the
    // loop runs on to take the others.
    for (PromotionEntry* entry : PiecesFor(rule.Action)) {
        for (size_t i = 0; i < rule.Groups.size(); i++) {
            PromotionGroup& group = rule.Groups[i];
            if ((done[i] && !crossed) || !PromotionGroup_HasItem(group, entry->Item, entry->Department, entry->Group))
                continue;
            const Step step = PromotionGroup_Accumulate(group, group.Kind == 'A' ? entry->Amount : 1);
            if (step != Step::Short) done[i] = true;
            crossed |= step == Step::Crossed;
            // '&' wants its pieces from one item. With a limit of 3 and A, B, A, A, the third
            // piece crosses with only two of A; the fourth makes it three, and SameItemCheck lets
            // B go. So '&' is counted only after the loop.
            sameItem |= step == Step::Crossed && group.Operator == '&';
            satisfied += step == Step::Met || (step == Step::Crossed && group.Operator != '&');
            entry->State = PromotionEntry::Taken;
            break;
        }
        if (!crossed && satisfied == rule.Groups.size()) return true;
    }
    for (const PromotionGroup& group : rule.Groups)
        satisfied += sameItem && group.Operator == '&' && SameItemCheck(group.Threshold);
    return satisfied >= rule.Groups.size();
}

// Keeps so many pieces of the first item that has them, and lets all others go.
bool PromotionEngine::SameItemCheck(uint32_t count) {
    std::map<uint16_t, uint32_t> taken;
    for (const PromotionEntry& entry : Entries)
        if (entry.State == PromotionEntry::Taken) taken[entry.Item]++;
    // If several items have enough, the lowest number wins, as the map is sorted by it.
    const auto item = std::ranges::find_if(taken, [&](const auto& pieces) { return pieces.second >= count; });
    if (item == taken.end()) return false;
    for (PromotionEntry& entry : Entries) {
        if (entry.State != PromotionEntry::Taken) continue;
        // count runs down with each piece kept, so surplus pieces of the same item go free as
        // well.
        if (entry.Item == item->first && count > 0)
            count--;
        else
            entry.State = PromotionEntry::Free;
    }
    return true;
}

// Run it once, after the rules: Reprice swaps the prices, so a second run would note the new price
// as the old. Emptied applications are skipped, since GiveBenefit needs a first piece.
void PromotionEngine::ComputeBenefits() {
    for (const auto& [action, pieces] : Applications)
        if (!pieces.empty()) GiveBenefit(action, pieces, Bill);
}

// What goes in one row is one gift: a piece that is taken back frees all of it, and the others earn it anew.
void PromotionEngine::JoinApplications() {
    // Gives the applications of a promotion the number of its first, and GroupOf then ties them
    // into one group. Those left out by the test below keep their own number, so one can be taken
    // back without the others.
    std::map<uint16_t, uint16_t> first;
    for (const auto& [action, pieces] : Applications) {
        const bool sharesRow = pieces.size() > 1 && !pieces.front()->Locks; // what earns the gifts stands together
        const bool isForAll = action.Gift == PromotionGift::OneMore || action.Gift == PromotionGift::Points;
        if (!sharesRow && !JoinsGifts && !GivesAgain && !isForAll) continue;
        for (PromotionEntry* piece : pieces)
            piece->Application = first.try_emplace(piece->Promotion, piece->Application).first->second;
    }
}

bool PromotionEngine::Apply(TrackRecord& bill, int most) {
    // Set before the writer copies the rows, and even if nothing was earned.
    for (const PromotionEntry& entry : Entries) bill.Row[entry.Row].InPromoHour |= entry.Automatic;
    if (Applications.empty()) return true;
    JoinApplications();
    RowWriter writer(bill, JoinsGifts);
    writer.Write(Entries);
    // Above 80 rows it starts again with like gifts in one row. The flag is set by then, so this
    // happens once at most.
    if (writer.Rows.size() > LongBill && !JoinsGifts) {
        JoinsGifts = true;
        return Apply(bill, most);
    }
    if (std::ssize(writer.Rows) > most || !SetRows(bill, writer.Rows)) return false;
    // A stored row may have become several, and all its parts count as stored.
    bill.SavedRowCount = static_cast<uint8_t>(writer.SavedRows);
    return true;
}
