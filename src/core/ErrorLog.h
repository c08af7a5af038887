// Where functions leave the number of their failure, beside answering false. The program's own reporter keeps the
// last one for each thread; an object may have a reporter of its own.
#pragma once

#include "core/Stringx.h"

#include <atomic>
#include <memory>
#include <span>

namespace Error {
enum Code : int {
    None = 0,
    NoHandle = -1,
    NullArgument = -2,
    BadArgument = -3,
    EventCreate = 101,
    EventSet = 102,
    EventReset = 103,
    TooManyHandles = 105,
    HandleClose = 107,
    SemaphoreCreate = 108,
    SemaphoreRelease = 109,
    ThreadStart = 201,
    ThreadTerminate = 202,
    ThreadExitCode = 203,
    ThreadPriority = 204,
    ThreadWait = 205,
    ThreadWaitTime = 206,
    TextMemory = 320,
    ClockSet = 401,
    NoSockets = 507,
    DeleteFailed = 601,
    FileNotFound = 602,
    AccessDenied = 603,
    CopyFailed = 604,
    CopyTargetExists = 605,
    InvalidName = 606,
    PathNotFound = 607,
    SearchFailed = 608,
    FolderCreate = 609,
    TreeDelete = 610,
    FolderUnreadable = 611,
    MoveFailed = 612,
    MoveNoSource = 613,
    MoveTargetExists = 614,
    NothingFound = 615,
    FolderMoveTargetExists = 624,
    FolderMoveFailed = 625,
    FolderMoveNoSource = 626,
    TreeProtected = 628
};
}

class _CFile;

class CErrorLog {
public:
    struct Message {
        const char* Text;
        int Code;
    };

    CErrorLog();
    ~CErrorLog();

    bool Report(int code); // false, so that a failing function can answer with it
    int ReportCode(int code);
    int LastCode() const;

    // The file gets an entry for each report while it is open.
    bool Setup(const Path& file, bool withTime, bool named, const Stringx& context = "");
    bool Open();
    void Close();
    void SetMessages(std::span<const Message> messages) { Messages = messages; }

private:
    Stringx Entry() const;

    std::atomic<int> Last = 0;
    std::span<const Message> Messages;
    Path File;
    Stringx Context;
    bool WithTime = false, Named = false;
    std::unique_ptr<_CFile> Log;
};

CErrorLog& ErrorLog(); // the program's own
