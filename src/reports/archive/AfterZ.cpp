/*
 * Does the work that follows a closing: it sends waiting XML reports, runs the export queue, backs
 * the database up to the card and sends changed master data. The steps share the flag that tells
 * of a modified database: the backup clears it, and a failure sets it again so that the next
 * closing retries. Training closings do none of this. The automatic journal export is a separate
 * entry with its own result.
 */
#include "reports/archive/AfterZ.h"

#include "core/file/File.h"
#include "data/store/DatabaseBackup.h"
#include "data/system/Dictionary.h"
#include "data/system/Role.h"
#include "fiscal/archive/ArchiveStore.h"
#include "gui/screen/StatusBar.h"
#include "journal/ArchiveExport.h"
#include "journal/xml/XmlDelivery.h"
#include "journal/xml/XmlExport.h"
#include "platform/Trouble.h"
#include "reports/Hooks.h"
#include "reports/ReportMessages.h"
#include "reports/archive/XmlExport.h"

namespace {

void TellFor(int seconds, const Msg& message, const Stringx& insert = "") {
    if (seconds == 0) return Tell(message, {insert});
    CMsgBox().Show(message.Number, message.Code, message.Text, {insert}, {}, seconds);
}

constexpr uint32_t NotBackedUp = 0x100E0000; // on the status bar, until the next closing

// The note has content, so the till has had a card of its own, but none can be used now.
bool OwnCardIsMissing() { return !StorageCard_IsUsable() && File_GetSize(StorageCard_OwnNote()) > 0; }

void BackUpDatabase(uint16_t waiter, int seconds) {
    // The lambda ends the wait box before a notice about the result can open.
    BackupResult result = [&] {
        const WaitBox wait(ReportSays::BackingUp);
        return Database_BackupToCard(waiter);
    }();
    // Overrules whatever the backup returned: without the till's own card it counts as failed.
    if (OwnCardIsMissing()) {
        SystemData_SetDbModified(true); // the next closing makes it, perhaps on a new one
        LastTrouble = Trouble::DiskGone;
        result = BackupResult::Failed;
    }
    if (result == BackupResult::Failed) {
        StatusBar.AddMessage(NotBackedUp, Dict_Text({Diz_Msg, "failure to create a backup"}));
        // With a time limit the status bar alone tells of the failure; a box appears only where
        // someone can touch it.
        if (seconds == 0) Tell(ReportSays::NotNow, {Word("Backup")});
    }
    if (result == BackupResult::ClockBehind) TellFor(seconds, ReportSays::ClockBehind);
}

void ExportMasterDataAfterZ(int seconds) {
    const bool isSent = [] {
        const WaitBox wait(ReportSays::Executing, {Word("Ftp Export")});
        return SendToBackOffice();
    }();
    if (isSent) return;
    SystemData_SetDbModified(true); // the backup has cleared it: else the next closing would send nothing
    TellFor(seconds, ReportSays::Failure, Word("Ftp Export"));
}

} // namespace

void Report_ExportAfterZ(uint16_t waiter, ReportPeriod period, bool training, int seconds) {
    if (training) return;
    if (period == ReportPeriod::Month && !Till_IsClient()) NF525_TidyArchiveStore(0);
    if (!Till_IsClient() && Report_XmlFilesWait()) {
        const WaitBox wait(ReportSays::SendingReport);
        Report_SendXmlFiles();
    }
    if (period == ReportPeriod::Day && GfeXml_IsEnabled()) {
        const WaitBox wait(ReportSays::SendingReport);
        GfeXml_RunQueuePass();
    }
    // Goes before the new attempt, which puts the message back if it fails too.
    StatusBar.RemoveMessage(NotBackedUp);
    // Read before the backup clears it, as the master data export below depends on the same
    // answer.
    const bool isModified = SystemData_Get().DatabaseModified;
    // A missing card brings the backup up even without changes, so each such closing reports it
    // again.
    if (isModified || OwnCardIsMissing()) BackUpDatabase(waiter, seconds);
    if (isModified && GfeXml_IsEnabled()) ExportMasterDataAfterZ(seconds);
}

bool Report_AutoJournalExportIsOn() { return Setup().JournalVariant == 1; }

bool Report_AutoJournalExport(int seconds) {
    for (const Journal journal : {Journal::Main, Journal::Training}) {
        const ArchiveExport result = Journal_ExportArchives(journal);
        if (result == ArchiveExport::NoRoom) TellFor(seconds, ReportSays::NoRoomOnUsb);
        if (result == ArchiveExport::Failed)
            TellFor(seconds, ReportSays::Failure, Dict_Text({Diz_Utility, "Data Export     "}));
        // The first journal that isn't done ends the export: if Main fails, Training isn't tried.
        if (result != ArchiveExport::Done) return false;
    }
    return true;
}
