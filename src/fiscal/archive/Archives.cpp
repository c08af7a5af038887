/*
 * Builds the sealed archives and opens them again. A build gathers copies of the fiscal files in
 * the working folder, lists and zips them, signs this inner zip and puts it with its .sig file
 * into an outer zip of the same name. NF525_OpenArchive goes the way back and checks each layer.
 * The working folder lasts from one closing to the next, so a full audit trail that is put there
 * goes along with the next archive. Copies for the card and snapshots of the folders are made here
 * as well.
 */
#include "fiscal/archive/Archives.h"

#include "core/DateTime.h"
#include "core/archive/ZipArchive.h"
#include "core/file/FileSystem.h"
#include "core/file/TextFile.h"
#include "data/store/DatabaseBackup.h"
#include "data/system/SetupRecord.h"
#include "fiscal/crypto/NfCrypto.h"
#include "fiscal/export/DatabaseExport.h"
#include "fiscal/files/Folders.h"
#include "fiscal/files/RestaurantData.h"
#include "fiscal/rows/AuditTrail.h"

namespace {

// In bytes: a trail of 1,023,999 goes on, one of 1,024,000 is put aside and restarted.
constexpr int64_t LongestTrail = 1'023'999;

Path Working(std::string_view file) { return Nf525_Path(NfFolder::NextArchive, file); }

Path SignatureOf(Path file) {
    file.ChangeExtension(".sig");
    return file;
}

// It becomes part of file names, so a number with anything but plain characters is left out
// altogether.
Stringx Siret() {
    NfRestaurantData shop{};
    NF525_ReadRestaurantData(shop);
    const Stringx siret("|s", {shop.Siret});
    return Name_IsPlain(siret.View()) ? siret : "";
}

// The zip is opened again after the commit and verified, so one that can't be read back counts as
// not made.
bool Zip(const Path& zip, std::span<const Path> files) {
    ZipArchive archive;
    return archive.Open(zip, true) &&
           std::ranges::all_of(files, [&](const Path& file) { return archive.AddPath(file); }) && archive.Commit() &&
           archive.Open(zip) && archive.Verify();
}

// Gives the signature; empty: there is no zip.
Stringx ZipSigned(const Path& zip, const Path& file) {
    // The signature covers the file itself, not the zip around it. It is stored beside the file
    // under the same name with .sig, where NF525_OpenArchive looks for it.
    const Stringx signature = NfCrypto_SignFile(file);
    const Path files[] = {file, SignatureOf(file)};
    const bool isDone = !signature.IsEmpty() && File_Replace(files[1], TextBytes(signature.View())) && Zip(zip, files);
    return isDone ? signature : "";
}

bool Unzip(const Path& zip, const Path& folder) {
    ZipArchive archive;
    return File_Exists(zip) && archive.Open(zip) && archive.Extract(folder);
}

// Copies over what an earlier try has left, so it can be repeated. The first failure ends it, and
// no archive is built from half the files.
bool Gather() {
    const auto copy = [](const char* name) { return File_Copy(Nf525_Path(NfFolder::Live, name), Working(name), true); };
    constexpr const char* signedFiles[] = {"NFRestaurant.dat", "Fiscal.csv", "DocumentProg.csv", "GrandTotal.csv"};
    return Folder_CreatePath(Nf525_Folder(NfFolder::NextArchive)) &&
           File_Replace(Working("Quendal_PublicKey_160.pem"), TextBytes(NfCrypto_GetPublicKeyPem160().View())) &&
           File_Replace(Working("Quendal_PublicKey_224.pem"), TextBytes(NfCrypto_GetPublicKeyPem224().View())) &&
           NF525_WriteArchiveTables(Nf525_Folder(NfFolder::NextArchive)) && std::ranges::all_of(signedFiles, copy) &&
           NfAuditTrail.CopyTo(Working("PisteDaudit.csv"));
}

// With the list of them. What a power cut left of a file that was being replaced is none of them.
std::optional<std::vector<Path>> ListedFiles() {
    constexpr const char* listName = "ArchiveFileList.txt";
    std::vector<Path> files;
    std::string list;
    for (const FolderEntry& file : Folder_Entries(Working("*.*"), Files)) {
        // A list from an earlier try is passed over here and added once below. So the list goes
        // into the zip but doesn't name itself.
        if (file.Name == listName || file.Name.View().ends_with('~')) continue;
        files.push_back(file.Full());
        list.append(file.Name.View()).append("\r\n");
    }
    files.push_back(Working(listName));
    if (!File_Replace(files.back(), TextBytes(list))) return {};
    return files;
}

} // namespace

// The name follows from the order and the Siret alone, so a repeated build finds the same path.
// Letter J and number 42 begin it with ArchiveFiscal_J00042_, and the stamp follows. Sorting and
// recovery count on these widths.
Path NF525_ArchivePath(const ArchiveOrder& order) {
    const Stringx name("ArchiveFiscal_|C|5#_|t_|s.zip",
                       {ReportPeriod_Letter(order.Period), order.Number, order.Stamp, Siret()});
    return Nf525_Path(NfFolder::ArchiveStore, name.View());
}

bool NF525_BuildArchive(const ArchiveOrder& order) {
    NfRestaurantData shop{};
    // The previous signature comes with the order and isn't read again: after an interrupted build
    // the till's last row may already be that of this very archive.
    ArchiveInfoRow row = ArchiveInfoRow::New(order.Period, order.Previous);
    // The row is signed over the gathered copy of the grand totals, so Gather must have run. The
    // row itself must be in the working folder before ListedFiles looks there.
    if (!NF525_ReadRestaurantData(shop) || !Gather() || !row.Sign(Working("GrandTotal.csv"))) return false;
    if (!ArchiveInfo_Write(row, Working(ArchiveInfoName))) return false;

    const Path archive = NF525_ArchivePath(order);
    const ScratchFolder scratch("NFTMPZIP");
    const Path inner = scratch / archive.FileName();
    const auto files = ListedFiles();
    // The till's own row is written last, when the sealed zip is in the store. A build that fails
    // before leaves that row unwritten.
    return files && Zip(inner, *files) && Folder_CreatePath(Nf525_Folder(NfFolder::ArchiveStore)) &&
           !ZipSigned(archive, inner).IsEmpty() && ArchiveInfo_Write(row.Swapped());
}

// The newest first, and not hundreds at once: a new card has the years before after some closings.
void NF525_CopyArchivesToCard() {
    if (Setup().JournalCopy != 1 || !StorageCard_IsUsable()) return;
    // The stamp begins at 21: 14 characters of prefix, the letter, five digits and an underscore;
    // the 1 taken off is the closing zero. Its first four digits, year and month, name the folder
    // on the card.
    constexpr uint16_t monthAt = sizeof "ArchiveFiscal_J00000_" - 1;
    int room = 50;
    std::vector<FolderEntry> archives =
        Folder_Entries(Nf525_Path(NfFolder::ArchiveStore, "ArchiveFiscal_*.zip"), Files | Deep);
    // Compares from the stamp on, so the letter and the number of the period don't disturb the
    // order of time.
    std::ranges::sort(archives, std::greater(),
                      [](auto& archive) { return std::string(archive.Name.Mid(monthAt).View()); });
    for (const FolderEntry& archive : archives) {
        const Path month("|s\\|t", {Nf525_CardStore(), archive.Name.Mid(monthAt, 4)});
        const Path copy = month + "\\" + archive.Name.View();
        if (File_Exists(copy)) continue;
        // A copy that is already there takes no room, but a failed one does. With 50 to begin
        // with, the fifty-first that is lacking ends the loop; a later call goes on from there.
        if (room-- == 0) return;
        if (Folder_CreatePath(month) && File_CopyAndVerify(copy, archive.Full()))
            NF525_AuditEvent(AuditedOn::EveryTill, AuditType::Backup, 0, AuditCode::ArchivesSaved, archive.Name);
    }
}

bool NF525_ArchiveFullAuditTrail() {
    const Path trail = Nf525_Path(NfFolder::Live, "PisteDaudit.csv");
    NfRestaurantData shop{};
    if (File_GetSize(trail) <= LongestTrail || !NF525_ReadRestaurantData(shop)) return true;
    // The trail is first copied under a stamped name, then signed and zipped into the working
    // folder, where ListedFiles finds it at the next closing. The callback gives the text with
    // name and signature only when the zip is made, otherwise nothing.
    return NfAuditTrail.Restart(NfRestaurantData_Text(shop), [&]() -> std::optional<Stringx> {
        const ScratchFolder scratch("NFTMPZIP");
        const Stringx title("PisteDaudit_|s", {Stringx(Date_NowStamp())}), name = title + ".csv";
        if (!File_CopyAndVerify(scratch / name, trail)) return {};
        const Stringx signature = ZipSigned(Working((title + ".zip").View()), scratch / name);
        if (signature.IsEmpty()) return {};
        return Stringx("|s;|s;Overflow file size;", {name, signature});
    });
}

// The folder is the caller's, but everything in it is deleted on the way, and it must hold no zip
// beforehand, as exactly one is expected after unpacking. It can't be the scratch folder NFTMPZIP,
// which is used here. After any result but Sound it may still hold files.
ArchiveCheck NF525_OpenArchive(const Path& archive, const Path& folder) {
    if (!Unzip(archive, folder)) return ArchiveCheck::Damaged;
    const auto zips = Folder_Entries(folder + "\\*.zip", Files);
    if (zips.size() != 1) return ArchiveCheck::Damaged;
    const Path inner = zips.front().Full();
    const std::string signature = File_ReadText(SignatureOf(inner)).value_or("").substr(0, FileSignatureLength);
    if (signature.size() < FileSignatureLength || !NfCrypto_VerifyFile(inner, signature)) return ArchiveCheck::Damaged;

    // Whatever else the outer zip held is not signed.
    const ScratchFolder aside("NFTMPZIP");
    const Path moved = aside / zips.front().Name;
    if (!File_Move(inner, moved) || !Folder_Empty(folder) || !Unzip(moved, folder)) return ArchiveCheck::Damaged;
    const auto row = ArchiveInfo_ReadLast(folder + "\\" + ArchiveInfoName);
    // The release is asked before the row's signature, so an archive of another release is Foreign
    // even when that signature doesn't hold. No row at all means Damaged.
    if (row && !row->IsOfThisRelease()) return ArchiveCheck::Foreign;
    return row && row->IsSigned(folder + "\\GrandTotal.csv") ? ArchiveCheck::Sound : ArchiveCheck::Damaged;
}

// Compares the public key inside the archive with the till's own and checks no signature. False
// also when the archive can't be opened or holds no such key.
bool NF525_HasOtherKeys(const Path& archive) {
    const ScratchFolder outer("NFTMP1"), inner("NFTMPZIP");
    const auto zips =
        Unzip(archive, outer.Folder) ? Folder_Entries(outer / "*.zip", Files) : std::vector<FolderEntry>();
    if (zips.size() != 1 || !Unzip(zips.front().Full(), inner.Folder)) return false;
    const auto key = File_ReadText(inner / "Quendal_PublicKey_160.pem");
    return key && *key != NfCrypto_GetPublicKeyPem160().View();
}

ArchiveCheck NF525_CheckArchive(const Path& archive) {
    const ScratchFolder scratch("NFTMP1");
    return NF525_OpenArchive(archive, scratch.Folder);
}

// The live files and the working folder go into one zip. Its name doesn't begin with
// ArchiveFiscal_, so the copying to the card and the search for archives pass it over.
bool NF525_SaveSnapshot(Snapshot kind) {
    const Stringx name("|s|5#_|6#_|6#_|s.zip",
                       {kind == Snapshot::OfFault ? "Snapshot_" : "RecoverySnapshot_Z",
                        SystemData_GetCounter32(ReportPeriod::Day), Date_TodayYYMMDD(), Time_NowHHMMSS(), Siret()});
    ZipArchive zip;
    if (!Folder_CreatePath(Nf525_Folder(NfFolder::ArchiveStore))) return false;
    if (!zip.Open(Nf525_Path(NfFolder::ArchiveStore, name.View()), true)) return false;
    for (const NfFolder which : {NfFolder::Live, NfFolder::NextArchive}) {
        const Path folder = Nf525_Folder(which);
        if (!zip.AddFolder(folder)) return false;
    }
    return zip.Commit();
}
