/*
 * Turns the records of one journal transaction into XML text. GfeXml_ReadTransaction feeds them in
 * journal order to a TransactionWriter, whose table of kinds picks the Take overload; the
 * overloads collect fragments in separate strings, and Finish joins these in document order. A
 * sale takes two records: the row is prepared first, written when its extension arrives, and then
 * stays open for the changes after it. Heading and split must precede the rows, which use their
 * tax override, track and parts. The GfeExportContext carries references, the document counter and
 * first stamps from one transaction to the next.
 */
#include "journal/xml/TransactionXml.h"
#include "core/DateTime.h"
#include "data/bill/BillNumbers.h"
#include "data/bill/TrackRecord.h"
#include "data/records/Payments.h"
#include "data/records/Texts.h"
#include "data/records/XmlElements.h"
#include "data/system/SetupRecord.h"
#include "journal/store/JournalFile.h"

namespace {

// Copies the text into a string of its own, because the formatted Stringx is a temporary that ends
// with this statement.
std::string Print(const char* form, Args values) { return std::string(Stringx(form, values).View()); }

using namespace Xml;

std::string DateOf(const char* name, uint32_t yymmdd) { return Element(name, Print("20|3D", {yymmdd})); }
// The value has no seconds, so they are written as 00; SecondOf is for records whose time includes
// them.
std::string MinuteOf(const char* name, uint32_t hhmm) { return Element(name, Print("|O:00", {hhmm})); }
std::string SecondOf(const char* name, uint32_t hhmmss) { return Element(name, Print("|2O", {hhmmss})); }

std::string MadeAt(uint32_t date, uint32_t hhmm) {
    return DateOf("MakeAtYyyyMmDd", date) + MinuteOf("MakeAtHhMmSs", hhmm);
}

// A reason that cannot be read from the table counts as one that leaves the stock alone.
bool UpdatesStock(uint8_t reason) {
    RefundReasonRecord record;
    return Table_Read(reason, record) && record.UpdateStock;
}

const char* TrueOrFalse(bool value) { return value ? "true" : "false"; }

// Holds the state of a single transaction and is used once: Write for the records in order, then
// Finish. Nothing is reset between transactions, so each needs a new writer.
class TransactionWriter {
public:
    explicit TransactionWriter(GfeExportContext& context) : Context(context) {}

    void Write(const JournalRecord&);
    XmlTransaction Finish(const JournalClosing&);

    void Take(const JournalTail& record) { Tips = record.Tips; }
    void Take(const JournalHeading&);
    void Take(const JournalSplit&);
    void Take(const JournalRound&);
    void Take(const JournalRow&);
    void Take(const JournalRowExtension&);
    void Take(const JournalVoucher&);
    void Take(const JournalPromotion&);
    void Take(const JournalFreeText&);
    void Take(const JournalCovers&);
    void Take(const JournalShare&);
    void Take(const JournalCustomer&);
    void Take(const JournalDocument&);
    void Take(const JournalVat&);
    void Take(const JournalWaiterVoids&);
    void Take(const JournalHotelCharge&);
    void Take(const JournalAccountOperation&);
    void Take(const JournalAttendance&);
    void Take(const JournalCardCharge&);
    void Take(const JournalOpenBillList&);
    void Take(const JournalPaymentList&);
    void Take(const JournalCashMovement&);
    void Take(const JournalOpenBill&);

private:
    void TakeSale(const JournalRow&);
    void TakeSubtotal(const JournalRow&);
    void TakeAdjustment(const JournalRow&);
    void TakeVariation(const JournalRow&);
    void TakePayment(const JournalRow&);

    // Starts an element in Lines and leaves it open, so that later change records can still be put
    // inside it; CloseRow ends it.
    void OpenRow(const char* element, const std::string& attributes);
    void CloseRow();
    // A tax rate set for the whole document wins over the row's own. Callers add 1 to the result,
    // so code 0 is exported as TaxIndex 1.
    uint8_t VatOf(uint8_t own) const { return DocumentVat == NoVat ? own : DocumentVat; }
    // Uses up a number on every call, so a transaction should build its header once; a second
    // header would leave a gap in the numbering.
    std::string GlobalCounter() { return Number("GlobalCounter", Context.Documents++); }
    std::string Summary(const JournalClosing&) const;

    GfeExportContext& Context;

    // Header is replaced by the record that starts a transaction, while Footer and Lines grow with
    // the records. They are kept apart because the journal's order differs from that of the
    // document.
    std::string Header, Footer, Lines;
    std::string Covers, Taxes, Voids, Hotel, Cut, Payments, Bonuses;

    std::string OpenElement;                                           // of a sale or subtotal
    std::string Modifiers, Variations, Discounts, Charges, Promotions; // of it, in the order in which they are written
    // Tells CloseRow to wrap the collected changes in a Rows element. It stays false for a
    // subtotal, whose changes are written directly inside it.
    bool HasChanges = false;
    // The sale waiting for its extension record; the zero value means that none is waiting.
    JournalKind SaleKind{};
    std::string Quantities, SharedQuantities, SaleBody; // a divided bill tells how much of the whole it has

    uint8_t DocumentVat = NoVat;
    // Comes from the heading and is needed by the split record to work out which part of the table
    // this is.
    uint16_t Track = 0;
    // Parts is 0 for an undivided bill, so it must be tested before it is used as a divisor.
    uint8_t Parts = 0, PartsClosed = 0;
    bool IsPart = false;
    int32_t Tips = 0;
    // What the document total has beyond the sums listed by tax rate. It is 64 bits wide and may
    // be negative for a while, so document and tax records can come in either order.
    int64_t WithoutTax = 0;
    JournalStamp Made{};

    // The waiter of the latest round, kept for the voids that follow it; 0 once an ordinary sale
    // has come in between.
    uint16_t VoidedBy = 0;
    uint32_t VoidedAt = 0; // yymmddhhmm
    bool VoidedAfterNote = false;

    // HasRows decides whether Finish puts a Rows element around the lines. CardIsOpen means that
    // the header holds a Card element which a card payment still has to end.
    bool HasRows = true, CardIsOpen = false, HasSales = false;
    bool IsCorrection = false, PaysAccount = false;
};

// Gives all record types the same signature, so that the table below can hold them; the type R
// selects the Take overload.
template<class R> void Run(TransactionWriter& writer, const JournalRecord& record) { writer.Take(As<R>(record)); }

struct RecordWriter {
    std::string_view Kinds;
    void (*Run)(TransactionWriter&, const JournalRecord&);
};
// Each character of Kinds is one record kind, and upper and lower case differ: K is a voucher, k a
// list of open bills. A kind must stand beside the type its record is read as, and in one entry
// only, since the first match is taken.
constexpr RecordWriter Writers[] = {
    {"$", Run<JournalTail>},
    {"BT", Run<JournalHeading>},
    {"b", Run<JournalSplit>},
    {"J\x81", Run<JournalRound>},
    {"AaQRrqS+-HhMmNnPZX", Run<JournalRow>},
    {"=", Run<JournalRowExtension>},
    {"K", Run<JournalVoucher>},
    {"L", Run<JournalPromotion>},
    {"F", Run<JournalFreeText>},
    {"Y", Run<JournalCovers>},
    {"W", Run<JournalShare>},
    {"C", Run<JournalCustomer>},
    {"D", Run<JournalDocument>},
    {"V", Run<JournalVat>},
    {"w", Run<JournalWaiterVoids>},
    {"l", Run<JournalHotelCharge>},
    {"G", Run<JournalAccountOperation>},
    {"O", Run<JournalAttendance>},
    {"Iz", Run<JournalCardCharge>},
    {"k", Run<JournalOpenBillList>},
    {"p", Run<JournalPaymentList>},
    {"c", Run<JournalCashMovement>},
    {"t", Run<JournalOpenBill>},
};

// A record that does not change the row before it ends that row first. Kinds without an entry in
// the table do nothing more than that.
void TransactionWriter::Write(const JournalRecord& record) {
    constexpr std::string_view changes = "+-HLMNhmn"; // of the row before them
    const char kind = static_cast<char>(record.Kind);
    const bool changesRow = changes.find(kind) != changes.npos;
    if (!changesRow) CloseRow();
    // Looks at the open element before the writer runs. A change counts only while a row is open,
    // so the extension that opens a sale must come before the sale's changes.
    HasChanges |= changesRow && !OpenElement.empty() && OpenElement != "Subtotal";
    const auto writer =
        std::ranges::find_if(Writers, [&](const RecordWriter& w) { return w.Kinds.find(kind) != w.Kinds.npos; });
    if (writer != std::end(Writers)) writer->Run(*this, record);
}

void TransactionWriter::OpenRow(const char* element, const std::string& attributes) {
    Lines += std::string("<qnd:") + element + attributes + ">\n";
    OpenElement = element;
}

// Writes the collected changes in a fixed order, whatever their order in the journal, and empties
// the lists for the next row. Without an open row it does nothing, so it may be called repeatedly.
void TransactionWriter::CloseRow() {
    if (OpenElement.empty()) return;
    if (HasChanges) Lines += "<qnd:Rows>\n";
    for (std::string* list : {&Modifiers, &Variations, &Discounts, &Charges, &Promotions}) {
        Lines += *list;
        list->clear();
    }
    if (HasChanges) Lines += "</qnd:Rows>\n";
    Lines += "</qnd:" + OpenElement + ">\n";
    OpenElement.clear();
    HasChanges = false;
}

// Sets the values that later records rely on: the tax override for VatOf, the track for the split
// and the closed parts for Finish.
void TransactionWriter::Take(const JournalHeading& record) {
    Context.Refer(XmlTable::Waiters, record.Waiter);
    Made = record.Closed;
    // A date of 0 means that no document has been seen yet, so the first heading with a date keeps
    // its stamp for the whole export.
    if (!Context.FirstDocument.Date) Context.FirstDocument = Made;
    DocumentVat = record.VatOverride;
    Track = record.Track;
    PartsClosed = record.PartsClosed;
    const bool isTable = IsTableNumber(Track);
    // TrackIndex counts from 1. A track that is not a table gets number 0, and a part of a divided
    // table is given the number of its table.
    Header = GlobalCounter() + MadeAt(Made.Date, Made.Time) + Number("WaiterIndex", record.Waiter) +
             Number("TrackIndex", record.TrackKind + 1u) + Number("TrackNumber", isTable ? TableOfPart(Track) : 0u);
}

void TransactionWriter::Take(const JournalSplit& record) {
    // PartOf needs the track, so the heading must have been taken before.
    Cut = Print("<qnd:Cut qnd:Uid=\"|i\">|i</qnd:Cut>|N", {record.SplitId, PartOf(Track)});
    Parts = record.Parts;
    IsPart = record.IsCopy;
}

// Writes nothing itself. It keeps who voided, when, and whether after the note, for the void rows
// that follow.
void TransactionWriter::Take(const JournalRound& record) {
    constexpr uint8_t afterNote = 2;
    Context.Refer(XmlTable::Waiters, record.Waiter);
    VoidedBy = record.Waiter;
    VoidedAt = record.Time;
    VoidedAfterNote = record.Mark & afterNote;
}

// Several kinds share this record layout. Those not named in the switch are sales, taken back or
// not, of items or groups.
void TransactionWriter::Take(const JournalRow& record) {
    switch (static_cast<char>(record.Kind)) {
    case 'S': return TakeSubtotal(record);
    case '+':
    case '-': return TakeAdjustment(record);
    case 'H':
    case 'h': return TakeVariation(record);
    case 'M':
    case 'm':
        Context.Refer(XmlTable::Modifiers, record.Index);
        Modifiers += "<qnd:Modifier>\n" + Tab(Number("Index", record.Index)) + Tab(Amount("Amount", record.Amount)) +
                     "</qnd:Modifier>\n";
        return;
    case 'N':
    case 'n':
        Context.Refer(XmlTable::Modifiers, record.Index);
        // The weight is put in front of what is already collected, so it precedes the modifiers
        // even if its record comes after theirs.
        Modifiers = "<qnd:Weight>\n" + Tab(Number("Index", record.Index)) +
                    Element("weight", Print("|f", {record.Quantity})) + "</qnd:Weight>\n" + Modifiers;
        return;
    case 'P':
    case 'Z': return TakePayment(record);
    case 'X':
        Context.Refer(XmlTable::Cards, record.Index);
        Footer += Number("FidelityCardIndex", record.Index);
        return;
    default: return TakeSale(record);
    }
}

// Prepares the texts of a sale but writes no row yet, because the row's state (refund, waste, void
// or final) is known only from the extension record.
void TransactionWriter::TakeSale(const JournalRow& record) {
    constexpr std::string_view items = "AaQ", voids = "aQrq";
    const char kind = static_cast<char>(record.Kind);
    const bool isItem = items.find(kind) != items.npos, isVoid = voids.find(kind) != voids.npos;
    Context.Refer(isItem ? XmlTable::Items : XmlTable::Groups, record.Index);
    SaleKind = isItem ? (isVoid ? JournalKind::TakenBackItem : JournalKind::Item)
                      : (isVoid ? JournalKind::TakenBackDepartment : JournalKind::Department);
    // An ordinary sale ends the run of voids, so the waiter of the round must not be credited with
    // later ones.
    if (!isVoid) VoidedBy = 0;
    // Opened before the first sale and closed by Finish after all lines, so lines added in between
    // also stand inside SaleRows.
    if (!HasSales) Lines += "<qnd:SaleRows>\n";
    HasSales = true;

    const uint32_t quantity = record.Quantity;
    // The quantity is made signed, as an unsigned divisor would turn a negative amount into a huge
    // number. The division drops the remainder: 1000 for 3 gives 333, and Price still has the full
    // 1000. Quantities 0 and 1 take the amount as it is.
    const int32_t unit = quantity > 1 ? record.Amount / static_cast<int32_t>(quantity) : +record.Amount;
    const std::string index = Tab(Number("Index", record.Index));
    const std::string prices = Tab(Amount("UnitPrice", unit)) + Tab(Amount("Price", record.Amount));
    // On a copy of a divided bill, a quantity that the parts divide evenly is written as 0: with 4
    // parts, 8 becomes 0 while 6 stays 6. The test of Parts comes first to avoid a division by
    // zero.
    const bool isShared = Parts && IsPart && quantity % Parts == 0;
    Quantities = index + Tab(Number("Qta", isShared ? 0 : quantity)) + prices;
    // The form for a row with an extra selection: quantity 0, followed by the real quantity along
    // with the number of parts. An undivided bill has the same text in both forms.
    SharedQuantities = !Parts
                           ? Quantities
                           : index + Tab(Number("Qta", 0)) +
                                 Print("\t<qnd:QtaCut qnd:TotQta=\"|i\">|l</qnd:QtaCut>|N", {Parts, quantity}) + prices;
    SaleBody.clear();
    // A row without a tax code gets no TaxIndex, even when the document has an override.
    if (record.Vat != NoVat) SaleBody += Tab(Number("TaxIndex", VatOf(record.Vat) + 1u));
    if (record.SecondTotal) SaleBody += "\t<qnd:IsOffer/>\n";
    // If the round named no waiter, the extension record adds its own instead, so that the row
    // does not name two.
    if (isVoid && VoidedBy) SaleBody += Tab(Number("WaiterIndex", VoidedBy));
}

// Completes the sale prepared by TakeSale and opens its element. The cases are tested in order: a
// refund reason wins over an unpaid one, and both win over a plain void.
void TransactionWriter::Take(const JournalRowExtension& record) {
    Context.Refer(XmlTable::Waiters, record.Waiter);
    // Without a waiting sale there is nothing to write, though the waiter has already been noted
    // as referenced.
    if (SaleKind == JournalKind{}) return;
    if (!VoidedBy) SaleBody += Tab(Number("WaiterIndex", record.Waiter));
    std::string voidedAt;
    if (record.RefundReason) {
        OpenRow("Plu", Print(" qnd:PluRowState=\"Refund\" qnd:StockUpdate=\"|s\"",
                             {TrueOrFalse(UpdatesStock(record.RefundReason))}));
        SaleBody += Tab(Number("RefundModeIndex", record.RefundReason));
    } else if (record.Unpaid) {
        OpenRow("Plu", " qnd:PluRowState=\"Waste\"");
        SaleBody += Tab(Number("WasteModeIndex", record.Unpaid));
    } else if (SaleKind == JournalKind::TakenBackItem) {
        OpenRow("Plu",
                Print(" qnd:PluRowState=\"Void\" qnd:VoidType=\"|s\" qnd:VoidCause=\"|i\" qnd:StockUpdate=\"|s\"",
                      {VoidedAfterNote ? "AfterNote" : "BeforeNote", record.VoidReason,
                       TrueOrFalse(UpdatesStock(record.VoidReason))}));
        // The stamp is split by decimal places: 2403151830 gives the date 240315 and the time
        // 1830.
        if (VoidedAt)
            voidedAt = DateOf("DoneAtYyyyMmDd", VoidedAt / 10000) + Tab(MinuteOf("DoneAtHhMmSs", VoidedAt % 10000));
    } else {
        const bool isVoid = SaleKind == JournalKind::TakenBackDepartment;
        OpenRow(SaleKind == JournalKind::Item ? "Plu" : "GroupSale",
                Print(" qnd:PluRowState=\"|s\"", {isVoid ? "Void" : "Finalize"}));
    }
    // The last four digits are read as hours and minutes: 130 gives 1 * 60 + 30 = 90 minutes.
    // Higher digits are cut off by the remainder.
    if (record.Timed) SaleBody += Tab(Number("Minutes", record.Sequence / 100 % 100 * 60 + record.Sequence % 100));
    // Must follow OpenRow, which writes the start of the element. A copy of a part uses the plain
    // quantities even with an extra selection.
    Lines += voidedAt + (record.ExtraSelection == 0 || IsPart ? Quantities : SharedQuantities) + SaleBody;
    // Marks the sale as written, so that another extension record cannot write it again.
    SaleKind = {};
}

void TransactionWriter::TakeSubtotal(const JournalRow& record) {
    OpenRow("Subtotal", "");
    Lines += Tab(Amount("Amount", record.Amount)) + "\t";
}

// Collects a discount or surcharge for the open row. Discounts change sign, so -250 in the journal
// is exported as 250.
void TransactionWriter::TakeAdjustment(const JournalRow& record) {
    constexpr uint16_t fidelity = 99, promotion = 10; // their records
    constexpr uint32_t coupon = 0xFFFE;
    const bool adds = record.Kind == JournalKind::Surcharge;
    uint16_t index = record.Index;
    // The two built-in kinds of discount have no record under their own index, so they are mapped
    // to one before the reference is noted; otherwise the export would name a wrong record.
    if (!adds && index == BillItem::Discount) index = fidelity;
    if (!adds && index == BillItem::PercentDiscount) index = promotion;
    Context.Refer(XmlTable::Discounts, index);
    const std::string name = !adds ? "Discount" : record.Quantity == coupon ? "Coupon" : "Charge";
    (adds ? Charges : Discounts) += "<qnd:" + name + ">\n" + Tab(Number("Index", index)) +
                                    Tab(Amount("Amount", adds ? +record.Amount : -record.Amount)) + "</qnd:" + name +
                                    ">\n";
}

// In this record the quantity is not a count but the number of the modifier, and the index is that
// of the condiment.
void TransactionWriter::TakeVariation(const JournalRow& record) {
    Context.Refer(XmlTable::Modifiers, static_cast<uint16_t>(record.Quantity));
    Context.Refer(XmlTable::Condiments, record.Index);
    Variations += "<qnd:Variation>\n" + Tab(Number("ModifierIndex", record.Quantity)) + "\t<qnd:Condiment>\n" +
                  Tab(Number("Index", record.Index)) + Tab(Amount("Amount", record.Amount)) +
                  "\t</qnd:Condiment>\n</qnd:Variation>\n";
}

void TransactionWriter::Take(const JournalPromotion& record) {
    Context.Refer(XmlTable::Promotions, record.Promotion);
    Promotions += "<qnd:Promo>\n" + Tab(Number("Index", record.Promotion)) + Tab(Amount("Amount", -record.Amount)) +
                  "</qnd:Promo>\n";
}

void TransactionWriter::Take(const JournalFreeText& record) {
    Lines += "<qnd:Fix>\n" + Tab(Number("Index", record.Record)) + Tab(Number("Qta", record.Quantity)) +
             Tab(Amount("Price", record.Amount)) + Tab(Number("TaxIndex", VatOf(record.Vat) + 1u)) + "</qnd:Fix>\n";
}

void TransactionWriter::Take(const JournalCovers& record) {
    Context.Refer(XmlTable::Discounts, record.Index);
    constexpr int unused = 8; // of 32 bits, above the 24 of the signed amount
    // Shifting up and back copies the sign bit into the upper byte: 0xFFFF9C becomes -100 instead
    // of 16777116.
    const int32_t price = static_cast<int32_t>(record.Amount << unused) >> unused;
    const std::string tax = Tab(Number("TaxIndex", VatOf(record.Vat) + 1u));
    const std::string offer = record.SecondTotal ? "\t<qnd:IsOffer/>\n" : "";
    Covers += "<qnd:Cover>\n" + Tab(Number("Index", record.Index));
    // With an extra selection the count goes into QtaCut and the price is kept. Otherwise a copy
    // of a part shows the price as 0.
    if (record.ExtraSelection) {
        Covers += Tab(Number("Qta", 0)) +
                  Print("\t<qnd:QtaCut qnd:TotQta=\"|i\">|l</qnd:QtaCut>|N", {Parts, record.Quantity}) +
                  Tab(Amount("Price", price)) + tax + "\t" + offer;
    } else {
        Covers += Tab(Number("Qta", record.Quantity)) + Tab(Amount("Price", IsPart ? 0 : price)) + tax + offer;
    }
    Covers += "</qnd:Cover>\n";
}

// The payment is noted as referenced even when the amount is 0 and no element is written.
void TransactionWriter::Take(const JournalVoucher& record) {
    Context.Refer(XmlTable::Payments, record.Index);
    if (!record.Amount) return;
    Payments += "<qnd:Paym qnd:Type=\"TicketLunch\">\n" + Tab(Number("Index", record.Index)) +
                Tab(Number("Qta", record.Quantity)) + Tab(Amount("Amount", record.Amount)) + "</qnd:Paym>\n";
}

// The order matters: account and coupon are recognised by number before the record is looked at,
// and Gift counts only for a payment that is cash.
const char* TypeOfPayment(const CPaymentCursor& payment) {
    if (payment.Number == PaymentAccount) return "CustomerAccount";
    if (payment.Number == PaymentCoupon) return "Coupon";
    if (!payment.Record.IsCash) return "Other";
    return payment.Record.Gift ? "RefundGame" : "Cash";
}

void TransactionWriter::TakePayment(const JournalRow& record) {
    const bool byCard = record.Kind == JournalKind::CardPayment;
    // A card payment has the card in its index, so the payment itself is referenced under the
    // fixed number PaymentCard.
    Context.Refer(XmlTable::Payments, byCard ? +PaymentCard : +record.Index);
    if (byCard) Context.Refer(XmlTable::Cards, record.Index);
    // Payments of 0 are left out, except when a Card element is open, since that element still
    // needs its end.
    if (!record.Amount && !CardIsOpen) return;
    const std::string card = Tab(Number("CardIndex", record.Index)), amount = Tab(Amount("Amount", record.Amount));
    // Ends the Card element begun in the header. Rows must be off here, because its start would
    // fall inside the card and its end after it, and the elements would overlap.
    if (byCard && CardIsOpen) {
        Payments += card + amount + "</qnd:Card>\n";
        CardIsOpen = HasRows = false;
        return;
    }
    if (byCard) {
        Payments +=
            "<qnd:Paym qnd:Type=\"CashLess\">\n" + Tab(Number("Index", PaymentCard)) + card + amount + "</qnd:Paym>\n";
        return;
    }
    CPaymentCursor payment;
    payment.Read(record.Index);
    // TypeOfPayment goes by the number first, so it is set from the row whatever Read leaves
    // there.
    payment.Number = record.Index;
    // Stays set once one payment has gone to the account; Finish then reports an account operation
    // as a refund.
    PaysAccount |= record.Index == PaymentAccount;
    Payments += Print("<qnd:Paym qnd:Type=\"|s\">|N", {TypeOfPayment(payment)}) + Tab(Number("Index", record.Index)) +
                (payment.Record.Price ? Tab(Number("Qta", record.Quantity)) : "") + amount + "</qnd:Paym>\n";
}

// With a menu item the record is a bonus for that item, and Second is its amount. Without one it
// is the waiter's total, where amounts of 0 are left out.
void TransactionWriter::Take(const JournalShare& record) {
    if (record.MenuItem) {
        Bonuses += "<qnd:PluBonus>\n" + Tab(Number("WaiterIndex", record.Waiter)) +
                   Tab(Number("PluIndex", record.MenuItem)) + Tab(Number("Qta", record.MenuCount)) +
                   Tab(Element("Perc", Print("|f", {record.MenuShare * 10}))) + Tab(Amount("Amount", record.Second)) +
                   "</qnd:PluBonus>\n";
        return;
    }
    Bonuses += "<qnd:WaiterBonus>\n" + Tab(Number("Index", record.Waiter)) +
               (record.First ? Tab(Amount("Amount", record.First)) : "") +
               (record.Second ? Tab(Amount("AmountPlu", record.Second)) : "") + "</qnd:WaiterBonus>\n";
}

void TransactionWriter::Take(const JournalCustomer& record) {
    Context.Refer(XmlTable::Customers, record.Customer);
    Footer += Number("CustomerIndex", record.Customer);
    if (record.Text[0]) Footer += Escaped("EmployeeCode", Text(record.Text).View());
}

void TransactionWriter::Take(const JournalDocument& record) {
    Context.Refer(XmlTable::Documents, record.Type);
    Footer += Number("PosId", record.Terminal);
    if (record.Type) Footer += Number("DocIndex", record.Type) + Number("DocCounter", record.Number);
    Footer += Amount("TotalTaxIncluded", record.Total);
    // The tax record subtracts what is taxed. With a total of 12700, net 10000 and tax 2200, 500
    // remains and Finish writes it as TotalNoTax.
    WithoutTax += record.Total;
}

void TransactionWriter::Take(const JournalVat& record) {
    for (const JournalVatEntry& entry : record.Entries) {
        // Entries without a net amount are unused places in the record; they produce no element
        // and do not change the remainder.
        if (!entry.Net) continue;
        Taxes += "<qnd:Tax>\n" + Tab(Number("TaxIndex", entry.Code + 1u)) + Tab(Amount("TaxAmount", +entry.Vat)) +
                 Tab(Amount("TaxableAmount", entry.Net)) + "</qnd:Tax>\n";
        WithoutTax -= int64_t{entry.Net} + entry.Vat;
    }
}

void TransactionWriter::Take(const JournalWaiterVoids& record) {
    // The first record opens the list and Finish closes it, but only if the text is not empty by
    // then.
    if (Voids.empty()) Voids = "<qnd:QuickErase>\n";
    Voids += "\t<qnd:QuickEraseItem>\n\t" + Tab(Number("WaiterIndex", record.Waiter)) + "\t" +
             Tab(Number("Qta", record.Quantity)) + "\t" + Tab(Amount("Amount", record.Amount)) +
             "\t</qnd:QuickEraseItem>\n";
}

void TransactionWriter::Take(const JournalHotelCharge& record) {
    Hotel = "<qnd:HotelChargeRef>\n" + Tab(Number("ChargeUid", record.Number)) +
            Tab(Escaped("ChargeTo", Text(record.Room).View())) + "</qnd:HotelChargeRef>\n";
}

void TransactionWriter::Take(const JournalAccountOperation& record) {
    Context.Refer(XmlTable::Waiters, record.Operator);
    // A balance of 0 records the customer in the context as one whose account did not move.
    if (!record.Balance) Context.UnchangedAccounts.insert(record.Customer);
    Header = GlobalCounter() + MadeAt(record.Date, record.Time) + Number("WaiterIndex", record.Operator) +
             Amount("Total", record.Balance);
    HasRows = false;
    IsCorrection = record.Direction;
}

void TransactionWriter::Take(const JournalAttendance& record) {
    Context.Refer(XmlTable::Waiters, record.Waiter);
    // The whole element is built in the header, as there are no lines to go with it; hence no Rows
    // either.
    Header = Print("<qnd:Item qnd:LogMode=\"|s\">|N", {record.Arrived ? "LogOn" : "LogOff"}) + Tab(GlobalCounter()) +
             Tab(DateOf("MakeAtYyyyMmDd", record.Date)) + Tab(MinuteOf("MakeAtHhMmSs", record.Time)) +
             Tab(Number("WaiterIndex", record.Waiter)) + "</qnd:Item>\n";
    HasRows = false;
}

void TransactionWriter::Take(const JournalCardCharge& record) {
    Context.Refer(XmlTable::Customers, record.Customer);
    Context.Refer(XmlTable::Waiters, record.Operator);
    const bool isReload = record.Kind == JournalKind::CardReload;
    // The Card element is left open on purpose: the card number and paid amount come from the card
    // payment, which also ends it.
    Header = Print("<qnd:Card qnd:Operation=\"|s\">|N", {isReload ? "Recharge" : "Create"}) + Tab(GlobalCounter()) +
             Tab(DateOf("MakeAtYyyyMmDd", record.Date)) + Tab(MinuteOf("MakeAtHhMmSs", record.Time)) +
             Tab(Amount("TotalAmount", static_cast<int32_t>(record.Amount))) +
             Tab(Number("WaiterIndex", record.Operator));
    CardIsOpen = true;
}

// Rows stay on for this list, so the open bills added to Lines stand inside a Rows element.
void TransactionWriter::Take(const JournalOpenBillList& record) {
    Header = GlobalCounter() + DateOf("MakeAtYyyyMmDd", record.Date) + SecondOf("MakeAtHhMmSs", record.Time) +
             Number("WaiterIndex", record.Waiter);
}

void TransactionWriter::Take(const JournalPaymentList& record) {
    Header = GlobalCounter() + Tab(DateOf("MakeAtYyyyMmDd", record.Date)) + Tab(MinuteOf("MakeAtHhMmSs", record.Time)) +
             Tab(Number("WaiterIndex", record.Waiter));
    HasRows = false;
}

void TransactionWriter::Take(const JournalCashMovement& record) {
    Context.Refer(XmlTable::Waiters, record.Code);
    Lines += "<qnd:Item>\n" + Tab(Number("PosId", record.Terminal)) + Tab(Number("WaiterIndex", record.Code)) +
             Tab(DateOf("MakeAtYyyyMmDd", record.Date)) + Tab(SecondOf("MakeAtHhMmSs", record.Time)) +
             Tab(Amount("Amount", record.Amount)) + Tab(Number("Type", record.Type)) + "</qnd:Item>\n";
    HasRows = false;
}

void TransactionWriter::Take(const JournalOpenBill& record) {
    const bool isWaiting = IsWaitingSale(record.Track); // the counter sale of a waiter
    Lines += "<qnd:Item>\n" + Tab(Number("WaiterIndex", record.Waiter)) +
             Tab(Number("TrackIndex", record.TrackKind + 1u)) +
             Tab(Number("TrackNumber", isWaiting ? 0xFFFFu - record.Track : +record.Track)) +
             Tab(DateOf("MakeAtYyyyMmDd", record.Date)) + Tab(SecondOf("MakeAtHhMmSs", record.Time)) +
             Tab(Amount("Total", record.Total)) + "</qnd:Item>\n";
}

// What the closing record and the sums tell; which of it depends on what the transaction is about.
std::string TransactionWriter::Summary(const JournalClosing& closing) const {
    const auto change = static_cast<int32_t>(closing.Change);
    // An empty text when nothing is left over; the list of open bills writes its Rest even when it
    // is 0.
    const std::string rest = change ? Amount("Rest", change) : "";
    switch (static_cast<JournalEvent>(closing.Event)) {
    case JournalEvent::Bill:
    case JournalEvent::FollowUp:
    case JournalEvent::SettledCopy:
    case JournalEvent::OfferedBill:
    case JournalEvent::HotelCharge:
    case JournalEvent::SettledBill:
        return Element("CommissionTaxExcluded", TrueOrFalse(Setup().NoTaxOnCommissions)) + Hotel + Taxes + rest;
    case JournalEvent::CancelledBill:
        return (closing.VoidReason ? Number("EraseCause", closing.VoidReason) : "") +
               Element("MovedTo", TrueOrFalse(closing.Moved)) + Taxes + rest;
    case JournalEvent::SpecialBill:
    // These events get none of the sums, even if tax or hotel records were collected.
    case JournalEvent::SelfOfferedBill: return "";
    case JournalEvent::OpenBills: return Taxes + Amount("Rest", change);
    default: return Hotel + Taxes + rest;
    }
}

// Joins the fragments and must be the last call, since it also clears and extends them. Elements
// opened by Take methods, such as SaleRows and QuickErase, are ended here.
XmlTransaction TransactionWriter::Finish(const JournalClosing& closing) {
    using enum JournalEvent;
    // A row may still be open, and its collected changes must reach Lines before the text is
    // joined.
    CloseRow();
    const auto event = static_cast<JournalEvent>(closing.Event);
    const bool isFinal = event == Bill || event == FollowUp || event == SettledCopy || event == OfferedBill ||
                         event == JournalEvent::HotelCharge || event == SettledBill;
    if (isFinal && !Context.FirstFinalised.Date) Context.FirstFinalised = Made;
    if (isFinal || event == CancelledBill || event == SpecialBill) {
        // If the journal does not tell when the bill was opened, the date and time of the export
        // are used, so exporting again can give a different text.
        const bool isKnown = closing.Opened.Date != 0;
        Header += DateOf("CreateAtYyyyMmDd", isKnown ? +closing.Opened.Date : Date_TodayYYMMDD()) +
                  MinuteOf("CreateAtHhMmSs", isKnown ? +closing.Opened.Time : static_cast<uint32_t>(Time_NowHHMM()));
    }
    if (event == SettledBill) Voids.clear();                      // the copy with its items has them
    if (event == SettledBill && PartsClosed > 1) Bonuses.clear(); // waiters earn once by what its guests share
    // Zero or less means that the taxed sums cover the total, and the element is left out.
    if (WithoutTax > 0) Footer += Amount("TotalNoTax", static_cast<int32_t>(WithoutTax));

    XmlTransaction result{event};
    result.HasSales = HasSales;
    std::string& text = result.Text;
    text = Header + Cut + Footer + Summary(closing);
    if (Tips) text += Amount("TipsAmount", Tips);
    if (closing.SlipChange)
        text += Print("<qnd:CouponAmount qnd:Coupon=\"|i\">|E</qnd:CouponAmount>|N",
                      {closing.ChangeAsSlip ? 0 : 1, closing.SlipChange});
    if (!Voids.empty()) text += Voids + "</qnd:QuickErase>\n";
    if (HasRows) text += "<qnd:Rows>\n";
    text += Covers + Lines;
    if (HasSales) text += "</qnd:SaleRows>\n";
    text += Payments + Bonuses;
    if (HasRows) text += "</qnd:Rows>\n";

    using Account = XmlTransaction::Account;
    // Set for account operations only. A payment to the account decides first, then the direction
    // kept from the record; what remains is an ordinary payment.
    if (event == AccountOperation)
        result.Operation = PaysAccount ? Account::Refund : IsCorrection ? Account::Correction : Account::Payment;
    return result;
}

} // namespace

// The transaction must not be empty and must end with its closing record, since the last record is
// read as one. That record also passes through Write before Finish uses it.
XmlTransaction GfeXml_ReadTransaction(GfeExportContext& context, std::span<const JournalRecord> transaction) {
    TransactionWriter writer(context);
    for (const JournalRecord& record : transaction) writer.Write(record);
    return writer.Finish(As<JournalClosing>(transaction.back()));
}
