// What a changed item or department means for key pages, departments and the other tills.
#pragma once

#include "data/items/PluCursor.h"

inline bool PluList_IsItem(const PluRecord& record) {
    return record.Type != PluType::Department && record.Type != PluType::OptionalLevel;
}
inline bool DeptList_IsNumbered(const PluRecord& record) {
    return record.Type == PluType::Department && record.DeptNumber != 0;
}
PluRecord PluRecord_MakeDefault(uint16_t n);

// The menu sets whose keys show it otherwise now.
uint8_t PluRecord_KeyRefreshMask(const PluRecord& stored, const PluRecord& next);
uint8_t Items_KeyChange(const PluRecord& stored, const PluRecord& next); // of a department
bool PluRecord_TerminalDataChanged(const PluRecord&, const PluRecord&);  // in what handhelds know of it

void Group_OutdatePages(uint16_t group, uint8_t menus);

// As MasterEdit does, and among the items of its department, whose group it takes. False: it is not on the disk.
bool Item_Store(uint16_t n, PluRecord);

// One of its items to the group where the department is now; the caller writes it.
void Dept_TakeAlong(const PluRecord& department, CPluCursor& item);
