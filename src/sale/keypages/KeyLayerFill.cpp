#include "sale/keypages/KeyLayerFill.h"

#include "core/store/SlotMap.h"
#include "data/items/PluCursor.h"
#include "data/records/Modifiers.h"
#include "data/records/Payments.h"

namespace {

PanelEntry EntryOf(const CModifierCursor& modifier) {
    return {modifier.Number, Text(modifier.Record.Name), Command::Modifier};
}

template<class P> std::vector<PanelEntry> ModifiersThat(P areWanted) {
    std::vector<PanelEntry> entries;
    for (const auto& modifier : Table<ModifierRecord>()) {
        if (areWanted(modifier.Record.Type)) entries.push_back(EntryOf(modifier));
    }
    return entries;
}

} // namespace

PanelEntry KeyLayer_Item(const CPluCursor& item) {
    return {item.Number, item.Name, Command::Item, item.Record.Stock != 0, item.Record.StockLock != 0};
}

std::vector<PanelEntry> KeyLayer_Modifiers(bool withCondiments) {
    return ModifiersThat([=](ModifierType type) {
        return type != ModifierType::Measure && (withCondiments || type != ModifierType::Condiments);
    });
}

std::vector<PanelEntry> KeyLayer_Measures(const CPluCursor& item) {
    constexpr uint8_t listOfMeasures = 5;
    std::vector<PanelEntry> entries;
    const auto& kinds = item.Record.LinkBytes;
    if (const auto link = std::ranges::find(kinds, listOfMeasures); link != std::end(kinds)) {
        CModifierCursor modifier;
        for (const Slot& slot : SlotChain_Read(item.GetListItem(static_cast<int>(link - kinds)))) {
            if (modifier.Read(slot.Value)) entries.push_back(EntryOf(modifier));
        }
    }
    return entries.empty() ? ModifiersThat([](ModifierType type) { return type == ModifierType::Measure; }) : entries;
}

std::vector<PanelEntry> KeyLayer_Payments() {
    std::vector<PanelEntry> entries;
    for (const CPaymentCursor& payment : Table<CPaymentCursor>()) {
        const PaymentRecord& record = payment.Record;
        if (payment.Number == PaymentAccount || (record.AccountPayment && payment.Number != PaymentCash)) continue;
        const Stringx text = record.Price ? Stringx("|t |9E", {payment.Name, +record.Price}) : payment.Name;
        entries.push_back({payment.Number, text, Command::Payment});
    }
    return entries;
}
