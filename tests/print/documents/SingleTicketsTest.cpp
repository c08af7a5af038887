#include "data/records/Reservations.h"
#include "print/documents/DocumentList.h"
#include "print/documents/Justificatif.h"
#include "print/documents/PaperShop.h"
#include "print/documents/SmallTickets.h"
#include "print/documents/TransferTicket.h"
#include "reports/stats/TrueReportSummary.h"

#include <gtest/gtest.h>

#include <regex>

namespace {

constexpr uint8_t Receipts = PaperShop::ReceiptPrinter;

// What the printer on that port has printed, with one blank for many and without its rules.
std::string Printed(int port = 3) {
    const std::string text = PaperShop::Paper(port).Text();
    if (getenv("Q7R_GALLERY")) std::cout << text;
    return std::regex_replace(std::regex_replace(text, std::regex("_+\n"), ""), std::regex(" +"), " ");
}
#define EXPECT_PRINTED(text) EXPECT_NE(paper.find(text), paper.npos) << paper

ReservationRecord Reserved(const char* name, uint32_t date, uint16_t time, uint16_t table) {
    ReservationRecord record{};
    Stringx(name).CopyTo(record.Name, '\0');
    record.Covers = 4;
    record.Date = date;
    record.Time = time;
    record.Table = table;
    return record;
}

TEST(SingleTickets, AMoveIsToldToThePrintersThatKnowTheTable) {
    const PaperShop shop;
    TrackRecord bill = PaperBill({Sold(PaperShop::Espresso)});
    bill.PrintedMask = 2;
    EXPECT_EQ(Print_TransferTicket(bill, "TAB #12", "TAB #5").Result, PrintResult::Printed);
    EXPECT_EQ(Printed(1), "");
    EXPECT_TRUE(Printed(2).starts_with("From : TAB #12\nTo : TAB #5\n001 Anna Pos #01\n")) << Printed(2);
    bill.Training = 1;
    EXPECT_EQ(Print_TransferTicket(bill, "TAB #12", "TAB #5").Result, PrintResult::Printed);
    EXPECT_NE(Printed(2).find("TRAINING\nFrom : TAB #12"), std::string::npos) << Printed(2);
}

TEST(SingleTickets, ReservationsStandUnderTheirDayAndTime) {
    const PaperShop shop;
    const ReservationRecord all[] = {Reserved("martin", 261224, 2000, 7), Reserved("Lee", 261224, 2000, 0),
                                     Reserved("Rossi", 261225, 2000, 0)};
    EXPECT_FALSE(Print_Reservation(all[0], 50));
    ASSERT_TRUE(Print_Reservation(all[0], Receipts) && Print_ReservationList(all, Receipts));
    const std::string paper = Printed();
    EXPECT_PRINTED("Reserved To\nTable: 7\nmartin\nCover 4\nThu 24-12-2026\n20:00\n");
    EXPECT_PRINTED(
        "Thu 24-12-2026\n20:00\nMartin 4\n Table: 7\nLee 4\nFri 25-12-2026\n20:00\nRossi 4\nReservation 3\nCover 12\n");
}

TEST(SingleTickets, AJustificatifShowsItsShareByRateAndTheSummaryItsSixFigures) {
    const PaperShop shop;
    TextRowsRecord block{{"Repas complet", "Not shown"}, 1, 0};
    Table_Write(2, block);
    ASSERT_TRUE(Print_Justificatif(
        {2, 1, 3, "(T1) Ticket 1520/01", "24-12-2026", {1200, 1100, 0, 0, 0, 0, 0, 0, 50}, 1}, Receipts));
    ASSERT_TRUE(Print_TracksSummary({{1000}, {2}, {300}, {4000}, {5}, {6}}, Receipts));
    const std::string paper = Printed();
    EXPECT_TRUE(paper.starts_with(" Repas complet\n") && paper.find("Not shown") == paper.npos);
    EXPECT_PRINTED("JUSTIFICATIF Num: 2\nDu 24-12-2026\n(T1) Ticket 1520/01\nCouverts: 3\n%TVA HT TVA TTC\n"
                   "(A) 20,00% 10,00 2,00 12,00\n(B) 10,00% 10,00 1,00 11,00\nNo Tax 0,50\nTotal EUR 23,50\n");
    EXPECT_PRINTED("Paid. 10,00\nNot Paid 40,00\nVoid/refund 3,00\nCover 2\nCover Not Finalized 6\nOpen bills 5\n");
}

TEST(SingleTickets, ACardSlipTellsWhatIsLeft) {
    const PaperShop shop;
    TrackRecord bill = PaperBill({Sold(PaperShop::Espresso), With(RowType::Payment, 17, 250, CardPayment)});
    bill.Row[1].CardCredit = 1750;
    ASSERT_TRUE(CardSlip_Print(bill, Receipts));
    const std::string paper = Printed();
    EXPECT_PRINTED("CARD 00017 2,50\nCurrent residual 17,50\n");
}

TEST(SingleTickets, AListOfDocumentsEndsWithWhatIsLeftOfThem) {
    for (const ListForm form : {ListForm::Lines, ListForm::Payments, ListForm::Whole}) {
        const PaperShop shop;
        DocumentList list(form, Receipts);
        const TrackRecord bill =
            PaperBill({Sold(PaperShop::Espresso), With(RowType::FixedDiscount, 0, 50), With(RowType::Payment, 5, 250)});
        for (int i = 0; i < 60; i++) ASSERT_TRUE(list.Add(bill, i == 59));
        ASSERT_EQ(list.Finish().Result, PrintResult::Printed);
        const std::string paper = Printed();
        EXPECT_PRINTED("1520/01 Canceled");
        EXPECT_PRINTED("Total EUR 116,00\n");
        EXPECT_EQ(paper.find("Visa") != paper.npos, form != ListForm::Lines);
        EXPECT_EQ(paper.find("Discount -0,50") != paper.npos, form != ListForm::Lines);
        EXPECT_EQ(paper.find("Espresso") != paper.npos, form == ListForm::Whole);
        EXPECT_EQ(PaperShop::Paper(3).Sheets().size(), 1u);
    }
}

} // namespace
