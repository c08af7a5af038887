/*
 * Describes the rights of a waiter twice: as rows for an edit panel and as lines of text for
 * paper. WaiterRights_AddFields joins four groups of rows, many of them bound to a few bits inside
 * a packed member of WaiterRecord. Waiter_PrintSettings turns a chosen part of the record into
 * labelled lines, which Waiters_PrintSettings collects on one slip. Form and paper share the lists
 * for report mode and system access, so both show the same names for a stored value.
 */
#include "setup/people/WaiterRightFields.h"
#include "core/DateTime.h"
#include "customers/Slip.h"
#include "data/records/Printers.h"
#include "data/system/Dictionary.h"
#include "data/system/SystemData.h"

namespace {

using Rights = WaiterRecord;
using Rows = std::vector<Field>;
// Eight slots of 4 bits fill 32 bits, and eight of 3 bits take 24. A higher number of slots needs
// wider members in the record.
constexpr int MenuSlots = 8, Terminals = 31;

// The order of the names decides what a stored value means, so a new mode belongs at the end.
OptionList ReportModes() {
    return OptionList::Rows(Dizionario, {"NO Report", "Waiter-Report", "X-Report", "Z-Report"});
}

OptionList AccessLevels() {
    return OptionList::Rows(Dizionario, {"Full", "Extended Programming", "Simplify Programming", "Nothing"});
}

// The value is the till's own number, with 0 for all of them: 5 is shown as POS #5.
OptionList DrawerTills() {
    std::vector<Option> tills{{0, Word("ALL")}};
    for (uint32_t n = 1; n <= Terminals; n++) tills.push_back({n, {"POS #|i", {n}}});
    return OptionList::Of(tills);
}

// Builds the rows in the order in which they appear. The handheld flag is locked by a rule from
// the caller; for the first waiter, Waiter_Store sets it again whatever the form says.
Rows SalesRights(const WaiterRightRules& rules) {
    const auto drawers =
        OptionList::Rows(Dizionario, {"NONE", "DK #1 only on Finalize", "DK #1", "DK #2 only on Finalize", "DK #2"});
    return {
        Field::Flag("All Tables", FIELD(Rights, AllTables)),
        Field::Flag("Manager", FIELD(Rights, Manager)),
        Field::Flag("Practice Sales Only", FIELD(Rights, Training)),
        Field::Flag("VOID/Refund", FIELD(Rights, VoidRefund)),
        Field::Flag("Change PriceList", FIELD(Rights, ChangePriceList)),
        Field::Flag("Finalize", FIELD(Rights, Finalize)),
        Field::Number("Time Keeping", FIELD(Rights, MaxWorkingHours)),
        Field::Flag("Reservation", FIELD(Rights, Reservation)),
        Field::Flag("Discount/Surcharge", FIELD(Rights, DiscountSurcharge)),
        Field::Flag("% on sale", FIELD(Rights, PercentOnSale)),
        Field::Flag("Photo", FIELD(Rights, Photo)),
        Field::Choice("XZ Report Mode", FIELD(Rights, XZReportMode), ReportModes()),
        Field::Flag("Drawer Declaration", FIELD(Rights, DrawerDeclaration)),
        Field::Flag("Create Customer", FIELD(Rights, CreateCustomer)),
        Field::Flag("Change Price", FIELD(Rights, ChangePrice)),
        Field::Flag("Send to PIKO", FIELD(Rights, SendToHandhelds)).EditableIf(rules.MayLeaveHandhelds),
        Field::Percent("Commission %", FIELD(Rights, Commission)),
        Field::Choice("Sys Access Rules", FIELD(Rights, SystemAccess), AccessLevels()),
        Field::Choice("DK Mode", FIELD(Rights, DrawerMode), drawers),
        Field::Choice("DK on POS", FIELD(Rights, DrawerTerminal), DrawerTills()),
        Field::Flag("Self-Consume", FIELD(Rights, SelfConsume)),
        Field::Flag("Offer", FIELD(Rights, Offer)),
        Field::Flag("Refund", FIELD(Rights, Refund)),
        Field::Flag("Equal parts, meal notes", FIELD(Rights, CompleteMenu)),
    };
}

Rows ReportRights() {
    constexpr const char* sections[] = {"Plu",
                                        "Operators-detail",
                                        "Operators",
                                        "Documents",
                                        "Payments",
                                        "Tickets lunch",
                                        "Discount/charge/cover",
                                        "Customer account",
                                        "Stock",
                                        "Vat",
                                        "Condiments",
                                        "Financial",
                                        "Plu-offer",
                                        "Min. stock",
                                        "Plu-Refund",
                                        "Statistic"};
    const auto locks = OptionList::Rows(Dizionario, {"Free", "Lock to OFF", "Lock to ON"});
    // Covers the first four bytes of ReportMask. Sixteen sections of two bits fill them exactly,
    // so a seventeenth would need another range.
    const BitField firstHalf{offsetof(Rights, ReportMask), sizeof(uint32_t), 0, 0xFFFFFFFF};
    Rows rows;
    // The position in the array picks the pair of bits: Plu is pair 0, Operators is pair 2.
    // Reordering the sections would give the stored locks to other reports. Each pair holds 0 for
    // free, 1 for locked off or 2 for locked on.
    for (int i = 0; const char* section : sections) {
        const Stringx label("|t-|t", {Dict_Text({Diz_WaiterReportRule, section}), Word("Report")});
        rows.push_back(Field::Choice(label, Field_Bits(firstHalf, i++, 2), locks));
    }
    return rows;
}

// Three runs of rows: the menu in each slot, a flag for each track kind that has a name, and the
// first track for each menu slot. Labels count from 1 while the bit groups count from 0, so slot 0
// is shown as number 1.
Rows MenusAndTracks() {
    const auto menus = OptionList::Menus("NONE"), tracks = OptionList::Tracks("NONE");
    const auto numbered = [](const char* label, int n) { return Stringx("|t|i", {Word(label), n}); };
    Rows rows;
    for (int i = 0; i < MenuSlots; i++)
        rows.push_back(Field::Choice(numbered("Menu' #", i + 1), Field_Bits(FIELD(Rights, MenuSlots), i, 4), menus));
    for (int i = 0; i < TrackKinds; i++) {
        // Value 0 in the list is NONE, so kind i is named by value i + 1. A kind without a name
        // gets no row, but the others keep their bits: if i = 1 is skipped, i = 2 still uses bit
        // 2.
        const Stringx name = tracks.NameOf(static_cast<uint32_t>(i + 1));
        if (!name.IsEmpty()) rows.push_back(Field::Flag(name, Field_Bits(FIELD(Rights, TrackKinds), i)));
    }
    for (int i = 0; i < MenuSlots; i++) {
        // Three bits hold values up to 7, NONE included. A longer list of tracks wouldn't fit.
        const BitField first = Field_Bits(FIELD(Rights, FirstTracks), i, 3);
        rows.push_back(Field::Choice(numbered("1st Track x Menu' #", i + 1), first, tracks));
    }
    return rows;
}

Rows OtherRights() {
    Rows rows{
        Field::Flag("Last Bill View", FIELD(Rights, LastBillView)),
        Field::Flag("Track Preview", FIELD(Rights, TrackPreview)),
        Field::Flag("Cash In/Cash Out", FIELD(Rights, CashInOut)),
        Field::Flag("Stock Editing", FIELD(Rights, StockEditing)),
        Field::Flag("Locked on bill", FIELD(Rights, LockedOnBill)),
        Field::Flag("ZReport-Only Daily", FIELD(Rights, ZReportOnlyDaily)),
        Field::Flag("LastBill Recovery", FIELD(Rights, LastBillRecovery)),
        Field::Flag("Change Table Owner", FIELD(Rights, ChangeTableOwner)),
    };
    TableCursor<PrinterRecord> printer;
    for (uint16_t n = 1; n <= KitchenPrinters; n++) {
        // Printer n has bit n - 1. One without a record still gets its row, as KP 3 for instance,
        // so that its bit can be set before the printer is programmed.
        const Stringx name = printer.Read(n) ? Record_Name(printer.Record) : Stringx("KP |i", {n});
        rows.push_back(Field::Flag(name, Field_Bits(FIELD(Rights, PrinterMask), n - 1)));
    }
    return rows;
}

} // namespace

// The order of the groups is the order on the panel. Each row is copied because the groups in the
// braced list are const. The condition for showing is added to all rows here, so a new row in a
// group gets it without further work.
void WaiterRights_AddFields(CFieldPanel& panel, const WaiterRightRules& rules) {
    for (const Rows& rows : {SalesRights(rules), ReportRights(), MenusAndTracks(), OtherRights()})
        for (Field row : rows) panel.AddField(Dizionario, row.ShownIf(rules.AreShown));
}

// Takes the waiter from the cursor, as both his number and his record are printed. The key and the
// handheld password appear as three stars, so their values don't get onto paper. The labels are
// dictionary keys and must match the entries there. A right that is added to the form isn't
// printed until it gets a row here too.
std::vector<Stringx> Waiter_PrintSettings(const CWaiterCursor& waiter) {
    const WaiterRecord& r = waiter.Record;
    const auto flag = [](bool on) { return Word(on ? "ON" : "OFF"); };
    const std::pair<const char*, Stringx> settings[] = {
        {"NAME", {"(|i) |t", {waiter.Number, Text(r.Name)}}},
        {"KEY #", "***"},
        {"CITY", Text(r.City)},
        {"ADDRESS", Text(r.Address)},
        {"TEL.  #", Text(r.Telephone)},
        {"MOBILE #", Text(r.Mobile)},
        {"Manager", flag(r.Manager)},
        {"Disabled", flag(r.Disabled)},
        {"All Tables", flag(r.AllTables)},
        {"Practice Sales Only", flag(r.Training)},
        {"VOID/Refund", flag(r.VoidRefund)},
        {"Change PriceList", flag(r.ChangePriceList)},
        {"Finalize", flag(r.Finalize)},
        {"Time Keeping", Stringx(int{r.MaxWorkingHours})},
        {"Discount/Surcharge", flag(r.DiscountSurcharge)},
        {"% on sale", flag(r.PercentOnSale)},
        {"Commission %", {"|E", {+r.Commission}}},
        {"Cash In/Cash Out", flag(r.CashInOut)},
        {"Create Customer", flag(r.CreateCustomer)},
        {"Change Price", flag(r.ChangePrice)},
        {"DK Mode", flag(r.DrawerMode)},
        {"Self-Consume", flag(r.SelfConsume)},
        {"Offer", flag(r.Offer)},
        {"Refund", flag(r.Refund)},
        {"Equal parts, meal notes", flag(r.CompleteMenu)},
        {"Last Bill View", flag(r.LastBillView)},
        {"Drawer Declaration", flag(r.DrawerDeclaration)},
        {"Stock Editing", flag(r.StockEditing)},
        {"XZ Report Mode", ReportModes().NameOf(r.XZReportMode)},
        {"Sys Access Rules", AccessLevels().NameOf(r.SystemAccess)},
        {"Piko PWD", "***"},
    };
    // Passed as the first argument of each line to set the width of the label, so that the colons
    // stand below each other.
    constexpr int labelWidth = 20;
    std::vector<Stringx> lines;
    for (const auto& [label, value] : settings) lines.push_back({"|?a : |t", {labelWidth, Word(label), value}});
    return lines;
}

// Returns false when no slip can be opened on this printer, before any waiter is read. Date and
// time come first, then a block for each waiter found, closed by a rule. Numbers without a record
// leave no gap. The lines gather on the slip, and the result is that of the one Print at the end.
bool Waiters_PrintSettings(uint8_t printer) {
    auto slip = Slip::On(printer, {.ShopLines = false}, Slip::AnyFiscal);
    if (!slip) return false;
    const DateText now = Date_NowText();
    slip->Pair(now.Date, now.Time);
    CWaiterCursor waiter;
    for (uint16_t n = 1; n < Table_Capacity<WaiterRecord>(); n++) {
        if (!waiter.Read(n)) continue;
        // The text goes in as an argument and not as the format, so a bar in a name or an address
        // isn't read as a placeholder.
        for (const Stringx& line : Waiter_PrintSettings(waiter)) slip->Line("|t", {line});
        slip->Rule();
    }
    return slip->Print();
}
