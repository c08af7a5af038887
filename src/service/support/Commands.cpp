#include "service/support/Commands.h"

#include "core/file/UsbDisk.h"
#include "data/accounts/AccountBackup.h"
#include "data/accounts/AccountUpkeep.h"
#include "data/cards/CardBackup.h"
#include "data/records/Customers.h"
#include "data/records/FtpAccounts.h"
#include "data/store/DatabaseBackup.h"
#include "data/system/Role.h"
#include "fiscal/rows/AuditTrail.h"
#include "gui/screen/Screen.h"
#include "gui/settings/SettingsMessages.h"
#include "platform/Secrets.h"
#include "reports/stats/StatUpkeep.h"
#include "sale/keypages/KeyLayerBuilder.h"
#include "service/ServiceMessages.h"
#include "service/backup/CardOwner.h"
#include "service/backup/UsbBackup.h"
#include "service/hwtest/TouchCheck.h"
#include "service/menu/Viewers.h"
#include "service/packages/Imports.h"
#include "service/support/SupportJobs.h"
#include "service/support/SupportServer.h"
#include "zones/Screens.h"

namespace {

constexpr Msg WrongArgument{9, "Wrong value.._operation is failure"};
constexpr Msg UnknownCommand{9, "Error !!_Unknown Command !"};
constexpr const char* CodesName = "support-codes";

constexpr SupportResult ToScreen(uint16_t screen) { return static_cast<SupportResult>(screen); }
SupportResult Outcome(bool done, SupportResult then = SupportResult::Done) {
    return done ? then : SupportResult::Failed;
}

SupportResult CloseAfter(bool done, const Msg& message) {
    if (done) Tell(message);
    return Outcome(done, SupportResult::SwitchOff);
}

// The two kinds of plain commands
template<bool (*Job)(), SupportResult Then = SupportResult::Done> SupportResult Does(const Stringx&) {
    return Outcome(Job(), Then);
}
template<SupportResult Result> SupportResult Gives(const Stringx&) { return Result; }

// Another till's card is neither read nor changed.
template<bool (*Job)()> bool WithOwnCard() { return StorageCard_IsUsable() && Job(); }

SupportResult UpgradeCommand(const Stringx& argument) {
    return CloseAfter(Support_Upgrade(argument), ServiceSays::Upgraded);
}
SupportResult DeleteLogs(const Stringx&) { return CloseAfter(SupportLogs_DeleteAll(), ServiceSays::Done); }

// Only no number at all means all customers.
SupportResult RestoreCustomer(const Stringx& argument) {
    const int64_t number = argument.IsInteger() && argument.Length() < 10 ? argument.ToInt64() : 0;
    if (!argument.IsEmpty() && (number < 1 || number > Table_Capacity<CustomerRecord>()))
        return SupportResult::WrongValue;
    const auto restore = [&] {
        return StorageCard_IsUsable() && CustomerAccount_Restore(static_cast<uint16_t>(number));
    };
    return CloseAfter(WhileExecuting("Customer Restoring", restore), ServiceSays::Upgraded);
}

SupportResult RestoreCards(const Stringx&) {
    return Till_IsClient() ? SupportResult::NotOnClient : Outcome(WithOwnCard<CardBalances_Restore>());
}

SupportResult CheckDepartments(const Stringx&) {
    if (!DeptCheck_Repair()) return ToScreen(Screens::Start);
    SystemData_SetStatusBits(AllPages);
    return SupportResult::Restart;
}

SupportResult ShowNoticePicture(const Stringx&) {
    SupportNotice_Show();
    return ToScreen(Screens::Start);
}

SupportResult ExportCsv(const Stringx&) {
    MasterData_ExportCsvToFtp();
    return ToScreen(Screens::Start);
}

bool OrderFtpBackup() { return Launcher_IsThere() && SupportFtp_WriteJobFile(FtpJob::Backup); }
bool OrderFtpRestore() { return Launcher_IsThere() && SupportFtp_WriteJobFile(FtpJob::Restore); }
bool AskForDiagnostics() { return File_Replace(DiagnosticsMarker, {}); }
bool ImportLanguage() { return Language_ImportFromArchive("\\USB DISK\\ImportSystem.qgz"); }
bool ImportWaiterPictures() {
    return WaiterImages_Import("\\USB DISK\\WAITER") && SystemData_SetStatusBits(WaiterKeys);
}
bool SendCard() { return SdBackup_ZipToFtp(CardBackupRoot); }
bool SendCardJournals() { return SdBackup_ZipToFtp(Path(CardBackupRoot) + "\\XmlExportBkp"); }
bool Riepiloga_Reset() { return Confirm(ServiceSays::Confirm) && WhileExecuting(" ", CustomerAccounts_Clear); }

bool ImportOlderRelease() {
    if (UsbDisk::Find())
        return WhileShowing(ServiceSays::Transferring, "USB PEN",
                            [] { return ReleaseExport_Import("\\USB DISK\\ExportToQ7r32"); });
    Tell(ServiceSays::NeedUsbDisk);
    return false;
}

// What a command can't do without. A failure names what is missing of it.
struct Need {
    const char* Name;
    bool (*IsThere)();
};
constexpr Need NoNeed{" ", [] { return true; }};
constexpr Need UsbStick{"USB Disk", [] { return UsbDisk::Find().has_value(); }};
constexpr Need OwnCard{"SD-Card", StorageCard_IsUsable};
constexpr Need DeskAccount{"FTP-Server", [] { return FtpAccount_Support().has_value(); }};
constexpr Need SystemLauncher{"Launcher", Launcher_IsThere};

struct SupportCommand {
    int Slot;              // the audit trail names it, never the code
    const char* FirstCode; // of a new till
    SupportResult (*Run)(const Stringx& argument);
    const char* Word = nullptr; // of its wait box; null: it shows its own boxes
    Need Needs = NoNeed, AlsoNeeds = NoNeed;
};

constexpr SupportCommand SupportCodeTable[] = {
    {0, "51406917", UpgradeCommand, nullptr, DeskAccount},
    {1, "80142759", Does<Clone_ImportFromFtp, SupportResult::Restart>, nullptr, DeskAccount},
    {2, "904613", Does<OrderFtpBackup, SupportResult::ToLauncher>, nullptr, DeskAccount, SystemLauncher},
    {3, "1520948", Does<OrderFtpRestore, SupportResult::ToLauncher>, nullptr, DeskAccount, SystemLauncher},
    {4, "481957", Does<Clone_ExportToFtp>, nullptr, DeskAccount},
    {5, "5091402851", RestoreCustomer, nullptr, OwnCard},
    {7, "9480156", RestoreCards, "Cards Restoring", OwnCard},
    {8, "615042980", Gives<ToScreen(Screens::DatabaseRestore)>},
    {9, "8071490", Does<Clone_ExportToUsb, ToScreen(Screens::Start)>, nullptr, UsbStick},
    {10, "70916140538061", Does<WithOwnCard<CardBackup_Rotate>>, " ", OwnCard},
    {11, "2819405", Does<SupportLogs_SendByFtp>, nullptr, DeskAccount},
    {13, "503169087", ShowNoticePicture},
    {15, "840152096", Does<ImportOlderRelease, SupportResult::SwitchOff>, nullptr, UsbStick},
    {16, "790218", DeleteLogs},
    {17, "5104831", Does<SupportLogs_CopyToUsb>, "LOG Copy", UsbStick},
    {18, "6091", Does<AskForDiagnostics, SupportResult::Restart>},
    {19, "8190537", Does<ImportLanguage, SupportResult::Restart>, "Language", UsbStick},
    {20, "160597018", CheckDepartments, "Dept-Check"},
    {21, "90718", Gives<ToScreen(Screens::FiscalAccess)>},
    {22, "5810493", ExportCsv},
    {23, "7052", Gives<ToScreen(Screens::SystemInformation)>},
    {24, "6207", Does<WithOwnCard<CustomerAccounts_ConvertFromCard>, SupportResult::Restart>, " ", OwnCard},
    {25, "5829", Gives<SupportResult::BrowsePictures>},
    {26, "90412038", Gives<SupportResult::SlideShow>},
    {27, "4018270", Does<JournalXml_ResendAll>},
    {28, "610842", Does<TrueReport_ResetServer>, " "},
    {29, "9016", Gives<ToScreen(Screens::Manual)>},
    {30, "1305897", [](const Stringx&) { return MasterData_ImportCsvFromFtp(); }, nullptr, DeskAccount},
    {31, "2540196", Does<WithOwnCard<SendCard>>, nullptr, OwnCard, DeskAccount},
    {32, "81059", Gives<SupportResult::Unknown>},
    {33, "208417950", Does<WithOwnCard<SendCardJournals>>, nullptr, OwnCard, DeskAccount},
    {34, "17053906", Does<JournalXml_ResendPending>},
    {35, "590412", [](const Stringx& argument) { return Outcome(Support_ConnectAssistance(argument)); },
     "Connecting to remote assistance..."},
    {36, "807153026", Does<ImportWaiterPictures>, "Import", UsbStick},
    {38, "4051960213804", Does<Riepiloga_Reset>},
    {39, "7068", Does<OpenBills_Reassign>, " "},
};

Stringx StoredCodes() {
    if (const auto stored = Secret_Read(CodesName)) return *stored;
    Stringx first = "";
    for (const SupportCommand& command : SupportCodeTable)
        first += Stringx("|i |t\n", {command.Slot, command.FirstCode}).View();
    Secret_Make(CodesName, first.View());
    return first;
}

// The code part of what was typed, as far as the first point
const SupportCommand* CommandFor(const Stringx& typed) {
    const Stringx code = typed.View().substr(0, typed.View().find('.'));
    if (code.IsEmpty()) return nullptr;
    for (const Stringx& line : StoredCodes().SplitAny("\r\n")) {
        const std::vector<Stringx> words = line.SplitAny(" \t");
        if (words.size() != 2 || words[1] != code) continue;
        const auto found = std::ranges::find(SupportCodeTable, words[0].ToLong(), &SupportCommand::Slot);
        if (found != std::end(SupportCodeTable)) return found;
    }
    return nullptr;
}

void TellFailure(const Stringx& typed) {
    const SupportCommand& command = *CommandFor(typed);
    const Need& missing = command.Needs.IsThere() ? command.AlsoNeeds : command.Needs;
    Tell(ServiceSays::Failure, {missing.IsThere() ? NoNeed.Name : missing.Name});
}

void OpenWith(EventRecord& event, uint16_t screen, uint16_t parameter) {
    event.ScreenParam = parameter;
    Screen_GoTo(event, screen);
}

} // namespace

std::optional<SupportResult> SupportCommand_Run(const Stringx& typed) {
    const SupportCommand* command = CommandFor(typed);
    if (!command) return {};
    const size_t point = std::min(typed.View().find('.'), typed.View().size());
    const Stringx argument = typed.View().substr(std::min(point + 1, typed.View().size()));
    NF525_AuditEvent(AuditedOn::ShopTill, AuditType::SpecialFunction, 0, AuditCode::DirectFunction,
                     Stringx(argument.IsEmpty() ? "Command : |i" : "Command : |i.|t", {command->Slot, argument}));
    const auto run = [&] { return command->Run(argument); };
    return command->Word ? WhileExecuting(command->Word, run) : run();
}

bool SupportCommand_Take(EventRecord& event, const Stringx& typed) {
    const auto result = SupportCommand_Run(typed);
    if (!result) return false;
    if (*result == SupportResult::Done) KeyLayers_RunPending(); // the next sale may begin on this very screen
    switch (const auto number = static_cast<uint16_t>(*result); *result) {
    case SupportResult::NoData: Tell(ServiceSays::NoData); break;
    case SupportResult::WrongValue: Tell(WrongArgument); break;
    case SupportResult::NotOnClient: Tell(SettingsSay::OnlyOnServer); break;
    case SupportResult::Unknown: Tell(UnknownCommand); break;
    case SupportResult::Failed: TellFailure(typed); break;
    case SupportResult::Done: TellResult(true); break;
    case SupportResult::ToLauncher: Program_End(event, ProgramEnd::ToLauncher); break;
    case SupportResult::Restart: Program_End(event, ProgramEnd::Restart); break;
    case SupportResult::SwitchOff: Program_End(event, ProgramEnd::SwitchOff); break;
    case SupportResult::BrowsePictures: OpenWith(event, Screens::PictureViewer, BrowsePictures); break;
    case SupportResult::SlideShow: OpenWith(event, Screens::PictureViewer, SlideShow); break;
    default: OpenWith(event, number, number == Screens::Manual ? FunctionHelp : 0);
    }
    return true;
}
