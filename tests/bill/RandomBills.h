// Bills as no one would think them up, the same for the same seed.
#pragma once

#include "bill/Bills.h"
#include "bill/TrackTotals.h"

#include <random>

// Every choice comes from one generator, so each draw shifts all later ones and the order of calls
// counts as much as the seed. Make loops over AddGroup, and each row goes in through Add. Course
// outlives a bill: a second Make goes on in the course where the first one stopped.
class RandomBills {
public:
    RandomBills(unsigned seed, bool withPercentages) : Random(seed), WithPercentages(withPercentages) {}

    // The limit must be at least 1, as the range is 0 to limit - 1; Below(1) is 0.
    int Below(int limit) { return std::uniform_int_distribution<>(0, limit - 1)(Random); }
    bool OneIn(int n) { return Below(n) == 0; }

    TrackRecord Make(int most) {
        TrackRecord bill = EmptyBill();
        if (OneIn(3)) Add(bill, Row(RowType::Covers, 1, 150 * 3, 3), 0);
        // A target, not a bound: a combo adds three rows at once and a promotion is added unasked,
        // so a bill may end up to two rows above it.
        const int rows = Below(most + 1);
        while (bill.RowCount < rows) AddGroup(bill, rows);
        if (OneIn(4)) bill.VatOverride = Below(8);
        Track_Recompute(bill);
        return bill;
    }

private:
    void Add(TrackRecord& bill, TrackRow row, uint8_t group) {
        row.LinkGroup = group;
        row.Course = Course;
        InsertRows(bill, bill.RowCount, {&row, 1});
    }

    TrackRow AnyItem() {
        TrackRow row = Item(1 + Below(9), 1 + Below(4));
        row.Amount = Below(3000);
        row.Seat = OneIn(3) ? 1 + Below(3) : 0;
        row.SecondTotal = OneIn(10);
        if (OneIn(20)) {
            row.OfferReason = 1;
            row.Amount = 0;
        }
        return row;
    }

    // An amount that the line can bear, so that no total falls below 0.
    TrackRow AnyAttached(uint32_t amount) {
        switch (Below(WithPercentages ? 8 : 4)) {
        case 0: return Row(RowType::FixedDiscount, 1, amount / 9);
        case 1: return Row(RowType::FixedSurcharge, 1, Below(100));
        case 2: return Row(RowType::Addition, 1, Below(200));
        case 3: return Row(RowType::Deduction, 1, amount / 9);
        case 4: return Row(RowType::PercentDiscount, 1, 0, Below(2000));
        case 5: return Row(RowType::PercentSurcharge, 1, 0, Below(2000));
        case 6: return Row(RowType::PercentOff, BillShop::TenOff);
        default: return Row(RowType::PercentOn, BillShop::TenOn);
        }
    }

    void AddGroup(TrackRecord& bill, int rows) {
        if (OneIn(12)) Course = Below(4);
        if (WithPercentages && OneIn(10)) return AddSubtotal(bill, rows);
        if (OneIn(8)) return AddCombo(bill);
        TrackRow item = OneIn(10) ? Row(RowType::Menu, BillShop::Menu, Below(4000)) : AnyItem();
        // Takes the place of the item drawn above, so AnyAttached is bounded by the amount of the
        // department row.
        if (OneIn(15)) item = Row(RowType::Department, 3, Below(900));
        Add(bill, item, 0);
        while (OneIn(2) && bill.RowCount < rows) Add(bill, AnyAttached(item.Amount), 0);
    }

    void AddSubtotal(TrackRecord& bill, int rows) {
        Add(bill, Row(RowType::Subtotal, 0), 0);
        const RowType kind = OneIn(2) ? RowType::PercentDiscount : RowType::PercentSurcharge;
        if (bill.RowCount < rows) Add(bill, Row(kind, 1, 0, Below(1500)), 0);
        if (OneIn(4)) Add(bill, Row(RowType::Promotion, 4, 1), 0);
    }

    void AddCombo(TrackRecord& bill) {
        // Adding nothing is fine here, as the loop in Make just draws another group.
        if (bill.RowCount + 4 > RowRoom || bill.NextLinkGroup > 60) return;
        const uint8_t group = bill.NextLinkGroup++;
        const int count = 1 + Below(3);
        // The few cents from Below(9) make prices that do not divide evenly, such as 3007 for
        // three menus.
        TrackRow menu = Row(RowType::ComboMenu, BillShop::Combo, 1000 * count + Below(9), count);
        // One bit for each menu: a count of 3 gives binary 111, which is 7. Both parts carry the
        // same bits and so belong to every one of these menus.
        menu.Parts = (1u << count) - 1;
        menu.VatCode = 1;
        Add(bill, menu, group);
        for (int i = 0; i < 2; ++i) {
            TrackRow part = Item(1 + Below(3), count);
            part.Amount = Below(200);
            part.Parts = menu.Parts;
            part.MenuPosition = i + 1;
            Add(bill, part, group);
        }
    }

    std::mt19937 Random;
    const bool WithPercentages;
    int Course = 0;
};
