// Guests who do what comes into their minds, and tell a ledger.
#pragma once

#include "data/bill/Rows.h"
#include "till/Ledger.h"
#include "till/Serving.h"
#include "zones/Screens.h"
#include "zones/SplitKeys.h"

#include <random>

class RandomGuests : public Serving {
public:
    RandomGuests(Till& till, Ledger& ledger) : Serving(till), Own(ledger) {}

    void DoSomething(unsigned seed) {
        Random.seed(seed);
        for (bool isDone = false; !isDone;) {
            int chance = Below(100);
            const Habit* habit = Habits;
            while (chance >= habit->Chance) chance -= (habit++)->Chance;
            isDone = (this->*habit->Do)();
        }
        Compare();
    }
    void GoOn() { // after a start. A table of which nothing is new isn't in hand any more
        if (Own.Table != Bill().Number) Post(Command::Track, static_cast<uint16_t>(Own.Table));
        Compare();
    }
    void EndOrder() {
        if (!Send()) Pay();
        Compare();
    }

private:
    struct Habit {
        int Chance;                 // in a hundred
        bool (RandomGuests::*Do)(); // false: not now
    };
    static const Habit Habits[];

    void Compare() {
        std::map<Pieces, int> shown;
        for (int row = 0; row < Bill().RowCount; row++)
            if (IsLine(row)) shown[Shown(row)] += Bill().Row[row].Quantity;
        const GuestBill& bill = Own.InHand();
        EXPECT_EQ(shown, (std::map<Pieces, int>(bill.Ordered.begin(), bill.Ordered.end())));
        EXPECT_EQ(Bill().RunningTotal, bill.Total(Shop.HappyHour && Own.Table != Ledger::Counter)); // there it waits
        EXPECT_EQ(Bill().PaidTotal, bill.Deposit);
        EXPECT_EQ(+Bill().Number, Own.Table);
        EXPECT_TRUE(At.Screen() == Screens::Sales && !At.HasBox()) << testing::PrintToString(At.Texts());
    }

    bool IsLine(int row) {
        const TrackRow& line = Bill().Row[row];
        const bool isPart = Is(line, RowType::Item) && (line.LinkGroup || MenuNumber(line) || line.Attached);
        return ItemRows(line) && !isPart;
    }
    Pieces Shown(int row) { // with its modifiers, supplements and discounts
        const TrackRow& line = Bill().Row[row];
        int32_t worth = Row_Worth(line), total = line.SecondTotal ? 0 : worth;
        for (int i = 0, end = EndOfRun(Bill(), row, AttachedRows); i < Bill().RowCount; i++) {
            const TrackRow& more = Bill().Row[i];
            const bool isPart = line.LinkGroup && more.LinkGroup == line.LinkGroup;
            if (i == row || !(isPart || (i > row && i < end)) || Is(more, RowType::Promotion)) continue;
            const int32_t amount = (AddingRows + ItemRows)(more) ? Row_Worth(more) : -Row_Worth(more);
            if ((ModifierRows + ItemRows)(more)) worth += amount;
            if (!line.SecondTotal) total += amount;
        }
        const auto isCooked = [&](const TrackRow& part) {
            return Is(part, RowType::Item) && part.LinkGroup == line.LinkGroup && MenuNumber(part) == MenuNumber(line);
        };
        const bool isSent = Bill().Row[FindRow(Bill(), isCooked, row)].Sent;
        return {line.Item, worth / line.Quantity, total / line.Quantity, isSent, line.Seat};
    }

    bool OneIn(size_t count) { return Below(count) == 0; }
    int Below(size_t count) { return static_cast<int>(Random() % count); }
    void Tell(const std::string& what) {
        Own.Story += (Own.Table ? "Table " + std::to_string(Own.Table) : "Counter") + ' ' + what + '\n';
    }

    struct Line {
        int Row, Count;
        Pieces What;
        std::string Text;
    };
    std::optional<Line> Choose() { // one that can be seen
        constexpr int seen = 9;
        if (Own.IsEmpty()) return {};
        const int row = Bill().ViewTop + Below(std::min(Bill().RowCount - Bill().ViewTop, seen));
        if (!IsLine(row)) return {};
        const int count = Bill().Row[row].Quantity;
        return Line{row, count, Shown(row), std::to_string(count) + " x " + Shown(row).Of().Name};
    }
    void Touch(const Line& line) { TouchLine(line.Row - Bill().ViewTop); }
    void Change(const Line& line, const Pieces& now) {
        Own.InHand().Add(line.What, -line.Count);
        Own.InHand().Add(now, line.Count);
    }
    void Reprice(const Line& line, int32_t each) {
        Pieces now = line.What;
        now.Each = each;
        Change(line, now);
    }

    bool StaysAbove(int32_t deposit, const Line& withoutIt) {
        return deposit == 0 || Own.InHand().Total() - withoutIt.Count * withoutIt.What.Each > deposit;
    }

    bool Order() {
        constexpr uint16_t largePortion = 7;
        const Dish& dish = Dishes[Below(std::size(Dishes))];
        const bool isMenu = dish.Item == SetMenu, isLarge = OneIn(6), isRibSteak = OneIn(2);
        const bool isCheap = !isMenu && !isLarge && dish.Item != Platter && dish.Item != Pair &&
                             !IsPromoted(dish.Item) && OneIn(8); // by another price list
        const int32_t price = dish.Price / (isCheap ? 2 : 1) + (isLarge ? 300 : 0) + (isMenu && isRibSteak ? 600 : 0);
        const int count = isMenu ? 1 : std::max(1, Below(8) - 2), seat = Own.Table == Ledger::Counter ? 0 : Below(3);
        if (seat) Sit(seat);
        Tell("orders " + std::to_string(count) + " x " + dish.Name + (isLarge ? ", large" : "") +
             (isCheap ? ", cheap" : ""));
        if (isCheap) Post(Command::PriceList, 2);
        if (count > 1) Type(std::to_string(count));
        Post(Command::Item, dish.Item);
        if (dish.Item == Pair) At.TouchText("Faisselle"), At.TouchText("flottante");
        if (isMenu) {
            for (const uint32_t part : {701, isRibSteak ? 803 : 805}) At.TouchKey(Command::Item, part);
            if (isLarge) At.TouchKey(Command::Modifier), At.TouchKey(Command::Modifier, largePortion);
            At.TouchKey(Command::Item, 1102);
            At.TouchKey(Command::Done);
        }
        if (seat) Sit(0);
        if (isLarge && !isMenu) Post(Command::Modifier, largePortion); // still his
        Own.InHand().Add({dish.Item, price, price, false, seat}, count);
        if (isCheap) Post(Command::PriceList, 1);
        return true;
    }
    void Sit(int seat) {
        Tell("is asked for seat " + std::to_string(seat));
        Type(std::to_string(seat));
        Post(Command::Seat);
    }
    bool ChangeSeat() {
        const auto line = Choose();
        if (!line || Own.Table == Ledger::Counter) return false;
        Pieces now = line->What;
        now.Seat = Below(3);
        Tell("gives " + line->Text + " to seat " + std::to_string(now.Seat));
        Touch(*line);
        Type(std::to_string(now.Seat));
        Post(Command::Seat);
        Change(*line, now);
        return true;
    }
    bool TakeBack() {
        const auto line = Choose();
        if (!line || !StaysAbove(Own.InHand().Deposit, *line)) return false;
        const bool isMenuOfTable =
            Own.Table != Ledger::Counter && !Is(Bill().Row[line->Row], RowType::Item); // no full void
        if (Own.InHand().Ordered.size() == 1 && (isMenuOfTable || Own.InHand().IsReopened)) return false;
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
        const auto line = Choose();
        if (!line || !StaysAbove(Own.InHand().Deposit, *line) || line->What.Each != line->What.Worth) return false;
        if (line->What.Worth < line->What.Of().Price || IsPromoted(line->What.Item)) return false;
        if (Own.InHand().WasRead) return false; // the report tells of a late discount as of something taken back
        const int percent = OneIn(2) ? 10 : 50;
        Tell("gets " + std::to_string(percent) + " % off " + line->Text);
        Touch(*line);
        Type(std::to_string(percent));
        Post(Command::PercentDiscount, 4);
        Reprice(*line, line->What.Worth - line->What.Of().Price * percent / 100); // a modifier is paid in full
        return true;
    }
    bool GetPrice() {
        const auto line = Choose();
        if (!line || !StaysAbove(Own.InHand().Deposit, *line) || line->What.Each != line->What.Worth) return false;
        const int32_t price = line->What.Of().Price / 2;
        if (line->What.Worth != 2 * price || IsPromoted(line->What.Item)) return false;
        Tell("pays half for " + line->Text);
        Touch(*line);
        Type(std::to_string(price));
        Post(Command::Price);
        Post(Command::Done);
        Own.TakenBack += line->Count * price;
        Pieces now = line->What;
        now.Worth = now.Each = price;
        Change(*line, now);
        return true;
    }
    static bool IsPromoted(uint16_t item) { return Shop.HappyHour && (item == SmallCoffee || item == Lemonade); }
    bool GetGift() {
        constexpr Point firstReason{575, 125};
        const auto line = Choose();
        if (!line || !StaysAbove(Own.InHand().Deposit, *line) || line->What.Each != line->What.Worth) return false;
        Tell("needn't pay " + line->Text);
        Touch(*line);
        Post(Command::Offer);
        At.TouchAt(firstReason);
        Reprice(*line, 0);
        return true;
    }
    bool Send() {
        if (Own.Table == Ledger::Counter) return false;
        Tell("has ordered");
        At.TouchKey(Command::Done);
        Own.Send();
        Own.Leave();
        return true;
    }
    bool AskForBill() {
        if (Own.Table == Ledger::Counter || Own.IsEmpty() || Own.InHand().HasOffer()) return false;
        Tell("asks for the bill");
        At.TouchKey(Command::Document, PreBill);
        Own.InHand().WasRead = true;
        Own.Send();
        Own.Leave();
        return true;
    }
    bool GoToTable() { // with what is in hand
        const int table = 1 + Below(4);
        const bool isPaid = Own.InHand().Deposit || (Own.Bills.contains(table) && Own.Bills[table].Deposit);
        if (table == Own.Table || (isPaid && !Own.IsEmpty())) return false;
        Tell("goes to table " + std::to_string(table));
        Post(Command::Track, static_cast<uint16_t>(table));
        if (!Own.IsEmpty()) At.Answer(true);
        Own.MoveTo(table);
        return true;
    }
    bool PayDeposit() {
        constexpr int32_t deposit = 200;
        if (Own.Table == Ledger::Counter || Own.InHand().Deposit || Own.InHand().Total() <= deposit) return false;
        Tell("pays 2,00 in advance");
        Type(std::to_string(deposit));
        At.TouchKey(Command::Payment, Cash);
        Own.InHand().Deposit = deposit;
        return Send();
    }
    bool Pay() {
        if (Own.IsEmpty()) return false;
        const int32_t deposit = Own.InHand().Deposit, due = Own.InHand().Total() - deposit;
        const struct {
            const char* What;
            int32_t Typed;
            uint32_t With;
            int32_t InCash;
        } ways[] = {{"pays in cash", 0, Cash, due},
                    {"pays with a note", due + 500, Cash, due},
                    {"pays by card", 0, Card, 0},
                    {"pays 1,00 by card", 100, Card, due - 100}};
        const auto& way = ways[due > 100 ? Below(std::size(ways)) : 0];
        Tell(way.What);
        if (way.Typed) Type(std::to_string(way.Typed));
        if (due) At.TouchKey(Command::Payment, way.With);
        At.TouchKey(Command::Document, Receipt);
        Own.Pay(way.InCash + deposit);
        return true;
    }
    bool PayLess() { // with a discount on all, or as a regular. What was read before is told as taken back
        constexpr uint16_t regular = 12;
        GuestBill& bill = Own.InHand();
        if (bill.Total() == 0 || bill.Deposit || bill.IsReopened || bill.WasRead) return false;
        const int percent = OneIn(2) ? 5 : 10;
        Tell("gets " + std::to_string(percent) + " % off the bill");
        if (percent == 5) {
            Post(Command::Customer, regular);
        } else {
            Post(Command::Subtotal);
            Type("10");
            Post(Command::PercentDiscount, 4);
        }
        bill.Saved = (bill.Total() * percent + 50) / 100;
        if (Shop.VatOnTop) { // each rate has its own cent
            EXPECT_LE(std::abs(Bill().RunningTotal - bill.Total()), 1);
            bill.Saved += bill.Total() - Bill().RunningTotal;
        }
        return Pay();
    }
    bool PayInParts() {
        const GuestBill& bill = Own.InHand();
        if (Own.Table == Ledger::Counter || bill.Total() == 0 || bill.Deposit || !bill.IsAllSent()) return false;
        const int parts = OneIn(2) ? 2 : 5;
        if (bill.Total() % parts) return false; // a cent over
        Tell("pays in " + std::to_string(parts) + " parts");
        Type(std::to_string(parts));
        At.TouchKey(Command::Store);
        for (int part = 0; part < parts; part++) At.TouchText("Receipt");
        Own.PayInParts(parts);
        return true;
    }
    bool Divide() { // one piece of some lines: whoever had them pays, sits down elsewhere, or changes his mind
        const GuestBill& bill = Own.InHand();
        if (Own.Table == Ledger::Counter || bill.Total() == 0 || bill.Deposit || bill.IsReopened) return false;
        if (!bill.IsAnySent() || bill.HasOffer()) return false; // it is no table's yet
        At.TouchKey(Command::Store);
        Own.Send();
        const GuestBill part = OneIn(3) ? TakeSeat() : TakeApart();
        const int table = 1 + Below(4);
        const bool maySit = table != Own.Table && !(Own.Bills.contains(table) && Own.Bills[table].Deposit);
        if (part.Ordered.empty() || OneIn(4)) {
            Tell("thinks of dividing the bill");
        } else if (maySit && OneIn(3)) {
            Tell("loses some guests to table " + std::to_string(table) + part.Text());
            Type(std::to_string(table));
            At.TouchButton(SplitKeys::ToTable);
            if (At.HasBox()) At.Answer(true);
            Own.MoveApart(part, table);
        } else {
            Tell("has some who pay" + part.Text());
            At.TouchButton(SplitKeys::Document);
            Own.PayApart(part);
        }
        if (At.Screen() == Screens::TableSplit) At.TouchButton(SplitKeys::Leave);
        return true;
    }
    bool ShareBottle() {
        const auto line = Choose();
        const GuestBill& bill = Own.InHand();
        const bool isBottle = line && line->What.Item == Bottle && line->Count == 1 && line->What.Each;
        if (!isBottle || Own.Table == Ledger::Counter || bill.Deposit || bill.IsReopened) return false;
        if (!bill.IsAllSent() || bill.HasOffer()) return false;
        const int guests = OneIn(2) ? 2 : 5;
        Tell("has " + std::to_string(guests) + " who share " + line->Text);
        const int row = line->Row;
        At.TouchKey(Command::Store);
        TouchLine(row);
        Type(std::to_string(guests));
        At.TouchButton(SplitKeys::Portions);
        for (int guest = 0; guest < guests; guest++) {
            if (guest) TouchLine(row);
            At.TouchButton(SplitKeys::MoveToPart);
            At.TouchButton(SplitKeys::Document);
        }
        Own.PayShared(line->What, guests);
        if (At.Screen() == Screens::TableSplit) At.TouchButton(SplitKeys::Leave);
        return true;
    }
    GuestBill TakeSeat() {
        constexpr uint16_t confirm = 200;
        std::map<int, GuestBill> seats;
        for (const auto& [pieces, count] : Own.InHand().Ordered)
            if (pieces.Seat) seats[pieces.Seat].Add(pieces, count);
        if (seats.empty()) return {};
        const int chosen = Below(seats.size());
        const auto seat = std::next(seats.begin(), chosen);
        if (OneIn(2)) {
            Type(std::to_string(seat->first));
            At.TouchButton(SplitKeys::Seat);
            At.TouchButton(SplitKeys::MoveToPart);
        } else {
            At.TouchButton(SplitKeys::Seat);
            At.TouchButton(static_cast<uint16_t>(chosen));
            At.TouchButton(confirm);
        }
        return seat->second;
    }
    GuestBill TakeApart() {
        constexpr int seen = 9;
        GuestBill part;
        bool hasMenu = false;
        for (int row = 0; row < std::min<int>(Bill().RowCount, seen); row++) {
            const bool isMenu = Is(Bill().Row[row], RowType::ComboMenu);
            if (!IsLine(row) || (isMenu && (hasMenu || Bill().Row[row].Quantity > 1)) || OneIn(2)) continue;
            hasMenu |= isMenu;
            TouchLine(row);
            part.Add(Shown(row), 1);
        }
        if (!part.Ordered.empty()) At.TouchButton(SplitKeys::MoveToPart);
        return part;
    }
    bool PayOneByOne() { // at the counter
        if (!Own.IsAtCounterWithNothing()) return false;
        Tell("pays for each guest alone");
        Order();
        Post(Command::Seat);
        if (OneIn(2)) Complain();
        for (int guest = Below(3); guest >= 0; guest--) {
            if (OneIn(3)) Order();
            Tell("has a guest who pays");
            guest ? Post(Command::Seat) : At.TouchKey(Command::Document, Receipt);
            Own.Pay(Own.InHand().Total());
            if (guest) Order();
        }
        Own.LastSale.reset(); // it is one of several
        return true;
    }
    bool ChooseLastSale() {
        if (!Own.LastSale || !Own.IsAtCounterWithNothing()) return false;
        Post(Command::Bills);
        At.TouchText(Stringx("|E", {Own.LastSale->Bill.Total()}).View()); // it is the first one
        return true;
    }
    bool ReturnAll() {
        if (!ChooseLastSale()) return false;
        Tell("wants his money back");
        At.TouchButton(JournalBrowserZones::Mark);
        At.TouchText("Client parti");
        At.TouchButton(ListSelectionZones::Ok);
        At.Touch(JournalBrowserZones::Back);
        Own.GiveBack();
        return true;
    }
    bool StayLonger() {
        const int table = 1 + Below(4);
        if (Own.Bills.contains(table) || !Own.LastSale || Own.LastSale->Bill.Saved) return false;
        if (Own.LastSale->Bill.HasOffer() || !ChooseLastSale()) return false;
        Tell("has paid, and sits down at table " + std::to_string(table));
        At.TouchButton(JournalBrowserZones::Reopen);
        At.Type(std::to_string(table) + '\r');
        Own.Reopen(table);
        return true;
    }
    bool Practise() {
        if (!Own.IsAtCounterWithNothing()) return false;
        Tell("has a waiter who practises");
        Post(Command::Flag);
        Post(Command::Item, Dishes[0].Item);
        Post(Command::Document, PracticeReceipt);
        return true;
    }

    Ledger& Own;
    std::mt19937 Random;
};

inline constexpr RandomGuests::Habit RandomGuests::Habits[] = {
    {24, &RandomGuests::Order},     {1, &RandomGuests::GetPrice},    {9, &RandomGuests::TakeBack},
    {2, &RandomGuests::EraseAll},   {2, &RandomGuests::ChangeSeat},  {2, &RandomGuests::PayOneByOne},
    {3, &RandomGuests::Complain},   {2, &RandomGuests::GetGift},     {12, &RandomGuests::Send},
    {5, &RandomGuests::AskForBill}, {13, &RandomGuests::GoToTable},  {2, &RandomGuests::PayDeposit},
    {7, &RandomGuests::Pay},        {2, &RandomGuests::PayLess},     {3, &RandomGuests::PayInParts},
    {5, &RandomGuests::Divide},     {2, &RandomGuests::ShareBottle}, {1, &RandomGuests::ReturnAll},
    {2, &RandomGuests::StayLonger}, {1, &RandomGuests::Practise},
};
