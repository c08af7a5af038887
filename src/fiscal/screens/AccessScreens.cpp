// The two doors to the fiscal service: a manager's code or a key, and the answer to a challenge.
#include "data/records/Waiters.h"
#include "data/system/Dictionary.h"
#include "data/system/Rights.h"
#include "data/system/SystemData.h"
#include "fiscal/archive/Archives.h"
#include "fiscal/screens/FiscalDesk.h"
#include "fiscal/screens/FiscalScreens.h"
#include "fiscal/support/Challenge.h"
#include "fiscal/support/SupportKeys.h"
#include "gui/input/KeyReader.h"
#include "gui/screen/KeyEntry.h"
#include "gui/widgets/ButtonSet.h"
#include "zones/FiscalAccessZones.h"
#include "zones/SupportAccessZones.h"

namespace {

// Collects a code from the touch keypad or a keyboard, one character at a time, and leaves it to
// the derived screen how to show it and what to do with it on Enter. A derived On must pass on
// what it does not handle, or typing stops working.
class CodeScreen : public Screen {
protected:
    virtual void Show(const Stringx& typed) const = 0;
    virtual void Check(EventRecord&, const Stringx& typed) = 0;

    void On(EventRecord& event) override {
        if (event.Code == ZoneCode::Leave) return Screen_GoToKeyTarget(event);
        if (event.Code == ZoneCode::Keypad) Press(event, event.Arg);
        if (event.Code == EventCode::Typed) Press(event, Event_TypedKey(event));
    }

    static void Admit(EventRecord& event, uint16_t number, const Stringx& name) {
        // Set before the change of screen, so the inspector is already known when the service
        // screen opens.
        TheInspector = Inspector{number, name};
        Screen_GoTo(event, Screens::FiscalInformation);
    }

private:
    static constexpr uint8_t RubOut = 24;

    void Press(EventRecord& event, uint8_t key) {
        // The entry is emptied before the check, so a refused code does not stay in front of the
        // next try, and Show below draws the field blank.
        if (key == Key::Enter) Check(event, std::exchange(Typed, ""));
        if ((key == RubOut || key == Key::Backspace) && !Typed.IsEmpty()) Typed.DropLast();
        // Enter and Backspace are no letters or digits and so are not added. The entry can grow to
        // the size of a waiter's KeyCode, and further characters are dropped.
        if (isalnum(key) && Typed.Length() < sizeof WaiterRecord::KeyCode) Typed.AppendChar(static_cast<char>(key));
        Show(Typed);
    }

    bool TakesKeys() const final { return true; }

    Stringx Typed = "";
};

// Lets in a manager by typed code, or whoever lays a key on the reader, which Turn watches. A
// support key admits at once; the text of any other key goes through the same Check as a typed
// code.
class FiscalAccessScreen : public CodeScreen {
    void Enter(EventRecord&) override {
        // Coming back to this door ends an earlier admission, whatever happens next.
        TheInspector.reset();
        if (SystemData_Get().Nf525State == FiscalFault::None) return;
        // Reached only when the fiscal state reports a fault: a snapshot is saved, then the
        // operator is told.
        NF525_SaveSnapshot(Snapshot::OfFault);
        Zone_ShowLine(FiscalAccessZones::State, Dict_Text({Diz_Msg, "Faulty fiscal files: no sales"}), 'C');
    }

    void Show(const Stringx& typed) const override {
        Zone_ShowLine(FiscalAccessZones::Code, std::string(typed.Length(), '*'), 'C');
    }

    void Check(EventRecord& event, const Stringx& code) override {
        CWaiterCursor waiter;
        // An empty entry is not looked up at all, so Enter alone cannot match a waiter without a
        // code.
        const uint16_t found = code.IsEmpty() ? 0 : waiter.FindByCode(code);
        const bool isKnown = found != 0 && found != CWaiterCursor::NoKey;
        // The record is looked at only after the code was found; before that it belongs to nobody.
        // A manager who is shut out is refused like any other waiter.
        const bool isManager = isKnown && waiter.Record.Manager && !Waiter_IsShutOut(found, waiter.Record);
        if (isManager) return Admit(event, waiter.Number, Stringx("|i", {waiter.Number}));
        Tell(FiscalSays::NotAllowed, {isKnown ? Waiter_Lacking(waiter, Right::Manager) : Stringx("")});
    }

    void Turn(EventRecord& event) override {
        // Remembers what lay on the reader at the last turn, so a key acts once when it is laid
        // down and not again while it stays. Taken away and laid down again, it acts anew.
        const auto before = std::exchange(Lying, OperatorKey_OnReader());
        if (!event.Running || !Lying || Lying == before) return;
        const Stringx key = OperatorKey_Text(*Lying);
        OperatorKey_Set(key); // else the next keyboard takes it for a new one, and closes
        // Asked before the waiters, so a support key is not looked up as a waiter's code.
        if (const auto technician = NF525_GetSupportKeyOperator()) return Admit(event, NoOperator, *technician);
        SystemData.KeyLoginFlag = true;
        Check(event, key); // also where waiters log in without one
    }

    void On(EventRecord& event) override {
        if (event.Code != ZoneCode::Back) return CodeScreen::On(event);
        if (event.ExitAfterwards)
            Program_End(event, ProgramEnd::Restart);
        else
            Screen_GoTo(event, Screens::Start);
    }

    std::optional<KeyId> Lying;
};

// Shows a challenge and opens two ways on, to the start screen or the service, once the right
// answer is typed. Technician decides both whether the buttons are seen and whether they work.
class SupportAccessScreen : public CodeScreen {
    void Enter(EventRecord&) override {
        TheInspector.reset();
        Stringx groups = Challenge.Left(3);
        // Puts a dash before each further group of three, the last of which may be shorter:
        // "ABCDEFGH" is shown as "ABC-DEF-GH".
        for (size_t at = 3; at < Challenge.Length(); at += 3) groups.Append("-").Append(Challenge.View().substr(at, 3));
        Zone_ShowLine(SupportAccessZones::Challenge, groups, 'C');
        ToStart.Place(SupportAccessZones::ToStart);
        ToService.Place(SupportAccessZones::ToService);
        // A running support session needs no new answer, provided that an operator is still found
        // for it; otherwise the buttons stay hidden.
        if (SupportSession_IsActive()) Pass(NF525_GetSupportKeyOperator());
    }

    void Show(const Stringx& typed) const override { Zone_ShowLine(SupportAccessZones::Code, typed, 'C'); }

    void Check(EventRecord&, const Stringx& answer) override {
        // The result replaces the earlier one, so a wrong answer after a right one takes the
        // buttons away again.
        Pass(SupportChallenge_Check(answer, Challenge));
        if (!Technician) Tell(FiscalSays::NotAllowed);
    }

    void Pass(const std::optional<Stringx>& key) {
        Technician = key;
        ToStart.ShowIf(key.has_value());
        ToService.ShowIf(key.has_value());
    }

    void On(EventRecord& event) override {
        if (event.Code != EventCode::Button || !Technician) return CodeScreen::On(event);
        // Both ways start the session, also the one to the start screen, where nobody is made
        // inspector.
        SupportSession_Set(*Technician);
        if (event.KeyId == ToService.Value)
            Admit(event, NoOperator, *Technician);
        else
            Screen_GoTo(event, Screens::Start);
    }

    // Made once with the screen and constant, so an answer is checked against the very challenge
    // on display.
    const Stringx Challenge = SupportChallenge_Create();
    std::optional<Stringx> Technician; // who has answered it
    ZoneButton ToStart, ToService;
};

} // namespace

void Nf525Access_Screen(EventRecord& event) { FiscalAccessScreen().Run(event); }
void SupportAccess_Screen(EventRecord& event) { SupportAccessScreen().Run(event); }
