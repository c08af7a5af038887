#include "history/Reopening.h"

#include "bill/ChronoFiles.h"
#include "bill/EqualSplit.h"
#include "bill/TrackPayments.h"
#include "bill/TrackStore.h"
#include "bill/TrackTotals.h"
#include "bill/VoidLog.h"
#include "bill/stock/StockControl.h"
#include "core/DateTime.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/StepNote.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/RowUpkeep.h"
#include "data/bill/Rows.h"
#include "data/keys/Commands.h"
#include "data/promotions/GivenPromotions.h"
#include "data/records/Customers.h"
#include "data/records/Discounts.h"
#include "data/records/TrackSetups.h"
#include "data/system/Dictionary.h"
#include "data/system/DocumentNumber.h"
#include "data/system/Rights.h"
#include "data/system/Role.h"
#include "gui/screen/OnScreenKeyboard.h"
#include "gui/screen/Screen.h"
#include "history/Cancellation.h"
#include "history/DocumentActions.h"
#include "link/ServerLink.h"
#include "link/ServerWait.h"
#include "link/protocol/AskOnce.h"
#include "link/protocol/BillCommands.h"
#include "link/protocol/OlderTills.h"
#include "print/PrintMessages.h"
#include "sale/pay/Adjustments.h"
#include "sale/pay/Payments.h"
#include "sale/pick/HotelCharge.h"
#include "sale/promotions/Promotions.h"
#include "sale/screen/KeyMessages.h"
#include "sale/screen/SaleMessages.h"
#include "sale/table/OpenTable.h"
#include "sale/table/StoredBill.h"
#include "zones/Screens.h"

namespace {

// Between the cancellation and the open bill the rows are only here.
struct [[gnu::packed]] ReopenNote {
    Journal Store;
    uint8_t Terminal;
    uint16_t Type;
    uint32_t Number;
    uint32_t CancellingNumber; // the next one of this till, then
    uint16_t Order;            // by which a client's server knows the open bill again
    TrackRecord Open;
    uint16_t Crc;
};

Path ReopenNoteFile() { return DataFolder(DataFolders::Tracks) + "\\Reopen.bin"; }

void DropReopenNote() { StepNote_Drop(ReopenNoteFile()); }

// The journal tells what a percentage came to. One that still comes to the same follows the bill again.
void FindPercentages(TrackRecord& bill, uint16_t regular) {
    constexpr RowTypes fixed{RowType::FixedDiscount, RowType::FixedSurcharge};
    for (TrackRow& row : Rows(bill)) {
        if (!fixed(row) || row.Quantity <= 1) continue;
        const TrackRow paid = row;
        CCustomerCursor customer; // whose percentage the journal cuts to a whole one
        if (row.Item == PromotionDiscount && regular && customer.Read(regular)) row.Quantity = customer.Record.Discount;
        row.Type = Is(row, RowType::FixedDiscount) ? RowType::PercentDiscount : RowType::PercentSurcharge;
        Track_Recompute(bill);
        if (row.Amount != paid.Amount) row = paid;
    }
}

// Whose table it was. The journal names who took the money, and its waiter could not open it any more.
uint16_t WaiterOf(const TrackRecord& sold) {
    const auto servesOnlyHisOwn = [](uint16_t number) {
        CWaiterCursor waiter;
        return waiter.Read(number) && !May(waiter.Record, Right::AllTables);
    };
    if (Setup().ReportToOwner >= 2 || servesOnlyHisOwn(sold.Waiter)) return sold.Waiter;
    const auto served = std::ranges::find_if(sold.WaiterSlots, servesOnlyHisOwn);
    return served == std::end(sold.WaiterSlots) ? sold.Waiter : *served;
}

// The bill is a new one, of the waiter at the keys.
void TakeRows(TrackRecord& bill, const JournalDocEntry& document) {
    const TrackRecord& sold = document.Bill;
    std::ranges::copy(sold.Row, bill.Row);
    std::ranges::copy(sold.WaiterSlots, bill.WaiterSlots);
    Track_SetWaiterSlot(bill);
    bill.RowCount = sold.RowCount;
    bill.Waiter = WaiterOf(sold);
    bill.Covers = sold.Covers;
    bill.NextLinkGroup = sold.NextLinkGroup;
    bill.ServiceMode = sold.ServiceMode; // what was on the house still is
    bill.SecondTotalSlot = sold.SecondTotalSlot;
    bill.PromotionCard = sold.PromotionCard; // it has got its points back
    bill.Training = document.Store == Journal::Training;
    bill.OpenDate = Date_TodayYYMMDD();
    bill.OpenTime = static_cast<uint32_t>(Time_NowHHMMSS());
    Track_FindStockItems(bill, false); // as they come back with the cancellation
    const bool hasOffers = Promotions_AreGiven(bill);
    for (TrackRow& row : Rows(bill)) {
        row.StockBooked = row.StockTracked; // the guest has them: nobody asks whether there are enough
        row.Quantity /= row.MoreShares + 1; // a share is a row of its own now, also that of several guests
        row.ExtraSelection = row.MoreShares = 0;
        row.InPromoHour = hasOffers && LineRows(row); // the journal doesn't tell what was ordered later
    }
    Track_DropPaymentRows(bill);
    Bill_DropTruncationRows(bill); // it will be rounded anew
    if (!sold.SplitParts) Track_DropCashRounding(bill);
    FindPercentages(bill, sold.Customer);
    Promotions_KeepPaid(bill);
    if (sold.SplitParts) // and for his share of what his table was charged: a bill of its own has all of it
        Track_RoundBy(bill, sold.RunningTotal - bill.RunningTotal, {RoundingDiscount, RoundingSurcharge});
    bill.SavedRowCount = bill.RowCount;
    Track_SetTold(bill, bill); // the guest has had his receipt
    if (IsTableBill(bill)) return;
    for (TrackRow& row : Rows(bill)) row.Seat = 0;     // there the seat key begins a bill for each guest
    bill.Number = WaitingSaleOf(bill.CurrentOperator); // under which it outlives the power
    bill.State = BillState::Recalled;
}

// Who doesn't learn could not open a practised table again.
std::optional<uint16_t> AskTable(const Sale& sale, const ListedDocument& document) {
    if (document.Store == Journal::Training && !CurrentWaiter(sale.Bill).Training) return 0;
    const TrackHeader& sold = document.Bill;
    const CTrackSetupCursor kind = TrackSetup_Of(sold.Kind);
    const int sat = !IsTableBill(sold) ? 0 : sold.SplitId ? TableOfPart(sold.Number) : sold.Number;
    const int table = sat > LastTable ? 0 : sat; // of the counter, where each guest has paid for himself
    const auto typed = Keyboard_Ask({.Title = {"|t (0: |t)", {kind.Name, Word("Counter Mode")}},
                                     .Mode = KeyMode::Number,
                                     .Page = KeyboardPage::Digits,
                                     .Rules = {.Default = table, .Least = 0, .Greatest = LastTable}});
    return typed ? std::optional(static_cast<uint16_t>(typed->Value)) : std::nullopt;
}

bool TakeFreeTable(TrackRecord& bill, BillKey table) {
    if (!Table_Take(bill, table)) return false;
    if (bill.RowCount || bill.Owner) Table_Leave(bill);
    return bill.RowCount == 0 && bill.Owner == 0;
}

void CarryHistoryOver(const TrackRecord& sold, BillKey table) {
    if (!Chrono_IsEnabled(table.Kind)) return;
    const DocumentId id = DocumentId_Of(sold);
    Chrono_ReopenFromDocument({table.Kind, id.Terminal, id.Type, id.Number}, table);
    const ChronoRecord reopened{ChronoCode::HistoryDocument};
    Chrono_Append(table, {&reopened, 1});
}

// Nothing: it can't be told now. The server lists only the true sales, and an older one no room's.
std::optional<bool> WasTakenBack(const ReopenNote& note) {
    const DocumentId id{note.Terminal, note.Type, note.Number};
    const bool isListed = Till_IsClient() && note.Store == Journal::Main;
    if (!isListed || id.Type == HotelDocument) {
        if (!Cancellation_Finish()) return std::nullopt;
        const bool isSoldHere = Journal_FindDocument(note.Store, id).has_value();
        if (isSoldHere || !isListed) return !isSoldHere;
    }
    const auto isSold = Document_StandsAtServer(id);
    return isSold ? std::optional(!*isSold) : std::nullopt;
}

// The server has cancelled it, and this till may not have heard the answer.
void FollowServer(const ReopenNote& note) {
    if (note.Type != HotelDocument) {
        DocumentNumber number(note.Type);
        if (number.Value() == note.CancellingNumber) number.Use();
    }
    Journal_FindAndApply(note.Store, {note.Terminal, note.Type, note.Number},
                         {.Action = DocumentAction::Cancel,
                          .Moved = true,
                          .Terminal = Setup().PosNumber,
                          .Cancel = {note.Open.CurrentOperator, note.CancellingNumber}});
}

enum class TakenBack : uint8_t { No, Yes, Perhaps };

// Only a server talks to the hotel. What has left its room must be cancelled, now or later.
TakenBack TakeBackToReopen(ListedDocument document, const ReopenNote& note, PrintOutcome& paper) {
    document.Bill.Reopened = 1;
    const bool wasOnRoom = document.Bill.HotelOrderNumber && Till_AsksServer();
    if (TrackRecord charged = document.Bill; wasOnRoom) {
        const std::optional<bool> isOff = HotelCharge_TakeBack(charged);
        if (isOff != true) return isOff ? TakenBack::No : TakenBack::Perhaps;
    }
    if (const auto printed = Document_TakeBack(document, note.Open.CurrentOperator)) {
        paper = *printed;
        return TakenBack::Yes;
    }
    const bool isAnswerLost = Till_IsClient() && !Server().IsConnected();
    if (wasOnRoom && (isAnswerLost || !Till_IsClient())) return TakenBack::Perhaps;
    if (!wasOnRoom && (!isAnswerLost || !ClientLink_LogOn() || WasTakenBack(note) != true)) return TakenBack::No;
    FollowServer(note);
    Document_FinishPayBack();
    return TakenBack::Yes;
}

// Nothing: the server must be asked, later.
std::optional<bool> TakeOffRoom(const ReopenNote& note) {
    if (!Till_Linked()) return false;
    if (!Server().IsConnected()) return {};
    const DocumentId id{note.Terminal, note.Type, note.Number};
    ListedDocument sold;
    if (const auto own = Journal_FindDocument(note.Store, id)) {
        sold = {*own};
    } else if (const auto others = Document_AtServer(id)) {
        sold.Bill = *others;
        sold.IsRemote = true;
    } else {
        return {};
    }
    PrintOutcome unheard;
    const TakenBack answer = TakeBackToReopen(sold, note, unheard);
    return answer == TakenBack::Perhaps ? std::nullopt : std::optional(answer == TakenBack::Yes);
}

// False also when other guests have come to that table meanwhile.
bool StoreAt(uint16_t number, TrackRecord bill) {
    const auto there = std::make_unique<TrackRecord>(bill);
    const BillKey place{static_cast<uint8_t>(bill.Kind), number};
    const OpenAnswer answer =
        Bills().Open(place, {.Terminal = Setup().PosNumber, .Waiter = bill.CurrentOperator}, *there);
    if (answer != OpenAnswer::New && answer != OpenAnswer::Loaded) return false;
    bill.Number = number;
    const bool isFree = answer == OpenAnswer::New || (there->RowCount == 0 && there->Owner == 0);
    const bool isOurs = there->Provisional && IsSameBill(*there, bill); // others may have sat down in the same second
    const bool isStored = isFree ? Bills().Store(bill) : isOurs;
    Bills().Release(place);
    if (isStored && bill.HasStockItems && !Till_IsClient()) Stock().ApplyTrack(bill, true);
    return isStored;
}

bool StoreReopened(TrackRecord& bill) {
    const bool isServerAtStart = Till_IsServer() && !Server().IsConnected();
    if (isServerAtStart) return Track_Save(bill.Kind, bill.Number, bill);
    return StoreAt(bill.Number, bill) || StoreAt(WaitingSaleOf(bill.CurrentOperator), bill);
}

// Its guests may have paid at another till since. Nothing: the server must be asked, later.
std::optional<bool> HasServerStored(const ReopenNote& note) {
    if (!Till_IsClient() || !TheServerKnows(LinkLevel::AwayBooks)) return false;
    const auto reply = Server().Ask<Net::WasOrdered>({note.Order});
    return reply ? std::optional(reply->Answer.IsAccepted()) : std::nullopt;
}

bool IsOnRoom(const ListedDocument& document) {
    const DocumentId id = document.Id();
    return document.IsRemote ? Document_StandsAtServer(id) == true
                             : Journal_FindDocument(document.Store, id).has_value();
}

// The note stays unless the document does.
bool NoteAndTakeBack(const ListedDocument& document, ReopenNote& note, PrintOutcome& paper) {
    const bool isNoted = Record_Save(ReopenNoteFile(), note);
    const TakenBack answer = isNoted ? TakeBackToReopen(document, note, paper) : TakenBack::No;
    if (answer == TakenBack::No) DropReopenNote();
    return answer == TakenBack::Yes;
}

} // namespace

bool JournalBrowser_ReopenDocument(Sale& sale, const ListedDocument& document) {
    const std::optional<uint16_t> number = AskTable(sale, document);
    if (!number) return false;
    if (!Print_Tell(Document_ProbeTakingBack(document))) return false;
    const BillKey table{static_cast<uint8_t>(document.Bill.Kind), *number};
    const DocumentId id = document.Id();
    // Of guests who would pay one by one and have ordered nothing: the reopened rows would count as paid.
    if (sale.Bill.SeatFilter) {
        Table_Leave(sale.Bill);
        Track_New(sale.Bill);
    }
    // What was left over may have been this very document.
    if (!Reopening_Finish() || (id.Type == HotelDocument && !IsOnRoom(document)))
        return Refuse(sale, SaleSays::Failure);
    const auto note = std::make_unique<ReopenNote>(document.Store, id.Terminal, id.Type, id.Number,
                                                   DocCounters_Get(id.Type), NextOrder(), sale.Bill);
    TrackRecord& bill = note->Open;
    if (table.Number && !TakeFreeTable(bill, table)) {
        Reg_ResetEntry(sale.Event, sale.Entry);
        return Table_TellHolder(table), false;
    }
    if (table.Number) Track_ForgetTakenBack(bill); // the bill in hand, which is put away then, tells of it
    TakeRows(bill, document);
    if (table.Number) Table_AskGuest(bill); // the journal doesn't know him
    PrintOutcome paper;
    const bool isTakenBack = NoteAndTakeBack(document, *note, paper);
    // Another till may have opened it there before this one has heard the answer.
    const bool isStored = isTakenBack && (Bills().Store(bill) || HasServerStored(*note) == true);
    const bool isInHand = isTakenBack && Till_IsClient() && !Server().IsConnected();
    if (!isStored && !isInHand) { // the note keeps it until the disk has room
        Table_Leave(bill);
        return Refuse(sale, SaleSays::Failure);
    }
    if (bill.HasStockItems && !Till_IsClient()) Stock().ApplyTrack(bill, true); // for a client, its server does
    DropReopenNote();
    if (!isStored || !table.Number) {
        sale.Bill = bill;
        Screen_GoTo(sale.Event, Screens::Sales);
    } else {
        CarryHistoryOver(document.Bill, table);
        Table_Leave(bill);
        Screen_Post(sale.Event, Screens::Sales, static_cast<uint8_t>(Command::Track), 0, table.Number,
                    uint32_t{table.Kind} << 16);
    }
    Print_Tell(paper); // nobody waits for the table meanwhile
    return true;
}

// A counter sale waits for its waiter.
bool Reopening_Finish() {
    const auto note = std::make_unique<ReopenNote>();
    if (!StepNote_Load(ReopenNoteFile(), *note)) return true;
    std::optional<bool> isTakenBack = WasTakenBack(*note);
    if (isTakenBack == false && note->Type == HotelDocument) isTakenBack = TakeOffRoom(*note);
    if (!isTakenBack) return false;
    if (*isTakenBack && Till_IsClient()) FollowServer(*note);
    const auto isStored = *isTakenBack ? HasServerStored(*note) : true;
    if (!isStored || (!*isStored && !StoreReopened(note->Open))) return false;
    DropReopenNote();
    return true;
}
