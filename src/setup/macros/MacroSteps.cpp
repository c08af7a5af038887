/*
 * Packs steps and texts into the fixed slots of a MacroRecord, turns them back into readable
 * lines, and lists the arguments that a command can be recorded with. SlotCount is both the number
 * of used slots and the index of the next one. A step takes one slot; a text takes three and is
 * marked by Command::None in the first of them. Since the other two hold bare characters, slots
 * can only be told apart by reading from the first one on.
 */
#include "setup/macros/MacroSteps.h"

#include "data/items/PluRecord.h"
#include "data/keys/KeypadLayout.h"
#include "data/records/Cooks.h"
#include "data/records/Customers.h"
#include "data/records/Discounts.h"
#include "data/records/Documents.h"
#include "data/records/Groups.h"
#include "data/records/Modifiers.h"
#include "data/records/Payments.h"
#include "data/records/TrackSetups.h"
#include "data/records/Waiters.h"

namespace {

constexpr size_t TextSlots = 3;

// Byte offset of a text within the record: just behind the command code of its first slot, so that
// this code can still mark it as a text.
size_t TextAt(size_t slot) { return offsetof(MacroRecord, Steps) + slot * sizeof(MacroStep) + sizeof(Command); }

OptionList Numbers(int first, int last, const char* further = nullptr) {
    std::vector<Stringx> names;
    for (int n = first; n <= last; n++) names.push_back({"[|i]", {n}});
    if (further) names.push_back(further);
    return OptionList::Names(names, 1);
}

OptionList Words(DictionarySection section, std::initializer_list<const char*> words) {
    std::vector<Stringx> names;
    for (const char* word : words) names.push_back(Label(word).In(section));
    return OptionList::Names(names, 1);
}

Stringx WithAmount(const Stringx& name, uint32_t amount) { return amount ? Stringx("|t  |E", {name, amount}) : name; }

OptionList Payments() {
    std::vector<Option> options;
    for (const auto& one : Table<PaymentRecord>())
        options.push_back({one.Number, WithAmount(one.Name, one.Record.Price)});
    return OptionList::Of(options);
}

// All three flags have to match, so cover charges don't turn up among the fixed surcharges,
// although both are amounts that aren't discounts.
OptionList Discounts(bool isAmount, bool isDiscount, bool isCover = false) {
    std::vector<Option> options;
    for (const auto& one : Table<DiscountChargeRecord>()) {
        const DiscountChargeRecord& record = one.Record;
        if (record.IsAmount == isAmount && record.IsDiscount == isDiscount && record.IsCover == isCover)
            options.push_back({one.Number, WithAmount(Text(record.Name), record.Value)});
    }
    return OptionList::Of(options);
}

OptionList KeyPages() {
    std::vector<Option> options;
    // A page is offered only if its record can be read: the summary gives the number, the record
    // the name.
    for (const KeypadSummary& summary : Keypad_Summaries())
        if (KeypadLayoutRecord page; Keypad_Read(page, summary.Number))
            options.push_back({summary.Number, Text(page.Name)});
    return OptionList::Of(options);
}

} // namespace

bool Macro_AddStep(MacroRecord& macro, Command command, std::optional<uint32_t> argument) {
    if (macro.SlotCount >= std::size(macro.Steps)) return false;
    macro.Steps[macro.SlotCount++] = {command, argument.value_or(0), argument.has_value()};
    return true;
}

bool Macro_AddText(MacroRecord& macro, const Stringx& text) {
    // Tested for all three slots before anything is written: with two left, a text is refused
    // while a single step would still fit.
    if (macro.SlotCount + TextSlots > std::size(macro.Steps)) return false;
    // Clears from the command code on. The zeroed code is what Macro_SlotText takes for
    // Command::None, and the zeros behind it end a text that is shorter than its room.
    std::ranges::fill(RoomOf(macro).subspan(TextAt(macro.SlotCount) - sizeof(Command), TextSlots * sizeof(MacroStep)),
                      0);
    std::ranges::copy(text.View().substr(0, LongestMacroText), RoomOf(macro).begin() + TextAt(macro.SlotCount));
    macro.SlotCount += TextSlots;
    return true;
}

Stringx Macro_SlotText(const MacroRecord& macro, size_t slot) {
    // A SlotCount beyond the array is cut to its size, so that the walk below can't leave the
    // array.
    if (slot >= std::min<size_t>(macro.SlotCount, std::size(macro.Steps))) return "";
    size_t first = 0; // of the step that the slot belongs to
    // Walks from slot 0, because the inside of a text could look like any command. With a text in
    // slots 0 to 2 and steps in 3 and 4, slot 4 is reached by way of 0 and 3, while slot 2 stays
    // with the text at 0 and is shown as underscores.
    const auto lengthAt = [&](size_t at) { return macro.Steps[at].Code == Command::None ? TextSlots : 1; };
    while (first + lengthAt(first) <= slot) first += lengthAt(first);
    const MacroStep& step = macro.Steps[first];
    if (step.Code == Command::None) { // a text takes several slots
        if (slot == first) return "?";
        return slot > first + 1 ? "__________" : Record_Text(BytesOf(macro), TextAt(first), LongestMacroText);
    }
    const Stringx name = Command_Name(step.Code);
    return step.HasArgument && step.Argument ? Stringx("|t |l", {name, step.Argument}) : name;
}

bool Command_MayBeRecorded(Command command) {
    // Guest to Hotel is a range of codes: a command that is numbered between them is left out too.
    const bool needsAPerson = command == Command::Quit || command == Command::MealVoucher ||
                              command == Command::ViewTrack || (command >= Command::Guest && command <= Command::Hotel);
    return !needsAPerson && !Command_Name(command).IsEmpty();
}

std::optional<OptionList> Command_Arguments(Command command) {
    switch (command) {
    case Command::Item: return OptionList::Records<PluRecord>();
    case Command::Department:
    case Command::GroupPage: return OptionList::Records<GroupRecord>();
    case Command::Operator: return OptionList::Records<WaiterRecord>();
    case Command::Payment: return Payments();
    case Command::Modifier: return OptionList::Records<ModifierRecord>();
    case Command::Customer: return OptionList::Records<CustomerRecord>();
    case Command::Document: return OptionList::Records<DocumentRecord>();
    case Command::CookingInstruction: return OptionList::Records<CookRecord>();
    case Command::Macro: return OptionList::Records<MacroRecord>();
    case Command::Digit: return Numbers(0, 9, "[00]");
    case Command::PercentDiscount: return Discounts(false, true);
    case Command::FixedDiscount: return Discounts(true, true);
    case Command::PercentSurcharge: return Discounts(false, false);
    case Command::FixedSurcharge: return Discounts(true, false);
    case Command::Covers: return Discounts(true, false, true);
    case Command::Track: return OptionList::Records<TrackSetupRecord>([](uint16_t n, const auto&) { return n <= 7; });
    case Command::Flag: return Words(Diz_Flag, {"SINGLE ITEM", "TRAINING MODE ONESHOT", "TRAINING MODE ON/OFF"});
    case Command::PriceList: return Numbers(1, PriceLevels);
    case Command::LinkPage: return KeyPages();
    case Command::CourseLevel: return Numbers(1, 13, "**");
    case Command::MenuSet: return Numbers(1, MenuSets);
    case Command::ItemInfo: return Words(Dizionario, {"GUEST SPLITTING", "PLU Price"});
    default: return {};
    }
}
