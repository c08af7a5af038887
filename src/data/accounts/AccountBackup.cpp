/*
 * Copies the account index and the movement files of changed customers to the storage card, and
 * takes them back from there. Numbers of changed customers gather in a set that a worker empties
 * in one go, so several changes in quick succession may cost one copy. Each copy is made under the
 * accounts' lock, while a second lock protects just the set and the worker. The way back sets
 * balances from the movements where these can be read in full, and from an index where they can't.
 */
#include "data/accounts/AccountBackup.h"

#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "core/file/Staged.h"
#include "core/sync/Worker.h"
#include "data/accounts/AccountStore.h"
#include "data/store/DatabaseBackup.h"

#include <memory>
#include <set>

namespace {

const Path Folder = "\\Storage Card\\Q7RBACKUP\\CUSTOMER";

Lock Guard;
std::set<uint16_t> Waiting;
std::unique_ptr<Worker> Copier;

Path OnCard(const Path& file) { return Folder + "\\" + file.FileName().View(); }

void Copy(uint16_t customer) {
    const Held held(CustomerAccounts_Lock()); // nobody may append meanwhile
    const Path file = AccountFile_Path(customer), copy = OnCard(file);
    // The destination comes first here, while File_Copy takes the source first. The index goes
    // along with each customer, so that his balance on the card matches his movements.
    File_CopyAndVerify(OnCard(AccountIndex_Path()), AccountIndex_Path());
    // Once an account is forgotten its file is gone, and then its copy has to go too.
    if (File_Exists(file))
        File_CopyAndVerify(copy, file);
    else if (File_Exists(copy))
        File_Delete(copy);
}

void CopyAll() {
    std::set<uint16_t> customers;
    {
        // Guard is released before Copy takes the accounts' lock. Those who post hold that lock
        // when they call AccountBackup_Add, which takes Guard: holding both here in the opposite
        // order could block both sides for good.
        const Held held(Guard);
        customers.swap(Waiting);
    }
    if (!StorageCard_IsUsable() || !Folder_CreatePath(Folder)) return;
    for (const uint16_t customer : customers) Copy(customer);
}

std::optional<AccountRecord> BackedUp(uint16_t customer) {
    const auto bytes = File_Read(OnCard(AccountIndex_Path()));
    AccountRecord record;
    // A rest shorter than a record is ignored: of 200 bytes, the records at 0 and 96 are read, and
    // 192 + 96 is too far.
    for (size_t at = 0; bytes && at + sizeof record <= bytes->size(); at += sizeof record) {
        std::copy_n(bytes->begin() + static_cast<long>(at), sizeof record, RoomOf(record).begin());
        if (record.Customer == customer && record.Crc == Record_Crc(record)) return record;
    }
    return {};
}

} // namespace

void AccountBackup_Add(uint16_t customer) {
    if (!StorageCard_IsUsable()) return;
    const Held held(Guard);
    Waiting.insert(customer);
    if (!Copier) Copier = std::make_unique<Worker>(CopyAll);
    Copier->Wake();
}

void AccountBackup_AddMissing() {
    if (!StorageCard_IsUsable()) return;
    for (const FolderEntry& file : Folder_Entries(AccountFolder() + "\\*_Customer.bin", Files))
        if (!File_Compare(file.Full(), OnCard(file.Full())))
            AccountBackup_Add(static_cast<uint16_t>(file.Name.ToLong()));
}

void CustomerAccounts_Stop() {
    std::unique_ptr<Worker> last;
    {
        const Held held(Guard);
        last = std::move(Copier);
    }
    // Outside Guard, because CopyAll takes it too. The call after it copies on this thread
    // whatever is still waiting.
    last.reset();
    CopyAll();
}

bool CustomerAccount_Restore(uint16_t customer) {
    if (customer == 0) {
        const Held held(CustomerAccounts_Lock());
        auto files = Folder_Exists(Folder) ? Staged::Copy(Folder, AccountFolder()) : std::nullopt;
        return files && files->Install() && AccountIndex_AddUp(held);
    }
    const auto record = BackedUp(customer);
    if (!record) return false;
    AccountChange account(customer);
    if (!File_Copy(OnCard(AccountFile_Path(customer)), AccountFile_Path(customer), true)) return false;
    // Read once more, since the file inside account was loaded before the copy replaced it.
    const AccountFile movements(customer);
    return account.SetBalance(movements.IsWhole() ? movements.Balance() : +record->Balance);
}

bool AccountIndex_BeginAnew() {
    const Held held(CustomerAccounts_Lock());
    const Path index = AccountIndex_Path();
    if (!File_SetAside(index)) return false;
    if (StorageCard_IsUsable() && File_Exists(OnCard(index))) File_Copy(OnCard(index), index, true);
    return AccountIndex_AddUp(held);
}

bool CustomerAccount_BeginAnew(uint16_t customer) {
    // This lock lasts only for the statement; the AccountChange below takes it again for the rest.
    const bool isKnown = AccountIndex_Load(Held(CustomerAccounts_Lock()));
    const AccountChange account(customer);
    const Path file = AccountFile_Path(customer);
    if (!isKnown || !File_SetAside(file)) return false;
    if (StorageCard_IsUsable() && File_Exists(OnCard(file))) File_Copy(OnCard(file), file, true);
    AccountFile movements(customer);
    movements.AccountFor(account.Balance());
    // With an index balance of -500 and movements from the card that come to -300, -200 is carried
    // forward. With no copy on the card it is the whole -500. If a damaged movement has already
    // taken up the difference, nothing is missing.
    const int32_t missing = account.Balance() - movements.Balance();
    if (missing != 0) movements.Add(AccountMovement_Build(MovementKind::CarriedForward, missing), "");
    return movements.Save();
}
