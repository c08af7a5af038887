#include "data/system/DocumentNumber.h"

#include "core/file/StepNote.h"
#include "data/records/Documents.h"
#include "platform/DiskFile.h"

#include <condition_variable>
#include <map>
#include <thread>

namespace {

Lock Guard;
std::condition_variable GivenBack;
std::map<uint16_t, std::thread::id> Claimed;
std::vector<uint32_t> Next; // by document, from 0
uint32_t Changes = 0;       // numbers can go down, and a file's time can be that of its copying
bool AreLost = false;       // their file was not there, or damaged

constexpr uint32_t ChangesFollow = 0xFFFFFFFF; // behind the numbers; older versions have none

Path CounterFile() { return PageStore_Path(MainStore).FolderPart() + "\\DocProgCounter.bin"; }

struct StoredNumbers {
    explicit StoredNumbers(Bytes file) : Next(file.size() / sizeof(uint32_t)) {
        std::copy_n(file.begin(), Next.size() * sizeof Next[0], reinterpret_cast<uint8_t*>(Next.data()));
        if (Next.size() < 2 || Next[Next.size() - 2] != ChangesFollow) return;
        Changes = Next.back();
        Next.resize(Next.size() - 2);
    }
    std::vector<uint32_t> Next;
    uint32_t Changes = 0;
};

// Memory follows the file. A change that must not fail needs no room: a full disk is often why. A torn write can't hurt
// the others, which stay as they are.
bool Change(const Held&, std::span<const uint16_t> documents, const std::function<uint32_t(uint32_t)>& change,
            bool isDue = false) {
    std::vector<uint32_t> next = Next;
    for (const uint16_t n : documents)
        if (n != 0 && n <= next.size()) next[n - 1] = change(next[n - 1]);
    std::vector<uint32_t> file = next;
    file.insert(file.end(), {ChangesFollow, Changes + 1});
    const Path path = CounterFile();
    const auto writeOver = [&](const std::vector<uint32_t>& all) {
        return Disk_WriteOver(path.View(), ArrayBytes(all));
    };
    const bool isWritten = File_Replace(path, ArrayBytes(file)) ||
                           (isDue && (writeOver(file) || writeOver(next))); // an older version's file is shorter
    if (!isWritten) return false;
    Next = std::move(next);
    Changes++;
    return true;
}

uint16_t TwinOf(uint16_t document) {
    CDocumentCursor cursor;
    return cursor.Read(document) && cursor.Record.TwinDocument != document ? cursor.Record.TwinDocument : uint16_t{0};
}

bool IsFree(uint16_t document) { return !Claimed.contains(document); }

bool IsClaimedHere(uint16_t document) {
    const auto claim = Claimed.find(document);
    return claim != Claimed.end() && claim->second == std::this_thread::get_id();
}

} // namespace

DocumentNumber::DocumentNumber(uint16_t document) : Document(document), Twin(TwinOf(document)) {
    std::unique_lock lock(Guard);
    if (IsClaimedHere(Document) || IsClaimedHere(Twin)) return;
    GivenBack.wait(lock, [&] { return IsFree(Document) && IsFree(Twin); });
    for (const uint16_t n : {Document, Twin})
        if (n != 0) Claimed[n] = std::this_thread::get_id();
    IsClaimed = true;
    Number = Document != 0 && Document <= Next.size() ? Next[Document - 1] : 0;
}

DocumentNumber::~DocumentNumber() {
    if (!IsClaimed) return;
    const Held held(Guard);
    Claimed.erase(Document);
    Claimed.erase(Twin);
    GivenBack.notify_all();
}

bool DocumentNumber::Use(uint32_t given, bool isSigned) {
    const Held held(Guard);
    const auto next = [given](uint32_t number) { return std::max(number, given) + 1; };
    return Number != 0 && Change(held, std::array{Document, Twin}, next, isSigned);
}

bool DocumentNumber::GiveBack() {
    const Held held(Guard);
    return Change(
        held, std::array{Document, Twin}, [](uint32_t number) { return number - 1; }, true);
}

void DocCounters_Load() {
    const auto stored = File_Read(CounterFile());
    const Held held(Guard);
    Next.assign(Table_Capacity<DocumentRecord>(), 1);
    Changes = 0;
    AreLost = !stored || stored->size() < sizeof Next[0];
    if (!stored && File_Exists(CounterFile()) && File_SetAside(CounterFile())) UnreadNotes.push_back(CounterFile());
    if (AreLost) return; // written when they are known again: a file of ones would look sound after a power cut
    const StoredNumbers numbers(*stored);
    std::copy_n(numbers.Next.begin(), std::min(numbers.Next.size(), Next.size()), Next.begin());
    Changes = numbers.Changes;
    // A power cut can leave an empty page, and without a number nobody sells.
    AreLost = std::ranges::count(Next, 0u) != 0;
    std::ranges::replace(Next, 0u, 1u);
}

bool DocCounters_AreLost() {
    const Held held(Guard);
    return AreLost;
}

bool DocCounters_Raise(const std::function<uint32_t(uint16_t)>& lastOf) {
    std::vector<uint32_t> last(Table_Capacity<DocumentRecord>() + 1);
    for (uint16_t n = 1; n < last.size(); n++) {
        for (const uint16_t counted : {n, TwinOf(n)})
            if (counted < last.size()) last[counted] = std::max(last[counted], lastOf(n));
    }
    const Held held(Guard);
    AreLost = false;
    for (size_t n = 1; n < last.size() && n <= Next.size(); n++) Next[n - 1] = std::max(Next[n - 1], last[n] + 1);
    return Change(held, {}, {});
}

uint32_t DocCounters_Get(uint16_t document) {
    const Held held(Guard);
    return document != 0 && document <= Next.size() ? Next[document - 1] : 0;
}

bool DocCounters_Set(uint16_t document, uint32_t next) {
    const Held held(Guard);
    return Change(held, {&document, 1}, [next](uint32_t) { return next; });
}

bool DocCounters_Reset() {
    std::vector<uint16_t> all(Table_Capacity<DocumentRecord>());
    std::iota(all.begin(), all.end(), 1);
    const Held held(Guard);
    AreLost = false;
    return Change(held, all, [](uint32_t) { return 1; });
}

void DocCounters_CopyTo(const Path& copy) {
    const auto numbers = Disk_ReadFile(CounterFile().View()); // the till goes on with those in its memory
    if (numbers && File_Read(copy) != numbers) File_Replace(copy, *numbers);
}

void DocCounters_RaiseFrom(const Path& copy) {
    const auto stored = File_Read(copy);
    if (!stored) return;
    const auto [next, changes] = StoredNumbers(*stored);
    DocCounters_Load(); // with room for all documents of the shop that was restored
    Changes = std::max(Changes, changes);
    DocCounters_Raise([&](uint16_t n) { return n <= next.size() ? std::max(next[n - 1], 1u) - 1 : 0; });
}

// When a new year has begun, or a number was given back, the till's own file is the newer one. A power cut costs it one
// number at most.
bool DocCounters_FollowNewer(const Path& copy) {
    DocCounters_Load();
    const auto stored = File_Read(copy);
    const uint32_t theirs = stored ? StoredNumbers(*stored).Changes : 0;
    if (theirs < Changes || (theirs == Changes && !File_IsNewer(copy, CounterFile()))) return false;
    const bool wereLost = DocCounters_AreLost();
    const std::vector<uint32_t> own = Next;
    DocCounters_RaiseFrom(copy);
    AreLost = wereLost; // the signed documents may go further
    const auto isNear = [](uint32_t before, uint32_t now) { return now <= before + 1; };
    return !wereLost && !std::ranges::equal(own, Next, isNear);
}
