// The keys that add lines to the bill. What they refuse, they say.
#pragma once

#include "sale/order/OrderLine.h"
#include "sale/screen/Sale.h"

struct Choice;
struct TrackRow;

// All keyboard lines go through here: adds the line at the till's price level and shows it.
LineResult Order_AddLineChecked(Sale&, LineKind, uint16_t row = LineRequest::AtEnd);

void OrderView_ScrollToEnd(Sale&);

// Modifiers and condiments are priced by the last item, which may have been changed or taken back since it was keyed.
void Reg_RecallLastItem(const TrackRecord&, RegEntry&);

// A row that is added to an item further up the bill goes where that goes.
void Row_JoinItem(TrackRow&, const TrackRow& item);

// Says why a line was refused; what names the thing that is missing.
void Order_TellRefusal(LineResult, const char* what);

// The kitchen may have the dish without what is added: then it takes it back and makes it anew, as long as its log
// keeps room for what guests don't want. What need not stand there leaves it.
bool Order_IsMadeAnew(TrackRecord&, int item);

// Of the pieces that were ordered last: several when menus have taken some of them. None: nobody knows which.
std::vector<int> Order_LastLines(const Sale&);

// To each line of the pieces that were ordered last. False: no menu has divided them.
bool Order_AddToDivided(Sale&, const Choice&);

// For an item. The code of another article, or of its buyer's card, is none: that is read next.
std::optional<Stringx> Order_AskText();

bool Reg_GroupKey(Sale&);
bool Reg_CoversKey(Sale&);
void Reg_CookingInstructionKey(Sale&);
bool Reg_ModifierKey(Sale&, bool anyItem);
bool Reg_InfoLineKey(Sale&, bool afterItem);
void Reg_DayMenuKey(Sale&);
