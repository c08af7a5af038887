/*
 * Keeps the choices for one item of a bill as rows in memory and works out, after a touch, what
 * can be chosen next. The rows start as a copy of those on the bill, once for each piece. A
 * number, a modifier or a text becomes a Choice; Put sets it in place of the selected row or adds
 * it, sorts the rows and has OfferWithoutRow bring the next list. While the item's lists are asked
 * in turn, GoOn counts lists and pieces.
 */
#include "sale/selection/MenuSelection.h"

#include "bill/PortionMasks.h"
#include "core/Money.h"
#include "data/records/Condiments.h"
#include "data/system/Dictionary.h"
#include "data/system/SystemData.h"

namespace {

constexpr uint16_t StepModifier = 1; // prices the condiments of an item's lists

int32_t Signed(int64_t amount, const ModifierRecord& modifier) {
    return static_cast<int32_t>(std::min<int64_t>(amount, MostAmount) * (modifier.ReducePrice ? -1 : 1));
}

bool IsText(const Choice& choice) { return choice.Kind == ChoiceKind::Text && !choice.Deleted; }

} // namespace

MenuSelection::MenuSelection(const TrackRecord& bill, ChosenItem item, SelectionMode mode, uint16_t modifier)
    : Item(std::move(item)), OfMenu(Dish_PaidByMenu(bill, Item.Row, SystemData.PriceLevel)),
      Modifier(mode == SelectionMode::Condiments ? modifier : 0) {
    const std::vector<Choice> onBill = Item.OnBill(bill);
    OtherTexts = bill.ExtraRecordCount - static_cast<int>(std::ranges::count_if(onBill, IsText));
    // Two choices on an item of 3 pieces become 6 rows, so that each piece can be changed by
    // itself.
    for (uint16_t piece = 0; piece < Item.Row.Quantity; ++piece) {
        for (const Choice& choice : onBill) Rows.emplace_back(choice).Piece = piece;
    }
    if (mode == SelectionMode::MenuParts && !Item.IsMarked) Steps = Item_Steps(Item.Item);
    ByPiece = IsComposing() || !Rows.empty();

    if (!Rows.empty())
        Select(0);
    else if (IsComposing())
        OfferStep(0);
    else if (mode == SelectionMode::CookingInstructions)
        Offered = ChoiceList_Instructions();
    else if (mode == SelectionMode::Condiments)
        OfferCondiments();
}

void MenuSelection::OfferStep(uint8_t step) {
    Offered = ChoiceList_Step(Item.Item, step);
    OfferedStep = step;
    Modifier = Offered.Kind == ListKind::Condiments ? StepModifier : 0;
    OffersModifiers = OffersInstructions = false;
}

void MenuSelection::OfferCondiments() {
    CModifierCursor modifier;
    modifier.Read(Modifier);
    Offered = ChoiceList_Condiments(Item.Item, modifier.Record.ReducePrice);
}

void MenuSelection::OfferInstructions() {
    Offered = ChoiceList_Instructions();
    OfferedStep = Choice::NoStep;
    Modifier = 0;
}

// A row from one of the item's lists brings that list back; a condiment or instruction of no list
// brings the general one. Modifier has to be set before OfferCondiments, which reads it.
void MenuSelection::OfferForRow(const Choice& row) {
    if (row.Step != Choice::NoStep) {
        OfferStep(row.Step);
        OffersModifiers = !IsComposing();
        return;
    }
    Offered = {};
    OfferedStep = Choice::NoStep;
    Modifier = row.Modifier;
    OffersInstructions = true;
    OffersModifiers = row.Kind != ChoiceKind::Text;
    if (row.Kind == ChoiceKind::Condiment) OfferCondiments();
    if (row.Kind == ChoiceKind::Instruction) OfferInstructions();
}

// Where each piece has its own choices, only a row tells which piece is meant.
void MenuSelection::OfferWithoutRow() {
    if (IsComposing()) return OfferStep(NextStep);
    OffersModifiers = OffersInstructions = !NeedsRow();
    // A list that is not one of the item's stays on offer when no piece has to be picked, so
    // several condiments can be chosen one after another.
    if (OfferedStep == Choice::NoStep && !NeedsRow()) return;
    Offered = {};
    OfferedStep = Choice::NoStep;
    Modifier = 0;
}

void MenuSelection::Select(int row) {
    const bool isThere = row >= 0 && row < std::ssize(Rows);
    Selected = isThere && row != Selected ? row : NoRow;
    Selected == NoRow ? OfferWithoutRow() : OfferForRow(Rows[Selected]);
}

Choice MenuSelection::ChoiceOf(uint16_t number) const {
    if (number == 0) return {.Text = Word("Nothing"), .Step = OfferedStep};
    Choice choice{.Number = number, .Text = Choice_Name(Offered.Kind, number), .Step = OfferedStep};
    choice.Kind = Offered.Kind == ListKind::Items ? ChoiceKind::Item : ChoiceKind::Instruction;
    // An instruction from the list of all instructions may also belong to one of the item's lists.
    // With that step Put finds the row it has to replace.
    if (Offered.Kind == ListKind::Cooks && OfferedStep == Choice::NoStep) choice.Step = Item.ListOf(number);
    if (Offered.Kind != ListKind::Condiments) return choice;

    CModifierCursor modifier;
    CCondimentCursor condiment;
    modifier.Read(Modifier);
    condiment.Read(number);
    const ModifierRecord& rule = modifier.Record;
    const int64_t price = condiment.Record.Price;
    choice.Kind = ChoiceKind::Condiment;
    choice.Modifier = Modifier;
    choice.Text = Stringx("|t |t", {Text(rule.Name), choice.Text});
    // As an amount, a price of 150 and a value of 50 give 200, or -200 where the modifier reduces
    // the price; otherwise the value is a percentage of the condiment's price.
    choice.Amount = Signed(rule.IsAmount ? price + rule.Value : Amount_Percent(price, rule.Value), rule);
    return choice;
}

// What is of no list is added to the piece beside what was chosen from one, and beside the price list it is sold by.
// An extra takes the place neither of what is left out nor of a wish for the cook.
bool MenuSelection::Replaces(const Choice& choice) const {
    if (Selected == NoRow) return false;
    const Choice& row = Rows[Selected];
    if (row.Step != choice.Step || Modifier_PriceLevel(row.Modifier)) return false;
    if (row.Step != Choice::NoStep) return true;
    // With "without onions" selected, "with onions" has the same number and "without garlic" the
    // same modifier, so both replace it. "With nuts" differs in both and is added.
    const bool isOther = row.Modifier != choice.Modifier && row.Number != choice.Number; // with nuts, without onions
    return row.Kind == choice.Kind && (choice.Kind != ChoiceKind::Condiment || !isOther);
}

// Both sums must hold for the piece. At a unit amount of 500 with nothing paid by the menu, -600
// is refused even beside an extra of 400, as alone is -100; -300 passes alone but not beside
// another -250, which leaves -50.
bool MenuSelection::IsCovered(const Choice& choice) const {
    const int64_t alone = int64_t{Item.UnitAmount()} + OfMenu + choice.Amount;
    int64_t others = 0;
    for (int i = 0; i < std::ssize(Rows); ++i) {
        if ((i != Selected || !Replaces(choice)) && !Rows[i].Deleted && Rows[i].Piece == PieceInHand())
            others += Rows[i].Amount;
    }
    return alone >= 0 && alone + others >= 0;
}

bool MenuSelection::Choose(uint16_t number) {
    const Choice choice = ChoiceOf(number);
    if (!IsCovered(choice)) return false;
    Put(choice);
    return true;
}

bool MenuSelection::ChooseModifier(uint16_t number, int32_t typedPrice) {
    CModifierCursor modifier;
    if (!modifier.Read(number)) return false;
    const ModifierRecord& rule = modifier.Record;
    Modifier = number;
    Offered = {};
    OfferedStep = Choice::NoStep;
    if (rule.Type == ModifierType::Condiments) {
        OfferCondiments();
        return true;
    }
    int64_t amount = rule.FreePrice ? typedPrice : rule.Value;
    if (!rule.IsAmount) amount = Amount_Percent(Item.UnitAmount(), rule.Value);
    const Choice choice{ChoiceKind::Modifier, 0, number, Text(rule.Name), Signed(amount, rule)};
    if (!IsCovered(choice)) return false;
    Put(choice);
    return true;
}

bool MenuSelection::HasRoomForText() const {
    const bool replacesText = Selected != NoRow && IsText(Rows[Selected]);
    const auto ofPiece = [&](const Choice& row) { return IsText(row) && row.Piece == PieceInHand(); };
    return replacesText || OtherTexts + std::ranges::count_if(Rows, ofPiece) < TextRoom;
}

void MenuSelection::AddText(const Stringx& text) { Put({.Kind = ChoiceKind::Text, .Text = text}); }

void MenuSelection::Put(Choice choice) {
    IsChanged = true;
    const auto isOfSameList = [&](const Choice& row) { // it may have come from that of all instructions
        return choice.Step != Choice::NoStep && row.Step == choice.Step && row.Piece == PieceInHand();
    };
    const auto before = std::ranges::find_if(Rows, isOfSameList);
    // Turns an addition into a replacement: a steak with "medium" from its list gets "rare" in
    // that same row, even when no row or another row of the piece was selected.
    if (!IsComposing() && before != Rows.end()) Selected = static_cast<int>(before - Rows.begin());
    if (Selected != NoRow) {
        choice.Piece = Rows[Selected].Piece;
        if (Replaces(choice))
            Rows[Selected] = choice;
        else
            Rows.push_back(choice);
        Selected = NoRow;
    } else {
        // Repeat 3 with 5 pieces and none done fills pieces 0 to 2. Outside the composing, a
        // choice goes to each piece if they have their own, else into one row for all.
        const int first = PiecesDone;
        const int count = IsComposing() ? std::min(Repeat, PiecesLeft()) : ByPiece ? Item.Row.Quantity : 1;
        for (int piece = first; piece < first + count; ++piece)
            Rows.emplace_back(choice).Piece = static_cast<uint16_t>(piece);
        if (IsComposing()) GoOn();
    }
    // Selected is cleared by now, as sorting moves the rows that its index counts. NoStep is 15,
    // so what is of no list comes last within its piece.
    std::ranges::stable_sort(Rows, {}, [](const Choice& row) { return std::tuple(row.Piece, row.Step, row.Kind); });
    OfferWithoutRow();
}

// The lists of one piece come first; after the last one the piece is done. Repeat 3 of 5 pieces
// takes PiecesDone from 0 to 3 and falls back to 1.
void MenuSelection::GoOn() {
    if (++NextStep < Steps) return;
    NextStep = 0;
    PiecesDone += std::min(std::exchange(Repeat, 1), PiecesLeft());
}

void MenuSelection::TakeBackLastPiece() {
    PiecesDone = std::max(PiecesDone - 1, 0);
    std::erase_if(Rows, [&](const Choice& row) { return row.Piece >= PiecesDone; });
    OfferWithoutRow();
}

bool MenuSelection::CanDelete() const {
    return Selected != NoRow && !IsComposing() && Rows[Selected].Kind != ChoiceKind::Nothing;
}

void MenuSelection::DeleteSelected() {
    if (!CanDelete()) return;
    IsChanged = true;
    if (NeedsRow())
        Rows[Selected].Deleted = true; // it is the way to that piece
    else
        Rows.erase(Rows.begin() + Selected);
    Select(NoRow);
}

int MenuSelection::PieceInHand() const {
    return Selected != NoRow ? Rows[Selected].Piece : std::min<int>(PiecesDone, Item.Row.Quantity - 1);
}

int32_t MenuSelection::AmountOf(const Choice& row) const {
    // An extra of 50 on 3 pieces counts 150 where one row stands for all, and 50 in each row where
    // pieces have their own.
    return static_cast<int32_t>(int64_t{row.Amount} * (ByPiece ? 1 : Item.Row.Quantity));
}

int32_t MenuSelection::Total() const {
    int64_t total = Item.Row.Amount;
    for (const Choice& row : Rows) total += row.Deleted ? 0 : AmountOf(row);
    return static_cast<int32_t>(total);
}

bool MenuSelection::CostsMore() const {
    return std::ranges::any_of(Rows, [](const Choice& row) { return !row.Row && !row.Deleted && row.Amount > 0; });
}

bool MenuSelection::TakesBack(const TrackRecord& bill) const {
    const auto isOrdered = [](const Choice& row) {
        return row.Row && row.Row->Saved && row.Amount > 0 && !row.Deleted;
    };
    const auto ofPiece = std::ranges::count_if(Item.OnBill(bill), isOrdered);
    // The bill's count is for one piece, that of Rows for all pieces: 2 ordered extras on 3 pieces
    // make 6, and deleting one leaves 5.
    return std::ranges::count_if(Rows, isOrdered) < ofPiece * Item.Row.Quantity;
}

bool MenuSelection::Commit(Sale& sale) const { return !IsChanged || Item.Write(sale, Rows, ByPiece); }
