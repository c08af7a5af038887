#include "customers/mail/MailQueue.h"

#include "core/DateTime.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "core/sync/Worker.h"
#include "data/bill/TrackRecord.h"
#include "data/records/Customers.h"
#include "data/records/Documents.h"
#include "data/records/EmailSettings.h"
#include "data/system/Dictionary.h"
#include "fiscal/paper/DuplicateText.h"
#include "gui/screen/StatusBar.h"
#include "link/mail/SmtpClient.h"
#include "platform/Thread.h"
#include "print/Hooks.h"
#include "print/form/Pdf.h"

#include <map>

namespace {

struct [[gnu::packed]] EmailDocHead {
    CustomerRecord Customer;
    uint16_t Type;
    uint8_t Terminal;
    uint32_t Number;
    uint8_t Unused457[57];
    uint16_t Crc;
};
static_assert(sizeof(EmailDocHead) == 516 && alignof(EmailDocHead) == 1);

constexpr int MailRetryMs = 5000;
constexpr uint32_t LateMail = 0x10100000; // on the status band

// What failed is tried again soon, and then less and less often.
struct Delay {
    static constexpr int QuickTries = 3;
    int Failures = 0;
    uint32_t Since = 0, Ms = 0;

    bool IsOver() const { return Failures == 0 || Ticks_Now() - Since >= Ms; }
    void PutOff(uint32_t shortestMs, uint32_t longestMs) {
        Ms = ++Failures <= QuickTries ? shortestMs : std::min(2 * Ms, longestMs);
        Since = Ticks_Now();
    }
};
Delay ServerDelay;
std::map<std::string, Delay, std::less<>> MailDelays; // by file; only the postman looks at them

Lock PostmanGuard;
std::unique_ptr<Worker> Postman;
std::atomic<bool> PostmanRests = false, PostmanStops = false, HasNewAccount = false;

Path MailFolder() { return DataRoot() + "\\Dati\\EmailDoc"; }

// A mistyped address may have been corrected since.
Stringx AddressNow(const EmailDocHead& head, const Path& pdf) {
    constexpr uint16_t customerAt = 14; // in the file's name, behind day and time
    CCustomerCursor customer;
    const bool isHe = customer.Read(static_cast<uint16_t>(pdf.FileTitle().ToLong(customerAt))) &&
                      Text(customer.Record.FullName) == Text(head.Customer.FullName);
    const Stringx address = isHe ? Text(customer.Record.Email) : Stringx("");
    return address.IsEmpty() ? Text(head.Customer.Email) : address;
}

Mail MailOf(const EmailDocHead& head, const Path& pdf) {
    CDocumentCursor document;
    document.Read(head.Type);
    const auto shop = Identity();
    const Stringx name = shop ? shop->Company : Stringx("");
    return {.SenderName = name,
            .To = {AddressNow(head, pdf)},
            .Subject = {"|t #|l/|i", {document.Name, head.Number, head.Terminal}},
            .Body = std::string(name.View()),
            .Attachments = {pdf},
            .Id = pdf.FileTitle()};
}

// Its guest waits for it, and whoever has mistyped his address believes that it is sent.
void TellLate(const Stringx& address) {
    static Stringx told("");
    if (address == told) return;
    StatusBar.RemoveMessage(LateMail);
    if (!address.IsEmpty())
        StatusBar.AddMessage(LateMail, Stringx("|t |t", {Dict_Text({Diz_Msg, "E-mail not sent yet :"}), address}));
    told = address;
}

// One that is refused keeps none of the others waiting.
void SendWaitingMail() {
    constexpr int minute = 60'000, hour = 60 * minute, day = 24 * hour;
    const MailPatience patience{.AnswerMs = 10 * minute, .GivesUp = [] { return PostmanStops.load(); }};
    if (HasNewAccount.exchange(false)) {
        ServerDelay = {};
        MailDelays.clear();
    }
    if (!ServerDelay.IsOver()) return;
    Stringx late("");
    for (const FolderEntry& file : Folder_Entries(MailFolder() + "\\*.head", Look::Files)) {
        const Path pdf("|s\\|s.pdf", {MailFolder(), file.Full().FileTitle()});
        Delay& delay = MailDelays[std::string(file.Name.View())];
        EmailDocHead head;
        if (PostmanRests || PostmanStops || !Record_Load(file.Full(), head)) continue;
        const Mail mail = MailOf(head, pdf);
        if (!delay.IsOver()) late = mail.To[0];
        if (!delay.IsOver() || !File_Exists(pdf)) continue; // an empty mail would pass for the document
        const MailResult result = Mail_Send(mail, patience);
        if (result == MailResult::NoSettings || result == MailResult::NoServer) {
            ServerDelay.PutOff(MailRetryMs, 5 * minute);
            return TellLate(ServerDelay.Failures > Delay::QuickTries ? mail.To[0] : late);
        }
        ServerDelay = {};
        if (result == MailResult::NotSent) delay.PutOff(MailRetryMs, hour);
        if (result == MailResult::Unanswered) delay.PutOff(10 * minute, day); // the guest may have it already
        if (result != MailResult::Sent) {
            late = mail.To[0];
            continue;
        }
        if (File_Delete(file.Full())) {
            File_Delete(pdf);
            TheDisk().FlushFolder(MailFolder().View()); // or a power cut brings it back, and the guest gets it twice
            MailDelays.erase(std::string(file.Name.View()));
        } else { // the disk is read-only by now
            delay.PutOff(day, day);
        }
    }
    TellLate(late);
}

} // namespace

bool Customer_GetsDocumentsByMail(uint16_t number) {
    CCustomerCursor customer;
    return number && customer.Read(number) && customer.Record.SendDocByEmail && !Text(customer.Record.Email).IsEmpty();
}

Net::MailedDocument MailedDocument_Of(const TrackHeader& bill, uint16_t waiter) {
    const uint8_t terminal = bill.EntryTerminal ? bill.EntryTerminal : bill.Terminal;
    return {waiter, bill.Customer, bill.DocumentLetter, bill.DocumentType, terminal, bill.CloseStamp, {}};
}

// The head comes last: without it nothing is sent.
bool MailQueue_Add(const Net::MailedDocument& document) {
    EmailDocHead head{{}, document.Type, static_cast<uint8_t>(document.Terminal), document.Number, {}, 0};
    if (CCustomerCursor customer; document.Customer && customer.Read(document.Customer))
        head.Customer = customer.Record;
    // Who was made a customer for it may have got a better address on that page.
    if (Text(head.Customer.Email).IsEmpty()) Text(document.Address).CopyTo(head.Customer.Email, '\0');
    if (Text(head.Customer.Email).IsEmpty() || !EmailSettings_Read() || !Folder_CreatePath(MailFolder())) return false;
    const auto duplicate = NF525_RegisterDuplicate({head.Type, head.Number, head.Terminal}, document.Operator);
    if (!duplicate) return false;
    constexpr int columns = 46; // in small print as many as the page has room for
    PaperText paper(PrinterType::Pdf, columns);
    Duplicate_Print(paper, *duplicate);
    const Path name("|s\\|6#_|6#_|5#_|2#_|2#_|6#", {MailFolder(), Date_TodayYYMMDD(), Time_NowHHMMSS(),
                                                    document.Customer, head.Type, head.Terminal, head.Number});
    const Held held(PostmanGuard);
    if (!Pdf_WriteText(name + ".pdf", paper.Bytes()) || !Record_Save(name + ".head", head)) return false;
    if (Postman) Postman->Wake();
    return true;
}

void MailQueue_Start() {
    const Held held(PostmanGuard);
    // A power cut or a full disk has left some without their heads.
    for (const FolderEntry& pdf : Folder_Entries(MailFolder() + "\\*.pdf", Look::Files))
        if (!File_Exists(Path("|s\\|s.head", {MailFolder(), pdf.Full().FileTitle()}))) File_Delete(pdf.Full());
    Postman = std::make_unique<Worker>(SendWaitingMail, MailRetryMs);
}

void MailQueue_Rest(bool rests) {
    HasNewAccount = !rests;
    PostmanRests = rests;
}

void MailQueue_Stop() {
    PostmanStops = true;
    const Held held(PostmanGuard);
    Postman.reset();
}
