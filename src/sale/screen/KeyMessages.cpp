#include "sale/screen/KeyMessages.h"

#include "gui/screen/EventRecord.h"

bool Refuse(Sale& sale, const Msg& why, Args args) {
    Reg_ResetEntry(sale.Event, sale.Entry);
    Tell(why, args);
    return false;
}

bool Refuse(Sale& sale, StatusText why) {
    App_ShowMessage(sale.Event, why);
    return false;
}
