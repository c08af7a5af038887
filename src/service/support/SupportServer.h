// The support desk's FTP server: software for all tills, and for each till a folder in either direction.
#pragma once

#include "link/ftp/FtpSession.h"

class SupportServer {
public:
    enum Shelf { OwnFolder, Firmware };

    bool Connect(bool tellsOfFailure = true);

    // Plain names that match, in ascending order. Nothing: the folder can't be read.
    std::optional<std::vector<Stringx>> List(Shelf, const Stringx& pattern);
    bool Fetch(Shelf, const Stringx& name, const Path& folder); // tells of a failure
    bool Delete(const Stringx& name);
    bool Send(const Path& file, const Stringx& name);

private:
    Stringx FolderOf(Shelf shelf) const { return shelf == Firmware ? Stringx("") : Terminal; }

    FtpSession Session;
    Stringx Terminal;
};

// The last by name of those that match, into the import folder.
struct Download {
    enum { Fetched, NoneThere, Failed } Result;
    Path File = "";
};
Download SupportFtp_Download(SupportServer::Shelf, const Stringx& pattern);
bool SupportFtp_Upload(const Path& file, const Stringx& name);

Stringx SupportFtp_UpgradePattern(const Stringx& argument); // "language.version.release", each part may be missing

// Orders for the launcher to save the installation on the server, or to fetch it from there. They hold the password.
enum class FtpJob { Backup, Restore };
bool SupportFtp_WriteJobFile(FtpJob);
void SupportFtp_DeleteJobFiles(); // the launcher has had its turn
