#include "fiscal/files/FiscalStart.h"

#include "core/DateTime.h"
#include "core/file/FileSystem.h"
#include "data/system/SystemData.h"
#include "fiscal/crypto/NfCrypto.h"
#include "fiscal/files/GenericData.h"
#include "fiscal/rows/AuditTrail.h"
#include "fiscal/rows/GrandTotals.h"
#include "fiscal/rows/TaxCounters.h"
#include "fiscal/store/DocumentStore.h"
#include "fiscal/store/PeriodTaxes.h"

namespace {

constexpr const char* Trail = "PisteDaudit.csv";
constexpr const char* SignedFiles[] = {"Fiscal.csv", Trail, "GrandTotal.csv", "ArchiveInfo.csv"};

bool IsNew() {
    return std::ranges::none_of(SignedFiles,
                                [](const char* name) { return FS_FileExists(Nf525_Path(NfFolder::Live, name)); });
}

void Note(AuditType type, AuditCode code, const Stringx& note = "") {
    NF525_AuditEvent(AuditedOn::EveryTill, type, 0, code, note);
}

bool CreateFiles(const Held& held) {
    NfRestaurantData owner = NfRestaurantData_New();
    if (!NF525_ReadRestaurantData(owner) && !NF525_WriteRestaurantData(owner)) return false;
    if (!NfAuditTrail.Create(Nf525_Path(NfFolder::Live, Trail), "0", NfRestaurantData_Text(owner))) return false;
    TaxCounterRecord none = TaxCounter_Empty();
    const bool isDone = FiscalDocuments.CreateFile(held) && FiscalDocuments.CreateProgressives(held) &&
                        TaxCounter_EndUpdate(none) && GrandTotal_WriteHeader() &&
                        NfGenericData_SetMonth(static_cast<uint8_t>(Clock_ReadPacked().Month)) &&
                        NF525_WriteOutOfWork(ReportPeriod::Year);
    if (isDone) Note(AuditType::Initialisation, AuditCode::ConfigurationDone);
    return isDone;
}

FileCheck LoadDocuments(const Held& held, DocumentTaxes& taxes) {
    const auto take = [&](const DocumentLines& document) {
        taxes.Take(document);
        return true;
    };
    taxes = {};
    FiscalDocuments_WalkOlder(take);
    return FiscalDocuments.Load(held, take);
}

FiscalFault CheckDocuments(const Held& held, DocumentTaxes& taxes) {
    if (!FS_FileExists(Nf525_Path(NfFolder::Live, "Fiscal.csv"))) {
        Note(AuditType::IntegrityFault, AuditCode::FiscalFileMissing);
        if (!FiscalDocuments.CreateFile(held)) return FiscalFault::Documents;
    }
    FileCheck check = LoadDocuments(held, taxes);
    if (check == FileCheck::BadSignature) {
        Note(AuditType::IntegrityFault, AuditCode::FiscalFileBadSignature);
        if (FiscalDocuments.Rebuild(held)) check = LoadDocuments(held, taxes);
    }
    if (check == FileCheck::Sound) return FiscalFault::None;
    Note(AuditType::IntegrityFault, AuditCode::FiscalFileUnreadable);
    return FiscalFault::Documents;
}

FiscalFault CheckFiles(const Held& held) {
    if (NfAuditTrail.LoadChain(Nf525_Path(NfFolder::Live, Trail)) != FileCheck::Sound) return FiscalFault::AuditTrail;
    DocumentTaxes taxes;
    const FiscalFault documents = CheckDocuments(held, taxes);
    if (documents != FiscalFault::None) return documents;
    GrandTotalState totals;
    if (GrandTotal_Load(totals) != FileCheck::Sound) {
        Note(AuditType::IntegrityFault, AuditCode::GrandTotalBadSignature);
        return FiscalFault::GrandTotals;
    }
    return PeriodTaxes_Correct(held, taxes.Sum) ? FiscalFault::None : FiscalFault::TaxCounters;
}

} // namespace

bool NF525_Start() {
    if (!NfCrypto_MakeKeys() || !NfCrypto_Init()) return false;
    for (const NfFolder folder : {NfFolder::Live, NfFolder::NextArchive}) {
        if (!FileSystem_CreatePath(Nf525_Path(folder, "").FolderPart())) return false;
    }
    const Held held(FiscalDocuments.Guard);
    if (IsNew() && !CreateFiles(held)) return false;
    const FiscalFault before = SystemData_Get().Nf525State;
    FiscalFault fault = CheckFiles(held);
    if (fault == FiscalFault::None && before == FiscalFault::Archive) fault = before; // only making it puts that right
    if (fault != before) SystemData_SetStateAndSave(fault);
    NfGenericData_Load();
    return fault == FiscalFault::None;
}
