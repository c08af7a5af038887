/*
 * Keeps the balances of all customers in memory and in an index file, in step with their movement
 * files. A change holds one lock for as long as its object lives, notes the customer in a mark
 * file, writes the movements, then the balance, and asks for a backup. After an interruption,
 * loading the index compares the marked customer's movements with his balance and corrects it. If
 * the index itself is damaged, balances are added up from the movement files.
 */
#include "data/accounts/AccountStore.h"

#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "data/accounts/AccountBackup.h"
#include "data/system/Role.h"

#include <numeric>

namespace {

constexpr uint32_t RecordSize = sizeof(AccountRecord);

struct Store {
    Lock Guard;
    std::map<uint16_t, AccountRecord> Accounts;
    uint32_t End = 0;    // of the file: where the next new account goes
    uint16_t Marked = 0; // whose balance may lag behind his movements
};
Store& All() {
    static Store store;
    return store;
}

Path MarkFile() { return AccountFolder() + "\\POSTING.bin"; }

// Writes this one record in its place and leaves the others alone, so FileOffset must be right
// beforehand.
bool WriteRecord(AccountRecord& record) {
    record.Crc = Record_Crc(record);
    _CFile file;
    return file.OpenAlways(AccountIndex_Path(), ShareAll) && file.Seek(record.FileOffset) &&
           file.Write(BytesOf(record)) && file.Flush();
}

AccountRecord& AccountOf(uint16_t customer) {
    const auto [account, isNew] = All().Accounts.try_emplace(customer);
    if (isNew) {
        account->second.Customer = customer;
        // A new account, with balance 0, gets the place behind the last record: with two records
        // that is 192, and End becomes 288. Nothing is written yet.
        account->second.FileOffset = All().End;
        All().End += RecordSize;
    }
    return account->second;
}

// All anew, one behind the other
bool WriteAll() {
    Buffer bytes;
    for (auto& [customer, record] : All().Accounts) {
        // Closes the gaps that erased accounts have left. The offset is set before the checksum,
        // which is taken of the finished record.
        record.FileOffset = static_cast<uint32_t>(bytes.size());
        record.Crc = Record_Crc(record);
        bytes.insert(bytes.end(), BytesOf(record).begin(), BytesOf(record).end());
    }
    All().End = static_cast<uint32_t>(bytes.size());
    return File_Replace(AccountIndex_Path(), bytes);
}

// False: a record is damaged, or stands there twice. The sound ones are there.
bool ReadAll() {
    All().Accounts.clear();
    All().End = 0;
    const auto bytes = File_Read(AccountIndex_Path());
    bool isSound = bytes.has_value();
    for (uint32_t at = 0; bytes && at + RecordSize <= bytes->size(); at += RecordSize) {
        AccountRecord record;
        std::copy_n(bytes->begin() + at, RecordSize, RoomOf(record).begin());
        // From where it was found, as WriteRecord will write it back to there.
        record.FileOffset = at;
        const bool isWhole = record.Crc == Record_Crc(record) && record.Customer != 0;
        // The right side runs even after a damaged record, so later sound ones are still taken. Of
        // two for one customer the first stays. The plus makes a copy, because a packed field
        // can't be bound to a reference.
        isSound &= isWhole && All().Accounts.emplace(+record.Customer, record).second;
        All().End = at + RecordSize;
    }
    return isSound;
}

// Of damaged movements the index knows better.
void SumMovements() {
    for (const FolderEntry& file : Folder_Entries(AccountFolder() + "\\*_Customer.bin", Look::Files)) {
        const auto customer = static_cast<uint16_t>(file.Name.ToLong());
        const AccountFile movements(customer);
        if (customer != 0 && (movements.IsWhole() || !All().Accounts.contains(customer)))
            AccountOf(customer).Balance = movements.Balance();
    }
}

bool IsSettled(const std::pair<const uint16_t, AccountRecord>& account) { return account.second.Balance == 0; }

// The last posting may have been interrupted between the movement and the balance.
bool FinishPosting() {
    // Without a usable mark file it stays 0, so the next change writes one.
    All().Marked = 0;
    const auto mark = File_Read(MarkFile());
    if (!mark || mark->size() != sizeof All().Marked) return true;
    std::ranges::copy(*mark, RoomOf(All().Marked).begin());
    const AccountFile movements(All().Marked);
    // The sum of damaged movements proves nothing, so the balance stays.
    if (!movements.IsWhole()) return true;
    const int32_t balance = movements.Balance();
    const auto account = All().Accounts.find(All().Marked);
    // An account that isn't in the index counts as 0, which spares a settled one a new record. If
    // a charge of -500 was written but the balance still says -200, the movements tell -700 and
    // the record is put right below.
    if (balance == (account == All().Accounts.end() ? 0 : account->second.Balance)) return true;
    AccountRecord& record = AccountOf(All().Marked);
    record.Balance = balance;
    return WriteRecord(record);
}

} // namespace

Lock& CustomerAccounts_Lock() { return All().Guard; }
Path AccountIndex_Path() { return AccountFolder() + "\\ACCOUNTS.bin"; }

bool AccountIndex_Load(const Held&) {
    const bool isSound = ReadAll();
    if (!isSound) SumMovements();
    // Settled accounts need no record. Taking them out changes the offsets, so the file must then
    // be written anew even if it was sound.
    const bool hadSettled = std::erase_if(All().Accounts, IsSettled);
    // The posting is finished last, as it compares with the balances just loaded and may add a
    // record at the new End.
    return ((isSound && !hadSettled) || WriteAll()) && FinishPosting();
}

bool AccountIndex_AddUp(const Held&) {
    // It doesn't matter here whether all records are sound: those that are serve for customers
    // whose movements can't be read.
    ReadAll();
    SumMovements();
    std::erase_if(All().Accounts, IsSettled);
    return WriteAll();
}

bool CustomerAccounts_Start() {
    const Held held(All().Guard);
    if (!Folder_CreatePath(AccountFolder()) || !AccountIndex_Load(held)) return false;
    AccountBackup_AddMissing();
    return true;
}

std::optional<AccountRecord> CustomerAccount_Find(uint16_t customer) {
    const Held held(All().Guard);
    const auto account = All().Accounts.find(customer);
    if (account == All().Accounts.end()) return {};
    // A copy, which the caller can use after the lock is released.
    return account->second;
}

std::vector<AccountBalanceEntry> CustomerAccount_ListBalances() {
    const Held held(All().Guard);
    std::vector<AccountBalanceEntry> list;
    for (const auto& [customer, account] : All().Accounts) list.push_back({customer, account.Balance});
    return list;
}

int32_t CustomerAccounts_Total() {
    const auto list = CustomerAccount_ListBalances();
    return std::accumulate(list.begin(), list.end(), int32_t{0},
                           [](int32_t sum, const auto& entry) { return sum + entry.Balance; });
}

// The lock is held only while the file is read, so the result shows that moment. A damaged
// movement in it already carries what the index says is missing.
AccountFile AccountFile_Read(uint16_t customer) { return std::move(AccountChange(customer).Movements()); }

// Members are made in the order of their declaration: Changing must stay before File, so that the
// lock is held before the file is read.
AccountChange::AccountChange(uint16_t customer) : Changing(All().Guard), Customer(customer), File(customer) {
    File.AccountFor(Balance());
}

int32_t AccountChange::Balance() const {
    const auto account = All().Accounts.find(Customer);
    return account == All().Accounts.end() ? 0 : account->second.Balance;
}

bool AccountChange::Mark() {
    if (Customer == 0) return false;
    // The mark must be on disk before the movements change, or an interruption would leave no hint
    // whose balance to check. Further changes for the same customer save this write.
    if (All().Marked != Customer && !File_Replace(MarkFile(), BytesOf(Customer))) return false;
    All().Marked = Customer;
    return true;
}

bool AccountChange::Post(const AccountMovement& movement, std::string_view text) {
    if (!Mark() || !File.Append(movement, text)) return false;
    SetBalance(Balance() + movement.Amount); // if that fails, the movements tell at the next start
    AccountBackup_Add(Customer);
    return true;
}

bool AccountChange::Save(int32_t added) {
    if (!Mark() || !File.Save()) return false;
    if (added != 0) SetBalance(Balance() + added);
    AccountBackup_Add(Customer);
    return true;
}

bool AccountChange::Forget() {
    const Path file = AccountFile_Path(Customer);
    // If the power fails after the deletion, the mark leads the next start to a missing file,
    // whose sum is 0.
    if (File_Exists(file) && (!Mark() || !File_Delete(file))) return false;
    // The file is gone by now, so the backup deletes the copy on the card.
    AccountBackup_Add(Customer);
    // SetBalance would make a record for a customer who has none, so it is called only when there
    // is something to clear.
    return Balance() == 0 || SetBalance(0);
}

bool AccountChange::SetBalance(int32_t balance) {
    AccountRecord& record = AccountOf(Customer);
    record.Balance = balance;
    return WriteRecord(record);
}

bool CustomerAccount_Reset(uint16_t customer) { return AccountChange(customer).Forget(); }

bool CustomerAccount_Close(uint16_t customer, size_t known) {
    AccountChange account(customer);
    // Checks and deletion share one lock, so no movement can come in between.
    return account.Balance() == 0 && account.Movements().Entries.size() <= known && account.Forget();
}

std::optional<AccountRecord> CustomerAccount_MergeNetCopy() {
    const auto bytes = File_Read(AccountFolder() + "\\CustomerNetClient\\SingleAccounts.bin");
    AccountRecord sent;
    if (!bytes || bytes->size() != sizeof sent) return {};
    std::ranges::copy(*bytes, RoomOf(sent).begin());
    const Held held(All().Guard);
    // Changed in memory only; the index file gets it when the balance is next set.
    AccountRecord& account = AccountOf(sent.Customer);
    if (Till_IsClient()) account.Balance = sent.Balance; // a server's own balance may be newer
    return account;
}

bool AccountFileHead_TakeCustomer(uint16_t number) {
    CCustomerCursor customer;
    if (!customer.Read(number)) return false;
    AccountChange account(number);
    if (account.Movements().Entries.empty()) return true;
    account.Movements().Head.Customer = customer.Record;
    // No amount has changed, so the balance isn't written.
    return account.Save();
}

bool AccountFileHead_Refresh(uint16_t customer) {
    AccountChange account(customer);
    AccountFile& file = account.Movements();
    constexpr uint8_t current = 1;
    if (file.Head.Version == current || !File_Exists(AccountFile_Path(customer))) return true;
    // This starts the counters afresh, so the highest numbers in use are looked up below: after
    // payments 3, 7 and 5 LastPayment is 7, and the next one gets 8.
    AccountFileHead_Init(file.Head, customer);
    for (const AccountEntry& entry : file.Entries) { // numbers go on where they were
        file.Head.LastPayment = std::max<uint16_t>(file.Head.LastPayment, entry.Movement.PaymentNumber);
        file.Head.LastStatement = std::max<uint16_t>(file.Head.LastStatement, entry.Movement.StatementNumber);
    }
    return file.Save();
}
