// The driver of a hotel's own system. The two meet in a folder of an FTP server: the till leaves the bills that are
// charged to rooms, the hotel takes them away and leaves its list of rooms.
#include "core/DateTime.h"
#include "core/file/File.h"
#include "core/file/TextFile.h"
#include "core/net/FtpClient.h"
#include "platform/TakeLine.h"
#include "plugins/common/Plugin.h"
#include "plugins/hotel/OrderFiles.h"

namespace {

enum Session { Ready, NoConnection, NoFolder, HotelBusy = 8 };
enum OrderResult { Sent = 1, NotWritten = -1, NoServer = -2, NotUploaded = -3 };

constexpr const char* Kinds[] = {".tic", ".art"};

struct {
    FtpAccount Account;
    std::string Folder;
} HotelSettings;
std::unique_ptr<FtpClient> Client;

std::string Trimmed(const char* text) {
    Stringx trimmed = text;
    trimmed.Trim();
    return std::string(trimmed.View());
}

Session OpenSession() {
    Client = std::make_unique<FtpClient>();
    if (Client->Connect(HotelSettings.Account) != FtpError::None) return NoConnection;
    if (HotelSettings.Folder.empty() || Client->Enter(HotelSettings.Folder) == FtpError::None) return Ready;
    Client->Disconnect();
    return NoFolder;
}

Path LocalFile(const char* folder, const char* kind) { return Path(folder) + "\\Date" + kind; }
Path UploadedFile(const char* folder, const char* kind) { return LocalFile(folder, kind) + ".tmp"; }
Path FetchedFile(const char* folder, const char* kind) { return LocalFile(folder, kind) + ".new"; }

std::string TextOf(const Path& file) { return File_ReadText(file).value_or(""); }

// Nothing: the server doesn't tell.
std::optional<std::vector<FtpEntry>> Listed(const std::string& pattern) {
    std::vector<FtpEntry> entries;
    const FtpError error = Client->List(pattern.c_str(), entries);
    if (error != FtpError::None && error != FtpError::NothingMatches) return std::nullopt;
    return entries;
}

// Of a file named "DD-MM-YY.tic".
std::tuple<int64_t, int64_t, int64_t> DayOf(const Stringx& name) {
    return {name.ToLong(6), name.ToLong(3), name.ToLong(0)};
}

std::string Today() {
    const DateTime7 now = Time_GetSystem();
    return Stringx("|2#-|2#-|2#", {now.Day, now.Month, now.Year}).CStr();
}

// Both stand while nobody knows whether the hotel has the order.
bool IsCutOff(const char* folder) {
    return std::ranges::all_of(Kinds, [&](const char* kind) { return File_Exists(UploadedFile(folder, kind)); });
}

// The hotel gets the files that it had before the upload: half an order must not stay there, nor older ones be lost.
// False: the next session tries again.
bool Hotel_PutBack(const char* folder, const std::string& day) {
    for (const char* kind : Kinds) {
        const Path before = LocalFile(folder, kind);
        const FtpError error = File_Exists(before) ? Client->Send(before, day + kind) : Client->Delete(day + kind);
        if (error != FtpError::None && error != FtpError::NotDeleted) return false;
    }
    for (const char* kind : Kinds) File_Delete(UploadedFile(folder, kind));
    return true;
}

// What the hotel has not taken yet, also from other tills: the next upload must not wipe it out. It waits under one day,
// that of the next upload, or the hotel would charge it twice. Nothing: nobody knows.
std::optional<std::string> Hotel_FetchWaiting(const char* folder) {
    std::string day = Today(), last;
    std::vector<std::string> waiting;
    bool isOurs = true; // nobody has written there since our last upload began
    for (const char* kind : Kinds) {
        const auto entries = Listed(std::string("*") + kind);
        if (!entries) return {};
        if (entries->empty()) continue;
        const auto ofDay = [](const FtpEntry& entry) { return DayOf(entry.Name); };
        const std::string newest = std::ranges::max(*entries, {}, ofDay).Name.CStr();
        if (Client->Fetch(newest, FetchedFile(folder, kind)) != FtpError::None) return {};
        isOurs = isOurs && TextOf(UploadedFile(folder, kind)).starts_with(TextOf(FetchedFile(folder, kind)));
        if (last.empty() || DayOf(newest) > DayOf(last)) last = newest.substr(0, newest.rfind('.'));
        waiting.push_back(newest);
    }
    if (IsCutOff(folder) && isOurs && !last.empty())
        return Hotel_PutBack(folder, last) ? Hotel_FetchWaiting(folder) : std::nullopt;
    if (!last.empty() && DayOf(last) > DayOf(day)) day = last; // from a till whose clock is ahead
    const bool isWhole = waiting.size() == std::size(Kinds);
    for (size_t i = 0; i < std::size(Kinds); i++) {
        const Path local = LocalFile(folder, Kinds[i]);
        const std::string name = day + Kinds[i];
        File_Delete(UploadedFile(folder, Kinds[i]));
        if (isWhole ? !File_Move(FetchedFile(folder, Kinds[i]), local) : File_Exists(local) && !File_Delete(local))
            return {};
        if (isWhole && waiting[i] != name && Client->Rename(waiting[i], name) != FtpError::None) return {};
    }
    return day;
}

// The order goes out even when the hotel keeps the lock.
void Hotel_TakeLock() {
    if (Client->Rename("lock.off", "lock.on") == FtpError::None) return;
    Thread_Sleep(250);
    Client->Rename("lock.off", "lock.on");
}

bool HasLock = false; // since the line has ended: the hotel must not wait for the next order

void Hotel_GiveLockBack() {
    const FtpError error = Client->Rename("lock.on", "lock.off");
    HasLock = error != FtpError::None && error != FtpError::NotRenamed;
}

// From a till whose power went before it knew that its order was there: the same but for the time.
bool IsThere(std::string_view waiting, std::string_view ticket) {
    const size_t date = ticket.find('\t') + 1, room = ticket.find('\t', ticket.find('\t', date) + 1);
    ticket = TakeLine(ticket);
    while (!waiting.empty()) { // its last line may have been cut off by the same power cut
        std::string_view line = TakeLine(waiting);
        if (line.starts_with('\r')) line.remove_prefix(1); // behind the end of the line before
        const bool isSame = line.starts_with(ticket.substr(0, date)) && line.ends_with(ticket.substr(room));
        if (isSame && line.size() == ticket.size()) return true;
    }
    return false;
}

// The order joins the files that count only when it is with the hotel: one that the till calls refused is charged
// again.
OrderResult Hotel_Upload(const char* folder, const HotelOrderLines& lines) {
    const auto day = Hotel_FetchWaiting(folder);
    if (!day) return NotUploaded;
    if (IsThere(TextOf(LocalFile(folder, Kinds[0])), lines.Ticket)) return Sent;
    for (const char* kind : Kinds) {
        const std::string whole = TextOf(LocalFile(folder, kind)) + (kind == Kinds[0] ? lines.Ticket : lines.Articles);
        if (!File_Replace(UploadedFile(folder, kind), TextBytes(whole))) return NotWritten;
    }
    const auto isSent = [&](const char* kind) {
        return Client->Send(UploadedFile(folder, kind), *day + kind) == FtpError::None;
    };
    if (!std::ranges::all_of(Kinds, isSent)) {
        Hotel_PutBack(folder, *day);
        return NotUploaded;
    }
    for (const char* kind : Kinds) File_Move(UploadedFile(folder, kind), LocalFile(folder, kind));
    return Sent;
}

} // namespace

EXPORT int Dll_GetRelease() { return 101; }

EXPORT int Dll_Initialize(const char* folder, const char* host, const char* user, const char* password, int port,
                          const char* remoteFolder) {
    HotelSettings = {{Trimmed(host), static_cast<uint16_t>(port), Trimmed(user), Trimmed(password), 5000},
                     Trimmed(remoteFolder)};
    if (const Session session = OpenSession(); session != Ready) return session;
    const bool isCutOff = IsCutOff(folder); // takes back half an order, which has kept the lock
    if (isCutOff && !Hotel_FetchWaiting(folder)) return NoConnection;
    if (isCutOff || HasLock) Hotel_GiveLockBack();
    return HasLock ? NoConnection : Ready;
}

EXPORT int Dll_SendOrder(const char* folder, const char* order, const char* room, const char* record, int refund) {
    const Session session = OpenSession();
    if (session != Ready) return session == NoConnection ? NoServer : NotUploaded;
    Hotel_TakeLock();
    const OrderResult result = Hotel_Upload(folder, Hotel_OrderLines(order, room, record, (refund & 255) == 1));
    Hotel_GiveLockBack();
    Client.reset();
    return result;
}

EXPORT int Dll_GetRoomList(const char* path) {
    if (const Session session = OpenSession(); session != Ready) return session;
    auto busy = Listed("Busy.txt");
    if (busy && !busy->empty()) {
        Thread_Sleep(5000);
        busy = Listed("Busy.txt");
    }
    if (!busy || !busy->empty()) return HotelBusy;
    Client->Rename("Rack.txt", "Rack.dwn"); // else an older one may still be there that never arrived
    if (Client->Fetch("Rack.dwn", path) == FtpError::None) Client->Delete("Rack.dwn");
    Client.reset();
    return Ready;
}
