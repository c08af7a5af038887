// What the fiscal service screens share.
#pragma once

#include "fiscal/rows/AuditTrail.h"
#include "fiscal/screens/FiscalMessages.h"
#include "gui/input/OperatorKey.h"
#include "gui/screen/Screen.h"
#include "zones/Codes.h"
#include "zones/Screens.h"

// Who was let in: a manager, or a technician of the maker.
struct Inspector {
    uint16_t Number; // NoOperator: a technician
    Stringx Name;    // for the audit trail
    std::optional<KeyId> Key = OperatorKey_OnReader();

    bool IsTechnician() const { return Number == NoOperator; }
    void Note(AuditType, AuditCode, const Stringx& note = "") const;
};
inline std::optional<Inspector> TheInspector;

// Behind the access screen; whoever gets here in another way is sent there. It ends when the key on the reader changes.
class FiscalScreen : public Screen {
protected:
    virtual void Open(EventRecord&) = 0;
    virtual bool NeedsTechnician(const EventRecord&) const { return false; }
    void Enter(EventRecord&) final;
    void Turn(EventRecord&) override;
    bool TakesKeys() const final { return true; }

    static void LogOff(EventRecord&);

    Inspector Who{0, ""};
};

void Zone_ShowLine(size_t zone, const Stringx& text, char align = 'L'); // white, on the ground of cards

inline bool Fiscal_AskTwice(const Msg& question) { return Confirm(question) && Confirm(FiscalSays::Sure); }
inline void Fiscal_TellResult(bool isDone) { Tell(isDone ? FiscalSays::Done : FiscalSays::Failure); }

// The job's result; the box is gone before anybody is told of it.
template<class F> auto Fiscal_WhileWaiting(F job, const Stringx& what = "") {
    const WaitBox wait(FiscalSays::Executing, {what});
    return job();
}

std::optional<uint16_t> Fiscal_AskYearStart(uint16_t now); // day x 100 + month
Stringx Fiscal_YearStartText(uint16_t);

void Fiscal_TellNotRecovered(const Path& archive);
bool Fiscal_Recover(const Inspector&, const Path& archive); // tells how it went
