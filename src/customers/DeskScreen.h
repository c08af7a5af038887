// What the screens of accounts, cards and cash share. Their layouts hold all places, colours and fonts.
#pragma once

#include "data/records/Customers.h"
#include "gui/draw/DrawText.h"
#include "gui/screen/Screen.h"
#include "gui/widgets/ButtonSet.h"
#include "zones/Codes.h"

// It is left when the operator's key is taken away, as by its Back key.
class DeskScreen : public Screen {
protected:
    void Turn(EventRecord&) override;
    bool TakesKeys() const override { return true; } // else the next keyboard would find them
};

Path SkinFile(const char* name);
void Show(CButton&, bool on);                  // draws only a change
Stringx Customer_Codes(const CustomerRecord&); // those that he has, with their names
void WriteIn(size_t zone, const Stringx&, const TextStyle&);
