#include "print/documents/PrintDocument.h"
#include "PaperShop.h"

#include <gtest/gtest.h>

namespace {

TEST(Document, Look) {
    PaperShop shop;
    for (bool wide : {false, true}) {
        shop.Settings([&](SetupRecord& settings) { settings.WidePrinting = wide; });
        for (uint8_t document : {1, 2, 3}) {
            TrackRecord bill = Bill({Sold(PaperShop::Espresso, 2), Sold(PaperShop::Chardonnay), Sold(PaperShop::Entrecote, 3), With(RowType::Addition, 1, 250), Sold(PaperShop::Tart),
               With(RowType::Subtotal, 0), With(RowType::FixedDiscount, 1, 500), With(RowType::Payment, 1, 10000)}, document);
            bill.Customer = 7; bill.Covers = 3;
            EXPECT_EQ(Print_Document(bill, DocumentCode{document}).Result, PrintResult::Printed);
        }
        shop.Paper(3).SavePng(wide ? "/tmp/receipt-wide.png" : "/tmp/receipt.png");
        std::cout << shop.Paper(3).Text();
        std::filesystem::remove(Root_Folder() + "/host/devices/3.prn");
    }
}

TEST(Document, KitchenLook) {
    PaperShop shop;
    shop.Put<TrackSetupRecord>(1, "Table", [](TrackSetupRecord& kind) {
        kind.KpTrackDouble = kind.KpPlu2H = kind.KpPrinterName = kind.KpCover = 1; kind.KpBarcode = 2; kind.KpBeepMode = 2;
    });
    TrackRecord bill = Bill({Sold(PaperShop::Espresso, 2), Sold(PaperShop::Chardonnay), With(RowType::Course, 1), Sold(PaperShop::Salad, 2), With(RowType::Course, 2),
        Sold(PaperShop::Entrecote, 3), With(RowType::ItemSurcharge, 2), With(RowType::Addition, 1, 250), With(RowType::Instruction, 0), With(RowType::Course, 3), Sold(PaperShop::Tart)}, 1);
    bill.Covers = 3;
    EXPECT_EQ(Print_Document(bill, DocumentCode::Order).Result, PrintResult::Printed);
    bill.Row[4].Amount = CourseFired;
    EXPECT_EQ(Print_Document(bill, DocumentCode::Order).Result, PrintResult::Printed);
    EXPECT_EQ(Print_Document(bill, DocumentCode::Order).Result, PrintResult::Printed);
    for (int port : {1, 2}) {
        shop.Paper(port).SavePng("/tmp/order" + std::to_string(port) + ".png");
        std::cout << shop.Paper(port).Text();
    }
}

} // namespace
