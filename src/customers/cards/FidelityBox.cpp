/*
 * Builds a message box with the holder, code, points and discount of a fidelity card, and lets the
 * operator accept or decline it. The balance and the card record are both needed before the box
 * opens; on acceptance the balance is returned, so the caller needn't fetch it again.
 */
#include "customers/cards/FidelityBox.h"
#include "customers/cards/CardOperations.h"
#include "data/records/Cards.h"
#include "data/records/Customers.h"
#include "data/system/Dictionary.h"
#include "gui/screen/MsgBox.h"

std::optional<CardBalance> FidelityBox_Ask(uint16_t number, int32_t billAmount) {
    CCardCursor card;
    const auto balance = Card_FetchBalance(number);
    if (!balance || !card.Read(number)) return {};
    CCustomerCursor holder;
    holder.Read(card.Record.Holder);

    CMsgBox box;
    const auto line = [&](uint8_t size, const char* form, Args args) {
        box.Lines.push_back({Face::Haettenschweiler, size, 'L', 0xFFFFFF, Stringx(form, args)});
    };
    const auto word = [](const char* text) { return Dict_Text({Diz_Card, text}); };
    line(38, "|i - |t", {+card.Record.Holder, holder.Name});
    line(18, "|t - |t", {holder.Record.Address, holder.Record.City});
    line(24, "|t - |t", {word("ID CARD"), card.Record.Code});
    line(24, "|t : |i", {word("Points"), +balance->Points});
    // An expiry of 0 means there is none, so its line is left out.
    if (card.Record.PointsExpiry) line(24, "|t : |1D", {word("Expiring date points"), +card.Record.PointsExpiry});
    line(24, "|t : |E", {word("Discount"), Fidelity_Discount(number, *balance, billAmount)});
    constexpr int look = 4;
    return box.Ask(look, "") ? balance : std::nullopt;
}
