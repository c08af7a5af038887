// E-mail: a plain text with files, handed to the shop's mail server.
#pragma once

#include "core/Stringx.h"
#include "core/net/TcpStream.h"

#include <functional>

struct EmailSettingsRecord;

struct Mail {
    enum Urgency : uint8_t { High = 2, Normal, Low };

    Stringx SenderName{}, Sender{}; // no sender: that of the settings
    std::vector<Stringx> To{}, Cc{};
    Stringx Subject{};
    std::string Body{};
    std::vector<Path> Attachments{};
    Stringx ReplyTo{};
    Urgency Priority = Normal;
    Stringx Id{}; // the same at each try: a mailbox shows it once
};

// A server may check a long mail for minutes before it says that it has it. Whoever gives up sooner sends it twice.
struct MailPatience {
    int AnswerMs = 30'000;           // for that answer; for all others the server has 15 s
    std::function<bool()> GivesUp{}; // asked every second while the server is silent
};

enum class MailResult : uint8_t {
    Sent = 0,
    NoSettings = 1,
    NoServer = 4,
    NotSent = 5,
    Unanswered // it went out whole and may have arrived
};
MailResult Mail_Send(const Mail&, const MailPatience& = {}); // with the stored account; waits for the server
MailResult Mail_Send(Mail, const EmailSettingsRecord&, const MailPatience& = {});

enum class SmtpError : int16_t {
    None = 0,
    Silent = 103,
    NoConnection = 106,
    NoSender = 201,
    NoSubject = 202,
    NoUser = 204,
    NoPassword = 205,
    SenderRefused = 300,
    HelloRefused = 301,
    AuthRefused = 302,
    DataRefused = 303,
    QuitRefused = 304,
    RecipientRefused = 305,
    MessageRefused = 306,
    Closed = 400,
    NoGreeting = 401,
    AttachmentMissing = 402,
    AttachmentsTooLarge = 403,
    LogInRefused = 404,
    LogInFailed = 405
};

class SmtpClient {
public:
    explicit SmtpClient(MailPatience patience = {}) : Patience(std::move(patience)) {}
    ~SmtpClient() { Disconnect(); }

    bool Connect(const std::string& server, uint16_t port, bool secure, const std::string& user,
                 const std::string& password);
    bool Send(const Mail&);
    bool Disconnect();                           // false: there was no session
    SmtpError LastError() const { return Last; } // also of a message that went without a part of it
    bool IsInDoubt() const { return WentUnanswered; }

private:
    static constexpr int StepMs = 15'000;

    int Ask(const std::string& line, int ms = StepMs); // the reply's code; 0: there is none
    int ReadReply(int ms);
    bool HearsLine(std::string&, int ms);
    bool Expect(int reply, int code, SmtpError otherwise);
    bool Fail(SmtpError);
    bool LogIn(const std::string& user, const std::string& password);
    bool NameRecipients(const Mail&);
    std::string AttachmentParts(const Mail&);

    const MailPatience Patience;
    TcpStream Stream;
    bool IsOpen = false, WentUnanswered = false;
    SmtpError Last = SmtpError::None;
};

std::string Base64_Encode(Bytes);
