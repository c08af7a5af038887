#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "data/records/EmailSettings.h"
#include "data/system/Role.h"
#include "gui/draw/Display.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/settings/SettingsScreen.h"
#include "gui/widgets/ButtonSet.h"
#include "link/Requests.h"
#include "platform/BoardTraits.h"
#include "platform/Secrets.h"
#include "setup/system/SystemMenus.h"
#include "zones/EmailZones.h"
#include "zones/Theme.h"

namespace {

// The installation's own: from its file, else from the settings that lie with the till's secrets.
EmailSettingsRecord DefaultMailAccount() {
    const bool isLumo = Board_GetType() == 9 || Board_GetType() == 10;
    const auto file = File_Read(DataRoot() + (isLumo ? "\\Email\\EmailConfigLumo1.bin" : "\\Email\\EmailConfig.bin"));
    EmailSettingsRecord account{};
    if (file && file->size() >= sizeof account) {
        memcpy(&account, file->data(), sizeof account);
    } else {
        const auto take = [](const char* name, auto& field) {
            Stringx(Secret_Read(name).value_or("")).CopyToBuffer(field, sizeof field - 1, '\0');
        };
        take("mail-server", account.Server);
        take("mail-user", account.User);
        take(Secret_Read("mail-sender") ? "mail-sender" : "mail-user", account.Sender);
        take("mail-password", account.Password);
        account.Ssl = 1;
        account.Port = 465;
    }
    account.DefaultAccount = 1;
    return account;
}

// Its server or password may have changed since it was stored.
void RenewDefaultAccount(EmailSettingsRecord& stored) {
    EmailSettingsRecord now = DefaultMailAccount();
    if (!stored.DefaultAccount || !now.Server[0]) return;
    memcpy(now.Email, stored.Email, sizeof now.Email);
    memcpy(now.EmailCc, stored.EmailCc, sizeof now.EmailCc);
    now.AutoEmail = stored.AutoEmail;
    now.HiddenReports = stored.HiddenReports;
    stored = now;
}

class EmailMenu : public BlockMenu {
public:
    EmailMenu() : BlockMenu(RoomOf(Edited)) {}

private:
    using R = EmailSettingsRecord;
    static constexpr uint8_t AccountTouched = 203;

    void Prepare(EventRecord&) override;
    void OnOther(EventRecord&) override;
    void OnButton(EventRecord&, uint16_t) override {
        const WaitBox wait(SettingsSay::Executing);
        Files_Delete(Queue());
    }
    void Update() override;
    void Leave(EventRecord&) override;
    static Path Queue() { return DataRoot() + "\\Dati\\EmailDoc\\*.*"; }

    R Edited{};
    ZoneButton ClearQueue;
};

void EmailMenu::Prepare(EventRecord&) {
    Edited = EmailSettings_Read().value_or(DefaultMailAccount());
    RenewDefaultAccount(Edited);
    const auto text = [](const char* label, BitField place) {
        return Field::Text(label, place, TextFill::Zeros).ValueAt(250);
    };
    Fields.ValueX = 420;
    Fields.AddFields(Diz_EmailConfig, {Field::Flag("Auto Email Mode", FIELD(R, AutoEmail)),
                                       text("Email", FIELD(R, Email)), text("Email CC", FIELD(R, EmailCc))});
    int bit = 0;
    for (const char* report : {"Plu", "Operators-detail", "Operators", "Documents", "Payments", "Tickets lunch",
                               "Discount/charge/cover", "Customer account", "Stock", "Vat", "Condiments", "Financial",
                               "Plu-offer", "Min. stock", "Plu-Refund", "Statistic"}) {
        const Stringx label(Word("|t |t-|t").CStr(),
                            {Word("Hide"), Dict_Text({Diz_WaiterReportRule, report}), Word("Report")});
        Fields.AddField(Diz_EmailConfig, Field::Flag(label, Field_Bits(FIELD(R, HiddenReports), bit++)));
    }
    for (Field field :
         {text("Server", FIELD(R, Server)), text("Username", FIELD(R, User)),
          Field::Secret("Password", FIELD(R, Password)).ValueAt(250), text("Sender", FIELD(R, Sender)),
          Field::Number("Port", FIELD(R, Port)).ValueAt(250), Field::Flag("SSL", FIELD(R, Ssl)).ValueAt(250)})
        Fields.AddField(Diz_EmailConfig, field.ShownIf([this] { return !Edited.DefaultAccount; }));
    ClearQueue.Place(EmailZones::ClearQueue);
    if (Till_Linked()) PosLink_EmailWorker(false);
}

void EmailMenu::Update() {
    const TouchZone mode = ScreenLayout_Zone(Edited.DefaultAccount ? EmailZones::DefaultLook : EmailZones::OwnLook);
    constexpr int side = 46;
    App.FillRect(ClassCApp::ScreenLayer, {mode.X0, mode.Y0, mode.X0 + side - 1, mode.Y0 + side - 1}, Theme::Page);
    Icon_Draw(mode.Value, mode.X0, mode.Y0);
    ClearQueue.ShowIf(!Folder_Entries(Queue(), Files).empty());
}

void EmailMenu::OnOther(EventRecord& event) {
    const bool wantsDefault = event.Arg == 0;
    if (event.Code != AccountTouched || wantsDefault == Edited.DefaultAccount || !Confirm(SettingsSay::AreYouSure))
        return;
    Edited = wantsDefault ? DefaultMailAccount() : R{};
    Fields.EndEdit();
    Fields.Show();
}

void EmailMenu::Leave(EventRecord&) {
    const std::optional<R> stored = EmailSettings_Read();
    if (stored) Edited.Crc = stored->Crc;
    if ((!stored || !std::ranges::equal(BytesOf(Edited), BytesOf(*stored))) && !EmailSettings_Write(Edited))
        Tell(SettingsSay::Failure);
    if (Till_Linked()) PosLink_EmailWorker(true);
}

} // namespace

void Email_Screen(EventRecord& event) { EmailMenu().Run(event); }
