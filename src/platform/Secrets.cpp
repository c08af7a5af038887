/*
 * Stores each secret in a file of its own. A new one is written and flushed under a name ending in
 * "~", then linked to its real name, and last the folders are flushed; so a secret gets its real
 * name only after it was written whole.
 */
#include "platform/Secrets.h"
#include "platform/Paths.h"

#include <cerrno>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {

std::string FileOf(std::string_view name) { return Root_Folder() + "/host/secrets/" + std::string(name); }

bool WriteNew(const std::string& path, std::string_view value) {
    // With the old file gone, O_EXCL makes a new one with mode 0600; an existing file would have
    // kept its own mode.
    unlink(path.c_str());
    const int file = open(path.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0600);
    if (file == -1) return false;
    const bool whole = write(file, value.data(), value.size()) == static_cast<ssize_t>(value.size());
    const bool flushed = fsync(file) == 0;
    close(file);
    return whole && flushed;
}

// Flushing a file doesn't promise that its name is on the disk too; that takes an fsync of the
// folder.
bool FlushFolder(const std::string& path) {
    const int folder = open(path.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    const bool flushed = folder != -1 && fsync(folder) == 0;
    if (folder != -1) close(folder);
    return flushed;
}

} // namespace

void Till_KeepPrivate() { chmod(Root_Folder().c_str(), 0700); }

std::optional<std::string> Secret_Read(std::string_view name) {
    const int file = open(FileOf(name).c_str(), O_RDONLY | O_CLOEXEC);
    if (file == -1) return std::nullopt;
    char value[4096];
    const ssize_t length = read(file, value, sizeof value);
    close(file);
    // An empty file counts as no secret.
    if (length <= 0) return std::nullopt;
    return std::string(value, static_cast<size_t>(length));
}

// True doesn't mean that this value was stored: if a secret is there already, or EEXIST tells that
// somebody else was faster, the older one stays. Who needs the one in force must call Secret_Read.
bool Secret_Make(std::string_view name, std::string_view value) {
    if (Secret_Read(name)) return true; // nothing is written then: the disk may be full
    const std::string host = Root_Folder() + "/host", folder = host + "/secrets";
    mkdir(host.c_str(), 0777);
    mkdir(folder.c_str(), 0700);
    const std::string path = FileOf(name), beside = path + "~";
    if (!WriteNew(beside, value)) return false;
    // Unlike a rename, a link never takes the place of a file.
    const bool there = link(beside.c_str(), path.c_str()) == 0 || errno == EEXIST;
    unlink(beside.c_str());
    return there && FlushFolder(folder) && FlushFolder(host);
}

bool Secret_WriteFile(std::string_view path, std::string_view text) { return WriteNew(Path_OnHost(path), text); }
