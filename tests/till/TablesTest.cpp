#include "till/Till.h"

#include "data/bill/TrackRecord.h"
#include "data/keys/KeyPages.h"
#include "sale/table/BillDesk.h"
#include "zones/Screens.h"

namespace {

TEST(Tables, Look) {
    TillFolder().Run([](Till& till) {
        till.Type("1234\r");
        till.SavePng("/tmp/t1.png");
        till.TouchKey(Command::LinkPage, KeyPage::CurrentRoom);
        till.SavePng("/tmp/t2.png");
        till.TouchKey(Command::Track, 4);
        till.SavePng("/tmp/t3.png");
        till.TouchText("Noisette");
        till.TouchText("Wines");
        till.SavePng("/tmp/t4.png");
    });
}

} // namespace
