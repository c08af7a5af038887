/*
 * Turns a printed label into the key event of its item, with the weight or price left in the entry
 * for that key to find. A pending item question goes first and takes the scan for itself. True
 * means that the code was dealt with, even if it was refused; false leaves entry and event as they
 * were.
 */
#include "sale/order/PriceBarcode.h"

#include "data/items/PluCursor.h"
#include "data/keys/Commands.h"
#include "gui/screen/Screen.h"
#include "sale/screen/KeyMessages.h"

namespace {

constexpr size_t LeastDigits = 12;

uint32_t NumberAt(std::string_view code, size_t at, size_t digits) {
    uint32_t number = 0;
    for (const char digit : code.substr(at, digits)) number = number * 10 + digit - '0';
    return number;
}

} // namespace

bool Barcode_OnlyAsks(Sale& sale, uint16_t item) {
    constexpr uint16_t askAboutItem = 2;
    if (!sale.Entry.ItemInquiry) return false;
    sale.Entry.ItemInquiry = 0;
    sale.Event.DisabledKeysToo = false;
    sale.Entry.Number = 0;
    sale.Entry.Record = item;
    Screen_Post(sale.Event, SameScreen, static_cast<uint8_t>(Command::ItemInfo), 0, askAboutItem, askAboutItem);
    return true;
}

bool Barcode_ReadWeightPrice(Sale& sale) {
    const std::string_view code = sale.Event.CaptureText;
    const auto isDigit = [](char letter) { return letter >= '0' && letter <= '9'; };
    if (code.size() < LeastDigits || code[0] != '2' || !std::ranges::all_of(code, isDigit)) return false;

    // In 2001234012507 the item is 001234, thus 1234, and the value 01250, thus 1250; the digit
    // after them is not read.
    const uint32_t number = NumberAt(code, 1, 6), value = NumberAt(code, 7, 5);
    CPluCursor item;
    // Six digits can exceed 16 bits: without the range check 065537 would be cut down to item 1.
    if (number > 0xFFFF || !item.Read(static_cast<uint16_t>(number))) return false;
    if (Barcode_OnlyAsks(sale, static_cast<uint16_t>(number))) return true;
    if (value == 0 && (item.Record.Balance || item.Record.Weight)) return false; // it would cost the price of a kilo
    RegEntry& entry = sale.Entry;
    const bool isOnePiece = !item.Record.Weight;
    if (entry.Number || entry.PriceTaken || (isOnePiece && entry.Quantity > 1)) { // or it would be forgotten
        Refuse(sale, SaleSays::ValueRefused);
        return true;
    }
    entry.LastKey = 0; // whoever typed something first has not lowered the price
    if (item.Record.Weight) {
        // Five digits times 1000 give at most 99,999,000, which fits 32 bits.
        entry.Price = value * 1000;
        entry.Modifier = RegEntry::WeightInPrice;
    } else {
        entry.Quantity = 1;
        entry.Price = value;
        entry.PriceTaken = 1;
        entry.Modifier = RegEntry::PriceOnLabel;
    }
    Screen_Post(sale.Event, SameScreen, static_cast<uint8_t>(Command::Item), 0, static_cast<uint16_t>(number), 0);
    return true;
}
