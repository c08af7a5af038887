/*
 * Moves files between the till and a shop's FTP account over one FtpClient. Connect keeps the work
 * folder and the model, from which later calls find their folders. Each transfer walks there from
 * "//" step by step and then makes its one client call. Failures go through Note, which turns them
 * into false and keeps a number for LastError.
 */
#include "link/ftp/FtpSession.h"

#include "core/file/KeyValue.h"
#include "data/records/FtpAccounts.h"
#include "data/table/Table.h"

#include <cstring>

// A success leaves Last as it was, so LastError tells the latest failure, not how the last call
// went. NotConnected becomes 3; other errors get 100 added.
bool FtpSession::Note(FtpError error) {
    constexpr int notConnected = 3;
    if (error == FtpError::None) return true;
    Last = error == FtpError::NotConnected ? notConnected : OfTheClient + static_cast<int>(error);
    return false;
}

bool FtpSession::Connect(const FtpRecord& record, const Stringx& model, int ms) {
    // An open connection keeps its old work folder and model; another record counts only after
    // Disconnect.
    if (Client.IsConnected()) return true;
    WorkFolder = Text(record.WorkFolder).CStr();
    Model = model;
    return Note(Client.Connect(FtpAccount_Of(record, ms)));
}

bool FtpSession::IsAlive() {
    if (Client.IsAlive()) return true;
    // Connect returns at once while the client counts as connected, so a dead line is dropped
    // here.
    Client.Disconnect();
    return false;
}

// An empty name is no step.
bool FtpSession::Enter(const Stringx& folder, bool create) {
    if (folder.IsEmpty()) return true;
    const std::string name(folder.View());
    const FtpError error = Client.Enter(name);
    if (error == FtpError::None || !create) return Note(error);
    return Note(Client.MakeFolder(name)) && Note(Client.Enter(name));
}

bool FtpSession::EnterSupport(const Stringx& terminal, const char* box, bool create) {
    // For terminal 12 and box FROMPOS this ends in SUPPORT/UID_12/FROMPOS below the work folder.
    // Only the last two folders may be created, and the first failure stops the walk.
    return Note(Client.Enter("//")) && Enter(WorkFolder) && Enter("SUPPORT") &&
           Enter(Stringx("UID_") + terminal.View(), create) && Enter(box, create);
}

bool FtpSession::EnterSource(const Stringx& terminal) {
    if (!terminal.IsEmpty()) return EnterSupport(terminal, "TOPOS", false);
    return Note(Client.Enter("//")) && Enter(WorkFolder) && Enter("FIRMWARE") && Enter(Model);
}

bool FtpSession::List(const Stringx& terminal, const char* pattern, std::vector<FtpEntry>& entries, bool& empty) {
    empty = false;
    if (!EnterSource(terminal)) return false;
    const FtpError error = Client.List(pattern, entries);
    // No match counts as success and leaves LastError alone.
    empty = error == FtpError::NothingMatches;
    return empty || Note(error);
}

bool FtpSession::Get(const Stringx& terminal, const Stringx& name, const Path& to) {
    return EnterSource(terminal) && Note(Client.Fetch(std::string(name.View()), to));
}

bool FtpSession::Delete(const Stringx& terminal, const Stringx& name) {
    return EnterSource(terminal) && Note(Client.Delete(std::string(name.View())));
}

bool FtpSession::Put(const Stringx& terminal, const Path& from, const Stringx& name) {
    return EnterSupport(terminal, "FROMPOS", true) && Note(Client.Send(from, std::string(name.View())));
}

bool FtpSession::PutToWorkFolder(const Path& from, const Stringx& name) {
    return Note(Client.Enter("//")) && Enter(WorkFolder, true) && Note(Client.Send(from, std::string(name.View())));
}

template<size_t K> static bool TakeText(const KeyValueList& values, const char* key, char (&field)[K]) {
    auto value = KeyValueList_Get(values, key);
    if (!value) return false;
    value->TrimRight();
    char next[K]{};
    // Cut to K - 1 bytes before the comparison, or a value too long for the field would count as a
    // change at every reading.
    value->View().copy(next, K - 1);
    if (strncmp(next, field, K) == 0) return false;
    std::memcpy(field, next, K);
    return true;
}

bool FtpSettings_Read(const Path& file, FtpRecord& record) {
    const auto values = File_ReadKeyValues(file);
    if (!values) return false;
    bool changed = TakeText(*values, "SERVER", record.Host);
    // With || instead of |= a changed SERVER would keep WORKDIR from being read.
    changed |= TakeText(*values, "WORKDIR", record.WorkFolder);
    if (const auto port = KeyValueList_Get(*values, "FTPPORT"); port && port->ToLong() != record.Port) {
        record.Port = static_cast<uint16_t>(port->ToLong());
        changed = true;
    }
    return changed;
}
