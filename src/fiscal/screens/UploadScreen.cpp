// The FTP server that gets each fiscal archive.
#include "data/records/FtpDestinations.h"
#include "data/system/Dictionary.h"
#include "fiscal/archive/ArchiveUpload.h"
#include "fiscal/screens/FiscalDesk.h"
#include "fiscal/screens/FiscalScreens.h"
#include "gui/screen/Ask.h"
#include "gui/screen/OnScreenKeyboard.h"
#include "link/ftp/FtpSession.h"
#include "zones/ArchiveUploadZones.h"

namespace {

class UploadScreen : public FiscalScreen {
    enum Row : uint8_t { Host, User, Password, Port, Folder, Enabled };
    static constexpr int LongestText = sizeof FtpRecord::Host - 1;

    bool NeedsTechnician(const EventRecord&) const override { return true; }

    void Open(EventRecord&) override {
        SasUpload_ResetBusy();
        ShowRows();
    }

    void ShowRows() const {
        const Stringx values[] = {{"|t", {Account.Host}},
                                  {"|t", {Account.User}},
                                  std::string(Stringx("|t", {Account.Password}).Length(), '*'),
                                  {"|l", {+Account.Port}},
                                  {"|t", {Account.WorkFolder}},
                                  Word(FtpDestination_IsEnabled(Account) ? "ON" : "OFF")};
        for (size_t i = 0; i < std::size(values); i++) Zone_ShowLine(ArchiveUploadZones::Value + i, values[i]);
    }

    static void Edit(const char* title, char (&text)[LongestText + 1]) {
        if (const auto typed = AskText(Dict_Text({Diz_Ftp_Support, title}).CStr(), Stringx("|t", {text}), LongestText))
            typed->CopyTo(text, '\0');
    }

    void EditPassword() {
        const auto typed =
            Keyboard_Ask({.Title = Word("Password"), .Mode = KeyMode::Hidden, .Rules = {.Most = LongestText}});
        if (typed) typed->Text.CopyTo(Account.Password, '\0');
    }

    void Edit(uint8_t row) {
        switch (row) {
        case Host: return Edit("Server Name", Account.Host);
        case User: return Edit("User Name", Account.User);
        case Password: return EditPassword();
        case Port:
            Account.Port = static_cast<uint16_t>(AskNumber(Word("Ftp Port").CStr(), 0, 65535).value_or(+Account.Port));
            return;
        case Folder: return Edit("WorkDir", Account.WorkFolder);
        case Enabled: return FtpDestination_Enable(Account, !FtpDestination_IsEnabled(Account));
        }
    }

    void On(EventRecord& event) override {
        switch (event.Code) {
        case ZoneCode::Back: return Screen_GoTo(event, Screens::FiscalInformation);
        case ZoneCode::Choose: Edit(event.Arg); return ShowRows();
        case ZoneCode::Confirm:
            if (Fiscal_WhileWaiting([&] { return FtpSession().Connect(Account); },
                                    Dict_Text({Diz_Msg, "Connection to Server.."})))
                return Fiscal_TellResult(true);
            return Tell(FiscalSays::NoFtpServer);
        }
    }

    void Leave(EventRecord&) override {
        if (!std::ranges::equal(BytesOf(Account), BytesOf(Stored))) {
            Who.Note(AuditType::Maintenance, AuditCode::ArchiveUploaded);
            if (!FtpDestination_Write(FtpUse::FiscalArchives, Account)) Fiscal_TellResult(false);
        }
        SasUpload_Start();
    }

    const FtpRecord Stored = FtpDestination_Read(FtpUse::FiscalArchives);
    FtpRecord Account = Stored;
};

} // namespace

void SasSettings_Screen(EventRecord& event) { UploadScreen().Run(event); }
