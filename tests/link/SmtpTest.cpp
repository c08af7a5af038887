/*
 * Sends mails to a scripted server on a second thread and checks both the client's verdict and the
 * exact text the server heard. MailServer gives its replies in a fixed order, one for each line it
 * receives, or for the whole mail after "354 go", and hangs up when the list is used up. A list
 * must therefore match the client's commands step by step.
 */
#include "link/mail/SmtpClient.h"

#include "TestRoot.h"
#include "core/file/File.h"
#include "data/system/SetupRecord.h"
#include "link/MailServer.h"

#include <future>

namespace {} // namespace

TEST(Smtp, AMailWithAFileAndHostileTexts) {
    const TestRoot root;
    ASSERT_TRUE(File_Replace("\\Flash Disk\\a.pdf", Buffer(108, 0)));
    const TcpListener door(Loopback(0));
    // The 550 meets the first RCPT and the 250 after it the second. One refused recipient does not
    // stop the mail: Send succeeds and LastError tells of the refusal.
    auto server = std::async(std::launch::async, MailServer, std::cref(door),
                             std::vector<std::string>{"220 hi", "250-one\r\n250 two", "334 u", "334 p", "235 ok",
                                                      "250 ok", "550 no", "250 ok", "354 go", "250 ok", "221 bye"});
    SmtpClient client;
    ASSERT_TRUE(client.Connect("127.0.0.1", door.Port(), false, "me", "secret"));
    EXPECT_TRUE(client.Send({.SenderName = "Chez Nous",
                             .Sender = "a@b",
                             .To = {"x@y\r\nRSET", "z@y"},
                             .Subject = "Bill\nBcc: spy@y",
                             .Body = "one\r\n.\r\ntwo",
                             .Attachments = {"\\Flash Disk\\a.pdf"},
                             .Id = "7"}));
    EXPECT_EQ(client.LastError(), SmtpError::RecipientRefused);
    client.Disconnect();

    // Line breaks in addresses and subject become spaces, one for each character, so they cannot
    // start a command or a header. A body line of a single dot is doubled, or it would end the
    // mail. The 108 zero bytes make two base64 lines of 72 'A's, 54 bytes each.
    const std::string heard = server.get(), zeros = std::string(72, 'A') + "\n";
    for (const std::string& part :
         {std::string("AUTH LOGIN\nbWU=\nc2VjcmV0\nMAIL FROM:<a@b>\nRCPT TO:<x@y  RSET>\nRCPT TO:<z@y>\nDATA\nDate: "),
          std::string("From: Chez Nous <a@b>\nMessage-ID: <7.a@b>\nX-Mailer: SMTP CLIENT\nX-Priority: 3 (Normal)\n"
                      "To: <x@y  RSET>,<z@y>\nSubject: Bill Bcc: spy@y\nMIME-Version: 1.0\n"),
          std::string("7bit\n\none\n..\ntwo\n--__MESSAGE__ID__"),
          "filename=\"a.pdf\"\n\n" + zeros + zeros + "\n--__MESSAGE__ID__54yg6f6h6y456345--\n\n.\nQUIT\n"})
        EXPECT_NE(heard.find(part), heard.npos) << part << "\nin\n" << heard;
}

TEST(Smtp, AServerThatHangsUpBehindTheMailMayHaveIt) {
    const TcpListener door(Loopback(0));
    // The list ends at "354 go", so the server takes the whole mail and hangs up without a word.
    // Send cannot claim success, and IsInDoubt warns that the mail may have arrived.
    auto server = std::async(
        std::launch::async, MailServer, std::cref(door),
        std::vector<std::string>{"220 hi", "250 ok", "334 u", "334 p", "235 ok", "250 ok", "250 ok", "354 go"});
    SmtpClient client;
    ASSERT_TRUE(client.Connect("127.0.0.1", door.Port(), false, "me", "secret"));
    EXPECT_FALSE(client.Send({.Sender = "a@b", .To = {"x@y"}, .Subject = "Caf\xE9 cr\xE8me", .Body = "2 \x80"}));
    EXPECT_TRUE(client.IsInDoubt());
    const std::string heard = server.get();
    EXPECT_NE(heard.find("Subject: Cafe creme\n"), heard.npos);
    EXPECT_NE(heard.find("\n2 ?\n"), heard.npos);
}

TEST(Smtp, GreekLettersArriveWithTheirCodePage) {
    const SetupRecord before = ::Setup();
    SetupRecord settings = before;
    settings.Country = Region::GreekRestaurant;
    Setup_Use(settings);
    const TcpListener door(Loopback(0));
    auto server = std::async(std::launch::async, MailServer, std::cref(door),
                             std::vector<std::string>{"220 hi", "250 ok", "334 u", "334 p", "235 ok", "250 ok",
                                                      "250 ok", "354 go", "250 ok", "221 bye"});
    SmtpClient client;
    ASSERT_TRUE(client.Connect("127.0.0.1", door.Port(), false, "me", "secret"));
    EXPECT_TRUE(client.Send({.SenderName = "Taverna",
                             .Sender = "a@b",
                             .To = {"x@y"},
                             .Subject = Stringx(std::string(34, '\xCA')),
                             .Body = "\xCA\xE1\xF6\xDD\r\n"}));
    client.Disconnect();
    // The settings are global, so the earlier ones go back before other tests run.
    Setup_Use(before);

    // The 34 letters are split after 33, which fill 44 base64 characters without padding; the last
    // one becomes "yg==" in a second word on a folded line. The body is encoded with its line end:
    // 6 bytes, 8 characters.
    const std::string heard = server.get(), full = "=?windows-1253?B?";
    for (const std::string& part :
         {std::string("From: Taverna <a@b>\n"),
          "Subject: " + full + "ysrKysrKysrKysrKysrKysrKysrKysrKysrKysrKysrK?=\n " + full + "yg==?=\nMIME-Version",
          std::string("charset=windows-1253\nContent-Transfer-Encoding: base64\n\nyuH23Q0K\n")})
        EXPECT_NE(heard.find(part), heard.npos) << part << "\nin\n" << heard;
}

TEST(Smtp, TellsWhyThereIsNoSession) {
    // A hyphen after the code promises another line, and the last "250 " line does not come, so
    // the client has to give up by itself.
    std::string endless = "250-go";
    for (int i = 0; i < 500; i++) endless += "\r\n250-on";
    const std::pair<std::vector<std::string>, SmtpError> cases[] = {
        {{"220 hi", endless, "334 u"}, SmtpError::Silent},
        {{"554 busy"}, SmtpError::NoGreeting},
        {{"220 hi"}, SmtpError::Closed},
        {{"220 hi", "250 ok", "503 no"}, SmtpError::AuthRefused},
        {{"220 hi", "250 ok", "334 u", "334 p", "535 no"}, SmtpError::LogInRefused},
    };
    for (const auto& [replies, error] : cases) {
        const TcpListener door(Loopback(0));
        // Locals are destroyed in reverse order: first the client, then the future, which waits
        // for the server thread, and last the door that this thread uses.
        const auto server = std::async(std::launch::async, MailServer, std::cref(door), replies);
        SmtpClient client;
        EXPECT_FALSE(client.Connect("127.0.0.1", door.Port(), false, "me", "secret"));
        EXPECT_EQ(client.LastError(), error);
    }
}
