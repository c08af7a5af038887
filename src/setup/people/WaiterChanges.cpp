/*
 * Writes waiters and their profiles and carries each change on to the records that depend on it.
 * Changes to waiter records go through Waiter_Store, which keeps the rule for the first waiter and
 * logs changed rights; only the plain erasing goes past it. Profile changes reach their waiters
 * through ChangeWaitersOf. Assigning a key may also write the colleague who had it, but leaves
 * storing the waiter himself to the caller.
 */
#include "setup/people/WaiterChanges.h"
#include "core/file/File.h"
#include "customers/staff/Attendance.h"
#include "data/records/Cards.h"
#include "data/records/WaiterProfiles.h"
#include "data/system/Audit.h"
#include "data/system/Dictionary.h"
#include "data/system/Role.h"
#include "data/table/MasterEdit.h"
#include "fiscal/files/IdentityChecks.h"
#include "gui/input/OperatorKey.h"
#include "gui/screen/Messages.h"
#include "gui/screen/MsgBox.h"

namespace {

constexpr uint16_t FirstWaiter = 1;
constexpr Msg WaitingForKey{50, "Waiting for_Waiter key.."}, KeyRegistered{52, "|t is registered_Remove the key.."};
constexpr Msg KeyIsTaken{65, "Just assigned to |t_reassigne to |t"};

// A failed write doesn't stop the loop: the other waiters are still changed, and the result is
// false if any of them failed.
bool ChangeWaitersOf(uint16_t profile, const std::function<void(WaiterRecord&)>& change) {
    const MasterBatch batch;
    bool stored = true;
    CWaiterCursor waiter;
    for (uint16_t n = 1; n <= Table_Capacity<WaiterRecord>(); n++) {
        if (!waiter.Read(n) || waiter.Record.Profile != profile) continue;
        change(waiter.Record);
        stored &= Waiter_Store(n, waiter.Record);
    }
    return stored;
}

// A key already on the reader is taken at once; otherwise the box waits for one. Empty means that
// the wait ended without a key.
std::optional<Stringx> KeyOnReader() {
    if (const auto key = OperatorKey_OnReader()) return OperatorKey_Text(*key);
    Stringx id;
    if (!CMsgBox().AskKey(WaitingForKey.Number, true, id, WaitingForKey.Text)) return {};
    return id;
}

void SetCode(WaiterRecord& waiter, const Stringx& code) {
    std::memset(waiter.KeyCode, 0, sizeof waiter.KeyCode);
    code.CopyTo(waiter.KeyCode, '\0');
}

// His number, or where a colleague has that as his code, one that nobody has.
Stringx FreeCode(uint16_t n) {
    int code = n;
    // Adding the table's capacity skips past all waiter numbers, so the new code can't be the
    // number of a colleague. If there were 100 waiters and 7 was taken, 107 would be tried, then
    // 207.
    for (uint16_t owner; (owner = CWaiterCursor().FindByCode(Stringx(code))) != 0 && owner != n;)
        code += Table_Capacity<WaiterRecord>();
    return Stringx(code);
}

// Four digits of the key are the password on handhelds, until the waiter is given one of his own.
void TakeKey(WaiterRecord& waiter, const Stringx& id) {
    constexpr uint16_t from = 6, digits = 4;
    const std::string_view password(waiter.HandheldPassword, digits);
    // Compared before SetCode overwrites the old key. A password that is empty, four spaces or
    // equal to characters 6 to 9 of the old code follows the new key: code 0123456789 gives 6789.
    // Any other password stays.
    const bool follows =
        password[0] == '\0' || password == "    " || password == std::string_view(waiter.KeyCode + from, digits);
    SetCode(waiter, id);
    if (follows) std::memcpy(waiter.HandheldPassword, waiter.KeyCode + from, digits);
}

bool TakeCards(uint16_t waiter) {
    bool areTaken = true;
    for (const auto& card : Table<CardRecord>()) {
        // Holder is a waiter's number only on waiter cards. A customer card with the same number
        // must keep its holder.
        if (card.Record.Type != CardType::Waiter || card.Record.Holder != waiter) continue;
        CardRecord next = card.Record;
        next.Holder = 0;
        areTaken &= MasterEdit<CardRecord>::Store(card.Number, next);
    }
    return areTaken;
}

} // namespace

bool Waiter_Store(uint16_t n, WaiterRecord next) {
    if (n == FirstWaiter) next.SendToHandhelds = 1;
    CWaiterCursor stored;
    // A waiter who wasn't there counts as one without rights, so a new one is logged if his rights
    // differ from an empty record.
    const WaiterRecord before = stored.Read(n) ? stored.Record : WaiterRecord{};
    if (!MasterEdit<WaiterRecord>::Store(n, next)) return false;
    if (!Till_IsClient() && WaiterRights_Differ(before, next))
        Audit({AuditType::UserRights, AuditCode::None, "0", Stringx("|i,|t", {n, Text(next.Name)})});
    return true;
}

// Or the next one with his number would have worked since he came, have his face, and be signed on with his card.
bool Waiter_Erase(uint16_t n) {
    const MasterBatch batch;
    Attendance_Leave(n);
    // Comes before the photo and the record are removed: if a card can't be released, the waiter
    // stays.
    if (!TakeCards(n)) return false;
    File_Delete(Waiter_PhotoFile(n));
    if (n != FirstWaiter) return !CWaiterCursor().Read(n) || MasterEdit<WaiterRecord>::Erase(n);
    WaiterRecord first;
    WaiterRecord_MakeFirst(first);
    return Waiter_Store(n, first);
}

// Tries the change on copies and writes nothing. Numbers without a record take part as empty ones,
// as the change may fill them. If waiter 3 is the sole manager and loses that right, the result is
// false; if nobody could manage before, it is true.
bool Waiters_KeepAManager(const std::function<void(uint16_t n, WaiterRecord&)>& change) {
    bool hasOne = false, keepsOne = false;
    for (uint16_t n = 1; n <= Table_Capacity<WaiterRecord>(); n++) {
        CWaiterCursor waiter;
        WaiterRecord next = waiter.Read(n) ? waiter.Record : WaiterRecord{};
        hasOne |= Waiter_CanManage(n, next);
        change(n, next);
        keepsOne |= Waiter_CanManage(n, next);
    }
    return keepsOne || !hasOne;
}

bool Waiter_AssignKey(uint16_t n, WaiterRecord& waiter) {
    const auto id = KeyOnReader();
    if (!id) return false;

    CWaiterCursor other;
    // The former owner is stored with another code before the waiter's record is touched. If the
    // question is declined or that write fails, the waiter keeps his old key.
    if (const uint16_t owner = other.FindByCode(*id); owner != 0 && owner != n) {
        if (!Confirm(KeyIsTaken, {other.Name, Text(waiter.Name)})) return false;
        SetCode(other.Record, FreeCode(owner));
        if (!Waiter_Store(owner, other.Record)) return false;
    }
    TakeKey(waiter, *id);
    Stringx ignored;
    CMsgBox().AskKey(KeyRegistered.Number, true, ignored, KeyRegistered.Text, {Text(waiter.Name)});
    return true;
}

bool WaiterProfile_Store(uint16_t n, const WaiterProfile& profile) {
    return MasterEdit<WaiterProfile>::Store(n, profile) &&
           ChangeWaitersOf(n, [&](WaiterRecord& waiter) { Waiter_ApplyProfile(waiter, profile); });
}

bool WaiterProfile_Erase(uint16_t n) {
    // The waiters are released first. If one can't be stored, the profile stays, so that none is
    // left pointing to a missing one.
    if (!ChangeWaitersOf(n, [](WaiterRecord& waiter) { waiter.Profile = 0; })) return false;
    return !TableCursor<WaiterProfile>().Read(n) || MasterEdit<WaiterProfile>::Erase(n);
}

uint16_t WaiterProfile_FirstFree() {
    for (uint16_t n = 1; n <= Table_Capacity<WaiterProfile>(); n++)
        if (!TableCursor<WaiterProfile>().Read(n)) return n;
    return 0;
}

bool WaiterProfile_CreateFrom(const WaiterRecord& model) {
    const uint16_t n = WaiterProfile_FirstFree();
    if (n == 0) return false;
    WaiterProfile profile{model};
    Waiter_CopyIdentity(profile, {}); // a profile gives nobody's key or address away
    // Named after the identity is blanked, so that the blanking can't remove the name. Number 3
    // gives the translated words followed by #3.
    Stringx("|t #|i", {Word("Waiter Profile"), n}).CopyTo(profile.Name, '\0');
    return MasterEdit<WaiterProfile>::Store(n, profile);
}
