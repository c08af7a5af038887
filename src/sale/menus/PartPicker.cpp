/*
 * Lets the waiter pick single menus out of rows that stand for several, and then marks or splits
 * off what was picked. Each menu is one bit in Parts, and a link group with a bit names it on the
 * bill. The picker draws a card per bit from a copy of the bill scaled down to one piece; its
 * answer is a set of bits that the functions at the end apply to the real rows. Those rely on the
 * order of rows: a head comes first, and the rows of its line follow it.
 */
#include "sale/menus/PartPicker.h"

#include "bill/KindCharge.h"
#include "bill/PortionMasks.h"
#include "core/Money.h"
#include "data/bill/RowMarks.h"
#include "data/bill/RowUpkeep.h"
#include "data/bill/Rows.h"
#include "gui/screen/LayoutPopup.h"
#include "sale/share/CardPicker.h"
#include "zones/BillSplitZones.h"
#include "zones/Codes.h"
#include "zones/Screens.h"

#include <bit>

namespace {

using Zones = BillSplitZones;
constexpr size_t MostCards = 100;
constexpr uint16_t ConfirmButton = 100, AllButton = 103;

struct PartCard {
    MenuPart Part;
    int32_t Amount = -1; // of a menu that includes its items
};

// So many of the pieces of its head.
TrackRow PiecesOf(TrackRow row, const TrackRow& head, int pieces) {
    // The share of the head's quantity, rounded: 3000 for 3 pieces gives 2000 for 2. The amount of
    // an open combo stays whole.
    if (!Is(row, RowType::OpenCombo))
        row.Amount = RowAmount(Amount_DivRound(int64_t{row.Amount} * pieces, head.Quantity));
    if (!Row_IsOfLine(row)) row.Quantity = static_cast<uint16_t>(pieces);
    if (!Row_IsOfLine(row)) row.RoundQuantity = 0;
    return row;
}

// Each row as it is in one menu.
TrackRecord OnePieceOfEach(TrackRecord bill) {
    TrackRow head{};
    for (TrackRow& row : Rows(bill)) {
        if (!Row_IsOfLine(row)) head = row;
        // The head is a copy taken before this, so its line rows are still divided by the old
        // quantity, not by the 1 it has now.
        row = PiecesOf(row, head, 1);
        // Line rows take over the head's bits, or the filter of a card would miss them.
        row.Parts = head.Parts;
    }
    return bill;
}

class PartPicker : public LayoutPopup<std::vector<MenuPart>> {
public:
    PartPicker(const TrackRecord& bill, std::vector<PartCard> parts, CardPickerLook look)
        : LayoutPopup(Screens::BillSplit, WholeScreen), Shown(OnePieceOfEach(bill)), Parts(std::move(parts)),
          Look(look) {}

private:
    void Enter() override {
        const TouchZone all = ScreenLayout_Zone(Zones::All);
        if (!Look.TakesOne) Look.All = {AllButton, {all.X0, all.Y0, 0, 0}, all.X1, all.Y1};
        Cards.emplace(Look, std::ssize(Parts), [this](BillCard& card, Point at, uint16_t n) { Draw(card, at, n); });
    }

    void Draw(BillCard& card, Point at, uint16_t n) {
        const auto isOfPart = [part = Parts[n].Part](const TrackRow& row) {
            return row.LinkGroup == part.LinkGroup && row.Parts & part.Bit;
        };
        // All cards share this one bill, so the total is made anew for the card being drawn.
        Shown.RunningTotal = 0;
        for (const TrackRow& row : Rows(Shown)) {
            // Rows in none of these sets count 0. A menu of 1200 with 150 added and 100 subtracted
            // shows 1250.
            const int sign = SubtractingRows(row) ? -1 : (LineRows + AddingRows)(row);
            if (isOfPart(row)) Shown.RunningTotal += sign * static_cast<int32_t>(row.Amount);
        }
        card.Draw(at, Shown, {.Value = n, .Rows = isOfPart, .Override = Parts[n].Amount});
    }

    void Touched(const EventRecord& event) override {
        // An empty choice is how callers learn of a cancel.
        if (event.Code == ZoneCode::Back) return Close({});
        if (!Cards->On(event)) return;
        std::vector<MenuPart> chosen;
        for (const int card : Cards->Chosen()) chosen.push_back(Parts[card].Part);
        Close(chosen);
    }

    TrackRecord Shown;
    const std::vector<PartCard> Parts;
    CardPickerLook Look;
    std::optional<CardPicker> Cards;
};

void AddParts(std::vector<PartCard>& cards, uint8_t linkGroup, uint32_t bits) {
    // Takes the lowest bit and then clears it: 0b1101 gives cards for 0b0001, 0b0100 and 0b1000.
    // The limit counts cards of earlier calls too.
    for (; bits && cards.size() < MostCards; bits &= bits - 1) cards.push_back({{linkGroup, bits & -bits}});
}

} // namespace

uint32_t BillSplit_Choose(const TrackRecord& bill, int index, PartChoice choice) {
    const TrackRow& row = bill.Row[index];
    std::vector<PartCard> cards;
    AddParts(cards, row.LinkGroup, row.Parts);
    const int menu = Track_MenuOfLink(bill, row.LinkGroup);
    if (menu >= 0 && Menu_IncludesItems(bill.Row[menu])) {
        const PartAmounts amounts = Track_PartAmounts(bill, menu);
        // The amounts are indexed by bit position, so bit 0b1000 reads amount 3.
        for (PartCard& card : cards) card.Amount = amounts[std::countr_zero(card.Part.Bit)];
    }
    const CardPickerLook look{choice == PartChoice::ToVoid ? "VoidMenu" : "SplitMenu", Zones::Colours, ConfirmButton};
    uint32_t parts = 0;
    for (const MenuPart& part : PartPicker(bill, cards, look).Run()) parts |= part.Bit;
    return parts;
}

MenuPart SelectSplit_Choose(const TrackRecord& bill) {
    std::vector<PartCard> cards;
    for (const TrackRow& row : Rows(bill)) {
        if (Is(row, RowType::ComboMenu)) AddParts(cards, row.LinkGroup, row.Parts);
    }
    CardPickerLook look{"SelectMenu", Zones::Colours, ConfirmButton};
    look.TakesOne = true;
    const auto chosen = PartPicker(bill, cards, look).Run();
    return chosen.empty() ? MenuPart{} : chosen[0];
}

int Split_FirstSplittableRow(const TrackRecord& bill) {
    const int first = Track_FirstMarkedRow(bill);
    if (first < 0) return -1;
    const TrackRow& row = bill.Row[first];
    return Is(row, RowType::ComboMenu) && row.Quantity > 1 && row.ExtraSelection == 0 ? first : -1;
}

// A head decides for the line rows behind it. Meant rows lose the chosen bits, so 0b111 without
// 0b010 leaves 0b101, and the other rows lose their mark. Quantities stay as they are here.
void Track_MarkPartsForVoid(TrackRecord& bill, uint32_t parts) {
    bool isMeant = false;
    for (int i = 0; i < bill.RowCount; ++i) {
        TrackRow& row = bill.Row[i];
        if (!Row_IsOfLine(row)) isMeant = row.Marked && row.Parts & parts;
        if (isMeant) row.Parts &= ~parts;
        if (!isMeant) Track_Mark(bill, i, false);
    }
}

bool Track_SplitOffParts(TrackRecord& bill, uint8_t linkGroup, uint32_t parts) {
    // Above both the groups in use and the next one noted: with 4 as the highest and 7 noted, it
    // is 7.
    const int group = std::max<int>(Track_HighestLink(bill) + 1, bill.NextLinkGroup);
    std::vector<TrackRow> rows;
    std::vector<TrackRow> taken; // of the head in hand: they stand behind what is left of it
    TrackRow head{};
    for (TrackRow row : Rows(bill)) {
        if (!Row_IsOfLine(row)) {
            head = row;
            rows.insert(rows.end(), taken.begin(), taken.end());
            taken.clear();
        }
        row.Marked = 0;
        // Of 3 menus with bits 0b111, choosing 0b011 gives 2 pieces. Line rows follow their head's
        // bits and quantity as they were before the split.
        const int pieces = head.LinkGroup == linkGroup ? std::popcount(head.Parts & parts) : 0;
        if (pieces) {
            TrackRow& part = taken.emplace_back(PiecesOf(row, head, std::min<int>(pieces, head.Quantity)));
            // Menus that include their items may differ in price, so an even share won't do for a
            // part of them.
            if (pieces < row.Quantity && Menu_IncludesItems(row))
                part.Amount = Track_AmountOfParts(bill, Track_MenuOfLink(bill, linkGroup), parts);
            part.Parts = head.Parts & parts;
            part.LinkGroup = static_cast<uint8_t>(group);
            part.Marked = 1;
            // Nothing is left of this head, so the old row is dropped and the new one takes its
            // place.
            if (pieces >= head.Quantity) continue;
            // Subtracted rather than divided again, so that no cent is lost: one of 3 pieces for
            // 1000 takes 333 and leaves 667.
            if (!Is(row, RowType::OpenCombo)) row.Amount -= part.Amount;
            if (!Row_IsOfLine(row)) row.Quantity -= part.Quantity;
            row.Parts &= ~parts;
        }
        rows.push_back(row);
    }
    rows.insert(rows.end(), taken.begin(), taken.end());
    // Tested before the bill is written to, which keeps it unchanged on refusal.
    if (group >= UINT8_MAX || rows.size() > JoinedRows) return false;
    // A bill that was saved entirely still counts so with its added rows. This has to precede
    // SetRows, while RowCount is the old one.
    if (bill.SavedRowCount == bill.RowCount) bill.SavedRowCount = static_cast<uint8_t>(rows.size());
    SetRows(bill, rows);
    bill.NextLinkGroup = static_cast<uint8_t>(group + 1);
    Track_CompactInfoTexts(bill);
    return true;
}
