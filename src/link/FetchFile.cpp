/*
 * Gets a file from the server chunk by chunk and keeps it in memory until the last one has come.
 * The callers differ in the function they give to FetchChunks, which then replaces a file or fills
 * a buffer.
 */
#include "link/FetchFile.h"

#include "core/file/File.h"
#include "data/system/SetupRecord.h"
#include "link/ServerLink.h"

namespace {

template<class F>
FetchedFile FetchChunks(F keep, Net::FileKind kind, uint32_t value, const Net::FileTransfer::Data& key = {}) {
    Buffer whole;
    for (uint16_t chunk = 0; chunk < Net::NameChunk; chunk++) {
        const auto reply = Server().Ask<Net::FileTransfer>({kind, chunk, value}, key);
        // An answer for another chunk ends the fetch like a missing one, and nothing is kept.
        if (!reply || reply->Answer.Chunk != chunk) break;
        const Net::FileStatus status = reply->Answer.Status;
        if (status != Net::FileStatus::More && status != Net::FileStatus::Last) return {status, reply->Answer.Holder};
        if (kind == Net::FileKind::Account && value == 0) return {Net::FileStatus::Last}; // it was only given back
        whole.insert(whole.end(), reply->Data.begin(), reply->Data.end());
        if (status == Net::FileStatus::More) continue;
        Server().Send<Net::FileTransfer>({kind, Net::CloseChunk, value}, key);
        // Refused can also mean that the file could not be written here.
        return {keep(whole) ? status : Net::FileStatus::Refused};
    }
    return {Net::FileStatus::NoAnswer};
}

// An older file of that name stands until all has come.
auto Into(const Path& target) {
    return [target](const Buffer& whole) { return File_Replace(target, whole); };
}

} // namespace

FetchedFile PosLink_FetchFile(const Path& target, Net::FileKind kind, uint32_t value) {
    return FetchChunks(Into(target), kind, value);
}

FetchedFile PosLink_FetchDuplicate(const Path& target, const Net::DuplicateKey& key) {
    return FetchChunks(Into(target), Net::FileKind::Duplicate, Setup().PosNumber, key);
}

Buffer PosLink_FetchData(Net::FileKind kind, uint32_t value) {
    Buffer data;
    // The lambda gives true after the comma. If the fetch fails it is not called, and data stays
    // empty.
    FetchChunks([&](const Buffer& whole) { return data = whole, true; }, kind, value);
    return data;
}
