#include "setup/system/DateTimeScreen.h"

#include "data/system/Alarms.h"
#include "data/system/Role.h"
#include "data/system/SetupEdit.h"
#include "fiscal/files/GenericData.h"
#include "fiscal/rows/AuditTrail.h"
#include "fiscal/rows/GrandTotals.h"
#include "fiscal/store/DocumentStore.h"
#include "fiscal/support/SupportKeys.h"
#include "gui/draw/DrawText.h"
#include "gui/screen/Messages.h"
#include "gui/screen/Screen.h"
#include "gui/screen/ScreenLayout.h"
#include "link/Requests.h"
#include "link/ServerLink.h"
#include "zones/Codes.h"
#include "zones/DateTimeZones.h"
#include "zones/Screens.h"
#include "zones/Theme.h"

namespace {

constexpr Msg WrongValue{16, "Wrong Value !!", 16};
constexpr uint8_t Less = 217, More = 218;
constexpr TextStyle Figures{8, Theme::White, 0x3561A5};
constexpr int LastYear = 63; // the clock's word has no room for later ones

Stringx Stamp(PackedClock at) {
    return {"|2#|2#|2#|2#|2#", {at.Year + 0, at.Month + 0, at.Day + 0, at.Hour + 0, at.Minute + 0}};
}

// yyyymmddhhmm of what the clock may not go behind; empty: nothing
Stringx Earliest() {
    if (NF525_ReadOutOfWork()) return NF525_GetSupportKeyOperator() ? Stringx("") : GrandTotal_LastGdh().Left(12);
    Stringx last = "";
    const Held held(FiscalDocuments.Guard);
    FiscalDocuments_Walk([&](const DocumentLines& document) {
        last = std::max(last, Stringx(document.Fields()[FiscalColumn::DateTime]));
        return true;
    });
    return last.Left(12);
}

class DateTimeScreen : public Screen {
    void Enter(EventRecord&) override { Draw(); }
    void On(EventRecord&) override;
    bool TakesKeys() const override { return true; }
    void Leave(EventRecord&) override { Alarms_Replace(AlarmKind::Menu); }

    void Draw() const;
    void Set(EventRecord&);

    const PackedClock AtEntry = Clock_ReadPacked();
    PackedClock Edited = AtEntry;
};

void DateTimeScreen::Draw() const {
    const auto draw = [](int x, int y, int value) { Screen_DrawText(x, y, Stringx(" |2# ", {value}).View(), Figures); };
    const TouchZone first = ScreenLayout_Zone(DateTimeZones::DayAndMonth);
    const TouchZone second = ScreenLayout_Zone(DateTimeZones::YearAndHour);
    const TouchZone third = ScreenLayout_Zone(DateTimeZones::Minute);
    draw(first.X0, first.Y0, Edited.Day);
    draw(first.X1, first.Y0, Edited.Month);
    draw(second.X0, second.Y0, Edited.Year);
    draw(second.X1, second.Y0, Edited.Hour);
    draw(third.X0, third.Y0, Edited.Minute);
}

void DateTimeScreen::On(EventRecord& event) {
    if (event.Code == ZoneCode::Confirm) return Set(event);
    if (event.Code != Less && event.Code != More) return;
    Edited = Clock_Step(Edited, static_cast<char>(event.Arg), event.Code == More ? 1 : -1);
    Draw();
}

void DateTimeScreen::Set(EventRecord& event) {
    Screen_GoTo(event, Setup().FirstSetupDone ? Screens::Start : Screens::FirstStart);
    const bool isChanged = Stamp(Edited) != Stamp(AtEntry);
    if (!isChanged) Edited = Clock_ReadPacked();
    if (Stringx("20|t", {Stamp(Edited)}) < Earliest()) return Tell(WrongValue);
    Edited.Second = 0;
    if (isChanged && !Clock_SetPacked(Edited)) return Tell(WrongValue);

    SetupEdit settings;
    settings->ClockReferenceDate = Edited.Year * 10000 + Edited.Month * 100 + Edited.Day;
    settings->ClockReferenceTime = Edited.Hour * 100 + Edited.Minute;
    const uint16_t user = NF525_GetSupportKeyOperator() ? NoOperator : event.OperatorNumber;
    NF525_AuditEvent(AuditedOn::EveryTill, AuditType::SpecialFunction, user, AuditCode::EditClock, Stamp(Edited));
    if (!isChanged) return;
    if (Till_IsServer())
        PosLink_SendTillsAway(); // they take its clock when they come back
    else
        Server().Close(); // so does this one: its orders are signed with its time
}

} // namespace

PackedClock Clock_Step(PackedClock at, char value, int by) {
    const auto step = [by](int now, int first, int last) {
        return now + by > last ? first : now + by < first ? last : now + by;
    };
    const auto lastDay = [&] { return Date_DaysInMonth(at.Month, 2000 + at.Year); };
    switch (value) {
    case 'D': at.Day = step(at.Day, 1, lastDay()); break;
    case 'M': at.Month = step(at.Month, 1, 12); break;
    case 'Y': at.Year = step(at.Year, 0, LastYear); break;
    case 'H': at.Hour = step(at.Hour, 0, 23); break;
    case 'm': at.Minute = step(at.Minute, 0, 59); break;
    }
    at.Day = std::min<int>(at.Day, lastDay());
    return at;
}

void DateTime_Screen(EventRecord& event) { DateTimeScreen().Run(event); }
