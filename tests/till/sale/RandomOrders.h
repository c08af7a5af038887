// What random guests have on their bills, and change there.
#pragma once

#include "bill/DrinkCards.h"
#include "bill/KindCharge.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/RowSearch.h"
#include "data/bill/Rows.h"
#include "data/system/SetupRecord.h"
#include "sale/order/CourseKey.h"
#include "sale/screen/CustomerLine.h"
#include "till/Ledger.h"
#include "till/Serving.h"
#include "zones/Screens.h"

#include <random>
#include <set>

// Plays guests at a till. Each action picks something at random, checks that it is possible for
// the bill in hand, works the till by keys and touches, and makes the same change in the ledger;
// Compare then holds the two against each other. An action that returns false has pressed nothing
// and left the ledger alone, so another can be tried. Tell comes before the keys of an action, so
// others may be served between its choice and its keys.
class RandomOrders : public Serving {
public:
    RandomOrders(Till& till, Ledger& ledger) : Serving(till, ledger.Waiter == 1 ? "1234" : "2222"), Own(ledger) {}

protected:
    void Compare() {
        // Lines that are alike are added up, as the ledger keeps one count for each kind of
        // Pieces, however many rows the till uses.
        std::map<Pieces, int> shown;
        for (int row = 0; row < Bill().RowCount; row++)
            if (IsLine(row)) shown[Shown(row)] += Bill().Row[row].Quantity;
        const GuestBill& bill = Own.InHand();
        EXPECT_EQ(shown, (std::map<Pieces, int>(bill.Ordered.begin(), bill.Ordered.end())));
        int32_t told = 0; // to the guests
        At.Do([&] { told = Bill_Owed(Bill_AsCharged(Bill())); });
        // A copy, so that the ledger itself keeps its mark of service.
        GuestBill now = bill;
        now.IsServed &= now.HasDish(); // who has only sat down owes no service
        EXPECT_EQ(told, InCoins(now.Total()));
        std::set<uint16_t> cards;
        for (const TrackRow& row : Rows(Bill()))
            if (Payment_IsCard(row)) cards.insert(row.Item);
        EXPECT_EQ(cards, std::set<uint16_t>(bill.Prepaid.begin(), bill.Prepaid.end()));
        EXPECT_EQ(Bill().PaidTotal, bill.Deposit);
        EXPECT_EQ(TableInHand(), Own.Table);
        EXPECT_TRUE(At.Screen() == Screens::Sales && !At.HasBox()) << testing::PrintToString(At.Texts());
    }

    // True at a table of a shop with service as long as the bill has no such charge row yet.
    bool WaitsForService() { // it comes with the order
        return Shop.Service && Own.Table != Ledger::Counter && !AnyRow(Bill(), Row_IsKindCharge);
    }
    int TableInHand() { return IsTableBill(Bill()) ? +Bill().Number : Ledger::Counter; }

    bool IsLine(int row) { return IsLine(Bill(), row); }
    Pieces Shown(int row) { return Shown(Bill(), row); }
    static bool IsLine(const TrackRecord& bill, int row) {
        const TrackRow& line = bill.Row[row];
        // A dish that belongs to a menu, a group or another row is no line of its own; Shown adds
        // it to the line it belongs to.
        const bool isPart = Is(line, RowType::Item) && (line.LinkGroup || MenuNumber(line) || line.Attached);
        return (ItemRows + RowTypes{RowType::Covers})(line) && !isPart;
    }
    // Gives the line as the ledger would hold it, per piece: first the worth with modifiers and
    // supplements, then what is left to pay after discounts. A line of 2 worth 1000, with a
    // modifier that adds 600 and a discount of 100, gives 1600 / 2 = 800 and 1500 / 2 = 750. The
    // quantity must not be zero.
    Pieces Shown(const TrackRecord& bill, int row) { // with its modifiers, supplements and discounts
        const TrackRow& line = bill.Row[row];
        int32_t worth = Row_Worth(line), total = line.SecondTotal ? 0 : worth;
        // Starts at the first row, not at this one, because parts of the same link group count
        // wherever they are; other rows count only in the run attached below the line.
        for (int i = 0, end = EndOfRun(bill, row, AttachedRows); i < bill.RowCount; i++) {
            const TrackRow& more = bill.Row[i];
            const bool isPart = line.LinkGroup && more.LinkGroup == line.LinkGroup;
            if (i == row || !(isPart || (i > row && i < end)) || Is(more, RowType::Promotion) || Row_IsForCards(more))
                continue;
            const int32_t amount = (AddingRows + ItemRows)(more) ? Row_Worth(more) : -Row_Worth(more);
            // A discount lowers only the total. With a SecondTotal the total stays 0, whatever is
            // attached.
            if ((ModifierRows + ItemRows)(more)) worth += amount;
            if (!line.SecondTotal) total += amount;
        }
        // Covers count as sent from the start, just as SitDown enters them in the ledger.
        if (Is(line, RowType::Covers)) return {line.Item, worth / line.Quantity, total / line.Quantity, true};
        // The line may be a row of another type than Item, so whether it was sent is read from a
        // dish of the same group and menu.
        const auto isCooked = [&](const TrackRow& part) {
            return Is(part, RowType::Item) && part.LinkGroup == line.LinkGroup && MenuNumber(part) == MenuNumber(line);
        };
        const TrackRow& cooked = bill.Row[FindRow(bill, isCooked, row)];
        const bool isSent = cooked.Sent || (cooked.OnHold && cooked.Saved); // or it is when its course is called
        return {line.Item, worth / line.Quantity, total / line.Quantity, isSent, line.Seat, line.VatCode == OtherVat};
    }

    bool OneIn(size_t count) { return Below(count) == 0; }
    // From 0 to count - 1; count must not be zero.
    int Below(size_t count) { return static_cast<int>(Random() % count); }
    void Tell(const std::string& what) {
        Own.Story += (Own.Table ? "Table " + std::to_string(Own.Table) : "Counter") + ' ' + what + '\n';
        Meanwhile();
    }
    // Whoever overrides this must come back with the same bill in hand and its rows in place: the
    // callers chose their row before Tell and touch it afterwards.
    virtual void Meanwhile() {} // others are served

    // The line as it was before the change; What is also the key under which the ledger finds it.
    struct Line {
        int Row, Count;
        Pieces What;
        std::string Text;
    };
    std::optional<Line> Choose() { // one that can be seen
        constexpr int seen = 9;
        if (Own.IsEmpty()) return {};
        // With ViewTop 4 and 10 rows it is one of the rows 4 to 9. A modifier or discount may be
        // hit, and then there is no line and no second try.
        const int row = Bill().ViewTop + Below(std::min(Bill().RowCount - Bill().ViewTop, seen));
        if (!IsLine(row)) return {};
        const int count = Bill().Row[row].Quantity;
        return Line{row, count, Shown(row), std::to_string(count) + " x " + Shown(row).Of().Name};
    }
    std::optional<Line> ChooseDish() {
        const auto line = Choose();
        return line && line->What.IsDish() && line->What.Item != DrinkCard ? line : std::nullopt;
    }
    void Touch(const Line& line) { TouchLine(line.Row - Bill().ViewTop); }
    // Price and seat are part of the key in the ledger, so a changed line moves from one entry to
    // another, and may join one that is already there.
    void Change(const Line& line, const Pieces& now) {
        Own.InHand().Add(line.What, -line.Count);
        Own.InHand().Add(now, line.Count);
    }
    // Worth stays as it was. That Each differs from it tells Complain, GetPrice and GetGift that
    // the line already has a reduction, and they leave it alone.
    void Reprice(const Line& line, int32_t each) {
        Pieces now = line.What;
        now.Each = each;
        Change(line, now);
    }

    // Reckons as if the whole line were gone, even if the caller only makes it cheaper. What
    // remains must be more than the deposit: 2000 against a deposit of 2000 is not enough.
    bool StaysAbove(int32_t deposit, const Line& withoutIt) {
        GuestBill rest = Own.InHand();
        rest.Add(withoutIt.What, -withoutIt.Count);
        return deposit == 0 || rest.Total() > deposit;
    }

    bool IsOnTerrace() { return Shop.Terrace && Own.Table >= 3; }
    int32_t Price(const Dish& dish) { // a pair has only one
        return IsOnTerrace() && dish.Item != Pair ? dish.Price / 2 : dish.Price;
    }
    bool Order() {
        constexpr uint16_t largePortion = 7;
        // Without cards the last of Dishes is never drawn, so the order of that table matters.
        const Dish& dish = Dishes[Below(std::size(Dishes) - !Shop.Cards)];
        if (dish.Item == SetMenu && Shop.FoldsMenus) return Order();
        const bool isCard = dish.Item == DrinkCard;
        const bool isMenu = dish.Item == SetMenu, isLarge = !isCard && OneIn(6), isRibSteak = OneIn(2);
        const bool isCheap = !isMenu && !isLarge && dish.Item != Platter && dish.Item != Pair && !isCard &&
                             !IsPromoted(dish.Item) && !Shop.Terrace && OneIn(8); // by another price list
        // A dish of 900 costs 1200 if large and 450 if cheap. It is never both, so the supplement
        // is never halved.
        const int32_t price = Price(dish) / (isCheap ? 2 : 1) + (isLarge ? 300 : 0) + (isMenu && isRibSteak ? 600 : 0);
        const bool hasSeats = Own.Table != Ledger::Counter && Bill().Number; // a part of the table has none
        // Below(8) - 2 runs from -2 to 5, so half of the orders are for one piece and the others
        // for 2 to 5.
        const int count = isMenu ? 1 : std::max(1, Below(8) - 2), seat = hasSeats ? Below(3) : 0;
        if (seat || (hasSeats && Bill().SplitCounter)) Sit(seat); // a handheld may have ordered for another
        Tell("orders " + std::to_string(count) + " x " + dish.Name + (isLarge ? ", large" : "") +
             (isCheap ? ", cheap" : ""));
        // The price list has to change before the item is entered, and goes back to 1 below, or
        // the next orders would be cheap too.
        if (isCheap) Post(Command::PriceList, 2);
        if (count > 1) Type(std::to_string(count));
        if (count > 1 && Setup().EcrInputMode) Post(Command::Quantity);
        Post(Command::Item, dish.Item);
        if (dish.Item == Pair) At.TouchText("Faisselle"), At.TouchText("flottante");
        if (isMenu) {
            for (const uint32_t part : {701, isRibSteak ? 803 : 805}) At.TouchKey(Command::Item, part), Meanwhile();
            // Within a menu the modifier comes right after the dish it is for, before the dessert
            // is chosen.
            if (isLarge) At.TouchKey(Command::Modifier), At.TouchKey(Command::Modifier, largePortion);
            At.TouchKey(Command::Item, Dessert);
            At.TouchKey(Command::Done);
        }
        if (seat) Sit(0);
        if (isLarge && !isMenu) Post(Command::Modifier, largePortion); // still his
        // Not sent yet. Worth and Each are equal, as nothing has been taken off.
        Own.InHand().Add({dish.Item, price, price, false, seat, Shop.OtherVat && (isCheap || IsOnTerrace())}, count);
        if (isCheap) Post(Command::PriceList, 1);
        return true;
    }
    void Sit(int seat) {
        Tell("is asked for seat " + std::to_string(seat));
        Type(std::to_string(seat));
        Post(Command::Seat);
    }
    // Own.Leave() ends the work on this bill, so callers return right after it.
    bool Send() {
        if (Own.Table == Ledger::Counter) return false;
        Tell("has ordered");
        At.TouchKey(Command::Done);
        Own.Send();
        Own.Leave();
        return true;
    }
    bool SitDown() {
        if (!Shop.Covers || Own.Table == Ledger::Counter || Own.IsEmpty() || !Bill().Number) return false;
        const int guests = 1 + Below(4);
        Tell("has " + std::to_string(guests) + " who sit down");
        // The till is told the new number of all guests, the ledger only those who came: with 2
        // there and 3 more, 5 is typed and 3 are added.
        Type(std::to_string(Bill().Covers + guests));
        Post(Command::Covers, Covers.Item);
        Own.InHand().Add({Covers.Item, Covers.Price, Covers.Price, true}, guests);
        return Send();
    }
    bool OrderNextCourse() {
        if (!Shop.Courses || Own.Table == Ledger::Counter || Own.IsEmpty() || !Bill().Number) return false;
        const int course = 1 + Below(3);
        Tell("has course " + std::to_string(course));
        Type(std::to_string(course));
        // The course is set first, so that the dish ordered next belongs to it.
        Post(Command::CourseLevel);
        return Order();
    }
    bool CallCourse() {
        // Only a course that has not been called yet can be called.
        const auto waits = [](const TrackRow& row) { return Is(row, RowType::Course) && row.Amount != CourseCalled; };
        if (Own.Table == Ledger::Counter || Own.IsEmpty() || !Bill().Number || !AnyRow(Bill(), waits)) return false;
        Tell("gets the next course");
        Post(Command::CourseLevel, HoldAndFire);
        Own.Send();
        Own.Leave();
        return true;
    }
    bool ChangeSeat() {
        const auto line = Choose();
        if (!line || !line->What.IsDish() || Own.Table == Ledger::Counter) return false;
        Pieces now = line->What;
        now.Seat = Below(3);
        Tell("gives " + line->Text + " to seat " + std::to_string(now.Seat));
        Touch(*line);
        Type(std::to_string(now.Seat));
        Post(Command::Seat);
        // Must come before Send, which leaves the bill.
        Change(*line, now);
        return !line->What.IsSent || Send(); // a power cut would forget it
    }
    bool TakeBack() {
        const auto line = Choose();
        if (!line || !StaysAbove(Own.InHand().Deposit, *line)) return false;
        const bool isMenuOfTable =
            Own.Table != Ledger::Counter && !Is(Bill().Row[line->Row], RowType::Item); // no full void
        // With one kind left, taking it back could empty the bill, which is avoided for a menu at
        // a table and for a reopened bill.
        if (Own.InHand().Ordered.size() == 1 && (isMenuOfTable || Own.InHand().IsReopened)) return false;
        // Always fewer than there were, possibly none. Of 5 with 2 left, 2 is typed and the ledger
        // takes back 3.
        const int left = Below(static_cast<size_t>(line->Count));
        Tell("wants only " + std::to_string(left) + " of " + line->Text);
        Touch(*line);
        if (left) {
            Type(std::to_string(left));
            PressTwice(Command::Quantity);
        } else {
            At.TouchKey(Command::Clear);
        }
        Own.TakeBack(line->What, line->Count - left);
        return true;
    }
    bool EraseAll() {
        if (Own.IsEmpty() || Own.InHand().Deposit || Own.InHand().IsReopened) return false;
        Tell("wants nothing any more");
        PressTwice(Command::Clear);
        At.Answer(true);
        Own.EraseAll();
        return true;
    }
    bool Complain() {
        const auto line = ChooseDish();
        if (!line || !StaysAbove(Own.InHand().Deposit, *line) || line->What.Each != line->What.Worth) return false;
        // Supplements come in steps of 300: large is 300, rib steak in a menu 600, both 900. A
        // dish at half price comes out below zero and is refused.
        const int32_t extras = line->What.Worth - line->What.Of().Price; // or the terrace has other prices
        if (extras < 0 || extras % 300 || IsPromoted(line->What.Item)) return false;
        if (Own.InHand().WasRead) return false; // the report tells of a late discount as of something taken back
        const bool isAmount = line->Count == 1 && OneIn(3); // it is for the whole line
        const int off = isAmount || OneIn(2) ? 50 : 10;
        Tell("gets " + std::to_string(off) + (isAmount ? " cents off " : " % off ") + line->Text);
        Touch(*line);
        Type(std::to_string(off));
        isAmount ? Post(Command::FixedDiscount, 3) : Post(Command::PercentDiscount, 4);
        // For a large dish of 900, 10 % is 90 and not 120, so 1200 becomes 1110.
        const int32_t saved = isAmount ? off : line->What.Of().Price * off / 100; // a modifier is paid in full
        Reprice(*line, line->What.Worth - saved);
        return true;
    }
    bool GetPrice() {
        const auto line = ChooseDish();
        if (!line || !StaysAbove(Own.InHand().Deposit, *line) || line->What.Each != line->What.Worth) return false;
        const int32_t price = line->What.Of().Price / 2;
        // Refuses supplements, prices already halved and odd prices: 905 / 2 is 452, and twice
        // that is 904.
        if (line->What.Worth != 2 * price || IsPromoted(line->What.Item)) return false;
        Tell("pays half for " + line->Text);
        Touch(*line);
        // For 3 dishes of 900 this is 1350 if the setup wants the price of the whole line,
        // otherwise 450.
        Type(std::to_string(price * (Setup().AbsolutePriceChange ? line->Count : 1)));
        Post(Command::Price);
        Post(Command::Done);
        Own.TakenBack += line->Count * price;
        Pieces now = line->What;
        // Unlike a discount this changes the worth too, and the difference counts as taken back.
        now.Worth = now.Each = price;
        Change(*line, now);
        return true;
    }
    static bool IsPromoted(uint16_t item) { return Shop.HappyHour && (item == SmallCoffee || item == Lemonade); }
    bool GetGift() {
        constexpr Point firstReason{575, 125};
        // Covers may be given away too, so this is not ChooseDish.
        const auto line = Choose();
        if (line && line->What.Item == DrinkCard) return false;
        if (!line || !StaysAbove(Own.InHand().Deposit, *line) || line->What.Each != line->What.Worth) return false;
        Tell("needn't pay " + line->Text);
        Touch(*line);
        Post(Command::Offer);
        At.TouchAt(firstReason);
        // The worth stays and only the price becomes 0, as Shown has it for a line with a
        // SecondTotal.
        Reprice(*line, 0);
        return true;
    }

    Ledger& Own;
    // Starts from the default seed unless a derived class sets another, so a run can be repeated.
    // One draw more or less changes all that follow.
    std::mt19937 Random;
};
