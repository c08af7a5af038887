// Finds writes that a power cut would lose or tear. While a DiskModel lives, it stands in the disk's place and notes
// every step; then EachCut shows the disk as it may look after a cut at each of them:
//
//     TestRoot root;
//     DiskModel disk;
//     for (int i = 1; i <= 3; i++) {
//         ASSERT_TRUE(File_Append(path, line));
//         disk.Acknowledge();
//     }
//     disk.EachCut([&] { EXPECT_GE(LinesOf(path), disk.Acknowledged()); });
//
// In check the root holds that state on a working disk, so it can open the files as the till does at its next start.
#pragma once

#include "TestRoot.h"
#include "platform/Disk.h"
#include "platform/Paths.h"

#include <algorithm>
#include <fstream>
#include <map>
#include <memory>
#include <set>
#include <vector>

class DiskModel : public Disk {
public:
    DiskModel() {
        namespace fs = std::filesystem;
        for (const auto& entry : fs::recursive_directory_iterator(Root_Folder())) {
            const std::string name = fs::relative(entry.path(), Root_Folder()).string();
            if (entry.is_directory()) Folders.insert(name);
            if (!entry.is_regular_file()) continue;
            std::ifstream file(entry.path(), std::ios::binary);
            const auto bytes =
                std::make_shared<const Content>(std::istreambuf_iterator<char>(file), std::istreambuf_iterator<char>());
            Now.Names[name] = Now.SafeNames[name] = Now.Files.size();
            Now.Files.push_back({bytes, bytes});
        }
        Note();
        Disk_Use(this);
    }
    ~DiskModel() override { Disk_Use(nullptr); }

    void Acknowledge() { // the till has told somebody that it is stored
        Now.Acknowledged++;
        Note();
    }
    int Acknowledged() const { return BeforeCut; } // in check: how often, before the cut

    template<class Check> void EachCut(Check check) {
        std::set<std::pair<int, State>> seen;
        Disk_Use(nullptr);
        for (const Moment& moment : Moments) {
            BeforeCut = moment.Acknowledged;
            for (const State& state : StatesOf(moment)) {
                if (!seen.insert({BeforeCut, state}).second) continue;
                const TestRoot root;
                for (const auto& folder : Folders) std::filesystem::create_directories(root.Folder + '/' + folder);
                for (const auto& [name, content] : state) {
                    const std::filesystem::path place = root.Folder + '/' + name;
                    std::filesystem::create_directories(place.parent_path());
                    std::ofstream file(place, std::ios::binary);
                    file.write(content->data(), static_cast<std::streamsize>(content->size()));
                }
                check();
            }
        }
        Disk_Use(this);
    }

    int Open(std::string_view path, int flags) override {
        const int file = Disk::Open(path, flags);
        if (file == -1) return file;
        const std::string name = Path_BelowRoot(path);
        if (!Now.Names.contains(name)) {
            Now.Names[name] = Now.Files.size();
            Now.Files.push_back({Nothing, Nothing});
            Note();
        }
        Opened[file] = {Now.Names[name], (flags & WriteThrough) != 0};
        if (flags & Truncate) Change(file, {});
        return file;
    }
    int Write(int file, std::span<const uint8_t> bytes, int64_t at) override {
        const int done = Disk::Write(file, bytes, at);
        if (done <= 0) return done;
        const size_t start = static_cast<size_t>(at), count = static_cast<size_t>(done);
        const Content old = *Now.Files[Opened[file].Node].Now;
        for (const size_t part : {count / 2, count}) { // a cut can tear it
            Content next = old;
            next.resize(std::max(old.size(), start + part));
            std::copy_n(bytes.begin(), part, next.begin() + at);
            Change(file, std::move(next), part == count);
        }
        return done;
    }
    int Cut(int file, int64_t size) override {
        const int result = Disk::Cut(file, size);
        if (result != 0) return result;
        Content next = *Now.Files[Opened[file].Node].Now;
        next.resize(static_cast<size_t>(size));
        Change(file, std::move(next));
        return 0;
    }
    int Flush(int file) override {
        File& flushed = Now.Files[Opened[file].Node];
        flushed.Safe = flushed.Now;
        Note();
        return Disk::Flush(file);
    }
    int Remove(std::string_view path) override {
        const std::string name = Path_BelowRoot(path);
        const int result = Disk::Remove(path);
        if (result == 0 && Now.Names.erase(name)) Note();
        return result;
    }
    int Rename(std::string_view from, std::string_view to) override {
        const std::string old = Path_BelowRoot(from), next = Path_BelowRoot(to);
        const int result = Disk::Rename(from, to);
        if (result != 0) return result;
        MoveNames(Now.Names, old, next);
        if (Folders.contains(old)) {
            Folders.insert(next);
            MovedFolders.emplace_back(old, next);
        }
        Note();
        return 0;
    }
    int Swap(std::string_view a, std::string_view b) override {
        const std::string one = Path_BelowRoot(a), other = Path_BelowRoot(b), aside = one + "~aside";
        const int result = Disk::Swap(a, b);
        if (result != 0) return result;
        MoveNames(Now.Names, one, aside);
        MoveNames(Now.Names, other, one);
        MoveNames(Now.Names, aside, other);
        Note();
        return 0;
    }
    int FlushVolume(std::string_view path) override {
        for (File& file : Now.Files) file.Safe = file.Now;
        Now.SafeNames = Now.Names;
        MovedFolders.clear();
        Note();
        return Disk::FlushVolume(path);
    }
    int MakeFolder(std::string_view path) override {
        const int result = Disk::MakeFolder(path);
        if (result == 0) Folders.insert(Path_BelowRoot(path));
        return result;
    }
    int FlushFolder(std::string_view path) override {
        const std::string folder = Path_BelowRoot(path);
        const auto isIn = [&](const auto& entry) {
            const std::string parent = std::filesystem::path(entry.first).parent_path().string();
            return (parent.empty() ? "." : parent) == folder;
        };
        std::erase_if(MovedFolders, [&](const auto& moved) {
            const bool reached = isIn(std::pair(moved.second, 0));
            if (reached) MoveNames(Now.SafeNames, moved.first, moved.second);
            return reached;
        });
        std::erase_if(Now.SafeNames, isIn);
        for (const auto& entry : Now.Names) {
            if (isIn(entry)) Now.SafeNames.insert(entry);
        }
        Note();
        return Disk::FlushFolder(path);
    }

private:
    using Content = std::vector<char>;
    using Shared = std::shared_ptr<const Content>;
    using State = std::map<std::string, Shared>;
    using NodeNames = std::map<std::string, size_t>;
    struct File {
        Shared Now, Safe; // as read by the program, and what no cut can take back
    };
    struct Moment {
        NodeNames Names, SafeNames;
        std::vector<File> Files;
        int Acknowledged = 0;
    };
    struct Use {
        size_t Node;
        bool WriteThrough;
    };

    void Note() { Moments.push_back(Now); }
    static void MoveNames(NodeNames& names, const std::string& from, const std::string& to) {
        NodeNames moved;
        for (const auto& [name, node] : names) {
            if (name == from || name.starts_with(from + '/')) moved[to + name.substr(from.size())] = node;
        }
        std::erase_if(names,
                      [&](const auto& entry) { return entry.first == from || entry.first.starts_with(from + '/'); });
        for (const auto& [name, node] : moved) names[name] = node;
    }
    void Change(int file, Content next, bool whole = true) {
        const Use& use = Opened[file];
        File& changed = Now.Files[use.Node];
        changed.Now = std::make_shared<const Content>(std::move(next));
        if (use.WriteThrough && whole) changed.Safe = changed.Now;
        Note();
    }
    // Names and contents reach the disk independently, in any order, unless they are flushed.
    static std::vector<State> StatesOf(const Moment& moment) {
        std::vector<State> states;
        for (const auto* names : {&moment.Names, &moment.SafeNames}) {
            for (const auto content : {&File::Now, &File::Safe}) {
                State state;
                for (const auto& [name, node] : *names) state[name] = moment.Files[node].*content;
                states.push_back(std::move(state));
            }
        }
        return states;
    }

    const Shared Nothing = std::make_shared<const Content>();
    Moment Now;
    std::vector<Moment> Moments;
    std::map<int, Use> Opened;
    std::set<std::string> Folders; // all there have ever been: a cut never takes one away here
    std::vector<std::pair<std::string, std::string>> MovedFolders; // not flushed yet
    int BeforeCut = 0;
};
