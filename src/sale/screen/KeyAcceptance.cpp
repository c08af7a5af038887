/*
 * Decides whether the command of a key or a posted event may run now, and writes the outcome into
 * the event. Reg_AcceptCommand gets the command from a typed digit, a touched key or its caller,
 * checks it against the key sequence and the single item mode, and lets Take store it. A refused
 * event carries Command::Refused and a RefusalCode, and as long as that code stands, Take lets
 * nothing but Clear through. HeedsSequence carries a single exemption from the sequence check over
 * to the next command.
 */
#include "sale/screen/KeyAcceptance.h"

#include "data/keys/KeypadLayout.h"
#include "data/system/SetupRecord.h"
#include "gui/screen/EventRecord.h"
#include "gui/screen/StatusText.h"

namespace {

constexpr uint8_t PostedCommand = 100, MacroStep = 227; // event codes that bring a command of their own
constexpr auto ScrollButton = static_cast<Command>(EventCode::Button);
// The upper bound of what is accepted: a command placed behind it in the enum is refused with
// NoFunction until this is moved.
constexpr Command LastCommand = Command::Email;

// A command is refused after a key, or in a sequence, that has one of these bits. Commands that aren't here always run.
struct KeyRule {
    Command Code;
    uint8_t NotAfter;  // RegEntry::LastKey
    uint8_t NotDuring; // RegEntry::KeysBefore
};
// For Item, a LastKey of 0x06 shares bit 0x02 with 0x12 and refuses it, while 0x04 lets it pass. A
// mask of 0x00 never refuses. Only the first row of a command is found, so each has just one.
constexpr KeyRule SequenceRules[] = {{Command::Item, 0x12, 0x80},
                                     {Command::Department, 0xA6, 0x80},
                                     {Command::Operator, 0x10, 0x00},
                                     {Command::Payment, 0x16, 0x00},
                                     {Command::Modifier, 0x12, 0xFF},
                                     {Command::Customer, 0x00, 0x07},
                                     {Command::Document, 0x10, 0x07},
                                     {Command::DecimalPoint, 0xAE, 0x01},
                                     {Command::Quantity, 0x00, 0x40},
                                     {Command::Price, 0xAE, 0x40},
                                     {Command::Subtotal, 0x1F, 0x00},
                                     {Command::PercentDiscount, 0x1E, 0xE0},
                                     {Command::FixedDiscount, 0x16, 0x20},
                                     {Command::PercentSurcharge, 0x1E, 0xE0},
                                     {Command::FixedSurcharge, 0x16, 0x20},
                                     {Command::Track, 0x10, 0x80},
                                     {Command::GroupPage, 0x11, 0x80},
                                     {Command::MealVoucher, 0x10, 0x00},
                                     {Command::DayMenu, 0x12, 0x80},
                                     {Command::ViewTrack, 0x10, 0x80},
                                     {Command::Tips, 0x10, 0x07}};

// Whoever may not leave could neither close the day nor end this mode.
constexpr Command SingleItemCommands[] = {Command::Item,  Command::Operator,     Command::Macro, Command::Quit,
                                          Command::Digit, Command::DecimalPoint, Command::Clear, Command::Quantity,
                                          Command::Price, Command::GroupPage,    Command::Flag,  Command::LinkPage};

bool HeedsSequence = true;

bool IsIn(std::span<const Command> list, Command code) { return std::ranges::find(list, code) != list.end(); }

bool FitsSequence(Command code, const RegEntry& entry) {
    const auto rule = std::ranges::find(SequenceRules, code, &KeyRule::Code);
    // A copy, so that SubtotalShown is dropped for this test only and the entry keeps it.
    TypedNumber typed = entry;
    if (entry.LineTouched) typed.SubtotalShown = 0; // the key is for a line above it
    return rule == std::end(SequenceRules) ||
           (!(typed.LastKey & rule->NotAfter) && !(typed.KeysBefore & rule->NotDuring));
}

// A keyboard's digits are those of the number pad.
bool TakeTypedDigit(const EventRecord& event, CommandRecord& command) {
    if (event.Code != EventCode::Typed || event.Arg < '0' || event.Arg > '9') return false;
    // The parameter stays the character code: '7' gives 55, not 7.
    command = {Command::Digit, event.Arg};
    return true;
}

bool TakeTouchedKey(EventRecord& event, CommandRecord& command) {
    // Without a panel, or where it has no key, the event yields no command and is left as it came.
    const KeypadKey* key = event.KeyLayerPanel ? event.KeyLayerPanel->Key(event.KeyChar) : nullptr;
    if (!key) return false;
    command = {key->Kind, key->Value};
    event.FollowUpPage = key->Param;
    event.KeyCaptures = key->Captures;
    return true;
}

// Both fields are needed: Code refuses this event, RefusalCode locks out those that follow.
void Refuse(EventRecord& event, StatusText why) {
    event.Code = static_cast<uint8_t>(Command::Refused);
    event.RefusalCode = static_cast<uint8_t>(why);
}

void Take(EventRecord& event, const CommandRecord& command) {
    // A refusal keeps the keyboard locked until it is cleared
    const bool locked = event.RefusalCode && command.Code != Command::Clear;
    // Clear is exempt, or the lock could never be released.
    event.Code = static_cast<uint8_t>(locked ? Command::Refused : command.Code);
    if (locked) return;
    // KeyId keeps just the low 16 bits, so 70000 would arrive as 4464.
    event.KeyId = static_cast<uint16_t>(command.Parameter);
    event.Value = command.Parameter;
}

// After the information key an item key only asks about the item.
void TakeInquiry(EventRecord& event, RegEntry& entry) {
    const auto code = static_cast<Command>(event.Code);
    // Returning here leaves ItemInquiry set, so the inquiry outlasts the change of page.
    if (code == Command::GroupPage || code == Command::LinkPage) return; // on the way to the item
    if (code == Command::Item) {
        constexpr uint16_t askAboutItem = 2;
        // The item's number must be saved before KeyId is overwritten below.
        entry.Record = event.KeyId;
        event.Code = static_cast<uint8_t>(Command::ItemInfo);
        event.KeyId = askAboutItem;
    }
    // Any other command ends the inquiry too, even a refused one.
    entry.ItemInquiry = 0;
    event.DisabledKeysToo = false;
}

} // namespace

// Holds for the next event that brings a command, whether or not that command is then accepted.
void Reg_SkipKeySequenceOnce() { HeedsSequence = false; }

void Reg_AcceptCommand(EventRecord& event, CommandRecord& command, RegEntry& entry) {
    const bool brought = event.Code == PostedCommand || event.Code == MacroStep;
    const bool keyed =
        TakeTypedDigit(event, command) || (event.Code == EventCode::PanelKey && TakeTouchedKey(event, command));
    // Events without a command leave before the exemption is used up.
    if (!brought && !keyed) return;

    // Reads the flag and sets it again in one step, ahead of the returns below, or a refused
    // command would leave the exemption to a later key.
    const bool heedsSequence = std::exchange(HeedsSequence, true);
    if (command.Code > LastCommand && command.Code != ScrollButton) {
        Refuse(event, StatusText::NoFunction);
        return;
    }
    // Set before Take, which turns a standing RefusalCode into Command::Refused.
    if (heedsSequence && !FitsSequence(command.Code, entry))
        event.RefusalCode = static_cast<uint8_t>(StatusText::WrongSequence);
    Take(event, command);
    // Has to follow Take, because it tests the code that Take has written.
    if (Setup().SingleItemMode && !IsIn(SingleItemCommands, static_cast<Command>(event.Code)))
        Refuse(event, StatusText::WrongSequence);
    // Comes last, so that it sees the final code and a refusal isn't taken for a question about an
    // item.
    if (entry.ItemInquiry) TakeInquiry(event, entry);
}
