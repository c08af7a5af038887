/*
 * Plays a stored macro as a row of events, one for each call of Macro_PlayStep, with its place and
 * state in the single Playing. Texts inside a macro go to the key queue as if typed. A macro that
 * calls another is replaced by it and not returned to. Once left open, the rest is passed over
 * except for price lists.
 */
#include "gui/input/Macros.h"

#include "data/records/Macros.h"
#include "gui/draw/Display.h"
#include "gui/screen/EventRecord.h"

namespace {

constexpr int TextStep = 3; // so many steps a text takes
constexpr int MostSteps = 1000;

struct Playback {
    MacroRecord Macro{};
    int Place = 0;
    int Played = 0; // since somebody touched something: a macro may call itself
    bool MayClose = true, IsLeftOpen = false;
    bool HasTyped = false, HasNumber = false; // a digit: with its last step, before that
    uint16_t Guest = 0;                       // who is named once it has opened a table
    bool HasOpened = false;

    // The stored count is capped, so that it can't lead beyond the array.
    int Count() const { return std::min<int>(Macro.SlotCount, std::size(Macro.Steps)); }
    bool IsAtEnd() const { return Place >= Count(); }
    bool CountsItems() const;
    bool IsText() const { return !IsAtEnd() && Macro.Steps[Place].Code == Command::None; }
    bool Load(uint16_t macro);
    void TypeText();
};
Playback Playing;

// Reads into a copy first, so a missing or empty macro leaves the current one as it is. Played is
// kept, or a macro calling itself would never reach MostSteps.
bool Playback::Load(uint16_t macro) {
    MacroRecord stored;
    if (!Table_Read(macro, stored) || stored.SlotCount == 0) return false;
    Macro = stored;
    Place = 0;
    return true;
}

bool Playback::CountsItems() const {
    constexpr Command takesIt[] = {Command::Quantity, Command::Price, Command::Item, Command::Department,
                                   Command::DayMenu};
    // Looks past the remaining digits to the command they are for.
    const std::span steps(Macro.Steps + Place, Macro.Steps + Count());
    const auto next = std::ranges::find_if(steps, [](const MacroStep& step) { return step.Code != Command::Digit; });
    return next != steps.end() && std::ranges::count(takesIt, next->Code) != 0;
}

void Playback::TypeText() {
    constexpr size_t most = 16;
    // The letters begin right behind the code of the first step and run on through the following
    // ones.
    const size_t at = offsetof(MacroRecord, Steps) + Place * sizeof(MacroStep) + sizeof(Command);
    Place += TextStep;
    // A text that reaches beyond the macro's end is not typed.
    if (Place > Count()) return;
    for (const char letter : Record_Text(BytesOf(Macro), at, most))
        App.Keys.Post({{WindowKey::Character, static_cast<uint8_t>(letter)}, false});
}

uint32_t ArgumentOf(const MacroStep& step) {
    if (!step.HasArgument) return 0;
    // Argument 1 gives 48, which is '0', and 10 gives 57, which is '9'.
    return step.Code == Command::Digit ? step.Argument + '0' - 1 : step.Argument; // the 11th digit is "00"
}

bool Closes(Command step) { return step == Command::Payment || step == Command::Document; }

} // namespace

bool Macro_Start(uint16_t macro) {
    Playing.Played = 0;
    Playing.MayClose = true;
    Playing.IsLeftOpen = Playing.HasTyped = false;
    return Playing.Load(macro);
}

bool Macro_StartFor(uint16_t customer, uint16_t macro) {
    const auto opens = [](const MacroStep& step) { return step.Code == Command::Track; };
    // Only the macro's own steps are searched, not those of macros it calls.
    const bool isForTable =
        Macro_Start(macro) && std::any_of(Playing.Macro.Steps, Playing.Macro.Steps + Playing.Count(), opens);
    if (isForTable)
        Playing.Guest = customer;
    else
        Playing = {};
    return isForTable;
}

bool Macro_IsPlaying() { return !Playing.IsAtEnd() && !Playing.IsLeftOpen; }

void Macro_StepBack() {
    // The step handed out last will be played again, unless it was the final one.
    if (Macro_IsPlaying() && Playing.Place > 0) Playing.Place--;
}

bool Macro_HasNumber() { return Playing.HasNumber; }
// True only after the first digit of a number: with 2, 5, Item it holds after the 2 and no longer
// after the 5.
bool Macro_BeginsCount() { return Playing.HasTyped && !Playing.HasNumber && Playing.CountsItems(); }
void Macro_DontClose() { Playing.MayClose = false; }
void Macro_End() { Playing.IsLeftOpen = true; }

bool Macro_PlayStep(EventRecord& event) {
    if (Playing.IsText()) Playing.TypeText();
    // Comes one call after the Track step was handed out, so that command has had its turn. The
    // exchange makes sure the guest is named once.
    if (Playing.HasOpened && !Playing.IsLeftOpen && Playing.Guest) {
        event.Code = static_cast<uint8_t>(Command::Customer);
        event.Value = event.KeyId = std::exchange(Playing.Guest, 0);
        Playing.HasNumber = false;
        return true;
    }
    while (!Playing.IsAtEnd() && Playing.Played++ < MostSteps) {
        const MacroStep step = Playing.Macro.Steps[Playing.Place++];
        Playing.IsLeftOpen |= !Playing.MayClose && Closes(step.Code);
        if (Playing.IsLeftOpen && step.Code != Command::PriceList) { // the next guest pays the usual one
            // The text of a skipped command must go too, or its steps would be taken for commands.
            if (Playing.IsText()) Playing.Place += TextStep;
            continue;
        }
        if (step.Code == Command::Macro) {
            if (!Playing.Load(static_cast<uint16_t>(step.Argument))) break;
            continue;
        }
        // A text is for the command before it, which waits for keys as soon as it runs.
        if (Playing.IsText()) Playing.TypeText();
        // HasNumber takes the old HasTyped: for 2, 5, Item the pair HasTyped, HasNumber goes 1 0,
        // 1 1, 0 1.
        Playing.HasNumber = std::exchange(Playing.HasTyped, step.Code == Command::Digit);
        Playing.HasOpened |= step.Code == Command::Track;
        event.Code = static_cast<uint8_t>(step.Code);
        event.Value = ArgumentOf(step);
        event.KeyId = static_cast<uint16_t>(event.Value);
        return true;
    }
    // Reached at the end, after MostSteps or when a called macro can't be loaded; nothing carries
    // over to the next macro.
    Playing = {};
    return false;
}
