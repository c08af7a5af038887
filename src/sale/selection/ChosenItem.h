// An item of a bill with what is chosen for it, and how both become rows again.
#pragma once

#include "data/bill/TrackRecord.h"
#include "sale/screen/Sale.h"
#include "sale/selection/ChoiceLists.h"

// In the order in which they stand below an item.
enum class ChoiceKind : uint8_t { Item, Modifier, Condiment, Instruction, Text, Nothing };

struct Choice {
    static constexpr uint8_t NoStep = 15;

    ChoiceKind Kind = ChoiceKind::Nothing;
    uint16_t Number = 0, Modifier = 0;
    Stringx Text{};
    int32_t Amount = 0;    // for one piece; below 0 it lowers the price
    uint8_t Step = NoStep; // the item's list that it is chosen from
    uint16_t Piece = 0;    // of the item, where each has choices of its own
    bool Deleted = false;
    std::optional<TrackRow> Row{}; // as it stands on the bill already

    bool HasPrice() const { return Kind == ChoiceKind::Modifier || Kind == ChoiceKind::Condiment; }
};

class ChosenItem {
public:
    static std::optional<ChosenItem> Of(const TrackRecord&); // the marked one, else the last

    std::vector<Choice> OnBill(const TrackRecord&) const; // of a marked item; lists without a choice have "Nothing"

    // Pieces with the same choices stay one row. False: the bill has no room, and is as it was.
    bool Write(Sale&, std::span<const Choice>, bool byPiece) const;

    void Drop(TrackRecord&) const; // with all behind it

    // The item's list that has it, and gives one choice: a steak is cooked in one way. NoStep: it stands beside others.
    uint8_t ListOf(uint16_t instruction) const;

    int32_t UnitAmount() const;

    int At = 0;
    TrackRow Row{};
    CPluCursor Item;
    bool IsMarked = false;
    int End = 0; // behind the rows that belong to it

private:
    friend class ItemWriter;
    bool IsReplaced(const TrackRow&) const;
    uint8_t StepOf(const TrackRow&, std::span<const Choice> others = {}) const;
};
