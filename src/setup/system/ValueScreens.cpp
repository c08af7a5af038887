// Three screens of four values each.
#include "core/AddressText.h"
#include "data/system/SetupEdit.h"
#include "data/system/SystemData.h"
#include "gui/settings/ValueRows.h"
#include "link/ftp/FtpSession.h"
#include "setup/system/SystemMenus.h"

namespace {

class NetAddressScreen : public ValueRows {
    void Prepare(EventRecord&) override {
        const auto row = [](const char* label, BitField place) {
            return Field::Address(label, place).Accepts([](const TypedAnswer& typed) {
                return Ip_ParseDotted(typed.Text.View()).has_value();
            });
        };
        Show(Settings.AsRoom(), Dizionario,
             {row("Gateway", FIELD(SetupRecord, Gateway)), row("DNS 1", FIELD(SetupRecord, Dns1)),
              row("DNS 2", FIELD(SetupRecord, Dns2)), row("Subnet Mask", FIELD(SetupRecord, SubnetMask))});
    }

    // The adapter takes its addresses when the till starts.
    void Leave(EventRecord& event) override {
        if (std::ranges::equal(Settings.AsRoom(), BytesOf(Setup()))) return;
        if (!Settings.Save()) return Tell(SettingsSay::Failure);
        Program_End(event, ProgramEnd::SwitchOff);
    }

    SetupEdit Settings;
};

class UpgradeServerScreen : public ValueRows {
    static constexpr uint16_t Page = 14, Record = 1;
    static constexpr uint8_t Test = 211;

    void Prepare(EventRecord&) override {
        TableRec_Read(Page, Record, RoomOf(Account));
        Before = Account;
        Show(RoomOf(Account), Diz_Ftp_Support,
             {Field::Text("Server Name", FIELD(FtpRecord, Host), TextFill::Zeros),
              Field::Text("User Name", FIELD(FtpRecord, User), TextFill::Zeros),
              Field::Secret("Password", FIELD(FtpRecord, Password)),
              Field::Number("FTP Port", FIELD(FtpRecord, Port))});
    }

    bool Connects() const {
        const WaitBox wait(SettingsSay::Executing, {Dict_Text({Diz_Msg, "Connection to Server.."})});
        return FtpSession().Connect(Account);
    }

    void OnOther(EventRecord& event) override {
        if (event.Code != Test) return ValueRows::OnOther(event);
        Tell(Connects() ? SettingsSay::Done : Says::NoFtpServer);
    }

    void Leave(EventRecord&) override {
        if (!std::ranges::equal(BytesOf(Account), BytesOf(Before)) && !TableRec_Write(Page, Record, RoomOf(Account)))
            Tell(SettingsSay::Failure);
    }

    FtpRecord Account{}, Before{};
};

class PeriodCountersScreen : public ValueRows {
    void Prepare(EventRecord&) override {
        const auto row = [](const char* label, ReportPeriod period) {
            return Field::Number(label, FIELD_AT(SystemDataRecord, ReportCounters[static_cast<int>(period)]));
        };
        Show(RoomOf(Shown), Dizionario,
             {row("Day", ReportPeriod::Day), row("Month", ReportPeriod::Month), row("Year", ReportPeriod::Year),
              row("Shifts", ReportPeriod::Shifts)});
    }

    void Changed(size_t row) override {
        if (!SystemData_SetCounter32(Shown.ReportCounters[row], static_cast<ReportPeriod>(row)))
            Tell(SettingsSay::Failure);
        Shown = SystemData_Get();
    }

    SystemDataRecord Shown = SystemData_Get();
};

} // namespace

void NetAddress_Screen(EventRecord& event) { NetAddressScreen().Run(event); }
void UpgradeServer_Screen(EventRecord& event) { UpgradeServerScreen().Run(event); }
void PeriodCounters_Screen(EventRecord& event) { PeriodCountersScreen().Run(event); }
