// A line while it is being built. It works on copies, which replace the bill and the entry when the line stands.
#pragma once

#include "data/bill/TrackRecord.h"
#include "sale/order/OrderLine.h"
#include "sale/screen/RegEntry.h"

struct DayMenuRecord;

constexpr uint8_t NoStep = 15;

struct LineDraft {
    const LineRequest& Request;
    TrackRecord Bill;
    RegEntry Entry;
    TrackRow Row{};
    int At = 0;            // the place of the row
    bool Replaces = false; // the row that stands there
    uint8_t PriceLevel = 0;

    bool Insert(int at, const TrackRow&); // a further row; the line moves on when it stands behind it
    bool SetAmount(int64_t);              // false: more than a row can hold
    bool AddToTotal(int64_t amount);      // the same, and the bill costs so much more
    bool TakeFromTotal(int64_t amount);
    void LinkToItem();  // the row belongs to the item before it
    bool Waits() const; // for its course to be called
};

using LineBuilder = LineResult (*)(LineDraft&);

LineResult Line_Item(LineDraft&);
LineResult Line_Group(LineDraft&);
LineResult Line_Payment(LineDraft&);
LineResult Line_Modifier(LineDraft&);
LineResult Line_Condiment(LineDraft&);
LineResult Line_PercentDiscount(LineDraft&);
LineResult Line_FixedDiscount(LineDraft&);
LineResult Line_PercentSurcharge(LineDraft&);
LineResult Line_FixedSurcharge(LineDraft&);
LineResult Line_Covers(LineDraft&);
LineResult Line_TotalAdjustment(LineDraft&);
LineResult Line_Course(LineDraft&);
LineResult Line_Subtotal(LineDraft&);
LineResult Line_Instruction(LineDraft&);
LineResult Line_Info(LineDraft&);
LineResult Line_Promotion(LineDraft&);
LineResult Line_DayMenu(LineDraft&);
LineResult Line_AttachedAmount(LineDraft&);
LineResult Line_Empty(LineDraft&);

TrackRow SubtotalRow(const LineDraft&);

int64_t DayMenu_Price(const DayMenuRecord&, int level, uint16_t quantity);
uint8_t DayMenu_VatCode(const DayMenuRecord&, int level);
