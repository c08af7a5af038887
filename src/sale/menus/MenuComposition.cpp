#include "sale/menus/MenuComposition.h"

#include "bill/ItemPrices.h"
#include "bill/KindCharge.h"
#include "bill/OrderRounds.h"
#include "bill/RowOrder.h"
#include "bill/TrackSplit.h"
#include "bill/TrackTotals.h"
#include "bill/VoidLog.h"
#include "bill/stock/StockControl.h"
#include "core/Money.h"
#include "data/bill/OrderEvents.h"
#include "data/bill/RowMarks.h"
#include "data/bill/Rows.h"
#include "data/items/Composition.h"
#include "data/items/ItemFields.h"
#include "data/promotions/PromotionRules.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "sale/menus/MenuLists.h"
#include "sale/menus/PartPicker.h"
#include "sale/promotions/Promotions.h"
#include "sale/screen/SaleMessages.h"

#include <map>
#include <set>

namespace {

constexpr uint32_t TakenOut = 0x80000000; // as the parts of an item that the waiter has taken out of its menu

bool IsTakenOut(const TrackRow& row) { return row.LinkGroup == 0 && !row.Timed && row.Parts & TakenOut; }

PluRecord RecordOf(uint16_t item) {
    CPluCursor cursor;
    return cursor.Read(item) ? cursor.Record : PluRecord{};
}

int32_t PriceOf(uint16_t item, int level) { return RecordOf(item).Prices[level]; }

// What the guest pays for an item beside the price of its menu.
int32_t PriceBeside(uint16_t menu, uint16_t item) {
    return RecordOf(menu).ExtraPriceIncluded ? 0 : PriceOf(item, SupplementLevel);
}

// By which the menu was sold, whatever list holds by now.
int PriceListOf(const TrackRow& menu, int now) {
    const PluRecord record = RecordOf(menu.Item);
    const auto isIt = [&](int list) { return int64_t{record.Prices[list]} * menu.Quantity == menu.Amount; };
    for (int list = 0; !isIt(now) && list < SupplementLevel; ++list)
        if (isIt(list)) return list;
    return now;
}

// A lunch menu has no price in the evening's list: there it is no gift, but isn't sold.
bool IsOfOtherLists(uint16_t menu, int list) {
    const PluRecord record = RecordOf(menu);
    return record.Prices[list] == 0 && ItemFields_HasPrice(record);
}

// Who takes a part of his menu away eats it here, by the till's list.
int CommonList(std::span<const int> lists, int level) {
    const bool isCommon = !lists.empty() && std::ranges::count(lists, lists[0]) == std::ssize(lists);
    return isCommon ? lists[0] : level;
}

bool IsSaving(const TrackRow& row) {
    return DiscountRows(row) || Is(row, RowType::PercentOff) || (Row_IsOfPromotion(row) && LowersTotal(row.Promo));
}

template<class P> bool HasAttached(std::span<const TrackRow> rows, const TrackRow& item, P wanted) {
    const auto behind = rows.subspan(&item - rows.data() + 1);
    return std::any_of(behind.begin(), std::ranges::find_if_not(behind, AttachedRows), wanted);
}

bool IsReduced(std::span<const TrackRow> rows, const TrackRow& item) { return HasAttached(rows, item, IsSaving); }

using Offers = std::map<uint16_t, int64_t>; // what is taken off a piece of each item

// By this hour's promotions. At the counter nobody has given it yet, and at a table not to what has just been ordered.
Offers OffersOf(const TrackRecord& bill) {
    Offers offers;
    TrackRecord given = bill;
    if (PromotionRules()->empty() || !Promotions_GiveUnseen(given)) return offers;
    for (int i = 0; i < given.RowCount; ++i) {
        const TrackRow& item = given.Row[i];
        if (!Is(item, RowType::Item) || item.LinkGroup) continue;
        const auto line = Rows(given).subspan(i, EndOfRun(given, i, AttachedRows) - i);
        int64_t saved = int64_t{Line_FullAmount(line)} - item.Amount;
        for (const TrackRow& row : line) saved += Row_IsOfPromotion(row) && LowersTotal(row.Promo) ? row.Amount : 0;
        if (saved <= 0) continue;
        int64_t& most = offers[item.Item];
        most = std::max(most, saved / std::max<int>(item.Quantity, 1));
    }
    return offers;
}

int32_t DueWithOffers(TrackRecord bill) {
    Promotions_GiveUnseen(bill);
    return bill.RunningTotal;
}

// The toy of a children's menu has no price of its own: without its menu nobody could pay.
bool IsSoldInMenusOnly(const TrackRow& row) { return ItemRows(row) && !row.PriceMissing && Row_LacksPrice(row); }

bool IsCheaper(const TrackRecord& bill, const TrackRecord& than) {
    const auto unsold = [](const TrackRecord& one) { return std::ranges::count_if(Rows(one), IsSoldInMenusOnly); };
    return unsold(bill) <= unsold(than) && DueWithOffers(bill) < DueWithOffers(than);
}

struct Line { // with what belongs to it
    std::span<const TrackRow> Rows;
    int Pieces; // that menus can take one by one
};

std::vector<Line> LinesOf(const TrackRecord& bill) {
    std::vector<Line> lines;
    for (int i = 0; i < bill.RowCount;) {
        const TrackRow& head = bill.Row[i];
        const int end = Is(head, RowType::Item) ? EndOfRun(bill, i, Row_IsOfLine) : i + 1;
        const int pieces = Is(head, RowType::Item) && !head.Shared ? std::max<int>(head.Quantity, 1) : 1;
        lines.push_back({Rows(bill).subspan(i, end - i), pieces});
        i = end;
    }
    return lines;
}

// A row for each piece of an item, each with its share of what belongs to it.
std::vector<TrackRow> UnitRows(const std::vector<Line>& lines) {
    std::vector<TrackRow> units;
    for (const auto& [rows, pieces] : lines) {
        const TrackRow& head = rows[0];
        for (int piece = 0; piece < pieces; ++piece) {
            const bool isUnheard = head.RoundQuantity && piece >= head.RoundQuantity; // the kitchen has the others
            for (const TrackRow& row : rows) {
                TrackRow& unit = units.emplace_back(row);
                if (pieces > 1) unit.Amount = RowAmount(SplitAmount(row.Amount, pieces)[piece]);
                if (pieces > 1 && HasSumInExtra(row)) unit.Extra = SplitAmount(row.Extra, pieces)[piece];
                if (pieces > 1 && &row == &head) {
                    unit.Quantity = 1;
                    unit.RoundQuantity = 0;
                    unit.NewPieces = piece >= pieces - head.NewPieces; // the guest knows the others
                }
                if (isUnheard && &row == &head) unit.Sent = unit.PrinterMask = 0;
            }
        }
    }
    return units;
}

struct Candidate {
    uint16_t Menu = 0;
    std::array<uint16_t, ComboLevels> Slots{}; // the item of each position
    uint8_t Link = 0;                          // of the menu on the bill that it would take the place of
    uint8_t Seat = 0;                          // whose dishes they are
    int64_t Cost = 0;                          // beside that of its items alone: the lower, the more it saves
    int NotSoldAlone = 0;                      // of its items: they can't be left over
    int Filled = 0, SameLink = 0;

    auto operator<=>(const Candidate&) const = default;
};

// Marked rows are out of the game: from the start, or because a menu has taken them.
class MenuComposer {
public:
    MenuComposer(const TrackRecord& bill, uint8_t level, bool isChosen, const Offers& due, uint16_t leftOut,
                 bool dearestFirst)
        : Due(due), Lines(LinesOf(bill)), Units(UnitRows(Lines)), Level(level), IsChosen(isChosen), LeftOut(leftOut),
          NextLink(bill.NextLinkGroup) {
        std::set<uint8_t> open;
        for (const TrackRow& row : Units) {
            if (Is(row, RowType::OpenCombo) || (!IsChosen && IsListedNoMore(row))) open.insert(row.LinkGroup);
            NextLink = std::max(NextLink, row.LinkGroup + 1);
        }
        for (TrackRow& row : Units) {
            const bool isIn = Row_IsOfPayer(bill, row) && !IsTakenOut(row) && !HasOwnTerms(row);
            if (!isIn || open.contains(row.LinkGroup)) row.Marked = 1;
            Order.push_back(&row);
        }
        if (dearestFirst)
            std::ranges::stable_sort(Order, std::greater(), [](const TrackRow* row) { return int64_t{row->Amount}; });
    }

    bool Compose() {
        for (const bool isOfMenu : {true, false}) // a free item may take the place of one that a menu has lost
            for (const TrackRow& row : Units)
                if (IsFree(row) && (row.LinkGroup != 0) == isOfMenu) Extend(row);
        std::erase_if(Candidates, [&](const Candidate& c) { return c.Filled != Lists->Positions.at(c.Menu); });
        std::ranges::stable_sort(Candidates, {}, [](const Candidate& c) {
            return std::tuple(-c.NotSoldAlone, -c.SameLink, c.Cost, -c.Filled);
        });
        bool changed = false;
        for (Candidate& candidate : Candidates) {
            while (Apply(candidate)) changed = true;
        }
        return changed;
    }

    bool WriteRows(TrackRecord& bill) {
        JoinUntaken();
        if (Units.size() + NewMenus.size() > JoinedRows) return false;
        Units.insert(std::ranges::find_if_not(Units, RowTypes{RowType::Covers}), NewMenus.begin(), NewMenus.end());
        const TrackRow* head = nullptr;
        for (TrackRow& row : Units) {
            row.Marked = 0;
            bill.HasStockItems |= row.StockTracked;
            if (!Row_IsOfLine(row)) head = Is(row, RowType::Item) || Is(row, RowType::ComboMenu) ? &row : nullptr;
            if (!Row_IsOfLine(row) || !head || head->Timed) continue;
            row.LinkGroup = head->LinkGroup;
            row.MenuPosition = head->MenuPosition;
            row.Parts = head->Parts;
        }
        bill.NextLinkGroup = static_cast<uint8_t>(NextLink);
        return SetRows(bill, Units);
    }

private:
    // A discount or gift is to reach all pieces of a line that no menu has taken, as without menus.
    void JoinUntaken() {
        std::vector<TrackRow> rows;
        auto unit = Units.begin();
        for (const auto& [whole, pieces] : Lines) {
            const auto end = unit + std::ssize(whole) * pieces;
            const bool isTaken = std::any_of(unit, end, [](const TrackRow& row) { return row.LinkGroup != 0; });
            if (pieces == 1 || isTaken)
                AddRest(rows, {unit, end}, whole.size());
            else
                rows.insert(rows.end(), whole.begin(), whole.end());
            unit = end;
        }
        Units = std::move(rows);
    }
    static void AddRest(std::vector<TrackRow>& rows, std::span<const TrackRow> units, size_t size) {
        std::optional<size_t> rest; // where its row stands
        for (; !units.empty(); units = units.subspan(size)) {
            const TrackRow& piece = units[0];
            const bool isLeft = piece.LinkGroup == 0;
            const auto isKnownAs = [&](const TrackRow& row) { // by the kitchen
                return row.Sent == piece.Sent && row.PrinterMask == piece.PrinterMask;
            };
            if (isLeft && rest && isKnownAs(rows[*rest])) {
                AddPiece(std::span(rows).subspan(*rest), units.first(size));
            } else {
                if (isLeft) rest = rows.size();
                rows.insert(rows.end(), units.begin(), units.begin() + static_cast<std::ptrdiff_t>(size));
            }
        }
    }
    static void AddPiece(std::span<TrackRow> line, std::span<const TrackRow> piece) {
        line[0].Quantity++;
        line[0].NewPieces += piece[0].NewPieces;
        for (size_t i = 0; i < piece.size(); ++i) {
            line[i].Amount = RowAmount(int64_t{line[i].Amount} + piece[i].Amount);
            AddSumInExtra(line[i], piece[i]);
        }
    }

    // What is given away, or part of a menu of the other kind, can't be charged as a part of this one.
    static bool HasOwnTerms(const TrackRow& row) {
        const bool isOfPair = row.Attached && row.LinkGroup == 0;
        return Is(row, RowType::Item) && (row.Quantity != 1 || Row_IsFree(row) || MenuNumber(row) || isOfPair);
    }
    static bool IsFree(const TrackRow& row) { return Is(row, RowType::Item) && !row.Marked; }

    // Its menu is made of other dishes since. The guest has it as it was.
    bool IsListedNoMore(const TrackRow& row) const {
        if (!Is(row, RowType::Item) || !row.LinkGroup) return false;
        const auto menu = std::ranges::find_if(Units, [&](const TrackRow& head) {
            return Is(head, RowType::ComboMenu) && head.LinkGroup == row.LinkGroup;
        });
        if (menu == Units.end() || !Lists->Positions.contains(menu->Item)) return false;
        const auto places = Lists->Places.find(row.Item);
        return places == Lists->Places.end() ||
               std::ranges::find(places->second, menu->Item, &MenuLists::Place::Menu) == places->second.end();
    }

    // Only the waiter can join what several guests eat: one of them would pay for all.
    uint8_t SeatOf(const TrackRow& row) const { return IsChosen ? 0 : row.Seat; }

    // Every set of rows that fits a menu is a candidate; equal ones are kept once.
    void Extend(const TrackRow& row) {
        const auto places = Lists->Places.find(row.Item);
        if (places == Lists->Places.end()) return;
        const PluRecord record = RecordOf(row.Item);
        const int64_t alone = record.Prices[Level] - OfferOf(row); // also of what its menu may let go
        const bool isSoldAlone = record.Prices[Level] || !record.NoZeroPrice;
        const auto add = [&](Candidate grown, int position, int64_t cost) {
            grown.Slots[position] = row.Item;
            grown.Cost += cost;
            grown.NotSoldAlone += !isSoldAlone;
            ++grown.Filled;
            grown.SameLink += row.LinkGroup == grown.Link;
            if (Known.insert(grown).second) Candidates.push_back(grown);
        };
        const size_t earlier = Candidates.size();
        for (const auto& [menu, position] : places->second)
            add({.Menu = menu, .Link = row.LinkGroup, .Seat = SeatOf(row), .Cost = PriceOf(menu, Level)}, position,
                PriceBeside(menu, row.Item) - alone);
        for (const auto& [menu, position] : places->second) {
            const int64_t cost = PriceBeside(menu, row.Item) - alone;
            for (size_t i = 0; i < earlier; ++i) {
                const Candidate& other = Candidates[i];
                const bool fits = row.LinkGroup ? other.Link == row.LinkGroup : other.Seat == SeatOf(row);
                if (other.Menu == menu && !other.Slots[position] && fits) add(other, position, cost);
            }
        }
    }

    // By position; rows of its own menu first, and those at their full price.
    std::optional<std::array<TrackRow*, ComboLevels>> RowsFor(const Candidate& candidate) {
        std::array<TrackRow*, ComboLevels> taken{};
        auto wanted = candidate.Slots;
        for (const auto& [link, isReduced] :
             {std::pair{candidate.Link, false}, {candidate.Link, true}, {uint8_t{0}, false}, {uint8_t{0}, true}}) {
            for (TrackRow* row : Order) {
                const auto slot = std::ranges::find(wanted, row->Item);
                if (!IsFree(*row) || row->LinkGroup != link || !row->Item || slot == wanted.end()) continue;
                if (IsReduced(Units, *row) != isReduced) continue;
                if (!link && SeatOf(*row) != candidate.Seat) continue;
                if (std::ranges::count(taken, row)) continue;
                taken[slot - wanted.begin()] = row;
                *slot = 0;
            }
        }
        return wanted == decltype(wanted){} ? std::optional(taken) : std::nullopt;
    }

    int ListOf(const TrackRow& row) const {
        return Line_PriceList(std::span(Units).subspan(&row - Units.data()), Level);
    }
    int ListOf(std::span<TrackRow* const> taken) const {
        std::vector<int> lists;
        for (const TrackRow* row : taken)
            if (row) lists.push_back(ListOf(*row));
        return CommonList(lists, Level);
    }

    // What a dish gets that stands alone
    int64_t OfferOf(const TrackRow& row) const {
        const auto offer = Due.find(row.Item);
        return Is(row, RowType::Item) && offer != Due.end() ? offer->second : 0;
    }
    int64_t OfferDue(const TrackRow& row) const { // if it hasn't got it yet
        return row.LinkGroup || HasAttached(Units, row, Row_IsOfPromotion) ? 0 : OfferOf(row);
    }

    // What its menu no longer holds costs its own price again.
    bool IsDearer(const Candidate& candidate, std::span<TrackRow* const> taken) const {
        int64_t now = 0, then = PriceOf(candidate.Menu, ListOf(taken));
        bool isOfTaken = false;
        for (const TrackRow& row : Units) {
            const bool isTaken = std::ranges::count(taken, &row) != 0;
            if (!AttachedRows(row)) isOfTaken = isTaken;
            if (isOfTaken && IsSaving(row)) now -= row.Amount; // it would be lost
            const bool isOfMenu = candidate.Link && row.LinkGroup == candidate.Link && !AttachedRows(row);
            if (!isTaken && !isOfMenu) continue;
            if (isTaken && IsSoldInMenusOnly(row)) return false;
            now += row.Amount - OfferDue(row);
            if (Is(row, RowType::Item))
                then += isTaken ? PriceBeside(candidate.Menu, row.Item) : PriceOf(row.Item, ListOf(row));
        }
        return then > now;
    }

    bool IsOnBill(const Candidate& candidate) const {
        return candidate.Link && std::ranges::any_of(Units, [&](const TrackRow& row) {
                   return Is(row, RowType::ComboMenu) && row.LinkGroup == candidate.Link && row.Item == candidate.Menu;
               });
    }

    // Whatever price list holds by now, it keeps the price it was sold at.
    bool IsThere(const Candidate& candidate, std::span<TrackRow* const> taken) const {
        const auto isItsPart = [&](const TrackRow* row) { return !row || row->LinkGroup == candidate.Link; };
        return std::ranges::all_of(taken, isItsPart) && IsOnBill(candidate);
    }

    bool Apply(Candidate& candidate) {
        const auto rows = RowsFor(candidate);
        if (!rows) return false;
        if (IsThere(candidate, *rows)) {
            for (TrackRow* row : *rows)
                if (row) row->Marked = 1;
            Settle(candidate.Link);
            return true;
        }
        const int common = ListOf(*rows), list = IsOfOtherLists(candidate.Menu, common) ? Level : common;
        if (!IsChosen && (IsOfOtherLists(candidate.Menu, list) || IsDearer(candidate, *rows))) return false;
        const bool isNew = !IsOnBill(candidate);
        if (isNew && (candidate.Menu == LeftOut || StockControl_LeftToSell(candidate.Menu, Made) == 0)) return false;
        TrackRow* menu = MenuRowFor(candidate.Link);
        if (!menu) return false;
        const PluRecord record = RecordOf(candidate.Menu);
        if (isNew) {
            Made.push_back(candidate.Menu);
            menu->StockTracked = record.Stock != 0;
            menu->StockBooked = 0;
        }
        menu->Item = candidate.Menu;
        menu->Commission = record.Commission != 0;
        int64_t price = record.Prices[list];
        menu->VatCode = Item_VatCode(record, list);
        for (uint8_t position = 0; position < candidate.Filled; ++position) {
            TrackRow& row = *(*rows)[position];
            row.LinkGroup = menu->LinkGroup;
            row.MenuPosition = position + 1;
            row.Parts = row.Attached = row.Marked = 1;
            row.PriceMissing = 0;
            const PluRecord part = RecordOf(row.Item);
            row.VatCode = Dish_VatCode(part, list);
            const auto line = std::span(Units).subspan(&row - Units.data());
            row.Amount = RowAmount(Line_PriceAt(line, part.Prices[SupplementLevel]).value_or(MostAmount));
            if (record.ExtraPriceIncluded) price -= row.Amount + ExtrasOf(row);
            menu->Seat = row.Seat;
            menu->WaiterSlot = row.WaiterSlot;                  // who has sold it
            menu->OnPreBill |= row.OnPreBill && !row.NewPieces; // its guest may have paid for the dish
        }
        menu->Amount = RowAmount(price);
        return true;
    }

    // Percentages follow the item, which costs its supplement now.
    static int64_t ExtraBeside(const TrackRow& item, const TrackRow& extra) {
        const auto percentage = Row_ModifierPercentage(extra);
        return percentage ? Amount_Percent(item.Amount, *percentage) : +extra.Amount;
    }

    // What was chosen with an item, as far as it costs more.
    int64_t ExtrasOf(const TrackRow& item) const {
        int64_t sum = 0;
        for (const TrackRow* row = &item + 1; row != Units.data() + Units.size() && AttachedRows(*row); ++row)
            if ((CondimentRows + ModifierRows)(*row)) sum += (SubtractingRows(*row) ? -1 : 1) * ExtraBeside(item, *row);
        return std::max<int64_t>(sum, 0);
    }

    // The menu has its items; others make one of their own.
    void Settle(uint8_t link) {
        for (Candidate& other : Candidates) other.Link = other.Link == link ? 0 : other.Link;
    }

    // That of the bill, whose items are free again, or a new one.
    TrackRow* MenuRowFor(uint8_t link) {
        const auto isIt = [&](const TrackRow& row) { return Is(row, RowType::ComboMenu) && row.LinkGroup == link; };
        if (const auto menu = std::ranges::find_if(Units, isIt); link && menu != Units.end()) {
            for (TrackRow& row : Units) {
                if (row.LinkGroup != link || !Is(row, RowType::Item)) continue;
                Track_TakeOutOfMenu(std::span(Units).subspan(&row - Units.data()), Level);
                row.Marked = 0;
            }
            Settle(link);
            menu->Parts = 1;
            return &*menu;
        }
        if (NextLink >= UINT8_MAX) return nullptr;
        TrackRow& menu = NewMenus.emplace_back(TrackRow{});
        menu.Type = RowType::ComboMenu;
        menu.Quantity = menu.Parts = 1;
        menu.LinkGroup = static_cast<uint8_t>(NextLink++);
        return &menu;
    }

    const std::shared_ptr<const MenuLists> Lists = Menu_Lists();
    const Offers& Due;
    const std::vector<Line> Lines;
    std::vector<TrackRow> Units, NewMenus;
    std::vector<TrackRow*> Order; // in which menus take the units
    std::vector<uint16_t> Made;   // menus that the bill didn't have
    const uint8_t Level;
    const bool IsChosen;    // by the waiter, whatever it costs
    const uint16_t LeftOut; // a menu that the bill gets no more of
    int NextLink;
    std::vector<Candidate> Candidates;
    std::set<Candidate> Known;
};

// Else a part would get the price back that a promotion had lowered.
void DropPromotionsOfParts(TrackRecord& bill) {
    bool isPart = false;
    DropRows(bill, [&](const TrackRow& row) {
        if (!AttachedRows(row)) isPart = Is(row, RowType::Item) && row.LinkGroup;
        return isPart && Row_IsOfPromotion(row);
    });
}

int64_t LinesTotal(const TrackRecord& bill) {
    int64_t total = 0;
    for (const TrackRow& row : Rows(bill)) total += LineRows(row) && !row.SecondTotal ? row.Amount : 0;
    return total;
}

// Also of what was given away or lost, which the report tells at its price.
int64_t LinesWorth(const TrackRecord& bill) {
    int64_t worth = 0;
    for (const TrackRow& row : Rows(bill)) worth += LineRows(row) ? Row_Worth(row) : 0;
    return worth;
}

void CountSavedRows(TrackRecord& bill) {
    if (bill.SavedRowCount)
        bill.SavedRowCount = static_cast<uint8_t>(FindRowBack(bill, [](const TrackRow& row) { return row.Saved; }) + 1);
}

// Who has the dishes of a menu and makes nothing more for it would take its name, which came alone, for another one.
void KeepLoneNamesFromCooks(TrackRecord& bill) {
    for (TrackRow& menu : Rows(bill)) {
        if (!Is(menu, RowType::ComboMenu) || menu.Sent) continue;
        uint32_t done = 0, due = 0;
        for (const TrackRow& row : Rows(bill)) {
            if (!Is(row, RowType::Item) || row.LinkGroup != menu.LinkGroup) continue;
            const uint32_t madeBy = Row_MadeBy(bill, row);
            done |= madeBy;
            if (!row.OnHold) due |= Item_Cooks(bill, RecordOf(row.Item)) & ~madeBy;
        }
        menu.PrinterMask |= done & ~due;
    }
}

bool MakeMenus(TrackRecord& bill, uint8_t level, bool isChosen, const Offers& due, uint16_t leftOut = 0,
               bool dearestFirst = false) {
    MenuComposer composer(bill, level, isChosen, due, leftOut, dearestFirst);
    if (!composer.Compose() || !composer.WriteRows(bill)) return false;
    KeepLoneNamesFromCooks(bill);
    DropPromotionsOfParts(bill);
    Track_ClearMarks(bill);
    Track_RegroupBehindMenu(bill); // or the next key would be for another dish
    CountSavedRows(bill);
    bill.Changed = 1;
    return true;
}

std::set<uint16_t> MenusAdded(const TrackRecord& bill, const TrackRecord& before) {
    std::map<uint16_t, int> more;
    for (const TrackRow& row : Rows(bill)) more[row.Item] += Is(row, RowType::ComboMenu);
    for (const TrackRow& row : Rows(before)) more[row.Item] -= Is(row, RowType::ComboMenu);
    std::set<uint16_t> menus;
    for (const auto& [menu, count] : more)
        if (count > 0) menus.insert(menu);
    return menus;
}

// One was ordered in the happy hour, or by a student.
bool HasDishAtTwoPrices(const TrackRecord& bill) {
    std::map<uint16_t, int64_t> prices;
    return AnyRow(bill, [&](const TrackRow& row) {
        if (!Is(row, RowType::Item) || row.LinkGroup || !row.Quantity) return false;
        const int64_t price = row.Amount / row.Quantity;
        return prices.emplace(row.Item, price).first->second != price;
    });
}

bool ComposeRows(TrackRecord& bill, uint8_t level, bool keepMarks) {
    TrackRecord work = bill;
    Track_ClearMarks(bill);
    if (!keepMarks) Track_ClearMarks(work);
    if (Menu_Lists()->Places.empty() || Track_ExpandMenus(work) == MenuExpansion::NoRoom) return false;
    const Offers due = keepMarks ? Offers() : OffersOf(work);
    const TrackRecord before = work;
    bool isComposed = MakeMenus(work, level, keepMarks, due);
    const auto tryOther = [&](const Offers& offers, uint16_t leftOut, bool dearestFirst = false) {
        TrackRecord other = before;
        if (!MakeMenus(other, level, keepMarks, offers, leftOut, dearestFirst) || !IsCheaper(other, work)) return;
        work = other;
        isComposed = true;
    };
    // The second starter that is free is so for one guest only: menus for both may still cost less.
    if (!due.empty()) tryOther({}, 0);
    if (!keepMarks && HasDishAtTwoPrices(before)) tryOther(due, 0, true);
    if (!keepMarks) // one guest has a starter, the other a dessert: two small menus may cost less than a large one
        for (const uint16_t menu : MenusAdded(work, before)) tryOther(due, menu);
    if (isComposed) bill = work;
    return isComposed;
}

// What lines cost more than on the price list that holds now. A menu may save on the list, not change it.
int64_t AboveList(const TrackRecord& bill, uint8_t level) {
    int64_t sum = 0;
    for (const TrackRow& row : Rows(bill)) {
        const bool hasPrice = (Is(row, RowType::Item) && !row.LinkGroup) || Is(row, RowType::ComboMenu);
        if (!hasPrice || row.SecondTotal) continue;
        sum += std::max<int64_t>(row.Amount - int64_t{PriceOf(row.Item, level)} * row.Quantity, 0);
    }
    return sum;
}

// False: it is as before.
bool TellWhatIsSaved(TrackRecord& bill, const TrackRecord& before, int64_t saved) {
    const int menu = FindRow(bill, RowTypes{RowType::ComboMenu}), line = menu < 0 ? FindRow(bill, LineRows) : menu;
    if (saved <= 0 || line < 0) return true;
    const int32_t amount = Track_WithService(bill, static_cast<int32_t>(saved));
    if (bill.SavedRowCount == 0) return Track_CountVoided(bill, 1, amount), true;
    if (Track_LogCheaperLine(bill, bill.Row[line], amount)) return true;
    bill = before;
    return false;
}

int MenusOf(const TrackRecord& bill, uint8_t link) {
    int menus = 0;
    for (const TrackRow& row : Rows(bill))
        menus += Is(row, RowType::ComboMenu) && row.LinkGroup == link ? row.Quantity : 0;
    return menus;
}

// What its dishes cost alone, twice: nothing for what is given away, and half of it for a child's portion.
int64_t WorthOfDishes(const TrackRecord& bill, uint8_t link, int level) {
    int64_t worth = 0;
    for (const TrackRow& row : Rows(bill)) {
        const bool isDish = Is(row, RowType::Item) && row.LinkGroup == link && !Row_IsFree(row);
        if (isDish) worth += int64_t{PriceOf(row.Item, level)} * row.Quantity * (IsReduced(Rows(bill), row) ? 1 : 2);
    }
    return worth;
}

std::multiset<uint16_t> ModifiersOfLists(const TrackRecord& bill) {
    std::multiset<uint16_t> modifiers;
    for (const TrackRow& row : Rows(bill))
        if (Row_NamesPriceList(row)) modifiers.insert(row.Item);
    return modifiers;
}

int ListOfDishes(const TrackRecord& bill, uint8_t link, int level) {
    std::vector<int> lists;
    for (const TrackRow& row : Rows(bill))
        if (Is(row, RowType::Item) && row.LinkGroup == link)
            lists.push_back(Line_PriceList(Rows(bill).subspan(&row - bill.Row), level));
    return CommonList(lists, level);
}

// Each menu stands alone, and names the line that it comes from if that has lost a dish, or got a cheaper one. Of equal
// ones only some may lack it.
bool TakeMenusApart(TrackRecord& bill, const TrackRecord& before, int level) {
    const TrackRecord now = bill;
    for (TrackRow& row : Rows(bill)) {
        const uint8_t link = row.LinkGroup;
        const bool isLess = link && WorthOfDishes(now, link, level) < WorthOfDishes(before, link, level);
        row.WorkIndex = isLess ? link : uint8_t{0};
    }
    if (Track_ExpandMenus(bill) != MenuExpansion::Done) return false;
    CountSavedRows(bill);
    return true;
}

bool LacksDish(const TrackRecord& bill, const TrackRow& menu, const TrackRecord& before, int level) {
    const int menus = MenusOf(before, menu.WorkIndex);
    const int64_t worth = WorthOfDishes(bill, menu.LinkGroup, level);
    return menu.WorkIndex && worth * menus < WorthOfDishes(before, menu.WorkIndex, level);
}

// Dishes that are sold in menus only cost nothing alone.
bool SavesOnDishes(const TrackRecord& bill, uint8_t link, int level) {
    int64_t price = 0, alone = 0;
    for (const TrackRow& row : Rows(bill)) {
        if (row.LinkGroup != link || !LineRows(row)) continue;
        price += row.Amount;
        if (Is(row, RowType::Item)) alone += int64_t{PriceOf(row.Item, level)} * row.Quantity;
    }
    return price <= alone;
}

// The bill without the menu, which stands alone, if it can do without.
std::optional<TrackRecord> Without(const TrackRecord& bill, const TrackRow& menu, uint8_t level) {
    const auto isPart = [&](const TrackRow& row, RowType type) {
        return Is(row, type) && row.LinkGroup == menu.LinkGroup;
    };
    const int dish = FindRow(bill, [&](const TrackRow& row) { return isPart(row, RowType::Item); });
    const bool isOpen = AnyRow(bill, [&](const TrackRow& row) { return isPart(row, RowType::OpenCombo); });
    if (Row_IsFree(menu) || dish < 0 || isOpen) return {};
    TrackRecord apart = bill;
    Track_ClearMarks(apart);
    Track_Mark(apart, dish, true);
    for (int i = 0; i < 2; ++i) Menu_Dissolve(apart, level); // the second time it may join menus again
    Track_ClearMarks(apart);
    return apart;
}

std::optional<TrackRecord> CheaperWithout(const TrackRecord& bill, const TrackRow& menu, uint8_t level) {
    const std::optional<TrackRecord> apart = Without(bill, menu, level);
    return apart && IsCheaper(*apart, bill) ? apart : std::nullopt;
}

// Another dish may take the place of one that costs less alone. False: no menu can be made cheaper.
bool ExchangeDishes(TrackRecord& bill, uint8_t level) {
    const TrackRecord now = bill;
    for (const TrackRow& menu : Rows(now)) {
        if (!Is(menu, RowType::ComboMenu) || !SavesOnDishes(now, menu.LinkGroup, PriceListOf(menu, level))) continue;
        std::optional<TrackRecord> anew = Without(now, menu, level);
        if (anew) ComposeRows(*anew, level, false);
        if (anew && IsCheaper(*anew, now)) return bill = *anew, true;
    }
    return false;
}

// He pays the same whether he shows his card before he orders or after it.
bool ExchangeForMember(TrackRecord& bill, uint8_t level) {
    TrackRecord anew = bill;
    if (!ExchangeDishes(anew, level) || !Promotions_HasOffersForMembers(anew)) return false;
    while (ExchangeDishes(anew, level)) continue;
    bill = anew;
    return true;
}

bool DissolveIfDearer(TrackRecord& bill, const TrackRow& menu, uint8_t level) {
    std::optional<TrackRecord> apart = CheaperWithout(bill, menu, level);
    if (!apart || !TellWhatIsSaved(*apart, bill, LinesWorth(bill) - LinesWorth(*apart))) return false;
    bill = *apart;
    return true;
}

// The chosen menu and the marked item are composed anew, and nothing else.
bool JoinChosenMenu(TrackRecord& bill, int item) {
    const MenuPart menu = SelectSplit_Choose(bill);
    if (menu.LinkGroup == 0) return true;
    for (int i = 0; i < bill.RowCount; ++i) {
        const TrackRow& row = bill.Row[i];
        Track_Mark(bill, i, i != item && !(row.LinkGroup == menu.LinkGroup && row.Parts & menu.Bit));
    }
    return Menu_ComposeTrack(bill, SystemData.PriceLevel, true);
}

// A row may stand for the menus of several guests, who keep theirs. False: the waiter has chosen none.
bool PartFromEqualMenus(TrackRecord& bill, int item) {
    const TrackRow row = bill.Row[item];
    const int menu = Track_MenuOfLink(bill, row.LinkGroup);
    if (menu < 0 || bill.Row[menu].Quantity < 2) return true;
    const uint32_t parts = row.Quantity > 1 ? BillSplit_Choose(bill, item, PartChoice::ToSplit) : +row.Parts;
    if (parts == 0 || !Track_SplitOffParts(bill, row.LinkGroup, parts)) return false;
    const int own = FindRow(bill, [&](const TrackRow& part) {
        return part.Marked && Is(part, RowType::Item) && part.MenuPosition == row.MenuPosition;
    });
    Track_ClearMarks(bill);
    Track_Mark(bill, own, true);
    return true;
}

} // namespace

bool Menu_ComposeTrack(TrackRecord& bill, uint8_t level, bool keepMarks) {
    const TrackRecord before = bill;
    if (!ComposeRows(bill, level, keepMarks)) return false;
    if (!keepMarks && bill.PromotionCard) ExchangeForMember(bill, level);
    int64_t saved = LinesTotal(before) - LinesTotal(bill);
    if (!bill.Provisional) // else the guest may have paid all that the pre-bill said
        saved = std::min(saved, AboveList(before, level) - AboveList(bill, level));
    return TellWhatIsSaved(bill, before, saved);
}

void Menu_Dissolve(TrackRecord& bill, uint8_t level) {
    const int found = FindRow(bill, [](const TrackRow& row) {
        return row.Marked && Is(row, RowType::Item) && (row.LinkGroup || IsTakenOut(row));
    });
    if (found < 0) return;
    const uint8_t link = bill.Row[found].LinkGroup;
    if (link == 0) {
        bill.Row[found].Parts = 0;
        return;
    }
    const auto isItsMenu = [&](const TrackRow& row) { return Is(row, RowType::ComboMenu) && row.LinkGroup == link; };
    const bool isWhole = AnyRow(bill, [&](const TrackRow& row) { return isItsMenu(row) && row.Marked; });
    const int menu = FindRow(bill, isItsMenu);
    const int end = menu < 0 ? menu : EndOfRun(bill, menu, AttachedRows);
    const int list = menu < 0 ? level : PriceListOf(bill.Row[menu], level);
    const int dropped = DropRows(bill, [&](const TrackRow& row) { // what was taken off the menu goes with it
        return (&row - bill.Row >= menu && &row - bill.Row < end) ||
               (Is(row, RowType::OpenCombo) && row.LinkGroup == link);
    });
    if (menu < bill.SavedRowCount) bill.SavedRowCount = static_cast<uint8_t>(std::max(bill.SavedRowCount - dropped, 0));
    for (TrackRow& row : Rows(bill)) {
        if (row.LinkGroup != link) continue;
        Track_TakeOutOfMenu(Rows(bill).subspan(&row - bill.Row), list);
        if (isWhole || row.Marked) row.Parts = TakenOut;
    }
    bill.Changed = 1;
    Track_Recompute(bill);
}

void Menu_DissolveDear(TrackRecord& bill, const TrackRecord& before, uint8_t level) {
    TrackRecord single = bill;
    if (!TakeMenusApart(single, before, level)) return;
    const TrackRecord now = single;
    for (const TrackRow& menu : Rows(now)) {
        const bool isLess = Is(menu, RowType::ComboMenu) && LacksDish(now, menu, before, level);
        if (!isLess || !SavesOnDishes(before, menu.WorkIndex, PriceListOf(menu, level))) continue;
        if (DissolveIfDearer(single, menu, level)) bill = single;
    }
}

void Menu_FollowCard(TrackRecord& bill, uint8_t level) {
    if (!Setup().AutoFrenchMenu || bill.PaysByParts) return;
    TrackRecord single = bill;
    single.KeepBill = 0;
    if (Track_ExpandMenus(single) != MenuExpansion::Done) return;
    CountSavedRows(single);
    if (!ExchangeForMember(single, level)) return;
    if (TellWhatIsSaved(single, bill, LinesWorth(bill) - LinesWorth(single))) bill = single;
}

void Menu_FollowList(TrackRecord& bill, const TrackRecord& before, uint8_t listBefore, uint8_t priceLevel) {
    if (!Setup().AutoFrenchMenu) return;
    for (const TrackRow& menu : Rows(before)) {
        const bool hasSaved = Is(menu, RowType::ComboMenu) && SavesOnDishes(before, menu.LinkGroup, listBefore);
        if (const auto apart = hasSaved ? CheaperWithout(bill, menu, priceLevel) : std::nullopt) bill = *apart;
    }
    Menu_ComposeTrack(bill, priceLevel);
}

bool Menu_SellAsDishes(TrackRecord& bill, const TrackRecord& before, uint8_t level) {
    const bool isSoldOtherwise = ModifiersOfLists(bill) != ModifiersOfLists(before);
    for (int i = 0; i < bill.RowCount; ++i) {
        const TrackRow menu = bill.Row[i];
        if (!Is(menu, RowType::ComboMenu) || Row_IsFree(menu)) continue;
        const int was = ListOfDishes(before, menu.LinkGroup, level), now = ListOfDishes(bill, menu.LinkGroup, level);
        if (IsOfOtherLists(menu.Item, now)) continue;
        if (now != level) Menu_TaxDishes(bill, menu, now); // also one that has taken another's place
        if (was == now || !LineAdded(Item_SellAtLevel(bill, i, now))) continue;
        bill.Row[i].Amount = RowAmount(int64_t{bill.Row[i].Amount} - Menu_Supplements(bill, bill.Row[i]));
        const int32_t saved = static_cast<int32_t>(menu.Amount) - static_cast<int32_t>(bill.Row[i].Amount);
        if (saved > 0 && Row_IsStored(bill, i)) Track_LogCheaperLine(bill, menu, saved);
        Track_Recompute(bill);
        const bool isKnown = Track_MenuOfLink(before, menu.LinkGroup) >= 0; // else it was chosen, whatever it costs
        const bool hasSaved = Setup().AutoFrenchMenu && isKnown && SavesOnDishes(before, menu.LinkGroup, was);
        if (hasSaved && DissolveIfDearer(bill, TrackRow(bill.Row[i]), level)) --i;
    }
    return isSoldOtherwise;
}

void Menu_FollowDishes(TrackRecord& bill, const TrackRecord& before, uint8_t level) {
    if (Menu_SellAsDishes(bill, before, level) && Setup().AutoFrenchMenu) Menu_ComposeTrack(bill, level);
}

bool Menu_ComposeJoined(TrackRecord& bill, uint8_t priceLevel) {
    if (bill.KeepBill || !Setup().AutoFrenchMenu) return false;
    const bool hasMenus = Menu_ComposeTrack(bill, priceLevel);
    Menu_FollowCard(bill, priceLevel); // with a member, dishes may cost less than their menu
    return hasMenus;
}

void Menu_ComposeRest(TrackRecord& bill, const TrackRecord& before) {
    if (!Setup().AutoFrenchMenu) return;
    Menu_DissolveDear(bill, before, SystemData.PriceLevel);
    Menu_ComposeTrack(bill, SystemData.PriceLevel);
}

bool Menu_ComposeMarked(Sale& sale) {
    TrackRecord& bill = sale.Bill;
    const int first = Track_FirstMarkedRow(bill);
    const TrackRow row = bill.Row[first];
    if (row.LinkGroup || IsTakenOut(row)) {
        const TrackRecord before = bill;
        if (row.LinkGroup && !PartFromEqualMenus(bill, first)) return false;
        Menu_Dissolve(bill, SystemData.PriceLevel);
        ComposeRows(bill, SystemData.PriceLevel, false);
        return TellWhatIsSaved(bill, before, LinesWorth(before) - LinesWorth(bill));
    }
    const bool mayJoin = Is(row, RowType::Item) && AnyRow(bill, RowTypes{RowType::ComboMenu});
    if (mayJoin && JoinChosenMenu(bill, first)) return true;
    Tell(SaleSays::NotNow, {Word("these items make no menu")});
    return false;
}
