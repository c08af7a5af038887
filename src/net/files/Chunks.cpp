#include "net/files/Chunks.h"

#include "core/file/File.h"
#include "net/files/ToolPaths.h"
#include "platform/DiskFile.h"

FileChunk Chunk_Read(const Path& path, uint32_t chunk) {
    _CFile file;
    Buffer data(Net::ChunkSize);
    uint32_t count = 0;
    if (!file.Open(path, ReadOnly | ShareAll)) return {Net::FileStatus::NotAvailable};
    if (!file.Seek(int64_t{chunk} * int64_t{Net::ChunkSize})) return {Net::FileStatus::Last};
    if (!file.Read(data, count)) return {Net::FileStatus::NotAvailable};
    data.resize(count);
    return {count == Net::ChunkSize ? Net::FileStatus::More : Net::FileStatus::Last, data};
}

bool Chunk_Write(const Path& path, uint32_t chunk, Bytes data) {
    if (chunk == 0) return File_Replace(path, data);
    const int64_t place = int64_t{chunk} * int64_t{Net::ChunkSize};
    if (File_GetSize(path) < place) return false;
    const OpenedFile file(path.View(), WriteOnly | ShareAll);
    return file && file.Write(data, place) && file.Flush();
}

std::optional<PutFileRequest> PutFile_Read(const Net::Request<Net::PutFile>& request) {
    Bytes rest = request.Data;
    const size_t length = request.Question.PathLength;
    if (length == 0 || length > rest.size()) return std::nullopt;
    PutFileRequest put{Path(std::string(rest.begin(), rest.begin() + static_cast<ptrdiff_t>(length))), 0, {}};
    put.Data = rest.subspan(length);
    return Net::TakeFrom(put.Data, put.Crc) ? std::optional(put) : std::nullopt;
}

PutResult PutFile_Write(const Net::PutFile::Question& piece, const PutFileRequest& put) {
    if (!Tool_MayWrite(put.File)) return PutResult::NotOpened;
    if (!(piece.Chunk == 1 ? File_Replace(put.File, put.Data) : File_Append(put.File, put.Data)))
        return PutResult::NotOpened;
    if (piece.Chunk != piece.LastChunk) return PutResult::Written;
    const auto whole = File_Read(put.File);
    return whole && Crc32_Update(*whole, 0) == put.Crc ? PutResult::Written : PutResult::WrongCrc;
}
