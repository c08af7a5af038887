#include "core/file/Staged.h"

#include "core/Hooks.h"
#include "core/archive/FolderArchive.h"
#include "core/archive/ZipArchive.h"
#include "core/file/FileSystem.h"
#include "core/file/TextFile.h"
#include "platform/Volumes.h"

#include <memory>

static bool Exists(const Path& path) { return Disk_Look(path.View()).has_value(); }

static bool Move(const Path& from, const Path& to) { return TheDisk().Rename(from.View(), to.View()) == 0; }

static bool Delete(const Path& path) {
    const auto found = Disk_Look(path.View());
    return !found || (found->IsFolder ? Folder_Delete(path) : File_Delete(path));
}

static bool HasRoom(const Path& place, const std::vector<Archive::Entry>& entries) {
    uint64_t needed = 0;
    for (const auto& entry : entries) needed += entry.Size;
    return Volumes_FreeAt(place.View()) > needed;
}

std::optional<Staged> Staged::Unpack(const Path& path, const PackageKind& kind) {
    if (kind.Signed && !PackageSignature(path)) return {};
    const bool isZip = path.Extension().IsSame(".zip") || path.Extension().IsSame("zip");
    const std::unique_ptr<Archive> archive =
        isZip ? std::unique_ptr<Archive>(std::make_unique<ZipArchive>()) : std::make_unique<FolderArchive>();
    Staged staged = Package(kind.Base);
    if (!Exists(path) || !Delete(staged.Place)) return {};
    if (!archive->Open(path) || !HasRoom(kind.Base, archive->Entries()) || !archive->Extract(staged.Place)) return {};
    for (const DataFolders folder : kind.Folders) {
        const Path target = DataFolder(folder);
        if (target.IsEmpty()) continue;
        const Path name = target.Mid(static_cast<uint16_t>(DataRoot().Length() + 1));
        kind.Merges ? staged.Merge(name, target) : staged.Take(name, target);
    }
    for (const char* file : kind.Files) staged.Take(file, kind.Base + "\\" + file);
    return staged;
}

void Staged::Take(const Path& name, const Path& target) {
    if (Exists(Unpacked(name))) Parts.push_back({Unpacked(name), target});
}

void Staged::Merge(const Path& folder, const Path& target) {
    const Path top = folder.IsEmpty() ? Place : Unpacked(folder);
    for (const FolderEntry& file : Folder_Entries(top + "\\*.*", Files | Deep))
        Parts.push_back({file.Full(), target + file.Full().Mid(top.Length()).View()});
}

std::optional<Staged> Staged::Copy(const Path& source, const Path& target) {
    Staged staged(target + "~new");
    const auto found = Disk_Look(source.View());
    if (!found || !Delete(staged.Place)) return {};
    const bool isSame = found->IsFolder ? Folder_Copy(source, staged.Place) && Folder_Compare(source, staged.Place)
                                        : File_CopyAndVerify(staged.Place, source);
    if (!isSame) return {};
    staged.Parts.push_back({staged.Place, target});
    return staged;
}

Staged::~Staged() {
    if (!Place.IsEmpty()) Delete(Place);
}

// What stood at the target lies at the part's place afterwards.
static bool Exchange(const Path& part, const Path& target) {
    if (Exists(part) && Exists(target)) return TheDisk().Swap(part.View(), target.View()) == 0;
    return Exists(part) ? Move(part, target) : Move(target, part);
}

// Tells a new part from the old one, which has taken its place.
static std::string DigestOf(const Path& path) {
    Sha1 sum;
    const auto add = [&sum](const Path& file) { sum.Update(TextBytes(File_Sha1(file).value_or(""))); };
    if (!Folder_Exists(path)) add(path);
    for (const FolderEntry& file : Folder_Entries(path + "\\*", Files | Deep)) {
        sum.Update(TextBytes(file.Full().Mid(path.Length()).View()));
        add(file.Full());
    }
    return sum.HexDigest();
}

// Each part's place, target and digest. A zero ends each: a name can hold anything else.
bool Staged::WriteNote() const {
    std::string note;
    for (const auto& [part, target] : Parts) {
        const std::string digest = DigestOf(part);
        for (const std::string_view field : {part.View(), target.View(), std::string_view(digest)})
            note.append(field).push_back('\0');
    }
    return File_Replace(Note(), TextBytes(note));
}

void Staged::FinishInterrupted(const Path& base) {
    const Staged staged = Package(base);
    const std::string note = File_ReadText(staged.Note()).value_or("");
    std::string_view rest = note;
    const auto take = [&rest] {
        const std::string_view field = rest.substr(0, rest.find('\0'));
        rest.remove_prefix(std::min(field.size() + 1, rest.size()));
        return field;
    };
    while (!rest.empty()) {
        const Path part = take(), target = take();
        const std::string digest(take());
        if (DigestOf(part) == digest && DigestOf(target) != digest && Folder_CreatePath(target.FolderPart()))
            Exchange(part, target);
    }
    if (!note.empty() && TheDisk().FlushVolume(base.View()) == 0) File_Delete(staged.Note());
}

bool Staged::Install() {
    const Path folder = Place.FolderPart();
    const bool isNoted = Parts.size() > 1;
    if (TheDisk().FlushVolume(folder.View()) != 0 || (isNoted && !WriteNote())) return false;
    size_t done = 0;
    for (; done < Parts.size(); done++) {
        const auto& [part, target] = Parts[done];
        if (!Folder_CreatePath(target.FolderPart()) || !Exchange(part, target)) break;
    }
    const bool all = done == Parts.size();
    while (!all && done-- > 0) Exchange(Parts[done].New, Parts[done].Target);
    const bool isSafe = TheDisk().FlushVolume(folder.View()) == 0;
    if (isNoted && isSafe) File_Delete(Note());
    return isSafe && all;
}

bool Files_MoveOut(std::span<const FolderEntry> files, const Path& folder) {
    std::vector<Path> copies;
    for (const FolderEntry& file : files) {
        const Path copy = folder + "\\" + file.Name.View();
        if (!File_CopyAndVerify(copy, file.Full())) {
            std::ranges::for_each(copies, File_Delete);
            return false;
        }
        copies.push_back(copy);
    }
    for (const FolderEntry& file : files) File_Delete(file.Full());
    return true;
}
