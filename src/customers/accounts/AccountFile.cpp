/*
 * Keeps a customer's account in a file: a head, then movements, each followed by its text. The
 * constructor reads as far as the records are intact and notes in IsOnDisk and IsTorn what it
 * found, and Append goes by both. New movements are appended; changes to earlier ones, made
 * through the pointers from Movements, reach the disk only by Save. An entry's id is its position
 * in the file, which holds as long as texts keep their length and no entry is taken out before it.
 */
#include "customers/accounts/AccountFile.h"

#include "core/DateTime.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"

#include <set>

namespace {

template<class R> std::optional<R> Take(Bytes& bytes) {
    // Too few bytes give nothing and leave the span where it was; otherwise it moves on behind the
    // record.
    if (bytes.size() < sizeof(R)) return {};
    R record;
    std::copy_n(bytes.begin(), sizeof(R), RoomOf(record).begin());
    bytes = bytes.subspan(sizeof(R));
    return record;
}

void AddBytes(Buffer& bytes, Bytes more) { bytes.insert(bytes.end(), more.begin(), more.end()); }

void AddEntry(Buffer& bytes, const AccountEntry& entry) {
    AddBytes(bytes, BytesOf(entry.Movement));
    AddBytes(bytes, {reinterpret_cast<const uint8_t*>(entry.Text.data()), entry.Text.size()});
}

} // namespace

Path AccountFolder() { return DataRoot() + "\\CUSTOMER"; }

Path AccountFile_Path(uint16_t customer) { return {"|s\\|5#_Customer.bin", {AccountFolder(), customer}}; }

AccountFile::AccountFile(uint16_t customer) : File(AccountFile_Path(customer)) {
    const Buffer bytes = File_Read(File).value_or(Buffer());
    Bytes rest = bytes;
    const auto head = Take<AccountFileHead>(rest);
    if (head)
        Head = *head;
    else
        AccountFileHead_Init(Head, customer);
    IsOnDisk = head.has_value();
    // A file too short for its head is torn; a missing or empty one is merely new.
    IsTorn = !IsOnDisk && !bytes.empty();
    while (!rest.empty()) {
        // If the head had 100 bytes and the first movement 50 with a text of 20, the ids would be
        // 100 and 170.
        const auto id = static_cast<uint32_t>(bytes.size() - rest.size());
        const auto movement = Take<AccountMovement>(rest);
        // The length is compared with what is left before the text is cut out. At the first bad
        // record reading ends, and the entries before it are kept.
        IsTorn = !movement || movement->Crc != Record_Crc(*movement) || movement->TextLength > rest.size();
        if (IsTorn) break;
        Entries.push_back({*movement, {rest.begin(), rest.begin() + movement->TextLength}, id});
        rest = rest.subspan(movement->TextLength);
    }
}

int32_t AccountFile::Balance() const {
    int32_t balance = 0;
    for (const AccountEntry& entry : Entries) {
        // A statement's amount is left out; the other kinds count with their sign, so a bill of
        // -4200 and a payment of 4200 make 0.
        if (entry.Movement.Kind != MovementKind::Statement) balance += entry.Movement.Amount;
    }
    return balance;
}

AccountMovement& AccountFile::Add(AccountMovement movement, std::string_view text) {
    // The length comes before the Crc, which is taken over the finished record.
    movement.TextLength = static_cast<uint32_t>(text.size());
    movement.Crc = Record_Crc(movement);
    // The same position that the constructor would find on reading: behind the last text, or
    // behind the head.
    const size_t end = Entries.empty() ? sizeof Head : Entries.back().Id + sizeof movement + Entries.back().Text.size();
    Entries.push_back({movement, std::string(text), static_cast<uint32_t>(end)});
    return Entries.back().Movement;
}

MovementIds AccountFile::AllIds() const {
    MovementIds ids;
    for (const AccountEntry& entry : Entries) ids.push_back(entry.Id);
    return ids;
}

const AccountEntry* AccountFile::Find(uint32_t id) const {
    // The binary search relies on ascending ids, which Add and the constructor keep by adding at
    // the end only.
    const auto entry = std::ranges::lower_bound(Entries, id, {}, &AccountEntry::Id);
    return entry != Entries.end() && entry->Id == id ? &*entry : nullptr;
}

// They come in the order of the file, not of ids; a doubled id counts once and an unknown one is
// skipped. The pointers point into Entries, so use them before anything is added.
std::vector<AccountMovement*> AccountFile::Movements(const MovementIds& ids) {
    const std::set<uint32_t> wanted(ids.begin(), ids.end());
    std::vector<AccountMovement*> movements;
    for (AccountEntry& entry : Entries)
        if (wanted.contains(entry.Id)) movements.push_back(&entry.Movement);
    return movements;
}

bool AccountFile::Append(AccountMovement movement, std::string_view text) {
    Add(movement, text);
    Buffer added;
    if (!IsOnDisk) AddBytes(added, BytesOf(Head));
    AddEntry(added, Entries.back());
    // Behind damaged bytes an added record would never be read, so a torn file is written anew
    // from the intact entries.
    if (IsTorn ? Save() : File_Append(File, added)) {
        IsOnDisk = true;
        return true;
    }
    Entries.pop_back();
    return false;
}

bool AccountFile::Save() {
    Buffer whole;
    AddBytes(whole, BytesOf(Head));
    for (AccountEntry& entry : Entries) {
        // The movements may have been changed since they were read, and with an old Crc the next
        // reading would stop at them.
        entry.Movement.Crc = Record_Crc(entry.Movement);
        AddEntry(whole, entry);
    }
    if (!File_Replace(File, whole)) return false;
    IsTorn = false;
    IsOnDisk = true;
    return true;
}

AccountMovement AccountMovement_Build(MovementKind kind, int32_t amount) {
    // All else starts at zero; text length and Crc are filled in by Add.
    AccountMovement movement{};
    movement.Kind = kind;
    movement.Amount = amount;
    movement.Date = Date_TodayYYMMDD();
    movement.Time = static_cast<uint32_t>(Time_NowHHMM());
    return movement;
}
