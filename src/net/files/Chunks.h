// Files travel between tills, and to and from service tools, in numbered pieces.
#pragma once

#include "core/Stringx.h"
#include "link/protocol/SessionCommands.h"

struct FileChunk {
    Net::FileStatus Status; // More, Last or NotAvailable. A file of whole chunks ends with an empty one
    Buffer Data{};
};
FileChunk Chunk_Read(const Path&, uint32_t chunk);
bool Chunk_Write(const Path&, uint32_t chunk, Bytes); // in its place, so that one that comes twice does no harm

// What a service tool sends: the path, then the checksum of the whole file, then a piece of it.
struct PutFileRequest {
    Path File;
    uint32_t Crc;
    Bytes Data;
};
std::optional<PutFileRequest> PutFile_Read(const Net::Request<Net::PutFile>&);

enum class PutResult : char { Written = 0, NoData = 'T', NotOpened = 'F', WrongCrc = 'C' };
PutResult PutFile_Write(const Net::PutFile::Question&, const PutFileRequest&);
