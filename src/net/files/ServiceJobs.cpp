#include "net/files/ServiceJobs.h"

#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "core/file/Folder.h"
#include "core/store/PageStore.h"
#include "data/store/DatabaseBackup.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "journal/Journal.h"
#include "link/protocol/Addresses.h"
#include "link/protocol/Admission.h"
#include "net/files/Chunks.h"
#include "net/files/ToolPaths.h"
#include "platform/Thread.h"
#include "reports/closing/ZClosing.h"

namespace {

enum GetFileFault : uint32_t { NotHeard = 2, NotOpened = 3 };

constexpr size_t ServiceBlock = 65535;
constexpr uint32_t HearMs = 10'000;
constexpr int MostSends = 5;

Stringx TextIn(Bytes data) { return std::string(data.begin(), std::ranges::find(data, 0)); }

Path PlaceOf(const Stringx& path, bool takesMark) {
    if (takesMark && path[0] == '&') return path.Mid(1);
    return path[0] == '\\' ? DataRoot() + path.View() : path;
}

Path Job_SpecialFolder(int type) {
    if (type == 1) return PageStore_Path(static_cast<uint8_t>(Journal::Training)).FolderPart();
    return DataFolder(type == 0 ? DataFolders::Journal : DataFolders::Export);
}

} // namespace

void _CPosListener::Say(uint16_t command, uint32_t value, std::string_view text) {
    Link.SendFrame({{.Terminal = 255, .Node = PosLink_OwnNode(), .Command = command, .Param1 = value},
                    {text.begin(), text.end()}});
}

void _CPosListener::Job_PutFile(const LinkFrame& frame) {
    const auto request = Net::RequestOf<Net::PutFile>(frame);
    auto put = request ? PutFile_Read(*request) : std::nullopt;
    if (put) put->File = PlaceOf(put->File, false);
    const PutResult result = put ? PutFile_Write(request->Question, *put) : PutResult::NoData;
    if (result != PutResult::Written) return Say(Net::Refused, static_cast<uint32_t>(result));
    HasNewFiles |= request->Question.Chunk == request->Question.LastChunk;
    Say(Net::Accepted);
}

void _CPosListener::Job_GetFile(const LinkFrame& frame) {
    const size_t pathLength = frame.Head.Param1 & 0xFFFF, echoLength = frame.Head.Param1 >> 16;
    const Bytes data = frame.Data;
    if (pathLength == 0 || pathLength + echoLength > data.size()) return Say(Net::Refused, NotHeard);
    const Path path = PlaceOf(TextIn(data.first(pathLength)), true);
    auto file = Tool_MayRead(path) ? File_Read(path) : std::nullopt;
    if (!file) return Say(Net::Refused, NotOpened);
    const Bytes echo = data.subspan(pathLength, echoLength);
    Sending = {std::move(*file), {echo.begin(), echo.end()}};
    Job_SendFile(false);
}

void _CPosListener::Job_SendFile(bool wasHeard) {
    Outgoing& out = *Sending;
    const size_t blocks = (out.File.size() + ServiceBlock - 1) / ServiceBlock;
    if (wasHeard) {
        out.Block++;
        out.Sends = 0;
    }
    if (out.Block == blocks || out.Sends == MostSends) {
        if (out.Block != blocks) Say(Net::Refused, NotHeard);
        return Sending.reset();
    }
    const size_t at = out.Block * ServiceBlock;
    const Bytes block = Bytes(out.File).subspan(at, std::min(ServiceBlock, out.File.size() - at));
    if (out.Sends++ == 0) out.Crc = Crc32_Update(block, out.Crc);
    LinkFrame frame{{.Terminal = 255, .Node = PosLink_OwnNode(), .Command = PLK_FILE_BLOCK}, out.Echo};
    frame.Head.Param1 = static_cast<uint32_t>((out.Block + 1) | blocks << 16);
    frame.Head.Param2 = static_cast<uint32_t>(out.Echo.size());
    Net::Pack(frame.Data, out.Crc);
    frame.Data.insert(frame.Data.end(), block.begin(), block.end());
    Link.SendFrame(frame);
    out.Since = Ticks_Now();
}

void _CPosListener::Job_ListFolder(const Stringx& asked) {
    const bool isSpecial = asked[0] == '^';
    const int type = isSpecial ? asked.ToLong(1) : 0;
    const Path folder = isSpecial ? Job_SpecialFolder(type) : PlaceOf(asked, false);
    if (!Tool_MayRead(folder)) return Say(PLK_FOLDER_LIST);
    std::string text;
    if (isSpecial) text.append(type == 1 ? "^&" : "^").append(folder.View()).append("^");
    for (const FolderEntry& entry : Folder_Entries(folder + "\\*.*", Look::Folders))
        text.append("+").append(entry.Name.View()).append(";");
    for (FolderEntry entry : Folder_Entries(folder + "\\*.*", Look::Files)) {
        entry.Name.MakeLower();
        text.append(entry.Name.View()).append(";");
    }
    Say(PLK_FOLDER_LIST, 0, text);
}

void _CPosListener::Job_DeleteFiles(const Stringx& patterns) {
    std::string left;
    bool hasLostArchive = false;
    for (const Stringx& pattern : patterns.Split(';', true)) {
        if (pattern.IsEmpty()) continue;
        std::vector<FolderEntry> files = Folder_Entries(PlaceOf(pattern, true), Look::Files);
        std::erase_if(files, [](const FolderEntry& file) { return !Tool_MayRead(file.Full()); });
        if (files.empty()) left.append(pattern.View()).append(";");
        for (const FolderEntry& file : files) {
            if (!Tool_MayDelete(file.Full()) || !File_Delete(file.Full()))
                left.append(file.Full().View()).append(";");
            else
                hasLostArchive |= file.Full().MatchWildcard("*EJ*.qgz");
        }
    }
    Say(Net::Accepted, 0, left);
    if (hasLostArchive && SystemData_Get().DatabaseModified) Database_BackupToCard(0);
}

void _CPosListener::Job_ClearReports(uint8_t kind) {
    const auto isClosed = [kind] { // its report stays in the archive
        ZClosing closing({.Operator = 0, .Training = kind != 1, .Prints = false});
        return closing.Print() == ZResult::Done && closing.Close() == ZResult::Done;
    };
    Say(Setup().JournalKind != JournalType::Main || isClosed() ? Net::Accepted : Net::Refused);
}

void _CPosListener::Serve(const LinkFrame& frame) {
    const auto value = static_cast<uint8_t>(frame.Head.Param1);
    const auto sayView = [&](std::optional<bool> on) { Say(Net::Accepted, 0, SwitchRemoteView(on) ? "1" : "0"); };
    if (Sending) return Job_SendFile(frame.Head.Command == Net::Accepted);
    switch (frame.Head.Command) {
    case PLK_PUT_FILE: return Job_PutFile(frame);
    case PLK_GET_FILE: return Job_GetFile(frame);
    case PLK_LIST_FOLDER: return Job_ListFolder(TextIn(frame.Data));
    case PLK_DELETE_FILES: return Job_DeleteFiles(TextIn(frame.Data));
    case PLK_REMOTE_VIEW_STATE: return sayView(std::nullopt);
    case PLK_REMOTE_VIEW: return sayView(value == 1);
    case PLK_RECEIVE_DATA: return Say(Net::Accepted);
    case PLK_CLEAR_REPORTS: return Job_ClearReports(value);
    case PLK_SESSION:
        Say(Net::Accepted);
        HasSession = value != 0;
        if (HasSession) ExportDatabase(DataFolder(DataFolders::Export) + "\\");
        return;
    case Net::Accepted: return; // of a folder list
    default: return Say(PLK_UNKNOWN_JOB);
    }
}

bool _CPosListener::ServeJob() {
    const bool isConnected = Link.IsConnected();
    if (const auto frame = Link.Poll()) {
        Serve(*frame);
    } else if (!isConnected) {
        Link.Attach(Door.Accept());
        if (Link.IsConnected() && !PosLink_AdmitsTool(Link.Peer())) Link.Close();
        Sending.reset();
        HasSession = false;
    } else if (Sending && Ticks_Now() - Sending->Since > HearMs) {
        Job_SendFile(false);
    }
    return !HasSession && std::exchange(HasNewFiles, false);
}
