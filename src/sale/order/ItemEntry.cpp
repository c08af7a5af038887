#include "sale/order/ItemEntry.h"

#include "bill/Chronology.h"
#include "bill/ItemPrices.h"
#include "bill/TrackSplit.h"
#include "bill/TrackTotals.h"
#include "bill/VoidLog.h"
#include "bill/stock/StockControl.h"
#include "core/Money.h"
#include "core/store/SlotMap.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/OrderEvents.h"
#include "data/bill/RowLook.h"
#include "data/bill/RowMarks.h"
#include "data/bill/RowSearch.h"
#include "data/bill/RowStates.h"
#include "data/bill/Rows.h"
#include "data/items/Composition.h"
#include "data/items/PluCursor.h"
#include "data/keys/Commands.h"
#include "data/records/Modifiers.h"
#include "data/system/Rights.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "gui/screen/Ask.h"
#include "gui/screen/Screen.h"
#include "print/devices/Scale.h"
#include "sale/bill/ChangeRows.h"
#include "sale/menus/ComboComposition.h"
#include "sale/menus/MenuComposition.h"
#include "sale/menus/MenuExpansion.h"
#include "sale/menus/MenuLists.h"
#include "sale/order/LineKeys.h"
#include "sale/pick/ItemKeypad.h"
#include "sale/pick/ItemSearch.h"
#include "sale/pick/WeighDialog.h"
#include "sale/promotions/Promotions.h"
#include "sale/screen/OrderView.h"
#include "sale/screen/SaleMessages.h"
#include "sale/screen/SalesPage.h"
#include "sale/screen/WaiterRights.h"
#include "sale/selection/MenuSelectionScreen.h"
#include "sale/table/SplitOff.h"

namespace {

constexpr uint16_t MostComboMenus = 32;
constexpr Msg AskReturn{0, "Not in stock : |t_Is it brought back ?"};
constexpr uint8_t OwnList = 4, NoSelection = 5, DepartmentList = 2; // kinds of an item's links

// With a number in front of the key some shops mean the price, others the quantity.
void TakeTypedNumber(RegEntry& entry) {
    if (entry.Number == 0) return;
    if (!Setup().EcrInputMode) {
        Reg_TakePieces(entry);
        return;
    }
    const int64_t price = Reg_TypedAmount(entry) * std::max<uint16_t>(entry.Quantity, 1);
    entry.Price = static_cast<uint32_t>(std::min<int64_t>(price, RegEntry::NoPrice - 1));
    entry.PriceTaken = 1; // as with the price key; only the right to it isn't asked for
}

bool IsFromLabel(const RegEntry& entry) { return entry.Modifier == RegEntry::WeightInPrice; }

// A label holds a number; which weight that is depends on the shop. Beside what its scale tells, it is one in kilos.
bool Labels_HaveUnit(const PluRecord& item) {
    return Modifier_IsMeasure(Setup().BarcodeWeightModifier) && (!item.Balance || Modifier_OfKilo());
}

int32_t WeightOnLabel(const RegEntry& entry) { // of all pieces, as a scale tells it
    CModifierCursor unit;
    unit.Read(Setup().BarcodeWeightModifier);
    return static_cast<int32_t>(Amount_DivRound(int64_t{entry.Price} * unit.Record.Value * entry.Quantity, 1000));
}

// The item of the key, typed, or chosen from the list. False: none.
bool FindNumber(Sale& sale) {
    RegEntry& entry = sale.Entry;
    if (sale.Event.KeyId) {
        entry.Record = sale.Event.KeyId;
        TakeTypedNumber(entry);
        return true;
    }
    if (entry.Number) {
        entry.Record = entry.Number > 0xFFFF ? 0 : static_cast<uint16_t>(entry.Number);
        return true;
    }
    entry.Record = PluSearch_Popup();
    return entry.Record != 0;
}

// As when a line gets its lower price later: the guest may have paid the item's own.
void TellLowerPrice(TrackRecord& bill, int64_t saved) {
    if (saved > 0) Track_CountVoided(bill, 1, static_cast<int32_t>(RowAmount(saved)));
}

int LastItem(const TrackRecord& bill) { return FindRowBack(bill, RowTypes{RowType::Item}); }

// By an item whose typed price was that of a kilo.
int64_t SavedOnWeight(const TrackRow& line) {
    CPluCursor item;
    if (line.Shared || !line.UnitPrice || !item.Read(line.Item) || item.Record.OpenPrice) return 0;
    const int64_t unit = line.UnitPrice, own = item.Record.Prices[SystemData.PriceLevel];
    return Amount_DivRound((own - unit) * line.Amount, unit);
}

// What is taken off a subtotal is for the lines above it: weighed again, one of them is still there. Gives by how many
// rows the others have moved.
int StayAboveSubtotal(TrackRecord& bill, int place) {
    const int line = LastItem(bill), end = line + 2; // with its weight
    const int subtotal = FindRow(bill, RowTypes{RowType::Subtotal}, place);
    if (subtotal < 0 || subtotal > line) return 0; // or it is for the whole bill
    std::rotate(bill.Row + place, bill.Row + line, bill.Row + end);
    return end - line;
}

// The line and its weight; weighed again, they take the place of the marked ones.
void AddWeighed(Sale& sale, int32_t weight, bool again) {
    TrackRecord before = sale.Bill;
    if (again) Track_ClearMarks(sale.Bill);
    if (!LineAdded(Order_AddLineChecked(sale, LineKind::Item))) return;
    if (again) { // the price list may have changed since, and the guest whose turn it is
        const TrackRow& old = before.Row[Track_FirstMarkedRow(before)];
        TrackRow& line = sale.Bill.Row[LastItem(sale.Bill)];
        line.Seat = old.Seat;
        line.VatCode = sale.Entry.VatCode = old.VatCode;
    }
    sale.Entry.Price = static_cast<uint32_t>(weight);
    sale.Entry.Number = IsFromLabel(sale.Entry) ? Modifier_OfKilo() : ScalePlugin_Modifier();
    if (!LineAdded(Order_AddLineChecked(sale, LineKind::Modifier))) {
        sale.Bill = before;
        return;
    }
    const TrackRow line = sale.Bill.Row[LastItem(sale.Bill)];
    int64_t saved = SavedOnWeight(line);
    if (again) {
        const int place = Track_FirstMarkedRow(before), moved = StayAboveSubtotal(sale.Bill, place);
        for (int i = place; i < before.RowCount; ++i) Track_Mark(sale.Bill, i + moved, before.Row[i].Marked);
        const TrackRow& old = before.Row[place]; // the owner hears that it was taken off
        if (Track_VoidMarkedRows(sale.Bill, SaleView().List.VisibleRows, sale.Bill.SavedRowCount) != RowChange::Done) {
            sale.Bill = before; // or the guest would pay for both
            TellNotAllowed(sale, Right::VoidRefund);
            return;
        }
        saved -= SavedOnWeight(old) + old.Amount;
        const bool wasTold = Promotions_AreShownAtOnce(before) || Promotions_AreGiven(before);
        if (wasTold) Promotions_Reckon(sale.Bill); // the guest is told what he will pay
    }
    if (line.StockTracked) StockControl_Book(sale.Bill, line.Item, line.Quantity);
    TellLowerPrice(sale.Bill, saved);
}

bool Reg_WeighItem(Sale& sale, uint16_t item, bool again) {
    RegEntry& entry = sale.Entry;
    CPluCursor weighed;
    if (!weighed.Read(item)) return false;
    entry.Record = item;
    if (const int32_t typed = Reg_UnitPrice(entry)) weighed.Record.Prices[SystemData.PriceLevel] = typed;
    const int32_t weight = IsFromLabel(entry) ? WeightOnLabel(entry) : Weigh_Dialog(weighed);
    if (weight) AddWeighed(sale, weight, again);
    Reg_ResetEntry(sale.Event, entry);
    OrderView_Refresh(sale);
    return true;
}

class ItemKey {
public:
    ItemKey(Sale& sale, bool composesMenus)
        : TheSale(sale), Entry(sale.Entry), Bill(sale.Bill), Composes(composesMenus) {}

    ItemResult Run() {
        const uint16_t quantity = Entry.Quantity;
        if (quantity > MostQuantity) return ItemResult::QuantityTooHigh;
        Prepare();
        if (!Item.Read(Entry.Record) || Item.Record.Disabled) return ItemResult::NotFound;
        const bool isCombo = Item.Record.Type == PluType::ComboMenu;
        if (isCombo && quantity > MostComboMenus) return ItemResult::QuantityTooHigh;
        if (Item.Record.TimerMode && quantity > 1) return ItemResult::QuantityTooHigh; // each game has its own clock
        if (isCombo && Bill.NextLinkGroup + quantity > UINT8_MAX) { // or their dishes would be those of the first ones
            Order_TellRefusal(LineResult::BillFull, "");
            return ItemResult::BillFull;
        }
        if (!IsInStock()) {
            if (!MayBeReturned()) return ItemResult::NotInStock;
            if (!Confirm(AskReturn, {Item.Name})) return ItemResult::Done;
            Entry.Quantity = quantity;
        }

        if (Item.Record.Type == PluType::Department || Item.Record.Type == PluType::OptionalLevel)
            return ItemResult::Done;
        if (Item.Record.Type == PluType::Multiple) return ComposeMultiple();
        const ItemResult asked = AskFirst();
        if (IsOver || asked != ItemResult::Done) return asked;
        return Sell();
    }

private:
    // The bill and its history know nothing of an item that isn't wanted after all.
    ItemResult Sell() {
        const int64_t saved = SavedByTypedPrice();
        const TrackRecord before = Bill;
        ItemResult result;
        ChronoList history;
        {
            const ChronoAside trial;
            const LineResult added = Order_AddLineChecked(TheSale, LineKind::Item);
            if (!LineAdded(added)) return static_cast<ItemResult>(added);
            result = FollowUp(added);
            if (!IsOver) history = Chrono_TakePending();
        }
        for (const ChronoRecord& event : history) Chrono(Bill, event);
        if (IsOver) {
            Bill = before; // without an empty course, and its guests owe what they were told
            OrderView_Refresh(TheSale);
        } else if (saved > 0) {
            TellLowerPrice(Bill, Item.Record.Weight ? SavedOnWeight(Bill.Row[LastItem(Bill)]) : saved);
        }
        return result;
    }

    void Prepare() {
        Entry.SubtotalShown = 0;
        Entry.Number = 0;
        Entry.DecimalState = Decimals::None;
        Entry.RowType = static_cast<uint8_t>(RowType::Item);
        if (Bill.DocumentType && !Bill.KeepBill) Bill.DocumentType = 0;
    }

    bool IsCounted() const { return Item.Record.Stock != 0; }

    // A menu needs each of its parts.
    bool IsInStock() {
        int left = StockControl_LeftToSell(Entry.Record);
        std::vector<uint16_t> parts;
        if (Item.Record.Type == PluType::Menu) {
            for (const Component& part : Composition_Read(Item).Parts()) {
                left = std::min(left, StockControl_LeftToSell(part.Item, parts));
                parts.push_back(part.Item);
            }
        }
        if (left >= Entry.Quantity) return true;
        Entry.Quantity = static_cast<uint16_t>(left);
        return false;
    }

    // Before this guest took some.
    int LeftForOthers() const {
        int left = StockControl_GetLevel(Entry.Record).Available;
        for (const TrackRow& row : Rows(Bill))
            if (row.StockTracked && row.Item == Entry.Record) left += Row_Pieces(row);
        return left;
    }

    // Whoever scans it has it in his hand. What no kitchen makes may come back as well, once all are sold or promised.
    bool MayBeReturned() const {
        const auto key = static_cast<Command>(TheSale.Event.Code);
        const bool isScanned = key == Command::CapturedText || key == Command::Barcode;
        const bool isGone = IsCounted() && LeftForOthers() <= 0 && !Item_Cooks(Bill, Item.Record);
        return (isScanned || isGone) && IsCounterSale(Bill) && !Setup().SingleItemMode &&
               May(CurrentWaiter(Bill), Right::Refund);
    }

    ItemResult ComposeMultiple() {
        Multiple_Compose(TheSale, Entry.Record);
        OrderView_Refresh(TheSale);
        return ItemResult::Done;
    }

    int64_t SavedByTypedPrice() const {
        // A quantity or the item's number may follow the price. What a scanner reads off a label is nobody's doing.
        const bool isTyped = Entry.PriceTaken && (Entry.PriceLast || Entry.DigitsTyped);
        const bool isMeasured = Item.Record.TimerMode || Item.Record.Balance; // which has the price of a unit
        if (!isTyped || Entry.Price == 0 || Item.Record.OpenPrice || isMeasured) return 0; // 0 takes its own price
        return int64_t{Item.Record.Prices[SystemData.PriceLevel]} * Entry.Quantity - Entry.Price;
    }

    // What must be known before there is a line.
    ItemResult AskFirst() {
        if (Item.Record.OpenPrice && !AskPrice()) {
            IsOver = true;
            return ItemResult::Done;
        }
        const bool hasLabel = Entry.Modifier >= RegEntry::PriceOnLabel; // it was weighed without its wrapping
        if (Item.Record.Tare && !hasLabel && !ScalePlugin_TakesTare()) return ItemResult::NoTare;
        if (IsFromLabel(Entry) && !Labels_HaveUnit(Item.Record)) return ItemResult::NoUnit;
        if (Item.Record.Balance && Entry.Modifier != RegEntry::PriceOnLabel) { // which is the price of no kilo
            IsOver = true;
            Reg_WeighItem(TheSale, Entry.Record, false);
            return ItemResult::Done;
        }
        return ItemResult::Done;
    }

    bool AskPrice() {
        if (Entry.Price) return true; // typed in front of the key
        const auto typed = AskAmount(Item.Name.CStr(), MostAmount);
        if (!typed) return false;
        Entry.PriceLast = 1;
        const int64_t price = int64_t{*typed} * (Setup().AbsolutePriceChange ? 1 : Entry.Quantity);
        Entry.Price =
            *typed ? static_cast<uint32_t>(std::min<int64_t>(price, RegEntry::NoPrice - 1)) : RegEntry::NoPrice;
        return true;
    }

    ItemResult FollowUp(LineResult added) {
        OrderView_Refresh(TheSale);
        if (Item.Record.Type == PluType::Menu) FollowMenu();
        if (Item.Record.Type == PluType::ComboMenu) ComposeCombos();
        if (Item.Record.Type == PluType::Item && !FollowPlainItem()) return IsOver = true, ItemResult::Done;
        if (Item.Record.OpenText) Reg_InfoLineKey(TheSale, true);
        const bool mayMakeMenu = Composes && Setup().AutoFrenchMenu && Menu_Lists()->Places.contains(Item.Number);
        if (mayMakeMenu && Menu_ComposeTrack(Bill, SystemData.PriceLevel)) {
            if (Bill.HasStockItems) Bill_HoldStock(Bill);
            OrderView_ScrollToEnd(TheSale);
            OrderView_Refresh(TheSale);
        }
        return static_cast<ItemResult>(added);
    }

    void FollowMenu() {
        if (Bill.HasStockItems) Bill_HoldStock(Bill);
        MarkForDispenser();
    }

    // A tap serves the drink that is part of the menu, once: mostly it has a row of its own.
    void MarkForDispenser() {
        constexpr uint8_t separator = 3;
        TrackRow& menu = Bill.Row[FindRowBack(Bill, [](const TrackRow& row) { return Is(row, RowType::Menu); })];
        if (MenuNumber(menu) != 0) return;
        CPluCursor part;
        for (const Slot& slot : SlotChain_Read(Item.GetListItem(0))) {
            if (slot.Flags == separator || !part.Read(slot.Value) || !part.Record.Dispencer) continue;
            menu.CreditMode = Dispensed::Due;
            menu.Component = slot.Value;
            Bill.CreditMode = Dispensed::Due;
            return;
        }
    }

    // One line for each menu, then their parts; without them the lines are taken back.
    void ComposeCombos() {
        const uint8_t firstGroup = Bill.NextLinkGroup;
        int added = 1;
        for (; added < Entry.Quantity; ++added) {
            Entry.ComponentType = 0;
            ++Bill.NextLinkGroup;
            if (!LineAdded(Order_AddLineChecked(TheSale, LineKind::Item))) break;
        }
        Bill.NextLinkGroup = firstGroup;
        const TrackRecord before = Bill;
        if (Combo_Compose(TheSale, Entry.Record, added)) {
            Bill.NextLinkGroup = static_cast<uint8_t>(firstGroup + added);
            Menu_FollowDishes(Bill, before, SystemData.PriceLevel); // each may have been chosen to take away
        } else {
            IsOver = true;
            Track_DropLastItems(Bill, added);
            if (Bill.HasStockItems) Bill_HoldStock(Bill);
        }
        Entry.ComponentType = 0;
        Entry.LinkGroup = 0;
        SalesPage_Redraw(TheSale);
    }

    // False: the waiter has thought better of it, and the line is gone.
    bool FollowPlainItem() {
        if (Item.Record.Weight && !AddWeight()) return false;
        if (IsCounted()) {
            StockControl_Book(Bill, Item.Number, Entry.Quantity);
            Bill.HasStockItems = 1;
        }
        Entry.HasLists = 0;
        Entry.Lists[0] = 0;
        if (Item.GetLink(0) || Item.GetLink(1)) return OfferOwnLists();
        OfferListsOfDepartment();
        return true;
    }

    bool AddWeight() {
        const int row = FindRowBack(Bill, [](const TrackRow& r) { return Is(r, RowType::Item); });
        const bool weighed = IsFromLabel(Entry) ? TakeWeightOfLabel() : ItemKeypad_Run(TheSale);
        if (!weighed) {
            DropRow(Bill, row);
            Track_Recompute(Bill);
        }
        OrderView_Refresh(TheSale);
        return weighed;
    }

    bool TakeWeightOfLabel() {
        Entry.Number = Setup().BarcodeWeightModifier;
        const LineResult added = Order_AddLineChecked(TheSale, LineKind::Modifier);
        if (added != LineResult::BillFull) Order_TellRefusal(added, Item.Name.CStr());
        return LineAdded(added);
    }

    // Condiments of its own wait for the next keys; what must be chosen is asked at once.
    bool OfferOwnLists() {
        if (Item.Record.LinkBytes[0] == NoSelection) return true;
        for (int i = 0; i < 2; i++) {
            if (Item.Record.LinkBytes[i] != OwnList) continue;
            Entry.HasLists = 1;
            Entry.Lists[i] = Item.GetListItem(i);
        }
        if (Entry.HasLists) return true;
        Track_ClearMarks(Bill);
        Entry.Lists[0] = Entry.Lists[1] = 0xFFFF;
        return MenuSelect_Screen(TheSale, SelectionMode::MenuParts);
    }

    void OfferListsOfDepartment() {
        CPluCursor department;
        if (!department.Read(Item.Record.DeptIndex)) return;
        const auto& kinds = department.Record.LinkBytes;
        if (kinds[1] == DepartmentList) Entry.Lists[1] = department.GetListItem(1);
        for (int i = 0; i < 2; i++) {
            if (kinds[i + 1] != OwnList) continue;
            Entry.HasLists = 1;
            Entry.Lists[i] = department.GetListItem(i + 1);
        }
    }

    Sale& TheSale;
    RegEntry& Entry;
    TrackRecord& Bill;
    const bool Composes;
    CPluCursor Item;
    bool IsOver = false; // nothing is left to be done
};

// What has no price of its own gets one from whoever sells it, typed before its key or after.
bool MayPrice(const Sale& sale) {
    if (!sale.Entry.PriceTaken || May(CurrentWaiter(sale.Bill), Right::ChangePrice)) return true;
    CPluCursor item;
    return sale.Entry.Modifier != RegEntry::PriceOnLabel && item.Read(sale.Event.KeyId) && item.Record.OpenPrice;
}

} // namespace

ItemResult Reg_EnterPlu(Sale& sale, bool composeMenus) {
    RegEntry& entry = sale.Entry;
    const bool mayPrice = MayPrice(sale);
    if (mayPrice && !FindNumber(sale)) return ItemResult::Done;
    const ItemResult result = mayPrice ? ItemKey(sale, composeMenus).Run() : ItemResult::PriceNotAllowed;
    const uint16_t item = entry.Record, quantity = entry.Quantity;
    Reg_ResetEntry(sale.Event, entry);
    entry.Modifier = 0;
    entry.LineTouched = false;
    if (result == ItemResult::NotFound) entry.Record = item; // for who tells it
    if (result == ItemResult::NotInStock) entry.Quantity = quantity;
    return result;
}

bool Reg_WeighAgain(Sale& sale) {
    TrackRecord bill = sale.Bill; // without what it earns again by itself
    if (std::ranges::any_of(Promotions_FreeMarked(bill), &LostPromotion::IsOver)) bill = sale.Bill;
    RegEntry& entry = sale.Entry;
    const int row = Track_FirstMarkedRow(bill);
    const auto isWeight = [](const TrackRow& next) {
        return next.Marked && Is(next, RowType::ItemSurcharge) && HasSumInExtra(next);
    };
    if (!AnyRow(bill, isWeight) || !bill.Row[row].OnScale) return false;
    const auto isMore = [&](const TrackRow& next) { return next.Marked && !isWeight(next); };
    const int more = FindRow(bill, isMore, row + 1);
    const bool isOther = entry.QuantityTaken || entry.PriceLast || more >= EndOfRun(bill, row, AttachedRows);
    if (more >= 0 && isOther) return false;
    const TrackRow& line = bill.Row[row];
    if (more >= 0 || Row_IsPart(line) || line.OfferReason || Row_IsGift(bill, line)) { // which would be lost
        Tell(SaleSays::NotNow, {more >= 0 ? Row_Shown(bill, bill.Row[more]).Name : Stringx("")});
        return true;
    }
    if (entry.PriceTaken && !MayOrTell(sale, Right::ChangePrice)) return true;
    entry.RowType = static_cast<uint8_t>(RowType::Item);
    const int32_t typed = Reg_UnitPrice(entry), before = line.Shared ? 0 : +line.UnitPrice;
    entry.Quantity = line.Quantity;
    entry.Price = static_cast<uint32_t>(typed ? typed : before) * entry.Quantity;
    return Reg_WeighItem(sale, line.Item, true);
}

void Row_TellLowerKiloPrice(TrackRecord& bill, int row) {
    const std::span<const TrackRow> line = Rows(bill).subspan(row);
    CPluCursor item; // one of the hour or the list that it was touched under is nobody's doing
    const bool isTyped = item.Read(line[0].Item) && Line_IsOfNoList(line, item.Record);
    if (isTyped) TellLowerPrice(bill, SavedOnWeight(line[0]));
}
