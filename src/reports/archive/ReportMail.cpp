#include "reports/archive/ReportMail.h"

#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/TextFile.h"
#include "data/records/EmailSettings.h"
#include "data/records/Texts.h"
#include "data/system/Dictionary.h"
#include "link/mail/SmtpClient.h"
#include "platform/Thread.h"
#include "reports/ReportMessages.h"
#include "reports/run/ReportRun.h"

namespace {

// Whoever stands before the box may have something better to do.
std::function<bool()> AskingToGiveUp() {
    constexpr uint32_t everyMs = 10'000;
    return [since = Ticks_Now()]() mutable {
        if (Ticks_Now() - since < everyMs) return false;
        const bool givesUp = Confirm(ReportSays::NoReply, {"Email", Dict_Text({Diz_Msg, "Abort this activity ?"})});
        since = Ticks_Now();
        return givesUp;
    };
}

bool MailText(const EmailSettingsRecord& account, std::string text, MailOccasion occasion) {
    TableCursor<HeaderFooterRecord> shop;
    Mail mail{.SenderName = shop.Read(1) ? Stringx("|t", {shop.Record.Text}) : Stringx(""),
              .To = {Stringx("|t", {account.Email})},
              .Subject = "Report Email from Q7R",
              .Body = std::move(text)};
    if (const Stringx copy("|t", {account.EmailCc}); !copy.IsEmpty()) mail.Cc = {copy};
    const bool isWatched = occasion != MailOccasion::Unattended;
    const MailPatience patience{.GivesUp = isWatched ? AskingToGiveUp() : nullptr};
    return Mail_Send(std::move(mail), account, patience) == MailResult::Sent;
}

bool MailReport(const EmailSettingsRecord& account, ReportContext& run, const SectionChoice& sections,
                MailOccasion occasion) {
    const WaitBox wait(ReportSays::SendingMail);
    const Path file = DataFolder(DataFolders::Reports) + "\\q7rReport.txt";
    const auto text = Report_WriteFile(file, run, sections) ? File_ReadText(file) : std::nullopt;
    File_Delete(file);
    return text && MailText(account, *text, occasion);
}

void TellMailed(bool isSent) { Tell(isSent ? ReportSays::Succeeded : ReportSays::NotNow, {"Email"}); }

} // namespace

void Report_RunAndEmail(MailOccasion occasion, ReportContext& run) {
    const auto account = EmailSettings_Read();
    const bool isAsked = occasion == MailOccasion::Asked, isWatched = occasion != MailOccasion::Unattended;
    if (!isAsked && !(account && account->AutoEmail)) return;
    if (!account) return TellMailed(false);
    const SectionChoice sections(~account->HiddenReports & 0xFFFF);
    if (sections.none()) return isWatched ? Tell(ReportSays::NothingToMail) : void();
    const bool isSent = MailReport(*account, run, sections, occasion);
    if (isAsked || (isWatched && !isSent)) TellMailed(isSent);
}

void Report_SendByEmail(const Path& file) {
    const auto account = EmailSettings_Read();
    const auto text = File_ReadText(file);
    TellMailed(account && text && [&] {
        const WaitBox wait(ReportSays::SendingMail);
        return MailText(*account, *text, MailOccasion::Asked);
    }());
}
