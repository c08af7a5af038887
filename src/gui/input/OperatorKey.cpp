/*
 * Turns the key on the reader into a text id and compares it with the last id seen. Polls
 * overwrite that remembered id, so a change is reported once, while the check only looks at it.
 * The reader pointer is atomic because the key may be hidden from another thread.
 */
#include "gui/input/OperatorKey.h"

#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"

namespace {

constexpr const char* NoKey = "00000000000";

std::atomic<CIButton*> Reader;
Stringx Current = NoKey; // only the application thread asks

bool KeysAreRead() { return Setup().LogonMode == Logon::OperatorKey; }

Stringx IdOnReader(const char* form) {
    const auto key = OperatorKey_OnReader();
    return key ? Stringx(form, {key->Word2, key->Word1}) : Stringx(NoKey);
}

// The remembered id picks the form: 16 digits after a full poll found a key, else 12. The two
// lengths would never compare equal for the same key.
Stringx IdLikeCurrent() { return IdOnReader(Current.Length() == 16 ? "|4H|4H" : "|3H|3H"); }

KeyChange Compare(const Stringx& now, Stringx* id) {
    if (now == Current) return KeyChange::None;
    Current = now;
    if (id) *id = now;
    return KeyChange::Changed;
}

} // namespace

void App_SetKeyReader(CIButton* reader) { Reader = reader; }

void OperatorKey_Hide(bool hide) {
    using Override = std::optional<std::optional<KeyId>>;
    // The outer optional says whether to override, the inner one what is reported then: empty, so
    // no key.
    if (CIButton* reader = Reader) reader->SetOverride(hide ? Override(std::in_place) : Override());
}

KeyChange OperatorKey_Poll(Stringx* id) {
    if (!SystemData.KeyLoginFlag) return KeyChange::NotWatched;
    if (!KeysAreRead()) return KeyChange::None;
    return Compare(IdLikeCurrent(), id);
}

KeyChange OperatorKey_PollFull(Stringx* id) {
    if (!SystemData.KeyLoginFlag) return KeyChange::NotWatched;
    return Compare(IdOnReader("|4H|4H"), id);
}

// With a key on the reader no poll is made, so its change is still there for the next one.
bool OperatorKey_WasTaken() { return !OperatorKey_OnReader() && OperatorKey_Poll() == KeyChange::Changed; }

// Another key than the last one seen is as good as none.
bool OperatorKey_Check() {
    if (!SystemData.KeyLoginFlag || !KeysAreRead()) return true;
    const Stringx now = IdLikeCurrent();
    return now != NoKey && (now == Current || Current == NoKey);
}

std::optional<KeyId> OperatorKey_OnReader() {
    CIButton* reader = Reader;
    return reader ? reader->GetKey() : std::nullopt;
}

Stringx OperatorKey_Text(const KeyId& key) { return {"|3H|3H", {key.Word2, key.Word1}}; }

void OperatorKey_Reset() { Current = NoKey; }
void OperatorKey_Set(const Stringx& id) { Current = id; }
