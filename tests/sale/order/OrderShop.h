// A small restaurant in memory, for tests of what is ordered.
#pragma once

#include "Shop.h"
#include "data/items/PluRecord.h"
#include "data/records/Condiments.h"
#include "data/records/Discounts.h"
#include "data/records/Groups.h"
#include "data/records/Modifiers.h"

// These are the record numbers the shop stores its items under. Departments are stored as the same
// kind of record as dishes, so Mains and Starters draw on the same range of numbers and a new dish
// mustn't reuse 20 or 21.
enum ShopItem : uint16_t {
    Coffee = 1,  // 1.20
    Steak = 2,   // 18.00, course 2
    Soup = 3,    // 5.50, course 1
    Cheese = 4,  // 30.00 a kilogram, by typed weight
    Special = 5, // open price
    Lunch = 6,   // menu, 12.00
    Family = 7,  // combo menu, 25.00
    Voucher = 8, // drink card, 20.00
    Parking = 9, // by time
    Mains = 20,  // departments
    Starters = 21,
};
// Numbers of the modifier records that Change puts. NoLevel gets no record in the constructor, so
// here it stands for a number without one.
enum ShopModifier : uint16_t {
    Extra = 1,
    Without = 2,
    Half = 3,
    ByWeight = 4,
    HappyHour = 5,
    HalfMore = 6,
    NoLevel = 7
};
enum ShopCharge : uint16_t { Cover = 1, TenPercent = 11, Typed = 12 };
enum ShopGroup : uint16_t { Food = 1, Drinks = 2 }; // drinks cost 10.00 at most

class OrderShop : public Shop {
public:
    OrderShop() {
        Put<GroupRecord>(Food, "Food", [](auto& group) { group.TaxIndex = 1; });
        Put<GroupRecord>(Drinks, "Drinks", [](auto& group) { group.MaxPrice = 1000; });

        // The function given to Sell runs after the defaults, which is why this one can move
        // Coffee from Food to Drinks.
        Sell(Coffee, "Coffee", 120, [](auto& item) { item.GroupIndex = Drinks; });
        Sell(Steak, "Steak", 1800, [](auto& item) { item.DeptIndex = Mains; });
        Sell(Soup, "Soup", 550, [](auto& item) { item.DeptIndex = Starters; });
        Sell(Cheese, "Cheese", 3000, [](auto& item) { item.Weight = 1; });
        Sell(Special, "Special", 0, [](auto& item) { item.OpenPrice = 1; });
        Sell(Lunch, "Lunch", 1200, [](auto& item) { item.Type = PluType::Menu, item.Links[0] = 1; });
        Sell(Family, "Family", 2500, [](auto& item) { item.Type = PluType::ComboMenu, item.Links[0] = 1; });
        Sell(Voucher, "Drink card", 2000, [](auto& item) { item.Type = PluType::DrinkCard; });
        Sell(Parking, "Parking", 10, [](auto& item) { item.TimerMode = 1; });
        Sell(Mains, "Mains", 0, [](auto& item) { item.Type = PluType::Department, item.PresetRound = 2; });
        Sell(Starters, "Starters", 0, [](auto& item) { item.Type = PluType::Department, item.PresetRound = 1; });

        // Amounts are in cents and percentages in hundredths of a percent. Extra adds 0.50 and
        // Without takes 0.50 off, while Half takes 50 % off and HalfMore adds 50 %.
        Change(Extra, ModifierType::Item, true, false, 50);
        Change(Without, ModifierType::Item, true, true, 50);
        Change(Half, ModifierType::Item, false, true, 5000);
        Change(ByWeight, ModifierType::Measure, true, false, 1000);
        Change(HappyHour, ModifierType::PriceLevel, true, false, 2);
        Change(HalfMore, ModifierType::Item, false, false, 5000);
        Put<CondimentRecord>(1, "Butter", [](auto& condiment) { condiment.Price = 100; });
        // A negative price makes the condiment lower the dish by 1.00.
        Put<CondimentRecord>(2, "Own cup", [](auto& condiment) { condiment.Price = -100; });

        // Cover is a fixed 2.00 because IsAmount is set. TenPercent leaves it at zero, so its 1000
        // is read as 10 %.
        Put<DiscountChargeRecord>(Cover, "Cover", [](auto& charge) {
            charge.IsAmount = charge.IsCover = 1;
            charge.Value = 200;
            charge.TaxIndex = 3;
        });
        Put<DiscountChargeRecord>(TenPercent, "10 %", [](auto& charge) { charge.Value = 1000; });
    }

private:
    // Fills in price and group first and calls fill last, so an item can override either. The
    // second price is half the first in whole cents: 120 gives 60, and an item at 0 has 0 in both.
    void Sell(uint16_t n, const char* name, int32_t price, auto fill) {
        Put<PluRecord>(n, name, [&](PluRecord& item) {
            item.Prices[0] = price;
            item.Prices[1] = price / 2;
            item.GroupIndex = Food;
            fill(item);
        });
    }
    // The meaning of value hangs on isAmount: 50 with it is 0.50, 5000 without it is 50 %. The
    // sign isn't in the value but in reduces.
    void Change(uint16_t n, ModifierType type, bool isAmount, bool reduces, uint32_t value) {
        Put<ModifierRecord>(n, "Modifier", [&](ModifierRecord& modifier) {
            modifier.Type = type;
            modifier.IsAmount = isAmount;
            modifier.ReducePrice = reduces;
            modifier.Value = value;
        });
    }
};
