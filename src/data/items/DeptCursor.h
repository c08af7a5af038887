// Departments: records of the item table that know their items.
#pragma once

#include "data/items/PluCursor.h"

class CDeptCursor : public CPluCursor {
public:
    enum Membership { Refused, Member, FirstMember };

    using CPluCursor::CPluCursor;

    bool Read(uint16_t n);                  // false also for anything but a department
    bool FindByNumber(uint16_t deptNumber); // that all tills know
    static uint16_t FindByName(const PluRecord&);

    // The department is written when that is needed.
    Membership AddItem(uint16_t item);
    bool RemoveItem(uint16_t item); // false: it wasn't there

    std::vector<uint16_t> Items; // in the order in which they came
};

uint16_t Dept_FirstItemOf(const PluRecord& item); // of its department, 0: none

// A new item is taxed like the first one of its department, and that one like its group.
void Dept_TakeVat(PluRecord& item);

// The record as item n, in the group of its department and among its items; the caller writes it.
CDeptCursor::Membership Dept_PlaceItem(CPluCursor&, uint16_t n, const PluRecord&);

// A new item n, taxed like the others of its department; the caller writes it.
bool Dept_NewItem(CPluCursor&, uint16_t n, uint16_t department, uint16_t group);
