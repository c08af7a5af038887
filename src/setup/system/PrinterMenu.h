// What the three screens of printers have in common.
#pragma once

#include "data/records/Printers.h"
#include "gui/settings/TableMenu.h"

class PrinterMenu : public TableMenu<PrinterRecord> {
protected:
    using TableMenu::TableMenu;

    void AddPortFields(bool withFiscalB, std::function<void()> typeChanged = {}); // from the name to "No Check"
    void AddOwnerFields();
    bool TakeNews() override { return true; } // each till has its own printers, and counts their orders
};
