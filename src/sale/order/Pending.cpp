#include "sale/order/CourseKey.h"
#include "sale/order/LineKeys.h"
#include "sale/order/OfferedRows.h"

LineResult Order_AddLine(TrackRecord&, RegEntry&, const LineRequest&, uint16_t*) { return LineResult::ItemRefused; }
int32_t Track_LastLineAmount(const TrackRecord&, uint16_t) { return 0; }

LineResult Order_AddLineChecked(Sale&, LineKind, uint16_t) { return LineResult::ItemRefused; }
bool Reg_GroupKey(Sale&) { return false; }
bool Reg_CoversKey(Sale&) { return false; }
void Reg_CookingInstructionKey(Sale&) {}
bool Reg_ModifierKey(Sale&, uint16_t, bool) { return false; }
bool Reg_InfoLineKey(Sale&, bool) { return true; }
void Reg_DayMenuKey(Sale&) {}
void Track_AddChargeRow(TrackRecord&, uint16_t) {}

bool Row_OfferMarked(TrackRecord&, uint8_t) { return false; }
bool Row_OfferQuantity(TrackRecord&, uint16_t, uint8_t) { return false; }

CourseResult Reg_CourseLevelKey(Sale&) { return CourseResult::Refused; }
