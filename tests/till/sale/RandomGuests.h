// Guests who do what comes into their minds, and tell a ledger.
#pragma once

#include "MealVouchers.h"
#include "till/CustomerDesk.h"
#include "till/TableHand.h"
#include "till/sale/RandomOrders.h"
#include "zones/CardBalanceZones.h"
#include "zones/CustomerAccountZones.h"
#include "zones/SplitKeys.h"
#include "zones/TenderZones.h"

#include <numeric>

// Each habit does one thing at the till and books the same in the ledger. It gives false when it
// can't be done now, which is best found out before a key is touched, as another habit is drawn
// then.
class RandomGuests : public RandomOrders {
public:
    using RandomOrders::RandomOrders;

    // Seeded anew for each step, so a step draws from the same numbers when others before it are
    // left out. Habits are drawn until one can be done.
    void DoSomething(unsigned seed) {
        Random.seed(seed);
        for (bool isDone = false; !isDone;) {
            // The chances in Habits add up to 149, the last two of them, which are about courses,
            // to 12. Whoever changes the table must change both numbers here.
            int chance = Below(Shop.Courses ? 149 : 137);
            const Habit* habit = Habits;
            while (chance >= habit->Chance) chance -= (habit++)->Chance;
            isDone = (this->*habit->Do)();
        }
        Compare();
    }
    // Brings the ledger and the till together after a start. If the ledger's table isn't in hand
    // any more, it is called up again.
    void GoOn() { // after a start. A table of which nothing is new isn't in hand any more
        const bool isInHand = Own.Table == TableInHand();
        Own.InHand().IsNew &= !isInHand;
        if (!isInHand) Post(Command::Track, static_cast<uint16_t>(Own.Table));
        std::erase_if(Own.InHand().Prepaid, [&](uint16_t card) { // one that was just read is read again
            return !AnyRow(Bill(), [&](auto& row) { return Payment_IsCard(row) && row.Item == card; });
        });
        Compare();
    }
    // Sends what is in hand or, where that can't be done, has it paid. Then the other waiter's
    // sale at the counter is paid too. With nothing in hand, CompareBooks can go on to the checks
    // it otherwise leaves out.
    void EndOrder() {
        if (!Send()) Pay();
        if (Own.Bills.contains(Ledger::OfColleague) && ChangeWaiter()) Pay();
        Compare();
    }

private:
    struct Habit {
        int Chance;                 // in a hundred
        bool (RandomGuests::*Do)(); // false: not now
    };
    static const Habit Habits[];

    bool ChangeWaiter() { // who has a sale of his own at the counter
        if (Own.Table != Ledger::Counter || (Shop.HappyHour && !Own.IsEmpty())) return false;
        Tell("is left to the other waiter");
        Own.ChangeWaiter();
        Post(Command::Operator, Own.Waiter);
        return true;
    }
    bool AskForBill() {
        if (Own.Table == Ledger::Counter || Own.IsEmpty()) return false;
        Tell("asks for the bill");
        At.TouchKey(Command::Document, PreBill);
        // Set while the bill is still in hand; after Leave, InHand() is another one. PayLess looks
        // at it later.
        Own.InHand().WasRead = true;
        Own.Send();
        Own.Leave();
        return true;
    }
    bool GoToTable() { // with what is in hand
        const int table = 1 + Below(4);
        const auto mayGo = [&] { return Own.IsEmpty() || Own.MayJoin(table); };
        if (table == Own.Table || !mayGo()) return false;
        if (Shop.Courses && !Own.InHand().IsAllSent()) return false; // what waits there would pass for ordered
        const BillState lastTyped = Own.Table == Ledger::Counter ? BillState::Recalled : BillState::Opened;
        const bool isFirstOrder = Bill().State <= lastTyped && !Own.IsEmpty(); // it costs what it does there
        // Tables 3 and 4 have their own price list, so a first order doesn't cross between them
        // and the others.
        if (Shop.Terrace && isFirstOrder && (Own.Table >= 3) != (table >= 3)) return false;
        Tell("goes to table " + std::to_string(table));
        if (!mayGo()) return true; // a handheld was quicker
        Post(Command::Track, static_cast<uint16_t>(table));
        if (!Own.IsEmpty()) At.Answer(true);
        Own.MoveTo(table);
        return true;
    }
    bool PayDeposit() {
        constexpr int32_t deposit = 200;
        // The bill must come to more than the deposit, so something is left to pay in the end.
        if (Own.Table == Ledger::Counter || Own.InHand().Deposit || Own.InHand().Total() <= deposit) return false;
        if (!Own.InHand().Prepaid.empty()) return false; // his card pays first
        Tell("pays 2,00 in advance");
        Type(std::to_string(deposit));
        At.TouchKey(Command::Payment, Cash);
        Own.InHand().Deposit = deposit;
        return Send();
    }
    // Pays all that is in hand. A deposit and the cards read before go off first; what is left
    // decides how it can be paid, and the ledger is told how much of it was cash.
    bool Pay() {
        if (Own.IsEmpty()) return false;
        const int32_t deposit = Own.InHand().Deposit;
        int32_t due = Own.InHand().ToPay() - deposit;
        if (Shop.Slips && deposit == 0 && due > 0 && OneIn(3)) return PayWithVoucher();
        for (const auto& [card, amount] : Own.TakenFromCards(due)) due -= amount;
        const struct {
            const char* What;
            int32_t Typed;
            uint32_t With;
            // What stays in the drawer, not what is typed: for 850 the note is 1350 and 500 goes
            // back; with 100 by card, 750 is cash.
            int32_t InCash;
        } ways[] = {{"pays in cash", 0, Cash, due},
                    {"pays with a note", due + 500, Cash, due},
                    {"pays by card", 0, Card, 0},
                    {"pays 1,00 by card", 100, Card, due - 100}};
        // Up to 1,00 there is nothing to split, so he pays in cash. With 0 due no payment key is
        // touched at all.
        const auto& way = ways[due > 100 ? Below(std::size(ways)) : 0];
        Tell(way.What);
        if (way.Typed) Type(std::to_string(way.Typed));
        if (due) At.TouchKey(Command::Payment, way.With);
        if (way.Typed == 100 && !Own.InHand().Prepaid.empty()) At.TouchKey(Command::Payment, Cash);
        GetReceipt();
        // The deposit came earlier, but the ledger's Drawer gets it here, with the payment.
        Own.Pay(way.InCash + deposit);
        return true;
    }
    void GetReceipt() { // or what his office wants
        constexpr uint16_t invoice = 3, businessMeal = 4, townHall = 14;
        // After a discount he gets a plain receipt. Otherwise two of six wishes are for other
        // papers, and the customer of an invoice is named before it is printed.
        const int wish = Own.InHand().Saved ? 0 : Below(6);
        if (wish == 1) {
            Tell("wants an invoice");
            Post(Command::Customer, townHall);
            Post(Command::Document, invoice);
        } else if (wish == 2) {
            Tell("wants a note of the meal");
            Post(Command::Document, businessMeal);
        } else {
            At.TouchKey(Command::Document, Receipt);
        }
    }
    bool PayWithVoucher() { // of 5,00, and the rest in cash
        constexpr int32_t worth = 500;
        GuestBill& bill = Own.InHand();
        // With SlipsLower a slip takes its 5,00 off the bill instead of paying a part, so it needs
        // more than 10,00 of drinks and no other saving. Otherwise it counts as a payment.
        const bool isOfShop = OneIn(2) && (!Shop.SlipsLower || (bill.Drunk() > 2 * worth && !bill.Saved));
        Tell(isOfShop ? "pays with a slip" : "pays with a meal voucher");
        // Each meal voucher of the evening gets a new number.
        At.Type("$" + (isOfShop ? "1900000005007" : VoucherCode(++Own.MealVouchers, worth, 2)) + "\r");
        if (isOfShop && Shop.SlipsLower) {
            bill.Saved += worth;
            Own.Pay(bill.ToPay());
        } else {
            Own.PayWithVoucher(worth);
        }
        At.TouchKey(Command::Document, Receipt);
        return true;
    }
    bool PayLater() {
        constexpr uint16_t onAccount = 12;
        // Read before Own.Pay, after which another bill is in hand.
        const int32_t due = Own.InHand().ToPay();
        if (due == 0 || !Own.InHand().Prepaid.empty() || Own.InHand().Deposit) return false;
        Tell("has it put on account");
        Post(Command::Customer, Firm);
        Post(Command::Document, onAccount);
        // Nothing comes into the drawer. This also makes the LastSale in which the next line notes
        // the debt.
        Own.Pay(0);
        Own.Charged += Own.LastSale->OnAccount = due;
        return true;
    }
    bool PayDebt() { // some of it
        constexpr int32_t part = 500;
        // At least 5,00 must still be owed: with 1200 charged and 800 paid back, 400 are too
        // little.
        if (!Own.IsAtCounterWithNothing() || Own.Charged < Own.DebtsPaid + part) return false;
        constexpr uint16_t account = 11, otherPayments = 0xFFFF;
        Tell("pays 5,00 of what was put on account");
        Post(Command::Customer);
        At.TouchText("Atelier Moreau");
        At.TouchButton(account);
        TouchKeys(At, std::to_string(part));
        At.TouchButton(otherPayments);
        At.TouchText("Cash");
        At.Answer(true);
        At.Touch(CustomerAccountZones::Back);
        Own.PayDebt(part);
        return true;
    }
    bool LeaveTip() { // of what he gets back
        const int32_t due = Own.InHand().ToPay() - Own.InHand().Deposit;
        if (Own.IsEmpty() || !Own.InHand().Prepaid.empty() || due <= 0) return false;
        Tell("pays in cash and leaves 1,00");
        // He gives 5,00 too much; 1,00 of what would go back is the tip, which the ledger books
        // apart from the sale.
        Type(std::to_string(due + 500));
        At.TouchKey(Command::Payment, Cash);
        Type("100");
        Post(Command::Tips);
        At.TouchKey(Command::Document, Receipt);
        Own.Pay(due + Own.InHand().Deposit);
        Own.LeaveTip(100);
        return true;
    }
    // Turns the sale in hand into a refund, which needs a bill with nothing sent, nothing given
    // away and no card read.
    bool ReturnAtOnce() { // who has no receipt
        if (Own.Table != Ledger::Counter || Own.IsEmpty() || !Own.InHand().Prepaid.empty()) return false;
        if (Own.InHand().ToPay() == 0 || Own.InHand().HasGift() || Own.InHand().IsAnySent()) return false;
        if (Bill().Customer) return false; // it would go onto his account
        Tell("brings it back");
        Post(Command::Refund);
        if (At.HasBox()) At.Answer(true); // he has paid less in the happy hour
        Own.Refund();
        return true;
    }
    bool PayOtherwise() { // the waiter had touched the wrong key
        // ChooseLastSale opens the journal of bills, so it comes last, when nothing else can say
        // no.
        if (!Own.LastSale || !Own.LastSale->IsPaidOnce() || !ChooseLastSale()) return false;
        const bool wasCash = Own.LastSale->InCash;
        Tell(wasCash ? "had paid by cheque" : "had paid in cash");
        At.TouchButton(JournalBrowserZones::Payments);
        At.TouchText(wasCash ? "Cheque" : "Cash");
        At.TouchButton(TenderZones::Ok);
        At.Touch(JournalBrowserZones::Back);
        Own.PayOtherwise();
        return true;
    }
    struct PrepaidCard {
        uint16_t Number;
        const char* Code;
    };
    static constexpr PrepaidCard Cards[] = {{11, "$70010011\r"}, {21, "$70030033\r"}, {22, "$70040044\r"}};
    bool LoadCard() {
        if (!Shop.Cards) return false;
        const PrepaidCard& card = Cards[Below(std::size(Cards))];
        const int amount = std::array{5, 10, 30, 50}[static_cast<size_t>(Below(4))];
        Tell("loads " + std::to_string(amount) + " onto card " + std::to_string(card.Number));
        Post(Command::Card);
        At.Type(card.Code);
        TouchKeys(At, std::to_string(amount) + ":\r");
        At.TouchButton(11);
        // He loads whole amounts, the ledger counts in cents: 30 becomes 3000. The money goes into
        // the drawer though nothing was sold.
        Own.OnCard[card.Number] += amount * 100;
        Own.Drawer += amount * 100;
        return true;
    }
    bool ReadCard() {
        if (!Shop.Cards || Own.IsEmpty() || Own.InHand().Total() <= Own.InHand().Deposit) return false;
        const PrepaidCard& card = Cards[Below(std::size(Cards))];
        auto& read = Own.InHand().Prepaid;
        if (std::ranges::find(read, card.Number) != read.end()) return false;
        Tell("gives card " + std::to_string(card.Number) + " with " + std::to_string(Own.OnCard[card.Number]));
        At.Type(card.Code);
        if (At.HasBox()) { // the one that was read before pays all
            EXPECT_TRUE(!read.empty() && At.Shows("No other payment"));
            At.Answer(true);
            return true;
        }
        At.Touch(CardBalanceZones::Back);
        // An empty card isn't noted, as it has nothing to pay with.
        if (Own.OnCard[card.Number]) read.push_back(card.Number);
        return true;
    }
    bool TakeCardBack() {
        if (Own.InHand().Prepaid.empty()) return false;
        // The place on the screen, where nine lines can be touched. Without a card row, or with
        // one scrolled out of sight, nothing is taken back.
        const int row = FindRow(Bill(), Payment_IsCard) - Bill().ViewTop;
        if (row < 0 || row > 8) return false;
        const uint16_t card = Bill().Row[row + Bill().ViewTop].Item;
        Tell("takes card " + std::to_string(card) + " back");
        TouchLine(row);
        At.TouchKey(Command::Clear);
        std::erase(Own.InHand().Prepaid, card);
        return true;
    }
    bool PayLess() { // with a discount on all, or as a regular. What was read before is told as taken back
        constexpr uint16_t regular = 12;
        GuestBill& bill = Own.InHand();
        if (bill.Drunk() == 0 || bill.Deposit || bill.IsReopened || bill.WasRead) return false;
        // At the counter a happy hour waits until he pays, and each rate has its own cent.
        if (Own.Table == Ledger::Counter && Shop.HappyHour && (Shop.VatOnTop || Shop.Service)) return false;
        if (WaitsForService()) return false;
        const int percent = OneIn(2) ? 5 : 10;
        Tell("gets " + std::to_string(percent) + " % off the bill");
        if (percent == 5) {
            Post(Command::Customer, regular);
        } else {
            Post(Command::Subtotal);
            Type("10");
            Post(Command::PercentDiscount, 4);
        }
        // Rounded half up: 5 % of 1250 is 62.5 and saves 63.
        bill.Saved = (bill.Drunk() * percent + 50) / 100;
        if (Shop.VatOnTop || Shop.Service) { // each rate has its own cent
            // The till rounds per rate and may differ by up to 2 cents; the difference goes into
            // Saved, so the ledger follows the till from here on.
            EXPECT_LE(std::abs(Bill().RunningTotal - bill.Drunk()), 2);
            bill.Saved += bill.Drunk() - Bill().RunningTotal;
        }
        if (Own.Table != Ledger::Counter) OneIn(2) ? PayInParts() : ShareEqually();
        // Where sharing wasn't possible or left the bill whole, he pays it alone.
        return Own.IsEmpty() || Pay();
    }
    bool PayInParts() {
        if (!Own.InHand().Prepaid.empty()) return false;
        const GuestBill& bill = Own.InHand();
        if (Own.Table == Ledger::Counter || bill.Total() == 0 || bill.Deposit || !bill.IsAllSent()) return false;
        if (Shop.VatOnTop && (bill.Saved || Shop.Terrace)) return false; // a cent over
        const int parts = OneIn(2) ? 2 : 5;
        // The sum has to divide evenly: 1250 in 5 parts is 250 each, 1251 is refused. With
        // Shop.Coins each part must also be a whole number of smallest coins.
        if (bill.ToPay() % (parts * (Shop.Coins ? SmallestCoin : 1))) return false; // a cent over
        Tell("pays in " + std::to_string(parts) + " parts");
        Type(std::to_string(parts));
        At.TouchKey(Command::Store);
        for (int part = 0; part < parts; part++) At.TouchText("Receipt");
        Own.PayShares(std::vector<int32_t>(static_cast<size_t>(parts), bill.ToPay() / parts));
        return true;
    }
    void PayShares(const std::vector<int32_t>& paid) { // together they pay the bill
        const int32_t sum = std::accumulate(paid.begin(), paid.end(), 0);
        const bool hasOwnCent = Shop.VatOnTop || Shop.Service || Own.InHand().OfCards(); // each of them
        // How far one payment may be off by rounding. Three payments with a cent of their own may
        // miss the total by 3, and by three smallest coins more with Shop.Coins.
        const auto odd = (hasOwnCent ? 1 : 0) + (Shop.Coins ? SmallestCoin : 0);
        EXPECT_LE(std::abs(sum - Own.InHand().Total()), odd * std::ssize(paid))
            << testing::PrintToString(paid) << " for " << Own.InHand().Total();
        Own.PayShares(paid);
    }
    // Has what is in hand paid by the receipt alone and gives the sum the till closed it with.
    int32_t Receive() {
        At.TouchKey(Command::Document, Receipt);
        return At.Records().Event.ClosedTotal;
    }
    // The till makes as many parts as there are guests. In each round some are put together, and
    // then one part pays or just reads what it owes, until no part is left.
    bool ShareEqually() { // each pays alone or with others, or all think better of it
        if (!Own.InHand().Prepaid.empty()) return false;
        constexpr uint16_t confirm = 100;
        const int table = Own.Table, guests = 2 + Below(3);
        const GuestBill& bill = Own.InHand();
        // One share has to be more than the deposit: for 3 guests and 200 paid in advance, the
        // bill must be above 600.
        if (table == Ledger::Counter || bill.Total() <= guests * bill.Deposit || bill.Drunk() == 0) return false;
        if (!bill.HasDish()) return false;
        const bool mayOrder = !Shop.HappyHour && !Shop.Cards && !bill.Saved; // each drinks up his own cards
        Send();
        Post(Command::Track, static_cast<uint16_t>(table));
        // Sending has left the table, so the ledger goes back to it with the till.
        Own.Table = table;
        Tell("has " + std::to_string(guests) + " who share the bill");
        Type(std::to_string(guests));
        PressTwice(Command::Store);
        std::vector<int32_t> paid;
        for (int parts = guests; parts;) {
            const int together = 1 + Below(static_cast<size_t>(parts));
            Tell("has " + std::to_string(together) + " of " + std::to_string(parts) + " who sit together");
            for (int part = 0; parts > 1 && part < together; part++) At.TouchButton(static_cast<uint16_t>(part));
            if (parts > 1) At.TouchButton(confirm);
            // Those together make one part: of 4, 3 sitting together leave 2.
            parts -= together - 1;
            if (parts == 1 && paid.empty()) return true; // the bill is whole again
            if (mayOrder && OneIn(4)) Order();
            if (OneIn(4)) {
                Tell("tells them what they owe");
                At.TouchKey(Command::Document, PreBill);
                Own.InHand().WasRead = true;
                Own.Send();
            } else {
                Tell("has them pay");
                paid.push_back(Receive());
                parts--;
            }
            // Paying and reading both put the table away, so it is called up for the next part.
            if (parts) Post(Command::Track, static_cast<uint16_t>(table));
        }
        // A copy, since the reference is to the ledger's own bill, which PayShares closes.
        const GuestBill whole = bill;
        PayShares(paid);
        Own.LastSale = {whole, {paid.begin(), paid.end()}, std::accumulate(paid.begin(), paid.end(), 0)};
        return true;
    }
    // Touches a key for the part taken apart and answers what the till asks. If the split page is
    // still there and the table owes as much as before, the first touch closed nothing, and the
    // key is touched again.
    void TakePart(uint16_t button) {
        const int32_t owed = Table_Total(At, static_cast<uint16_t>(Own.Table));
        At.TouchButton(button);
        while (At.HasBox()) At.Answer(true); // although the covers stay with the others
        const bool isLast = button == SplitKeys::Document && At.Screen() == Screens::TableSplit;
        if (!isLast || Table_Total(At, static_cast<uint16_t>(Own.Table)) != owed) return;
        At.TouchButton(button); // he has read what he pays with all the covers
        if (At.HasBox()) At.Answer(true);
    }
    void CloseApart() { // at once, or on the page of payments
        if (OneIn(2)) return TakePart(SplitKeys::Document);
        At.TouchKey(Command::Store);
        if (At.HasBox()) At.Answer(true);
        At.TouchText("Receipt");
    }
    // Gives the sum the till closed the part with. An order made here goes onto the part, which is
    // then paid at once or back on the split page.
    int32_t PayPart() { // some order again before, and pay there or back among the others
        if (!Shop.HappyHour && OneIn(3)) {
            At.TouchKey(Command::LinkPage);
            if (At.HasBox()) At.Answer(true);
            Order();
            if (OneIn(2)) return Receive();
            At.TouchKey(Command::Store);
        }
        CloseApart();
        return At.Records().Event.ClosedTotal;
    }
    // Up to three guests pay for lines of their own, the rest is paid last. The ledger's bill
    // stays whole until PayShares compares the sum of these payments with its total.
    bool PayApart() { // each some lines, the last one what is left
        if (Own.InHand().OfCards()) return false;
        if (!Own.InHand().Prepaid.empty()) return false;
        const GuestBill& bill = Own.InHand();
        if (Own.Table == Ledger::Counter || bill.Total() == 0 || bill.Deposit || !bill.IsAnySent()) return false;
        std::vector<int32_t> paid;
        for (int guest = 1 + Below(3); guest && Bill().RunningTotal; guest--) {
            At.TouchKey(Command::Store);
            if (const GuestBill part = TakeApart(); !part.Ordered.empty()) {
                Tell("has one who pays" + part.Text());
                paid.push_back(PayPart());
            }
            if (At.Screen() == Screens::TableSplit) At.TouchButton(SplitKeys::Leave);
        }
        if (Bill().RowCount) { // else the table is free, also for others
            Tell("has one who pays the rest");
            paid.push_back(Receive());
        }
        PayShares(paid);
        return true;
    }
    bool Divide() { // one piece of some lines: whoever had them pays, sits down elsewhere, or changes his mind
        if (!Own.InHand().Prepaid.empty()) return false;
        const GuestBill& bill = Own.InHand();
        if (Own.Table == Ledger::Counter || bill.Drunk() == 0) return false;
        if (!bill.IsAnySent() || bill.HasOffer()) return false; // it is no table's yet
        At.TouchKey(Command::Store);
        // Opening the split page sends what was new, so the ledger does the same.
        Own.Send();
        const bool isSeat = OneIn(3) && !bill.Deposit; // whose guest may have paid it
        const GuestBill part = isSeat ? TakeSeat() : TakeApart();
        // The others must be left with more than the deposit covers: of 1500 with 500 in advance,
        // a part of 800 may go, one of 1000 not.
        const bool leavesDeposit = bill.Total() - part.Total() > bill.Deposit; // which stays with the others
        const int table = 1 + Below(4);
        // A table with a deposit of its own takes no guests.
        const bool maySit = table != Own.Table && !(Own.Bills.contains(table) && Own.Bills[table].Deposit);
        if (part.Ordered.empty() || OneIn(4) || (bill.Deposit && !leavesDeposit)) {
            Tell("thinks of dividing the bill");
        } else if (maySit && OneIn(3)) {
            Tell("loses some guests to table " + std::to_string(table) + part.Text());
            Type(std::to_string(table));
            TakePart(SplitKeys::ToTable);
            Own.MoveApart(part, table);
        } else {
            Tell("has some who pay" + part.Text());
            TakePart(SplitKeys::Document);
            Own.PayApart(part);
        }
        if (At.Screen() == Screens::TableSplit) At.TouchButton(SplitKeys::Leave);
        return true;
    }
    bool ShareBottle() {
        if (!Own.InHand().Prepaid.empty()) return false;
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
            // The first portion is still chosen after the split into portions; from the second on,
            // the line has to be touched again.
            if (guest) TouchLine(row);
            At.TouchButton(SplitKeys::MoveToPart);
            TakePart(SplitKeys::Document);
        }
        Own.PayShared(line->What, guests);
        if (At.Screen() == Screens::TableSplit) At.TouchButton(SplitKeys::Leave);
        return true;
    }
    GuestBill TakeSeat() {
        constexpr uint16_t confirm = 200;
        std::map<int, GuestBill> seats;
        // Pieces without a seat can't be chosen this way and stay with the others.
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
            // The list has the seats with orders, sorted by number as in the map: with orders at 2
            // and 5, seat 5 is button 1.
            At.TouchButton(static_cast<uint16_t>(chosen));
            At.TouchButton(confirm);
        }
        return seat->second;
    }
    // Takes one piece of each chosen line, however many it has, and tells the caller what was
    // taken. If the part is empty, the key that moves it wasn't touched.
    GuestBill TakeApart() {
        constexpr int seen = 9;
        GuestBill part;
        bool hasMenu = false;
        for (int row = 0; row < std::min<int>(Bill().RowCount, seen); row++) {
            const bool isMenu = Is(Bill().Row[row], RowType::ComboMenu);
            // At most one menu goes into a part, and it must be a row with a single piece.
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
        // One to three rounds. For all but the last guest the seat key closes the bill and begins
        // the next; the last one ends with a receipt.
        for (int guest = Below(3); guest >= 0; guest--) {
            if (OneIn(3)) Order();
            Tell("has a guest who pays");
            guest ? Post(Command::Seat) : At.TouchKey(Command::Document, Receipt);
            Own.Pay(Own.InHand().ToPay());
            if (guest) Order();
        }
        Own.LastSale.reset(); // it is one of several
        return true;
    }
    // Leaves the till in the journal with the last sale chosen. The caller has to go on from
    // there.
    bool ChooseLastSale() {
        if (!Own.LastSale || !Own.IsAtCounterWithNothing()) return false;
        Post(Command::Bills);
        At.TouchText(Stringx("|E", {Own.LastSale->Shares.back()}).View()); // it is the first one
        return true;
    }
    bool ReturnAll() { // also to all who shared the bill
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
        // A bill that was shared or had a discount isn't opened again, nor one without the service
        // if the shop charges it.
        if (Own.Bills.contains(table) || !Own.LastSale || Own.LastSale->Bill.Saved) return false;
        if (Own.LastSale->Shares.size() > 1) return false;
        if (Shop.Service && !Own.LastSale->Bill.IsServed) return false; // he has paid none
        if (Own.LastSale->Bill.HasOffer() || !ChooseLastSale()) return false;
        Tell("has paid, and sits down at table " + std::to_string(table));
        At.TouchButton(JournalBrowserZones::Reopen);
        At.Type(std::to_string(table) + '\r');
        Own.Reopen(table);
        return true;
    }
    // Tells the ledger of no sale, so a trace of the practice in the books shows as a difference.
    bool Practise() {
        if (!Own.IsAtCounterWithNothing()) return false;
        Tell("has a waiter who practises");
        Post(Command::Flag);
        Post(Command::Item, Dishes[0].Item);
        Post(Command::Document, PracticeReceipt);
        return true;
    }
};

// The order matters for the last two: DoSomething leaves them out of reach when there are no
// courses. A chance is a share of the total, so raising one lowers the others.
inline constexpr RandomGuests::Habit RandomGuests::Habits[] = {
    {18, &RandomGuests::Order},       {1, &RandomGuests::GetPrice},     {9, &RandomGuests::TakeBack},
    {2, &RandomGuests::EraseAll},     {2, &RandomGuests::ChangeSeat},   {2, &RandomGuests::PayOneByOne},
    {3, &RandomGuests::Complain},     {2, &RandomGuests::GetGift},      {12, &RandomGuests::Send},
    {5, &RandomGuests::AskForBill},   {13, &RandomGuests::GoToTable},   {2, &RandomGuests::PayDeposit},
    {5, &RandomGuests::PayLater},     {3, &RandomGuests::PayDebt},      {3, &RandomGuests::LeaveTip},
    {3, &RandomGuests::ReturnAtOnce}, {4, &RandomGuests::PayOtherwise}, {7, &RandomGuests::Pay},
    {2, &RandomGuests::PayLess},      {3, &RandomGuests::PayInParts},   {5, &RandomGuests::LoadCard},
    {7, &RandomGuests::ReadCard},     {1, &RandomGuests::TakeCardBack}, {5, &RandomGuests::Divide},
    {2, &RandomGuests::ShareBottle},  {1, &RandomGuests::ReturnAll},    {2, &RandomGuests::StayLonger},
    {1, &RandomGuests::Practise},     {3, &RandomGuests::ShareEqually}, {3, &RandomGuests::PayApart},
    {3, &RandomGuests::SitDown},      {3, &RandomGuests::ChangeWaiter}, {7, &RandomGuests::OrderNextCourse},
    {5, &RandomGuests::CallCourse},
};
