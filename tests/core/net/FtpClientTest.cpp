#include "core/net/FtpClient.h"

#include "FakeFtp.h"
#include "TestRoot.h"
#include "core/file/File.h"
#include "platform/Socket.h"
#include "platform/Thread.h"

#include <gtest/gtest.h>

#include <sys/socket.h>

namespace {

class FtpClientTest : public testing::Test {
protected:
    FtpAccount Account() const {
        return {.Host = "127.0.0.1", .Port = Server.Port(), .User = "till", .Password = "right"};
    }
    static std::string Local(const char* path) {
        const auto bytes = File_Read(path);
        return bytes ? std::string(bytes->begin(), bytes->end()) : "(missing)";
    }

    TestRoot Root;
    FakeFtp Server;
    FtpClient Client;
};

TEST_F(FtpClientTest, TellsWhyItCannotConnect) {
    FtpAccount wrong = Account();
    wrong.Password = "wrong";
    EXPECT_EQ(Client.Connect(wrong), FtpError::LogInRefused);
    wrong.Host = "no such host.invalid";
    EXPECT_EQ(Client.Connect(wrong), FtpError::UnknownHost);
    wrong = Account();
    wrong.Port = 1;
    EXPECT_EQ(Client.Connect(wrong), FtpError::NoServer);
    std::vector<FtpEntry> entries;
    EXPECT_EQ(Client.List("*", entries), FtpError::NotConnected);
}

TEST_F(FtpClientTest, NobodyAtTheAddressIsNoSlowServer) {
    const int deaf = Socket_Listen({{127, 0, 0, 1}, 0});
    ASSERT_EQ(listen(deaf, 0), 0); // room for one caller: all others get no answer
    const int first = Socket_Connect(Socket_Local(deaf));
    ASSERT_TRUE(Socket_Wait(first, SocketReady::ToWrite, 20'000));
    FtpAccount nobody = Account();
    nobody.Port = Socket_Local(deaf).Port;
    nobody.ConnectMs = 100;
    EXPECT_EQ(Client.Connect(nobody), FtpError::NoServer);
    Socket_Close(first);
    Socket_Close(deaf);
}

TEST_F(FtpClientTest, ASilentServerCanBeLeft) {
    const TcpListener silent({{127, 0, 0, 1}, 0});
    FtpAccount account = Account();
    account.Port = silent.Port();
    FtpGivesUp = [] { return true; };
    const uint32_t start = Ticks_Now();
    EXPECT_EQ(Client.Connect(account), FtpError::GivenUp);
    FtpGivesUp = nullptr;
    EXPECT_LT(Ticks_Now() - start, 5000u);
}

TEST_F(FtpClientTest, MovesFilesInFolders) {
    ASSERT_EQ(Client.Connect(Account()), FtpError::None);
    EXPECT_EQ(Client.Enter("box"), FtpError::FolderNotEntered);
    EXPECT_EQ(Client.MakeFolder("box"), FtpError::None);
    ASSERT_EQ(Client.Enter("box"), FtpError::None);

    const std::string content(300'000, 'x');
    ASSERT_TRUE(File_Replace("\\a", {reinterpret_cast<const uint8_t*>(content.data()), content.size()}));
    EXPECT_EQ(Client.Send("\\a", "sales 1.csv"), FtpError::None);
    EXPECT_EQ(Server.File("/home/box/sales 1.csv"), content);
    EXPECT_EQ(Client.Rename("sales 1.csv", "b.csv"), FtpError::None);

    // A server that closed the idle connection is asked again, in the same folder.
    Server.HangUp();
    EXPECT_EQ(Client.Fetch("b.csv", "\\b"), FtpError::None);
    EXPECT_EQ(Local("\\b"), content);

    std::vector<FtpEntry> entries;
    for (const bool dos : {false, true}) {
        Server.ListsLikeDos = dos;
        ASSERT_EQ(Client.List("*.csv", entries), FtpError::None);
        EXPECT_EQ(entries.size(), 1U);
        EXPECT_EQ(entries[0].Name, "b.csv");
        EXPECT_EQ(entries[0].Size, content.size());
    }
    EXPECT_EQ(Client.List("*.zip", entries), FtpError::NothingMatches);
    EXPECT_EQ(Client.Delete("b.csv"), FtpError::None);
    EXPECT_EQ(Client.Delete("b.csv"), FtpError::NotDeleted);
    EXPECT_EQ(Client.List(nullptr, entries), FtpError::NothingMatches);

    ASSERT_EQ(Client.Enter("//"), FtpError::None);
    ASSERT_EQ(Client.List("*.*", entries), FtpError::None);
    EXPECT_TRUE(entries[0].IsFolder);
    Server.Put("/home/" + std::string(5 << 20, 'x'), "");
    EXPECT_EQ(Client.List("*.*", entries), FtpError::ListFailed) << "it might never end";
}

TEST_F(FtpClientTest, KeepsTheOldFileUntilTheNewOneIsHere) {
    Server.Put("/home/new", std::string(300'000, 'n'));
    ASSERT_TRUE(File_Replace("\\f", BytesOf("old")));
    ASSERT_EQ(Client.Connect(Account()), FtpError::None);
    EXPECT_EQ(Client.Fetch("missing", "\\f"), FtpError::FetchFailed);
    EXPECT_EQ(Client.Fetch("new", "\\f", [](int) { return false; }), FtpError::GivenUp);
    EXPECT_EQ(Local("\\f"), std::string("old\0", 4));
    EXPECT_EQ(Local("\\f.part"), "(missing)");
}

TEST_F(FtpClientTest, ANameIsNoCommand) {
    Server.Put("/home/precious", "kept");
    ASSERT_EQ(Client.Connect(Account()), FtpError::None);
    EXPECT_EQ(Client.Delete("x\r\nDELE /home/precious"), FtpError::NotDeleted);
    EXPECT_EQ(Client.MakeFolder("x\nDELE /home/precious"), FtpError::FolderNotMade);
    EXPECT_EQ(Server.File("/home/precious"), "kept");
}

} // namespace
