// Diagnostic lines such as "ERR |_CSocket::Create : ...". A switched-off line costs two tests.
#pragma once

#include "core/Template.h"
#include "core/Types.h"
#include "core/file/File.h"
#include "core/sync/Sync.h"

#include <string>

enum class TraceLevel : uint8_t { Call = 1, Error = 2, Warning = 4, Info = 8 };
enum class TraceClass : uint8_t {
    Core,
    Socket,
    BaseStation,
    Multiplexer,
    Display,
    Printer,
    Data,
    Link,
    Bluetooth,
    Count
};

// The form takes %d %x %X %c %s, with a width such as %02X; %h is a hexadecimal number after "0x".
void Trace(TraceClass, TraceLevel, const char* method, const char* form, Args = {});

// Writes whole lines to its output: a file, unless a derived channel sends them elsewhere.
class _CLogChannel {
public:
    enum Prefixes { Thread = 1, Ticks = 2, Date = 4 }; // before each line
    explicit _CLogChannel(std::string_view tag = {}, int prefixes = 0) : Tag(tag), Shown(prefixes) {}
    virtual ~_CLogChannel();
    _CLogChannel(const _CLogChannel&) = delete;
    _CLogChannel& operator=(const _CLogChannel&) = delete;

    bool Open(const Path& target, bool truncate);
    bool CloseIfOpen();
    void OpenForEachLine(const Path& target); // so that others can take the file away

    // False: closed, or no such form; then nothing is written.
    bool Trace(const char* context, const char* form, Args = {});

protected:
    virtual bool OpenTarget(const Path& target, bool truncate);
    virtual void Close();
    virtual bool Write(const char* context, std::string_view line);

private:
    bool OpenUnlocked(const Path& target, bool truncate);
    bool CloseUnlocked();

    const std::string Tag;
    const int Shown;
    bool IsOpen = false, ForEachLine = false;
    Lock Guard;
    Path LinePath;
    _CFile Output;
};

// What is traced, and where to.
struct TraceSwitches {
    bool Classes[static_cast<int>(TraceClass::Count)] = {};
    uint8_t Levels = 0; // bits of TraceLevel
    bool Wants(TraceClass traced, TraceLevel level) const {
        return Classes[static_cast<int>(traced)] && (Levels & static_cast<uint8_t>(level));
    }
    _CLogChannel* File = nullptr;
    _CLogChannel* Server = nullptr;
};
inline TraceSwitches Tracing;

// From a settings file, "Cfg\Trace.txt" on the till: LEVELS=15 adds up bits of TraceLevel, FILE=\Flash Disk\Trace.txt
// takes the lines, and SOCKET=1, PRINTER=1 ... switch the classes on. Without that file nothing is traced.
void Trace_LoadSwitches(const Path& settings);

void Trace_Output(const char* context, const char* text); // a finished line
