// Goes through every screen that the till has, as Dispatcher.cpp lists them.
#pragma once

#include "fiscal/screens/FiscalDesk.h"
#include "gui/screen/Screen.h"
#include "gui/screen/StatusText.h"
#include "till/Till.h"
#include "zones/Screens.h"

// Shut in the demo shop, when nobody sells anything.
inline const std::vector<uint16_t> ShutScreens{
    Screens::Customers,        // choosing one stands in its place
    Screens::EcrReset,         // no fiscal printer
    Screens::DayReport,        // comes with what was chosen in the menu of reports
    Screens::ServiceMenu,      // no service disk
    Screens::Manual,           // none is there
    Screens::Payment,          // nothing to pay
    Screens::TableSplit,       // no bill
    Screens::ComboComposition, // no item was chosen
    Screens::ItemInformation,  // likewise
    Screens::TableMapEditor,   // no room
    Screens::OfferedRow,       // no bill
    Screens::Justificatif,     // no document
    Screens::BillHistory,      // leads on to the journal
    Screens::SplitMenu,        // no table is divided
    Screens::CompanyData,      // the books have their company
    Screens::PictureViewer,    // no pictures
    Screens::HotelCharge,      // no bill
    Screens::MenuComposition,  // no item was chosen
};

// As a manager, and let in as a technician. False: this till has no such screen.
inline bool OpenWithAllRights(Till& till, uint16_t screen) {
    EventRecord& event = till.Records().Event;
    till.Do([&] {
        event.OperatorNumber = till.Records().Bill.CurrentOperator = 1;
        TheInspector = Inspector{NoOperator, "technician", {}};
        event.RefusalCode = 0;
        event.ScreenParam = 0;
        Screen_GoTo(event, screen);
    });
    bool isThere = false;
    till.Do([&] { isThere = event.RefusalCode != static_cast<uint8_t>(StatusText::NoFunction); });
    return isThere;
}

// Look is called on each screen that opens. Close gets back from one that doesn't; gives their numbers.
template<class Look, class Close> std::vector<uint16_t> EachScreen(Till& till, Look look, Close close) {
    constexpr uint16_t last = 158;
    std::vector<uint16_t> shut;
    for (uint16_t screen = 0; screen <= last; screen++) {
        if (!OpenWithAllRights(till, screen)) continue;
        if (till.HasBox()) close();
        if (till.Screen() == screen) {
            SCOPED_TRACE("screen " + std::to_string(screen));
            look(screen);
        } else {
            shut.push_back(screen);
            close();
        }
    }
    return shut;
}
