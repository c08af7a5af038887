// Choosing one row of a list, over the screen that asks.
#pragma once

#include "gui/lists/GridPager.h"
#include "gui/screen/Modal.h"
#include "gui/widgets/ButtonSet.h"

struct PickRules {
    Stringx Title{};
    bool MayCancel = true;
    size_t Room = 0;                               // while it has fewer rows, one can be added
    std::function<std::optional<Stringx>()> Add{}; // asks for the new row
};

std::optional<int> PickList(std::span<const Stringx> rows, const PickRules&); // from 0; nothing: cancelled

// Why something is voided or refunded: one of the shop's reasons, or a new one. Its number; 0: cancelled.
uint16_t ListScreen_Run(const Stringx& title, bool mayCancel);

// A grid with keys to page, to confirm and to cancel; each shows while it has something to do.
class PickWindow : public Popup<std::optional<int>> {
protected:
    using Popup::Popup;
    void On(EventRecord&) override;
    virtual void Selected(int /*row*/) {}
    virtual void OnButton(uint16_t) {}
    void Refresh(uint16_t top = Gridx::SameTop);

    Gridx Grid{1};
    ZoneButton Up, Down, Ok, Cancel;
    GridPager Pager{Grid, Up, Down};
};
