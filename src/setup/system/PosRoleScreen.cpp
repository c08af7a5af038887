#include "core/AddressText.h"
#include "core/net/TcpStream.h"
#include "customers/CustomerMessages.h"
#include "data/records/Waiters.h"
#include "data/system/FeatureLimits.h"
#include "data/system/Rights.h"
#include "data/system/Role.h"
#include "data/system/SetupEdit.h"
#include "fiscal/files/GenericData.h"
#include "fiscal/rows/AuditTrail.h"
#include "fiscal/support/SupportKeys.h"
#include "gui/input/OperatorKey.h"
#include "gui/screen/Modal.h"
#include "gui/settings/ValueRows.h"
#include "gui/widgets/ButtonGroup.h"
#include "link/ServerLink.h"
#include "link/ServerWait.h"
#include "link/protocol/Addresses.h"
#include "net/client/Away.h"
#include "net/scan/OwnAddress.h"
#include "platform/Thread.h"
#include "reports/stats/StatUpkeep.h"
#include "sale/table/OpenTable.h"
#include "setup/system/SystemMenus.h"
#include "zones/PosRoleZones.h"
#include "zones/Screens.h"

namespace {

constexpr Msg AskWithoutServer{39, "NO reply from |t_Continue ?"},
    AskLose{39, "What was programmed alone is lost_Continue ?"};

// As a client without a server this till could do nothing.
bool MayBecomeClient() {
    constexpr int longestMs = 2000;
    const NetAddress server = PosLink_ShopServer();
    return (TcpStream::Connect(server, longestMs).IsOpen() || Confirm(AskWithoutServer, {Ip_Text(server.Ip)})) &&
           (!Away_HasProgrammed() || Confirm(AskLose));
}

enum class TerminalRole : uint8_t { Alone, Server, Client }; // in the order of their keys

// A till alone is a server that keeps the address of its own number.
TerminalRole RoleOf(const SetupRecord& settings) {
    if (settings.OwnNumberAddress || !settings.Networked) return TerminalRole::Alone;
    return settings.Server ? TerminalRole::Server : TerminalRole::Client;
}

class PosRoleScreen : public SettingsScreen {
    using Zones = PosRoleZones;
    static constexpr int MostTills = 32;

    void Prepare(EventRecord&) override {
        const bool mayServe = SysMode_FeatureEnabled(Feature::ServerRole),
                   mayLink = SysMode_FeatureEnabled(Feature::NetworkRole);
        Roles.Add(TriState_AtZone(Zones::Alone));
        if (mayServe && mayLink) Roles.Add(TriState_AtZone(Zones::Server));
        if (!mayServe || mayLink) Roles.Add(TriState_AtZone(Zones::Client));
        Update();
    }

    void Update() override {
        Roles.Select(Zones::Alone + static_cast<uint8_t>(Role));
        Zone_DrawValue(Zones::Number, {"|2#", {Number}});
    }

    // The fiscal files carry the till's number: only a technician changes it, and only after a closing.
    static bool TechnicianMayWork() { return NF525_ReadOutOfWork() && NF525_GetSupportKeyOperator(); }

    // A client closes no day, and has no bills but its server's.
    static bool MayServeAnother() {
        const auto open = Away_OwnBill();
        if (NF525_ReadOutOfWork() && !open) return true;
        const Stringx reason =
            open ? Stringx("|t : |t", {Table_Label(*open), Word("not paid yet")}) : Word("before the day is closed");
        return Tell(SettingsSay::NotNow, {reason}), false;
    }

    // Other changes leave the figures alone. False: a note could not be written.
    bool LeavesOrJoinsServer() const {
        if (Till_IsClient()) return Away_Begin();
        return Role == TerminalRole::Client ? Away_End() : Till_Linked() || Report_BeginShop();
    }

    void OnButton(EventRecord&, uint16_t key) override {
        const bool isNumber = key == Zones::Minus || key == Zones::Plus;
        const bool becomesServer = key == Zones::Server && !Setup().Server; // one that was set to stand alone is one
        if ((isNumber || becomesServer) && !TechnicianMayWork())
            return Tell(SettingsSay::NotNow,
                        {Word(NF525_ReadOutOfWork() ? "without a technician" : "before the day is closed")});
        if (key == Zones::Client && !Till_IsClient() && !MayServeAnother()) return;
        if (isNumber)
            Number = (Number - 1 + (key == Zones::Plus ? 1 : MostTills - 1)) % MostTills + 1;
        else
            Role = static_cast<TerminalRole>(key - Zones::Alone);
    }

    void Leave(EventRecord& event) override {
        constexpr const char* words[] = {"STDALONE", "SERVER", "CLIENT"};
        const auto audit = [&](AuditCode code, const Stringx& note) {
            NF525_AuditEvent(AuditedOn::EveryTill, AuditType::SpecialFunction, event.OperatorNumber, code, note);
        };
        const bool hasNewRole = Role != RoleOf(Setup()), hasNewNumber = Number != Setup().PosNumber;
        if (!hasNewRole && !hasNewNumber) return;
        if (hasNewRole && Role == TerminalRole::Client && !MayBecomeClient()) return;
        if (hasNewRole && !LeavesOrJoinsServer()) return Tell(SettingsSay::Failure);
        SetupEdit settings;
        if (hasNewRole) {
            audit(AuditCode::EditNetworkMode, words[static_cast<int>(Role)]);
            settings->Networked = 1;
            settings->Server = Role != TerminalRole::Client;
            settings->OwnNumberAddress = Role == TerminalRole::Alone;
        }
        if (hasNewNumber) audit(AuditCode::EditTerminalNumber, Stringx(Number));
        settings->PosNumber = static_cast<uint8_t>(Number);
        if (!settings.Save()) return Tell(SettingsSay::Failure);
        Net_ApplyOwnAddress();
        Program_End(event, ProgramEnd::SwitchOff);
    }

    TerminalRole Role = RoleOf(Setup());
    int Number = Setup().PosNumber;
    CButtonBar Roles{3};
};

uint32_t LastLogOn = 0;

// Whoever only was impatient leaves the question standing, and the till would stay away from its server.
bool ServerIsBack() {
    constexpr uint32_t everyMs = 2000;
    if (Ticks_Now() - LastLogOn < everyMs) return false;
    const bool isBack = Server_IsThere() && Server().LogOn();
    LastLogOn = Ticks_Now();
    return isBack;
}

} // namespace

void PosRole_Screen(EventRecord& event) { PosRoleScreen().Run(event); }

bool PosRole_ChangeWhileWaiting() {
    Stringx code;
    LastLogOn = Ticks_Now();
    OperatorKey_Reset(); // a key that lies there counts
    if (OperatorKey_Poll(&code) != KeyChange::Changed) {
        const auto typed = Keyboard_Ask(
            {.Title = Word("KEY #"), .Mode = KeyMode::Hidden, .Rules = {.Most = 14}, .IsNeedless = ServerIsBack});
        if (typed) code = typed->Text;
    }
    CWaiterCursor waiter;
    const uint16_t found = waiter.FindByCode(code);
    if (found == 0 || found == CWaiterCursor::NoKey) return false;
    if (!waiter.Record.Manager || Waiter_IsShutOut(found, waiter.Record)) {
        Tell(CustomerSays::NotAllowed, {Waiter_Lacking(waiter, Right::Manager)});
        return false;
    }
    const Modal over;
    EventRecord event;
    event.OperatorNumber = found;
    event.NextScreen = Screens::PosRole;
    PosRoleScreen().Run(event);
    return event.NextScreen == NoScreen;
}
