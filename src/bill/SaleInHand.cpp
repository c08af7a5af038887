/*
 * Keeps the unsent sale of a waiter in a file of his own, so that it outlives a power cut. Keep
 * only copies the sale to memory and wakes a worker, whose Write does the saving; Drop deletes the
 * file. At the start, the files found make their waiters owners in LeftWaiters. TakeUp moves an
 * owner to KeptWaiters, the only set that Drop looks at; until then Keep refuses him a new sale.
 */
#include "bill/SaleInHand.h"

#include "bill/NewOnBill.h"
#include "bill/TrackStore.h"
#include "core/DateTime.h"
#include "core/file/DataFolders.h"
#include "core/file/StepNote.h"
#include "core/sync/Worker.h"
#include "data/bill/BillNumbers.h"
#include "data/system/Role.h"

#include <set>

namespace {

constexpr int RetryMs = 1000;  // a full disk
constexpr uint32_t IsLeft = 2; // no checksum is even. It was never stored, whatever others order there since

Lock HandDisk; // taken first: while a file is written or deleted
// For the two sets, LastKept and IsWriteDue. Keep takes this one alone, so it need not wait while
// Write is saving. With both taken in the other order, two threads could block each other for
// good.
Lock HandGuard;
std::set<uint16_t> KeptWaiters; // who have something in their hands now
std::set<uint16_t> LeftWaiters; // who had when the power went
SaleInHand LastKept{};
bool IsWriteDue = false;
std::unique_ptr<Worker> HandWriter;

Path HandFile(uint16_t waiter) { return DataFolder(DataFolders::Tracks) + Stringx("\\InHand|i.bin", {waiter}).View(); }

std::vector<uint16_t> CopyOf(const std::set<uint16_t>& waiters) {
    const Held held(HandGuard);
    return {waiters.begin(), waiters.end()};
}

BillKey PlaceOf(const TrackRecord& bill) {
    return {bill.Kind, bill.Number ? bill.Number : WaitingSaleOf(bill.CurrentOperator)};
}

// That of the table for a guest's part of it.
BillKey PlaceOf(const SaleInHand& sale) {
    return sale.Stored.Number ? BillKey{sale.Stored.Kind, sale.Stored.Number} : PlaceOf(sale.Bill);
}

// The power went before it could be dropped. A client's server tells by the number of the order.
bool WasStored(const SaleInHand& sale) {
    // A checksum that differs from the one kept with the sale means that something was stored at
    // its place since.
    return !Till_IsClient() && sale.Place != IsLeft && SaleInHand_Place(sale) != sale.Place;
}

// A slow printer stamps a sale when the next one has begun. One that was never stored is opened when it is closed.
bool IsClosed(const SaleInHand& sale, const TrackRecord& closed) {
    using Moment = std::pair<uint32_t, uint32_t>;
    const Moment kept(sale.Date, sale.Time), opened(closed.OpenDate, closed.OpenTime);
    const bool isSame = sale.Bill.OpenDate ? opened == Moment(sale.Bill.OpenDate, sale.Bill.OpenTime) : opened >= kept;
    // For a sale kept at 101500 without an open date, a bill opened at 101600 and stamped at
    // 101700 that day passes; one stamped before 101500 does not.
    return isSame && Moment(closed.StampDate, closed.StampTime) >= kept;
}

} // namespace

void SaleInHand_Write() {
    const Held disk(HandDisk);
    const auto sale = std::make_unique<SaleInHand>();
    {
        const Held held(HandGuard);
        // Cleared before saving, not after: a sale kept meanwhile sets it again and is written
        // next time.
        if (!std::exchange(IsWriteDue, false)) return;
        *sale = LastKept;
    }
    if (Record_Save(HandFile(sale->Waiter()), *sale)) return;
    const Held held(HandGuard);
    IsWriteDue = true;
}

uint32_t SaleInHand_Place(const SaleInHand& sale) {
    const BillKey place = PlaceOf(sale);
    TrackRecord there{};
    return Track_Load(place.Kind, place.Number, there) ? Bill_Checksum(there) : 0;
}

void SaleInHand_Start() {
    for (const FolderEntry& file : Folder_Entries(DataFolder(DataFolders::Tracks) + "\\InHand*.bin", Look::Files)) {
        const auto sale = std::make_unique<SaleInHand>();
        if (!StepNote_Load(file.Full(), *sale) || !Track_IsSound(sale->Bill) || !Track_IsSound(sale->Stored)) continue;
        if (WasStored(*sale))
            StepNote_Drop(file.Full());
        else
            SaleInHand_Leave(*sale);
    }
    HandWriter = std::make_unique<Worker>(SaleInHand_Write, RetryMs);
}

void SaleInHand_Stop() {
    // The worker ends first, then this thread writes what is still due.
    HandWriter.reset();
    SaleInHand_Write();
}

bool SaleInHand_Keep(const SaleInHand& sale) {
    const Held held(HandGuard);
    if (LeftWaiters.contains(sale.Waiter())) return false;
    const auto content = [](const SaleInHand& of) {
        // Date, time and checksum are left out, as they say nothing about the sale itself. This
        // needs them to stay the last fields of the packed struct.
        return BytesOf(of).first(sizeof of - sizeof of.Date - sizeof of.Time - sizeof of.Crc);
    };
    if (!KeptWaiters.insert(sale.Waiter()).second && std::ranges::equal(content(sale), content(LastKept))) return true;
    LastKept = sale;
    LastKept.Date = Date_TodayYYMMDD();
    LastKept.Time = Time_NowHHMMSS();
    IsWriteDue = true;
    if (HandWriter) HandWriter->Wake();
    return true;
}

bool SaleInHand_IsKept(uint16_t waiter) {
    const Held held(HandGuard);
    return KeptWaiters.contains(waiter);
}

void SaleInHand_Drop(uint16_t waiter) {
    if (!SaleInHand_IsKept(waiter)) return;
    const Held disk(HandDisk);
    {
        const Held held(HandGuard);
        // Else the worker could write the file anew after it was deleted.
        if (LastKept.Waiter() == waiter) IsWriteDue = false;
        KeptWaiters.erase(waiter);
    }
    if (File_Exists(HandFile(waiter))) StepNote_Drop(HandFile(waiter));
}

void SaleInHand_DropOf(const TrackRecord& bill) {
    const uint16_t waiter = bill.CurrentOperator;
    const BillKey place = PlaceOf(bill);
    const auto isOther = [&] {
        const Held held(HandGuard);
        return LastKept.Waiter() == waiter && place != PlaceOf(LastKept.Bill) && place != PlaceOf(LastKept);
    };
    // isOther gives its lock back before Drop takes HandDisk, which keeps the order of the locks.
    if (!isOther()) SaleInHand_Drop(waiter);
}

void SaleInHand_Settle(const TrackRecord& closed) {
    for (const uint16_t waiter : SaleInHand_Owners()) {
        const auto sale = std::make_unique<SaleInHand>();
        if (!Record_Load(HandFile(waiter), *sale)) continue;
        const BillKey place = PlaceOf(closed);
        const bool isThere = place == PlaceOf(sale->Bill) || place == PlaceOf(*sale);
        // Drop passes over waiters who are not in KeptWaiters, so TakeUp has to move him there
        // first.
        if (isThere && IsClosed(*sale, closed) && SaleInHand_TakeUp(waiter)) SaleInHand_Drop(waiter);
    }
}

std::vector<uint16_t> SaleInHand_Owners() { return CopyOf(LeftWaiters); }

std::optional<SaleInHand> SaleInHand_TakeUp(uint16_t owner) {
    {
        const Held held(HandGuard);
        if (!LeftWaiters.erase(owner)) return std::nullopt;
        KeptWaiters.insert(owner);
    }
    std::optional<SaleInHand> sale{std::in_place};
    if (!Record_Load(HandFile(owner), *sale)) {
        const Held held(HandGuard);
        // A file that is there but cannot be read leaves him an owner. If Drop took him out
        // meanwhile, he is not put back.
        if (File_Exists(HandFile(owner)) && KeptWaiters.erase(owner)) LeftWaiters.insert(owner); // for another time
        return std::nullopt;
    }
    sale->Place = SaleInHand_Place(*sale); // from now on it can be stored
    const Held disk(HandDisk);
    // Drop may have deleted the file since it was read, and saving would bring it back.
    if (File_Exists(HandFile(owner))) Record_Save(HandFile(owner), *sale);
    return sale;
}

void SaleInHand_Leave(const SaleInHand& sale) {
    const Held disk(HandDisk), held(HandGuard);
    if (LastKept.Waiter() == sale.Waiter()) IsWriteDue = false;
    KeptWaiters.erase(sale.Waiter());
    LeftWaiters.insert(sale.Waiter());
    SaleInHand kept = sale;
    // With this mark WasStored says no, so the next start does not drop the sale because others
    // changed that place.
    kept.Place = IsLeft;
    Record_Save(HandFile(sale.Waiter()), kept);
}

void SaleInHand_Forget() {
    {
        const Held held(HandGuard);
        // The owners have to join the kept ones, as Drop passes over the rest.
        KeptWaiters.merge(LeftWaiters);
    }
    for (const uint16_t waiter : CopyOf(KeptWaiters)) SaleInHand_Drop(waiter);
}
