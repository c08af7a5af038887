// Bills are stored, and the kitchen hears what is new on them.
#include "net/server/OpenBills.h"

#include "bill/ChronoFiles.h"
#include "bill/EqualSplit.h"
#include "bill/SpareRoom.h"
#include "bill/TrackIndex.h"
#include "bill/TrackStore.h"
#include "bill/stock/StockControl.h"
#include "core/DateTime.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/Courses.h"
#include "data/bill/Rows.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "fiscal/store/FiscalStore.h"
#include "journal/Journal.h"
#include "print/documents/KitchenOrders.h"
#include "reports/booking/BookBill.h"
#include "sale/close/BillAlarms.h"
#include "sale/close/Closing.h"
#include "sale/close/DocumentQueue.h"
#include "sale/order/NextCourse.h"

namespace Net {
namespace {

// Thirty seconds between two tries to print for a paid bill. The number of tries has no limit.
constexpr uint32_t RetryMs = 30'000;

void PostOrder(_CPosServer& server, const TrackRecord& bill, uint8_t savedBy) {
    StockDocument_WriteForTrack(bill);
    // The callback runs after the print job and keeps only the terminal number, not the call,
    // which has ended by then. It ignores whether the sheet was printed: the bill is completed and
    // released either way.
    server.Printer.Post({bill, false, Kitchen_Print, [&server, savedBy](TrackRecord& printed, bool) {
                             Track_CompleteOrder(server, printed, savedBy);
                         }});
}

// A till that was away has been paid for it, or nothing is left on it.
void Drop(Call<SaveBill>& call, BillKey key) {
    // First of all, while the stored payments can still be read. If they can't be given back,
    // nothing is deleted and the bill stays as it is.
    if (!Deposits_Follow(call.Server, call.From, key, nullptr)) return call.Accept(false);
    TrackHeader gone;
    // Read now, because Track_EndSplit needs the header after the file is gone.
    Track_LoadHeader(key.Kind, key.Number, gone);
    const std::vector<uint16_t> joined = Track_DeleteByOwner(key.Kind, key.Number);
    Track_DeleteForGood(key.Kind, key.Number);
    Track_EndSplit(gone);
    Stock_Release(call.Server, key);
    if (call.Question.ChecksStock) call.Accept();
    // The asking till named only its own bill, so it is told of the joined tables like everyone
    // else. News of the bill itself goes to the others alone.
    for (const uint16_t table : joined) Track_Forget(call.Server, Everyone, {key.Kind, table});
    Track_Forget(call.Server, AllBut(call.From), key);
}

// The bill first: a start signs what the power has kept from it, and the till doesn't send it again.
bool SaveAndSign(Call<SaveBill>& call, BillKey key, TrackRecord& bill) {
    const auto save = [&] {
        return Track_SaveAndLock(call.Server, call.From, call.As(call.Question.Waiter), key, bill);
    };
    if (!bill.Changed) return save();
    // Kept from before the save, which overwrites it: if the signature fails, this is what goes
    // back on the disk.
    const auto before = std::make_unique<TrackRecord>();
    const bool wasStored = Track_Load(key.Kind, key.Number, *before);
    // Cleared before the first save, so that the file never pairs the new rows with the signature
    // of an earlier state.
    bill.ShortSignature[0] = 0;
    if (!save()) return false;
    if (NF525_RegisterDocument(bill, FiscalKind::KitchenOrder)) {
        Track_Save(key.Kind, key.Number, bill); // or the next note would tell again what was taken back
        return true;
    }
    // Not signed, so the disk returns to what it had: the earlier bill, or none if this was its
    // first order. The lock taken by the save is left to the caller.
    if (wasStored)
        Track_Save(key.Kind, key.Number, *before);
    else
        Track_DeleteForGood(key.Kind, key.Number);
    return false;
}

// Who asks for the stock gets his answer when the bill is on the disk. A refusal without a bill: it is not stored.
void PosServer_SaveTrack(Call<SaveBill>& call) {
    _CPosServer& server = call.Server;
    const SaveBill::Question asked = call.Question;
    const BillKey key = OrCounterSale(call.Key(), asked.Waiter, call.From);
    // Comes before MayWrite, which would refuse a busy bill outright.
    if (call.WaitsFor(key)) return;
    if (!MayWrite(server, call.From, key)) return call.Accept(false);
    if (!call.Data) return Drop(call, key);
    // Spare room is asked for only when a bill is new. A counter sale or a bill already stored can
    // still be saved when the room has run out, so that work already begun can be finished.
    const bool isBegun = IsWaitingSale(key.Number) || Track_Exists(key.Kind, key.Number);
    if (!isBegun && !SpareRoom_IsLeft()) return call.Accept(false);
    TrackRecord& bill = *call.Data;
    // Nothing has been stored, booked or locked yet, so a refusal leaves no trace. The bill goes
    // back with its short rows marked.
    if (asked.ChecksStock && !Stock_CheckTrack(call.From, key, bill)) return call.Reply(Verdict::Of(false), bill);

    Kitchen_TakeMade(server, call.From, bill);
    bill.Kind = key.Kind;
    bill.Number = key.Number;
    // With no document named, Track_WasToClose says no, and the completed order is announced to
    // all tills as Released.
    bill.DocumentType = 0;
    // Kitchen_IsDue looks at the number, so the key must be on the bill before this. The mark must
    // be set before the save, or a start would not find the order.
    bill.OnServer = Kitchen_IsDue(bill); // a start finds by this what the kitchen may not have got
    // Before the save, so that the StockBooked marks reach the file.
    Stock_Book(server, bill);
    // Asked before the save takes the lock. On failure a lock that is new with this call is given
    // up, while one that was held before stays.
    const bool wasHeld = server.Locks.IsHeld(key);
    if (!SaveAndSign(call, key, bill)) {
        if (!wasHeld) Track_Release(server, Everyone, key);
        return call.Accept(false);
    }
    call.NoteOrder();
    // Three ways on. What the kitchen must print stays locked until the print job has ended, and
    // is then released whatever Releases says. With nothing to print, Releases completes the bill
    // at once; without it the lock stays and the tills only hear of the change.
    if (bill.OnServer) {
        server.Tell(AllBut(call.From), key, News::Changed, &bill, call.From.Index);
        PostOrder(server, bill, call.From.Terminal);
    } else if (asked.Releases) {
        Track_CompleteOrder(server, bill, call.From.Terminal);
    } else {
        server.Tell(Everyone, key, News::Changed, &bill, call.From.Index);
    }
    if (asked.ChecksStock) call.Accept();
}

uint32_t FailedPrinters(const TrackRecord& bill, bool printed) {
    // A failure must never look like success: printed gives 0, a failure with mask 6 gives 6, and
    // a failure that left no bit gives 1.
    return printed ? 0 : std::max<uint32_t>(bill.PrintFailMask, 1);
}

// Before an older till pays by parts. What it sends is no open bill, and is not kept.
void PrintCopy(Call<SaveAndFetch>& call) {
    if (!Kitchen_IsDue(call.Data)) return call.Reply({0}, call.Data);
    call.Server.Printer.Post({call.Data, true, Kitchen_PrintOrder,
                              [&server = call.Server, asker = call.Back()](TrackRecord& copy, bool printed) {
                                  server.Answer(asker, AnswerOf<SaveAndFetch>({{FailedPrinters(copy, printed)}, copy}));
                              }});
}

void SendBack(_CPosServer& server, const Asker& asker, TrackRecord& bill, uint32_t failedPrinters) {
    // Saved again only if drinks were poured, because that marks rows. Any other change must be on
    // the disk before this is called. The lock is kept.
    if (Dispenser_Pour(server, bill)) Track_Save(bill.Kind, bill.Number, bill);
    server.Tell(Everyone, KeyOf(bill), News::Changed, &bill);
    server.Answer(asker, AnswerOf<SaveAndFetch>({{failedPrinters}, bill}));
}

// The till goes on working on the bill.
void PosServer_SaveAndFetch(Call<SaveAndFetch>& call) {
    _CPosServer& server = call.Server;
    const SaveAndFetch::Question asked = call.Question;
    TrackRecord& bill = call.Data;
    // A kind out of range names no bill, so this is decided before a key is made from it.
    if (asked.UnderKind >= BillKinds) return PrintCopy(call);
    const BillKey key = OrCounterSale({asked.UnderKind, asked.Number}, asked.Waiter, call.From);
    if (call.WaitsFor(key)) return;
    if (!MayWrite(server, call.From, key)) return call.Refuse();
    Kitchen_TakeMade(server, call.From, bill);
    bill.Kind = key.Kind;
    bill.Number = key.Number;
    bill.OnServer = Kitchen_IsDue(bill);
    Stock_Book(server, bill);
    if (!Track_SaveAndLock(server, call.From, call.As(asked.Waiter), key, bill)) return call.Refuse();
    call.NoteOrder();

    const bool reprints = asked.Ticket == static_cast<uint8_t>(KitchenTicket::Reprint);
    // With nothing due the till gets its answer at once, with no failed printer. A reprint goes to
    // the printer even then.
    if (!bill.OnServer && !reprints) return SendBack(server, call.Back(), bill, 0);
    const auto reprint = [](TrackRecord& stored) {
        TrackRecord copy = stored; // the rows stay sent as they are
        return Kitchen_NoteSheet(stored, SendToKitchen(copy, KitchenTicket::Reprint));
    };
    // The plus turns the lambda into a plain function pointer, so that both branches have the same
    // type.
    server.Printer.Post({bill, true, reprints ? +reprint : Kitchen_Print,
                         [&server, asker = call.Back()](TrackRecord& stored, bool printed) {
                             // Cleared even if the print failed: the till learns of that from the
                             // answer, and a start must not print the order again. Saved here,
                             // since SendBack may not save at all.
                             stored.OnServer = 0;
                             Track_Save(stored.Kind, stored.Number, stored);
                             SendBack(server, asker, stored, FailedPrinters(stored, printed));
                         }});
}

// Its seats are paid. It goes when the kitchen has it, and holds up no other ticket until then.
void PostPaidOrder(_CPosServer& server, TrackRecord bill, uint32_t delayMs) {
    bill.LastSeat = 1;
    const auto then = [&server](TrackRecord& paid, bool printed) {
        // On failure the bill stays on the disk, still marked OnServer, so a start takes it up if
        // the power goes before the next try.
        if (!printed) {
            Track_Save(paid.Kind, paid.Number, paid);
            server.Tell(Everyone, KeyOf(paid), News::Released, &paid);
            return PostPaidOrder(server, paid, RetryMs);
        }
        // The booking needs the bill and comes before its deletion. Track_Forget comes last, as it
        // looks whether the table still exists.
        Statistics_BookTakenBack(paid);
        Track_DeleteForGood(paid.Kind, paid.Number);
        Track_Forget(server, Everyone, KeyOf(paid));
    };
    server.Printer.Post({bill, false, Kitchen_Print, then, delayMs});
}

// What the kitchen still has to make of a paid bill, for a start after the power went.
Path PaidDishesFile(const TrackHeader& paid) {
    // Kitchen_NotePaid writes under this name and later calls build it again to delete the file.
    // Terminal, document and stamp must therefore not change in between, or the file would stay
    // and its dishes would be taken up again at the next start.
    return DataFolder(DataFolders::Tracks) +
           Stringx("\\Paid|i_|i_|l.trk", {paid.EntryTerminal, paid.DocumentType, paid.CloseStamp}).View();
}

void PostPaidDishes(_CPosServer& server, TrackRecord bill, uint32_t delayMs) {
    const auto then = [&server](TrackRecord& paid, bool printed) {
        Kitchen_ShowAlarms(paid, UnmadeAlarm);
        // The file is deleted only once the sheet is printed. If the power goes between two tries,
        // the next start still finds it.
        if (!printed) return PostPaidDishes(server, paid, RetryMs);
        File_Delete(PaidDishesFile(paid));
    };
    server.Printer.Post({std::move(bill), false, Kitchen_PrintOrder, then, delayMs});
}

void PosServer_StoreTrack(Call<StoreBill>& call) {
    TrackRecord& bill = call.Data;
    if (call.WaitsFor(KeyOf(bill))) return;
    // Set without asking Kitchen_IsDue: the bill goes through the print job in any case, which
    // deletes it at the end, and a start must find it until then.
    bill.OnServer = 1;
    // Number 0 is refused here, not turned into a counter sale as in PosServer_SaveTrack.
    const bool isStored = bill.Number && MayWrite(call.Server, call.From, KeyOf(bill)) &&
                          Track_SaveAndLock(call.Server, call.From, call.As(bill.CurrentOperator), KeyOf(bill), bill);
    // The answer says only that the bill is stored; it does not wait for the printer.
    call.Accept(isStored);
    if (isStored) PostPaidOrder(call.Server, bill, 0);
}

bool CallNextCourse(TrackRecord& bill) {
    const ChronoAside ofOthers;
    // If no course was left to fire, nothing is printed, and that counts as success.
    const bool isCalled = !Track_FireNextCourse(bill) || Kitchen_PrintOrder(bill);
    Chrono_SavePending(bill);
    return isCalled;
}

void PosServer_NextCourse(Call<NextCourse>& call) {
    _CPosServer& server = call.Server;
    const BillKey key = call.Key();
    if (call.WaitsFor(key)) return;
    if (!MayWrite(server, call.From, key)) return call.Refuse();
    // Answered before the bill is loaded, so the till waits neither for the disk nor for the
    // printer. If the bill isn't stored, the call simply ends here.
    call.Reply();
    TrackRecord bill{};
    if (!Track_Load(key.Kind, key.Number, bill)) return;
    bill.CurrentOperator = static_cast<uint16_t>(call.Question.Value); // who calls it
    StockDocument_WriteForTrack(bill);
    server.Printer.Post({bill, true, CallNextCourse, [&server](TrackRecord& called, bool) {
                             Track_CompleteOrder(server, called, PeerState::NoTerminal);
                         }});
}

// A till that has just logged on may have missed some.
void PosServer_HasPoured(Call<HasPoured>& call) {
    DrinkQueue& drinks = call.Server.Drinks;
    drinks.Begin();
    drinks.Heard(call.Question.Value);
    // The first report of a till marks it as having a dispenser and brings it the whole queue.
    // Later reports stop here, since new drinks then reach it through Dispenser_TellClient.
    if (std::exchange(call.From.HasDispenser, true)) return;
    for (const DueDrinks& due : drinks.All())
        call.Server.Push<PourDrinks>(Only(call.From), {due.Number, due.TakesBack}, due.Bill);
}

void PosServer_WasOrdered(Call<WasOrdered>& call) {
    call.Accept(call.Server.Orders.Has(call.Head.Node, static_cast<uint16_t>(call.Question.Order)));
}

void PosServer_HasSigned(Call<HasSigned>& call) { call.Accept(NF525_HasSigned(call.Data)); }

void PosServer_AddChronology(Call<AddChronology>& call) { call.Accept(Chrono_Append(call.Key(), call.Data)); }

void PosServer_GetChronology(Call<GetChronology>& call) {
    const GetChronology::Question asked = call.Question;
    // For a closed bill the number field of the question carries the terminal. Document 0 asks for
    // the open bill instead, which is found by its key.
    const ChronoDocument closed{call.Key().Kind, static_cast<uint8_t>(asked.Number), asked.Document, asked.Stamp};
    ChronoList events = asked.Document ? Chrono_Load(closed) : Chrono_Load(call.Key());
    // A longer list is cut at its end, so the first events are the ones kept.
    events.resize(std::min(events.size(), MostChronoEvents));
    call.Reply(Verdict::Of(!events.empty()), events);
}

void PosServer_ReopenChronology(Call<ReopenChronology>& call) {
    const ReopenChronology::Question asked = call.Question;
    const ChronoDocument closed{asked.Kind, asked.Terminal, static_cast<uint16_t>(asked.Document), asked.Stamp};
    // A closed bill without events is not reopened, and the till hears false.
    call.Accept(!Chrono_Load(closed).empty() && Chrono_ReopenFromDocument(closed, call.Key()));
}

void PosServer_NextCounter(Call<NextCounter>& call) { call.Reply({Track_NextNumber(HotelKind)}); }

// A new handler has to be entered here, as OrderHandlers returns nothing but this table.
constexpr Handler OrdersFamily[] = {
    OnOrRefuse<PosServer_SaveTrack>(), OnOrRefuse<PosServer_SaveAndFetch>(),
    On<PosServer_StoreTrack>(),        OnOrRefuse<PosServer_NextCourse>(),
    On<PosServer_WasOrdered>(),        On<PosServer_AddChronology>(),
    On<PosServer_GetChronology>(),     On<PosServer_ReopenChronology>(),
    On<PosServer_NextCounter>(),       On<PosServer_HasPoured>(),
    On<PosServer_HasSigned>(),
};

} // namespace
} // namespace Net

void Kitchen_NotePaid(TrackRecord bill) {
    Track_OrderHeld(bill);
    // Track_OrderHeld has changed only this copy, not the caller's bill. Only the StoredTrack part
    // is written, and PosServer_LoadSharedData unpacks the same part.
    if (Kitchen_IsDue(bill)) File_Replace(Net::PaidDishesFile(bill), BytesOf(static_cast<const StoredTrack&>(bill)));
}

void Kitchen_MakePaid(_CPosServer& server, TrackRecord bill, bool isPaid) {
    Track_OrderHeld(bill);
    // Held rows are ordered again above because Kitchen_NotePaid did so on a copy of its own. When
    // there is something to make, the file stays until it is printed; if the bill is unpaid or
    // nothing is due, it is deleted at once.
    if (isPaid && Kitchen_IsDue(bill)) return Net::PostPaidDishes(server, std::move(bill), 0);
    File_Delete(Net::PaidDishesFile(bill));
}

Handlers OrderHandlers() { return Net::OrdersFamily; }

// What was at the printers when the last run ended goes there again.
void PosServer_LoadSharedData(_CPosServer& server) {
    for (const TrackSummary& summary : TrackIndex_CollectKinds(AllKinds)) {
        const BillKey key{static_cast<uint8_t>(summary.Kind), summary.Number};
        TrackRecord bill{};
        if (!Track_Load(key.Kind, key.Number, bill)) continue;
        // Taken and released at once, so that no till holds the bill after a start.
        server.Locks.Take(key, {'S', {'Z', 'o', 'l', 't', ' ', '4'}, PeerState::NoTerminal, 0});
        server.Locks.Release(key);
        server.Locks.SetLink(key, bill.Owner);
        bill.CurrentOperator = bill.Waiter;
        // Without the mark nothing was at the printers, and the bill needs no more than its lock
        // entry and link.
        if (!bill.OnServer) continue;
        if (Kitchen_IsDue(bill)) KitchenOrders_NoteCut(bill);
        // Must be read here, because completing the order clears DocumentType.
        bill.PrintFailed |= Track_WasToClose(bill);                         // a handheld was told that it is paid
        if (key.Kind == HotelKind && bill.SeatFilter && !bill.SplitCounter) // it counts seats until all have paid
            Net::PostPaidOrder(server, bill, 0);
        else if (Kitchen_IsDue(bill))
            Net::PostOrder(server, bill, PeerState::NoTerminal);
        else
            Track_CompleteOrder(server, bill, PeerState::NoTerminal);
    }
    for (const FolderEntry& file : Folder_Entries(DataFolder(DataFolders::Tracks) + "\\Paid*.trk", Look::Files)) {
        TrackRecord paid{};
        const auto bytes = File_Read(file.Full());
        // A file that can't be read or unpacked is passed over and stays on the disk.
        if (!bytes || !Net::Unpack(*bytes, static_cast<StoredTrack&>(paid))) continue;
        const Journal journal = paid.Training ? Journal::Training : Journal::Main;
        KitchenOrders_NoteCut(paid);
        const bool isQueued = !TrackQueue_IsEmpty(); // asked first: what leaves the queue is in the journal
        // With an empty queue and no entry in the journal the bill was never closed:
        // Kitchen_MakePaid gets false, deletes the file and prints nothing.
        Kitchen_MakePaid(server, paid, isQueued || Journal_HasTrack(paid, journal));
    }
}
