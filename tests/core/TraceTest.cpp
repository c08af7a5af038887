/*
 * Checks how trace lines are formed, switched and stored, and how the error log writes its
 * entries. The tests of forms and switches collect lines in memory through a channel that opens no
 * file; the others write below a TestRoot and read the files back. Tracing is shared state, so the
 * tests that change it put it back before they end.
 */
#include "core/Trace.h"

#include "TestRoot.h"
#include "core/ErrorLog.h"

#include <gtest/gtest.h>

namespace {

struct KeptLines : _CLogChannel {
    using _CLogChannel::_CLogChannel;
    bool OpenTarget(const Path&, bool) override { return true; }
    void Close() override {}
    bool Write(const char*, std::string_view line) override {
        Lines.emplace_back(line);
        return true;
    }
    std::vector<std::string> Lines;
};

std::string TextOf(const Path& path) {
    const auto bytes = File_Read(path);
    return bytes ? std::string(bytes->begin(), bytes->end()) : "(no file)";
}

} // namespace

TEST(Trace, FormsAreFilledOrGiveNoLine) {
    KeptLines channel("Net");
    EXPECT_FALSE(channel.Trace(nullptr, "closed"));
    ASSERT_TRUE(channel.Open("", false));
    // A typed null pointer, so that the value counts as a text and prints as NULL.
    const char* const none = nullptr;
    const struct {
        const char* Form;
        std::vector<Arg> Values;
        // Null means the form is refused: Trace returns false and keeps no line. This covers %u,
        // %%, a lone % at the end and more places than values.
        const char* Line;
    } cases[] = {
        {"Error = %d", {12}, "Error = 12"},
        {"%d|%x|%X|%h", {-1, 255, 255, 255}, "-1|ff|ff|0xff"},
        {"%02X:%02x %3d%c", {10, 10, 7, '!'}, "0A:0a   7!"},
        {"%s %s", {"text", none}, "text NULL"},
        {"a number as text: %s", {12}, "a number as text: NULL"},
        {"%u", {1}, nullptr},
        {"%%", {1}, nullptr},
        {"ends in %", {1}, nullptr},
        {"%d %d", {1}, nullptr},
    };
    for (const auto& [form, values, line] : cases) {
        channel.Lines.clear();
        EXPECT_EQ(channel.Trace(nullptr, form, std::span(values)), line != nullptr) << form;
        // The count of 1 or 0 makes the list hold one line or none.
        const std::vector<std::string> expected(line ? 1 : 0, std::string("Net | ") + (line ? line : "") + "\r\n");
        EXPECT_EQ(channel.Lines, expected);
    }
}

TEST(Trace, OnlySwitchedLinesAreWritten) {
    KeptLines channel;
    channel.Open("", false);
    Tracing.Server = &channel;
    Tracing.Classes[static_cast<int>(TraceClass::Socket)] = true;
    Tracing.Levels = static_cast<uint8_t>(TraceLevel::Error);
    Trace(TraceClass::Socket, TraceLevel::Error, "_CSocket::Create", "Error = %d", {5});
    Trace(TraceClass::Socket, TraceLevel::Info, "_CSocket::Create", "Error = %d", {6});
    Trace(TraceClass::Printer, TraceLevel::Error, "_CSocket::Create", "Error = %d", {7});
    // Server points at the local channel, so it must be cleared before the channel goes out of
    // scope.
    Tracing = {};
    EXPECT_EQ(channel.Lines, std::vector<std::string>{"ERR |_CSocket::Create : Error = 5\r\n"});
}

TEST(Trace, SettingsFileSwitchesItOn) {
    const TestRoot root;
    const std::string_view settings = "levels=2\r\nPRINTER=1\r\nFILE=\\Flash Disk\\Trace.txt\r\n";
    ASSERT_TRUE(File_Replace("\\trace.cfg", {reinterpret_cast<const uint8_t*>(settings.data()), settings.size()}));
    Trace_LoadSwitches("\\trace.cfg");
    Trace(TraceClass::Printer, TraceLevel::Error, "Print", "%s", {"no paper"});
    Trace(TraceClass::Printer, TraceLevel::Call, "Print", "%s", {"called"});
    Trace(TraceClass::Data, TraceLevel::Error, "Load", "%s", {"damaged"});
    EXPECT_TRUE(TextOf("\\Flash Disk\\Trace.txt").ends_with(" | ERR |Print : no paper\r\n"));
    // Loading settings that do not exist switches tracing off, which also undoes what this test
    // set.
    Trace_LoadSwitches("\\none.cfg");
    EXPECT_EQ(Tracing.File, nullptr);
    EXPECT_EQ(Tracing.Levels, 0);
}

TEST(Trace, FileIsFreeBetweenLines) {
    const TestRoot root;
    const Path log = "\\Flash Disk\\Trace.txt", moved = "\\Flash Disk\\Old.txt";
    _CLogChannel channel;
    channel.OpenForEachLine(log);
    EXPECT_TRUE(channel.Trace(nullptr, "one"));
    ASSERT_EQ(TheDisk().Rename(log.View(), moved.View()), 0);
    // A file kept open would follow the rename and take "two" as well, leaving "(no file)" for the
    // log.
    EXPECT_TRUE(channel.Trace(nullptr, "two"));
    EXPECT_EQ(TextOf(moved) + TextOf(log), "one\r\ntwo\r\n");
}

TEST(ErrorLog, EntriesFollowTheSwitches) {
    const TestRoot root;
    const Path path = "\\JQX_ErrorLog.txt";
    const CErrorLog::Message messages[] = {{"no semaphore", 108}};
    CErrorLog log;
    EXPECT_FALSE(log.Setup(Stringx(401, "x"), false, false));
    ASSERT_TRUE(log.Setup(path, false, false, "Shop"));
    log.Report(7); // not open yet
    ASSERT_TRUE(log.Open());
    log.Report(109);
    // Setup on the open log changes later entries: 109 was written as a bare number, 108 comes
    // with "Shop" and its text.
    log.Setup(path, false, true, "Shop");
    log.SetMessages(messages);
    log.Report(108);
    log.Close();
    // Each entry ends with a zero byte, so the length is given: 7 bytes and 20 bytes.
    EXPECT_EQ(TextOf(path), std::string(" | 109\0Shop | no semaphore\0", 27));
    EXPECT_EQ(log.LastCode(), 108);
}
