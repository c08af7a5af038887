#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "fiscal/rows/AuditTrail.h"
#include "journal/xml/XmlDelivery.h"
#include "journal/xml/XmlExport.h"
#include "net/cloud/MasterData.h"
#include "net/exchange/Export.h"
#include "net/exchange/Import.h"
#include "service/ServiceMessages.h"
#include "service/exchange/ExchangeScreen.h"
#include "service/support/SupportJobs.h"
#include "service/support/SupportServer.h"

namespace {

constexpr const char* SheetsName = "Q7RExport.csv";
constexpr uint16_t SupportDesk = 0xFFFF; // as a waiter

bool SendSheetsToSupport() {
    SupportServer server;
    if (!server.Connect()) return false;
    NF525_AuditEvent(AuditedOn::ShopTill, AuditType::Backup, SupportDesk, AuditCode::DatabaseSaved);
    const Path file = DataFolder(DataFolders::Export) + "\\" + SheetsName;
    const bool isSent = WhileExecuting("Export Anag", [&] { return Csv_ExportAll(ProfileOf::UsbDisk, file); }) &&
                        server.Send(file, SheetsName);
    File_Delete(file);
    return isSent;
}

bool ResendJournals(bool (*send)()) {
    if (GfeXml_IsEnabled()) return WhileExecuting("Ftp Export", send);
    Tell(ServiceSays::NotNow);
    return false;
}

} // namespace

void MasterData_ExportCsvToFtp() {
    if (!SendSheetsToSupport()) Tell(ServiceSays::Failure, {"Export Anag"});
    if (BackOffice_TakesData() && !WhileExecuting("W7N Export", Cloud_ExportMasterData))
        Tell(ServiceSays::Failure, {"W7N Export"});
}

SupportResult MasterData_ImportCsvFromFtp() {
    const Download sheets = SupportFtp_Download(SupportServer::OwnFolder, SheetsName);
    if (sheets.Result != Download::Fetched)
        return sheets.Result == Download::NoneThere ? SupportResult::NoData : SupportResult::Failed;
    const CsvImport import =
        WhileExecuting(" ", [&] { return Csv_ImportFile(ProfileOf::UsbDisk, sheets.File, SupportDesk); });
    File_Delete(sheets.File);
    if (import.IsDone()) {
        MasterData_Imported();
        return SupportResult::Done;
    }
    const Path log = DataFolder(DataFolders::Export) + "\\Q7RImport.log";
    if (import.WriteErrorLog(log)) SupportFtp_Upload(log, log.FileName());
    File_Delete(log);
    return import.Result == CsvResult::WrongLines ? SupportResult::WrongValue : SupportResult::Failed;
}

bool JournalXml_ResendAll() {
    return ResendJournals([] { return GfeXml_QueueAll() && GfeXml_RunQueuePass(); });
}

bool JournalXml_ResendPending() { return ResendJournals(GfeXml_RunQueuePass); }
