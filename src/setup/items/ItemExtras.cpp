#include "setup/items/ItemExtras.h"

#include "bill/stock/StockControl.h"
#include "customers/cards/CardOperations.h"
#include "data/items/ItemChanges.h"
#include "data/items/ItemFields.h"
#include "data/items/PluCursor.h"
#include "data/records/Cards.h"
#include "data/records/Printers.h"
#include "data/table/MasterEdit.h"
#include "gui/settings/SettingsMessages.h"
#include "link/Requests.h"
#include "net/client/PeriodEnd.h"

void Stock_Fetch() {
    if (Till_IsClient()) PosLink_GetStockList();
}

// The server tells everybody, this till before it answers.
static bool Stock_Set(const StockLevel& level, std::optional<int> more = {}) {
    return PosLink_SendStockMove(level, more) || (!Till_IsClient() && Stock().StoreEntry(level, more));
}

// Whoever says how many there are wants them counted: the levels of other items are dropped.
bool Stock_Change(uint16_t item, int more, uint16_t threshold) {
    const StockEntry now = Stock().GetLevel(item);
    const int level = std::clamp(now.Level + more, -INT16_MAX, INT16_MAX);
    CPluCursor counted;
    if ((level || (threshold && !now.Item)) && counted.Read(item) && !counted.Record.Stock) {
        counted.Record.Stock = 1;
        if (!Item_Store(item, counted.Record)) return false;
    }
    return Stock_Set({item, static_cast<int16_t>(level), threshold}, more);
}

bool Stock_BeginCounting(uint16_t item, const PluRecord& before, const PluRecord& now) {
    return before.Stock == 0 && now.Stock != 0 && Stock_Set({item, 0, 1});
}

std::vector<Barcode> PluEdit_Barcodes(uint16_t item) {
    std::vector<Barcode> codes;
    for (const auto& card : Table<CardRecord>())
        if (card.Record.Type == CardType::Order && card.Record.Function == item)
            codes.push_back({card.Number, Text(card.Record.Code)});
    return codes;
}

uint16_t PluEdit_FindItemByCode(const Stringx& code) {
    CCardCursor card;
    return card.FindByCode(code, CardType::Order) ? card.Record.Function : uint16_t{0};
}

uint16_t PluEdit_AssignBarcode(const Stringx& typed, uint16_t item) {
    const Stringx code = typed.Mid(typed[0] == '$', sizeof CardRecord::Code - 1);
    CCardCursor card;
    CPluCursor owner;
    const bool isKnown = card.FindByCode(code, CardType::Order) != 0;
    if (isKnown && card.Record.Function == item) return card.Number;
    if (isKnown && owner.Read(card.Record.Function) && !Confirm(ItemsSay::Reassign, {Text(owner.Record.Description)}))
        return 0;
    const uint16_t free = isKnown || code.IsEmpty() ? uint16_t{0} : Card_FreeNumber();
    const bool hasCard = isKnown || (free != 0 && card.FindFree(free));
    card.Record.Type = CardType::Order;
    card.Record.Function = item;
    code.CopyTo(card.Record.Code, '\0');
    const bool stored = hasCard && MasterEdit<CardRecord>::Store(card.Number, card.Record);
    owner.Read(item); // he may have meant another one
    if (!stored || !isKnown) Tell(stored ? SettingsSay::Done : SettingsSay::Failure, {Text(owner.Record.Description)});
    return stored ? card.Number : uint16_t{0};
}

bool PluEdit_RemoveBarcode(uint16_t card) { return MasterEdit<CardRecord>::Erase(card); }

const char* ItemFlag_Caption(int id) {
    constexpr const char* captions[] = {"Weight sale",
                                        "Share on bill",
                                        "End of meal",
                                        "On Reporting",
                                        "Disabled KP Split",
                                        "No Zero Price",
                                        "No Extra Combo",
                                        "Dispencer",
                                        "Open Text",
                                        "Favorite",
                                        "Extra Price Included",
                                        "Open Price",
                                        "Unvisible On Piko",
                                        "Stock Lock",
                                        "Disabled",
                                        "Stock AutoReset",
                                        "Tare"};
    return captions[id];
}

OptionList ItemField_Choices(int id) {
    const auto list = [](const char* title, std::initializer_list<const char*> names) {
        return OptionList::Rows(Dizionario, names).Titled({Dizionario, title});
    };
    switch (id) {
    case ItemField::StockMode: return list("Stock Mode", {"NONE", "Lan", "Lan + Radio"});
    case ItemField::Priority: return list("Item Priority", {"Disabled", "Low", "Medium", "High"});
    case ItemField::ScaleMode: return list("Scale Mode", {"NONE", "Manual", "Automatic"});
    case ItemField::TimerMode:
        return list("Timer Mode", {"None", "Round down (15 min)", "Round up (15 min)", "Minutes"});
    case ItemField::KeyStyle:
        return list("Key style", {"Description only", "Image only", "Image & description", "Description No Bord"});
    default: return OptionList::Of({}); // nothing is chosen there
    }
}

OptionList ItemType_Names() {
    return OptionList::Rows(Dizionario, {"PLU", "Menu", "Combo", "Multiple", "List Index", "----------", "Drink Card"});
}

Stringx Printer_Label(int n) {
    CPrinterCursor printer;
    const Stringx name = printer.Read(static_cast<uint16_t>(n)) ? Text(printer.Record.Name) : "";
    return name.IsEmpty() ? Stringx("|t |i", {Word("KP"), n}) : name;
}
