// Files on an FTP server. A connection that was lost in the meantime is made anew, in the same folder.
#pragma once

#include "core/Stringx.h"
#include "core/Types.h"

#include <functional>
#include <memory>
#include <string>
#include <vector>

// Asked all the time while a server keeps this thread waiting: has whoever stands before the till had enough?
inline thread_local bool (*FtpGivesUp)() = nullptr;

struct FtpAccount {
    std::string Host;
    uint16_t Port = 21;
    std::string User = {}, Password = {};
    int ConnectMs = 1500;
    bool Passive = true;
};

enum class FtpError : uint8_t {
    None = 0,
    NoServer = 2,
    LogInRefused = 3,
    TimedOut = 4,
    NotConnected = 5,
    ConnectionLost = 10,
    SendFailed = 12,
    FetchFailed = 13,
    ListFailed = 18,
    FolderNotMade = 19,
    FolderNotEntered = 20,
    NotRenamed = 22,
    NotDeleted = 23,
    NothingMatches = 24,
    UnknownHost = 50,
    GivenUp = 51
};

struct FtpEntry {
    Stringx Name; // as the server says it: check it before it becomes a path
    uint64_t Size;
    bool IsFolder;
};

class FtpClient {
public:
    using Progress = std::function<bool(int percent)>; // false ends the transfer

    FtpClient();
    ~FtpClient();

    FtpError Connect(const FtpAccount&); // what keeps it from that is noted for the person who waits
    void Disconnect();
    bool IsConnected() const { return Connected; }
    bool IsAlive(); // asks the server

    FtpError Enter(const std::string& folder); // below the present one; "//": where the log-in led
    FtpError MakeFolder(const std::string& name);
    FtpError List(const char* pattern, std::vector<FtpEntry>&);
    FtpError Fetch(const std::string& name, const Path& to,
                   const Progress& = {}); // the old file stands until all is here
    FtpError Send(const Path& from, const std::string& name, const Progress& = {});
    FtpError Delete(const std::string& name);
    FtpError Rename(const std::string& from, const std::string& to);

private:
    struct Transfer;
    FtpError LogIn(const FtpAccount&);
    FtpError Wake();
    int Perform(const std::string& path, Transfer* = nullptr, const std::vector<std::string>& commands = {});
    FtpError Command(const std::vector<std::string>& words, const std::vector<std::string>& names, FtpError failure);
    std::string Url(const std::string& path) const;

    void *Curl, *Connections; // of the Internet library
    FtpAccount Account;
    std::string Home, Folder; // where the log-in led; the present folder below it, "" or "a/b/"
    bool Connected = false;
};
