#include "customers/accounts/AccountFile.h"

#include "core/DateTime.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"

namespace {

template<class R> std::optional<R> Take(Bytes& bytes) {
    if (bytes.size() < sizeof(R)) return {};
    R record;
    std::copy_n(bytes.begin(), sizeof(R), RoomOf(record).begin());
    bytes = bytes.subspan(sizeof(R));
    return record;
}

} // namespace

Path AccountFolder() { return DataRoot() + "\\CUSTOMER"; }

Path AccountFile_Path(uint16_t customer) { return {"|s\\|5#_Customer.bin", {AccountFolder(), customer}}; }

AccountFile::AccountFile(uint16_t customer) : File(AccountFile_Path(customer)) {
    Buffer bytes = File_Read(File).value_or(Buffer());
    Bytes rest = bytes;
    const auto head = Take<AccountFileHead>(rest);
    if (head)
        Head = *head;
    else
        AccountFileHead_Init(Head, customer);
    size_t sound = head ? sizeof(AccountFileHead) : 0;
    while (const auto movement = Take<AccountMovement>(rest)) {
        if (movement->Crc != Record_Crc(*movement) || movement->TextLength > rest.size()) break;
        Entries.push_back({*movement, {rest.begin(), rest.begin() + movement->TextLength}});
        rest = rest.subspan(movement->TextLength);
        sound = bytes.size() - rest.size();
    }
    IsTorn = sound < bytes.size();
    bytes.resize(sound);
    Sound = std::move(bytes);
}

int32_t AccountFile::Balance() const {
    int32_t balance = 0;
    for (const AccountEntry& entry : Entries) {
        if (entry.Movement.Kind != MovementKind::Statement) balance += entry.Movement.Amount;
    }
    return balance;
}

bool AccountFile::Append(AccountMovement movement, std::string_view text) {
    movement.TextLength = static_cast<uint32_t>(text.size());
    movement.Crc = Record_Crc(movement);
    Buffer added;
    const auto add = [&](Bytes bytes) { added.insert(added.end(), bytes.begin(), bytes.end()); };
    if (Sound.empty()) add(BytesOf(Head));
    add(BytesOf(movement));
    add({reinterpret_cast<const uint8_t*>(text.data()), text.size()});

    Buffer whole = Sound;
    whole.insert(whole.end(), added.begin(), added.end());
    if (!(IsTorn ? File_Replace(File, whole) : File_Append(File, added))) return false;
    IsTorn = false;
    Sound = std::move(whole);
    Entries.push_back({movement, std::string(text)});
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
