// What the change of a record means beyond its table. A record of zeros stands for one that is new, or gone.
#pragma once

#include "data/records/Condiments.h"
#include "data/records/Cooks.h"
#include "data/records/Discounts.h"
#include "data/records/Documents.h"
#include "data/records/Groups.h"
#include "data/records/Modifiers.h"
#include "data/records/Payments.h"
#include "data/records/TimeRanges.h"
#include "data/records/TrackSetups.h"
#include "data/records/Waiters.h"

struct ChangeMarks {
    bool MasterData = false;    // the other tills and the handhelds must fetch it
    uint8_t KeyPages = 0;       // to be made anew: KeyPageMarks
    bool RenderedMenus = false; // those of the group itself, too
    bool operator==(const ChangeMarks&) const = default;
};

template<class R> ChangeMarks MarksOf(const R&, const R&) { return {}; }
ChangeMarks MarksOf(const struct PluRecord& stored, const PluRecord& next);
ChangeMarks MarksOf(const GroupRecord& stored, const GroupRecord& next);
ChangeMarks MarksOf(const WaiterRecord& stored, const WaiterRecord& next);
ChangeMarks MarksOf(const PaymentRecord& stored, const PaymentRecord& next);
ChangeMarks MarksOf(const ModifierRecord& stored, const ModifierRecord& next);
ChangeMarks MarksOf(const CondimentRecord& stored, const CondimentRecord& next);
ChangeMarks MarksOf(const CookRecord& stored, const CookRecord& next);
ChangeMarks MarksOf(const DocumentRecord& stored, const DocumentRecord& next);
ChangeMarks MarksOf(const DiscountChargeRecord& stored, const DiscountChargeRecord& next);
ChangeMarks MarksOf(const TrackSetupRecord& stored, const TrackSetupRecord& next);
ChangeMarks MarksOf(const TimeRangeRecord& stored, const TimeRangeRecord& next);
