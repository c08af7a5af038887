// A service tool at a till that is no server.
#include "net/files/ServiceJobs.h"

#include "TestRoot.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "net/Wire.h"

namespace {

struct ServiceTool : testing::Test {
    ServiceTool() {
        FS_CreateFolder(DataRoot());
        Tool.Attach(TcpStream::Connect(Loopback(Listener.Port()), WireMs));
    }

    LinkFrame Ask(uint16_t job, std::string_view data, uint32_t first = 0, uint32_t second = 0) {
        Tool.Say(job, 0, first, second, {data.begin(), data.end()});
        for (const uint32_t since = Ticks_Now(); !Tool.HasFrame() && Ticks_Now() - since < WireMs;)
            HasNewFiles |= Listener.ServeJob();
        return Tool.Poll().value_or(LinkFrame{});
    }

    TestRoot Root;
    _CPosListener Listener{0};
    Wire Tool;
    bool HasNewFiles = false;
};

constexpr uint16_t PutFile = 12288, GetFile = 12289, DeleteFiles = 12292;
constexpr uint32_t OnlyChunk = 0x10001;

TEST_F(ServiceTool, PutsAFileAndGetsItBack) {
    EXPECT_EQ(Ask(PutFile,
                  "\\a.txt\xD0\x98\x65\xCA"
                  "abd",
                  OnlyChunk, 6)
                  .Head.Command,
              Net::Refused);
    EXPECT_FALSE(HasNewFiles);
    EXPECT_EQ(Ask(PutFile,
                  "\\a.txt\xD0\x98\x65\xCA"
                  "abc",
                  OnlyChunk, 6)
                  .Head.Command,
              Net::Accepted);
    EXPECT_TRUE(HasNewFiles);
    const LinkFrame block = Ask(GetFile, "\\a.txt", 6);
    EXPECT_EQ(+block.Head.Param1, OnlyChunk);
    EXPECT_EQ(std::string(block.Data.begin(), block.Data.end()), "\xD0\x98\x65\xCA"
                                                                 "abc");
}

TEST_F(ServiceTool, LengthsThatPointPastTheDataAreRefused) {
    EXPECT_EQ(Ask(PutFile, "\\a", OnlyChunk, 600).Head.Command, Net::Refused);
    EXPECT_EQ(Ask(GetFile, "\\a", 0xFFFFFFFF).Head.Command, Net::Refused);
    EXPECT_EQ(Ask(DeleteFiles, "").Head.Command, Net::Accepted);
}

} // namespace
