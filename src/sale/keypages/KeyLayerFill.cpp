/*
 * Turns records and choice lists into the entries that a key panel shows, each with a number, a
 * text and the command that its key gives. Modifiers, payments and documents are read from their
 * tables in full and filtered by what the caller asks for. Measures and choices start from a given
 * item or list and have a fallback when that yields nothing. An item looks the same wherever it is
 * offered, because its entry is built in one place.
 */
#include "sale/keypages/KeyLayerFill.h"

#include "core/store/SlotMap.h"
#include "customers/PaymentPick.h"
#include "data/items/PluCursor.h"
#include "data/records/Documents.h"
#include "data/records/Modifiers.h"
#include "data/records/Payments.h"
#include "data/system/Dictionary.h"
#include "sale/selection/ChoiceLists.h"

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

// Guests get the payments that pay bills, without PaymentAccount; CompleteMenus gets those flagged
// for it, and All lets everything through.
bool IsAmong(const CPaymentCursor& payment, PaymentsFor keys) {
    if (keys != PaymentsFor::Guests) return keys == PaymentsFor::All || payment.Record.CompleteMenu;
    return payment.Number != PaymentAccount && Payment_PaysBills(payment);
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
    // The position of the first matching byte is also the number of the item's list: if the third
    // byte is 5, list item 2 is read. Linked modifiers that can't be read are left out.
    if (const auto link = std::ranges::find(kinds, listOfMeasures); link != std::end(kinds)) {
        CModifierCursor modifier;
        for (const Slot& slot : SlotChain_Read(item.GetListItem(static_cast<int>(link - kinds)))) {
            if (modifier.Read(slot.Value)) entries.push_back(EntryOf(modifier));
        }
    }
    // Also reached when the item has a list of measures but none of its entries could be read.
    return entries.empty() ? ModifiersThat([](ModifierType type) { return type == ModifierType::Measure; }) : entries;
}

std::vector<PanelEntry> KeyLayer_Choices(const ChoiceList& list) {
    Command kind = Command::Condiment;
    // Any list that holds neither items nor cooking instructions counts as condiments.
    if (list.Kind == ListKind::Items) kind = Command::Item;
    if (list.Kind == ListKind::Cooks) kind = Command::CookingInstruction;
    std::vector<PanelEntry> entries;
    CPluCursor item;
    // An item is shown from its record, with its stock marks. An entry with number 0 or an
    // unreadable item keeps the text of the list.
    for (const auto& [number, text] : list.Entries)
        entries.push_back(kind == Command::Item && number && item.Read(number) ? KeyLayer_Item(item)
                                                                               : PanelEntry{number, text, kind});
    // The panel gets at least one key: number 0 under the kind of the list.
    if (entries.empty()) entries.push_back({0, Word("Nothing"), kind});
    return entries;
}

std::vector<PanelEntry> KeyLayer_Payments(PaymentsFor keys) {
    std::vector<PanelEntry> entries;
    for (const CPaymentCursor& payment : Table<CPaymentCursor>()) {
        const PaymentRecord& record = payment.Record;
        if (!IsAmong(payment, keys)) continue;
        const Stringx text = record.Price ? Stringx("|t |9E", {payment.Name, +record.Price}) : payment.Name;
        // A payment with a price gives the voucher command, except on the guests' keys, where it
        // stays a plain payment. Its text shows the price in both cases.
        const bool isVoucher = record.Price && keys != PaymentsFor::Guests;
        entries.push_back({payment.Number, text, isVoucher ? Command::MealVoucher : Command::Payment});
    }
    return entries;
}

std::vector<PanelEntry> KeyLayer_Documents(bool invisibleToo) {
    std::vector<PanelEntry> entries;
    for (const CDocumentCursor& document : Table<CDocumentCursor>())
        if (invisibleToo || !document.Record.Invisible)
            entries.push_back({document.Number, document.Name, Command::Document});
    return entries;
}
