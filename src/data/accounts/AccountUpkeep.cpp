/*
 * Empties all accounts or their copies on the card, and brings over accounts in an older file
 * format. The conversion builds a full set in a scratch folder, stages it, and only then takes the
 * lock to install it, so a file that can't be converted leaves the till's accounts as they were.
 * Afterwards the card's old folder is put aside and replaced by a copy of the new accounts.
 */
#include "data/accounts/AccountUpkeep.h"

#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "core/file/Staged.h"
#include "data/accounts/AccountFile.h"
#include "data/accounts/AccountStore.h"
#include "data/store/DatabaseBackup.h"
#include "data/store/RecordReader.h"

namespace {

constexpr size_t OldHeadLength = 255;

Path OnCard() { return Path(CardBackupRoot) + "\\CUSTOMER"; }

// Nothing: it is no file of the older release, or the customer is unknown.
std::optional<Buffer> Converted(const Path& file, uint16_t customer) {
    const auto old = File_Read(file);
    if (!old || old->size() < OldHeadLength || !TableCursor<CustomerRecord>().Read(customer)) return {};
    const Bytes movements = Bytes(*old).subspan(OldHeadLength);
    const auto first = Record_From<AccountMovement>(movements);
    // The old format is recognized by a valid movement right behind its 255 bytes of head. A file
    // of exactly 255 bytes has no movements and passes. Kind 0 is refused whatever the checksum
    // says.
    if (!movements.empty() && (first.Kind == MovementKind{} || first.Crc != Record_Crc(first))) return {};

    AccountFileHead head{};
    AccountFileHead_Init(head, customer);
    // The head is made anew from the customer's record, while the movements and their texts are
    // taken over byte for byte.
    Buffer next(BytesOf(head).begin(), BytesOf(head).end());
    next.insert(next.end(), movements.begin(), movements.end());
    return next;
}

bool ConvertInto(const Path& folder) {
    if (!Folder_CreatePath(folder) || !File_CopyAndVerify(folder + "\\ACCOUNTS.bin", OnCard() + "\\ACCOUNTS.bin"))
        return false;
    for (const FolderEntry& file : Folder_Entries(OnCard() + "\\*_Customer.bin", Files)) {
        const int32_t number = file.Name.ToLong();
        // Names that give no possible customer number are skipped, but one valid number whose file
        // can't be converted ends the whole conversion.
        if (number <= 0 || number > Table_Capacity<CustomerRecord>()) continue;
        const auto customer = static_cast<uint16_t>(number);
        const auto next = Converted(file.Full(), customer);
        if (!next || !File_Replace(folder + "\\" + AccountFile_Path(customer).FileName().View(), *next)) return false;
    }
    return true;
}

} // namespace

bool CustomerAccounts_Clear() {
    const Held held(CustomerAccounts_Lock());
    const bool emptied = Folder_Empty(DataFolder(DataFolders::Summaries));
    Folder_Delete(AccountFolder());
    // With the folder gone, loading finds no index, adds up no files, writes an empty index and
    // drops the mark kept in memory.
    return Folder_CreatePath(AccountFolder() + "\\CustomerNetClient") && AccountIndex_Load(held) && emptied;
}

bool CustomerAccounts_ClearBackup() {
    const Held held(CustomerAccounts_Lock());
    // Having no card, or no folder on it, counts as success.
    return !StorageCard_IsUsable() || !Folder_Exists(OnCard()) || Folder_Empty(OnCard());
}

bool CustomerAccounts_ConvertFromCard() {
    const Path scratch = DataRoot() + "\\Dati\\Temp\\CUSTOMER", aside = OnCard() + "_REL32";
    // Leftovers of an interrupted try would otherwise be installed along with the new files.
    Folder_Delete(scratch);
    auto accounts = ConvertInto(scratch) ? Staged::Copy(scratch, AccountFolder()) : std::nullopt;
    Folder_Delete(scratch);

    // Taken only now, so that tills can go on posting during the long conversion; the index is
    // then loaded from the installed files under the same lock.
    const Held held(CustomerAccounts_Lock());
    if (!accounts || !accounts->Install() || !AccountIndex_Load(held)) return false;
    // Makes the name free for the folder that is moved there next.
    Folder_Delete(aside);
    return Folder_Move(OnCard(), aside) && Folder_Copy(AccountFolder(), OnCard());
}
