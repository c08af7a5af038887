/*
 * Keeps a client's copies of the open bills, their locks and the alarms on the status bar in step
 * with the server. One push can hold several updates end to end; each is read in turn and its code
 * decides whether it is a lock, a job for this till or news of a bill. Such news also reaches the
 * BillWatch that waits for this bill, which serves the link until it has an outcome. After a
 * log-on the whole list replaces the copies: BillNews_GiveBack has to come before
 * BillNews_ReplaceAll, which deletes every copy that is not on the list.
 */
#include "net/client/BillNews.h"

#include "bill/EqualSplit.h"
#include "bill/TrackIndex.h"
#include "bill/TrackStore.h"
#include "core/DateTime.h"
#include "data/bill/BillNumbers.h"
#include "data/records/Reservations.h"
#include "data/system/Dictionary.h"
#include "data/system/Role.h"
#include "fiscal/files/RestaurantData.h"
#include "gui/screen/StatusBar.h"
#include "link/ServerLink.h"
#include "link/protocol/OlderTills.h"
#include "net/client/BillInHand.h"
#include "net/client/LogOn.h"
#include "net/client/Pushes.h"
#include "net/client/ServerBillDesk.h"
#include "platform/Thread.h"
#include "print/devices/Dispenser.h"
#include "sale/close/BillAlarms.h"
#include "sale/table/SplitOff.h"

namespace Net {
namespace {

// The closing alarm goes first and comes back only if the paper still fails, so an alarm from an
// earlier attempt doesn't outlive its cause.
void ShowAlarms(const TrackHeader& bill) {
    Kitchen_ShowAlarms(bill);
    StatusBar.RemoveMessage(BillAlarm_Of(ClosingAlarm, bill));
    if (bill.PrintFailed && IsTableBill(bill)) Closing_Alarm(bill);
}

void Forget(BillKey key) {
    if (key.Number) TableLocks.Remove(key);
    BillCopy_Delete(key);
    for (const BillAlarm alarm : {KitchenAlarm, ClosingAlarm, PaidAlarm})
        StatusBar.RemoveMessage(BillAlarm_Of(alarm, key));
}

// The screens ask for locks without naming a terminal: this till's own have none.
void PutLock(TrackLockEntry entry) {
    if (entry.Node == Server().Node()) entry.Node = {};
    TableLocks.Put(entry);
}

// The code tells what follows, not the length: some carry the list version there.
bool HasBill(const TrackUpdateRecord& update) {
    switch (update.Code) {
    case News::Locked:
    case News::Closed:
    case News::Gone:
    case News::GoneForYou:
    case News::AlarmOver:
    case News::NumberedOrder:
    case News::NumberedBill: return false;
    // These have a bill even with a length of 0. TakeBill relies on that for ClosedByYou, whose
    // bill it uses without a check.
    case News::Changed:
    case News::ClosedByYou: return true;
    default: return update.Length != 0;
    }
}

// Only the first outcome counts; later news leaves it and its bill as they are. A mere change, or
// a release without a bill, is no outcome, and the waiting goes on.
void TellWatch(BillKey key, News news, const std::optional<TrackRecord>& bill) {
    BillWatch* watch = BillWatch::Of(key);
    const bool goesOn = news == News::Changed || (news == News::Released && !bill);
    if (!watch || watch->Outcome || goesOn) return;
    watch->Outcome = news;
    if (bill) watch->Bill = bill;
}

void TakeBill(BillKey key, News news, std::optional<TrackRecord>& bill) {
    // The watch comes first and gets the bill as it was sent: further down a split-off part is
    // dropped, and the copy may be deleted.
    TellWatch(key, news, bill);
    Pushes_Note(TickResult::BillsChanged);
    if (news == News::ClosedByYou) Client_BookOwnCopy(*bill);
    if (news == News::Closed || news == News::Gone) // else a part was paid, and its tables may stay joined
        for (const uint16_t member : TrackIndex_Members(key.Kind, key.Number)) Forget({key.Kind, member});
    if (news == News::Closed || news == News::Gone || news == News::ClosedByYou || news == News::GoneForYou)
        return Forget(key);
    if (bill && SplitOff_Rest(*bill)) bill.reset(); // it was not closed: its table is as it was
    if (bill) BillCopy_Store(key, *bill);
    if (bill && news == News::Changed) ServerBills().Heard(key, *bill);
    if (bill && (news == News::Released || news == News::JobEnded)) ShowAlarms(*bill);
    if (news != News::Changed) TableLocks.Release(key);
    if (news == News::Released && ServerBills().OpenBill() == WholeTable(key)) ServerBills().Doubt(); // by a manager
}

// False: the rest of the frame can't be read.
bool TakeUpdate(const Request<BillNews>& push, Bytes& rest) {
    // The order of reading is that of the frame: the update, its bill if it has one, then the
    // lock. A bill left unread would shift all that follows.
    TrackUpdateRecord update{};
    std::optional<TrackRecord> bill;
    if (!TakeFrom(rest, update) || update.Kind >= BillKinds) return false;
    if (HasBill(update) && !TakeFrom(rest, bill.emplace())) return false;
    const BillKey key{update.Kind, update.Number};
    switch (update.Code) {
    case News::Locked: {
        TrackLockEntry entry{};
        if (!TakeFrom(rest, entry)) return false;
        PutLock(entry);
        Pushes_Note(TickResult::BillsChanged);
        return true;
    }
    case News::NumberedOrder:
    case News::NumberedBill:
        // The whole rest of the frame belongs to this document, so no other update can follow it.
        PosLink_PrintRouted(update.Code == News::NumberedOrder, rest, static_cast<uint16_t>(push.Question.Value));
        return false;
    case News::CloseHere:
        if (bill) PosLink_CloseForServer(*bill);
        return true;
    case News::PrebillHere:
        if (bill) PosLink_PrintForServer(*bill);
        return true;
    case News::SettleHere:
        if (bill) PosLink_SettleDone(push.Head, *bill);
        return true;
    case News::AlarmOver: StatusBar.RemoveMessage(BillAlarm_Of(ClosingAlarm, key)); return true;
    default: TakeBill(key, update.Code, bill); return true;
    }
}

void PosLink_OnBillUpdates(Request<BillNews>& push) {
    for (Bytes rest = push.Data; !rest.empty() && TakeUpdate(push, rest);) {
    }
}

void PosLink_OnBillList(Request<LinksCleared>& push) { BillCopy_DeleteDissolved(push.Data); }

void OnSplit(Request<BillWasSplit>& push) {
    const auto [number, kind, parts, serial] = push.Question;
    if (Till_IsClient()) Track_SplitEqually(kind, number, parts, serial, true);
    Pushes_Note(TickResult::BillsChanged);
}

void PosClient_OnRejoinedTrack(Request<BillWasRejoined>& push) {
    BillCopy_Rejoin({push.Question.Kind, push.Question.Number}, push.Question.Parts, push.Data);
}

// Kept beyond the answer, which is lost if the link breaks just then; PosLink_TellPoured repeats
// it. 0 until the first order for the dispenser.
uint32_t LastPoured = 0;

void OnPour(Request<PourDrinks>& push) {
    Dispenser_Order(push.Data, push.Question.TakesBack);
    LastPoured = push.Question.Number;
    Server().Send<HasPoured>({LastPoured});
}

constexpr PushHandler NewsOfBills[] = {OnPush<PosLink_OnBillUpdates>(), OnPush<PosLink_OnBillList>(), OnPush<OnSplit>(),
                                       OnPush<PosClient_OnRejoinedTrack>(), OnPush<OnPour>()};

} // namespace
} // namespace Net

void PosLink_TellPoured() {
    if (Till_IsClient() && DispenserPlugin_IsBound()) Server().Send<Net::HasPoured>({Net::LastPoured});
}

PushHandlers BillPushes() { return Net::NewsOfBills; }

namespace {

constexpr uint32_t OlderServerAlarm = 0x100B0000;

auto StampOf(const TrackHeader& bill) { return std::pair<int, int>(bill.StampDate, bill.StampTime); }

// Takes a list that may be changed as well as a constant one: BillNews_GiveBack writes through the
// result, BillNews_ReplaceAll only looks.
auto FindIn(auto& list, const auto& own) {
    return std::ranges::find_if(
        list.Bills, [&](const StoredTrack& bill) { return bill.Kind == own.Kind && bill.Number == own.Number; });
}

// A copy counts if the list lacks its bill or has it with an earlier stamp; equal stamps don't
// count. A bill that was paid elsewhere meanwhile is among them too, so this alone doesn't prove
// that the server has lost anything.
std::vector<TrackRecord> CopiesNewerThan(OpenBillList& list) {
    std::vector<TrackRecord> newer;
    for (const TrackSummary& own : TrackIndex_CollectKinds(AllKinds)) {
        TrackRecord bill{};
        if (!Track_Load(static_cast<uint8_t>(own.Kind), own.Number, bill)) continue;
        const auto there = FindIn(list, bill);
        if (there == list.Bills.end() || StampOf(bill) > StampOf(*there)) newer.push_back(bill);
    }
    return newer;
}

// This till was carried there from its own.
bool IsOfAnotherShop(const NfRestaurantData& servers) {
    NfRestaurantData own{};
    return NF525_ReadRestaurantData(own) && NfRestaurantData_AreTwoShops(own, servers);
}

// The next step of the log-on sends them.
void GiveReservationsBack() {
    for (const ReservationEntry& guests : DayBook::Since(Date_TodayYYMMDD()).All)
        if (Reservation_IsShared(guests.Record)) Reservation_NoteUnsent(guests.Record, guests.Record);
}

} // namespace

// They are signed anew: the server's books lack their orders, too.
bool BillNews_GiveBack(OpenBillList& list) {
    StatusBar.RemoveMessage(OlderServerAlarm);
    std::vector<TrackRecord> newer = CopiesNewerThan(list);
    // Signed bills rank above unsigned ones whatever their time: one signed at 19:00 beats an
    // unsigned one of 20:00. If the winner has no signature, none of them has, and there is
    // nothing to ask the server about.
    const auto last = std::ranges::max_element(
        newer, {}, [](const TrackRecord& bill) { return std::pair(bill.ShortSignature[0] != 0, StampOf(bill)); });
    if (last == newer.end() || !last->ShortSignature[0] || !TheServerKnows(LinkLevel::SignedOrders)) return true;
    const auto known = AskOrHangUp<Net::HasSigned>({}, *last);
    // If the server knows the latest signature, it has lost nothing, and the newer copies are
    // simply out of date. Without an answer nothing is given back either, and the result only says
    // whether the link still stands.
    if (!known || known->Answer.IsAccepted()) return Server().IsConnected();
    const auto owner = PosLink_FetchOwner();
    if (!owner) return false; // a technician is entering it, perhaps another one
    if (IsOfAnotherShop(*owner)) return Server().IsConnected();
    StatusBar.AddMessage(OlderServerAlarm, Stringx("|t |i", {Dict_Text({Diz_Msg, "Lost by the server, given back :"}),
                                                             static_cast<int>(newer.size())}));
    GiveReservationsBack();
    for (TrackRecord& bill : newer) {
        bill.Changed = 1;
        // Without an order's number: that of the last one tells whether what is in the waiter's hand has arrived.
        const auto reply = AskOrHangUp<Net::SaveBill>({bill.Number, bill.Kind, bill.Waiter, 1, 1}, bill);
        if (!reply && !Server().IsConnected()) return false;
        // The bill is listed whatever the answer was, as long as the link holds. Otherwise
        // BillNews_ReplaceAll would take it for a paid one and delete its copy.
        const auto there = FindIn(list, bill);
        (there == list.Bills.end() ? list.Bills.emplace_back() : *there) = bill;
    }
    return true;
}

void BillNews_ReplaceAll(const OpenBillList& list) {
    const auto copies = Till_IsClient() ? TrackIndex_CollectKinds(AllKinds) : std::vector<TrackSummary>();
    for (const TrackSummary& own : copies) // paid or moved while this till was away
        if (FindIn(list, own) == list.Bills.end()) Net::Forget({static_cast<uint8_t>(own.Kind), own.Number});
    TableLocks.Clear();
    for (const TrackLockEntry& entry : list.Locks) Net::PutLock(entry);
    Pushes_Note(TickResult::BillsChanged);
    if (!Till_IsClient()) { // it gets no copies of its own bills
        for (const TrackRecord& bill : Track_LoadAllOpen()) Kitchen_ShowAlarms(bill);
        return;
    }
    for (const StoredTrack& stored : list.Bills) {
        TrackRecord bill{};
        // Only the part that the list carries is compared, which spares the disk a write for each
        // unchanged bill. The other fields stay as this till had them.
        const bool isSame = Track_Load(stored.Kind, stored.Number, bill) &&
                            std::ranges::equal(BytesOf(stored), BytesOf(bill).first(sizeof stored));
        static_cast<StoredTrack&>(bill) = stored;
        if (!isSame) BillCopy_Store({stored.Kind, stored.Number}, bill);
        Net::ShowAlarms(bill);
    }
}

// On a full disk the table is not free all the same.
void BillCopy_Store(BillKey key, TrackRecord bill) {
    // If the file can't be written, the index alone gets the bill, and the table still shows as
    // taken.
    if (Till_IsClient() && !Track_Save(key.Kind, key.Number, bill))
        TrackIndex_Put(Held(Track_Lock()), key.Kind, key.Number, bill);
}

void BillCopy_Delete(BillKey key) {
    // On the server's own till these files are the bills themselves, and must stay.
    if (Till_IsClient()) Track_Delete(key.Kind, key.Number);
}

void BillCopy_DeleteDissolved(std::span<const Net::DissolvedTrack> tables) {
    for (const Net::DissolvedTrack& table : tables)
        if (table.Kind < Net::BillKinds)
            Net::Forget({table.Kind, table.Member ? static_cast<uint16_t>(table.Member) : table.Head});
    Pushes_Note(TickResult::BillsChanged);
}

void BillCopy_Rejoin(BillKey table, uint32_t parts, const TrackRecord& joined) {
    if (Till_IsClient()) Track_DeleteSplitParts(table.Kind, table.Number, static_cast<uint16_t>(parts));
    BillCopy_Store({table.Kind, joined.Number}, joined);
    Pushes_Note(TickResult::BillsChanged);
}

// Watches form a chain from the newest outwards. Each puts its outer one back when it ends, so
// they must end in reverse order, as local variables do.
BillWatch::BillWatch(BillKey key) : Key(key), Outer(std::exchange(Current, this)) {}
BillWatch::~BillWatch() { Current = Outer; }
BillWatch* BillWatch::Of(BillKey key) {
    BillWatch* watch = Current;
    while (watch && watch->Key != key) watch = watch->Outer;
    // A watch that is not waiting yet hears nothing, unless the link is already past the answer to
    // its question: news from before that belongs to an earlier job.
    return watch && (watch->IsOrdered || Server().IsBehindAnswer()) ? watch : nullptr;
}

bool BillWatch::HasClosed() const {
    // Gone is not among these, for a bill may also have been moved or joined. Without an outcome
    // this is false.
    return Outcome == Net::News::ClosedByYou || Outcome == Net::News::GoneForYou || Outcome == Net::News::Closed;
}

void BillWatch::Wait() {
    constexpr uint32_t mostMs = 100'000;
    IsOrdered = true;
    // The unsigned difference stays right when the clock wraps: from 4294967290 to 10 it gives 16
    // ms.
    for (const uint32_t since = Ticks_Now(); !Outcome && Ticks_Now() - since < mostMs;) {
        // Noted before serving, so that after the link has dropped one more round still takes in
        // what had arrived by then.
        const bool wasConnected = Server().IsConnected();
        Server().Serve(10);
        if (!wasConnected) break;
    }
    // With the link closed, no late outcome can reach a caller who has already begun to find out
    // in another way.
    if (!Outcome) Server().Close();
}
