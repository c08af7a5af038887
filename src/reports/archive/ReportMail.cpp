/*
 * Turns report sections into text and mails it to the address of the settings. A report that is
 * asked for runs, is mailed and is told in one go. A closing does it in two calls: the text is
 * made while the figures exist and handed back to be sent later, and both calls read the settings
 * anew. An empty text stands for a failed or unwanted one, and the sending call tells these apart
 * by the settings.
 */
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
    // The lambda keeps its own start time. It answers no for the first ten seconds, then asks; the
    // time starts again after the answer, so the next question comes ten seconds later at the
    // earliest.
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
    // Without a watcher there is no callback, and so no question that nobody would answer.
    const MailPatience patience{.GivesUp = isWatched ? AskingToGiveUp() : nullptr};
    const bool isSent = Mail_Send(std::move(mail), account, patience) == MailResult::Sent;
    // Any mail that gets through clears the message, not only that of a closing.
    if (isSent) StatusBar.RemoveMessage(NotMailed);
    return isSent;
}

// The settings hold the hidden sections, so the bits are turned round: 0x0003 hides the lowest two
// and gives 0xFFFC.
SectionChoice SectionsToMail(const EmailSettingsRecord& account) { return ~account.HiddenReports & 0xFFFF; }

std::optional<std::string> TextOf(ReportContext& run, const SectionChoice& sections) {
    const Path file = DataFolder(DataFolders::Reports) + "\\q7rReport.txt";
    auto text = Report_WriteFile(file, run, sections) ? File_ReadText(file) : std::nullopt;
    // Deleted also after a failed write, so no partial report stays behind; the text has been read
    // by now.
    File_Delete(file);
    return text;
}

void TellMailed(bool isSent) { Tell(isSent ? ReportSays::Succeeded : ReportSays::NotNow, {Word("Email")}); }

} // namespace

void Report_RunAndEmail(ReportContext& run) {
    const auto account = EmailSettings_Read();
    if (!account) return TellMailed(false);
    const SectionChoice sections = SectionsToMail(*account);
    if (sections.none()) return Tell(ReportSays::NothingToMail);
    // The lambda closes the wait box before the result is told.
    TellMailed([&] {
        const WaitBox wait(ReportSays::SendingMail);
        const auto text = TextOf(run, sections);
        return text && MailText(*account, *text);
    }());
}

std::string Report_WriteClosingEmail(ReportContext& run) {
    const auto account = EmailSettings_Read();
    if (!account || !account->AutoEmail || SectionsToMail(*account).none()) return "";
    return TextOf(run, SectionsToMail(*account)).value_or("");
}

void Report_SendClosingEmail(std::string text, bool isWatched) {
    const auto account = EmailSettings_Read();
    if (!account || !account->AutoEmail) return;
    if (SectionsToMail(*account).none()) return isWatched ? Tell(ReportSays::NothingToMail) : void();
    // An empty text means here that the report couldn't be written, since the settings want one:
    // it counts as not sent.
    const bool isSent = !text.empty() && [&] {
        const WaitBox wait(ReportSays::SendingMail);
        return MailText(*account, std::move(text), isWatched);
    }();
    if (isSent) return;
    // Success is never told after a closing; only a failure is, in a box or on the status bar.
    if (isWatched) return TellMailed(false);
    StatusBar.AddMessage(NotMailed, Dict_Text({Diz_Msg, "Report not sent by e-mail"}));
}

// Mails the file as it is: the hidden sections of the settings play no part, and the file stays.
void Report_SendByEmail(const Path& file) {
    const auto account = EmailSettings_Read();
    const auto text = File_ReadText(file);
    TellMailed(account && text && [&] {
        const WaitBox wait(ReportSays::SendingMail);
        return MailText(*account, *text);
    }());
}
