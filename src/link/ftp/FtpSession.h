// The shop's account on an FTP server, and the folders that the till uses there:
//     work folder                                     reports and exports
//     [work folder/]FIRMWARE[/model]                  software
//     [work folder/]SUPPORT/UID_<terminal>/FROMPOS    what a terminal sends to the support desk; TOPOS what it fetches
#pragma once

#include "core/net/FtpClient.h"
#include "data/records/FtpRecord.h"

class FtpSession {
public:
    // Reports 100 + the client's error as the last error of the session.
    bool Connect(const FtpRecord&, const Stringx& model = "", int ms = 1500);
    void Disconnect() { Client.Disconnect(); }
    bool IsAlive();
    int LastError() const { return Last; }
    bool IsGivenUp() const { return Last == OfTheClient + static_cast<int>(FtpError::GivenUp); }

    // An empty terminal is the software tree. "empty" tells a folder without a match from a failure.
    bool List(const Stringx& terminal, const char* pattern, std::vector<FtpEntry>&, bool& empty);
    bool Get(const Stringx& terminal, const Stringx& name, const Path& to);
    bool Delete(const Stringx& terminal, const Stringx& name);
    bool Put(const Stringx& terminal, const Path& from, const Stringx& name);
    bool PutToWorkFolder(const Path& from, const Stringx& name);

private:
    static constexpr int OfTheClient = 100;
    bool Note(FtpError);
    bool Enter(const Stringx& folder, bool create = false);
    bool EnterSource(const Stringx& terminal); // of what the terminal fetches
    bool EnterSupport(const Stringx& terminal, const char* box, bool create);

    FtpClient Client;
    Stringx WorkFolder, Model;
    int Last = 0;
};

// SERVER, FTPPORT and WORKDIR of a settings file. True: the record has changed.
bool FtpSettings_Read(const Path& file, FtpRecord&);
