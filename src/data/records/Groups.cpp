#include "data/records/Groups.h"

#include "data/records/Condiments.h"

void GroupRecord_MakeDefault(GroupRecord& group) {
    constexpr uint8_t firstStyle = 1;
    group.EnabledOnRqm = 1;
    std::ranges::fill(group.KeyStyles, firstStyle);
}

bool CGroupCursor::AppendCondiment(uint16_t condiment) {
    CCondimentCursor added;
    if (!added.Read(condiment) || added.Record.Group != 0) return false;
    added.Record.Group = Number;
    added.Record.Previous = added.Record.Next = 0;
    if (Record.FirstCondiment == 0) {
        Record.FirstCondiment = condiment;
        return added.Write();
    }
    CCondimentCursor last;
    uint16_t next = Record.FirstCondiment;
    for (int steps = Table_Capacity<CondimentRecord>(); next != 0; steps--, next = last.Record.Next)
        if (steps == 0 || !last.Read(next)) return false;
    added.Record.Previous = last.Number;
    last.Record.Next = condiment;
    return added.Write() && last.Write();
}

void CGroupCursor::DetachCondiments() {
    CCondimentCursor condiment;
    uint16_t next = Record.FirstCondiment;
    Record.FirstCondiment = 0;
    // Those freed before have no next one, so that a ring ends, too.
    while (next != 0 && condiment.Read(next)) {
        next = condiment.Record.Next;
        condiment.Record.Group = condiment.Record.Previous = condiment.Record.Next = 0;
        condiment.Write();
    }
}
