// Guests whose orders come from two handhelds, while the till serves others.
#pragma once

#include "bill/TrackStore.h"
#include "handheld/orders/OrderRows.h"
#include "till/Handheld.h"
#include "till/sale/RandomGuests.h"

// Runs random visits to tables through two handhelds on one till and checks that the stored bill
// agrees with the expected one kept in Own. Depending on the seed, the handhelds serve by
// themselves or slip in through Meanwhile while the inherited guests are busy at the till.
// ServeOthers draws a table and a habit until one succeeds. A habit changes a HxuOrder, gives it
// to the till and makes the same change in Own, after which CompareTable sets both side by side.
// Own.Table, AtTill and InUse are shared state: they say which table is meant, which one the till
// holds and which handheld is speaking.
class RandomTerminals : public RandomGuests {
public:
    // The modulo keeps First between 1 and 199, so that the second handheld's First + 1 still fits
    // into a byte: 99 entries in the story give 199 and 200, 100 entries start again at 1 and 2.
    RandomTerminals(Till& till, Ledger& ledger)
        : RandomGuests(till, ledger), Port(Handheld::Listen(till)),
          First(static_cast<uint8_t>(2 * (ledger.Story.size() % 100) + 1)) {}

    void DoSomething(unsigned seed) {
        // The choice comes from a generator of its own, so it depends on the seed alone and takes
        // no number from Random.
        if (std::mt19937(seed + 77)() % 2) {
            HasServed = false;
            RandomGuests::DoSomething(seed);
            if (HasServed) Own.LastSale.reset(); // others may stand above it
            return;
        }
        Random.seed(seed);
        ServeOthers(true);
        Compare();
    }

private:
    void Meanwhile() override {
        // Read before anything else, as ServeOthers changes Own.Table for a while.
        const bool mayWantMoneyBack = Own.IsAtCounterWithNothing();
        // IsServing keeps a visit from starting inside another one, which would overwrite AtTill.
        if (IsServing || Shop.Cards || mayWantMoneyBack || !OneIn(3)) return;
        HasServed = true;
        ServeOthers(false);
    }
    // Without mayPay the habits Pay, PayPart, OrderAndPay and PayDeposit decline, and another is
    // drawn. The loop comes to an end because OrderUnseen, OrderMore and IsRefused succeed
    // whenever they are drawn.
    void ServeOthers(bool mayPay) {
        IsServing = true;
        MayPay = mayPay;
        // Own.Table is borrowed for the visits, so the till's table is kept here and put back at
        // the end. The inherited guests would otherwise go on at a wrong table.
        AtTill = Own.Table;
        for (bool isDone = false; !isDone;) {
            Own.Table = 1 + Below(4);
            isDone = Own.Table == AtTill ? IsRefused() : Serve();
        }
        Own.Table = AtTill;
        IsServing = false;
    }
    // Both asking for the table and ordering blindly must be answered with Held. Nothing is
    // entered in Own, so a coffee that got through would show up as a difference later.
    bool IsRefused() {
        Tell("is in use at the till");
        const auto table = static_cast<uint16_t>(Own.Table);
        EXPECT_EQ(Hand().Ask(TableRequest, table), static_cast<int>(HxuStatus::Held));
        HxuOrder order{};
        order.Number = table;
        Handheld::Add(order, RowType::Item, SmallCoffee);
        EXPECT_EQ(Hand().Order(order), static_cast<int>(HxuStatus::Held));
        return true;
    }
    bool Serve() {
        // Taken before the habit runs: after MoveOn, which compares the target itself, this checks
        // the table they came from.
        const int table = Own.Table;
        const bool isDone = (this->*Habits[Below(std::size(Habits))])();
        if (!isDone) {
            // A habit that declined may leave an entry without orders, which would make Open
            // expect a bill at a free table.
            if (Own.Bills.contains(table) && Own.InHand().Ordered.empty()) Own.Bills.erase(table);
            return false;
        }
        CompareTable(table);
        return true;
    }
    void CompareTable(int table) {
        const TrackRecord bill = Stored(table);
        const GuestBill own = Own.Bills.contains(table) ? Own.Bills[table] : GuestBill{};
        // Quantities are summed by Pieces, since several rows of the bill can hold the same: rows
        // of 2 and 1 alike count as 3.
        std::map<Pieces, int> shown;
        for (int row = 0; row < bill.RowCount; row++)
            if (IsLine(bill, row)) shown[Shown(bill, row)] += bill.Row[row].Quantity;
        EXPECT_EQ(shown, (std::map<Pieces, int>(own.Ordered.begin(), own.Ordered.end()))) << "table " << table;
        int32_t told = 0; // to its guests
        At.Do([&] { told = Bill_Owed(bill); });
        EXPECT_EQ(told, InCoins(own.Total())) << "table " << table;
        EXPECT_EQ(bill.PaidTotal, own.Deposit) << "table " << table;
    }
    TrackRecord Stored(int table) {
        TrackRecord bill{};
        At.Do([&] {
            // A table without a stored bill yields a zeroed record, thus no rows, which matches
            // the empty GuestBill in CompareTable.
            if (!Track_Load(0, static_cast<uint16_t>(table), bill)) bill = {};
        });
        return bill;
    }

    // Draws a handheld and remembers it. Give, Say and Leave go on with that one through Same, so
    // a habit has to call Hand or Open before them.
    Handheld& Hand() { return Hands[InUse = Below(2)]; }
    Handheld& Same() { return Hands[InUse]; }
    void Give(const HxuOrder& order, uint16_t command = HXU_CMD_ORDER) { // some don't hear the answer
        Done(Same().Order(order, command));
        // Repeats the same order with a chance of 1 in 4, then 1 in 3 after each repeat. A repeat
        // must be answered with 0 too, and because Own is changed just once, an order booked twice
        // fails in CompareTable.
        for (int again = Below(4); again == 0; again = Below(3)) Done(Same().Order(order, command, true));
    }
    void Done(int answer) { EXPECT_EQ(answer, 0) << "handheld " << InUse + 1; }
    void Say(const std::string& what) { Tell(what + " (handheld " + std::to_string(InUse + 1) + ")"); }

    // Order.Row[i] belongs to Bill.Row[Rows[i]], so Line indexes Rows and Order.Row, but not
    // Bill.Row. Rows that AddDish appends come after these.
    struct Visit { // a line of the order is one of the bill
        HxuOrder Order{};
        TrackRecord Bill{};
        std::vector<uint8_t> Rows;

        int Line = 0; // the one that a guest talks about
        Pieces What{};
        HxuOrderRow& Asked() { return Order.Row[Line]; }
    };
    // Opens the table on a newly drawn handheld. With a bill, its lines come back in the order;
    // without one, the till must call the table free and the order starts empty.
    Visit Open() {
        Visit visit;
        const auto table = static_cast<uint16_t>(Own.Table);
        Handheld& hand = Hand();
        if (Own.Bills.contains(Own.Table)) {
            visit.Order = hand.Open(table);
            visit.Bill = Stored(Own.Table);
            visit.Rows = ShownRows(visit.Bill);
        } else {
            EXPECT_EQ(hand.Ask(TableRequest, table), static_cast<int>(HxuStatus::Free));
        }
        visit.Order.Number = table;
        return visit;
    }

    // Adds a dish to the order and, at the same time, to Own. The caller must give the order
    // afterwards, or the two no longer agree.
    void AddDish(HxuOrder& order) {
        constexpr uint16_t largePortion = 7;
        // Without Shop.Cards the last entry of Dishes is left out of the draw.
        const Dish& dish = Dishes[Below(std::size(Dishes) - !Shop.Cards)];
        if (dish.Item == Pair || (dish.Item == SetMenu && Shop.FoldsMenus)) return AddDish(order);
        const bool isMenu = dish.Item == SetMenu, isRibSteak = OneIn(2);
        const bool isLarge = !isMenu && dish.Item != DrinkCard && OneIn(6);
        const int count = isMenu ? 1 : 1 + Below(4), seat = Below(3);
        // The price that Own expects for one piece, surcharges included: a menu with rib steak
        // costs 600 more, which the order carries in the row of the steak and not in that of the
        // menu.
        const int32_t price = Price(dish) + (isLarge ? 300 : 0) + (isMenu && isRibSteak ? 600 : 0);
        Say("orders " + std::to_string(count) + " x " + dish.Name + (isLarge ? ", large" : "") + ", seat " +
            std::to_string(seat));
        if (isMenu) {
            uint8_t link = 1;
            // One above the highest group in the order, so a second menu isn't mixed up with the
            // first: groups 0 and 1 give 2. It starts at 1 because 0 marks rows outside a menu.
            for (const HxuOrderRow& row : order.Rows()) link = std::max<uint8_t>(link, row.LinkGroup + 1);
            const auto add = [&](RowType type, uint16_t item, uint8_t position, uint32_t amount) {
                HxuOrderRow& row = Handheld::Add(order, type, item);
                row.LinkGroup = link, row.Parts = 1, row.MenuPosition = position, row.Amount = amount;
                row.Seat = static_cast<uint8_t>(seat);
            };
            add(RowType::ComboMenu, SetMenu, 0, static_cast<uint32_t>(Price(dish)));
            add(RowType::Item, 701, 1, 0);
            add(RowType::Item, isRibSteak ? 803 : 805, 2, isRibSteak ? 600 : 0);
            add(RowType::Item, 1102, 3, 0);
        } else {
            const RowType type = dish.Item == Platter ? RowType::Menu : RowType::Item;
            HxuOrderRow& row = Handheld::Add(order, type, dish.Item, static_cast<uint16_t>(count));
            row.Seat = static_cast<uint8_t>(seat);
            // The surcharge is a row of its own right behind its dish, so nothing may be added
            // between them.
            if (isLarge) Handheld::Add(order, RowType::ItemSurcharge, largePortion);
        }
        Own.InHand().Add({dish.Item, price, price, false, seat, Shop.OtherVat && IsOnTerrace()}, count);
    }
    // The order holds just the new dishes, 1 to 3 of them, even if the table already has a bill.
    // OrderMore instead sends the known lines along.
    bool OrderUnseen() { // without asking for the table
        HxuOrder order{};
        order.Number = static_cast<uint16_t>(Own.Table);
        Hand();
        for (int more = Below(3); more >= 0; more--) AddDish(order);
        Give(order);
        Own.Send();
        return true;
    }
    bool OrderMore() {
        Visit visit = Open();
        for (int more = Below(3); more >= 0; more--) AddDish(visit.Order);
        Give(visit.Order);
        Own.Send();
        return true;
    }
    // Gives back a table that Open has taken, on the same handheld. It returns false so that a
    // habit can decline with it and another is drawn.
    bool Leave() {
        Same().Ask(LeaveTable, static_cast<uint16_t>(Own.Table));
        return false;
    }
    bool HasGuests() { return Own.Bills.contains(Own.Table) && !Own.IsEmpty(); }
    // On success the table stays open on the handheld, so the caller has to end with Give or
    // Leave. It gives nothing if the table has no guests or the drawn row isn't a line by itself.
    std::optional<Visit> ChooseLine() {
        if (!HasGuests()) return {};
        Visit visit = Open();
        visit.Line = Below(visit.Rows.size());
        const int row = visit.Rows[visit.Line];
        if (!IsLine(visit.Bill, row)) return Leave(), std::nullopt;
        visit.What = Shown(visit.Bill, row);
        return visit;
    }
    bool KeepsDeposit(int without, const Pieces& what) { // more was ordered than is paid
        const GuestBill& bill = Own.InHand();
        // The pieces are deducted at 1.3 times their price: for 2 pieces of 500 that is 1300, so
        // with a deposit of 200 the total has to be above 1500.
        return !bill.Deposit || bill.Total() - without * what.Each * 13 / 10 > bill.Deposit;
    }
    bool WantLess() {
        auto visit = ChooseLine();
        if (!visit) return false;
        HxuOrderRow& row = visit->Asked();
        const Pieces& what = visit->What;
        // At least one piece goes: of 3, between 0 and 2 are left, and 0 removes the line.
        const int count = row.Quantity, left = Below(static_cast<size_t>(count));
        const GuestBill& bill = Own.InHand();
        if (!KeepsDeposit(count - left, what) || (bill.Ordered.size() == 1 && bill.IsReopened)) return Leave();
        Say("wants only " + std::to_string(left) + " of " + std::to_string(count) + " x " + what.Of().Name);
        row.Quantity = static_cast<uint16_t>(left);
        const bool orders = OneIn(3);
        if (orders) AddDish(visit->Order);
        Give(visit->Order);
        Own.TakeBack(what, count - left);
        if (orders) Own.Send();
        return true;
    }
    bool WantMore() {
        auto visit = ChooseLine();
        if (!visit) return false;
        HxuOrderRow& row = visit->Asked();
        const Pieces& what = visit->What;
        // Menus, parts of menus and pieces with a reduced price are left alone, since raising the
        // quantity would be more than adding equal pieces.
        if (row.Type != RowType::Item || row.LinkGroup || what.Each != what.Worth) return Leave();
        const int more = 1 + Below(3);
        Say("wants " + std::to_string(more) + " more of " + std::to_string(row.Quantity) + " x " + what.Of().Name);
        row.Quantity += static_cast<uint16_t>(more);
        Give(visit->Order);
        Pieces now = what;
        now.IsSent = false;
        Own.InHand().Add(now, more);
        // Added at the old price, the new pieces may be cheaper than today's: 2 more at 250
        // instead of 300 add 100 here.
        Own.TakenBack += more * std::max(Price(what.Of()) - what.Worth, 0); // they cost what the others do
        Own.Send();
        return true;
    }
    bool ChangePlace() {
        auto visit = ChooseLine();
        if (!visit) return false;
        HxuOrderRow& row = visit->Asked();
        const Pieces& what = visit->What;
        if (row.Type != RowType::Item || row.LinkGroup) return Leave();
        Pieces now = what;
        now.Seat = Below(3);
        Say("gives " + std::to_string(row.Quantity) + " x " + what.Of().Name + " to seat " + std::to_string(now.Seat));
        row.Seat = static_cast<uint8_t>(now.Seat);
        const int count = row.Quantity;
        Give(visit->Order);
        // The seat is part of what tells Pieces apart, so they are taken out under the old one and
        // put in under the new. If the same seat is drawn, the two cancel out.
        Own.InHand().Add(what, -count);
        Own.InHand().Add(now, count);
        return true;
    }
    bool OrderAndPay() { // at once
        if (!MayPay || (HasGuests() && !Own.InHand().Prepaid.empty())) return false;
        Visit visit = Open();
        AddDish(visit.Order);
        Say("pays at once");
        Handheld::Add(visit.Order, RowType::Document, Receipt);
        Give(visit.Order);
        Own.Pay(Own.InHand().ToPay());
        return true;
    }
    // Halves the price of a whole line by sending an amount for it.
    bool GetPrice() {
        auto visit = ChooseLine();
        if (!visit) return false;
        HxuOrderRow& row = visit->Asked();
        const Pieces& what = visit->What;
        const int32_t price = what.Of().Price / 2;
        // The last test lets through just pieces at their list price that halve evenly: 250 gives
        // 125 and passes, 255 gives 127 and fails as 254 isn't 255. Large portions cost more than
        // listed and fail too.
        if (row.Type != RowType::Item || what.Item == DrinkCard || what.Each != what.Worth || what.Worth != 2 * price)
            return Leave();
        const int count = row.Quantity;
        if (IsPromoted(what.Item) || !KeepsDeposit(count, what)) return Leave();
        Say("pays half for " + std::to_string(count) + " x " + what.Of().Name);
        // The amount is that of the line and not of a piece: 3 at 125 make 375. The same sum is
        // what the guests save, hence TakenBack below.
        row.Amount = static_cast<uint32_t>(count * price);
        Give(visit->Order);
        Own.TakenBack += count * price;
        Pieces now = what;
        now.Worth = now.Each = price;
        Own.InHand().Add(what, -count);
        Own.InHand().Add(now, count);
        return true;
    }
    bool PayDeposit() {
        constexpr int32_t deposit = 200;
        // The total must be above the deposit, so something is left to pay.
        if (!HasGuests() || !MayPay || Own.InHand().Deposit || Own.InHand().Total() <= deposit) return false;
        if (!Own.InHand().Prepaid.empty() || Own.InHand().OfCards()) return false;
        HxuOrder order{};
        order.Number = static_cast<uint16_t>(Own.Table);
        Handheld::Add(order, RowType::Payment, Cash).Amount = deposit;
        Hand();
        Say("pays 2,00 in advance");
        Give(order);
        Own.InHand().Deposit = deposit;
        return true;
    }
    bool GetGift() {
        auto visit = ChooseLine();
        if (!visit) return false;
        const Pieces& what = visit->What;
        const int count = visit->Asked().Quantity;
        if (what.Item == DrinkCard || what.Each != what.Worth || !KeepsDeposit(count, what)) return Leave();
        Say("needn't pay " + std::to_string(count) + " x " + what.Of().Name);
        const uint8_t menu = visit->Asked().LinkGroup;
        // A gift from a menu marks the rows of its whole group. Without the test for menu, group 0
        // would mark the rows that belong to no menu.
        for (HxuOrderRow& row : visit->Order.Row) row.SecondTotal |= menu && row.LinkGroup == menu;
        visit->Asked().SecondTotal = 1;
        Give(visit->Order);
        Pieces now = what;
        // Worth keeps the old price while Each becomes 0, which is how later habits recognise a
        // reduced piece and decline.
        now.Each = 0;
        Own.InHand().Add(what, -count);
        Own.InHand().Add(now, count);
        return true;
    }
    bool AskForBill() {
        if (!HasGuests()) return false;
        HxuOrder order{};
        order.Number = static_cast<uint16_t>(Own.Table);
        if (OneIn(2)) {
            Visit visit = Open();
            Say("reads what they owe");
            // With CloseBill a row's quantity is what stays behind, so 0 puts the whole line on
            // the document. This has to come before Add, or the document's own row would be zeroed
            // as well.
            for (HxuOrderRow& row : visit.Order.Row) row.Quantity = 0;
            Handheld::Add(visit.Order, RowType::Document, PreBill);
            Give(visit.Order, CloseBill);
        } else {
            Hand();
            Say("is told what they owe");
            Handheld::Add(order, RowType::Document, PreBill);
            Give(order);
        }
        // Reading the bill leaves the orders as they are, so this mark is the one change in Own.
        Own.InHand().WasRead = true;
        return true;
    }
    bool Pay() {
        if (!HasGuests() || !MayPay) return false;
        const Visit visit = Open();
        Say("pays in cash");
        Done(Same().Pay(visit.Order));
        const int32_t deposit = Own.InHand().Deposit;
        // The deposit is taken off before the cards and added again for Own.Pay: of 1000 with 200
        // deposited 800 are due, cards that cover 300 leave 500, and 700 is passed on.
        int32_t due = Own.InHand().ToPay() - deposit;
        for (const auto& [card, amount] : Own.TakenFromCards(due)) due -= amount;
        Own.Pay(due + deposit);
        return true;
    }
    bool PayPart() {
        if (!HasGuests() || !MayPay) return false;
        const GuestBill& bill = Own.InHand();
        if (!bill.Prepaid.empty() || bill.Deposit || bill.OfCards() || bill.HasOffer() || bill.Drunk() == 0)
            return false;
        Visit visit = Open();
        GuestBill part;
        for (size_t line = 0; line < visit.Rows.size(); line++) {
            const int at = visit.Rows[line];
            HxuOrderRow& row = visit.Order.Row[line];
            if (!IsLine(visit.Bill, at) || row.LinkGroup || row.Type == RowType::Menu || OneIn(2)) continue;
            // Of a line of 3, for example, 2 go into part and are paid, and the row is sent with
            // the 1 that stays.
            const int pieces = 1 + Below(row.Quantity);
            part.Add(Shown(visit.Bill, at), pieces);
            row.Quantity -= static_cast<uint16_t>(pieces);
        }
        // The draw may have skipped all lines. The table is open by now, so it must be given back.
        if (part.Ordered.empty()) return Leave();
        Say("has some who pay" + part.Text());
        Handheld::Add(visit.Order, RowType::Document, Receipt);
        Give(visit.Order, CloseBill);
        Own.PayApart(part);
        return true;
    }
    bool MoveOn() {
        if (!HasGuests()) return false;
        const int target = 1 + Below(4);
        if (target == Own.Table || !Own.MayJoin(target)) return false;
        Handheld& hand = Hand();
        Say("goes to table " + std::to_string(target));
        const auto from = static_cast<uint16_t>(Own.Table), to = static_cast<uint16_t>(target);
        // A table in use at the till can't be joined. The guests stay where they are, and Serve
        // then checks that their bill is unchanged.
        if (target == AtTill) {
            EXPECT_EQ(hand.Move(from, to), static_cast<int>(HxuStatus::NotFound));
            return true;
        }
        Done(hand.Move(from, to));
        Own.MoveTo(target);
        CompareTable(target);
        return true;
    }

    using Habit = bool (RandomTerminals::*)();
    // Serve draws evenly from the entries, so a habit listed three times comes up three times as
    // often: OrderMore and WantLess have 3 chances in 17, the others 1. The size must match the
    // list, as a missing entry would be a null pointer.
    static const Habit Habits[17];

    // Port and First must stay declared above Hands, whose initialisers read them; members are set
    // up in the order of declaration.
    const uint16_t Port;
    const uint8_t First; // they count their orders anew
    Handheld Hands[2] = {{Port, First, 1}, {Port, static_cast<uint8_t>(First + 1), 1}};
    int InUse = 0, AtTill = 0;
    bool IsServing = false, MayPay = false, HasServed = false;
};

// Reordering the entries changes which habit a given seed leads to, so a failure noted by its seed
// would no longer replay.
inline constexpr RandomTerminals::Habit RandomTerminals::Habits[17] = {
    &RandomTerminals::OrderUnseen, &RandomTerminals::OrderMore,   &RandomTerminals::OrderMore,
    &RandomTerminals::OrderMore,   &RandomTerminals::WantLess,    &RandomTerminals::WantLess,
    &RandomTerminals::WantLess,    &RandomTerminals::GetGift,     &RandomTerminals::AskForBill,
    &RandomTerminals::Pay,         &RandomTerminals::PayPart,     &RandomTerminals::MoveOn,
    &RandomTerminals::WantMore,    &RandomTerminals::ChangePlace, &RandomTerminals::OrderAndPay,
    &RandomTerminals::PayDeposit,  &RandomTerminals::GetPrice};
