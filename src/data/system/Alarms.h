// What is to happen at a time of day: macros and menus by the clock, reports. Only today's, in memory: the list follows
// from the tables and the settings, and is made anew when they change or a day begins.
#pragma once

#include <cstdint>
#include <optional>

enum class AlarmKind : uint16_t { Macro = 1, Menu = 2, Report = 4 };
namespace ReportAlarm { // values of the reports
enum : uint32_t { ZRun = 1, Backup = 2 };
}

struct Alarm {
    AlarmKind Kind;
    uint32_t Value; // the number of the macro or menu, or a ReportAlarm
    uint16_t Time;  // hhmm
    bool IsDone = false;
};

void Alarms_Replace(AlarmKind); // after a change of what it follows from; what is past by now counts as done

constexpr uint16_t AnyAlarm = 0xFFFF;
std::optional<Alarm> Alarms_TakeDue(uint16_t kinds = AnyAlarm); // the first one whose time has come; it is done then
void Alarms_ProcessDue(); // a Z report was made: those that are due need no other one
