// A service tool at a till that is no server.
#include "net/files/ServiceJobs.h"

#include "Files.h"
#include "Shop.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "link/Wire.h"
#include "platform/Registry.h"
#include "platform/Secrets.h"

namespace {

// Both ends run in one thread: the tool sends a frame, and the listener works only while Ask calls
// ServeJob. Port 0 leaves the choice to the system, so the tool asks the listener for its port.
struct ServiceTool : testing::Test {
    ServiceTool() {
        Registry_Write("Comm\\PosLink", "ServicePeers", "127.0.0.1");
        Tool.Attach(TcpStream::Connect(Loopback(Listener.Port()), WireMs));
    }

    // Serves jobs until a frame is back or the time is up; in the latter case the result has
    // command 0. For jobs on files, first or second tells how many bytes of the data are the path.
    LinkFrame Ask(uint16_t job, std::string_view data, uint32_t first = 0, uint32_t second = 0) {
        Tool.Say(job, 0, first, second, {data.begin(), data.end()});
        for (const uint32_t since = Ticks_Now(); !Tool.HasFrame() && Ticks_Now() - since < WireMs;)
            HasNewFiles |= Listener.ServeJob();
        return Tool.Poll().value_or(LinkFrame{});
    }

    Shop Till;
    _CPosListener Listener{0};
    Wire Tool;
    // Gathers what ServeJob reports over a whole test and is not reset between jobs.
    bool HasNewFiles = false;
};

constexpr uint16_t PutJob = 12288, GetFile = 12289, ListFolder = 12290, DeleteFiles = 12292;
// The upper half is the number of blocks and the lower half the one at hand, counted from 1: here
// 1 of 1.
constexpr uint32_t OnlyChunk = 0x10001;

TEST_F(ServiceTool, PutsAFileAndGetsItBack) {
    // Behind the six letters of the path come four bytes that must fit the contents: they do for
    // abc and not for abd. The literal is split because a hex escape would swallow the letters a
    // and b as further digits.
    EXPECT_EQ(Ask(PutJob,
                  "\\a.txt\xD0\x98\x65\xCA"
                  "abd",
                  OnlyChunk, 6)
                  .Head.Command,
              Net::Refused);
    EXPECT_FALSE(HasNewFiles);
    EXPECT_EQ(Ask(PutJob,
                  "\\a.txt\xD0\x98\x65\xCA"
                  "abc",
                  OnlyChunk, 6)
                  .Head.Command,
              Net::Accepted);
    EXPECT_TRUE(HasNewFiles);
    // The block starts with the same four bytes that came with the file.
    const LinkFrame block = Ask(GetFile, "\\a.txt", 6);
    EXPECT_EQ(+block.Head.Param1, OnlyChunk);
    EXPECT_EQ(std::string(block.Data.begin(), block.Data.end()), "\xD0\x98\x65\xCA"
                                                                 "abc");
}

TEST_F(ServiceTool, ListsFetchesAndDeletesExports) {
    constexpr uint16_t fileBlock = 4106, unknownJob = 8;
    const auto text = [](const LinkFrame& frame) { return std::string(frame.Data.begin(), frame.Data.end()); };
    const Path folder = DataFolder(DataFolders::Export);
    // 131'071 is 2 * 65'535 + 1, so the file takes two full blocks and a third with a single byte.
    PutFile(folder + "\\Big.TMP", std::string(131'071, 'x'));
    PutFile(folder + "\\Old\\a.txt");
    EXPECT_EQ(text(Ask(ListFolder, "^2")), "^\\Flash Disk\\Q7R\\Dati\\Export^+Old;big.tmp;");

    const std::string_view path = "\\Dati\\Export\\big.tmp";
    EXPECT_EQ(+Ask(GetFile, path, path.size()).Head.Param1, 0x30001u);
    // Refused asks for the same block again and Accepted for the next one. The sizes include the
    // four bytes ahead of the contents.
    EXPECT_EQ(+Ask(Net::Refused, "").Head.Param1, 0x30001u) << "once more";
    EXPECT_EQ(Ask(Net::Accepted, "").Data.size(), 4 + 65'535u);
    const LinkFrame last = Ask(Net::Accepted, "");
    EXPECT_EQ(std::pair(+last.Head.Command, last.Data.size()), std::pair(+fileBlock, size_t{4 + 1}));
    // Ends the transfer. Nothing comes back after the last block, so Ask would wait in vain.
    Tool.Say(Net::Accepted, 0);

    // The answer lists the names that could not be deleted; the pattern matched and is not among
    // them.
    EXPECT_EQ(text(Ask(DeleteFiles, "\\Dati\\Export\\*.tmp;\\none.txt")), "\\none.txt;");
    EXPECT_FALSE(File_Exists(folder + "\\Big.TMP"));
    EXPECT_EQ(+Ask(12297, "").Head.Command, unknownJob);
}

TEST_F(ServiceTool, GetsNoSecretAndChangesNothingThatRunsOrIsSigned) {
    using namespace std::string_literals;
    ASSERT_TRUE(Secret_Make("key", "secret"));
    PutFile("\\Flash Disk\\job.ftp", "PASSWORD=right");
    // Upward steps, either kind of slash and another case must not lead to files outside the data
    // folder.
    for (const std::string path : {"&\\host\\secrets\\key", "\\..\\..\\HOST/secrets/key", "\\..\\job.ftp"})
        EXPECT_EQ(Ask(GetFile, path, static_cast<uint32_t>(path.size())).Head.Command, Net::Refused) << path;
    EXPECT_TRUE(Ask(ListFolder, "host\\secrets").Data.empty());

    for (const std::string& name : {"\\..\\..\\host\\ports.txt"s, "\\Device\\Hotel\\001_x.DLL"s,
                                    "\\Dll\\PackageKey.pem"s, "\\Dati\\..\\nf525\\NFData\\rows.csv"s, "\\Q7R.exe"s}) {
        const Path file = DataRoot() + name;
        PutFile(file, "ours");
        // The second form hides the real ending behind a zero byte. The s suffix keeps that byte
        // and what follows it in the string, and the size sent counts it too.
        for (const std::string& path : {name, name + "\0.txt"s})
            Ask(PutJob, path + "\0\0\0\0theirs"s, OnlyChunk, static_cast<uint32_t>(path.size()));
        // A name in the answer means that the file was left alone.
        EXPECT_FALSE(Ask(DeleteFiles, name).Data.empty());
        EXPECT_EQ(FileText(file), "ours") << name;
    }
    EXPECT_EQ(Ask(PutJob, "\\..\\x.On\0\0\0\0"s, OnlyChunk, 8).Head.Command, Net::Refused) << "a switch";
}

TEST_F(ServiceTool, IsSentAwayWhenTheRegistryNamesOthers) {
    Registry_Write("Comm\\PosLink", "ServicePeers", "192.168.1.7");
    // The tool is already connected when the entry changes, so the listener has to run before the
    // link is closed.
    for (const uint32_t since = Ticks_Now(); Tool.IsConnected() && Ticks_Now() - since < WireMs;) Listener.ServeJob();
    EXPECT_FALSE(Tool.IsConnected());
}

TEST_F(ServiceTool, LengthsThatPointPastTheDataAreRefused) {
    // The path is said to be 600 bytes long, but the data has 2. The next length is the largest
    // that fits 32 bits, so adding to it would wrap.
    EXPECT_EQ(Ask(PutJob, "\\a", OnlyChunk, 600).Head.Command, Net::Refused);
    EXPECT_EQ(Ask(GetFile, "\\a", 0xFFFFFFFF).Head.Command, Net::Refused);
    EXPECT_EQ(Ask(DeleteFiles, "").Head.Command, Net::Accepted);
}

} // namespace
