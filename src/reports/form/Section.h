// The frame of a report's section: head, rows, total.
#pragma once

#include "print/form/ReportOut.h"
#include "reports/form/ReportContext.h"

enum class ReportTitle : uint8_t {
    Items = 0,
    Groups = 1,
    Operators = 2,
    Documents = 3,
    Payments = 4,
    MealVouchers = 5,
    Discounts = 6,
    Surcharges = 7,
    Covers = 8,
    Vat = 9,
    Condiments = 10,
    Financial = 11,
    CardCharge = 12,
    Statistic = 13,
    ItemsOffered = 14,
    WaiterSold = 15,
    WaiterPayments = 16,
    WaiterOffered = 17,
    Adjustments = 18,
    CustomerAccounts = 19,
    Stock = 20,
    AccountPayments = 21,
    WaiterDetail = 22,
    ItemsRefunded = 23,
    Promotions = 27,
    WaiterVoided = 29,
    VatOffered = 35,
    WaiterVoidCauses = 36,
    Coupons = 38
};
Stringx ReportTitle_Name(ReportTitle);
Stringx ReportTitle_OnScreen(ReportTitle); // not in capitals, as on paper

struct XmlFrame { // of a section as an element of an XML file
    const char* Tag = nullptr;
    const char* Heading = nullptr; // in place of its title
    char TotalRule = '_';
    bool TellsEmpty = true;
    enum { TitleFirst, PeriodFirst, TitleAlone } Order = TitleFirst;
    bool RulesOffHead = true; // else an empty line ends it
};

// For sections with a head or an end of their own
void XmlSection_Open(ReportOut&, const ReportContext&, ReportTitle, const XmlFrame&);
void XmlSection_Close(ReportOut&, const XmlFrame&, std::optional<int32_t> total);

// What was sold under a record that somebody has erased since stays in the report, under its number.
template<class Cursor> void ReadOrNumber(Cursor& record, uint16_t n) {
    if (record.Read(n)) return;
    record.Clear();
    record.Name = Stringx("#|i", {n});
}

class Section {
public:
    static constexpr int32_t NoTotal = 0x7FFFFFFF; // fiscal printers print none then

    Section(ReportOut&, ReportContext&, ReportTitle, const XmlFrame&);

    int32_t Close(int32_t sum, bool isEmpty, int32_t quantity = -1); // gives the sum

private:
    void OpenClosing();
    void OpenRows(ReportTitle);
    void CloseXml(int32_t sum, bool isEmpty);

    ReportOut& Out;
    ReportContext& Run;
    const XmlFrame Frame;
};

// Behind the last section of a closing that was printed.
struct ClosingBlock {
    bool IsDone;     // else it was cancelled
    uint32_t Number; // of the closing
};
void ClosingBlock_Print(ReportOut&, const ClosingBlock&);

void Report_DateLine(ReportOut&);  // of now, with the till's number
void Report_ShopLines(ReportOut&); // whose books these are
