/*
 * Works the order of a handheld into a stored bill. Import starts with an empty list of rows,
 * carries over each run of stored rows with what the terminal changed in it, and then adds the new
 * rows. Errors are noted in Result while the work goes on, and HxuOrder_ImportRows hands the new
 * bill over only if Result is still Done. Rows that are taken back are just marked;
 * HxuOrder_VoidCancelled removes them afterwards. Payments are returned apart, for
 * HxuOrder_AddPayments.
 */
#include "handheld/orders/OrderImport.h"

#include "bill/Chronology.h"
#include "bill/DrinkCards.h"
#include "bill/ItemPrices.h"
#include "bill/KindCharge.h"
#include "bill/OrderRounds.h"
#include "bill/PortionMasks.h"
#include "bill/RowOrder.h"
#include "bill/TrackPayments.h"
#include "bill/TrackTotals.h"
#include "bill/VatTotals.h"
#include "bill/VoidLog.h"
#include "core/Money.h"
#include "data/bill/Courses.h"
#include "data/bill/RowSearch.h"
#include "data/bill/RowStates.h"
#include "data/bill/RowUpkeep.h"
#include "data/bill/Rows.h"
#include "data/items/Composition.h"
#include "data/promotions/GivenPromotions.h"
#include "data/records/Currencies.h"
#include "data/records/Modifiers.h"
#include "data/records/Payments.h"
#include "data/records/TrackSetups.h"
#include "data/system/Coupons.h"
#include "data/system/FeatureLimits.h"
#include "data/system/Rights.h"
#include "data/system/SetupRecord.h"
#include "gui/screen/EventRecord.h"
#include "handheld/download/MasterLists.h"
#include "handheld/orders/OrderRows.h"
#include "sale/bill/ChangeRows.h"
#include "sale/order/OrderLine.h"
#include "sale/order/SecondTotal.h"
#include "sale/pay/Adjustments.h"
#include "sale/pay/Payments.h"
#include "sale/screen/RegEntry.h"
#include "sale/table/PriceLists.h"

#include <bit>

namespace {

// Only rows of these types take a new quantity or price in KeepRun, and only these go through
// TakePrice when they are new.
constexpr RowTypes Priced{RowType::Item, RowType::Menu, RowType::ComboMenu};
// A type of its own in the void log, by which LogTerminalVoids finds its earlier entry again.
constexpr auto VoidedOnTerminal = static_cast<RowType>(254);

// Nothing for a type that doesn't become a line here, such as a document: AddRun leaves such a row
// out.
std::optional<LineKind> LineKindOf(RowType type) {
    if (CondimentRows(type)) return LineKind::Condiment;
    if (ModifierRows(type)) return LineKind::Modifier;
    switch (type) {
    case RowType::Item:
    case RowType::ComboMenu: return LineKind::Item;
    case RowType::Menu: return LineKind::Menu;
    case RowType::Covers: return LineKind::Covers;
    case RowType::Info: return LineKind::InfoLine;
    case RowType::Instruction: return LineKind::CookingInstruction;
    case RowType::OpenCombo: return LineKind::AttachedAmount;
    default: return {};
    }
}

// The weight of an item stands right behind it, in thousandths.
void HxuOrder_AttachModifiers(HxuOrder& order) {
    const auto rows = std::span(order.Row, order.RowCount);
    const auto isWeight = [](const HxuOrderRow& row) { return row.Type == RowType::ItemSurcharge && row.Weighed; };
    for (auto item = rows.begin(); item != rows.end(); ++item) {
        if (item->Type != RowType::Item || !item->Weighed) continue;
        // Two weighed items A and B with their weights a and b behind them become A a B b: from A
        // the first weight found is a, which moves up, and from B it is b. A weight that already
        // stands behind its item stays there.
        const auto weight = std::find_if(item, rows.end(), isWeight);
        // Later items search a shorter stretch of the same rows, so they would find none either.
        if (weight == rows.end()) return;
        weight->Amount *= 1000;
        std::rotate(item + 1, weight, weight + 1);
    }
}

// Accounts, cards and vouchers need more than a terminal can tell.
bool TakesPayment(const HxuOrderRow& asked, const CPaymentCursor& payment) {
    const bool isDiscount = payment.Number == PaymentCoupon && Coupons_AreDiscounts();
    return IsForHandhelds(payment) && !isDiscount && asked.Quantity <= MostQuantity;
}

// Serves for one order: the constructor copies order and bill and matches their rows, Run is
// called once, and then the three public fields are read. Stored refers to the caller's bill,
// which must not change before Run has ended, as its rows are looked up by index throughout.
class Import {
public:
    Import(const HxuOrder& order, const TrackRecord& stored) : Bill(stored), Order(order), Stored(stored) {
        for (HxuOrderRow& row : std::span(Order.Row, Order.RowCount)) {
            // Cleared here, so that nothing below has to ask for the feature again. Course 0
            // leaves a known row in its course, while seat 0 takes its seat away.
            if (!SysMode_FeatureEnabled(Feature::CourseLevels)) row.Course = 0;
            if (!SysMode_FeatureEnabled(Feature::Seats)) row.Seat = 0;
        }
        // Moves rows, so it comes before MatchRows, whose matches are places in Order.
        HxuOrder_AttachModifiers(Order);
        const auto isOld = [](const HxuOrderRow& row) { return !row.IsNew(); };
        const auto wasThere = [](const HxuOrderRow& row) { return row.Before != 0; };
        // The plus signs turn both lambdas into plain function pointers, which gives the two
        // branches one type.
        IsKnown = Order.Replaces ? +isOld : +wasThere;
        Matches = MatchRows(Order, Stored, IsKnown);
        Waiter.Read(Order.Waiter);
        Slot = Track_SlotFor(Bill, Order.Waiter).value_or(WaiterRoom);
        // If the highest link on the bill is 4, the terminal's menu 1 becomes 5 and can't fall in
        // with one that is there. An order that replaces the bill keeps the links it has, with an
        // offset of 0.
        if (!Order.Replaces) LinksBefore = Track_HighestLink(Bill);
    }

    ImportResult Run() {
        // The copy keeps its header but starts without rows. What KeepRun doesn't append is
        // missing from the new bill.
        EndRows(Bill, 0);
        Bill.NewCourse = 0;
        Bill.HoldFrom = std::max<uint8_t>(Bill.HoldFrom, Order.Course());
        std::vector<int> pair; // the dishes of the last one
        for (const RowRun run : RunsOf(Stored)) {
            if (const std::vector<int> dishes = DishesOfPair(Stored, run.First); !dishes.empty()) pair = dishes;
            const bool isOfPair = std::ranges::count(pair, run.First) != 0;
            KeepRun(run, isOfPair);
            // What concerns the pair as a whole waits for its last dish, since AddPairs copies the
            // pair with all its dishes from the end of Bill.
            if (!isOfPair || run.First != pair.back()) continue;
            // The price list comes first, so that the pairs copied by AddToPair are sold by it
            // too. The exchange empties it for the next pair.
            if (const auto list = std::exchange(ListOfPair, {})) AddToOldLine(*list);
            AddToPair(pair);
        }
        for (int i = 0; i < Order.RowCount; ++i) {
            // Rows that follow another are passed over: AddNew takes them along behind a new head,
            // and AddToOldItem behind a known one.
            if (!Matches.IsOnBill[i] && !FollowsInOrder(Order.Row[i])) AddNew(Order.Row[i]);
        }
        for (int i = 0; i < Order.RowCount && FollowsInOrder(Order.Row[i]); ++i) {
            if (!Matches.IsOnBill[i]) Add(Order.Row[i]); // a note for the whole order
        }
        const auto isOffered = [&](const HxuOrderRow& part) { return IsOnMenu(part); };
        // Checked when all rows are there, because a part is compared with the menu and the other
        // parts of its link, which may be added after it.
        if (!std::ranges::all_of(NewParts, isOffered) ||
            AnyRow(Bill, [&](const TrackRow& row) { return IsLeftOver(row); }))
            Result = ImportResult::Refused;
        Finish();
        return Result;
    }

    TrackRecord Bill;
    std::vector<HxuOrderRow> Payments;
    std::vector<uint8_t> ChangedGroups;

private:
    // The place is worked out from the address of head, so it must be an element of Order.Row and
    // not a copy.
    std::span<const HxuOrderRow> Behind(const HxuOrderRow& head) const {
        const auto rest = Order.Rows().subspan(&head - Order.Row + 1);
        return {rest.begin(), std::ranges::find_if_not(rest, FollowsInOrder)};
    }

    // Of a whole bill, what the terminal has left out is taken back too. No part stays without its menu.
    bool IsTakenBack(int row) const {
        const std::vector<int> dishes = DishesOfPair(Stored, row);
        // A pair goes only when all its dishes go, so the question is passed on to them.
        if (!dishes.empty()) return std::ranges::all_of(dishes, [&](int dish) { return IsTakenBack(dish); });
        const HxuOrderRow* asked = Matches.OfBillRow[row];
        // If the terminal names the row, its quantity decides. If not, the row goes only when the
        // order replaces the bill and the terminal was shown the row; one that it couldn't show
        // has to stay.
        if (asked ? asked->IsCancelled() : Order.Replaces && Matches.IsShown[row]) return true;
        const TrackRow& part = Stored.Row[row];
        const bool isChosen = part.LinkGroup && !Is(part, RowType::ComboMenu);
        // A chosen dish finds its menu by the link, a dish of a set menu by Track_SetMenuOf. The
        // same question is then asked of the menu.
        const int menu = isChosen ? Track_MenuOfLink(Stored, part.LinkGroup) : Track_SetMenuOf(Stored, part);
        return menu >= 0 && IsTakenBack(menu);
    }

    // A set menu brings its dishes, and takes them along. One of each stays as long as it does. More are whole dishes.
    int AddedTo(const TrackRow& head, const HxuOrderRow& asked) const {
        const int added = asked.Quantity - head.Quantity, menu = Track_SetMenuOf(Stored, head);
        if (menu < 0) return added;
        const HxuOrderRow* askedMenu = Matches.OfBillRow[menu];
        const int before = std::max<int>(Stored.Row[menu].Quantity, 1);
        const int menus = askedMenu ? askedMenu->Quantity - before : 0;
        const int ofEach = std::max(head.Quantity / before, 1); // for two, it has two starters
        // A set menu goes from 2 to 3, and of its 4 starters 6 are asked for: 2 are added, 1 menu
        // times 2 of each brings them, and whole is 0. With 7 asked for, 1 is left as a whole
        // dish.
        const int whole = added - std::max(menus, 0) * ofEach;
        // The lower bound keeps one piece: 4 pieces asked down to 0 lose 3, as 1 - 4 is -3. The
        // upper bound of 0 leaves added ones to the menu.
        return whole > 0 ? whole : std::clamp(std::min(added, menus), std::min(1 - head.Quantity, 0), 0);
    }

    // No terminal shows a pair itself.
    int PairsTakenBack(int row) const {
        // For each dish this tells how many pieces go: the difference if the terminal lowered it,
        // all if it is taken back, and otherwise 0, also when it was raised.
        return PairsOf(Stored, row, [&](int dish) {
            const int pieces = Stored.Row[dish].Quantity;
            const HxuOrderRow* asked = Matches.OfBillRow[dish];
            return asked ? std::max(pieces - asked->Quantity, 0) : IsTakenBack(dish) ? pieces : 0;
        });
    }

    void Append(std::span<TrackRow> rows, bool isTakenBack) {
        for (TrackRow& row : rows) {
            row.Marked |= isTakenBack;
            if (row.Marked && row.LinkGroup) row.Parts = 0; // all its pieces
        }
        if (!InsertRows(Bill, Bill.RowCount, rows)) Result = ImportResult::NoRoom;
    }

    // Carries one run over, a head row with what belongs to it. Pieces taken off are cut out and
    // appended first, as marked rows. The rest follows with the terminal's changes, and added
    // pieces come behind as lines of their own.
    void KeepRun(RowRun run, bool isOfPair) {
        std::vector<TrackRow> rows(Stored.Row + run.First, Stored.Row + run.End);
        for (int i = run.First; i < run.End; ++i) rows[i - run.First].Marked = IsTakenBack(i);
        for (TrackRow& row : rows)
            if (row.SecondTotal) row.WaiterSlot = Row_BookedSlot(Stored, row);
        const HxuOrderRow* asked = Matches.OfBillRow[run.First];
        TrackRow& head = rows[0];
        if (Is(head, RowType::Covers)) return KeepCovers(asked, rows);
        if (const int pairs = PairsTakenBack(run.First); pairs && !head.Marked) {
            auto cut = CutPieces(rows, static_cast<uint16_t>(pairs));
            Append(cut, true);
        }
        // A run that the terminal doesn't name, that has no price or that is taken back goes over
        // without further changes.
        if (!asked || !Priced(head) || head.Marked) return Append(rows, head.Marked);
        // Taken before pieces are cut off and before TakeChanges sets a price, so that the check
        // below sees either kind of fall.
        const uint32_t price = head.Amount;
        const int added = AddedTo(head, *asked);
        if (added < 0) {
            // Fewer menus can leave too many dishes or open choices. IsLeftOver and
            // TakeChoicesBack look only at the links noted here.
            if (Is(head, RowType::ComboMenu)) ChangedMenus.push_back(head.LinkGroup);
            auto cut = CutPieces(rows, static_cast<uint16_t>(-added));
            Append(cut, true);
        }
        // An amount that comes with another quantity is that of other pieces, so a typed price
        // counts only when the quantity has stayed.
        TakeChanges(*asked, rows, added == 0);
        Append(rows, false);
        if (head.Amount < price && !head.SecondTotal && Track_LastItemWorth(Bill) < 0)
            Result = ImportResult::Refused; // other dishes would pay for its discount
        // Looks for the rows at the very end of Bill, so nothing may be added between Append and
        // this call.
        TakeListBack(rows);
        AddToOldItem(*asked, head, isOfPair);
        // More of a pair's dishes is left to AddToPair, which needs all of them to tell pairs from
        // whole dishes.
        if (added <= 0 || isOfPair) return;
        // If 3 are added and 1 of them is alone, 2 go in with the menu's link and 1 without it.
        const int alone = SoldAlone(head, added);
        if (added > alone) AddPieces(*asked, rows, static_cast<uint16_t>(added - alone));
        if (alone == 0) return;
        rows[0].LinkGroup = rows[0].MenuPosition = 0;
        rows[0].Amount = 0; // a supplement isn't its price
        AddPieces(*asked, rows, static_cast<uint16_t>(alone));
    }

    // A menu has one dish of each course. Added ones for which there is none left are whole dishes.
    int SoldAlone(const TrackRow& part, int added) const {
        if (!part.LinkGroup || !part.MenuPosition) return 0;
        int surplus = 0, allAdded = 0;
        // Adds up how many dishes of this course there will be beyond the number of menus, and
        // apart from that how many are added. A row that goes down lowers the surplus but not
        // allAdded.
        const auto count = [&](const auto& row, int link, int before, int now) {
            if (link != part.LinkGroup) return;
            if (row.Type == RowType::ComboMenu) surplus -= now;
            if (row.Type != RowType::Item || row.MenuPosition != part.MenuPosition) return;
            surplus += now;
            allAdded += std::max(now - before, 0);
        };
        for (int i = 0; i < Stored.RowCount; ++i) {
            const TrackRow& row = Stored.Row[i];
            const HxuOrderRow* asked = Matches.OfBillRow[i];
            count(row, row.LinkGroup, row.Quantity, IsTakenBack(i) ? 0 : asked ? asked->Quantity : row.Quantity);
        }
        for (int i = 0; i < Order.RowCount; ++i) {
            const HxuOrderRow& row = Order.Row[i];
            // New rows get the offset that AddRun will give them, so they are counted under the
            // right menu.
            if (!Matches.IsOnBill[i] && row.LinkGroup) count(row, row.LinkGroup + LinksBefore, 0, row.Quantity);
        }
        // With 2 menus and 2 desserts, a third dessert gives surplus 1 and allAdded 1: it is sold
        // alone. If the menus go to 3 and the desserts to 4, surplus is 1 and allAdded 2, so one
        // belongs to the new menu and one is alone.
        if (surplus >= allAdded) return added;
        return added == allAdded ? std::max(surplus, 0) : 0; // else nobody knows which of them
    }

    // One more of each of its dishes is one more pair. More of one of them are whole dishes.
    void AddToPair(std::span<const int> dishes) {
        const auto added = [&](int dish) {
            const HxuOrderRow* asked = Matches.OfBillRow[dish];
            return asked ? std::max(asked->Quantity - Stored.Row[dish].Quantity, 0) : 0;
        };
        const uint16_t known = Stored.Row[Track_PricedRow(Stored, dishes[0])].Quantity;
        const bool areAlike = std::ranges::all_of(dishes, [&](int dish) { return Stored.Row[dish].Quantity == known; });
        // Two dishes of 2 pieces each are raised to 3 and 4: the smaller increase gives 1 pair,
        // and the second dish has 1 piece left over, which is added as a whole dish. If their
        // quantities differed before, no pair is added.
        const int pairs = areAlike ? added(std::ranges::min(dishes, {}, added)) : 0; // or some have an extra
        if (pairs) AddPairs(static_cast<uint16_t>(pairs));
        for (const int dish : dishes) {
            const auto whole = static_cast<uint16_t>(added(dish) - pairs);
            const auto line = Rows(Stored).subspan(dish, EndOfRun(Stored, dish, Row_IsOfLine) - dish);
            if (whole) AddPieces(*Matches.OfBillRow[dish], line, whole);
        }
    }

    // They cost what the last one does, with all that belongs to it. An amount comes off once.
    void AddPairs(uint16_t pairs) {
        constexpr RowTypes once{RowType::FixedDiscount, RowType::FixedSurcharge, RowType::Promotion};
        // The pair that KeepRun has just carried over is the last one on Bill, and its dishes
        // reach to the end.
        const int last = FindRowBack(Bill, PairRows);
        std::vector<TrackRow> rows(Bill.Row + last, Bill.Row + Bill.RowCount);
        const int32_t before = std::max<int32_t>(rows[0].Quantity, 1);
        if (Row_IsFree(rows[0])) Result = ImportResult::Refused; // at a till it is asked who gives it away
        // Worked out while the discounts and promotions are still among the rows, as the next line
        // erases those that come off once.
        rows[0].Amount = RowAmount(Line_FullAmount(rows));
        std::erase_if(rows, [&](const TrackRow& row) { return row.Marked || once(row); });
        for (TrackRow& row : rows) {
            // If 2 pairs cost 2400, 1 more costs 2400 * 1 / 2 = 1200. The product is made in 64
            // bits, so it can't overflow before it is divided.
            row.Amount = RowAmount(Amount_DivRound(int64_t{row.Amount} * pairs, before));
            if (LineRows(row)) row.Quantity = pairs;
            if (!DiscountRows(row) && !(Setup().ReportToOwner & 1)) row.WaiterSlot = Slot;
            Row_MakeNew(row);
            // The copies start as new ones: not called, not on a pre-bill and in no promotion
            // group. What was credited for the old pieces is due for these.
            row.RoundQuantity = row.CallState = row.OnPreBill = row.NewPieces = row.Locked = row.UsedByGroup = 0;
            if (row.CreditMode == Dispensed::Credited) row.CreditMode = Dispensed::Due;
            Chrono(Bill, ChronoCode::RowAdded, row);
        }
        if (!InsertRows(Bill, Bill.RowCount, rows, JoinedRows)) Result = ImportResult::NoRoom;
    }

    // Without the modifier that sold it by another price list, an item costs what it does at that table.
    void TakeListBack(std::span<TrackRow> rows) {
        const auto isOfOtherList = [](const TrackRow& row) { return row.Marked && Row_NamesPriceList(row); };
        if (Result != ImportResult::Done || std::ranges::none_of(rows, isOfOtherList)) return;
        const int at = Bill.RowCount - static_cast<int>(rows.size());
        const int64_t before = Track_LastItemWorth(Bill);
        if (!LineAdded(Item_SellAtLevel(Bill, at, OwnLevel))) Result = ImportResult::Refused;
        Track_TellCheaperItem(Bill, before, 0, true);
        // KeepRun goes on with its own copy of the head, so it has to get the new price as well.
        rows[0] = Bill.Row[at];
        ChangedGroups.push_back(rows[0].UsedByGroup);
    }

    // Whoever leaves them out takes nobody away.
    void KeepCovers(const HxuOrderRow* asked, std::span<TrackRow> rows) {
        const int at = Bill.RowCount;
        const bool areGone = asked && asked->IsCancelled();
        const bool isOtherCount = asked && !areGone && asked->Quantity != rows[0].Quantity;
        rows[0].Marked = areGone;
        // With another number of guests the row is replaced below, and CompleteHead sees to the
        // offer then.
        if (asked && !isOtherCount) TakeOffer(*asked, rows);
        Append(rows, areGone);
        // The known row is on Bill already and is replaced in its place, so the guests aren't
        // counted twice.
        if (isOtherCount) ChangeCovers(*asked, at);
    }

    void ChangeCovers(const HxuOrderRow& asked, int known) {
        // A negative place means that there is no such row yet, and the new one goes to the end.
        // Otherwise the row is copied before Add overwrites it, for the comparison afterwards.
        const TrackRow before = known < 0 ? TrackRow{} : Bill.Row[known];
        Add(asked, known < 0 ? LineRequest::AtEnd : static_cast<uint16_t>(known));
        if (Result == ImportResult::Done) Track_LogFewerCovers(Bill, before, Head);
    }

    // As at the till, those who sit there for nothing are among them.
    void SetCovers(HxuOrderRow asked) {
        const int known = Track_FindCoversFor(Bill, asked.Quantity);
        int others = 0;
        for (int i = 0; i < Bill.RowCount; ++i)
            if (i != known && Is(Bill.Row[i], RowType::Covers)) others += Bill.Row[i].Quantity;
        // If 6 guests are asked for and 2 stand in another covers row, this row gets 4. A total
        // that the other rows reach by themselves leaves nothing for it and is refused.
        if (others && asked.Quantity <= others) return void(Result = ImportResult::Refused);
        asked.Index = CoverChargeFor(asked);
        asked.Quantity -= others;
        ChangeCovers(asked, known);
    }

    // As at the till: guests who are there keep their charge, and that of their kind of table comes before any other.
    uint16_t CoverChargeFor(const HxuOrderRow& asked) const {
        const int known = Track_FindCovers(Stored);
        const uint16_t ofKind = CoverCharge_OfKind(Stored.Kind);
        return known >= 0 ? +Stored.Row[known].Item : ofKind ? ofKind : +asked.Index;
    }

    // Only notes the refusal. The work goes on, and the bill is dropped at the end.
    void Need(Right right) {
        if (!May(Waiter.Record, right)) Result = ImportResult::Refused;
    }

    void TakeChanges(const HxuOrderRow& asked, std::span<TrackRow> rows, bool hasSameQuantity) {
        TrackRow& head = rows[0];
        const bool changesPrice = hasSameQuantity && asked.Amount && asked.Amount != head.Amount;
        if (changesPrice) {
            if (!MayCost(head, asked.Amount)) Result = ImportResult::Refused;
            // Signed, since the price may go up as well: from 1200 to 1000 saves 200 and is
            // logged, from 1000 to 1200 gives -200 and isn't.
            const auto saved = static_cast<int32_t>(head.Amount) - static_cast<int32_t>(asked.Amount);
            if (saved > 0 && !Track_LogCheaperLine(Bill, head, saved)) Result = ImportResult::NoRoom;
            Row_TakeTypedPrice(Bill, head, RowAmount(asked.Amount));
            for (TrackRow& row : rows)
                if (Is(row, RowType::Promotion) && row.Promo == PromoKind::Replaced) row.AmountBefore = head.Amount;
        }
        // When the quantity has risen, the choices sent are also those of the added pieces, and
        // AddPieces sorts them out.
        if (head.LinkGroup && asked.Quantity <= head.Quantity) head.Parts = asked.Parts;
        if (changesPrice) OwesAnew(head);
        TakeOffer(asked, rows);
        const bool changesCourse = asked.Course && asked.Course != head.Course;
        // Comes before Waits, which looks for a course that isn't on the stored bill in the new
        // one.
        if (changesCourse) OpenCourse(asked.Course);
        // A held dish becomes due when it moves to a course that doesn't wait. Moved to another
        // waiting one, it stays on hold.
        const bool isDue = changesCourse && head.OnHold && !Waits(asked.Course);
        Bill.OrderDue |= isDue;
        for (TrackRow& row : rows) {
            if (isDue) row.OnHold = 0;
            row.Seat = asked.Seat;
            if (asked.Course) row.Course = asked.Course;
        }
    }

    void TakeOffer(const HxuOrderRow& asked, std::span<TrackRow> rows) {
        // Decided before the loop, which overwrites the value that it is compared with.
        const bool isGiven = asked.SecondTotal && !rows[0].SecondTotal;
        if (rows[0].SecondTotal != asked.SecondTotal) {
            HasOffers = true;
            // Needed both to give a line away and to take the gift back.
            Need(Right::Offer);
            OwesAnew(rows[0]);
        }
        for (TrackRow& row : rows) {
            if (isGiven) Track_GiveAway(Bill, row);
            row.SecondTotal = asked.SecondTotal;
        }
    }

    void OwesAnew(const TrackRow& changed) {
        ChangedGroups.push_back(changed.UsedByGroup);
        Bill.KeepBill = 0;
    }

    // A dish that came with its set menu has no price, one that is asked for its price has none yet.
    bool MayCost(const TrackRow& line, uint32_t amount) const {
        CPluCursor item;
        const bool isKnown = item.Read(line.Item);
        // These two hold for everybody: neither an open price nor the right to change prices gets
        // past them.
        if (Track_SetMenuOf(Stored, line) >= 0 || Group_IsTooDear(item.Record.GroupIndex, amount, line.Quantity))
            return false;
        const bool isFirstPrice = line.Amount == 0 && isKnown && item.Record.OpenPrice;
        return isFirstPrice || May(Waiter.Record, Right::ChangePrice);
    }

    void AddToOldItem(const HxuOrderRow& asked, const TrackRow& head, bool isOfPair) {
        // Order_AddLine takes what it adds to from the entry, so this is filled as if the old line
        // had just been keyed.
        Entry = {};
        Entry.LastQuantity = head.Quantity;
        Entry.LastAmount = head.Amount;
        Entry.VatCode = head.VatCode;
        Entry.LinkGroup = head.LinkGroup;
        Entry.MenuPosition = head.MenuPosition;
        Bill.CurrentCourse = head.Course;
        Head = head;
        for (const HxuOrderRow& row : Behind(asked)) {
            // What was there before has come over with its run, so only the new followers are
            // added.
            if (Matches.IsOnBill[&row - Order.Row]) continue;
            if (head.Amount && IsMeasure(row)) Result = ImportResult::Refused; // it has been weighed
            if (isOfPair && IsPercentage(row))
                AddToWholePair(row);
            else if (isOfPair && ModifierRows(row.Type) && Modifier_PriceLevel(row.Index))
                ListOfPair = row; // its price is made of all its dishes
            else
                AddToOldLine(row);
        }
    }

    void AddToOldLine(const HxuOrderRow& asked) {
        AddBehind(asked, true);
        if (ModifierRows(asked.Type)) ChangedGroups.push_back(Head.UsedByGroup);
    }

    static bool IsPercentage(const HxuOrderRow& asked) {
        CModifierCursor modifier;
        return ModifierRows(asked.Type) && modifier.Read(asked.Index) && modifier.Record.Type == ModifierType::Item &&
               !modifier.Record.IsAmount;
    }

    // As at the till it stands with the pair, which has the price: a family pizza is large on both halves. Keyed for
    // each of them it is one.
    void AddToWholePair(const HxuOrderRow& asked) {
        const int pair = FindRowBack(Bill, PairRows), end = EndOfRun(Bill, pair, AttachedRows), rows = Bill.RowCount;
        const auto isIt = [&](const TrackRow& row) {
            return ModifierRows(row) && row.Item == asked.Index && !row.Saved;
        };
        if (std::ranges::any_of(Rows(Bill).subspan(pair, end - pair), isIt)) return;
        const int64_t before = Track_LastItemWorth(Bill);
        // The entry stands for the dish. It is lent to the pair for one Add, so that the
        // percentage is taken of the pair's amount, and is then put back for the dish's next rows.
        const RegEntry ofDish = Entry;
        Entry.LastQuantity = Bill.Row[pair].Quantity;
        Entry.LastAmount = Bill.Row[pair].Amount;
        Entry.VatCode = Bill.Row[pair].VatCode;
        Add(asked);
        Entry = ofDish;
        if (Bill.RowCount == rows) return;
        // Add has put the row behind the last dish. With the pair's own rows ending at 5 and the
        // new row at 9, it moves to 5, and rows 5 to 8 move back by one.
        std::rotate(Bill.Row + end, Bill.Row + rows, Bill.Row + rows + 1);
        Track_Recompute(Bill);
        Track_TellCheaperItem(Bill, before, asked.Index, true);
        ChangedGroups.push_back(Bill.Row[pair].UsedByGroup);
    }

    static bool HasCourse(const TrackRecord& bill, uint8_t course) {
        return AnyRow(bill, [=](const TrackRow& row) { return Is(row, RowType::Course) && row.Item == course; });
    }
    // A course that was there is judged by the stored bill, because the new one is still being
    // filled and may lack its rows.
    bool Waits(uint8_t course) const { return Track_CourseWaits(HasCourse(Stored, course) ? Stored : Bill, course); }

    void OpenCourse(uint8_t course) {
        // A separator on the stored bill comes over with its own run, so another one here would be
        // there twice.
        if (course && !HasCourse(Bill, course) && !HasCourse(Stored, course) &&
            !Track_InsertCourseSeparator(Bill, course, false))
            Result = ImportResult::NoRoom;
        Bill.CurrentCourse = course;
    }

    // More of what the kitchen has. They cost what the others do, but for a happy hour, which may be over.
    void AddPieces(const HxuOrderRow& asked, std::span<const TrackRow> rows, uint16_t pieces) {
        const TrackRow& line = rows[0];
        const bool isBottle = Row_IsPortion(line); // of which its guests have a part each, and now order a whole one
        if (!isBottle) Track_TellCheapPieces(Bill, rows, pieces, OwnLevel);
        HxuOrderRow more = asked;
        const int32_t before = std::max<int32_t>(line.Quantity, 1);
        // If 3 pieces cost 1500, 2 more cost 1500 * 2 / 3 = 1000.
        const int64_t amount = Amount_DivRound(int64_t{Line_FullAmount(rows)} * pieces, before);
        const bool hasOwnPrice = line.Weighed || isBottle || line.OfferReason || (amount == 0 && Row_IsPart(line));
        // 0 leaves the price to be worked out from the weight, the bottle or the part. NoPrice
        // says that the line costs nothing, which a 0 would not tell.
        more.Amount = hasOwnPrice ? 0 : amount ? RowAmount(amount) : RegEntry::NoPrice;
        more.Quantity = pieces;
        // The kitchen and the guest have seen the old pieces only, so these marks must not pass to
        // the new ones.
        more.PrinterMask = more.Saved = more.CallState = 0;
        if (more.CreditMode == Dispensed::Credited) more.CreditMode = Dispensed::Due;
        if (MenuNumber(line)) more.Parts = 0; // another menu's dishes are still to be ordered, another dish is of none
        // Choices that the old line had are taken out: 0b111 asked for and 0b011 there leaves
        // 0b100 for the new pieces. If no choice is new, they stay as sent.
        if (line.LinkGroup && more.Parts & ~line.Parts) more.Parts &= ~line.Parts;
        if (!line.LinkGroup) more.LinkGroup = more.MenuPosition = more.Parts = 0;
        const auto behindAll = Behind(asked);
        std::vector<HxuOrderRow> behind(behindAll.begin(), behindAll.end());
        const auto weight = std::ranges::find_if(
            rows, [](const TrackRow& row) { return Is(row, RowType::ItemSurcharge) && HasSumInExtra(row); });
        // The followers were sent for the old pieces and are brought to the new number: a typed
        // 600 for 3 pieces becomes 200, and a stored weight of 900 for 3 becomes 300 for 1 more.
        // New followers stay as sent.
        for (HxuOrderRow& row : behind) {
            if (!IsKnown(row)) continue;
            if (!IsMeasure(row))
                row.Amount /= before; // a typed price is told of all pieces
            else if (weight != rows.end())
                row.Amount = RowAmount(Amount_DivRound(int64_t{weight->Measure} * pieces, before));
        }
        // Tells CompleteHead to take over VAT, unit price and price level from the old line.
        // Cleared right after, or the next new row would get them too.
        SameAs = &line;
        AddRun(more, behind);
        SameAs = nullptr;
        for (const TrackRow& row : rows) // which no terminal shows; an amount comes off once, as at the till
            if (RowTypes{RowType::PercentDiscount, RowType::PercentSurcharge}(row)) AddPercentage(row);
    }

    void AddPercentage(TrackRow row) {
        row.Saved = row.OnPreBill = 0;
        if (!InsertRows(Bill, Bill.RowCount, {&row, 1})) Result = ImportResult::NoRoom;
    }

    // It may have been sold by another price list, or a kilo for a typed price.
    void TakePriceOf(const TrackRow& line, TrackRow& row) {
        // The entry gets the VAT code as well, since the rows behind this line are added from it.
        row.VatCode = Entry.VatCode = line.VatCode;
        if ((line.Weighed || line.OnScale) && !line.Shared) row.Shared = 0, row.UnitPrice = line.UnitPrice;
        if (Is(row, RowType::Menu)) Menu_SetPriceLevel(row, Menu_PriceLevel(line));
    }

    void AddNew(HxuOrderRow& asked) {
        if (asked.Quantity == 0) return; // typed, and taken off again on the terminal
        if (Priced(asked.Type)) TakePrice(asked);
        // Payments don't go onto the bill here. The caller gets them and adds them when the rows
        // are in order.
        if (asked.Type == RowType::Payment) return Payments.push_back(asked);
        const auto rows = Behind(asked);
        // A copy, because the weights are converted below and Order has to keep them as they were
        // sent.
        std::vector<HxuOrderRow> behind(rows.begin(), rows.end());
        CPluCursor item;
        if (asked.Type == RowType::Item && item.Read(asked.Index) && item.Record.Balance)
            for (HxuOrderRow& row : behind)
                if (IsMeasure(row)) WeighAsScale(row, asked.Quantity);
        AddRun(asked, behind);
    }

    // Which tells what all pieces weigh, in thousandths of a kilo.
    void WeighAsScale(HxuOrderRow& weight, uint16_t pieces) {
        CModifierCursor unit;
        unit.Read(weight.Index);
        // A weight of 250000 in a unit of value 1 with 2 pieces gives 250000 * 1 * 2 / 1000 = 500,
        // half a kilo.
        weight.Amount = RowAmount(Amount_DivRound(int64_t{weight.Amount} * unit.Record.Value * pieces, 1000));
        weight.Index = Modifier_OfKilo();
        // Without a modifier for kilos, or with a weight that rounds to 0, there is nothing to
        // sell by.
        if (!weight.Index || !weight.Amount) Result = ImportResult::Refused;
    }

    // Whoever sells for another price than the till's needs the right, and what the guest saves is told as at the till.
    void TakePrice(HxuOrderRow& asked) {
        CPluCursor item;
        if (!item.Read(asked.Index)) Result = ImportResult::Refused;
        if (item.Record.Disabled && !asked.MenuPosition) Result = ImportResult::SoldOut; // since it got its list
        const bool isOnScale = item.Record.Balance && asked.Type == RowType::Item && !asked.MenuPosition;
        if (item.Record.Weight || isOnScale) {
            asked.Amount = 0; // follows from the weight
            // The amount was set to 0 above, so without a measure behind it the item would have no
            // price at all.
            if (std::ranges::none_of(Behind(asked), IsMeasure)) Result = ImportResult::Refused;
        }
        // No typed price leaves it to the till's list, and an item with an open price may cost
        // what was typed.
        if (asked.Amount == 0 || item.Record.OpenPrice) return;
        // At 500 each, 3 pieces cost 1500. If 1200 are asked for, the waiter needs the right, and
        // the 300 saved are counted as voided.
        const int64_t own = int64_t{item.Record.Prices[ListFor(asked)]} * asked.Quantity;
        if (asked.Amount != own) Need(Right::ChangePrice);
        if (asked.Amount < own) Track_CountVoided(Bill, 1, static_cast<int32_t>(RowAmount(own - asked.Amount)));
    }

    // A terminal's price list counts only for a new row and a waiter with the right to choose it.
    // Otherwise the list of the bill is used without an error. A menu's part has the list of
    // supplements.
    uint8_t ListFor(const HxuOrderRow& asked) const {
        if (asked.MenuPosition) return SupplementLevel;
        // A known row has its VAT there.
        const bool isChosen = !IsKnown(asked) && asked.PriceLevel && asked.PriceLevel < SupplementLevel;
        return isChosen && May(Waiter.Record, Right::ChangePriceList) ? asked.PriceLevel : OwnLevel;
    }

    bool IsOnMenu(const HxuOrderRow& part) const {
        CPluCursor menu;
        if (const int row = Track_MenuOfLink(Bill, part.LinkGroup); row >= 0) menu.Read(Bill.Row[row].Item);
        const auto levels = Composition_Read(menu).Levels;
        // Positions count from 1. NewParts holds no part with position 0, so the index can't fall
        // below the first level.
        return part.MenuPosition <= levels.size() &&
               std::ranges::count(levels[part.MenuPosition - 1].Parts, part.Index, &Component::Item);
    }

    // A part costs no more than its supplement, so each menu has one for each of its courses.
    bool IsLeftOver(const TrackRow& part) const {
        // Menus that this order leaves alone are not judged, so an older bill isn't refused for
        // what was there before.
        const bool hasChanged = std::ranges::count(ChangedMenus, part.LinkGroup);
        if (!hasChanged || !Is(part, RowType::Item) || part.Marked || !part.MenuPosition) return false;
        int menus = 0, parts = 0;
        for (const TrackRow& row : Rows(Bill)) {
            if (row.Marked || row.LinkGroup != part.LinkGroup) continue;
            if (Is(row, RowType::ComboMenu)) menus += row.Quantity;
            if (Is(row, RowType::Item) && row.MenuPosition == part.MenuPosition) parts += row.Quantity;
        }
        // With 2 menus and 3 starters on one link the order is refused, since only 2 of them can
        // be covered by a supplement.
        return parts > menus;
    }

    // The head is taken by value, because its link is changed here. Its followers come after it,
    // since CompleteFollower copies from Head, which CompleteHead has just filled.
    void AddRun(HxuOrderRow asked, std::span<const HxuOrderRow> behind) {
        if (!LineKindOf(asked.Type)) return;
        if (asked.Type != RowType::Covers) OpenCourse(asked.Course);
        // Before the link is noted below: NewParts and ChangedMenus are compared with rows on
        // Bill, which have the new number.
        if (asked.LinkGroup) asked.LinkGroup += LinksBefore;
        if (asked.Type == RowType::Item && asked.MenuPosition) {
            NewParts.push_back(asked);
            ChangedMenus.push_back(asked.LinkGroup);
        }
        // Emptied, so that no link, menu position or price of the line before clings to this one.
        Entry = {};
        Entry.LinkGroup = asked.LinkGroup;
        Entry.MenuPosition = asked.MenuPosition;
        Entry.Attached = asked.MenuPosition != 0;
        Entry.KeepsQuantity = asked.Type == RowType::ComboMenu;
        if (asked.Type == RowType::Covers)
            SetCovers(asked);
        else
            Add(asked);
        for (const HxuOrderRow& row : behind) AddBehind(row, false);
    }

    void AddBehind(const HxuOrderRow& asked, bool isServed) {
        // Taken before the row is added, so that Track_TellCheaperItem can tell whether the row
        // has made the item cheaper.
        const int64_t before = Track_LastItemWorth(Bill);
        Add(asked);
        HasOffers |= Head.SecondTotal != 0; // who adds to a gift answers for it
        Track_TellCheaperItem(Bill, before, ModifierRows(asked.Type) ? +asked.Index : 0, isServed);
    }

    void HxuOrder_BuildLine(const HxuOrderRow& asked) {
        // The entry says Item for rows of any type; what they become is decided by Kind in Add.
        Entry.RowType = static_cast<uint8_t>(RowType::Item);
        Entry.Number = Entry.Record = asked.Index;
        Entry.Modifier = Entry.Quantity = asked.Quantity;
        Entry.Price = asked.Amount;
        // The text goes into the next free place before the line is added. When the places are
        // used up, it isn't copied.
        if (asked.Type == RowType::Info && Bill.ExtraRecordCount < TextRoom)
            Bill.Texts[Bill.ExtraRecordCount] = Order.Notes[asked.Index];
    }

    static bool IsMeasure(const HxuOrderRow& asked) {
        CModifierCursor modifier;
        return ModifierRows(asked.Type) && modifier.Read(asked.Index) && modifier.Record.Type == ModifierType::Measure;
    }

    void Add(const HxuOrderRow& asked, uint16_t replaced = LineRequest::AtEnd) {
        if (IsMeasure(asked) && !Head.Weighed && !Head.OnScale) Result = ImportResult::Refused; // sold by the piece
        if (!FollowsInOrder(asked) && asked.Quantity > MostQuantity) Result = ImportResult::Refused;
        // After an error nothing more is added. A cancelled row is skipped, except for covers,
        // whose count may be set to 0.
        if (Result != ImportResult::Done || (asked.IsCancelled() && asked.Type != RowType::Covers)) return;
        HxuOrder_BuildLine(asked);
        const uint8_t list = asked.MenuPosition ? OwnLevel : ListFor(asked); // its supplement is taxed by that
        uint16_t at = 0;
        const LineResult line = Order_AddLine(
            Bill, Entry, {.Kind = *LineKindOf(asked.Type), .Row = replaced, .PriceLevel = list, .WaiterSlot = Slot},
            &at);
        if (!LineAdded(line)) {
            Result = line == LineResult::BillFull ? ImportResult::NoRoom : ImportResult::Refused;
            return;
        }
        // The line stands at the end or, when it replaced a row as covers do, at the place that
        // was reported.
        TrackRow& row = Bill.Row[at == LineRequest::AtEnd ? Bill.RowCount - 1 : at];
        if (FollowsInOrder(asked))
            CompleteFollower(row, asked);
        else
            CompleteHead(row, asked);
    }

    // As at the till: what is added to a bill that somebody else gave away is sold.
    bool IsSoldBesideGifts() const {
        return Stored.ServiceMode == BillOffer::Whole && !May(Waiter.Record, Right::Offer);
    }

    // It costs what its dishes do, which only a till lets him choose.
    static bool IsPair(const TrackRow& row) {
        CPluCursor item;
        return Is(row, RowType::Item) && item.Read(row.Item) && item.Record.Type == PluType::Multiple;
    }

    void CompleteHead(TrackRow& row, const HxuOrderRow& asked) {
        row.Sent = asked.PrinterMask != 0;
        row.PrinterMask |= asked.PrinterMask;
        row.Seat = asked.Seat;
        row.LastCourse = asked.LastCourse;
        if (asked.CreditMode) row.CreditMode = asked.CreditMode;
        const bool isGift = asked.SecondTotal && !IsSoldBesideGifts();
        if (isGift) Track_GiveAway(Bill, row);
        // A price is missing only as long as there is none: a typed amount ends it, also for a
        // pair.
        row.PriceMissing = (asked.PriceMissing || IsPair(row)) && row.Amount == 0;
        row.LinkGroup = asked.LinkGroup;
        row.CallState = asked.CallState;
        if (!row.Timed) row.Parts = asked.Parts;
        if (SameAs) TakePriceOf(*SameAs, row);
        Bill.SplitCounter = std::max<uint8_t>(Bill.SplitCounter, row.Seat);
        HasOffers |= isGift;
        // On a bill that was given away whole no right is asked here, since without it
        // IsSoldBesideGifts has already made this row a sold one.
        if (isGift && Stored.ServiceMode < BillOffer::Whole) Need(Right::Offer);
        // Copied last, so that the followers get the mask, seat, parts and offer as they are now.
        Head = row;
    }

    void CompleteFollower(TrackRow& row, const HxuOrderRow& asked) const {
        row.Sent = Head.Sent;
        row.PrinterMask = Head.PrinterMask;
        row.Seat = Head.Seat;
        row.LastCourse = Head.LastCourse;
        if (Head.SecondTotal) Track_GiveAway(Bill, row);
        if (Head.LinkGroup) row.Parts = Head.Parts;
        if (!Is(row, RowType::ItemSurcharge) || !(row.Weighed || asked.Weighed)) return;
        // What was sent as the amount of this row is a weight. It moves to Measure, and Amount
        // becomes 0 so that it isn't charged as money.
        row.Measure = static_cast<int32_t>(asked.Amount);
        row.Amount = 0;
        row.Weighed |= asked.Weighed;
    }

    void LogTerminalVoids() {
        if (!Order.VoidedQuantity && !Order.VoidedAmount) return;
        Track_CountVoided(Bill, Order.VoidedQuantity, Order.VoidedAmount);
        const auto log = std::span(Bill.Voids, Bill.VoidCount);
        const auto earlier = std::ranges::find(log, VoidedOnTerminal, &VoidEntry::Type);
        // Each order gets an entry of its own while there is room. In a full log it is added to an
        // earlier one of this type, and if there is none, only the count above has it.
        if (Bill.VoidCount < VoidRoom) {
            Bill.Voids[Bill.VoidCount++] = {VoidedOnTerminal, Order.VoidedQuantity, 0, Order.VoidedAmount, NoVat};
        } else if (earlier != log.end()) {
            earlier->Quantity += Order.VoidedQuantity;
            earlier->Amount += Order.VoidedAmount;
        }
    }

    // Nobody chooses a dessert for a menu that was taken back.
    void TakeChoicesBack() {
        for (TrackRow& open : Rows(Bill)) {
            if (!Is(open, RowType::OpenCombo) || !std::ranges::count(ChangedMenus, open.LinkGroup)) continue;
            uint32_t menus = 0;
            for (const TrackRow& row : Rows(Bill))
                if (Is(row, RowType::ComboMenu) && !row.Marked && row.LinkGroup == open.LinkGroup) menus |= row.Parts;
            // Two menus on one link have the choices 0b01 and 0b10. When the second is taken back,
            // menus is 0b01, and an open 0b11 becomes 0b01 with quantity 1. If no choice is left,
            // the row is marked.
            if (!(open.Parts & ~menus)) continue;
            open.Parts &= menus;
            if (open.Parts)
                open.Quantity = static_cast<uint16_t>(std::popcount(+open.Parts));
            else
                open.Marked = 1;
        }
    }

    void Finish() {
        TakeChoicesBack();
        LogTerminalVoids();
        // Keeps the next menu from getting a link that is in use on this bill.
        Bill.NextLinkGroup = std::max<uint8_t>(Bill.NextLinkGroup, Track_HighestLink(Bill) + 1);
        // Counted after TakeChoicesBack, which can mark more rows. HxuOrder_VoidCancelled does
        // nothing while this is 0.
        Bill.MarkedCount =
            static_cast<uint8_t>(std::ranges::count_if(Rows(Bill), [](const TrackRow& row) { return row.Marked; }));
        Bill.Changed = 1;
        Track_RegroupCourses(Bill);
        if (!HasOffers) return;
        for (TrackRow& row : Rows(Bill)) { // the dishes of a set menu are given away with it
            const int menu = Track_SetMenuOf(Bill, row);
            if (menu < 0 || row.SecondTotal == Bill.Row[menu].SecondTotal) continue;
            row.SecondTotal = Bill.Row[menu].SecondTotal;
            row.WaiterSlot = Bill.Row[menu].WaiterSlot;
        }
        Bill.ServiceMode = BillOffer::Rows;
        Track_SetServiceMode(Bill);
    }

    HxuOrder Order;
    const TrackRecord& Stored;
    CWaiterCursor Waiter;
    bool (*IsKnown)(const HxuOrderRow&); // the terminal got the row from the till
    RowMatches Matches;
    RegEntry Entry{};
    std::vector<HxuOrderRow> NewParts; // of menus
    std::vector<uint8_t> ChangedMenus; // their links
    TrackRow Head{};                   // that the next condiments and notes belong to
    const TrackRow* SameAs = nullptr;  // the line that gets more pieces
    uint8_t Slot = 0;
    // Uses Stored and Order, so it must be declared behind them: members are initialised in the
    // order of their declaration.
    const uint8_t OwnLevel = PriceList_Of(Stored, Order.Waiter); // which a terminal doesn't always know
    uint8_t LinksBefore = 0; // a terminal that has not seen the bill counts its menus from 1
    bool HasOffers = false;
    std::optional<HxuOrderRow> ListOfPair; // the modifier by which the pair is sold from now on
    ImportResult Result = ImportResult::Done;
};

} // namespace

ImportedOrder HxuOrder_ImportRows(const HxuOrder& order, TrackRecord& bill) {
    Import import(order, bill);
    const ImportResult result = import.Run();
    // The import reads this same bill as Stored, so it is overwritten only when Run is over. After
    // an error the caller's bill is as it was.
    if (result == ImportResult::Done) bill = import.Bill;
    return {result, import.Payments, import.ChangedGroups};
}

bool HxuOrder_TakesAllBack(const HxuOrder& order, TrackRecord bill) {
    static constexpr RowTypes sale = LineRows + RowTypes{RowType::Covers, RowType::OpenCombo, RowType::Payment};
    const auto stays = [](const TrackRow& row) { return sale(row) && row.Quantity && !row.Marked; };
    // Has to live through the import, which writes to the chronology as it goes, though this is
    // only a trial on a copy of the bill.
    const ChronoAside trial;
    const auto [result, payments, changedGroups] = HxuOrder_ImportRows(order, bill);
    // Something must have been marked, so a bill that was empty before gives false. Rows with
    // quantity 0 don't count as staying.
    return result == ImportResult::Done && payments.empty() && bill.MarkedCount && !AnyRow(bill, stays);
}

ImportResult HxuOrder_VoidCancelled(TrackRecord& bill) {
    constexpr uint8_t rowsOnScreen = 20;
    if (bill.MarkedCount == 0) return ImportResult::Done;
    bill.SavedRowCount = bill.RowCount;
    switch (Track_VoidMarkedRows(bill, rowsOnScreen, bill.RowCount)) {
    case RowChange::Done: Track_GroupRowsByCourse(bill); return ImportResult::Done; // no empty one is called
    case RowChange::Refused: return ImportResult::NoRoom;
    default: return ImportResult::Refused;
    }
}

// As at the till: a voucher of the house pays what is printed on it.
static int32_t AmountOf(const HxuOrderRow& asked, const PaymentRecord& payment, int32_t due) {
    // With 1800 due, two vouchers of 500 pay 1000, whereas a payment without a price of its own,
    // or in another currency, takes all 1800.
    if (due <= 0 || !payment.Price || payment.Currency) return std::max(due, 0);
    return static_cast<int32_t>(RowAmount(int64_t{payment.Price} * asked.Quantity));
}

// Adds to the bill as it goes, so after false some payments may already be on it, and the caller
// must not keep it.
bool HxuOrder_AddPayments(const HxuOrder& order, std::span<const HxuOrderRow> payments, TrackRecord& bill) {
    // When a document row leads the order, typed amounts are passed over, and each payment takes
    // what AmountOf gives.
    const bool isForAll = order.Row[0].Type == RowType::Document;
    if (!payments.empty()) Track_SettleDrinkCards(bill);
    for (const HxuOrderRow& asked : payments) {
        CPaymentCursor payment;
        if (!payment.Read(asked.Index) || !TakesPayment(asked, payment)) return false;
        // Comes before Bill_Due, so that the rounding is part of what has to be paid.
        if (payment.Record.IsCash) Track_AddCashRounding(bill);
        // Asked anew for each payment, so a second one without a typed amount takes what the first
        // has left.
        const int32_t due = Bill_Due(bill);
        const bool isTyped = !isForAll && asked.Amount;
        const auto amount = isTyped ? static_cast<int32_t>(asked.Amount) : AmountOf(asked, payment.Record, due);
        if (amount == 0) continue; // the guests are invited
        const LineOrder line{
            .Record = asked.Index,
            .Quantity = asked.Quantity,
            .Price = static_cast<uint32_t>(amount),
            .CashPayment = payment.Record.IsCash != 0,
            .PaymentExtra =
                payment.Record.Currency ? static_cast<uint32_t>(Currency_Convert(amount, payment.Record.Currency)) : 0};
        // An amount above what is due is accepted up to MostPayment. Once nothing is due, a
        // further amount is refused.
        if (due <= 0 || amount > std::max(due, static_cast<int32_t>(MostPayment))) return false;
        if (!Track_PaymentRowsBelowLimit(bill)) return false;
        if (!LineAdded(Order_AddLine(bill, line, {.Kind = LineKind::Payment, .WaiterSlot = bill.CurrentWaiterSlot})))
            return false;
    }
    return true;
}
