#include "reports/archive/ReportMail.h"

#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/TextFile.h"
#include "data/records/EmailSettings.h"
#include "data/records/Texts.h"
#include "data/system/Dictionary.h"
#include "gui/screen/StatusBar.h"
#include "link/mail/SmtpClient.h"
#include "platform/Thread.h"
#include "reports/ReportMessages.h"
#include "reports/run/ReportRun.h"

namespace {

constexpr uint32_t NotMailed = 0x100D0000; // on the status bar, until a report is

// Whoever stands before the box may have something better to do.
std::function<bool()> AskingToGiveUp() {
    constexpr uint32_t everyMs = 10'000;
    return [since = Ticks_Now()]() mutable {
        if (Ticks_Now() - since < everyMs) return false;
        const bool givesUp =
            Confirm(ReportSays::NoReply, {Word("Email"), Dict_Text({Diz_Msg, "Abort this activity ?"})});
        since = Ticks_Now();
        return givesUp;
    };
}

bool MailText(const EmailSettingsRecord& account, std::string text, bool isWatched = true) {
    TableCursor<HeaderFooterRecord> shop;
    Mail mail{.SenderName = shop.Read(1) ? Stringx("|t", {shop.Record.Text}) : Stringx(""),
              .To = {Stringx("|t", {account.Email})},
              .Subject = "Report Email from Q7R",
              .Body = std::move(text)};
    if (const Stringx copy("|t", {account.EmailCc}); !copy.IsEmpty()) mail.Cc = {copy};
    const MailPatience patience{.GivesUp = isWatched ? AskingToGiveUp() : nullptr};
    const bool isSent = Mail_Send(std::move(mail), account, patience) == MailResult::Sent;
    if (isSent) StatusBar.RemoveMessage(NotMailed);
    return isSent;
}

SectionChoice SectionsToMail(const EmailSettingsRecord& account) { return ~account.HiddenReports & 0xFFFF; }

std::optional<std::string> TextOf(ReportContext& run, const SectionChoice& sections) {
    const Path file = DataFolder(DataFolders::Reports) + "\\q7rReport.txt";
    auto text = Report_WriteFile(file, run, sections) ? File_ReadText(file) : std::nullopt;
    File_Delete(file);
    return text;
}

bool MailReport(const EmailSettingsRecord& account, ReportContext& run, const SectionChoice& sections) {
    const WaitBox wait(ReportSays::SendingMail);
    const auto text = TextOf(run, sections);
    return text && MailText(account, *text);
}

void TellMailed(bool isSent) { Tell(isSent ? ReportSays::Succeeded : ReportSays::NotNow, {Word("Email")}); }

} // namespace

void Report_RunAndEmail(MailOccasion occasion, ReportContext& run) {
    const auto account = EmailSettings_Read();
    const bool isAsked = occasion == MailOccasion::Asked;
    if (!isAsked && !(account && account->AutoEmail)) return;
    if (!account) return TellMailed(false);
    const SectionChoice sections = SectionsToMail(*account);
    if (sections.none()) return Tell(ReportSays::NothingToMail);
    const bool isSent = MailReport(*account, run, sections);
    if (isAsked || !isSent) TellMailed(isSent);
}

std::string Report_WriteUnwatchedEmail(ReportContext& run) {
    const auto account = EmailSettings_Read();
    if (!account || !account->AutoEmail || SectionsToMail(*account).none()) return "";
    return TextOf(run, SectionsToMail(*account)).value_or("");
}

void Report_SendUnwatchedEmail(std::string text) {
    const auto account = EmailSettings_Read();
    if (text.empty() || !account) return;
    const WaitBox wait(ReportSays::SendingMail);
    if (!MailText(*account, std::move(text), false))
        StatusBar.AddMessage(NotMailed, Dict_Text({Diz_Msg, "Report not sent by e-mail"}));
}

void Report_SendByEmail(const Path& file) {
    const auto account = EmailSettings_Read();
    const auto text = File_ReadText(file);
    TellMailed(account && text && [&] {
        const WaitBox wait(ReportSays::SendingMail);
        return MailText(*account, *text);
    }());
}
