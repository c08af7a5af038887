// What distinguishes one record table from another: a row for each.
#pragma once

#include "data/table/TableLayout.h"

#include <string_view>

// As record updates between tills and the server's edit lock number the tables.
enum class TableType : uint16_t {
    // The order gives the values, from Items = 0 to Categories = 23. As they are exchanged with
    // other tills and the server, a table put in between would renumber those behind it; a new one
    // belongs after Categories.
    Items,
    Groups,
    Waiters,
    Payments,
    Modifiers,
    Condiments,
    Cooks,
    Customers,
    Documents,
    Printers,
    Companies,
    Cards,
    Discounts,
    Notes,
    TrackSetups,
    HeaderLines,
    Promotions,
    Lists,
    TimeRanges,
    DrawerLabels,
    RefundReasons,
    ListEditor, // of the edit lock only
    CardProfiles,
    Categories,
    Menus = 255,
    None = 0xFFFF
};

// A table on fixed pages. One that outgrew its page goes on elsewhere.
struct FixedPages {
    // Count is not a number of pages: TimeRangeRecord has 6 at page 18, while
    // ReportAggregateRecord already starts at page 19. That table goes on at page 31 with 3 more.
    uint16_t Page = 0, Count = 0;
    uint16_t NextPage = 0, NextCount = 0;
};

// What a cursor holds after it looked for a record that isn't there.
struct MissingRecord {
    // None sets the cursor's number to 0, Asked to the number looked for, and Before leaves it
    // alone. Only TableCursor::Read follows these rules; a step of a walk that finds nothing
    // leaves the cursor unchanged.
    enum { None, Asked, Before } Number = None;
    bool KeepsRecord = false; // else it is blank
    // An empty template is still applied and empties the name; only null leaves the name alone.
    const char* Name = "";    // a template for the number; null: the name before
};

// One row steers the shared cursor code, which has no special cases for single tables. The
// defaults describe a table without type, name, checksums or audit codes, so a row gives only what
// differs.
struct TableInfo {
    TableType Type = TableType::None;
    // A row sets either this or Fixed. With a pair, first page and capacity come from the layout
    // in the settings and can differ between stores.
    TablePairNumber Pair = OnFixedPages;
    FixedPages Fixed = {};
    // In bytes from the start of the record. FindFree writes a new name straight into this range,
    // so NameAt + NameLength must not exceed the size of the record.
    uint16_t NameAt = 0, NameLength = 0;
    // 0 means that a walk uses NameLength too. Items differ: Read takes 19 characters of the name,
    // a walk 20.
    uint16_t WalkNameLength = 0; // other than NameLength
    // Applies to steps of a walk only; the same record fetched with Read keeps the blanks around
    // its name.
    bool WalkTrimsName = false;
    // Table_Checksums does not compile for a table that has 0 here.
    uint16_t SyncBlock = 0;      // records that have one checksum in common between tills, 0: none
    // Each table with audit codes needs a run of them: items have 1000 before a change, 1001 after
    // it and 1002 for erased, and groups go on at 1003.
    uint16_t FirstAuditCode = 0; // before a change; after it and erased follow
    MissingRecord Missing = {};
    // FindFree puts the result into the cursor's name and into the record itself. When empty, the
    // new record stays without a name.
    const char* NewName = ""; // a template for the number of a new record
};

// A record type without a row of its own still compiles and gets the defaults, with no pages at
// all. The word struct in each row declares the record type, so this header needs none of their
// definitions.
template<class R> constexpr TableInfo TableTraits;

// clang-format off
template<> inline constexpr TableInfo TableTraits<struct PluRecord>{
    .Type = TableType::Items, .Pair = ItemPair, .NameAt = 5, .NameLength = 19, .WalkNameLength = 20,
    .FirstAuditCode = 1000, .Missing = {MissingRecord::Asked, false, "PLU |i"}, .NewName = "PLU |i"};
template<> inline constexpr TableInfo TableTraits<struct GroupRecord>{
    .Type = TableType::Groups, .Pair = GroupPair, .NameLength = 20, .SyncBlock = 20, .FirstAuditCode = 1003};
// After a failed Read the number is 0, but record and name are still those of the waiter before.
// Callers must go by the result or the number, not by the name.
template<> inline constexpr TableInfo TableTraits<struct WaiterRecord>{
    .Type = TableType::Waiters, .Pair = WaiterPair, .NameAt = 15, .NameLength = 20, .SyncBlock = 20,
    .FirstAuditCode = 1006, .Missing = {MissingRecord::None, true, nullptr}};
template<> inline constexpr TableInfo TableTraits<struct PaymentRecord>{
    .Type = TableType::Payments, .Pair = PaymentPair, .NameLength = 17, .SyncBlock = 50, .FirstAuditCode = 1009};
template<> inline constexpr TableInfo TableTraits<struct ModifierRecord>{
    .Type = TableType::Modifiers, .Pair = ModifierPair, .NameLength = 20, .SyncBlock = 10, .FirstAuditCode = 1012};
// Only a new condiment gets a name from a template; after a failed Read the name is empty.
template<> inline constexpr TableInfo TableTraits<struct CondimentRecord>{
    .Type = TableType::Condiments, .Pair = CondimentPair, .NameLength = 17, .SyncBlock = 100,
    .FirstAuditCode = 1015, .NewName = "Cond |i"};
template<> inline constexpr TableInfo TableTraits<struct CookRecord>{
    .Type = TableType::Cooks, .Pair = CookPair, .NameLength = 29, .SyncBlock = 100, .FirstAuditCode = 1018};
// A missing customer leaves number 0 and a blank record, yet a name made from the number asked
// for.
template<> inline constexpr TableInfo TableTraits<struct CustomerRecord>{
    .Type = TableType::Customers, .Pair = CustomerPair, .NameLength = 51, .WalkTrimsName = true, .FirstAuditCode = 1021,
    .Missing = {MissingRecord::None, false, "#|5#"}};
template<> inline constexpr TableInfo TableTraits<struct DocumentRecord>{
    .Type = TableType::Documents, .Pair = DocumentPair, .NameLength = 21, .SyncBlock = 10, .FirstAuditCode = 1024};
template<> inline constexpr TableInfo TableTraits<struct PrinterRecord>{
    .Type = TableType::Printers, .Pair = PrinterPair, .NameLength = 19, .SyncBlock = 10, .FirstAuditCode = 1041};
// After a failed Read, number and record stay with the company before while the name shows the
// number asked for, so the three do not belong together.
template<> inline constexpr TableInfo TableTraits<struct CompanyRecord>{
    .Type = TableType::Companies, .Pair = CompanyPair, .NameLength = 51, .WalkTrimsName = true, .SyncBlock = 10,
    .FirstAuditCode = 1027, .Missing = {MissingRecord::Before, true, "#|5#"}};
template<> inline constexpr TableInfo TableTraits<struct CardRecord>{
    .Type = TableType::Cards, .Pair = CardPair, .NameAt = 1, .NameLength = 31, .FirstAuditCode = 1030,
    .Missing = {MissingRecord::Asked}};
template<> inline constexpr TableInfo TableTraits<struct DiscountChargeRecord>{
    .Type = TableType::Discounts, .Pair = DiscountPair, .NameLength = 20, .SyncBlock = 10, .FirstAuditCode = 1033};
// With NameLength 0 the cursor's name stays empty for notes.
template<> inline constexpr TableInfo TableTraits<struct NoteRecord>{
    .Type = TableType::Notes, .Pair = NotePair, .SyncBlock = 10, .FirstAuditCode = 1036};
template<> inline constexpr TableInfo TableTraits<struct TrackSetupRecord>{
    .Type = TableType::TrackSetups, .Fixed = {5, 8}, .NameLength = 20, .FirstAuditCode = 1039};
template<> inline constexpr TableInfo TableTraits<struct PromotionRecord>{
    .Type = TableType::Promotions, .Pair = PromotionPair, .NameLength = 19, .Missing = {MissingRecord::Asked}};
template<> inline constexpr TableInfo TableTraits<struct ListRecord>{
    .Type = TableType::Lists, .Pair = ListPair, .NameLength = 20, .SyncBlock = 100};
template<> inline constexpr TableInfo TableTraits<struct TimeRangeRecord>{
    .Type = TableType::TimeRanges, .Fixed = {18, 6, 31, 3}};
template<> inline constexpr TableInfo TableTraits<struct MenuRecord>{
    .Type = TableType::Menus, .Fixed = {9, 8}, .NameLength = 20, .SyncBlock = 10};
// Has a name for its cursor but no type, so it has no number for record updates or the edit lock.
template<> inline constexpr TableInfo TableTraits<struct DocRangeRecord>{.Fixed = {21, 34}, .NameLength = 20};

// Read one by one, without a copy in memory
template<> inline constexpr TableInfo TableTraits<struct HeaderFooterRecord>{
    .Type = TableType::HeaderLines, .Fixed = {2, 16}};
template<> inline constexpr TableInfo TableTraits<struct RefundReasonRecord>{
    .Type = TableType::RefundReasons, .Fixed = {26, 30}};
template<> inline constexpr TableInfo TableTraits<struct CardProfile>{
    .Type = TableType::CardProfiles, .Fixed = {13, 5, 32, 2}};
template<> inline constexpr TableInfo TableTraits<struct CategoryRecord>{
    .Type = TableType::Categories, .Fixed = {28, 4}};
template<> inline constexpr TableInfo TableTraits<struct WaiterProfile>{.Fixed = {23, 9}};
template<> inline constexpr TableInfo TableTraits<struct TextRowsRecord>{.Fixed = {3, 4}};
template<> inline constexpr TableInfo TableTraits<struct TextSetupRecord>{.Fixed = {12, 1}};
template<> inline constexpr TableInfo TableTraits<struct DayMenuRecord>{.Fixed = {4, 7}};
template<> inline constexpr TableInfo TableTraits<struct RoomNameTable>{.Fixed = {15, 1}};
template<> inline constexpr TableInfo TableTraits<struct VatLabelRecord>{.Fixed = {29, 8}};
template<> inline constexpr TableInfo TableTraits<struct ReportAggregateRecord>{.Fixed = {19, 16}};
// Place and capacity are all that is set here; these three have neither type nor name.
template<> inline constexpr TableInfo TableTraits<struct MacroRecord>{.Pair = MacroPair};
template<> inline constexpr TableInfo TableTraits<struct DeviceRecord>{.Pair = DevicePair};
template<> inline constexpr TableInfo TableTraits<struct CurrencyRecord>{.Pair = CurrencyPair};
// clang-format on
