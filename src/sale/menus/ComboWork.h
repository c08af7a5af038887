// The parts of combo menus while they are being chosen: they stand on a bill of their own until all is said.
#pragma once

#include "data/bill/TrackRecord.h"
#include "gui/keys/KeyLayerPanel.h"
#include "sale/screen/RegEntry.h"

struct ComboLevel {
    uint8_t Number; // in its menu, from 1
    uint16_t Record;
    Stringx Name;
    uint8_t Course;
    bool Automatic; // it is left open without asking
    std::vector<PanelEntry> Choices{};
};

struct ComboPortion { // one menu, as the rows of a bill name it
    uint8_t LinkGroup;
    uint32_t Parts;
};

class ComboWork {
public:
    ComboWork(const TrackRecord& bill, std::vector<ComboPortion>);

    bool BuildLevels(uint16_t menu, int32_t amount);               // false: there is no such menu
    bool BuildLevel(uint16_t menu, uint8_t level, int32_t amount); // that one alone, with all its items
    bool IsWholeMenu() const { return Levels.size() > 1; }

    struct Turn {
        const ComboLevel* Level;
        int Portion;
    };
    std::optional<Turn> Next(); // the first that lacks its part; nothing: all have one
    int PortionsOpen(const Turn&) const;

    void Prepare(const Turn&); // the entry: what is sold now is that part
    void TakeRows(const Turn&);
    void JoinFollowers();        // condiments and the like to their parts
    bool LeaveOpen(const Turn&); // to be chosen later
    void DropMarked();

    bool Fits(const TrackRecord&) const;
    void MergeInto(TrackRecord&) const;

    TrackRecord Staging{};
    RegEntry Entry{};
    const std::vector<ComboPortion> Portions;
    bool Waits = false; // as what is there of the menu: the new parts are made with it
    Stringx Name, PriceText;

private:
    bool Read(uint16_t menu, int32_t amount, uint8_t onlyLevel);
    bool IsFilled(const ComboLevel&, const ComboPortion&) const;
    void ChargeMenus(TrackRecord&) const;
    bool HasSupplement(const TrackRow& part) const; // also by what belongs to it

    uint16_t Item = 0;
    std::vector<ComboLevel> Levels;
};

std::vector<ComboPortion> Combo_PortionsOf(const TrackRow&, uint32_t parts);
