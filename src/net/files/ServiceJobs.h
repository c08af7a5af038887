// A till that is no server works for a service tool while it shows its start screen: files in and out, folder lists,
// remote viewing.
#pragma once

#include "core/Hook.h"
#include "core/Stringx.h"
#include "link/protocol/SessionCommands.h"

inline Hook<bool, std::optional<bool>> SwitchRemoteView; // nothing: only asks. Gives whether it runs then
inline Hook<bool, const Path&> ExportDatabase;           // into this folder

class _CPosListener {
public:
    explicit _CPosListener(uint16_t port) : Door(NetAddress{{}, port}) {}
    uint16_t Port() const { return Door.Port(); }

    // One job at most. True: whole files have come, and the tool is done with them.
    bool ServeJob();

private:
    struct Outgoing { // a file, block by block
        Buffer File, Echo;
        size_t Block = 0;
        uint32_t Crc = 0, Since = 0;
        int Sends = 0;
    };

    void Serve(const LinkFrame&);
    void Say(uint16_t command, uint32_t value = 0, std::string_view text = {});
    void Job_PutFile(const LinkFrame&);
    void Job_GetFile(const LinkFrame&);
    void Job_SendFile(bool wasHeard);
    void Job_ListFolder(const Stringx&);
    void Job_DeleteFiles(const Stringx& patterns);
    void Job_ClearReports(uint8_t kind);

    TcpListener Door;
    _CPosLink Link;
    std::optional<Outgoing> Sending;
    bool HasSession = false, HasNewFiles = false;
};
