#include "core/Trace.h"

#include "core/DateTime.h"
#include "core/Stringx.h"
#include "core/file/KeyValue.h"
#include "platform/Thread.h"

#include <charconv>

namespace {

constexpr size_t LongestLine = 5000;

std::string Hexadecimal(uint32_t value, bool capitals) {
    char digits[8];
    const auto end = std::to_chars(digits, digits + sizeof digits, value, 16).ptr;
    if (capitals) std::transform(digits, end, digits, [](char digit) { return static_cast<char>(toupper(digit)); });
    return {digits, end};
}

// Nothing for a conversion that there isn't.
std::optional<std::string> Converted(char conversion, const Arg& arg, bool padded) {
    const bool isText = arg.Is == Arg::Text;
    const auto number = isText ? 0 : static_cast<uint32_t>(arg.N);
    switch (conversion) {
    case 'd': return std::to_string(arg.Is == Arg::Wide ? static_cast<int64_t>(arg.N) : static_cast<int32_t>(number));
    case 'x': return Hexadecimal(number, false);
    case 'X': return Hexadecimal(number, padded); // only bytes side by side have capitals
    case 'h': return "0x" + Hexadecimal(number, false);
    case 'c': return std::string(1, static_cast<char>(number));
    case 's': return isText && arg.T ? std::string(arg.T, arg.N) : "NULL";
    default: return {};
    }
}

bool AddFormatted(std::string& line, const char* form, Args args) {
    size_t next = 0;
    for (; *form; form++) {
        if (*form != '%') {
            line += *form;
            continue;
        }
        const bool padded = form[1] == '0' || form[1] == '.';
        char* end = nullptr;
        const unsigned long width = strtoul(form + 1 + padded, &end, 10);
        if (!*end || next == args.size()) return false;
        const auto text = Converted(*end, args[next++], padded);
        if (!text || width > LongestLine) return false;
        if (text->size() < width) line.append(width - text->size(), padded ? '0' : ' ');
        line += *text;
        form = end;
    }
    return true;
}

std::string DateAndTime() {
    const DateTime7 now = Time_GetSystem();
    char text[32];
    snprintf(text, sizeof text, "%04d/%02d/%02d %02d:%02d:%02d", now.Year, now.Month, now.Day, now.Hour, now.Minute,
             now.Second);
    return text;
}

constexpr const char* ClassNames[] = {"CORE",    "SOCKET", "BASESTATION", "MULTIPLEXER", "DISPLAY",
                                      "PRINTER", "DATA",   "LINK",        "BLUETOOTH"};
static_assert(std::size(ClassNames) == static_cast<size_t>(TraceClass::Count));

const char* LevelWord(TraceLevel level) {
    switch (level) {
    case TraceLevel::Call: return "CALL";
    case TraceLevel::Error: return "ERR ";
    case TraceLevel::Warning: return "WARN";
    default: return "INFO";
    }
}

} // namespace

void Trace(TraceClass traced, TraceLevel level, const char* method, const char* form, Args args) {
    if (!Tracing.Wants(traced, level)) return;
    std::string line = std::string(LevelWord(level)) + '|' + method + " : ";
    if (AddFormatted(line, form, args)) Trace_Output(nullptr, line.c_str());
}

void Trace_LoadSwitches(const Path& settings) {
    static auto& file = *new _CLogChannel({}, _CLogChannel::Thread | _CLogChannel::Date); // until the very end
    const auto list = File_ReadKeyValues(settings).value_or(KeyValueList());
    const auto number = [&](const char* key) { return KeyValueList_Get(list, key).value_or("").ToLong(); };
    Tracing.Levels = static_cast<uint8_t>(number("LEVELS"));
    for (size_t i = 0; i < std::size(ClassNames); i++) Tracing.Classes[i] = number(ClassNames[i]) != 0;

    Path target = KeyValueList_Get(list, "FILE").value_or("");
    target.Trim();
    Tracing.File = target.IsEmpty() ? nullptr : &file;
    if (Tracing.File) file.OpenForEachLine(target);
}

void Trace_Output(const char* context, const char* text) {
    for (_CLogChannel* channel : {Tracing.File, Tracing.Server}) {
        if (channel) channel->Trace(context, "%s", {text});
    }
}

_CLogChannel::~_CLogChannel() { Output.Close(); }

bool _CLogChannel::Open(const Path& target, bool truncate) {
    const Held held(Guard);
    return OpenUnlocked(target, truncate);
}

bool _CLogChannel::CloseIfOpen() {
    const Held held(Guard);
    return CloseUnlocked();
}

void _CLogChannel::OpenForEachLine(const Path& target) {
    const Held held(Guard);
    LinePath = target;
    ForEachLine = true;
}

bool _CLogChannel::Trace(const char* context, const char* form, Args args) {
    const Held held(Guard);
    if ((!IsOpen && !ForEachLine) || !form) return false;

    std::string line;
    if (Shown & Thread) line += std::to_string(Thread_Number()) + " | ";
    if (Shown & Ticks) line += std::to_string(Ticks_Now()) + " | ";
    if (Shown & Date) line += DateAndTime() + " | ";
    if (!Tag.empty()) line += Tag + " | ";
    if (!AddFormatted(line, form, args)) return false;
    line.resize(std::min(line.size(), LongestLine - 2));
    line += "\r\n";

    if (ForEachLine && !OpenUnlocked(LinePath, false)) return false;
    Write(context, line);
    if (ForEachLine) CloseUnlocked();
    return true;
}

bool _CLogChannel::OpenTarget(const Path& target, bool truncate) {
    return Output.OpenAlways(target, WriteThrough | ShareAll | (truncate ? Truncate : AtEnd));
}

void _CLogChannel::Close() { Output.Close(); }

bool _CLogChannel::Write(const char* /*context*/, std::string_view line) {
    return Output.Write(TextBytes(line)) && Output.Flush();
}

bool _CLogChannel::OpenUnlocked(const Path& target, bool truncate) {
    if (IsOpen) return false;
    IsOpen = OpenTarget(target, truncate);
    return IsOpen;
}

bool _CLogChannel::CloseUnlocked() {
    if (!IsOpen) return false;
    Close();
    IsOpen = false;
    return true;
}
