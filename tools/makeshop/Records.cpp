/*
 * Reads the shop's records from text, one statement a line, and stores each through the till's
 * tables. Shop_PutRecords picks the way by the kind of the line: most kinds go through
 * NamedRecord, which reads or empties the record, sets its name and applies the settings of its
 * field table, and then through Store. Kinds that need more, such as waiters or tracks, have a
 * function that adds to the record in between. Mistakes are reported with Complain and reading
 * goes on, so one run can show several; the caller keeps the new shop only if there were none.
 * Printers have to come before the lines that name them.
 */
#include "Fields.h"
#include "Shop.h"

#include "data/records/Cards.h"
#include "data/records/Cooks.h"
#include "data/records/Customers.h"
#include "data/records/Discounts.h"
#include "data/records/Documents.h"
#include "data/records/Lists.h"
#include "data/records/Menus.h"
#include "data/records/Modifiers.h"
#include "data/records/Payments.h"
#include "data/records/Printers.h"
#include "data/records/Texts.h"
#include "data/records/TrackSetups.h"
#include "data/records/Waiters.h"
#include "data/system/SetupRecord.h"

#include <array>
#include <cmath>
#include <set>

// Amounts are kept in hundredths: "2.50" gives 250. The whole text must be a number, so "2.50x" is
// refused because strtod stops before its end. The VAT rates of the settings pass through here
// too.
int32_t ShopAmount(const Statement& line, const std::string& text) {
    char* end = nullptr;
    const double amount = strtod(text.c_str(), &end);
    if (text.empty() || *end) Complain(line.At, text + " is no amount");
    // Rounding matters: 2.3 * 100 is slightly below 230 in binary, and a plain cast would make it
    // 229.
    return static_cast<int32_t>(std::lround(amount * 100));
}

// Printer 1 is bit 0, so printer 3 gives 4. The name must match exactly and the number must lie
// within the kitchen's printers; otherwise the result is 0, which adds nothing to a mask.
static int32_t PrinterBit(const std::string& name) {
    for (const auto& printer : Table<PrinterRecord>()) {
        if (printer.Name == name.c_str() && printer.Number <= KitchenPrinters) return 1 << (printer.Number - 1);
    }
    return 0;
}

// The result is the letter's position in the settings, not the rate itself: with the letters A, B,
// C, the letter B gives 1. The settings must therefore be in use before any record is read.
static int32_t VatRateOf(const Statement& line, char letter) {
    const auto& letters = Setup().VatIndexChars;
    const auto found = std::ranges::find(letters, letter);
    if (found != std::end(letters)) return static_cast<int32_t>(found - std::begin(letters));
    Complain(line.At, std::string("there is no VAT rate ") + letter);
    // 0 is also the index of the first rate, so only the complaint tells the two apart.
    return 0;
}

// The set is static and lasts for the whole run, across calls. Kind and first word count together:
// waiter 3 and payment 3 may both exist, a second waiter 3 may not, as it would overwrite the
// first.
void ExpectOnce(const Statement& line) {
    static std::set<std::pair<std::string, std::string>> seen;
    if (!seen.emplace(line.Kind, line.Word(0)).second)
        Complain(line.At, line.Kind + " " + line.Word(0) + " is there already");
}

// The order of the tests decides what a text means. A plain number is taken as it is, one capital
// letter is a VAT rate, a text with a point is an amount, and the rest is a list of printers. So
// "2.50" gives 250, and the names of printers 1 and 2 joined by a comma give 1 | 2 = 3. A printer
// whose name is a single capital letter or contains a point can't be named here.
int32_t ShopValue(const Statement& line, const std::string& setting) {
    const std::string text = line.Get(setting);
    if (text.empty()) return 0;
    if (const auto number = NumberIn(text)) return *number;
    if (text.size() == 1 && text[0] >= 'A' && text[0] <= 'Z') return VatRateOf(line, text[0]);
    if (text.find('.') != std::string::npos) return ShopAmount(line, text);
    int32_t bits = 0;
    for (const std::string& name : Split(text, ',')) bits |= PrinterBit(name);
    if (bits == 0) Complain(line.At, text + " is neither a number nor a printer of the kitchen");
    return bits;
}

// Without this test a missing letter would pass as 0 and silently mean the first rate.
int32_t ShopVat(const Statement& line) {
    if (!line.Find("vat")) Complain(line.At, "the letter of its VAT rate is missing: vat=A");
    return ShopValue(line, "vat");
}

// clang-format off
static constexpr ShopField<PrinterRecord> PrinterFields[] = {
    {"port", [](auto& r, int32_t v) { r.PortType = static_cast<uint8_t>(PortKind::Local); r.Port = v; }},
    {"no-check", [](auto& r, int32_t v) { r.NoCheck = v; }},
    {"header", [](auto& r, int32_t v) { r.Header = v; }},
    {"footer", [](auto& r, int32_t v) { r.Footer = v; }},
};
// PutWaiter fills in "menus" and "tracks" when the line leaves them out, and handles "code" itself
// because it is text.
static constexpr ShopField<WaiterRecord> WaiterFields[] = {
    {"access", [](auto& r, int32_t v) { r.SystemAccess = v; }},
    {"all-tables", [](auto& r, int32_t v) { r.AllTables = v; }},
    {"bookings", [](auto& r, int32_t v) { r.Reservation = v; }},
    {"cash", [](auto& r, int32_t v) { r.CashInOut = v; }},
    {"customers", [](auto& r, int32_t v) { r.CreateCustomer = v; }},
    {"discount", [](auto& r, int32_t v) { r.DiscountSurcharge = v; }},
    {"drawer", [](auto& r, int32_t v) { r.DrawerMode = v; }},
    {"finalize", [](auto& r, int32_t v) { r.Finalize = v; }},
    {"hours", [](auto& r, int32_t v) { r.MaxWorkingHours = v; }},
    {"manager", [](auto& r, int32_t v) { r.Manager = v; }},
    {"menus", [](auto& r, int32_t v) { r.MenuSlots = v; }},
    {"offer", [](auto& r, int32_t v) { r.Offer = v; }},
    {"price", [](auto& r, int32_t v) { r.ChangePrice = v; }},
    {"refund", [](auto& r, int32_t v) { r.Refund = v; }},
    {"report", [](auto& r, int32_t v) { r.XZReportMode = v; }},
    {"sections", [](auto& r, int32_t v) { r.ReportMask = v ? 0x00C0FF33 : 0; }}, // what sold, who sold, how it was paid, who owes, discounts
    {"shares", [](auto& r, int32_t v) { r.CompleteMenu = v; }}, // the bill among so many guests
    {"tracks", [](auto& r, int32_t v) { r.TrackKinds = v; }},
    {"training", [](auto& r, int32_t v) { r.Training = v; }},
    {"void", [](auto& r, int32_t v) { r.VoidRefund = v; }},
};
static constexpr ShopField<PaymentRecord> PaymentFields[] = {
    {"account", [](auto& r, int32_t v) { r.AccountPayment = v; }},
    {"cash", [](auto& r, int32_t v) { r.IsCash = v; }},
    {"drawer", [](auto& r, int32_t v) { r.OpenDrawer = v; }},
};
// The setters take numbers only; the title is text and is written by PutDocument.
static constexpr ShopField<DocumentRecord> DocumentFields[] = {
    {"always-customer", [](auto& r, int32_t v) { r.AlwaysCustomer = v; }},
    {"change", [](auto& r, int32_t v) { r.Change = v; }},
    {"consolidate", [](auto& r, int32_t v) { r.Consolidate = v; }},
    {"customer", [](auto& r, int32_t v) { r.PrintCustomer = v; }},
    {"drawer", [](auto& r, int32_t v) { r.OpenDrawer = v; }},
    {"footer", [](auto& r, int32_t v) { r.Footer = v; }},
    {"header", [](auto& r, int32_t v) { r.Header = v; }},
    {"invoice", [](auto& r, int32_t v) { r.InvoiceForm = v; }},
    {"no-finalize", [](auto& r, int32_t v) { r.NoFinalize = v; }},
    {"no-zero", [](auto& r, int32_t v) { r.NoZeroPrice = v; }},
    {"payments", [](auto& r, int32_t v) { r.Payments = v; }},
    {"printer", [](auto& r, int32_t v) { r.Printer = v; }},
    {"suspended", [](auto& r, int32_t v) { r.Suspended = v; }},
    {"training", [](auto& r, int32_t v) { r.TrainingDocument = v; }},
    {"vat-number", [](auto& r, int32_t v) { r.ShowVatCode2 = v; }}, // the customer's
    {"vat-rates", [](auto& r, int32_t v) { r.ShowVatRates = v; }},
};
static constexpr ShopField<ModifierRecord> ModifierFields[] = {
    {"amount", [](auto& r, int32_t v) { r.IsAmount = v; }},
    {"reduce", [](auto& r, int32_t v) { r.ReducePrice = v; }},
    {"type", [](auto& r, int32_t v) { r.Type = static_cast<ModifierType>(v); }},
    {"value", [](auto& r, int32_t v) { r.Value = v; }},
};
static constexpr ShopField<DiscountChargeRecord> DiscountFields[] = {
    {"discount", [](auto& r, int32_t v) { r.IsDiscount = v; }},
    {"value", [](auto& r, int32_t v) { r.Value = v; }},
};
static constexpr ShopField<MenuRecord> MenuFields[] = {
    {"enabled", [](auto& r, int32_t v) { r.Enabled = v; }},
};
// "guest" also decides which columns PutTrack chooses, and "list-key" sets both flags of every
// quick button in the record.
static constexpr ShopField<TrackSetupRecord> TrackFields[] = {
    {"covers", [](auto& r, int32_t v) { r.CoversAlways = v; }},
    {"danger", [](auto& r, int32_t v) { r.DangerTime = v; }},
    {"guest", [](auto& r, int32_t v) { r.GuestRequest = v; }},
    {"list-key", [](auto& r, int32_t v) { for (QuickButton& key : r.QuickButtons) key.On = key.Goto = v; }},
    {"order-covers", [](auto& r, int32_t v) { r.KpCover = v; }},
    {"order-guest", [](auto& r, int32_t v) { r.KpGuest = v; }},
    {"order-items-high", [](auto& r, int32_t v) { r.KpPlu2H = v; }},
    {"order-table-large", [](auto& r, int32_t v) { r.KpTrackDouble = v; }},
    {"show-covers", [](auto& r, int32_t v) { r.ShowCovers = v; }},
};
// This kind has no settings, but an array can't have zero elements and NamedRecord deduces its
// length, so one entry without a setter stands in. CookFields does the same.
static constexpr ShopField<CompanyRecord> IssuerFields[] = {{"", nullptr}};
static constexpr ShopField<CustomerRecord> CustomerFields[] = {
    {"discount", [](auto& r, int32_t v) { r.Discount = v; }},
};
static constexpr ShopField<CardRecord> CardFields[] = {
    {"holder", [](auto& r, int32_t v) { r.Holder = v; }},
    {"type", [](auto& r, int32_t v) { r.Type = static_cast<CardType>(v); }},
};
static constexpr ShopField<CookRecord> CookFields[] = {{"", nullptr}};
// clang-format on

// The record of that number with a new name; fields that the program has filled itself stay.
template<class Cursor, size_t K>
static Cursor NamedRecord(const Statement& line, const ShopField<typename Cursor::RecordType> (&fields)[K],
                          std::initializer_list<const char*> others = {}) {
    using R = typename Cursor::RecordType;
    // The cursor carries both the record and its number, so that callers can go on changing the
    // record before Store writes it.
    Cursor cursor;
    const auto number = static_cast<uint16_t>(NumberIn(line.Word(0)).value_or(0));
    // A record that can't be read starts from zero; one that exists keeps whatever the line
    // doesn't set.
    if (!cursor.Read(number)) cursor.Record = {};
    constexpr TableInfo table = TableTraits<R>;
    // The table's traits tell where the name lies in the record and how long it may be, so one
    // template serves records whose name fields differ.
    Stringx(TerminalText(line.Word(1)))
        .CopyToBuffer(reinterpret_cast<char*>(&cursor.Record) + table.NameAt, table.NameLength, '\0');
    // The last argument lists settings that the calling function reads from the line itself.
    PutSettings(line, cursor.Record, fields, others);
    // Set here so that Store also has the right number where Read found no record.
    cursor.Number = number;
    return cursor;
}

template<class Cursor> static void Store(const Statement& line, Cursor cursor) {
    if (!cursor.Write(cursor.Number)) Complain(line.At, "can't be stored");
}

static void PutWaiter(const Statement& line) {
    auto waiter = NamedRecord<CWaiterCursor>(line, WaiterFields, {"code"});
    // The same capitals serve for the search and for the stored code, so two codes that differ
    // only in case count as one.
    const Stringx code = InCapitals(TerminalText(line.Get("code"))); // as it is looked for
    // 0 stands for no waiter. Finding the waiter's own number is no clash, since his record may
    // already hold this code.
    const uint16_t other = CWaiterCursor().FindByCode(code);
    if (other != 0 && other != waiter.Number) Complain(line.At, "another waiter has this code");
    code.CopyTo(waiter.Record.KeyCode, '\0');
    if (!line.Find("menus")) waiter.Record.MenuSlots = 1; // or he could not sign in
    // Find asks whether the setting is there, not for its value, so tracks=0 in the text stays 0.
    // The default sets the seven lowest bits.
    if (!line.Find("tracks")) waiter.Record.TrackKinds = 0x7F;
    Store(line, waiter);
}

static void PutCustomer(const Statement& line) {
    // The texts are named here and written below, as the field table handles only numbers.
    auto customer =
        NamedRecord<CCustomerCursor>(line, CustomerFields, {"address", "zip", "city", "telephone", "email"});
    PutText(customer.Record.Address, line.Get("address"));
    PutText(customer.Record.ZipCode, line.Get("zip"));
    PutText(customer.Record.City, line.Get("city"));
    PutText(customer.Record.Telephone1, line.Get("telephone"));
    PutText(customer.Record.Email, line.Get("email"));
    PutText(customer.Record.Country, "FR");
    customer.Record.TaxIndex = CustomerRecord::NoTax;
    Store(line, customer);
}

static void PutDocument(const Statement& line) {
    auto document = NamedRecord<CDocumentCursor>(line, DocumentFields, {"title"});
    PutText(document.Record.Title, line.Get("title"));
    // Set after NamedRecord, so it also replaces the count of a record that was there before.
    document.Record.RowCount = 1;
    Store(line, document);
}

// "1,3,5" gives 1, 3 and 5 in the order written, repeats included. An entry that isn't a number
// becomes 0 and keeps its place.
std::vector<uint16_t> NumbersOf(const Statement& line, const char* setting) {
    std::vector<uint16_t> numbers;
    for (const std::string& number : Split(line.Get(setting), ',')) {
        numbers.push_back(static_cast<uint16_t>(NumberIn(number).value_or(0)));
    }
    return numbers;
}

static void PutTrack(const Statement& line) {
    auto track = NamedRecord<CTrackSetupCursor>(line, TrackFields, {"short", "rooms"});
    PutText(track.Record.ShortName, line.Get("short"));
    const auto rooms = NumbersOf(line, "rooms");
    // The smaller of both sizes keeps the copy within the record. Places beyond the list keep what
    // NamedRecord found there, zero in a new record.
    std::copy_n(rooms.begin(), std::min(rooms.size(), std::size(track.Record.Rooms)), track.Record.Rooms);
    using enum BillColumn;
    // Both arrays have five columns and thus one type, which the conditional below needs. A change
    // in the length of one has to be made in the other as well.
    constexpr std::array ofTables{Number, Waiter, Opened, Covers, Total}, byName{Number, Guest, Waiter, Opened, Total};
    // GuestRequest comes from the "guest" setting, so this can only follow NamedRecord.
    std::ranges::copy(track.Record.GuestRequest ? byName : ofTables, track.Record.InfoColumns);
    Store(line, track);
}

static void PutDayMenu(const Statement& line) {
    // Built from zero without reading what is stored, so the line describes the whole menu.
    DayMenuRecord menu{};
    menu.FixedPrice = 1;
    menu.Group = static_cast<uint16_t>(ShopValue(line, "group"));
    // Day 1 is bit 0: days=1,3 gives 1 | 4 = 5.
    for (const uint16_t day : NumbersOf(line, "days")) menu.Weekdays |= 1 << (day - 1);
    // Both are required: an empty price is no amount, and ShopVat asks for the letter.
    const int32_t price = ShopAmount(line, line.Get("price")), vat = ShopVat(line);
    for (size_t level = 0; level < std::size(menu.Prices); level++) {
        menu.Prices[level] = price;
        // Each price level has three bits for its VAT index, so an index must not exceed 7. Index
        // 2 on the first two levels gives 2 | 16 = 18.
        menu.TaxIndex |= vat << 3 * level;
    }
    const auto items = NumbersOf(line, "items");
    // Items that the line doesn't fill stay 0 from the empty record.
    std::copy_n(items.begin(), std::min(items.size(), std::size(menu.Items)), menu.Items);
    if (!Table_Write(static_cast<uint16_t>(NumberIn(line.Word(0)).value_or(0)), menu)) {
        Complain(line.At, "can't be stored");
    }
}

// A record that has only a text.
template<class R, size_t K> static void PutWords(const Statement& line, char (R::*text)[K]) {
    // Starts empty, so storing it clears every other field of a record with that number.
    R record{};
    PutText(record.*text, line.Word(1));
    if (!Table_Write(static_cast<uint16_t>(NumberIn(line.Word(0)).value_or(0)), record))
        Complain(line.At, "can't be stored");
}

static void PutList(const Statement& line) {
    const auto entries = NumbersOf(line, "cooks");
    CListCursor list;
    // The entries are set only once the list has been created. The number in the line serves just
    // the check for duplicates; the list isn't given it here.
    if (!list.Create(ListKind::Cooks, TerminalText(line.Word(1))) || !list.SetEntries(entries)) {
        Complain(line.At, "can't be stored");
    }
}

void Shop_PutRecords(const std::filesystem::path& source) {
    for (const Statement& line : Source_Read(source)) {
        // Comes before the kinds are told apart, so it covers each of them. A repeated line is
        // still stored, but its complaint keeps the shop from being opened.
        ExpectOnce(line);
        const std::string& kind = line.Kind;
        if (kind == "printer")
            Store(line, NamedRecord<CPrinterCursor>(line, PrinterFields));
        else if (kind == "waiter")
            PutWaiter(line);
        else if (kind == "customer")
            PutCustomer(line);
        else if (kind == "card")
            Store(line, NamedRecord<CCardCursor>(line, CardFields));
        else if (kind == "payment")
            Store(line, NamedRecord<CPaymentCursor>(line, PaymentFields));
        else if (kind == "document")
            PutDocument(line);
        else if (kind == "modifier")
            Store(line, NamedRecord<CModifierCursor>(line, ModifierFields));
        else if (kind == "issuer")
            Store(line, NamedRecord<CCompanyCursor>(line, IssuerFields));
        else if (kind == "cook")
            Store(line, NamedRecord<CCookCursor>(line, CookFields));
        else if (kind == "category")
            PutWords(line, &CategoryRecord::Name);
        else if (kind == "reason")
            PutWords(line, &RefundReasonRecord::Text);
        else if (kind == "discount")
            Store(line, NamedRecord<CDiscountCursor>(line, DiscountFields));
        else if (kind == "menu")
            Store(line, NamedRecord<CMenuCursor>(line, MenuFields));
        else if (kind == "day-menu")
            PutDayMenu(line);
        else if (kind == "track")
            PutTrack(line);
        else if (kind == "list")
            PutList(line);
        else
            Complain(line.At, "there are no records called " + kind);
    }
    // Can be asked only when all waiters are stored. No single line is to blame, so the complaint
    // points to the start of the file.
    if (!Waiters_HaveManager())
        Complain({source.string(), 1}, "no waiter has manager=1 and a code: nobody could change a setting");
}
