/*
 * Runs an FTP session against a fake server on this machine and reads FTP settings from a text
 * file. A session has to be connected before it can transfer; the work folder of the record is the
 * base below which it finds the other folders.
 */
#include "link/ftp/FtpSession.h"

#include "FakeFtp.h"
#include "TestRoot.h"
#include "core/file/File.h"

#include <cstring>

#include <gtest/gtest.h>

TEST(FtpSession, FindsItsFolders) {
    const TestRoot root;
    FakeFtp server;
    FtpRecord record{};
    record.Port = server.Port();
    strcpy(record.Host, "127.0.0.1");
    strcpy(record.Password, "right");
    strcpy(record.WorkFolder, "shop");
    ASSERT_TRUE(File_Replace("\\a", BytesOf(uint8_t('a'))));

    FtpSession session;
    EXPECT_FALSE(session.PutToWorkFolder("\\a", "a"));
    EXPECT_EQ(session.LastError(), 3);
    ASSERT_TRUE(session.Connect(record, "Lumo"));
    EXPECT_TRUE(session.PutToWorkFolder("\\a", "a"));
    EXPECT_EQ(server.File("/home/shop/a"), "a");

    // What a terminal sends makes its folder; what it fetches must be there.
    server.AddFolder("/home/shop/SUPPORT");
    // Only SUPPORT exists so far, so Put has to make UID_12 and FROMPOS itself. Get looks for a
    // folder that nobody made, fails with 120, and leaves the session usable.
    EXPECT_TRUE(session.Put("12", "\\a", "log"));
    EXPECT_EQ(server.File("/home/shop/SUPPORT/UID_12/FROMPOS/log"), "a");
    EXPECT_FALSE(session.Get("12", "log", "\\b"));
    EXPECT_EQ(session.LastError(), 120);

    server.AddFolder("/home/shop/FIRMWARE");
    server.AddFolder("/home/shop/FIRMWARE/Lumo");
    std::vector<FtpEntry> entries;
    bool empty = false;
    // An empty folder is a success with the flag set, not an error.
    EXPECT_TRUE(session.List("", "*", entries, empty));
    EXPECT_TRUE(empty);
    server.Put("/home/shop/FIRMWARE/Lumo/new.zip", "z");
    EXPECT_TRUE(session.Get("", "new.zip", "\\b"));
    EXPECT_TRUE(session.IsAlive());
}

TEST(FtpSettings, ChangeOnlyWhatDiffers) {
    const TestRoot root;
    constexpr std::string_view text = "server=ftp.example.org\r\nFTPPORT=2121\nWORKDIR=shop\n";
    ASSERT_TRUE(File_Replace("\\s", {reinterpret_cast<const uint8_t*>(text.data()), text.size()}));
    FtpRecord record{};
    EXPECT_FALSE(FtpSettings_Read("\\missing", record));
    EXPECT_TRUE(FtpSettings_Read("\\s", record));
    EXPECT_STREQ(record.Host, "ftp.example.org");
    EXPECT_EQ(record.Port, 2121);
    EXPECT_STREQ(record.WorkFolder, "shop");
    // True means that the record has changed: the same file read again gives false, as a missing
    // file does. A caller cannot tell the two apart by the result.
    EXPECT_FALSE(FtpSettings_Read("\\s", record));
}
