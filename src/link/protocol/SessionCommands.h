// Commands about the link itself, about what only one till may hold, about master data and files.
#pragma once

#include "link/protocol/Codec.h"

struct ChangeEntry;

namespace Net {

struct OneNumber {
    uint32_t Value;
};

// The link

struct [[gnu::packed]] LogonReply {
    uint32_t ZNumber;
    uint16_t ListVersion;
    uint64_t Now; // yymmddhhmmss
    char Version[31];
    uint16_t Level;          // see OlderTills.h
    Any<uint32_t> Closed[3]; // months, years and shifts
    uint8_t Reserved[12];
};
static_assert(sizeof(LogonReply) == 71);

struct LogOn : NetCommand<PLK_LOGON> {
    struct Question {
        uint32_t Terminal : 8, Level : 16, : 8, Board;
    };
    using AnswerData = Maybe<LogonReply>;
};
struct LogOnBlock : Notice<PLK_LOGON_REPLY> {
    struct Question {
        uint8_t IsLast;
    };
    using Data = Block<100 * 8849>; // heads, each with a lock entry and a bill or without
};
struct EnableLink : Notice<PLK_ENABLE_LINK> {};
struct Ping : NetCommand<PLK_NEXT_STEP, PLK_NEXT_STEP_REPLY> {};
struct KeepAlive : Notice<PLK_KEEPALIVE> {};
struct KeepAliveReply : Notice<PLK_KEEPALIVE_REPLY> {
    struct Question {
        uint32_t OpenNumber, OpenKind;
    };
};
struct LogonGate : NetCommand<PLK_LOGON_GATE> {
    struct Question {
        uint8_t IsOpen;
    };
};
struct ZReportState : Notice<PLK_Z_REPORT_STATE> {
    using Question = OneNumber; // not 0: it runs
};
struct ZReportWait : Notice<PLK_Z_REPORT_WAIT> {
    using Question = OneNumber; // not 0: wait
};
struct PassOn : Notice<PLK_PASS_ON> { // the header names the till and, as its subcode, the command
    using Question = OneNumber;
};
struct PeerRecords : NetCommand<PLK_PEER_RECORDS, End> {
    struct Question {
        uint8_t Replace : 1;
    };
    using Data = Many<uint64_t, 8192>;
};
struct EmailWorker : NetCommand<PLK_EMAIL_WORKER, PLK_EMAIL_WORKER, 50> {
    using Question = OneNumber; // 1 starts it anew, else it stops
};

// Claims: all end with the connection

enum class SessionValue : uint16_t { LastBillPage, Account };
struct SetSessionValue : NetCommand<PLK_SET_SESSION_VALUE> {
    struct Question {
        SessionValue Which;
        uint16_t Value;
    };
};
struct ClaimDataTable : NetCommand<PLK_DATA_TABLE_CLAIM> {
    enum : uint16_t { Query = 254, Release = 255, Granted = 0xF000 };
    struct Question {
        uint16_t Table;
    };
    using Answer = OneNumber; // Granted, the till that has it, or to Query one bit a table
};
struct ClaimDocument : NetCommand<PLK_CLAIM, PLK_CLAIM, 38> {
    struct Question {
        uint16_t Type;
        uint8_t Terminal;
        uint32_t Number; // 0 gives the claim back
    };
    using Answer = OneNumber; // 1 granted
};
struct ClaimNumber : NetCommand<PLK_CLAIM_NUMBER> {
    struct Question {
        uint8_t Number; // 0 gives it back
    };
};

// Master data

constexpr size_t UpdateRoom = 5120;
struct DbSyncUpdate : NetCommand<PLK_DB_SYNC_UPDATE, End, 10> { // in both directions
    using Data = Block<UpdateRoom>;
};
struct DbSyncRequest
    : NetCommand<PLK_DB_SYNC_REQUEST, End, 10> { // the server's own till has written these records already
    using Data = Many<ChangeEntry, UpdateRoom / 8>;
};
struct StoreSheet : NetCommand<PLK_STORE_SHEET, PLK_STORE_SHEET, 120> { // its updates count together, with the last one
    struct Question {
        uint32_t Update, Last; // from 0
    };
    using Data = Block<UpdateRoom>;
};
struct ReloadCycle : Notice<PLK_RELOAD_CYCLE> {};
struct ChecksumList : Notice<PLK_CHECKSUM_LIST> {
    struct Question {
        uint8_t : 1, Compare : 1;
    };
    using Data = Block<PosLinkHeader::MostData>;
};
struct WaiterCode : NetCommand<PLK_WAITER_CODE> {
    enum : uint32_t { Taken, Unreadable, OfAnother, TableInUse };
    struct Question {
        uint32_t Waiter : 16, : 16, OnlyIfFree : 8;
    };
    using Data = Letters<16>; // with its zero
    using Answer = OneNumber;
};

// Files

constexpr size_t ChunkSize = 25600;
enum Chunk : uint16_t { NameChunk = 0xFFFE, CloseChunk = 0xFFFF };
enum class FileStatus : uint16_t {
    NoAnswer = 0,
    Last = 3,
    More = 6,
    Refused = 21,
    Later = 22,
    NoSuchFile = 23,
    InUse = 0xF002,
    NotAvailable = 0xF003
};
enum class FileKind : uint16_t { Reports, Account, CardLog, Dump, Clone, FiscalData, Duplicate, RoomList, Upgrade };

struct [[gnu::packed]] DuplicateKey {
    uint16_t Operator;
    char Letter;
    uint8_t Unused3;
    uint16_t Type, Unused6;
    uint32_t Number;
    uint16_t Terminal, Unused14;
};
static_assert(sizeof(DuplicateKey) == 16);

struct FileTransfer : NetCommand<PLK_FILE_TRANSFER, PLK_FILE_TRANSFER, 18> {
    struct Question {
        FileKind Job;
        uint16_t Chunk;
        uint32_t Value; // customer, card or package; else the asking till
    };
    using Data = Maybe<DuplicateKey>;
    struct Answer {
        uint32_t Chunk;
        FileStatus Status;
        uint16_t Holder; // the till that has it in use
    };
    using AnswerData = Block<ChunkSize>;
};
struct SendClone : NetCommand<PLK_CLONE_PACKAGE> {
    enum : uint32_t { First = 0, Further = 4, Close = 0xFFFF };
    struct Question {
        uint32_t Phase, Value; // the chunk's number; at Close one bit a till
    };
    using Data = Block<ChunkSize>;
};
template<uint16_t Code> struct FetchPackage : NetCommand<Code> {
    struct Question {
        uint32_t Chunk, Package;
    };
    struct Answer {
        FileStatus Status;
        uint32_t Chunk;
    };
    using AnswerData = Block<ChunkSize>;
};
using FetchClone = FetchPackage<PLK_FETCH_CLONE>;
using FetchUpgrade = FetchPackage<PLK_FETCH_UPGRADE>;
struct CloneReady : Notice<PLK_CLONE_READY> {
    static constexpr uint32_t OfClone = 4;
    struct Question {
        uint32_t Sort, Package;
    };
};
struct PutFile : NetCommand<PLK_PUT_FILE, Accepted> { // from a service tool
    struct Question {
        uint16_t Chunk, LastChunk, PathLength; // chunks count from 1
    };
    using Data = Block<2 * 65536>; // the path, the checksum of the whole file, the chunk
};

} // namespace Net
