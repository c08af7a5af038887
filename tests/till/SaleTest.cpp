#include "till/Till.h"

#include "zones/Screens.h"

namespace {

void Say(Till& till, const char* what) {
    const TrackRecord& bill = till.Records().Bill;
    printf("%s: screen %d rows %d total %d paid %d marked %d number %d | ", what, till.Screen(), bill.RowCount, +bill.RunningTotal, +bill.PaidTotal, bill.MarkedCount, +bill.Number);
    for (int i = 0; i < bill.RowCount; i++) printf("%d:%d x%d=%d ", (int)bill.Row[i].Type, +bill.Row[i].Item, +bill.Row[i].Quantity, (int)bill.Row[i].Amount);
    printf(" refusal %d\n", till.Records().Event.RefusalCode);
    fflush(stdout);
}

TEST(Sale, AnItemStandsOnTheBillAtOnce) {
    TillFolder().Run([](Till& till) {
        till.Type("1234\r");
        till.TouchKey(Command::Item); Say(till, "item");
        till.TouchKey(Command::Digit, '3'); Say(till, "3");
        till.TouchKey(Command::Item); Say(till, "3 item");
        till.TouchKey(Command::Digit, '2');
        till.TouchKey(Command::Quantity); Say(till, "2 x");
        till.TouchKey(Command::Digit, '5');
        till.TouchKey(Command::Price); Say(till, "5 price");
        till.TouchKey(Command::Item); Say(till, "2x5 item");
        till.TouchKey(Command::Subtotal); Say(till, "subtotal");
        till.TouchKey(Command::Subtotal); Say(till, "subtotal again");
        till.TouchKey(Command::Item); Say(till, "item while refused");
        till.SavePng("/tmp/sale1.png");
        till.TouchKey(Command::Clear); Say(till, "clear");
        till.TouchAt({100, 50}); Say(till, "touch row 0");
        till.SavePng("/tmp/sale2.png");
        till.TouchKey(Command::Clear); Say(till, "void row 0");
        till.TouchKey(Command::GroupPage, 5); Say(till, "group");
        till.TouchKey(Command::Item); Say(till, "item");
        till.SavePng("/tmp/sale3.png");
        till.TouchKey(Command::LinkPage, 5); Say(till, "functions");
        till.SavePng("/tmp/sale4.png");
        till.TouchKey(Command::LinkPage, 0xFFFE); Say(till, "rooms");
        till.SavePng("/tmp/sale5.png");
        till.TouchKey(Command::Payment, 1); Say(till, "cash");
        till.TouchKey(Command::Document, 1); Say(till, "receipt");
        till.SavePng("/tmp/sale6.png");
        for (auto& t : till.Texts()) printf("[%s] ", t.c_str());
    });
}

} // namespace
