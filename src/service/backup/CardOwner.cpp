#include "service/backup/CardOwner.h"

#include "bill/stock/StockControl.h"
#include "core/DateTime.h"
#include "core/file/DataFolders.h"
#include "core/file/FileSystem.h"
#include "core/file/StepNote.h"
#include "core/file/TextLines.h"
#include "data/accounts/AccountBackup.h"
#include "data/accounts/AccountFile.h"
#include "data/accounts/AccountStore.h"
#include "data/cards/CardBackup.h"
#include "data/cards/CardFiles.h"
#include "data/store/DatabaseBackup.h"
#include "data/system/Dictionary.h"
#include "data/system/DocumentNumber.h"
#include "data/system/Role.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "data/system/SystemInfo.h"
#include "fiscal/files/Folders.h"
#include "fiscal/files/RestaurantData.h"
#include "gui/draw/Display.h"
#include "net/client/Away.h"
#include "net/client/AwayBooks.h"
#include "platform/Network.h"
#include "service/Interval.h"
#include "service/ServiceMessages.h"
#include "service/backup/DatabaseRestore.h"

namespace {

constexpr Msg AskTakeOver{39, "Found unknown SD.._Executing Database Restore ?"};
constexpr Msg AskWithOtherBooks{39, "This till signs for |t_Take the data all the same ?"};
constexpr Msg AskUse{39, "Do you want use SD-Card_with this device ?"};
constexpr Msg NotInBackups{8, "Open bills and the sales since_the last closing are lost"};
constexpr Msg AskErase{39, "Do you want to erase all data_saved in SD-Card ?"};

bool WasUsable = false; // the card, when the till last looked

bool WriteOwner() {
    const std::string owner = SysInfo_Text({App.Width(), App.Height()});
    return Folder_CreatePath(CardBackupRoot) && File_Replace(StorageCard_OwnNote(), TextBytes(owner)) &&
           File_Replace(CardOwnerFile, TextBytes(owner));
}

// Whoever left its lock on would believe in backups.
bool TellUsed(bool isUsed) {
    if (!isUsed) Tell(ServiceSays::Failure, {Word("Backup")});
    return isUsed;
}

// Without a name on it, the next till that gets the card would write over this one's backups unasked.
void UseOwnCard() {
    WasUsable = StorageCard_IsUsable();
    if (!WasUsable) return;
    if (!File_Exists(CardOwnerFile)) WriteOwner();
    if (Database_Backups().empty()) SystemData_SetDbModified(true); // the next closing makes the first
}

// This till has written to it, perhaps with another network adapter.
bool IsKnownCard() {
    const auto known = File_Read(StorageCard_OwnNote()), found = File_Read(CardOwnerFile);
    return known && known == found;
}

Path NumbersOnCard() { return Path(CardBackupRoot) + "\\DocProgCounter.bin"; }
Path AccountsOnCard() { return Path(CardBackupRoot) + "\\CUSTOMER"; }
Path StockLevels() { return DataFolder(DataFolders::Database) + "\\StockControlData.bin"; }
Path StockOnCard() { return Path(CardBackupRoot) + "\\" + StockLevels().FileName().View(); }

void CopyStock() {
    const auto levels = File_Read(StockLevels());
    if (levels && File_Read(StockOnCard()) != levels) File_Replace(StockOnCard(), *levels);
}

void RestoreOrTell(const char* what, bool (*restore)()) {
    if (!WhileExecuting(what, restore)) Tell(ServiceSays::Failure, {Word(what)});
}

// The card has followed these with each booking, not only with the closings.
void BringBalancesBack() {
    RestoreOrTell("Card Restoring", CardBalances_Restore);
    if (Folder_Exists(AccountsOnCard())) // else no customer of this shop ever had one
        RestoreOrTell("Customer Account Restoring", [] { return CustomerAccount_Restore(0); });
    if (File_Exists(StockOnCard())) File_Copy(StockOnCard(), StockLevels(), true);
}

// By the archives on it, which are named after their company.
bool IsOfAnotherShop() {
    constexpr size_t siretAt = sizeof "ArchiveFiscal_J00000_yymmddhhmmss_" - 1;
    NfRestaurantData own{};
    NF525_ReadRestaurantData(own);
    const auto archives = Folder_Entries(Nf525_CardStore() + "\\ArchiveFiscal_*.zip", Files | Deep);
    return !archives.empty() && std::ranges::all_of(archives, [&](const FolderEntry& archive) {
        NfRestaurantData theirs = own;
        archive.Name.Mid(siretAt).CutRight(sizeof ".zip" - 1).CopyTo(theirs.Siret, '\0');
        return NfRestaurantData_AreTwoShops(own, theirs);
    });
}

// Its receipts would still name its own company, and that one's books can't go on here.
bool TakesTheirs() {
    NfRestaurantData own{};
    NF525_ReadRestaurantData(own);
    return Confirm(AskWithOtherBooks, {own.Company});
}

// What was booked here without its server, the card doesn't know. A client again may not have told of it yet.
bool NoteWhatWasBookedAlone() {
    if (Till_IsClient()) return true;
    Stock().Load();
    return CustomerAccounts_Start() && AwayBooks_End();
}

// The database first: balances mean nothing beside another till's cards and customers.
void TakeOver() {
    const bool isNew = !IsKnownCard(), isOthers = isNew && IsOfAnotherShop();
    if (isOthers && !TakesTheirs()) return StorageCard_Refuse();
    const bool wasAway = isNew && !isOthers && NoteWhatWasBookedAlone();
    if (!DatabaseRestore_RunAtStart(RestoreUntil::Chosen)) return StorageCard_Refuse();
    if (isOthers) Away_Forget();
    if (wasAway) AwayBooks_TakePlace();
    if (isNew) { // what the card has no copy of was never theirs, or would be booked twice
        Folder_Empty(CardFolder());
        Folder_Empty(AccountFolder());
    }
    BringBalancesBack();
    if (!isOthers) DocCounters_RaiseFrom(NumbersOnCard());
    Tell(NotInBackups);
    if (!ConfirmTwice(AskUse)) return;          // the next start asks again, and undoes the days since
    if (isOthers) File_Delete(NumbersOnCard()); // or it would follow them
    TellUsed(WriteOwner());
}

bool CopyOrBegin(const Path& folder, const Path& copy) {
    return Folder_Exists(folder) ? Folder_Copy(folder, copy) : Folder_Create(copy);
}

Path AsideFolder() {
    Stringx aside("|s_|6#_|6#_|t", {CardBackupRoot, Date_TodayYYMMDD(), Time_NowHHMMSS(), Terminal_Identifier()});
    aside.RemoveAll("-");
    return aside;
}

// It may be all that is left of a broken till's, and this one's copies take its place.
bool KeepTheirMoney() {
    const Path aside = AsideFolder();
    return std::ranges::all_of(std::array{CardBackupFolder(), AccountsOnCard()}, [&](const Path& folder) {
        return !Folder_Exists(folder) ||
               (Folder_Create(aside) && Folder_Move(folder, aside + "\\" + folder.FileName().View()));
    });
}

bool StorageCard_BackupTo(const Path& aside) {
    if (!Folder_Move(CardBackupRoot, aside) || !Folder_Create(CardBackupRoot)) return false;
    SystemData_SetDbModified(true); // its backups went aside too
    const bool cards = CardBalances_BackUp();
    const Held held(CustomerAccounts_Lock());
    return CopyOrBegin(AccountFolder(), AccountsOnCard()) && cards;
}

} // namespace

Stringx Terminal_Identifier() {
    const auto adapter = Network_Adapter();
    return adapter ? Stringx(adapter->Mac) : Stringx("");
}

bool Backup_IsForeignCard(const Path& ownerFile) {
    const Stringx own = Terminal_Identifier();
    for (const Stringx& line : File_ReadLines(ownerFile)) {
        Stringx label, owner;
        if (!line.MatchWildcard("HW UID*:*") || !line.SplitAt(':', label, owner)) continue;
        owner.CollapseBlanks(true);
        return !own.IsEmpty() && owner != own;
    }
    return false;
}

// A new disk has the old address, but has never closed a day. Later it has, or its books have come back before the
// shop: an empty note tells that nobody has decided about the card yet.
bool StorageCard_IsForeign() {
    if (Backup_IsForeignCard(CardOwnerFile)) return true;
    const auto known = File_Read(StorageCard_OwnNote());
    const bool isNew = SystemData_GetCounter32(ReportPeriod::Day) == 0 || (known && known->empty());
    if (!isNew || Database_Backups().empty() || IsKnownCard()) return false;
    if (!known) File_Replace(StorageCard_OwnNote(), {});
    return true;
}

void StorageCard_Watch() {
    static Interval look(1000);
    if (!look.IsDue()) return;
    if (!StorageCard_IsUsable()) {
        WasUsable = false;
        return;
    }
    if (!WasUsable) {
        UseOwnCard();
        CardBalances_CopyAnew();
        AccountBackup_AddMissing();
    }
    DocCounters_CopyTo(NumbersOnCard());
    CopyStock();
}

bool CardBackup_Rotate() { return StorageCard_BackupTo(AsideFolder()); }

bool StorageCard_CheckAtStart() {
    Database_FinishBackup();
    if (!StorageCard_IsForeign()) {
        UseOwnCard();
        if (WasUsable && DocCounters_FollowNewer(NumbersOnCard())) { // an older copy of this disk was put back
            UnreadNotes.push_back(NumbersOnCard());
            if (!Till_IsClient()) BringBalancesBack();
        }
        return true;
    }
    if (!Setup().FirstSetupDone) { // it may hold all that is left of a broken till: the next start asks
        StorageCard_Refuse();
        return true;
    }
    if (Confirm(AskTakeOver)) {
        TakeOver();
        return false;
    }
    const bool isUsed = ConfirmTwice(AskUse);
    if (!ConfirmTwice(AskErase)) {
        StorageCard_Refuse(!(isUsed && TellUsed(KeepTheirMoney() && WriteOwner())));
        return true;
    }
    if (!WhileExecuting(" ", CardBackup_Rotate)) Tell(ServiceSays::Failure);
    return false;
}
