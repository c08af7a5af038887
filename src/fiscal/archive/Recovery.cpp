#include "fiscal/archive/Recovery.h"

#include "core/DateTime.h"
#include "core/file/FileSystem.h"
#include "fiscal/archive/PeriodClosure.h"
#include "fiscal/files/Folders.h"
#include "fiscal/files/GenericData.h"
#include "fiscal/rows/AuditTrail.h"
#include "fiscal/store/DocumentStore.h"
#include "fiscal/store/PeriodTaxes.h"

namespace {

bool IsOfThisShop(const ScratchFolder& archived) {
    NfRestaurantData ours{}, theirs{};
    return NF525_ReadRestaurantData(ours) && NF525_ReadRestaurantData(theirs, archived / "NFRestaurant.dat") &&
           !NfRestaurantData_Differs(ours, theirs);
}

bool Assemble(const ScratchFolder& next, const ScratchFolder& archived, const ArchiveInfoRow& row) {
    constexpr const char* taken[] = {"PisteDaudit.csv", "DocumentProg.csv", "GrandTotal.csv"};
    return FileSystem_CopyAndVerify(next / "NFRestaurant.dat", NfRestaurantData_File()) &&
           ArchiveInfo_Write(row.Swapped(), next / ArchiveInfoName) &&
           std::ranges::all_of(
               taken, [&](const char* name) { return FileSystem_CopyAndVerify(next / name, archived / name); }) &&
           File_Replace(next / "Fiscal.csv", TextBytes(FiscalFile_Header()));
}

// The two folders change places in one step.
bool PutInPlace(const ScratchFolder& next) {
    const Held held(FiscalDocuments.Guard);
    const Path live = Nf525_Folder(NfFolder::Live);
    if (TheDisk().Swap(next.Folder.View(), live.View()) < 0) return false;
    TheDisk().FlushFolder(live.FolderPart().View());
    FiscalDocuments.AwaitArchive(held, false);
    NfAuditTrail.LoadChain(Nf525_Path(NfFolder::Live, "PisteDaudit.csv"));
    PeriodTaxes_Reset(held);
    NF525_WriteOutOfWork(ReportPeriod::Year);
    NfGenericData_SetMonth(static_cast<uint8_t>(Clock_ReadPacked().Month));
    return NF525_LoadPeriodNumbers() &&
           FiscalDocuments.Load(held, [](const DocumentLines&) { return true; }) == FileCheck::Sound;
}

ArchiveCheck Recover(const Path& archive, Stringx& note) {
    const ScratchFolder archived("NFRecovery"), next("NFDataTmp");
    if (const ArchiveCheck check = NF525_OpenArchive(archive, archived.Folder); check != ArchiveCheck::Sound)
        return check;
    if (!IsOfThisShop(archived)) return ArchiveCheck::Foreign;
    const auto row = ArchiveInfo_ReadLast(archived / ArchiveInfoName);
    if (!row || !Assemble(next, archived, *row) || !PutInPlace(next)) return ArchiveCheck::Damaged;
    note += Stringx("|s|l;|l;|l;",
                    {row->Text(), SystemData_GetCounter32(ReportPeriod::Day),
                     SystemData_GetCounter32(ReportPeriod::Month), SystemData_GetCounter32(ReportPeriod::Year)})
                .View();
    return ArchiveCheck::Sound;
}

} // namespace

ArchiveCheck NF525_RecoverFromArchive(const Path& archive) {
    Stringx note = archive.FileName() + ";";
    const ArchiveCheck result = Recover(archive, note);
    const bool isDone = result == ArchiveCheck::Sound;
    if (isDone) SystemData_SetStateAndSave(FiscalFault::None);
    NF525_AuditEvent(AuditedOn::EveryTill, AuditType::Restore, NoOperator,
                     isDone ? AuditCode::FiscalDataRecovered : AuditCode::RecoveryFailed, note);
    return result;
}
