// What guests have ordered and paid, added up by somebody who only sees what is touched. Its memory may be shared with
// other processes: see SharedMemory.
#pragma once

#include <algorithm>
#include <cstdint>
#include <map>
#include <memory_resource>
#include <optional>
#include <ostream>
#include <string>
#include <vector>

struct Dish {
    const char* Name;
    uint16_t Item;
    int32_t Price;
    int Vat = 10;
};
constexpr uint16_t SetMenu = 851, Platter = 852, Pair = 853, Bottle = 507, SmallCoffee = 103, Lemonade = 204,
                   DrinkCard = 106, Dessert = 1102; // of the set menu
constexpr Dish Dishes[] = {{"Noisette", SmallCoffee, 210},
                           {"Cappuccino", 105, 420},
                           {"Limonade", Lemonade, 340},
                           {"Kir cassis", 401, 480, 20},
                           {"Chablis 75 cl", Bottle, 3400, 20},
                           {"Terrine maison", 702, 750},
                           {"Poulet rôti", 806, 1650},
                           {"Tarte citron", 1101, 690},
                           {"Plateau junior", Platter, 1100},
                           {"Faisselle au miel", Pair, 620}, // by one of the desserts that the kitchen reads
                           {"Mousse chocolat", SetMenu, 2700},
                           {"Café viennois", DrinkCard, 0}}; // where there are cards
constexpr Dish Covers{"Couvert", 30, 150};                   // for who sits down
constexpr uint16_t Firm = 11;                                // a customer with an account
constexpr int32_t LeastDrunk = 2000;                         // for each drink card
constexpr uint8_t OtherVat = 2;                              // as a code

inline struct KindOfShop {
    bool VatOnTop = false;
    bool HappyHour = false;  // a noisette costs half, of three lemonades one is free
    bool Cards = false;      // drink cards, and prepaid ones
    bool Slips = false;      // what is left of a voucher pays the next bill
    bool SlipsLower = false; // or it is taken off
    bool Coins = false;      // the smallest is worth 5 cents
    bool Courses = false;    // dishes wait until theirs is called
    bool Covers = false;     // each guest pays for his place
    bool Service = false;    // 10 % more at tables
    bool Terrace = false;    // tables 3 and 4 cost half
    bool OtherVat = false;   // what costs half has another rate
    bool FoldsMenus = false; // those of different dishes are one line: there they have none
    unsigned Habits = 0;     // which of the settings that change no sum it has
} Shop;

constexpr int32_t SmallestCoin = 5;
inline int32_t InCoins(int32_t amount) { return Shop.Coins ? amount - amount % SmallestCoin : amount; }

struct Pieces { // nothing tells them apart
    uint16_t Item;
    int32_t Worth, Each; // without and with discounts; a gift costs nothing
    bool IsSent;         // the kitchen has heard of them
    int Seat = 0;        // whose they are, 0: everybody's
    bool HasOtherVat = false;

    auto operator<=>(const Pieces&) const = default;
    bool IsDish() const { return Item != Covers.Item; }
    const Dish& Of() const { return IsDish() ? *std::ranges::find(Dishes, Item, &Dish::Item) : Covers; }
    friend void PrintTo(const Pieces& pieces, std::ostream* out) {
        *out << pieces.Of().Name << " for " << pieces.Each << " of " << pieces.Worth << (pieces.IsSent ? ", sent" : "")
             << " at seat " << pieces.Seat << (pieces.HasOtherVat ? ", with the other VAT" : "");
    }
};

struct GuestBill {
    std::pmr::map<Pieces, int> Ordered;
    int32_t Deposit = 0;                // in cash
    int32_t Saved = 0;                  // on the whole bill
    bool IsServed = true;               // at a table
    bool IsReopened = false;            // it was paid before
    bool IsNew = false;                 // at a table that only its waiter knows of
    bool WasRead = false;               // by its guest, who may have paid what it said
    std::pmr::vector<uint16_t> Prepaid; // cards that are to pay

    int32_t OfCards() const {
        int32_t sum = 0;
        for (const auto& [pieces, count] : Ordered) sum += pieces.Item == DrinkCard ? count * LeastDrunk : 0;
        return sum;
    }
    int32_t Total(bool hasPromotions = Shop.HappyHour) const { return std::max(Drunk(hasPromotions), OfCards()); }
    int32_t ToPay() const { return InCoins(Total()); }
    int32_t Drunk(bool hasPromotions = Shop.HappyHour) const {
        int32_t total = 0;
        for (const int rate : {10, 20}) {
            int32_t sum = hasPromotions && rate == 10 ? -Promotions() : 0;
            for (const auto& [pieces, count] : Ordered) sum += pieces.Of().Vat == rate ? count * pieces.Each : 0;
            total += sum + (Shop.VatOnTop ? (sum * rate + 50) / 100 : 0);
        }
        return total + (Shop.Service && IsServed ? (total + 5) / 10 : 0) - Saved;
    }
    int32_t Worth() const {
        int32_t sum = 0;
        for (const auto& [pieces, count] : Ordered) sum += count * pieces.Worth;
        return sum;
    }
    bool HasOffer() const { return Shop.HappyHour && CountPaid(Lemonade); } // what one pays hangs on the others
    bool HasGift() const {
        return std::ranges::any_of(Ordered, [](const auto& ordered) { return ordered.first.Each == 0; });
    }
    bool HasDish() const {
        return std::ranges::any_of(Ordered, [](const auto& ordered) { return ordered.first.IsDish(); });
    }
    bool IsAllSent() const {
        return std::ranges::all_of(Ordered, [](const auto& ordered) { return ordered.first.IsSent; });
    }
    bool IsAnySent() const {
        return std::ranges::any_of(Ordered,
                                   [](const auto& ordered) { return ordered.first.IsSent && ordered.first.IsDish(); });
    }
    std::string Text() const {
        std::string text;
        for (const auto& [pieces, count] : Ordered) text += ", " + std::to_string(count) + " x " + pieces.Of().Name;
        return text;
    }
    void Add(const Pieces& pieces, int count) {
        if ((Ordered[pieces] += count) == 0) Ordered.erase(pieces);
    }

private:
    int32_t Promotions() const { return CountPaid(SmallCoffee) * 105 + CountPaid(Lemonade) / 3 * 340; }
    int CountPaid(uint16_t item) const {
        int paid = 0;
        for (const auto& [pieces, count] : Ordered) paid += pieces.Item == item && pieces.Each ? count : 0;
        return paid;
    }
};

class Ledger {
public:
    static constexpr int Counter = 0, OfColleague = -1; // what he sells at the counter

    GuestBill& InHand() {
        GuestBill& bill = Bills[Table];
        bill.IsServed = Table != Counter;
        return bill;
    }
    bool IsEmpty() { return InHand().Ordered.empty(); }
    bool IsAtCounterWithNothing() { return Table == Counter && IsEmpty(); }

    void TakeBack(const Pieces& pieces, int count) {
        const GuestBill before = InHand();
        CountTakenBack(pieces, count);
        InHand().Add(pieces, -count);
        const int32_t lost = LostCharge(before, InHand());
        TakenBack += lost;
        if (!IsEmpty() || InHand().IsNew) return;
        BillsErased += count * pieces.Worth + lost;
        LastSale.reset(); // what was erased stands above it
        Leave();
    }
    void EraseAll() {
        BillsErased += InHand().Worth() + LostCharge(InHand(), {});
        TakenBack += LostCharge(InHand(), {});
        for (const auto& [pieces, count] : InHand().Ordered)
            if (pieces.IsDish()) CountTakenBack(pieces, count); // they are told with their bill
        LastSale.reset();
        Clear();
    }
    void Send() {
        InHand().IsNew = false;
        const auto ordered = std::exchange(InHand().Ordered, {});
        for (const auto& [pieces, count] : ordered) {
            if (!pieces.IsSent) Cooked[pieces.Item] += count;
            Pieces sent = pieces;
            sent.IsSent = true;
            InHand().Add(sent, count);
        }
    }
    bool MayJoin(int table) { // what they have paid, and been told with its offers, holds
        if (!Bills.contains(table)) return true;
        const GuestBill &own = InHand(), &there = Bills[table];
        return !own.Deposit && !there.Deposit && !(Shop.HappyHour && (own.WasRead || there.WasRead));
    }
    void MoveTo(int table) {
        const GuestBill moved = InHand(), there = Bills.contains(table) ? Bills[table] : GuestBill{};
        const bool isNew = moved.Ordered.empty() && !Bills.contains(table);
        Clear();
        Table = table;
        InHand().IsNew = isNew;
        InHand().Deposit += moved.Deposit;
        InHand().IsReopened |= moved.IsReopened;
        InHand().WasRead |= moved.WasRead;
        for (const auto& [pieces, count] : moved.Ordered) InHand().Add(pieces, count);
        for (const uint16_t card : moved.Prepaid)
            if (std::ranges::find(InHand().Prepaid, card) == InHand().Prepaid.end()) InHand().Prepaid.push_back(card);
        int32_t told = 0; // to guests who may have paid it, and drink up each other's cards now
        for (const GuestBill& bill : {moved, there}) told += bill.WasRead ? Charge(bill) : 0;
        TakenBack += std::max(told - Charge(InHand()), 0);
    }
    void ChangeWaiter() {
        Send(); // so it waits for the one who goes
        std::swap(InHand(), Bills[OfColleague]);
        for (const int sale : {Counter, OfColleague})
            if (Bills[sale].Ordered.empty()) Bills.erase(sale);
        Waiter = Waiter == 1 ? 2 : 1;
    }
    void Leave() {
        if (IsEmpty()) Bills.erase(Table);
        Table = Counter;
    }

    using FromCards = std::pmr::map<uint16_t, int32_t>;
    FromCards TakenFromCards(int32_t due) {
        FromCards taken;
        for (const uint16_t card : InHand().Prepaid) due -= taken[card] = std::min(due, OnCard[card]);
        return taken;
    }
    void Pay(int32_t inCash) {
        const FromCards taken = TakenFromCards(InHand().ToPay() - InHand().Deposit);
        for (const auto& [card, amount] : taken) OnCard[card] -= amount;
        Send();
        for (const auto& [pieces, count] : InHand().Ordered) Sold[pieces.Item] += count;
        Close(InHand().ToPay(), inCash);
        LastSale = {InHand(), {InHand().ToPay()}, inCash, taken};
        Clear();
    }
    void PayWithVoucher(int32_t worth) {
        const int32_t left = worth - InHand().ToPay();
        if (left > 0 && Shop.SlipsLower) InHand().Saved -= left; // he buys the slip
        Pay(std::max(-left, 0));
        if (left <= 0) return;
        if (!Shop.SlipsLower) Slips += left;
        LastSale.reset(); // the slip still pays
    }
    void PayDebt(int32_t inCash) {
        DebtsPaid += inCash;
        Drawer += inCash;
    }
    void LeaveTip(int32_t tip) {
        LastSale->Tip = tip;
        LastSale->InCash += tip;
        Tips += tip;
        Drawer += tip;
    }
    void PayOtherwise() {
        const int32_t inCash = LastSale->Shares.front() - LastSale->InCash;
        Drawer += inCash - LastSale->InCash;
        LastSale->InCash = inCash;
    }
    void Refund() {
        const int32_t total = InHand().ToPay();
        for (const auto& [pieces, count] : InHand().Ordered) {
            Sold[pieces.Item] -= count;
            Refunded[pieces.Item] += count;
        }
        InJournal.push_back(total);
        Paid -= total;
        Drawer -= total;
        LastSale.reset();
        Clear();
    }
    void PayShares(const std::vector<int32_t>& shares) { // in cash
        Send();
        for (const auto& [pieces, count] : InHand().Ordered) Sold[pieces.Item] += count;
        for (const int32_t share : shares) Close(share, share);
        Clear();
    }
    void PayApart(const GuestBill& part) { // in cash
        for (const auto& [pieces, count] : part.Ordered) {
            Sold[pieces.Item] += count;
            InHand().Add(pieces, -count);
        }
        Close(part.ToPay(), part.ToPay());
        LastSale = {part, {part.ToPay()}, part.ToPay()};
        if (IsEmpty()) Leave();
    }
    void PayShared(const Pieces& bottle, int guests) { // in cash
        Sold[bottle.Item]++;
        Pieces share = bottle;
        share.Each /= guests;
        GuestBill part;
        part.Add(share, 1);
        for (int guest = 0; guest < guests; guest++) Close(part.ToPay(), part.ToPay());
        InHand().Add(bottle, -1);
        if (IsEmpty()) Leave();
    }
    void MoveApart(const GuestBill& part, int table) {
        Bills[table].WasRead |= InHand().WasRead;
        for (const auto& [pieces, count] : part.Ordered) {
            Bills[table].Add(pieces, count);
            InHand().Add(pieces, -count);
        }
        if (IsEmpty()) Leave();
    }
    void GiveBack() { // what was paid last
        for (const auto& [pieces, count] : LastSale->Bill.Ordered) Sold[pieces.Item] -= count;
        for (const int32_t share : LastSale->Shares) {
            InJournal.push_back(share);
            Paid -= share;
        }
        Drawer -= LastSale->InCash;
        Charged -= LastSale->OnAccount;
        Tips -= LastSale->Tip;
        for (const auto& [card, amount] : LastSale->Cards) OnCard[card] += amount;
        LastSale.reset();
    }
    void Reopen(int table) {
        Table = table;
        for (const auto& [pieces, count] : LastSale->Bill.Ordered) InHand().Add(pieces, count);
        InHand().IsReopened = InHand().WasRead = true;
        GiveBack();
    }

    struct Sale {
        GuestBill Bill;
        std::pmr::vector<int32_t> Shares; // of those who paid it together
        int32_t InCash;
        FromCards Cards = {};
        int32_t OnAccount = 0, Tip = 0;

        bool IsPaidOnce() const {
            const int32_t due = Shares.front();
            return Shares.size() == 1 && due && Cards.empty() && !OnAccount && !Tip && !Bill.Deposit &&
                   (InCash == 0 || InCash == due);
        }
    };
    FromCards OnCard;
    uint16_t Waiter = 1;
    int Table = Counter; // whose bill the waiter has in hand
    std::pmr::map<int, GuestBill> Bills;
    std::optional<Sale> LastSale;                // that can be taken back
    std::pmr::vector<int32_t> Signed, InJournal; // where it stands again when it was given back
    std::pmr::map<uint16_t, int> Cooked, Sold;   // by item
    std::pmr::map<uint16_t, int> Refunded;       // which nobody puts back into the stock
    int32_t Paid = 0, Drawer = 0, TakenBack = 0, BillsErased = 0;
    int32_t Charged = 0, DebtsPaid = 0; // on the firm's account
    int32_t Tips = 0;
    int32_t Slips = 0;         // given back for vouchers
    unsigned MealVouchers = 0; // taken so far: each pays once
    std::pmr::string Story;

private:
    // Of drink cards, as the owner hears of it
    int32_t Charge(const GuestBill& bill) const { return bill.Total(HasPromotions()) - bill.Drunk(HasPromotions()); }
    int32_t LostCharge(const GuestBill& before, const GuestBill& now) const {
        const int32_t less = before.Total(HasPromotions()) - now.Total(HasPromotions());
        return std::max(std::min(Charge(before) - Charge(now), less), 0);
    }
    bool HasPromotions() const { return Shop.HappyHour && Table != Counter; }
    void CountTakenBack(const Pieces& pieces, int count) {
        TakenBack += count * pieces.Worth;
        if (pieces.IsSent) Cooked[pieces.Item] -= count;
    }
    void Close(int32_t total, int32_t inCash) {
        Signed.push_back(total);
        InJournal.push_back(total);
        Paid += total;
        Drawer += inCash;
        LastSale.reset();
    }
    void Clear() {
        Bills.erase(Table);
        Table = Counter;
    }
};
