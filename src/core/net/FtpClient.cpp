#include "core/net/FtpClient.h"

#include "core/file/File.h"
#include "platform/Paths.h"
#include "platform/Trouble.h"
#include "platform/Volumes.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <optional>
#include <span>

#include <curl/curl.h>

// What flows during one request. Without a file it is a listing, or nothing.
struct FtpClient::Transfer {
    _CFile* File = nullptr;
    int64_t SendSize = -1; // not -1: the file goes to the server
    const Progress* Tell = nullptr;
    std::string* Text = nullptr; // takes a listing
    uint64_t Room = 0;           // for what comes into the file

    static size_t Write(char* bytes, size_t size, size_t count, void* transfer) {
        auto& self = *static_cast<Transfer*>(transfer);
        constexpr size_t longestListing = 4 << 20; // a server that lists without end would take all memory
        if (self.Text && self.Text->append(bytes, size * count).size() > longestListing) return 0;
        if (!self.File || size * count == 0) return size * count;
        if (size * count > self.Room) return 0;
        self.Room -= size * count;
        return self.File->Write({reinterpret_cast<uint8_t*>(bytes), size * count}) ? size * count : 0;
    }
    static size_t Read(char* room, size_t size, size_t count, void* transfer) {
        uint32_t done = 0;
        static_cast<Transfer*>(transfer)->File->Read({reinterpret_cast<uint8_t*>(room), size * count}, done);
        return done;
    }
    static int Watch(void* transfer, curl_off_t toCome, curl_off_t here, curl_off_t toGo, curl_off_t gone) {
        const auto& self = *static_cast<Transfer*>(transfer);
        const curl_off_t total = std::max(toCome, toGo), done = std::max(here, gone);
        const bool goesOn =
            !self.Tell || !*self.Tell || (*self.Tell)(total > 0 ? static_cast<int>(done * 100 / total) : 0);
        return goesOn && !(FtpGivesUp && FtpGivesUp()) ? 0 : 1;
    }
};

static bool IsLost(int result) {
    return result == CURLE_COULDNT_CONNECT || result == CURLE_OPERATION_TIMEDOUT || result == CURLE_SEND_ERROR ||
           result == CURLE_RECV_ERROR || result == CURLE_GOT_NOTHING;
}

static FtpError ErrorOf(int result, FtpError failure) {
    if (result == CURLE_ABORTED_BY_CALLBACK) return FtpError::GivenUp;
    return result == CURLE_OK ? FtpError::None : IsLost(result) ? FtpError::ConnectionLost : failure;
}

// A line end in a name would begin a command of its own.
static bool IsName(const std::string& name) {
    return !name.empty() &&
           std::none_of(name.begin(), name.end(), [](unsigned char c) { return c < ' ' || c == 0x7F; });
}

FtpClient::FtpClient() {
    static const bool ready = curl_global_init(CURL_GLOBAL_DEFAULT) == CURLE_OK;
    Curl = ready ? curl_easy_init() : nullptr;
    Connections = ready ? curl_multi_init() : nullptr;
}

FtpClient::~FtpClient() {
    curl_easy_cleanup(Curl);
    curl_multi_cleanup(Connections);
}

// As curl_easy_perform, which sleeps for a second before each data connection.
static CURLcode RunRequest(CURL* request, CURLM* connections) {
    curl_multi_add_handle(connections, request);
    for (int running = 1; running > 0;) {
        constexpr int nap = 10;
        if (curl_multi_perform(connections, &running) != CURLM_OK) break;
        if (running > 0) curl_multi_poll(connections, nullptr, 0, nap, nullptr);
    }
    int left = 0;
    const CURLMsg* const message = curl_multi_info_read(connections, &left);
    const CURLcode result = message ? message->data.result : CURLE_FAILED_INIT;
    curl_multi_remove_handle(connections, request);
    return result;
}

std::string FtpClient::Url(const std::string& path) const {
    std::string url = "ftp://" + Account.Host + ":" + std::to_string(Account.Port) + "/";
    for (size_t at = 0; at < path.size();) {
        const size_t end = std::min(path.find('/', at), path.size());
        char* const part = end > at ? curl_easy_escape(Curl, path.data() + at, static_cast<int>(end - at)) : nullptr;
        if (part) url += part;
        if (end < path.size()) url += '/';
        curl_free(part);
        at = end + 1;
    }
    return url;
}

int FtpClient::Perform(const std::string& path, Transfer* transfer, const std::vector<std::string>& commands) {
    curl_slist* list = nullptr;
    for (const std::string& command : commands) list = curl_slist_append(list, command.c_str());
    Transfer nothing;
    Transfer& data = transfer ? *transfer : nothing;
    const auto set = [&](CURLoption option, auto value) { curl_easy_setopt(Curl, option, value); };

    curl_easy_reset(Curl); // keeps the connection
    const std::string url = Url(path);
    set(CURLOPT_URL, url.c_str());
    set(CURLOPT_PROTOCOLS_STR, "ftp");
    set(CURLOPT_USERNAME, Account.User.c_str());
    set(CURLOPT_PASSWORD, Account.Password.c_str());
    set(CURLOPT_CONNECTTIMEOUT_MS, static_cast<long>(Account.ConnectMs));
    set(CURLOPT_SERVER_RESPONSE_TIMEOUT, 15L); // the answer to the end of a file may take a minute
    set(CURLOPT_LOW_SPEED_LIMIT, 1L);          // a server that falls silent for so many seconds is gone
    set(CURLOPT_LOW_SPEED_TIME, 30L);
    set(CURLOPT_NOSIGNAL, 1L);
    if (!Account.Passive) set(CURLOPT_FTPPORT, "-");
    set(CURLOPT_QUOTE, list);
    set(CURLOPT_NOBODY, transfer ? 0L : 1L);
    set(CURLOPT_WRITEFUNCTION, Transfer::Write);
    set(CURLOPT_WRITEDATA, &data);
    set(CURLOPT_XFERINFOFUNCTION, Transfer::Watch);
    set(CURLOPT_XFERINFODATA, &data);
    set(CURLOPT_NOPROGRESS, 0L);
    if (data.SendSize >= 0) {
        set(CURLOPT_UPLOAD, 1L);
        set(CURLOPT_READFUNCTION, Transfer::Read);
        set(CURLOPT_READDATA, &data);
        set(CURLOPT_INFILESIZE_LARGE, static_cast<curl_off_t>(data.SendSize));
    }
    const CURLcode result = RunRequest(Curl, Connections);
    curl_slist_free_all(list);
    return result;
}

// After a time-out: was there a server at all?
static bool HasAnswered(CURL* request) {
    curl_off_t connectedAfter = 0;
    curl_easy_getinfo(request, CURLINFO_CONNECT_TIME_T, &connectedAfter);
    return connectedAfter > 0;
}

FtpError FtpClient::Connect(const FtpAccount& account) {
    const FtpError error = LogIn(account);
    if (error == FtpError::LogInRefused) LastTrouble = Trouble::LogInRefused;
    if (error == FtpError::NoServer || error == FtpError::UnknownHost) LastTrouble = Trouble::NoServer;
    return error;
}

FtpError FtpClient::LogIn(const FtpAccount& account) {
    Disconnect();
    if (!Curl || !Connections) return FtpError::NoServer;
    Account = account;
    switch (Perform("")) {
    case CURLE_OK: break;
    case CURLE_COULDNT_RESOLVE_HOST:
    case CURLE_URL_MALFORMAT: return FtpError::UnknownHost;
    case CURLE_ABORTED_BY_CALLBACK: return FtpError::GivenUp;
    case CURLE_LOGIN_DENIED: return FtpError::LogInRefused;
    case CURLE_OPERATION_TIMEDOUT: return HasAnswered(Curl) ? FtpError::TimedOut : FtpError::NoServer;
    default: return FtpError::NoServer;
    }
    const char* entry = nullptr;
    curl_easy_getinfo(Curl, CURLINFO_FTP_ENTRY_PATH, &entry);
    Home = entry ? entry : "";
    if (!Home.ends_with('/')) Home += '/';
    Connected = true;
    return FtpError::None;
}

void FtpClient::Disconnect() {
    if (!Connected) return;
    curl_multi_cleanup(Connections);
    Connections = curl_multi_init();
    Folder.clear();
    Connected = false;
}

// A server closes an idle connection: the second try makes a new one.
FtpError FtpClient::Wake() {
    if (!Connected) return FtpError::NotConnected;
    int result = Perform(Folder);
    if (result != CURLE_OK && result != CURLE_ABORTED_BY_CALLBACK) result = Perform(Folder);
    if (result == CURLE_ABORTED_BY_CALLBACK) Disconnect(); // whatever was to follow
    return ErrorOf(result, FtpError::ConnectionLost);
}

bool FtpClient::IsAlive() { return Wake() == FtpError::None; }

FtpError FtpClient::Enter(const std::string& folder) {
    if (const FtpError asleep = Wake(); asleep != FtpError::None) return asleep;
    if (folder == "//") {
        Folder.clear();
        return FtpError::None;
    }
    if (!IsName(folder)) return FtpError::FolderNotEntered;
    const std::string next = Folder + folder + "/";
    const FtpError error = ErrorOf(Perform(next), FtpError::FolderNotEntered);
    if (error == FtpError::None) Folder = next;
    return error;
}

// Commands run before the folder is entered, so they name whole paths.
FtpError FtpClient::Command(const std::vector<std::string>& words, const std::vector<std::string>& names,
                            FtpError failure) {
    if (const FtpError asleep = Wake(); asleep != FtpError::None) return asleep;
    if (!std::all_of(names.begin(), names.end(), IsName)) return failure;
    std::vector<std::string> commands;
    for (size_t i = 0; i < words.size(); i++) commands.push_back(words[i] + " " + Home + Folder + names[i]);
    return ErrorOf(Perform("", nullptr, commands), failure);
}

FtpError FtpClient::MakeFolder(const std::string& name) { return Command({"MKD"}, {name}, FtpError::FolderNotMade); }
FtpError FtpClient::Delete(const std::string& name) { return Command({"DELE"}, {name}, FtpError::NotDeleted); }
FtpError FtpClient::Rename(const std::string& from, const std::string& to) {
    return Command({"RNFR", "RNTO"}, {from, to}, FtpError::NotRenamed);
}

// The rest of a line behind its first words, which are put into "words".
static std::string_view AfterWords(std::string_view line, std::span<std::string_view> words) {
    for (std::string_view& word : words) {
        line.remove_prefix(std::min(line.find_first_not_of(' '), line.size()));
        word = line.substr(0, line.find(' '));
        line.remove_prefix(word.size());
    }
    line.remove_prefix(std::min(line.find_first_not_of(' '), line.size()));
    return line;
}

// "-rw-r--r-- 1 shop shop 1200 Jan 01 12:00 name", or as other systems say it: "01-31-26  12:00PM  1200 name"
static std::optional<FtpEntry> EntryOf(std::string_view line) {
    if (line.empty()) return {};
    const bool isUnix = line[0] < '0' || line[0] > '9';
    std::array<std::string_view, 8> words;
    const std::string_view name = AfterWords(line, std::span(words).first(isUnix ? 8 : 3));
    const std::string_view size = words[isUnix ? 4 : 2];
    if (name.empty() || name == "." || name == "..") return {};
    FtpEntry entry{.Name = name, .Size = 0, .IsFolder = isUnix ? line[0] == 'd' : size == "<DIR>"};
    std::from_chars(size.data(), size.data() + size.size(), entry.Size);
    return entry;
}

FtpError FtpClient::List(const char* pattern, std::vector<FtpEntry>& entries) {
    entries.clear();
    if (const FtpError asleep = Wake(); asleep != FtpError::None) return asleep;
    std::string text;
    Transfer listing{.Text = &text};
    if (const int result = Perform(Folder, &listing); result != CURLE_OK) return ErrorOf(result, FtpError::ListFailed);
    const Stringx wanted = Name_Folded(pattern && std::string_view(pattern) != "*.*" ? pattern : "*");
    for (size_t at = 0; at < text.size();) {
        const size_t end = std::min(text.find('\n', at), text.size());
        const auto entry = EntryOf(std::string_view(text).substr(at, end - at - (end > at && text[end - 1] == '\r')));
        if (entry && Stringx(Name_Folded(entry->Name.View())).MatchWildcard(wanted.CStr())) entries.push_back(*entry);
        at = end + 1;
    }
    return entries.empty() ? FtpError::NothingMatches : FtpError::None;
}

FtpError FtpClient::Fetch(const std::string& name, const Path& to, const Progress& progress) {
    if (const FtpError asleep = Wake(); asleep != FtpError::None) return asleep;
    const Path part = to + ".part";
    _CFile file;
    if (!IsName(name) || !file.Open(part, Create | Truncate | WriteOnly)) return FtpError::FetchFailed;
    // A server that sends without end must leave room for the sales.
    Transfer transfer{.File = &file, .Tell = &progress, .Room = Volumes_FreeAt(part.View()) / 2};
    const int result = Perform(Folder + name, &transfer);
    const bool isHere = result == CURLE_OK && file.Flush();
    if (file.Close() && isHere && File_Move(part, to)) return FtpError::None;
    File_Delete(part);
    return isHere ? FtpError::FetchFailed : ErrorOf(result, FtpError::FetchFailed);
}

FtpError FtpClient::Send(const Path& from, const std::string& name, const Progress& progress) {
    if (const FtpError asleep = Wake(); asleep != FtpError::None) return asleep;
    _CFile file;
    uint64_t size = 0;
    if (!IsName(name) || !file.Open(from, ReadOnly | ShareAll) || !file.GetSize(size)) return FtpError::SendFailed;
    Transfer transfer{.File = &file, .SendSize = static_cast<int64_t>(size), .Tell = &progress};
    const FtpError error = ErrorOf(Perform(Folder + name, &transfer), FtpError::SendFailed);
    uint32_t gone = 0; // nothing: an older file of this name still stands there
    if (error != FtpError::None && file.Tell(gone) && gone) Delete(name); // a full disk ends the connection, too
    return error;
}
