// Bills for tests, and the shop in which they are written.
#pragma once

#include "Shop.h"
#include "core/store/SlotMap.h"
#include "data/bill/Rows.h"
#include "data/items/PluRecord.h"
#include "data/records/Discounts.h"
#include "data/records/Modifiers.h"
#include "data/records/Payments.h"

#include <initializer_list>

// Items 1 to 9 have the VAT code of their number less 1 and cost 1.00 times their number. Codes 0 to 3 bear VAT.
struct BillShop : Shop {
    // Numbers of the shop's records. They keep clear of items 1 to 9, so that a test can put menus
    // and plain items on one bill.
    static constexpr uint16_t Menu = 20;               // parts: item 1 for 6.00, item 2 for 4.00
    static constexpr uint16_t Combo = 21;              // its price includes its items
    static constexpr uint16_t TenOff = 10, TenOn = 11; // modifiers, percent
    static constexpr uint16_t Cash = 1, Voucher = 5, Gift = 6;

    // Fills the shop before a test writes its first bill. Tests may put more records or change
    // settings afterwards, as the records stay open to Put and Settings.
    BillShop() {
        Settings([](SetupRecord& settings) {
            const uint16_t rates[] = {2000, 1000, 550, 210, 0, 0, 0, 0};
            std::copy(std::begin(rates), std::end(rates), settings.VatRates);
        });
        // Every price level gets the same price and VAT code, so what a test expects doesn't
        // depend on the level in force.
        for (uint16_t n = 1; n <= 9; ++n) {
            Put<PluRecord>(n, "Item", [&](PluRecord& item) {
                for (int level = 0; level < PriceLevels; ++level) {
                    item.Prices[level] = n * 100;
                    item.SetTaxIndex(level, n - 1);
                }
                // Groups run against the item numbers: item 1 is in group 9, item 3 in group 7. A
                // row listed as #9 after grouping by group is therefore item 1's group, not item
                // 9.
                item.GroupIndex = 10 - n;
            });
        }
        Put<PluRecord>(Menu, "Menu", [&](PluRecord& menu) {
            menu.Type = PluType::Menu;
            const Slot parts[] = {{1, 3}, {1, 0}, {2, 0}}; // course 1 and two items
            menu.Links[0] = SlotChain_Store(parts);
        });
        // Shares group 9 with item 1, so the two can fall into one row when their VAT code is the
        // same too.
        Put<PluRecord>(Combo, "Combo", [&](PluRecord& menu) {
            menu.Type = PluType::ComboMenu;
            menu.GroupIndex = 9;
            menu.ExtraPriceIncluded = 1;
        });
        // Value is positive in both modifiers, in hundredths of a percent. ReducePrice alone makes
        // this one a reduction.
        Put<ModifierRecord>(TenOff, "- 10 %", [](ModifierRecord& modifier) {
            modifier.ReducePrice = 1;
            modifier.Value = 1000;
        });
        Put<ModifierRecord>(TenOn, "+ 10 %", [](ModifierRecord& modifier) { modifier.Value = 1000; });
        Put<PaymentRecord>(Cash, "Cash", [](PaymentRecord& payment) { payment.IsCash = 1; });
        Put<PaymentRecord>(Voucher, "Voucher");
        Put<PaymentRecord>(Gift, "Gift", [](PaymentRecord& payment) { payment.Gift = 1; });
        // A bill names this record in the Quantity of a Promotion row: with quantity 7 on goods of
        // 4.00 the row comes to 0.20.
        Put<DiscountChargeRecord>(7, "5 % off", [](DiscountChargeRecord& discount) {
            discount.IsDiscount = 1;
            discount.Value = 500;
        });
    }
};

// The braces clear the record first; what follows are the fields a new bill needs set. Operator 1
// stands in all three operator fields and in the first waiter slot, so that they agree.
inline TrackRecord EmptyBill() {
    TrackRecord bill{};
    bill.VatOverride = NoVat;
    bill.NextLinkGroup = 1;
    bill.SplitCovers = 1;
    bill.CurrentOperator = bill.Waiter = bill.Operator = 1;
    bill.WaiterSlots[0] = 1;
    return bill;
}

// Amount is that of the whole row, not of one piece. VatCode and LinkGroup stay at their defaults,
// so a row made here counts as VAT code 0 unless the test sets another.
inline TrackRow Row(RowType type, uint16_t item, uint32_t amount = 0, uint16_t quantity = 1) {
    TrackRow row{};
    row.Type = type;
    row.Item = item;
    row.Quantity = quantity;
    row.Amount = amount;
    return row;
}

// An item of the shop's price, with its VAT code.
inline TrackRow Item(uint16_t item, uint16_t quantity = 1) {
    // Item(3, 2) has amount 3 x 100 x 2 = 600 and VAT code 2.
    TrackRow row = Row(RowType::Item, item, item * 100u * quantity, quantity);
    row.VatCode = item - 1;
    return row;
}

// Only places the rows. Totals, and amounts of percentage rows given as 0, come with
// Track_Recompute, which the caller has to run before relying on them.
inline TrackRecord Bill(std::initializer_list<TrackRow> rows) {
    TrackRecord bill = EmptyBill();
    SetRows(bill, {rows.begin(), rows.size()});
    return bill;
}

// "2 x #1 200, course 1": what stands in which order.
inline std::string Listed(const TrackRecord& bill) {
    // The kinds with a wording of their own are asked for first; whatever is left is written as
    // quantity, number and amount. Amounts have no sign, so plus or minus comes from the row's
    // type. Payments show no number: cash and voucher read alike.
    std::string text;
    for (const TrackRow& row : Rows(bill)) {
        if (!text.empty()) text += ", ";
        if (Is(row, RowType::Course)) {
            text += "course " + std::to_string(row.Item);
        } else if (Is(row, RowType::Subtotal)) {
            text += "subtotal";
        } else if (Is(row, RowType::Payment)) {
            text += "paid " + std::to_string(row.Amount);
        } else if ((AddingRows + SubtractingRows)(row)) {
            text += (AddingRows(row) ? '+' : '-') + std::to_string(row.Amount);
        } else {
            text += std::to_string(row.Quantity) + " x #" + std::to_string(row.Item) + ' ' + std::to_string(row.Amount);
        }
    }
    return text;
}

inline TrackRow InCourse(int course, TrackRow row) {
    row.Course = course;
    return row;
}
