#include "customers/accounts/AccountLoan.h"
#include "core/archive/FolderArchive.h"
#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "customers/CustomerMessages.h"
#include "data/accounts/AccountFile.h"
#include "data/system/Role.h"
#include "link/FetchFile.h"
#include "link/Requests.h"
#include "link/ServerLink.h"

namespace {

Path CopyFolder() { return AccountFolder() + "\\CustomerNetClient"; }

// The server's own till has the files themselves, which may be newer than the copy by now.
bool TakeCopy(const Path& package, uint16_t customer) {
    if (!Till_IsClient()) return true;
    FolderArchive archive;
    if (!archive.Open(package, false) || !archive.Extract(CopyFolder())) return false;
    const Path own = AccountFile_Path(customer), sent = CopyFolder() + "\\" + own.FileName().View();
    const bool hasMovements = File_Exists(sent) ? File_Copy(sent, own, true) : CustomerAccount_Reset(customer);
    return hasMovements && CustomerAccount_MergeNetCopy();
}

} // namespace

AccountLoan::AccountLoan(uint16_t customer) : Customer(customer) {
    if (!Till_Linked()) return;
    Folder_CreatePath(CopyFolder());
    Folder_Empty(CopyFolder());
    const Path package = CopyFolder() + "\\Customer.zip";
    const FetchedFile fetched = [&] {
        const WaitBox box(CustomerSays::Wait);
        return PosLink_FetchFile(package, Net::FileKind::Account, customer);
    }();

    IsLent = fetched.Status != Net::FileStatus::InUse;
    IsGranted = fetched.Status == Net::FileStatus::Last && TakeCopy(package, customer);
    if (fetched.Status == Net::FileStatus::NotAvailable)
        IsGranted = !Till_IsClient() || CustomerAccount_Reset(customer);
    if (IsGranted) return;
    if (IsLent) {
        Tell(CustomerSays::Failure);
        return;
    }
    CCustomerCursor record;
    record.Read(customer);
    Tell(CustomerSays::InUse, {record.Name, Stringx("POS |2#", {fetched.Holder})});
}

AccountLoan::~AccountLoan() {
    if (!IsLent) return;
    // Alone, this till would ask for it once more. But a payment whose answer was lost is still to be booked on it.
    if (IsGranted && Till_IsClient() && Server().IsConnected()) CustomerAccount_Reset(Customer);
    Folder_Empty(CopyFolder());
    PosLink_SetSessionValue(Net::SessionValue::Account, 0);
}
