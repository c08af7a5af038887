// Bills as cards on the pages of a screen, to be chosen by touch. Few get large cards, many get small ones.
#pragma once

#include "gui/lists/Pages.h"
#include "gui/screen/EventRecord.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/widgets/ButtonGroup.h"
#include "gui/widgets/ButtonSet.h"
#include "sale/screen/BillCard.h"

struct CardPickerLook {
    const char* Skins;     // folder below "BillPartition"
    uint8_t Colours;       // zone; that of the labels is the next one
    uint16_t Confirm;      // value of that button; those that turn the pages follow
    TriStateSpec All{};    // without a number: there is no such button
    bool TakesOne = false; // which is the choice as soon as it is touched
};

class CardPicker {
public:
    using DrawCard = std::function<void(BillCard&, Point, uint16_t card)>; // the card sends that number

    CardPicker(const CardPickerLook&, int count, DrawCard);

    bool On(const EventRecord&); // true: the choice is made
    std::vector<int> Chosen() const;

private:
    void DrawPage();
    void ShowState();

    const CardPickerLook Look;
    const DrawCard Paint;
    const uint8_t Variant;
    const TouchZone Area;
    CellPages Shown;
    std::vector<bool> IsChosen;
    std::deque<BillCard> Cards; // of a page
    ZoneButton Confirm, Previous, Next;
    CTriStateButton All;
};
