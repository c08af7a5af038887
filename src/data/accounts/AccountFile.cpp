#include "data/accounts/AccountFile.h"

#include "core/DateTime.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "data/store/RecordReader.h"

#include <set>

namespace {

std::optional<AccountEntry> EntryAt(Bytes file, size_t at) {
    // All kinds are capital letters, so one byte rules out most offsets before a checksum is
    // needed. That matters to StandInAt, which tries byte after byte.
    if (at + sizeof(AccountMovement) > file.size() || !std::isupper(file[at])) return {};
    const auto movement = Record_From<AccountMovement>(file.subspan(at));
    const Bytes rest = file.subspan(at + sizeof movement);
    if (movement.Crc != Record_Crc(movement) || movement.TextLength > rest.size()) return {};
    return AccountEntry{movement, {rest.begin(), rest.begin() + movement.TextLength}, static_cast<uint32_t>(at)};
}

// For a damaged stretch, and as long as that one: the movements behind it keep their places. Nothing: none follows.
std::optional<AccountEntry> StandInAt(Bytes file, size_t at) {
    const size_t text = at + sizeof(AccountMovement);
    for (size_t next = text; next < file.size(); next++) {
        if (!EntryAt(file, next)) continue;
        AccountEntry entry{AccountMovement_Build(MovementKind::CarriedForward, 0), std::string(next - text, ' '),
                           static_cast<uint32_t>(at)};
        entry.Movement.TextLength = static_cast<uint32_t>(entry.Text.size());
        entry.Movement.Settled = 1; // as most are
        return entry;
    }
    return {};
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
    const auto stored = File_Read(File);
    // A file that exists but can't be read must not pass for a new one, or the next posting would
    // write over it.
    IsUnreadable = !stored && File_Exists(File);
    const Bytes bytes = stored ? Bytes(*stored) : Bytes();
    IsOnDisk = bytes.size() >= sizeof Head;
    if (!IsOnDisk) {
        AccountFileHead_Init(Head, customer);
        // Fewer bytes than a head: Append must not write behind them, so it goes through Save.
        IsTorn = !bytes.empty();
        return;
    }
    Head = Record_From<AccountFileHead>(bytes);
    for (size_t at = sizeof Head; at < bytes.size(); at += sizeof(AccountMovement) + Entries.back().Text.size()) {
        auto entry = EntryAt(bytes, at);
        if (!entry) {
            entry = StandInAt(bytes, at);
            IsTorn = true;
            // Nothing sound follows, so this is a torn end. It is left out, and the movements
            // before it still count as whole.
            if (!entry) return;
            // Just the first damaged place is kept, as one entry is enough to take up the whole
            // difference.
            if (!Damaged) Damaged = Entries.size();
        }
        Entries.push_back(std::move(*entry));
    }
}

void AccountFile::AccountFor(int32_t balance) {
    if (Damaged) Entries[*Damaged].Movement.Amount += balance - Balance();
}

int32_t AccountFile::Balance() const {
    int32_t balance = 0;
    for (const AccountEntry& entry : Entries) {
        if (entry.Movement.Kind != MovementKind::Statement) balance += entry.Movement.Amount;
    }
    return balance;
}

AccountMovement& AccountFile::Add(AccountMovement movement, std::string_view text) {
    movement.TextLength = static_cast<uint32_t>(text.size());
    movement.Crc = Record_Crc(movement);
    // Where the entry will stand once written: behind one at 1000 with 72 bytes of text, that is
    // 1000 + 128 + 72 = 1200.
    const size_t end = Entries.empty() ? sizeof Head : Entries.back().Id + sizeof movement + Entries.back().Text.size();
    Entries.push_back({movement, std::string(text), static_cast<uint32_t>(end)});
    // The reference holds until the next entry is added, as the vector may then move. Whoever
    // changes the movement through it needs Save, which renews the checksum.
    return Entries.back().Movement;
}

MovementIds AccountFile::AllIds() const {
    MovementIds ids;
    for (const AccountEntry& entry : Entries) ids.push_back(entry.Id);
    return ids;
}

const AccountEntry* AccountFile::Find(uint32_t id) const {
    // A binary search is enough, because ids rise with the place in the file.
    const auto entry = std::ranges::lower_bound(Entries, id, {}, &AccountEntry::Id);
    return entry != Entries.end() && entry->Id == id ? &*entry : nullptr;
}

std::vector<AccountMovement*> AccountFile::Movements(const MovementIds& ids) {
    // Ids that don't exist are passed over, and the result is in the order of the file, not of the
    // ids. The pointers lead into Entries and don't outlast an Add.
    const std::set<uint32_t> wanted(ids.begin(), ids.end());
    std::vector<AccountMovement*> movements;
    for (AccountEntry& entry : Entries)
        if (wanted.contains(entry.Id)) movements.push_back(&entry.Movement);
    return movements;
}

bool AccountFile::Append(AccountMovement movement, std::string_view text) {
    Add(movement, text);
    Buffer added;
    // The first movement brings the head with it, in the same write.
    if (!IsOnDisk) AddBytes(added, BytesOf(Head));
    AddEntry(added, Entries.back());
    if (!IsUnreadable && (IsTorn ? Save() : File_Append(File, added))) {
        IsOnDisk = true;
        return true;
    }
    // Memory goes back to what it was, so that a later Save can't write a movement reported as
    // failed.
    Entries.pop_back();
    return false;
}

bool AccountFile::Save() {
    if (IsUnreadable || (Damaged && !File_Copy(File, File + ".bad", true))) return false;
    Buffer whole;
    AddBytes(whole, BytesOf(Head));
    for (AccountEntry& entry : Entries) {
        entry.Movement.Crc = Record_Crc(entry.Movement);
        AddEntry(whole, entry);
    }
    if (!File_Replace(File, whole)) return false;
    IsTorn = false;
    Damaged.reset();
    IsOnDisk = true;
    return true;
}

AccountMovement AccountMovement_Build(MovementKind kind, int32_t amount) {
    AccountMovement movement{};
    movement.Kind = kind;
    movement.Amount = amount;
    movement.Date = Date_TodayYYMMDD();
    movement.Time = static_cast<uint32_t>(Time_NowHHMM());
    return movement;
}
