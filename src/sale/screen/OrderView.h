// The list of bill rows beside the keypad, and the totals below it.
#pragma once

#include "gui/widgets/Gridx.h"
#include "gui/widgets/TextField.h"
#include "sale/screen/Sale.h"
#include "sale/screen/ViewRow.h"

struct KeypadLayoutRecord;

class OrderView {
public:
    explicit OrderView(ViewUse);

    void Place(const KeypadLayoutRecord&); // where the key page wants the list; the texts stand at the layout's places
    void PlaceBeside(const KeypadLayoutRecord&, Rect list, Rect total, GridxCodes); // one of two, with its total only
    void ShowChange(int32_t total, int32_t change); // of a bill that was closed on another screen, while none follows
    void ShowCredit(int32_t total, int32_t credit); // of a refund that went to an account, in its place
    void Hide();
    void Show(TrackRecord&, bool toCustomer = true);
    void Show(TrackRecord&, const TrackRecord& charged, bool toCustomer = true); // with the total of that one
    int RowAt(int line) const; // the row of the bill that a visible line shows, -1: none

    Gridx List;

private:
    void PlaceList(const KeypadLayoutRecord&, Point, GridxCodes);
    void Fill(const TrackRecord&);
    void ShowTotals(const TrackRecord&);
    int32_t TotalOf(const TrackRecord&, int32_t owed) const;
    Stringx ChangeText(const TrackRecord&) const;

    const ViewUse Use;
    ViewGrounds Grounds;
    CTextField Total, Change, Covers, Share;

    // Of the last bill that was closed: they stay on the screen until the next one has rows.
    int32_t LastTotal = 0, LastChange = 0, LastCredit = 0;
};

OrderView& SaleView(); // of the sales screen and all that open from it

void OrderView_Refresh(Sale&);                // after a change of the bill
void OrderView_ShowWhose(const TrackRecord&); // on the status line
