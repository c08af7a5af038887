/*
 * Opens, stores, closes and moves the bills of handheld terminals, in the till's own files or,
 * when Till_AsksServer says so, through ServerDesk. HandheldBill_Open checks number, waiter and
 * rights before it asks the chosen desk, and then prepares the bill for new rows. At the till an
 * order takes two calls: Store saves it as an open bill, and Complete sends it to the kitchen,
 * closes it if a document was asked for, and releases it. Shown keeps what a terminal saw last, so
 * that a later comparison can tell whether the bill has changed.
 */
#include "handheld/orders/HandheldDesk.h"

#include "bill/ChronoFiles.h"
#include "bill/DrinkCards.h"
#include "bill/KitchenSplit.h"
#include "bill/TrackPayments.h"
#include "bill/TrackStore.h"
#include "bill/VoidLog.h"
#include "bill/stock/StockControl.h"
#include "core/DateTime.h"
#include "customers/staff/Attendance.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/Rows.h"
#include "data/records/Documents.h"
#include "data/records/TrackSetups.h"
#include "data/records/Waiters.h"
#include "data/system/SetupRecord.h"
#include "fiscal/store/FiscalStore.h"
#include "handheld/orders/OrderRows.h"
#include "handheld/orders/ServerDesk.h"
#include "link/ServerLink.h"
#include "link/protocol/LockList.h"
#include "net/client/BillInHand.h"
#include "print/devices/Dispenser.h"
#include "print/documents/TransferTicket.h"
#include "sale/close/BillAlarms.h"
#include "sale/close/Closing.h"
#include "sale/close/OtherCloses.h"
#include "sale/menus/MenuComposition.h"
#include "sale/order/NextCourse.h"
#include "sale/pay/BillCustomer.h"
#include "sale/promotions/Promotions.h"
#include "sale/screen/RegEntry.h"
#include "sale/table/OpenTable.h"
#include "sale/table/OwnBillDesk.h"
#include "sale/table/PriceLists.h"
#include "sale/table/TableState.h"

#include <map>

namespace {

// A number that can't be read counts as no pre-bill, so its bill is treated as one to be paid.
bool IsPrebill(uint16_t number) {
    CDocumentCursor document;
    return document.Read(number) && document.Record.NoFinalize;
}

class OwnDesk : public HandheldDesk {
public:
    OpenAnswer Open(BillKey key, const Holder& holder, TrackRecord& bill) override {
        // Some never sign on at the till.
        if (CWaiterCursor waiter; waiter.Read(holder.Waiter)) Attendance_Arrive(waiter);
        return Files.Open(key, holder, bill);
    }

    // Does nothing when somebody else holds the bill: a terminal that leaves late must not free a
    // table that was taken over meanwhile.
    void Release(BillKey key, const Holder& holder) override {
        if (!TableLocks.HolderAgainst(key, holder)) Files.Release(key);
    }

    Kept Store(TrackRecord& bill, const Holder&, uint16_t) override {
        bill.ShortSignature[0] = 0; // until the order's note is signed
        // DocumentType is cleared only in this copy. The caller's bill keeps it, because Complete
        // reads there whether the order is to be closed as well.
        TrackRecord open = bill;
        open.DocumentType = 0;
        return Files.Store(open) ? Kept::Yes : Kept::No;
    }

    void Complete(TrackRecord& bill, const Holder& holder) override {
        // Set aside and cleared, so that the bill saved below is still an open one.
        // Track_CloseFromTerminal gets the number as an argument.
        const uint16_t document = bill.DocumentType;
        bill.DocumentType = 0;
        if (bill.HasStockItems) Stock().ApplyTrack(bill, true);
        const bool isPrinted = Kitchen_NoteSheet(bill, Kitchen_SendOrder(bill));
        if (isPrinted) Dispenser_Serve(bill);
        if (TrackSetup_Of(bill.Kind).Record.AutoCompacting) Track_FoldEqualLines(bill);
        // An order that was printed and has a document goes straight on to closing and is not
        // registered here. Without a document, or when printing failed, the bill stays open and
        // the order is registered by itself.
        if (!document || !isPrinted) NF525_RegisterDocument(bill, FiscalKind::KitchenOrder);
        const bool isToPay = document && !IsPrebill(document);
        bill.PrintFailed |= isToPay; // until it is closed: the table shows it, also after a restart
        Files.Store(bill);
        Chrono_SavePending(bill);
        // What the kitchen hasn't got is not closed: without isPrinted the close isn't even tried,
        // and isToPay then raises the alarm. A pre-bill that fails raises none.
        const bool isClosed = document && isPrinted && Track_CloseFromTerminal(bill, document);
        if (isToPay && !isClosed) Closing_Alarm(bill);
        // Last, since the steps above still write the bill and need its lock.
        Release({bill.Kind, bill.Number}, holder);
    }

    Kept Void(TrackRecord& bill, const Holder&) override { return Bill_VoidHere(bill) ? Kept::Yes : Kept::No; }

    bool IsWithKitchen(TrackRecord& bill) override {
        if (!bill.OrderDue) return true;
        const bool isTold = Kitchen_NoteSheet(bill, Kitchen_SendOrder(bill));
        if (isTold) Dispenser_Serve(bill);
        // Stored whether or not the kitchen was told, so that what the calls above changed in the
        // bill is kept.
        Files.Store(bill);
        if (!isTold) Closing_Alarm(bill);
        return isTold;
    }

    // A pre-bill is only handed out, against the whole bill loaded from the files, since Paid may
    // hold just some of its rows. Any other document closes the paid part.
    Kept Close(const HxuOrder& order, BillParts& parts, const Holder& holder, uint16_t) override {
        TrackRecord& paid = parts.Paid;
        if (TrackRecord whole{}; IsPrebill(paid.DocumentType)) {
            if (!Track_Load(paid.Kind, paid.Number, whole)) return Kept::No;
            whole.CurrentOperator = holder.Waiter;
            Track_CountVoided(whole, order.VoidedQuantity, order.VoidedAmount); // before it was sent
            Promotions_FollowPreBill(whole);
            return Bill_HandOut(paid, whole).IsClosed() ? Kept::Yes : Kept::No;
        }
        // Null stands for no rest. A rest without rows must not be passed on as if something
        // stayed open.
        if (Track_CloseFromTerminal(paid, paid.DocumentType, parts.Rest.RowCount ? &parts.Rest : nullptr))
            return Kept::Yes;
        Closing_Alarm(paid);
        return Kept::No;
    }

    std::optional<MoveAnswer> Move(TrackRecord& bill, BillKey target, const Holder& holder, uint16_t) override {
        // What passes this check is free or held by the same terminal, so the release in the next
        // line takes nothing from anybody else.
        if (TableLocks.HolderAgainst(target, holder)) return MoveAnswer::InUse;
        TableLocks.Release(target);
        const MoveAnswer answer = Files.MoveOrJoin(bill, target);
        if (answer == MoveAnswer::Joined) Menu_ComposeJoined(bill, PriceList_Of(bill, holder.Waiter));
        // Only a join brings the rows of two bills together. The card charge is renewed after the
        // promotions, and the bill is stored again because MoveOrJoin ran before both.
        if (answer == MoveAnswer::Joined && Promotions_GiveUnseen(bill)) { // they earn more together
            Track_RenewCardCharge(bill);
            Files.Store(bill);
        }
        if (answer == MoveAnswer::Moved || answer == MoveAnswer::Joined) Files.Release(target);
        return answer;
    }

    // When there is no course to call, nothing is sent or stored, but the bill is released all the
    // same.
    void CallNextCourse(TrackRecord& bill, const Holder& holder) override {
        if (Track_FireNextCourse(bill)) {
            Kitchen_NoteSheet(bill, Kitchen_SendNews(bill));
            Files.Store(bill);
            Chrono_SavePending(bill);
        }
        Release({bill.Kind, bill.Number}, holder);
    }

    void TellMove(TrackRecord& bill, const Stringx& from, const Stringx& to) override {
        if (TrackSetup_Of(bill.Kind).Record.NoMoveTicket) return;
        const PrintOutcome ticket = Print_TransferTicket(bill, from, to);
        if (!WasPrinted(ticket.Result)) Kitchen_Alarm(bill, ticket.Fault());
    }

    uint8_t KindOf(const HxuFrameHeader& head, const HxuOrder&) const override { return head.BillKind; }
    HxuStatus WhyOpen() const override { return HxuStatus::Done; }

private:
    OwnBillDesk Files;
};

// The header tells which bill it was, the checksum whether it has changed, so the rows needn't be
// kept.
struct ShownBill {
    TrackHeader Bill;
    uint32_t Checksum;
};
std::map<std::pair<NodeId, NodeId>, ShownBill> Shown; // the last one of each terminal

const ShownBill* ShownOn(const HxuFrameHeader& terminal, const TrackRecord& bill) {
    const auto last = Shown.find({terminal.Tag, terminal.Node});
    const bool isIt =
        last != Shown.end() && last->second.Bill.Kind == bill.Kind && last->second.Bill.Number == bill.Number;
    return isIt ? &last->second : nullptr;
}

} // namespace

void HandheldBill_NoteShown(const HxuFrameHeader& terminal, const TrackRecord& bill) {
    Shown.insert_or_assign({terminal.Tag, terminal.Node}, ShownBill{bill, Bill_Checksum(bill)});
}

void HandheldBill_ForgetShown(const HxuFrameHeader& terminal) { Shown.erase({terminal.Tag, terminal.Node}); }

// False also when nothing is known of this terminal and bill. HandheldBill_IsAsShown therefore
// asks ShownOn first.
bool HandheldBill_HasChanged(const HxuFrameHeader& terminal, const TrackRecord& bill) {
    const ShownBill* shown = ShownOn(terminal, bill);
    return shown && (shown->Checksum != Bill_Checksum(bill) || shown->Bill.SecondTotal != bill.SecondTotal);
}

// A till that has started anew meanwhile can only compare the rows.
bool HandheldBill_IsAsShown(const HxuFrameHeader& terminal, const HxuOrder& order, const TrackRecord& bill) {
    return ShownOn(terminal, bill) ? !HandheldBill_HasChanged(terminal, bill) : HxuOrder_KnowsAll(order, bill);
}

// The choice is made anew at each call, so two calls can give different desks if the till's
// setting changes between them.
HandheldDesk& HandheldBills() {
    static OwnDesk own;
    static ServerDesk server;
    if (Till_AsksServer()) return server;
    return own;
}

Holder Holder_Of(const HxuFrameHeader& head, uint16_t waiter) {
    return {head.Kind, head.Node, Setup().PosNumber, waiter};
}

// The rest are parts of a divided bill, and what waits at the counter for its waiter.
bool HandheldBill_CanBeAt(BillKey key) {
    if (key.Kind == HotelKind) return key.Number != 0;
    // A bill that exists is let in even if its number lies outside the range of its kind. A new
    // one must lie within it.
    const bool isNew = !TrackIndex_Contains(key.Kind, key.Number);
    if (isNew && (key.Number > LastTable || !Table_IsInRange(key.Kind, key.Number))) return false;
    return IsTableNumber(key.Number);
}

OpenAnswer HandheldBill_Open(BillKey key, const Holder& holder, TrackRecord& bill) {
    CWaiterCursor waiter;
    // A terminal can send any kind, so its range is checked before it serves as a shift count
    // below.
    if (key.Kind >= TrackKinds || !HandheldBill_CanBeAt(key)) return OpenAnswer::NotAllowed;
    if (!waiter.Read(holder.Waiter) || waiter.Record.Disabled) return OpenAnswer::NotAllowed;
    // One bit for each kind: for kind 2, a mask of 0b0100 shifted right by 2 leaves 1, and the
    // waiter may open it. Rooms are not looked up in the mask.
    if (key.Kind != HotelKind && !(waiter.Record.TrackKinds >> key.Kind & 1)) return OpenAnswer::NotAllowed;
    // From here on the key is that of the table with the bill, while the rights were checked for
    // the kind that the terminal named.
    key = Track_HeadOf(key);
    if (waiter.Record.LockedOnBill && Track_IsKept(key)) return OpenAnswer::NotAllowed;
    bill.CurrentOperator = holder.Waiter;
    Track_New(bill);
    const OpenAnswer answer = HandheldBills().Open(key, holder, bill);
    // This and the steps below run whatever the answer is, so a caller must look at the answer
    // before it uses the bill.
    Track_DropAdded(bill);
    if (bill.Waiter == 0) Bill_GreetRegular(bill);
    if (bill.Waiter == 0 || Table_IsOnlySeated(bill)) Track_GiveTo(bill, holder.Waiter);
    bill.Operator = bill.CurrentOperator = holder.Waiter;
    Track_SetWaiterSlot(bill);
    bill.SavedRowCount = bill.RowCount;
    bill.NoChronology = 0;
    Promotions_KeepChanged(bill);
    return answer;
}

void HandheldBill_Leave(const HxuFrameHeader& head) {
    if (head.BillKind >= TrackKinds) return;
    // Releases the head of joined tables, as that is the key which HandheldBill_Open gave to the
    // desk.
    HandheldBills().Release(Track_HeadOf({head.BillKind, head.Value}), Holder_Of(head, head.Waiter));
}
