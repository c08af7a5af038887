#include "gui/draw/ImageCache.h"

#include "core/file/File.h"

#include <deque>
#include <thread>

namespace {

struct Entry {
    Path File;
    PictureKey Key;
    int Phase;
    int64_t Weight; // size of the file, for the progress
    enum { Waiting, Loading, Loaded, GivenUp } State = Waiting;
    std::shared_ptr<const Bitmap> Picture = nullptr;
    int Waiters = 0; // threads that wait for the picture

    bool IsInUse() const { return State == Loading || Waiters > 0; }
};

struct Phase {
    int64_t Weight = 0, Done = 0;
    bool IsDone = true;
};

std::mutex Guard;          // over all below
std::deque<Entry> Entries; // in the order in which they are loaded
std::unordered_map<std::string, Entry*> ByName;
Phase Phases[2];
std::condition_variable Changed;
uint32_t RoomKb = 0;
size_t Used = 0;
std::jthread Loader;

std::string NameOf(const Path& path, PictureKey key) {
    Stringx name = path;
    name.MakeLower();
    return std::string(name.View()) + '|' + static_cast<char>('0' + static_cast<int>(key));
}

using Locked = std::unique_lock<std::mutex>;

// The guard is free while the file is read, so that the screens get what is there.
void Load(Locked& held, Entry& entry) {
    entry.State = Entry::Loading;
    held.unlock();
    auto picture = Bitmap::Load(entry.File, entry.Key);
    held.lock();
    const size_t size = picture ? picture->MemorySize() : 0;
    const bool fits = size > 0 && Used + size <= static_cast<size_t>(RoomKb) * 1024;
    entry.Picture = fits ? std::move(picture) : nullptr;
    entry.State = fits ? Entry::Loaded : Entry::GivenUp;
    Used += fits ? size : 0;
    Phases[entry.Phase].Done += entry.Weight;
    Changed.notify_all();
}

void LoadPhase(int phase, const std::stop_token& stop) {
    Locked held(Guard);
    for (size_t i = 0; i < Entries.size() && !stop.stop_requested(); i++)
        if (Entries[i].Phase == phase && Entries[i].State == Entry::Waiting) Load(held, Entries[i]);
    Phases[phase].IsDone = true;
    Changed.notify_all();
}

} // namespace

bool BitmapCache_SetPools(uint32_t kb) {
    BitmapCache_Clear();
    const std::lock_guard held(Guard);
    RoomKb = kb <= MostPoolKb ? kb : 0;
    return kb <= MostPoolKb;
}

bool BitmapCache_Register(const Path& path, int phase, PictureKey key) {
    const int64_t size = File_GetSize(path);
    if (size < 0 || phase < 0 || phase > 1) return false;
    const std::lock_guard held(Guard);
    const auto [place, isNew] = ByName.try_emplace(NameOf(path, key), nullptr);
    if (!isNew) return true;
    place->second = &Entries.emplace_back(Entry{path, key, phase, size});
    Phases[phase].Weight += size;
    return true;
}

bool BitmapCache_StartLoaders() {
    const std::lock_guard held(Guard);
    if (!RoomKb || !Phases[0].IsDone || !Phases[1].IsDone) return false;
    Phases[0].IsDone = Phases[1].IsDone = false;
    Loader = std::jthread([](const std::stop_token& stop) {
        LoadPhase(0, stop);
        LoadPhase(1, stop);
    });
    return true;
}

int BitmapCache_Progress(int phase) {
    const std::lock_guard held(Guard);
    const auto& [weight, done, isDone] = Phases[phase];
    return weight ? static_cast<int>(done * 100 / weight) : 0;
}

bool BitmapCache_LoaderDone(int phase) {
    const std::lock_guard held(Guard);
    return Phases[phase].IsDone;
}

void BitmapCache_WaitLoader(int phase) {
    Locked held(Guard);
    Changed.wait(held, [phase] { return Phases[phase].IsDone; });
}

std::shared_ptr<const Bitmap> BitmapCache_Find(const Path& path, PictureKey key) {
    Locked held(Guard);
    if (ByName.empty()) return nullptr;
    const auto place = ByName.find(NameOf(path, key));
    if (place == ByName.end()) return nullptr;
    Entry& entry = *place->second;
    if (entry.State == Entry::Waiting) Load(held, entry);
    if (entry.State != Entry::Loading) return entry.Picture;
    entry.Waiters++;
    Changed.wait(held, [&entry] { return entry.State != Entry::Loading; });
    if (--entry.Waiters == 0) Changed.notify_all();
    return entry.Picture;
}

void BitmapCache_Reload(const Path& path) {
    Locked held(Guard);
    for (size_t i = 0; i < Entries.size(); i++) {
        Entry& entry = Entries[i];
        if (!entry.File.IsSame(path.View()) || entry.State != Entry::Loaded) continue;
        Used -= entry.Picture->MemorySize();
        Phases[entry.Phase].Done -= entry.Weight;
        Load(held, entry);
    }
}

void BitmapCache_Clear() {
    Loader = {}; // asked to stop and waited for
    Locked held(Guard);
    Changed.wait(held, [] { return std::ranges::none_of(Entries, &Entry::IsInUse); });
    ByName.clear();
    Entries.clear();
    Phases[0] = Phases[1] = {};
    Used = 0;
}

ImageRepositoryPause::ImageRepositoryPause() {
    {
        const Locked held(Guard);
        Kb = RoomKb;
        for (const Entry& entry : Entries) Pictures.push_back({entry.File, entry.Key, entry.Phase});
    }
    BitmapCache_SetPools(0);
}

ImageRepositoryPause::~ImageRepositoryPause() {
    BitmapCache_SetPools(Kb);
    for (const auto& [file, key, phase] : Pictures) BitmapCache_Register(file, phase, key);
    BitmapCache_StartLoaders();
}
