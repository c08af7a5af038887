// The driver of a hotel's own system. The two meet in a folder of an FTP server: the till leaves the bills that are
// charged to rooms, the hotel takes them away and leaves its list of rooms.
#include "core/DateTime.h"
#include "core/file/File.h"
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

// Nothing: the server doesn't tell.
std::optional<std::vector<FtpEntry>> Listed(const std::string& pattern) {
    std::vector<FtpEntry> entries;
    const FtpError error = Client->List(pattern.c_str(), entries);
    if (error != FtpError::None && error != FtpError::NothingMatches) return std::nullopt;
    return entries;
}

// Of the names "DD-MM-YY.tic" that of the last day; empty: the hotel has taken them all.
std::string NewestWaiting(const char* kind) {
    const auto entries = Listed(std::string("*") + kind);
    if (!entries || entries->empty()) return {};
    const auto day = [](const FtpEntry& entry) {
        return std::tuple(entry.Name.ToLong(6), entry.Name.ToLong(3), entry.Name.ToLong(0));
    };
    return std::ranges::max(*entries, {}, day).Name.CStr();
}

// The order goes out even when the hotel keeps the lock.
void Hotel_TakeLock(const char* folder) {
    if (Client->Rename("lock.off", "lock.on") != FtpError::None) {
        Thread_Sleep(250);
        Client->Rename("lock.off", "lock.on");
    }
    const auto isTaken = [](const char* kind) {
        const auto entries = Listed(std::string("*") + kind);
        return entries && entries->empty();
    };
    if (std::ranges::any_of(Kinds, isTaken))
        for (const char* kind : Kinds) File_Delete(LocalFile(folder, kind));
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
    const DateTime7 now = Time_GetSystem();
    const auto remote = [&](const char* kind) {
        return std::string(Stringx("|2#-|2#-|2#|s", {now.Day, now.Month, now.Year, kind}).View());
    };
    const auto next = [&](const char* kind) { return LocalFile(folder, kind) + ".tmp"; };
    const Buffer waiting = File_Read(LocalFile(folder, Kinds[0])).value_or(Buffer());
    if (IsThere({reinterpret_cast<const char*>(waiting.data()), waiting.size()}, lines.Ticket)) return Sent;
    for (const char* kind : Kinds) {
        const std::string& more = kind == Kinds[0] ? lines.Ticket : lines.Articles;
        Buffer bytes = File_Read(LocalFile(folder, kind)).value_or(Buffer());
        bytes.insert(bytes.end(), more.begin(), more.end());
        if (!File_Replace(next(kind), bytes)) return NotWritten;
    }
    if (Client->Send(next(Kinds[0]), remote(Kinds[0])) != FtpError::None) return NotUploaded;
    if (Client->Send(next(Kinds[1]), remote(Kinds[1])) != FtpError::None) {
        if (Client->Send(LocalFile(folder, Kinds[0]), remote(Kinds[0])) != FtpError::None)
            Client->Delete(remote(Kinds[0]));
        return NotUploaded;
    }
    for (const char* kind : Kinds) File_Move(next(kind), LocalFile(folder, kind));
    return Sent;
}

} // namespace

EXPORT int Dll_GetRelease() { return 101; }

// Other tills may have left orders there, which the next upload must not wipe out.
EXPORT int Dll_Initialize(const char* folder, const char* host, const char* user, const char* password, int port,
                          const char* remoteFolder) {
    HotelSettings = {{Trimmed(host), static_cast<uint16_t>(port), Trimmed(user), Trimmed(password), 5000},
                     Trimmed(remoteFolder)};
    if (const Session session = OpenSession(); session != Ready) return session;
    for (const char* kind : Kinds)
        if (const std::string name = NewestWaiting(kind); !name.empty()) Client->Fetch(name, LocalFile(folder, kind));
    return Ready;
}

EXPORT int Dll_SendOrder(const char* folder, const char* order, const char* room, const char* record, int refund) {
    const Session session = OpenSession();
    if (session != Ready) return session == NoConnection ? NoServer : NotUploaded;
    Hotel_TakeLock(folder);
    const OrderResult result = Hotel_Upload(folder, Hotel_OrderLines(order, room, record, (refund & 255) == 1));
    Client->Rename("lock.on", "lock.off");
    Client.reset();
    for (const char* kind : Kinds) File_Delete(LocalFile(folder, kind) + ".tmp");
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
    if (Client->Rename("Rack.txt", "Rack.dwn") == FtpError::None && Client->Fetch("Rack.dwn", path) == FtpError::None)
        Client->Delete("Rack.dwn");
    Client.reset();
    return Ready;
}
