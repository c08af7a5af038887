/*
 * Judges support keys by a list file and finds the key in use: that of the session first, else the
 * one on the reader. The list is read anew for each check, so a new list also applies to a session
 * that is already open. A list brought to the data root replaces the stored one if its release is
 * higher.
 */
#include "fiscal/support/SupportKeys.h"

#include "core/file/DataFolders.h"
#include "core/file/FileSystem.h"
#include "core/file/TextLines.h"
#include "core/sync/Sync.h"
#include "gui/input/OperatorKey.h"

namespace {

constexpr const char* KeyList = "\\FLASH Disk\\NfSupportKeys.dat";

Lock SessionGuard; // any thread may write to the audit trail
Stringx SessionKey("");

std::string Capitals(std::string_view text) {
    std::string capitals(text);
    for (char& letter : capitals)
        if (letter >= 'a' && letter <= 'z') letter = static_cast<char>(letter - 'a' + 'A');
    return capitals;
}

// Behind its kind and a separator
std::string ValueOf(const Stringx& line) { return Capitals(line.View().substr(std::min<size_t>(2, line.Length()))); }

uint32_t ReleaseOf(const Path& list) {
    for (const Stringx& line : File_ReadLines(list))
        if (line[0] == 'R') return static_cast<uint32_t>(std::strtoul(ValueOf(line).c_str(), nullptr, 10));
    // A missing list has release 0 too, so any numbered list replaces it.
    return 0;
}

Stringx KeyOfSession() {
    const Held held(SessionGuard);
    return SessionKey;
}

} // namespace

void SupportKeys_Update() {
    const Path brought = DataRoot() + "\\NfSupportKeys.txt";
    if (!File_Exists(brought)) return;
    // With release 12 stored, 13 is moved into place, while 12 or 11 stays where it is. One
    // without a release is deleted.
    const uint32_t release = ReleaseOf(brought);
    if (release == 0)
        File_Delete(brought);
    else if (release > ReleaseOf(KeyList))
        File_Move(brought, KeyList);
}

bool SupportKeys_AreHere() { return File_Exists(KeyList); }

bool SupportKey_IsValid(const Stringx& text) {
    if (text.IsEmpty()) return false;
    const std::string key = Capitals(text.View());
    std::string lowest, highest;
    for (const Stringx& line : File_ReadLines(KeyList)) {
        const char kind = line[0];
        if (kind == 'L') lowest = ValueOf(line);
        if (kind == 'H') highest = ValueOf(line);
        // A line for this very key decides at once, even against the range.
        if ((kind == 'Y' || kind == 'N') && ValueOf(line) == key) return kind == 'Y';
    }
    // The comparison goes character by character, not by value. If the list has no highest key,
    // that bound is empty and no key passes.
    return lowest <= key && key <= highest;
}

void SupportSession_Set(const Stringx& key) {
    const Held held(SessionGuard);
    SessionKey = key;
}

bool SupportSession_IsActive() { return SupportKey_IsValid(KeyOfSession()); }

std::optional<Stringx> NF525_GetSupportKeyOperator() {
    if (SupportSession_IsActive()) return KeyOfSession();
    const auto id = OperatorKey_OnReader();
    if (!id) return {};
    const Stringx key("|4H|4H", {id->Word2, id->Word1});
    return SupportKey_IsValid(key) ? std::optional(key) : std::nullopt;
}
