/*
 * Sends a mail with its attachments over SMTP. Mail_Send fills in a missing sender, connects with
 * the account's data and hands the mail to SmtpClient::Send, which names sender and recipients and
 * then sends header, body and attachments as one text. Commands go through Ask and ReadReply,
 * where 0 means that no reply came and the stream is closed. Expect and Fail keep the reason in
 * Last. Send works only after a successful Connect.
 */
#include "link/mail/SmtpClient.h"

#include "core/Trace.h"
#include "core/file/File.h"
#include "data/records/EmailSettings.h"
#include "data/system/CodePage.h"
#include "data/table/Table.h"
#include "platform/Network.h"
#include "platform/Trouble.h"

#include <ctime>
#include <openssl/evp.h>

namespace {

constexpr size_t MostBody = 204'790, MostAttachedKiB = 2048, BytesALine = 54;
const std::string Boundary = "__MESSAGE__ID__54yg6f6h6y456345";

Bytes BytesOfText(std::string_view text) { return {reinterpret_cast<const uint8_t*>(text.data()), text.size()}; }

std::string Base64Lines(Bytes content) {
    std::string lines;
    // 54 bytes become 72 letters. The lines are encoded one by one, and a multiple of 3 keeps
    // padding out of the middle of the content.
    for (size_t at = 0; at < content.size(); at += BytesALine)
        lines += Base64_Encode(content.subspan(at, std::min(BytesALine, content.size() - at))) + "\r\n";
    return lines;
}

// Western letters have plain ones that do instead, Greek and Russian ones have none: such a text tells its code page.
bool NeedsCodePage(std::string_view text) {
    return !Shop_WritesWestern() && std::ranges::any_of(text, [](char letter) { return (letter & 0x80) != 0; });
}

// CP1253 becomes windows-1253. The shop's name for it must begin with CP, as two letters are
// dropped without a look.
std::string MailCodePage() { return "windows-" + std::string(Shop_CodePage()).substr(strlen("CP")); }

// A line break in a name or an address would begin another header or command.
std::string OneLine(const Stringx& text) {
    std::string line(text.View());
    std::ranges::replace_if(
        line, [](char letter) { return letter == '\r' || letter == '\n'; }, ' ');
    return line;
}

// A name or a subject: one line of a header, folded where it gets too long for a mail server.
std::string HeaderText(const Stringx& text) {
    const std::string line = OneLine(text);
    if (!NeedsCodePage(line)) return line;
    constexpr size_t bytesAWord = 33;
    std::string words;
    // 33 bytes make 44 letters, and with windows-1253 around them a word of 63, below the 75 that
    // an encoded word may have. A text of 40 bytes gives two words, of 33 and 7 bytes; the line
    // break and the blank before the second continue the same header.
    for (size_t at = 0; at < line.size(); at += bytesAWord)
        words += (at ? "\r\n =?" : "=?") + MailCodePage() + "?B?" +
                 Base64_Encode(BytesOfText(std::string_view(line).substr(at, bytesAWord))) + "?=";
    return words;
}

std::string HostName() {
    const std::string name = Network_HostName();
    return name.empty() ? "domain" : name;
}

// Without a zone it is read as world time, which the till's own clock doesn't show.
std::string DateLine() {
    const time_t now = time(nullptr);
    tm parts{};
    char line[64];
    // %a and %b give the English names that a mail needs only while the program keeps the C
    // locale.
    return {line, strftime(line, sizeof line, "Date: %a, %d %b %Y %H:%M:%S\r\n", gmtime_r(&now, &parts))};
}

std::string AddressList(const std::vector<Stringx>& addresses) {
    std::string list;
    for (const Stringx& address : addresses) list += (list.empty() ? "<" : ",<") + OneLine(address) + ">";
    return list;
}

std::string HeaderOf(const Mail& mail) {
    constexpr const char* priorities[] = {"2 (High)", "3 (Normal)", "4 (Low)"};
    std::string header = DateLine() + "From: " + HeaderText(mail.SenderName) + " <" + OneLine(mail.Sender) + ">\r\n";
    if (!mail.Id.IsEmpty()) header += "Message-ID: <" + OneLine(mail.Id) + "." + OneLine(mail.Sender) + ">\r\n";
    header += "X-Mailer: SMTP CLIENT\r\n";
    if (!mail.ReplyTo.IsEmpty()) header += "Reply-To: " + OneLine(mail.ReplyTo) + "\r\n";
    // The priorities must be consecutive numbers from Mail::High on, in the order of the table.
    header += std::string("X-Priority: ") + priorities[mail.Priority - Mail::High] + "\r\n";
    header += "To: " + AddressList(mail.To) + "\r\n";
    if (!mail.Cc.empty()) header += "Cc: " + AddressList(mail.Cc) + "\r\n";
    header += "Subject: " + (mail.Subject.IsEmpty() ? " " : HeaderText(mail.Subject)) + "\r\nMIME-Version: 1.0\r\n";
    // With attachments the mail is a row of parts, and this opens the first. The type and encoding
    // below then belong to the text part, otherwise to the mail as a whole.
    if (!mail.Attachments.empty())
        header += "Content-Type: multipart/mixed; boundary=\"" + Boundary + "\"\r\n\r\n--" + Boundary + "\r\n";
    const bool isPlain = !NeedsCodePage(mail.Body);
    return header + "Content-type: text/plain; charset=" + (isPlain ? "US-ASCII" : MailCodePage()) +
           "\r\nContent-Transfer-Encoding: " + (isPlain ? "7bit" : "base64") + "\r\n\r\n";
}

// A line of one dot would end the mail.
std::string BodyOf(const Mail& mail) {
    const std::string_view text = std::string_view(mail.Body).substr(0, MostBody);
    // Asks about the whole body and not the cut one, as HeaderOf does: a letter of the code page
    // behind the cut has already put base64 into the header.
    if (NeedsCodePage(mail.Body)) return Base64Lines(BytesOfText(text));
    std::string body;
    for (const char letter : text) {
        // The server takes one dot at the start of a line away again, so .5 goes out as ..5.
        // Base64 has no dots and needs none of this.
        if (letter == '.' && (body.empty() || body.back() == '\n')) body += '.';
        body += letter;
    }
    return body + "\r\n";
}

template<size_t K> std::string TextOfField(const char (&field)[K]) { return std::string(Text(field).View()); }

} // namespace

std::string Base64_Encode(Bytes bytes) {
    // Four letters for every three bytes begun, and one byte for the zero that EVP_EncodeBlock
    // writes behind them: 54 bytes need 73, and the length returned is 72.
    Buffer text((bytes.size() + 2) / 3 * 4 + 1);
    const int length = EVP_EncodeBlock(text.data(), bytes.data(), static_cast<int>(bytes.size()));
    return {text.begin(), text.begin() + length};
}

bool SmtpClient::Fail(SmtpError error) {
    Last = error;
    return false;
}

bool SmtpClient::HearsLine(std::string& line, int ms) {
    constexpr int lookMs = 1000, sendingMs = 120'000; // files take their time on a slow line
    const auto goesOn = [&] { return !Stream.HasEnded() && !(Patience.GivesUp && Patience.GivesUp()); };
    for (int left = sendingMs; !Stream.Flush(lookMs); left -= lookMs)
        if (left <= 0 || !goesOn()) break; // it may have said why
    // Waits in slices of a second, so that a lost line or Patience.GivesUp can end it early. 1500
    // ms are one look of 1000 and one of 500.
    for (; ms > 0; ms -= lookMs) {
        if (Stream.Line(line, std::min(ms, lookMs))) return true;
        if (!goesOn()) break;
    }
    return false;
}

// All lines of a reply but its last have a hyphen behind the code.
int SmtpClient::ReadReply(int ms) {
    constexpr int mostLines = 100; // a server that talks without end would hold the till
    std::string line;
    // "250-SIZE" goes on, "250 OK" ends the reply, and so does a line too short for a hyphen. What
    // is no number counts as 1, since 0 is kept for no reply.
    for (int lines = 0; lines < mostLines && HearsLine(line, ms); lines++)
        if (line.size() < 4 || line[3] != '-') return std::max(atoi(line.substr(0, 3).c_str()), 1);
    Fail(Stream.HasEnded() ? SmtpError::Closed : SmtpError::Silent);
    Stream.Close(); // a late reply would answer the next command
    return 0;
}

int SmtpClient::Ask(const std::string& line, int ms) {
    Stream.Write(line + "\r\n");
    return ReadReply(ms);
}

bool SmtpClient::Expect(int reply, int code, SmtpError otherwise) {
    // On 0 ReadReply has already noted Closed or Silent, which the error of this step must not
    // cover.
    return reply == code || (reply && Fail(otherwise));
}

bool SmtpClient::LogIn(const std::string& user, const std::string& password) {
    if (!Expect(ReadReply(StepMs), 220, SmtpError::NoGreeting) ||
        !Expect(Ask("EHLO " + HostName()), 250, SmtpError::HelloRefused) ||
        !Expect(Ask("AUTH LOGIN"), 334, SmtpError::AuthRefused))
        return false;
    if (user.empty()) return Fail(SmtpError::NoUser);
    if (!Expect(Ask(Base64_Encode(BytesOfText(user))), 334, SmtpError::LogInFailed)) return false;
    if (password.empty()) return Fail(SmtpError::NoPassword);
    const int reply = Ask(Base64_Encode(BytesOfText(password)));
    return Expect(reply, 235, reply == 535 ? SmtpError::LogInRefused : SmtpError::LogInFailed);
}

bool SmtpClient::Connect(const std::string& server, uint16_t port, bool secure, const std::string& user,
                         const std::string& password) {
    if (IsOpen) return false;
    Stream = TcpStream::Connect(server, port ? port : uint16_t{25}, StepMs, secure);
    IsOpen = Stream.Handle() == -1 ? Fail(SmtpError::NoConnection) : LogIn(user, password);
    if (!IsOpen) Stream.Close();
    return IsOpen;
}

bool SmtpClient::Disconnect() {
    if (!std::exchange(IsOpen, false)) return false;
    Expect(Ask("QUIT"), 221, SmtpError::QuitRefused);
    Stream.Close();
    return true;
}

bool SmtpClient::NameRecipients(const Mail& mail) {
    const auto name = [&](const Stringx& address) { return Ask("RCPT TO:<" + OneLine(address) + ">"); };
    bool hasOne = false;
    // One accepted recipient is enough, and a refusal doesn't keep the next from being asked. For
    // the copies any reply will do: only 0 stops there.
    for (const Stringx& address : mail.To) hasOne |= Expect(name(address), 250, SmtpError::RecipientRefused);
    return hasOne && std::ranges::all_of(mail.Cc, name);
}

std::string SmtpClient::AttachmentParts(const Mail& mail) {
    std::string parts;
    size_t total = 0;
    for (const Path& path : mail.Attachments) {
        const std::string name = '"' + OneLine(path.FileName()) + '"';
        parts += "--" + Boundary + "\r\nContent-Type: application/x-msdownload; name=" + name +
                 "\r\nContent-Transfer-Encoding: base64\r\nContent-Disposition: attachment; filename=" + name +
                 "\r\n\r\n";
        const auto content = File_Read(path);
        if (!content) {
            Fail(SmtpError::AttachmentMissing);
            break;
        }
        total += content->size();
        // Counts the files as they are, before Base64 makes them a third larger. A file that is
        // too much stays in the sum, so the content of those after it is left out too.
        if (total / 1024 > MostAttachedKiB) {
            Fail(SmtpError::AttachmentsTooLarge);
            continue;
        }
        parts += Base64Lines(*content);
    }
    return parts.empty() ? parts : parts + "\r\n--" + Boundary + "--\r\n";
}

bool SmtpClient::Send(const Mail& mail) {
    if (!IsOpen) return false;
    if (mail.Sender.IsEmpty()) return Fail(SmtpError::NoSender);
    if (!Expect(Ask("MAIL FROM:<" + OneLine(mail.Sender) + ">"), 250, SmtpError::SenderRefused) ||
        !NameRecipients(mail) || !Expect(Ask("DATA"), 354, SmtpError::DataRefused))
        return false;
    if (mail.Subject.IsEmpty()) Fail(SmtpError::NoSubject);
    const std::string text = Shop_PlainLetters(HeaderOf(mail) + BodyOf(mail)) + AttachmentParts(mail);
    // Ask adds the last line break, so the dot stands alone on its line, which ends the mail.
    const int reply = Ask(text + "\r\n.", Patience.AnswerMs);
    // Without a reply to the whole mail it stays open whether the server took it, and sending it
    // again could deliver it twice.
    WentUnanswered = reply == 0;
    return Expect(reply, 250, SmtpError::MessageRefused);
}

MailResult Mail_Send(Mail mail, const EmailSettingsRecord& account, const MailPatience& patience) {
    if (mail.Sender.IsEmpty()) mail.Sender = TextOfField(account.Sender);
    SmtpClient client(patience);
    const bool isConnected = client.Connect(TextOfField(account.Server), account.Port, account.Ssl,
                                            TextOfField(account.User), TextOfField(account.Password));
    if (isConnected && client.Send(mail)) return MailResult::Sent;
    Trace(TraceClass::Socket, TraceLevel::Error, "Mail_Send", "error %d", {static_cast<int>(client.LastError())});
    if (!isConnected) {
        // Only reply 535 to the password is told as a refused log-in; what else goes wrong while
        // connecting, a missing user name too, becomes NoServer.
        const bool isRefused = client.LastError() == SmtpError::LogInRefused;
        LastTrouble = isRefused ? Trouble::LogInRefused : Trouble::NoServer;
        return MailResult::NoServer;
    }
    return client.IsInDoubt() ? MailResult::Unanswered : MailResult::NotSent;
}

MailResult Mail_Send(const Mail& mail, const MailPatience& patience) {
    const auto account = EmailSettings_Read();
    return account ? Mail_Send(mail, *account, patience) : MailResult::NoSettings;
}
