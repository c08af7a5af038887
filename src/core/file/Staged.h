// New files are prepared beside the old ones, checked, and change places with them at the end: whatever goes wrong on
// the way, the till keeps what it had. What a power cut has interrupted, the next start finishes.
#pragma once

#include "core/file/DataFolders.h"
#include "core/file/Folder.h"

#include <optional>
#include <span>
#include <utility>

// What a package may bring: everything else in it stays out.
struct PackageKind {
    std::span<const DataFolders> Folders;
    std::span<const char* const> Files; // at its root
    Path Base;                          // where its root lies on the till
    bool Merges = false;                // its folders add to those of the till; else they take their place
    bool Signed = false;                // without a good signature (core/Hooks.h) nothing of it is unpacked
};

class Staged {
public:
    static std::optional<Staged> Unpack(const Path& archive, const PackageKind&); // ".zip", else a folder archive
    static std::optional<Staged> Copy(const Path& source, const Path& target);    // a file or a folder, compared
    Staged(Staged&& other) noexcept : Place(std::exchange(other.Place, Path())), Parts(std::move(other.Parts)) {}
    ~Staged(); // removes what was not installed, or was replaced

    // For packages that are laid out otherwise than the till. What they lack is left out.
    Path Unpacked(const Path& name) const { return Place + "\\" + name.View(); }
    void Take(const Path& name, const Path& target);
    void Merge(const Path& folder, const Path& target); // file by file; no folder: all of it
    bool IsEmpty() const { return Parts.empty(); }

    bool Install();                                  // when one can't be replaced, all are put back
    static void FinishInterrupted(const Path& base); // a package's; before anybody reads what lies there

private:
    struct Part {
        Path New, Target;
    };
    explicit Staged(Path place) : Place(std::move(place)) {}
    static Staged Package(const Path& base) { return Staged(base + "\\New~"); }
    Path Note() const { return Place + ".txt"; }
    bool WriteNote() const;

    Path Place; // a folder of its own
    std::vector<Part> Parts;
};

// Copies them all, compares the copies on the disk, and deletes the originals only then. False: all are still here, and
// none is there.
bool Files_MoveOut(std::span<const FolderEntry>, const Path& folder);
