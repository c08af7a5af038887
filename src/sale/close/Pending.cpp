/*
 * Nothing is closed here: the checks answer Fine, the closes false, and Reg_EraseOrder leaves the
 * sale untouched.
 */
#include "sale/close/OtherCloses.h"

SettledCheck SettledClose_CheckDocument(const TrackRecord&) { return SettledCheck::Fine; }
SettledCheck Bill_CloseSettled(TrackRecord&, const SettledClose&) { return SettledCheck::Fine; }
bool Track_CloseFromTerminal(TrackRecord&, uint16_t) { return false; }
bool Reg_CloseOnServerKey(Sale&) { return false; }
void Reg_EraseOrder(Sale&) {}
