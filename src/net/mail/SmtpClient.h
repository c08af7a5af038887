// E-mail: a plain text with files, handed to the shop's mail server.
#pragma once

#include "core/Stringx.h"
#include "core/net/TcpStream.h"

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
};

enum class MailResult : uint8_t { Sent = 0, NoSettings = 1, NoServer = 4, NotSent = 5 };
MailResult Mail_Send(const Mail&); // with the stored account; waits for the server
MailResult Mail_Send(Mail, const EmailSettingsRecord&);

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
    ~SmtpClient() { Disconnect(); }

    bool Connect(const std::string& server, uint16_t port, bool secure, const std::string& user,
                 const std::string& password);
    bool Send(const Mail&);
    bool Disconnect();                           // false: there was no session
    SmtpError LastError() const { return Last; } // also of a message that went without a part of it

private:
    int Ask(const std::string& line); // the reply's code; 0: there is none
    int ReadReply();
    bool Expect(int reply, int code, SmtpError otherwise);
    bool Fail(SmtpError);
    bool LogIn(const std::string& user, const std::string& password);
    bool NameRecipients(const Mail&);
    std::string AttachmentParts(const Mail&);

    TcpStream Stream;
    bool IsOpen = false;
    SmtpError Last = SmtpError::None;
};

std::string Base64_Encode(Bytes);
