// What a line costs by a price list, whether its item is sold by the piece, by weight or by the minute.
#pragma once

#include "data/bill/TrackRecord.h"

#include <optional>
#include <span>
#include <vector>

struct PluRecord;

// Of so much of it, in thousandths of the modifier's unit; a scale tells what all pieces weigh, in those of a kilo.
// Nothing: more than can be counted.
std::optional<int64_t> Item_PriceOfMeasure(bool isOnScale, int32_t unit, uint32_t measure, uint32_t value,
                                           uint16_t quantity);

// Of an item with what stands behind it on the bill. By weight or time it keeps the price of a unit, and costs nothing
// until it is weighed, or its timer has stopped.
std::optional<int64_t> Line_PriceAt(std::span<TrackRow> line, int32_t unit);

// The one that a modifier of the item names, else this one.
int Line_PriceList(std::span<const TrackRow> line, int list);

// It was typed, or stands on a label: what the till's scale sells has a weight otherwise.
bool Line_HasOwnPrice(std::span<const TrackRow> line, const PluRecord&);

// What was typed stays, and so does a guest's share of a bottle.
bool Line_IsOfNoList(std::span<const TrackRow> line, const PluRecord&);

bool Row_NamesPriceList(const TrackRow&); // a modifier that sells its item by another one, as to take away
uint8_t Item_VatCode(const PluRecord&, int list);
// Of a dish in a menu: by the price list, unless it was given a rate of its own as part of menus.
uint8_t Dish_VatCode(const PluRecord&, int list);
void Menu_TaxDishes(TrackRecord&, const TrackRow& menu, int list);

int32_t Pair_Price(std::span<const uint16_t> dishes, int priceLevel);
std::vector<int> DishesOfPair(const TrackRecord&, int row); // their rows; empty: it is no pair
