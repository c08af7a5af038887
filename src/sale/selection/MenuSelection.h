// What the waiter chooses for an item, touch by touch. The bill changes only when it is committed.
#pragma once

#include "sale/selection/ChosenItem.h"
#include "sale/selection/MenuSelectionScreen.h"

class MenuSelection {
public:
    static constexpr int NoRow = -1;

    MenuSelection(const TrackRecord&, ChosenItem, SelectionMode, uint16_t modifier);

    // A selected row is replaced by the next choice from its list. False: the item would cost less than nothing.
    bool Choose(uint16_t number); // of the list on offer
    bool ChooseModifier(uint16_t number, int32_t typedPrice = 0);
    void AddText(const Stringx&);

    void Select(int row); // the selected one once more: none
    void DeleteSelected();
    void OfferInstructions();
    void TakeBackLastPiece();

    bool CostsMore() const;                   // by a new choice
    bool TakesBack(const TrackRecord&) const; // an extra that was ordered, and costs something
    bool Commit(Sale&) const;                 // false: the bill has no room

    bool IsComposing() const { return Steps > 0; } // the item's lists are asked one after the other
    bool IsComplete() const { return IsComposing() && PiecesLeft() == 0; }
    bool CanConfirm() const { return !IsComposing() && (IsChanged || !Rows.empty()); }
    bool CanDelete() const;
    bool CanRepeat() const { return Steps == 1 && Item.Row.Quantity > 1; }
    bool HasRoomForText() const;
    int PiecesLeft() const { return Item.Row.Quantity - PiecesDone; }
    int PieceInHand() const; // from 0
    int32_t AmountOf(const Choice&) const;
    int32_t Total() const;

    const ChosenItem Item;
    const int32_t OfMenu; // what the menu has paid of a piece's price
    std::vector<Choice> Rows;
    int Selected = NoRow;
    ChoiceList Offered;
    uint16_t Modifier; // that prices the condiments on offer
    bool OffersModifiers = true, OffersInstructions = true;
    int Repeat = 1; // the next choice is for so many pieces

private:
    Choice ChoiceOf(uint16_t number) const;
    bool Replaces(const Choice&) const; // the selected row
    bool IsCovered(const Choice&) const;
    void Put(Choice);
    void GoOn();
    void OfferStep(uint8_t step);
    void OfferCondiments();
    void OfferForRow(const Choice&);
    void OfferWithoutRow();
    bool NeedsRow() const { return ByPiece && Item.Row.Quantity > 1; }

    int Steps = 0, PiecesDone = 0;
    uint8_t NextStep = 0;
    uint8_t OfferedStep = Choice::NoStep;
    bool ByPiece = false; // else the choices are for all pieces
    bool IsChanged = false;
    int OtherTexts; // on the bill
};
