/*
 * Builds a bill again from the records of one journal transaction. Journal_ReadRecords takes the
 * event from the closing record, since other records are read differently for some events, then
 * gives the records in their order to BillReader. The Readers table finds the fitting Take by the
 * letter of the record's kind. The order matters: an extension belongs to the record right before
 * it, and modifiers take group, sequence and waiter from the last item. The closing record
 * completes the bill, and at the end the payment rows tell whether it was settled.
 */
#include "journal/reader/BillReader.h"
#include "bill/KindCharge.h"
#include "bill/TrackPayments.h"
#include "bill/VatTotals.h"
#include "core/Money.h"
#include "data/bill/RowSearch.h"
#include "data/bill/RowStates.h"
#include "data/bill/Rows.h"
#include "data/items/PluCursor.h"
#include "data/promotions/GivenPromotions.h"
#include "data/records/Currencies.h"
#include "data/records/Modifiers.h"
#include "data/records/Payments.h"
#include "data/system/SetupRecord.h"
#include "journal/store/BillRecords.h"
#include "journal/store/JournalFile.h"

namespace {

constexpr uint8_t NoSlot = 7; // the row is nobody's
constexpr uint8_t AccountKind = 15;

// Laid over Bill.Texts by the reader of free texts; the assertion keeps the overlay within that
// field.
struct [[gnu::packed]] FixedTexts {
    char Lines[6][25];
};
static_assert(sizeof(FixedTexts) <= sizeof(TrackRecord::Texts));

// Widened first, because the lowest 32-bit number has no positive counterpart in 32 bits.
uint32_t Magnitude(int32_t amount) { return RowAmount(std::abs(int64_t{amount})); }
// A negative amount keeps the low bits of its two's complement, not its magnitude; MostAmount
// serves as the mask.
uint32_t LowBits(int32_t amount) { return static_cast<uint32_t>(amount) & MostAmount; }

// Serves one transaction, as its state is not set back. Bill is the bill inside the entry, which
// must outlive the reader.
class BillReader {
public:
    BillReader(JournalDocEntry& entry, OrderLog log) : Entry(entry), Bill(entry.Bill), Log(log) {}

    void Read(const JournalRecord&);

    void Take(const JournalHeading&);
    void Take(const JournalAccountOperation&);
    void Take(const JournalDocument&);
    void Take(const JournalDocumentWaiter& record) { Bill.SecondTotalSlot = SlotOf(record.Waiter); }
    void Take(const JournalCustomer&);
    void Take(const JournalShare&);
    void Take(const JournalVat&);
    void Take(const JournalTail&);
    void Take(const JournalSplit&);
    void Take(const JournalHotelCharge&);
    void Take(const JournalSignatures&);
    void Take(const JournalRound&);
    void Take(const JournalRow&);
    void Take(const JournalRowExtension&);
    void Take(const JournalForeignMoney&);
    void Take(const JournalCovers&);
    void Take(const JournalPromotion&);
    void Take(const JournalFreeText&);
    void Take(const JournalClosing&);

private:
    TrackRow RowOf(const JournalRow&);
    void ReadItem(TrackRow&, JournalKind);
    void ReadAdjustment(TrackRow&, const JournalRow&) const;
    void ReadChange(TrackRow&, const JournalRow&) const;
    static void ReadPercentage(TrackRow&, const TrackRow& item);
    void ReadPayment(TrackRow&, const JournalRow&);

    void Follow(TrackRow&) const;
    void Add(const TrackRow&);
    void AddEvent(const TrackRow&);
    uint8_t SlotOf(uint16_t waiter);

    JournalDocEntry& Entry;
    TrackRecord& Bill;
    const OrderLog Log;

    enum { Nothing, Row, Event } LastAdded = Nothing; // by the record before this one
    JournalRowExtension LastItem{};                   // what follows an item shares its place in menus,
    uint8_t Slot = NoSlot;                            // its waiter
    uint32_t PrinterMask = 0;                         // and its printers
    int PartsToCome = 0;                              // of an item that is made of two or three
    // Set by the head of a round and kept to the end of the transaction, unless the log asks for
    // the rows.
    bool Skips = false;
    bool AnyOffered = false;
};

// Gives each overload of Take the same plain signature, so that the table below can hold them as
// function pointers.
template<class R> void Run(BillReader& reader, const JournalRecord& record) { reader.Take(As<R>(record)); }

struct RecordReader {
    std::string_view Kinds;
    void (*Run)(BillReader&, const JournalRecord&);
    bool IsRow = false; // left out behind the head of a round
};
// A letter belongs in one entry, as the first that has it is taken. Rows that were taken back
// aren't marked as rows here, because they must reach Take even behind a round to become events.
constexpr RecordReader Readers[] = {
    {"BT", Run<JournalHeading>},
    {"G", Run<JournalAccountOperation>},
    {"D", Run<JournalDocument>},
    {"o", Run<JournalDocumentWaiter>},
    {"C", Run<JournalCustomer>},
    {"W", Run<JournalShare>},
    {"V", Run<JournalVat>},
    {"$", Run<JournalTail>},
    {"b", Run<JournalSplit>},
    {"l", Run<JournalHotelCharge>},
    {"s", Run<JournalSignatures>},
    {"J\x81", Run<JournalRound>}, // the second one, with Q and q behind it, is in journals of older tills
    {"ahrmnQqX", Run<JournalRow>},
    {"=", Run<JournalRowExtension>},
    {"ARS+-HMNPKZ", Run<JournalRow>, true},
    {"v", Run<JournalForeignMoney>, true},
    {"Y", Run<JournalCovers>, true},
    {"L", Run<JournalPromotion>, true},
    {"F", Run<JournalFreeText>, true},
    {"*", Run<JournalClosing>},
};

void BillReader::Read(const JournalRecord& record) {
    const char kind = static_cast<char>(record.Kind);
    // An extension is meant for the record directly before it. Anything else in between clears the
    // mark, and Add or AddEvent sets it again.
    if (record.Kind != JournalKind::RowExtension) LastAdded = Nothing;
    const auto reader =
        std::ranges::find_if(Readers, [&](const RecordReader& r) { return r.Kinds.find(kind) != r.Kinds.npos; });
    // Kinds that the table doesn't have are passed over.
    if (reader != std::end(Readers) && !(reader->IsRow && Skips)) reader->Run(*this, record);
}

void BillReader::Take(const JournalHeading& record) {
    Bill.Number = record.Track;
    Bill.Waiter = Bill.CurrentOperator = record.Waiter;
    Bill.OpenDate = Bill.StampDate = record.Closed.Date;
    // The journal keeps hours and minutes, the bill has seconds too: 2359 becomes 235900.
    Bill.OpenTime = Bill.StampTime = record.Closed.Time * 100;
    Bill.VatOverride = NoVat;
    Bill.Kind = record.TrackKind;
    Bill.Paid = record.Marked;
}

void BillReader::Take(const JournalAccountOperation& record) {
    Bill.Kind = AccountKind;
    Bill.OpenDate = record.Date;
    Bill.OpenTime = record.Time * 100u;
    Bill.CurrentOperator = record.Operator;
}

void BillReader::Take(const JournalDocument& record) {
    Bill.RunningTotal = record.Total;
    Bill.Terminal = Bill.EntryTerminal = record.Terminal;
    Bill.DocumentType = record.Type;
    // The event is known here already, since Journal_ReadRecords has read it from the closing
    // record.
    if (Entry.Event == JournalEvent::SpecialBill) {
        Bill.OpenTime = record.Number; // it has no document
    } else {
        Bill.CloseStamp = record.Number;
    }
}

void BillReader::Take(const JournalCustomer& record) {
    Bill.Customer = record.Customer;
    Stringx(Record_Text(BytesOf(record.Text), 0, sizeof record.Text)).CopyTo(Bill.EmployeeInfo, '\0');
}

void BillReader::Take(const JournalShare& record) {
    const uint8_t slot = record.MenuItem ? NoSlot : SlotOf(record.Waiter); // a waiter's sum has that of each item
    if (slot == NoSlot) return;
    Bill.WaiterShares[slot] = record.First;
    Bill.ItemShares[slot] = record.Second;
}

void BillReader::Take(const JournalVat& record) {
    for (const JournalVatEntry& entry : record.Entries) {
        // An entry without a net sum is passed over, so that it can't put zeros over a code's
        // sums.
        if (!entry.Net) continue;
        Bill.VatBase[entry.Code] = entry.Net;
        Bill.VatAmount[entry.Code] = entry.Vat;
    }
}

void BillReader::Take(const JournalTail& record) {
    Bill.ExcludedPayments = record.ExcludedPayments;
    Bill.VoucherExcess = record.Tips;
    // The places are matched to the payments by their order, so the payment rows must have been
    // read by now. Payments beyond the last place keep their Till as it is.
    size_t payment = 0;
    for (TrackRow& row : Rows(Bill))
        if (Is(row, RowType::Payment) && payment < std::size(record.PaidAt)) row.Till = record.PaidAt[payment++];
}

void BillReader::Take(const JournalSplit& record) {
    Bill.SplitParts = record.Parts;
    Bill.SplitId = record.SplitId;
}

void BillReader::Take(const JournalHotelCharge& record) {
    std::copy_n(record.Room, sizeof record.Room, Bill.RoomText);
    Bill.HotelOrderNumber = record.Number;
}

void BillReader::Take(const JournalSignatures& record) {
    std::copy_n(record.Own, sizeof record.Own, Bill.ShortSignature);
    std::copy_n(record.Previous, sizeof record.Previous, Bill.PreviousSignature);
}

void BillReader::Take(const JournalRound& record) {
    // From here on the rows are those of the orders. With OrderLog::Rows they are read as rows of
    // the bill, otherwise they are left out.
    Skips = Log != OrderLog::Rows;
    if (Log != OrderLog::Events || Bill.EventCount == EventRoom) return;
    OrderEvent& round = Bill.Events[Bill.EventCount++];
    round.IsRound = 1;
    round.OnScale = record.Marked;
    round.RoundTime = record.Time;
    round.Operator = record.Waiter;
}

// The kind of a row that was taken back is that of the row itself.
JournalKind PlainKind(JournalKind kind) {
    switch (static_cast<char>(kind)) {
    case 'a':
    case 'Q': return JournalKind::Item;
    case 'r':
    case 'q': return JournalKind::Department;
    case 'h': return JournalKind::Condiment;
    case 'm': return JournalKind::Modifier;
    case 'n': return JournalKind::Measure;
    default: return kind;
    }
}

void BillReader::Take(const JournalRow& record) {
    if (record.Kind == JournalKind::BillCard) {
        Bill.PromotionCard = record.Index;
        return;
    }
    const bool isBlank = record.Kind == JournalKind::Payment && !record.Index && !record.Amount;
    const bool isTakenBack = PlainKind(record.Kind) != record.Kind;
    // For OrderLog::Events a row that was taken back becomes an event, even behind a round. With
    // another log it is added like other rows, as long as Skips is false.
    if (isTakenBack && Log == OrderLog::Events) {
        AddEvent(RowOf(record));
    } else if (!Skips && !isBlank) {
        Add(RowOf(record));
    }
}

// Changes more than the row it returns: an item sets PrinterMask, a subtotal clears LastItem and a
// payment writes into the bill. So it must be called once for a record, and in the journal's
// order.
TrackRow BillReader::RowOf(const JournalRow& record) {
    TrackRow row{};
    row.Item = record.Index;
    row.Quantity = static_cast<uint16_t>(record.Quantity);
    row.Amount = LowBits(record.Amount);
    row.VatCode = record.Vat;
    row.SecondTotal = record.SecondTotal;
    row.WaiterSlot = NoSlot;
    switch (PlainKind(record.Kind)) {
    case JournalKind::Item: ReadItem(row, record.Kind); break;
    case JournalKind::Department: row.Type = RowType::Department; break;
    case JournalKind::Subtotal:
        row.Type = RowType::Subtotal;
        row.Quantity = 1;
        // A discount behind a subtotal must not take the group and place of the item before it.
        LastItem = {};
        break;
    case JournalKind::Discount:
    case JournalKind::Surcharge: ReadAdjustment(row, record); break;
    case JournalKind::Condiment:
    case JournalKind::Modifier:
    case JournalKind::Measure: ReadChange(row, record); break;
    default: ReadPayment(row, record);
    }
    return row;
}

// The journal has one mark for all that bears no VAT. Reports tell by code what was sold at 0 %.
uint8_t CodeWithoutVat(const PluRecord& item) {
    for (int level = 0; level < PriceLevels && !item.TaxFree; level++)
        if (const uint8_t code = item.TaxIndex(level); Setup().VatRates[code] == 0) return code;
    return NoVat;
}

RowType TypeOf(const PluRecord& item) {
    constexpr int thirdGroup = 2;
    switch (item.Type) {
    case PluType::Menu: return RowType::Menu;
    case PluType::ComboMenu: return RowType::ComboMenu;
    // A link in the third group makes the item one of three parts instead of two; Add counts the
    // parts that follow.
    case PluType::Multiple: return item.Links[thirdGroup] ? RowType::TripleItem : RowType::PairItem;
    default: return RowType::Item;
    }
}

void BillReader::ReadItem(TrackRow& row, JournalKind kind) {
    CPluCursor item;
    const bool isKnown = item.Read(row.Item), isSold = kind == JournalKind::Item;
    // Only for what was sold: a row that was taken back keeps the mark of the journal.
    if (isKnown && isSold && row.VatCode == NoVat) row.VatCode = CodeWithoutVat(item.Record);
    row.Type = TypeOf(item.Record);
    row.Sent = Is(row, RowType::Item);
    row.PrinterMask = PrinterMask = item.Record.PrinterMask;
    row.OnScale = item.Record.Balance != 0;
    row.Commission = item.Record.Commission != 0;
    row.Weighed = item.Record.Weight;
    row.CreditMode = item.Record.Dispencer ? Dispensed::Credited : Dispensed::Never;
    if (!item.Record.ShareOnBill) return;
    // One portion of as many as the quantity says, so a quantity of 4 gives 1 of 4. The extension
    // may bring other numbers.
    row.Shared = 1;
    row.PortionsTaken = 1;
    row.Portions = static_cast<uint8_t>(row.Quantity);
}

void BillReader::ReadAdjustment(TrackRow& row, const JournalRow& record) const {
    constexpr uint16_t percentRecord = 10;
    const bool adds = record.Kind == JournalKind::Surcharge;
    row.Type = adds ? RowType::FixedSurcharge : RowType::FixedDiscount;
    // A discount takes the journal's amount with its sign turned round, a surcharge takes it as it
    // stands.
    if (!adds) row.Amount = LowBits(-record.Amount);
    Follow(row);
    if (record.Quantity == 0xFFFF) row.Quantity = 0;
    // The percentage is kept in hundredths: 15 in the journal becomes 1500, and the item becomes
    // the record for percentages.
    if (row.Item == BillItem::PercentDiscount && !adds) {
        row.Item = percentRecord;
        row.Quantity = static_cast<uint16_t>(record.Quantity * 100);
    } else if (row.Item > BillItem::First) {
        row.Type = RowType::Promotion;
        row.Extra = adds ? RowMark::Surcharge : RowMark::Discount;
    }
}

void BillReader::ReadChange(TrackRow& row, const JournalRow& record) const {
    const bool isCondiment = PlainKind(record.Kind) == JournalKind::Condiment;
    CModifierCursor modifier; // what is left out of a dish mostly costs the same
    // For a condiment the quantity is the number of a modifier record. It is looked up when the
    // amount is 0, which can't tell by its sign whether something was left out.
    const bool isLeftOut = isCondiment && !record.Amount && modifier.Read(row.Quantity) && modifier.Record.ReducePrice;
    const bool lowers = record.Amount < 0 || isLeftOut;
    row.Type = isCondiment ? (lowers ? RowType::Deduction : RowType::Addition)
                           : (lowers ? RowType::ItemDiscount : RowType::ItemSurcharge);
    // The type already tells the direction, so the amount goes in without a sign.
    row.Amount = Magnitude(record.Amount);
    row.Sent = 1;
    row.PrinterMask = PrinterMask;
    Follow(row);
    const int item = FindRowBack(Bill, LineRows); // what a promotion has taken off it may stand between them
    if (PlainKind(record.Kind) == JournalKind::Modifier && item >= 0) ReadPercentage(row, Bill.Row[item]);
    if (PlainKind(record.Kind) != JournalKind::Measure) return;
    row.OnScale = item >= 0 && Bill.Row[item].OnScale;
    row.Weighed = 1;
    row.Quantity = 1;
    // The journal has the measured value in its quantity. It moves to Measure, and the row counts
    // as one piece.
    row.Measure = static_cast<int32_t>(record.Quantity);
}

// The journal tells only what it came to. A child's portion stays one when the bill is opened again.
void BillReader::ReadPercentage(TrackRow& row, const TrackRow& item) {
    CModifierCursor modifier;
    if (!modifier.Read(row.Item) || modifier.Record.Type != ModifierType::Item || modifier.Record.IsAmount) return;
    // At least one piece, since the amount is divided by it. The percentage is rounded for one
    // piece and then multiplied, so the order of the steps matters for the comparison.
    const int pieces = std::max<int>(item.Quantity, 1);
    const int64_t ofPiece = Amount_Percent(int64_t{item.Amount} / pieces, modifier.Record.Value);
    const bool reduces = modifier.Record.ReducePrice; // in a menu it came to nothing, which has no sign
    if (ofPiece * pieces != row.Amount || (row.Amount && reduces != Is(row, RowType::ItemDiscount)))
        return; // it was another percentage then
    row.Type = reduces ? RowType::PercentOff : RowType::PercentOn;
    row.Percentage = modifier.Record.Value;
}

void BillReader::ReadPayment(TrackRow& row, const JournalRow& record) {
    row.Type = RowType::Payment;
    if (record.Kind == JournalKind::CardPayment) {
        row.Quantity = CardPayment;
        row.Commission = 1; // it was money, not a debt
        Bill.CardIndex = row.Item;
        return;
    }
    CPaymentCursor payment;
    row.Quantity &= 0xFF; // the rest is the value of a voucher
    // In a payment row Sent means cash. Journal_ReadRecords relies on it to tell whether the bill
    // was settled.
    row.Sent = row.Item != PaymentAccount && payment.Read(row.Item) && payment.Record.IsCash;
    // A payment that was corrected has no record of what was counted.
    if (row.Sent && payment.Record.Currency)
        row.ForeignAmount = Currency_Convert(static_cast<int32_t>(row.Amount), payment.Record.Currency);
    if (row.Item == PaymentAccount) {
        Bill.AccountCharge = 1;
    } else {
        // What the bit means in payments: it gives change.
        row.Commission = Setup().Country == Region::France || record.Kind == JournalKind::Payment;
    }
    // An account operation takes its total from the payment, without the sign. Kind must have been
    // set by an earlier record.
    if (Bill.Kind == AccountKind) Bill.RunningTotal = static_cast<int32_t>(Magnitude(record.Amount));
}

void BillReader::Follow(TrackRow& row) const {
    row.LinkGroup = LastItem.LinkGroup;
    row.MenuPosition = LastItem.MenuPosition;
    row.Sequence = LastItem.Sequence;
    row.WaiterSlot = Slot;
}

void BillReader::Add(const TrackRow& row) {
    // A row that finds no room is dropped. LastAdded then stays at Nothing, so its extension is
    // passed over too.
    if (Bill.RowCount == RowRoom) return;
    TrackRow& added = Bill.Row[Bill.RowCount++] = row;
    // What belongs to a line takes the seat of the row before it; an extension may still set
    // another one for an item.
    if (Bill.RowCount > 1 && Row_IsOfLine(row)) added.Seat = Bill.Row[Bill.RowCount - 2].Seat;
    // Behind an item of two parts the next two plain items are attached to it, a third one stands
    // for itself. Another kind of line in between starts the count anew.
    if (Is(row, RowType::Item) && PartsToCome > 0) {
        added.Attached = 1;
        PartsToCome--;
    } else if (LineRows(row)) {
        PartsToCome = Is(row, RowType::PairItem) ? 2 : Is(row, RowType::TripleItem) ? 3 : 0;
    }
    LastAdded = Row;
    AnyOffered |= row.SecondTotal;
    if (row.CreditMode == Dispensed::Credited) Bill.CreditMode = Dispensed::Credited;
}

void BillReader::AddEvent(const TrackRow& row) {
    if (Bill.EventCount == EventRoom) return;
    OrderEvent& event = Bill.Events[Bill.EventCount++];
    event.Measured = Is(row, RowType::ItemSurcharge) && row.Weighed;
    event.Type = static_cast<uint32_t>(row.Type);
    // For a measured row the event keeps the measure in place of the amount, and Measured tells
    // which of the two it is.
    event.Amount = event.Measured ? static_cast<uint32_t>(+row.Measure) : +row.Amount;
    event.Quantity = row.Quantity;
    event.Item = row.Item;
    event.VatCode = row.VatCode;
    event.ForDispenser = row.CreditMode == Dispensed::Credited;
    event.OnScale = row.OnScale;
    LastAdded = Event;
}

void BillReader::Take(const JournalRowExtension& record) {
    if (LastAdded == Event) {
        OrderEvent& event = Bill.Events[Bill.EventCount - 1];
        event.Reason = record.VoidReason;
        if (record.DayMenu) event.Type = static_cast<uint32_t>(RowType::DayMenu), event.Item = record.DayMenu;
    }
    // An event is finished here; the rest concerns a row that was just added.
    if (LastAdded != Row) return;
    TrackRow& row = Bill.Row[Bill.RowCount - 1];
    if (!LineRows(row)) return;
    if (record.DayMenu) row.Type = RowType::DayMenu, row.Item = record.DayMenu;
    // LastItem and Slot must be set before Follow, which copies them into this row and later into
    // its modifiers.
    LastItem = record;
    Slot = SlotOf(record.Waiter);
    Follow(row);
    row.Seat = record.Seat;
    row.UsedByGroup = record.PromoKind;
    row.ExtraSelection = record.ExtraSelection;
    row.Timed = record.Timed;
    row.MoreShares = record.MoreShares;
    // Without portions in the record the row keeps those that ReadItem gave it.
    if (row.Shared && record.PortionsTaken) {
        row.PortionsTaken = record.PortionsTaken;
        row.Portions = record.Portions;
        row.PortionPaid = record.PortionPaid;
    }
    if (record.UnitPrice) row.Shared = 0, row.UnitPrice = record.UnitPrice; // one that was typed, for several
    // The journal counts price lists from 1, so list 2 becomes level 1, and 0 means that none was
    // recorded.
    if (Is(row, RowType::Menu) && record.PriceList) Menu_SetPriceLevel(row, record.PriceList - 1);
    row.OfferReason = record.Unpaid;
    // What was offered moves out of the amount: a row of 1200 keeps 1200 in OfferedAmount and
    // counts 0 in the bill.
    if (record.Unpaid) {
        row.OfferedAmount = static_cast<int32_t>(row.Amount);
        row.Amount = 0;
    }
    // Keeps the highest group seen so far, and the closing record adds one. After groups up to 4
    // the next free one is 5.
    Bill.NextLinkGroup = std::max(Bill.NextLinkGroup, record.LinkGroup);
}

// The first free place, or the one that the waiter has. When all are taken it stays with the waiter before.
uint8_t BillReader::SlotOf(uint16_t waiter) {
    if (!waiter) return NoSlot;
    for (uint8_t slot = 0; slot < WaiterRoom; slot++) {
        if (Bill.WaiterSlots[slot] && Bill.WaiterSlots[slot] != waiter) continue;
        Bill.WaiterSlots[slot] = waiter;
        return slot;
    }
    return Slot;
}

void BillReader::Take(const JournalForeignMoney& record) {
    // Belongs to the last row of the bill and replaces the amount that ReadPayment has converted
    // for it.
    if (Bill.RowCount) Bill.Row[Bill.RowCount - 1].ForeignAmount = record.Amount;
}

void BillReader::Take(const JournalCovers& record) {
    TrackRow row{};
    row.Type = RowType::Covers;
    row.Item = record.Index;
    row.Quantity = static_cast<uint16_t>(record.Quantity);
    row.Amount = record.Amount;
    row.ExtraSelection = record.ExtraSelection;
    row.SecondTotal = record.SecondTotal;
    row.VatCode = record.Vat;
    Bill.Covers = static_cast<uint8_t>(record.Quantity);
    // The count goes into the bill as well as into the row, so with several such records the last
    // one decides Covers.
    Add(row);
}

void BillReader::Take(const JournalPromotion& record) {
    TrackRow row{};
    row.Type = RowType::Promotion;
    row.Item = record.Promotion;
    row.Quantity = record.Quantity;
    row.Promo = static_cast<PromoKind>(record.PromoKind);
    row.SecondTotal = record.SecondTotal;
    row.VatCode = record.Vat;
    row.Amount = LowBits(record.Amount);
    if (const int item = FindRowBack(Bill, LineRows); item >= 0) {
        // The price before the replacement comes from the item's extension when that has one,
        // otherwise from the amount of the item's row.
        if (row.Promo == PromoKind::Replaced)
            row.AmountBefore =
                LastItem.AmountBefore ? +LastItem.AmountBefore : static_cast<int32_t>(Bill.Row[item].Amount);
        if (row.Promo == PromoKind::Saving || row.Promo == PromoKind::Extra)
            row.PromoGroup = Bill.Row[item].UsedByGroup;
    }
    Add(row);
}

void BillReader::Take(const JournalFreeText& record) {
    auto& texts = reinterpret_cast<FixedTexts&>(Bill.Texts);
    // Texts beyond the six places are dropped, but their rows are still added.
    if (Bill.ExtraRecordCount < std::size(texts.Lines))
        std::copy_n(record.Text, sizeof record.Text, texts.Lines[Bill.ExtraRecordCount++]);
    TrackRow row{};
    row.Type = RowType::FixedText;
    row.Item = record.Record;
    row.Quantity = record.Quantity;
    row.Amount = LowBits(record.Amount);
    Add(row);
}

void BillReader::Take(const JournalClosing& record) {
    Bill.ReasonIndex = record.RefundReason;
    Bill.SlipChange = static_cast<int32_t>(record.SlipChange);
    // Relies on the document record, which has set RunningTotal before.
    Bill.PaidTotal = Bill.RunningTotal;
    Bill.Change = static_cast<int32_t>(record.Change);
    Bill.DocumentPrinted = record.DocumentPrinted;
    Bill.VatOverride = record.VatOverride;
    Bill.SeatFilter = record.OfOneSeat;
    Bill.DocumentLetter = record.Letter;
    Bill.Reopened = record.Moved;
    Bill.NextLinkGroup++;
    Entry.NoDocumentNumber = record.NoDocumentNumber;
    // Needs the complete rows, so it can't run before the closing record.
    Promotions_FindItemsOfTotals(Bill);
    if (Entry.Event == JournalEvent::SettledCopy) Track_DropPaymentRows(Bill);
    // The later lines win: single offered rows give way to an offered bill, and that to one that
    // was self-offered.
    Bill.ServiceMode = AnyOffered ? BillOffer::Rows : BillOffer::None;
    if (Entry.Event == JournalEvent::OfferedBill) Bill.ServiceMode = BillOffer::Whole;
    if (record.SelfOffered || Entry.Event == JournalEvent::SelfOfferedBill) Bill.ServiceMode = BillOffer::Self;
    // From here ServiceMode alone tells that the bill was offered, and callers see an ordinary
    // bill. So this must come after the tests above.
    if (Entry.Event == JournalEvent::OfferedBill || Entry.Event == JournalEvent::SelfOfferedBill)
        Entry.Event = JournalEvent::Bill;
}

} // namespace

JournalDocEntry Journal_ReadRecords(std::span<const JournalRecord> transaction, uint32_t opening, OrderLog log) {
    JournalDocEntry entry;
    if (transaction.empty()) return entry;
    entry.Event = static_cast<JournalEvent>(As<JournalClosing>(transaction.back()).Event);
    // Counted from the record that opens the transaction: with opening 101 and six records the
    // position is 102 and the closing record 106.
    entry.Bill.JournalPosition = opening + 1;
    entry.Bill.ClosingRecord = opening + static_cast<uint32_t>(transaction.size()) - 1;

    // Rows behind a round are read for a special bill alone. For another event a request for them
    // becomes OrderLog::Left.
    const bool hasRows = log != OrderLog::Rows || entry.Event == JournalEvent::SpecialBill;
    BillReader reader(entry, hasRows ? log : OrderLog::Left);
    for (const JournalRecord& record : transaction) reader.Read(record);

    for (const TrackRow& row : Rows(entry.Bill)) {
        if (!Is(row, RowType::Payment)) continue;
        // A card row may have the same number as the account, so it is excluded here.
        const bool isOnAccount = row.Item == PaymentAccount && !Payment_IsCard(row);
        entry.OnAccount |= isOnAccount;
        // One payment that is neither on account nor cash is enough to make the bill unsettled.
        // Card rows are such payments, as ReadPayment returns before it sets Sent.
        entry.Settled &= isOnAccount || row.Sent;
    }
    return entry;
}
