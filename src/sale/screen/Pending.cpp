#include "sale/screen/KeyAcceptance.h"
#include "sale/screen/OrderView.h"

void Reg_ResetEntry(RegEntry&) {}
void Reg_ResetEntry(EventRecord&, RegEntry&) {}
void Reg_EnterDigit(EventRecord&, RegEntry&, CEditField&) {}
bool Reg_TakePrice(EventRecord&, RegEntry&, CEditField&) { return false; }
void Track_New(TrackRecord&) {}
void Track_New(TrackRecord&, RegEntry&) {}
void Track_NewKeepEntry(TrackRecord&, RegEntry&) {}
void Reg_LeaveTable(EventRecord&, TrackRecord&, RegEntry&) {}

void Reg_AcceptCommand(EventRecord&, CommandRecord&, RegEntry&) {}
void Reg_SkipKeySequenceOnce() {}

void OrderView_Refresh(Sale&) {}
void OrderView_UpdateBalance(Sale&) {}
