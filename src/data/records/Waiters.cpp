/*
 * Finds waiters by their code, makes default waiters and profiles, and decides who can manage, who
 * is shut out and which menu set comes next. The rules on managers build on each other:
 * Waiter_CanManage judges one record, and the searches through the table use it so that a shop
 * keeps somebody who can manage.
 */
#include "data/records/Waiters.h"

#include "core/file/DataFolders.h"
#include "data/records/Menus.h"
#include "data/system/SetupRecord.h"

namespace {

constexpr int MenuSlotCount = 8;

// Disabled waiters don't count here, unlike in Waiters_HaveManager.
bool HasManagerBeside(uint16_t n) {
    for (const auto& other : Table<WaiterRecord>())
        if (other.Number != n && !other.Record.Disabled && Waiter_CanManage(other.Number, other.Record)) return true;
    return false;
}

} // namespace

Stringx CWaiterCursor::Code() const { return Text(Record.KeyCode); }

uint16_t CWaiterCursor::FindByCode(const Stringx& code) {
    if (code == "00000000000") return NoKey;
    const Stringx wanted = InCapitals(code);
    // An empty code opens nothing, though waiters without a code exist.
    for (bool there = !wanted.IsEmpty() && First(); there; there = Next())
        if (InCapitals(Code()) == wanted) return Number; // a sheet may have brought small letters
    Clear();
    return 0;
}

uint16_t CWaiterCursor::LoadCacheAndRewrite() {
    const uint16_t count = LoadCache();
    const StoreBatch batch;
    for (bool there = First(); there; there = Next()) {
        const Stringx name("|m", {Name});
        // Names that already have the wanted form cause no write.
        if (name == Name) continue;
        name.CopyTo(Record.Name, '\0');
        Write();
    }
    return count;
}

void WaiterRecord_MakeDefault(WaiterRecord& waiter, uint16_t n) {
    waiter = {};
    // The first code is the waiter's own number: waiter 7 logs in with 7.
    Stringx(int{n}).CopyTo(waiter.KeyCode, '\0');
    Stringx("|t #|i", {"OPERATOR          ", n}).CopyTo(waiter.Name, '\0');
}

void WaiterRecord_MayServe(WaiterRecord& waiter) {
    // Slot 0 gets menu 1 and the other seven stay empty; 0x7F below sets the bits of all seven
    // track kinds.
    waiter.MenuSlots = 1;
    waiter.TrackKinds = 0x7F;
    waiter.DrawerMode = 1;
}

void WaiterRecord_MakeFirst(WaiterRecord& waiter) {
    WaiterRecord_MakeDefault(waiter, 1);
    waiter.SendToHandhelds = 1;
    waiter.Manager = !HasManagerBeside(1); // anybody guesses his code
    WaiterRecord_MayServe(waiter);
    waiter.ReportMask = 0x00C00330; // operators, payments and the financial report are chosen
}

bool Waiter_IsEverybody(uint16_t n) { return n == FreeWaiter && Setup().LogonMode == Logon::FreeAccess; }

bool Waiter_CanManage(uint16_t n, const WaiterRecord& waiter) {
    // Without a code nobody can log in as this manager, except where waiter 1 works without
    // logging in.
    return waiter.Manager && (waiter.KeyCode[0] != '\0' || Waiter_IsEverybody(n));
}

bool Waiters_HaveManager() {
    for (const auto& waiter : Table<WaiterRecord>())
        if (Waiter_CanManage(waiter.Number, waiter.Record)) return true;
    return false;
}

bool Waiter_IsShutOut(uint16_t n, const WaiterRecord& waiter) {
    // A disabled manager is still let in while no other waiter could manage; any other disabled
    // waiter is out.
    return waiter.Disabled && (!waiter.Manager || HasManagerBeside(n));
}

void WaiterProfile_MakeDefault(WaiterProfile& profile, uint16_t n) {
    profile = {};
    Stringx("|t #|i", {"Waiter Profile    ", n}).CopyTo(profile.Name, '\0');
}

uint8_t Waiter_NextMenuSet(const WaiterRecord& waiter, uint8_t first) {
    const auto has = [&](int menu) {
        for (int slot = 0; slot < MenuSlotCount; slot++)
            if ((waiter.MenuSlots >> slot * 4 & 15) == static_cast<uint32_t>(menu)) return true;
        return false;
    };
    for (int i = 0; i < MenuSlotCount; i++) {
        // first counts from 0, the answer from 1, so the last answer can be passed in to go on
        // after it. With first 2 the order is 3 to 8, then 1 and 2.
        const int number = (first + i) % MenuSlotCount + 1;
        CMenuCursor menu;
        if (has(number) && menu.Read(static_cast<uint16_t>(number)) && menu.Record.Enabled)
            return static_cast<uint8_t>(number);
    }
    return 0;
}

Path Waiter_PhotoFile(uint16_t waiter) { return {"|s\\WAI|5#.bmp", {DataFolder(DataFolders::Waiters), waiter}}; }
