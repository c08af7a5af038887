#include "core/ErrorLog.h"

#include "core/DateTime.h"
#include "core/file/File.h"

namespace {

thread_local int LastOfThread = 0;

} // namespace

CErrorLog& ErrorLog() {
    static auto* own = new CErrorLog; // still called while the program ends
    return *own;
}

CErrorLog::CErrorLog() = default;
CErrorLog::~CErrorLog() = default;

bool CErrorLog::Report(int code) {
    Last = code;
    if (this == &ErrorLog()) LastOfThread = code;
    if (Log) {
        const Stringx entry = Entry();
        Log->Write({reinterpret_cast<const uint8_t*>(entry.CStr()), entry.Length() + size_t{1}});
    }
    return false;
}

int CErrorLog::ReportCode(int code) {
    Report(code);
    return code;
}

int CErrorLog::LastCode() const { return this == &ErrorLog() ? LastOfThread : Last.load(); }

bool CErrorLog::Setup(const Path& file, bool withTime, bool named, const Stringx& context) {
    if (file.Length() > 400 || (named && context.Length() > 50)) return false;
    File = file;
    Context = named ? context : Stringx("");
    WithTime = withTime;
    Named = named;
    return true;
}

bool CErrorLog::Open() {
    auto log = std::make_unique<_CFile>();
    if (!log->OpenAlways(File, WriteThrough | AtEnd | ShareAll)) return false;
    Log = std::move(log);
    return true;
}

void CErrorLog::Close() { Log.reset(); }

Stringx CErrorLog::Entry() const {
    std::string entry;
    if (WithTime) {
        const DateTime7 now = Time_GetSystem();
        entry = std::to_string(now.Hour) + ':' + std::to_string(now.Minute) + ':' + std::to_string(now.Second) + " | ";
    }
    entry.append(Context.View()).append(" | ");
    const auto known = std::ranges::find(Messages, Last.load(), &Message::Code);
    return entry + (Named && known != Messages.end() ? known->Text : std::to_string(Last));
}
