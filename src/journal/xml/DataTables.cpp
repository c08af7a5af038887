/*
 * Builds the DataTables element of the XML export: the master data behind the numbers that the
 * exported documents use. The caller has gathered these numbers in the context's References;
 * AddIndirect adds what they bring along, and then each table is read through its cursor and
 * written as text. Some tables hold just the records referred to and are left out when there are
 * none. Others, such as taxes, refund reasons and tracks, are written from the whole of their
 * stored table.
 */
#include "journal/xml/DataTables.h"

#include "core/file/FileSystem.h"
#include "data/accounts/AccountFile.h"
#include "data/cards/CardBalances.h"
#include "data/items/DeptCursor.h"
#include "data/records/Cards.h"
#include "data/records/Condiments.h"
#include "data/records/Customers.h"
#include "data/records/Discounts.h"
#include "data/records/Documents.h"
#include "data/records/DrawerLabels.h"
#include "data/records/Groups.h"
#include "data/records/Modifiers.h"
#include "data/records/Payments.h"
#include "data/records/Promotions.h"
#include "data/records/Texts.h"
#include "data/records/TrackSetups.h"
#include "data/records/Waiters.h"
#include "data/records/XmlElements.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"

namespace {

using namespace Xml;
using Numbers = std::set<uint16_t>;

// Writes the element even without content, whereas ListIfAny leaves it out. The line break puts
// the first child on a line of its own.
std::string List(const char* name, const std::string& content) { return Element(name, "\n" + content); }
std::string ListIfAny(const char* name, const std::string& content) {
    return content.empty() ? "" : List(name, content);
}

// The attributes follow the name directly, so they must bring their own leading space, as those of
// the callers below do.
std::string Record(const char* name, uint16_t number, std::initializer_list<std::string> lines,
                   const Stringx& attributes = "") {
    std::string text(Stringx("<qnd:|s|s>\n", {name, attributes}).View());
    text += Tab(Number("UniqueId", number));
    for (const std::string& line : lines) text += Tab(line);
    return text + "</qnd:" + name + ">\n";
}

std::string Description(const Stringx& name) { return Escaped("Description", Stringx("|t", {name}).View()); }
std::string TextLine(const Stringx& text) { return Escaped("Text", Stringx("|t", {text}).View()); }

// From 1 to last, and nothing for 0. The counter is an int because a uint16_t would wrap after
// 65535 and, with that as last, go on for ever.
Numbers UpTo(int last) {
    Numbers numbers;
    for (int n = 1; n <= last; n++) numbers.insert(static_cast<uint16_t>(n));
    return numbers;
}

// Records that are gone are left out.
template<class Cursor, class F> std::string Elements(const Numbers& numbers, F element) {
    std::string text;
    Cursor cursor;
    // One cursor serves all numbers; the set gives them in rising order and each once.
    for (const uint16_t number : numbers)
        if (cursor.Read(number)) text += element(number, cursor);
    return text;
}

constexpr auto Plain = [](uint16_t n, const auto& cursor) { return Record_Xml(n, cursor.Record); };

// Only an empty set drops the list. When numbers were given but all their records are gone, an
// empty list is written.
template<class Cursor, class F> std::string Named(const char* list, const Numbers& numbers, F element) {
    return numbers.empty() ? "" : List(list, Elements<Cursor>(numbers, element));
}

std::string Group(uint16_t n, const CGroupCursor& group) {
    // Category counts from 0, the export from 1: category 0 points to the GroupCategory with
    // UniqueId 1.
    return Record("Group", n, {Description(group.Name), Number("CategoryIndex", group.Record.Category + 1u)});
}

std::string Department(uint16_t n, const CDeptCursor& department) {
    return Record("Dept", n, {Number("GroupIndex", department.Record.GroupIndex), Description(department.Name)});
}

std::string Document(uint16_t n, const CDocumentCursor& document) {
    const Stringx isBill(" qnd:IsBill=\"|s\"", {document.Record.NoFinalize ? "true" : "false"});
    return Record("Document", n, {Description(document.Name)}, isBill);
}

std::string Condiment(uint16_t n, const CCondimentCursor& condiment) {
    const CondimentRecord& record = condiment.Record;
    return Record("Condiment", n,
                  {Number("GroupIndex", record.Group), Description(condiment.Name), Amount("Amount", record.Price)});
}

std::string DiscountCharge(uint16_t n, const CDiscountCursor& discount) {
    const DiscountChargeRecord& record = discount.Record;
    // IsCover goes first: a cover is written as Cover whatever IsDiscount says.
    const char* type = record.IsCover ? "Cover" : record.IsDiscount ? "-" : "+";
    const Stringx attributes(" qnd:Type=\"|s\" qnd:Mode=\"|s\"", {type, record.IsAmount ? "Amount" : "Perc"});
    return Record("DiscountCharge", n, {Description(discount.Name)}, attributes);
}

std::string Track(uint16_t n, const CTrackSetupCursor& track) {
    return Record("Track", n, {TextLine(track.Name), Escaped("ShortText", track.ShortName().View())});
}

std::string Promotion(uint16_t n, const TableCursor<PromotionRecord>& promotion) {
    return Record("Promo", n, {Description(promotion.Name)});
}

std::string Card(uint16_t n, const TableCursor<CardRecord>& card) {
    // A card for which no balance is found is written with an empty one.
    return Record_Xml(n, card.Record, Card_Balance(n).value_or(CardBalance{}));
}

std::string Taxes() {
    std::string text;
    // Rates are stored from 0 but numbered from 1, so VatRates[0] becomes tax 1. Rates of 0 are
    // written too, and a label that can't be read gives an empty Label.
    for (uint16_t n = 1; n <= std::size(Setup().VatRates); n++) {
        VatLabelRecord label{};
        text += Record("Tax", n,
                       {Element("Percentage", Stringx("|f", {Setup().VatRates[n - 1] * 10}).View()),
                        Escaped("Label", Table_Read(n, label) ? Text(label.Label).View() : ""),
                        Element("TipoEsente", "NULL")});
    }
    return List("Taxes", text);
}

std::string RefundReasons() {
    const uint16_t reasons = Table_Capacity<RefundReasonRecord>();
    const std::string text =
        Elements<TableCursor<RefundReasonRecord>>(UpTo(reasons), [](uint16_t n, const auto& reason) {
            const Stringx name = Text(reason.Record.Text);
            const Stringx stock(" qnd:StockUpdate=\"|s\"", {reason.Record.UpdateStock ? "true" : "false"});
            // A reason without text is skipped; the others keep their numbers, so there may be
            // gaps.
            return name.IsEmpty() ? std::string() : Record("Refund", n, {TextLine(name)}, stock);
        });
    // Takes the number behind the last place of the table, which no stored reason can have: with
    // room for 10 it is 11. It is added whatever the table holds, so the list isn't empty.
    return List("Refunds", text + Record("Refund", reasons + 1, {TextLine(Word("Undeclared"))}));
}

// All who have an account, or have had one, and those of the documents.
std::string Customers(const GfeExportContext& context, Numbers numbers) {
    // Two sets are at work: numbers says who is written, withAccount who gets a balance.
    // UnchangedAccounts goes into the second alone, so these customers appear only if something
    // else names them. numbers is a copy, and the context's own set stays as it was.
    Numbers withAccount = context.UnchangedAccounts;
    for (const AccountBalanceEntry& account : CustomerAccount_ListBalances()) {
        withAccount.insert(account.Customer);
        numbers.insert(account.Customer);
    }
    // Adds accounts that still have a file, even if no balance was listed for them. The number
    // stands at the start of the name: 17_Customer.bin gives 17.
    for (const FolderEntry& file : Folder_Entries(AccountFolder() + "\\*_Customer.bin", Files)) {
        withAccount.insert(static_cast<uint16_t>(file.Name.ToLong()));
        numbers.insert(static_cast<uint16_t>(file.Name.ToLong()));
    }
    return ListIfAny("Customers", Elements<CCustomerCursor>(numbers, [&](uint16_t n, const CCustomerCursor& customer) {
                         // With no account to be found, the Balance of an empty AccountRecord is
                         // used. A customer outside withAccount gets no balance at all, which is
                         // not the same.
                         const int32_t balance = CustomerAccount_Find(n).value_or(AccountRecord{}).Balance;
                         return Record_Xml(n, customer.Record,
                                           withAccount.contains(n) ? std::optional(balance) : std::nullopt);
                     }));
}

std::string WasteModes() {
    return List("WasteModes", Record("WasteMode", 1, {TextLine("Broken")}) +
                                  Record("WasteMode", 2, {TextLine("Waste")}) +
                                  Record("WasteMode", 3, {TextLine("Cork")}));
}

std::string FixedTexts() {
    return ListIfAny("FixText", Elements<TableCursor<TextRowsRecord>>(UpTo(4), [](uint16_t n, const auto& rows) {
                         std::string lines;
                         for (const auto& line : rows.Record.Lines)
                             if (!Text(line).IsEmpty()) lines += Tab(Tab(TextLine(Text(line))));
                         // A text with no filled line gives nothing; if that holds for all four,
                         // ListIfAny drops FixText as well.
                         return lines.empty()
                                    ? lines
                                    : "\t<qnd:FixItem>\n" + Tab(Number("UniqueId", n)) + lines + "\t</qnd:FixItem>\n";
                     }));
}

std::string CashReasons() {
    Numbers labels = UpTo(DrawerLabels);
    // As this is a set, the label isn't written twice should its number lie among the drawer
    // labels.
    labels.insert(GameRefundLabel);
    std::string text;
    for (const uint16_t n : labels) {
        const Stringx label("|t", {DrawerTextLabel_Get(static_cast<uint8_t>(n))});
        if (label.IsEmpty()) continue;
        text += "\t<qnd:CashInOutItem>\n\t\t" + Number("UniqueId", n) + "\t\t" + TextLine(label) +
                "\t</qnd:CashInOutItem>\n";
    }
    return List("CashInOutMode", text);
}

std::string Categories() {
    return List("GroupCategories", Elements<TableCursor<CategoryRecord>>(UpTo(4), [](uint16_t n, const auto& category) {
                    return Record("GroupCategory", n, {TextLine(Text(category.Record.Name))});
                }));
}

// An item brings its group and its department; any modifier brings the kilo.
void AddIndirect(GfeExportContext& context) {
    CPluCursor item;
    // The loop walks the items while Refer is called for groups and departments, so the set being
    // walked isn't touched.
    for (const uint16_t number : context.References[static_cast<size_t>(XmlTable::Items)]) {
        if (!item.Read(number)) continue;
        context.Refer(XmlTable::Groups, item.Record.GroupIndex);
        context.Refer(XmlTable::Departments, item.Record.DeptIndex);
    }
    // The kilo goes along only where some modifier is referred to; a 0 from Modifier_OfKilo means
    // that there is none to add.
    if (context.References[static_cast<size_t>(XmlTable::Modifiers)].empty()) return;
    if (const uint16_t kilo = Modifier_OfKilo()) context.Refer(XmlTable::Modifiers, kilo);
}

} // namespace

std::string GfeXml_DataTables(GfeExportContext& context) {
    // Has to come first: the groups, departments and kilo that it adds would otherwise be missing
    // from the tables below.
    AddIndirect(context);
    const auto of = [&](XmlTable table) -> const Numbers& { return context.References[static_cast<size_t>(table)]; };
    std::string text;
    text += Named<CGroupCursor>("Groups", of(XmlTable::Groups), Group);
    text += Named<CDeptCursor>("Depts", of(XmlTable::Departments), Department);
    text += Named<CPluCursor>("Plus", of(XmlTable::Items), Plain);
    text += Named<CWaiterCursor>("Waiters", of(XmlTable::Waiters), Plain);
    text += Named<CPaymentCursor>("Payments", of(XmlTable::Payments), Plain);
    // Goes through the whole table of companies, since no set of references is kept for them here;
    // the tracks below are done likewise.
    text += ListIfAny("TicketRestCompanies", Elements<CCompanyCursor>(UpTo(Table_Capacity<CompanyRecord>()), Plain));
    text += Named<CDocumentCursor>("Documents", of(XmlTable::Documents), Document);
    text += Named<CCondimentCursor>("Condiments", of(XmlTable::Condiments), Condiment);
    text += Named<CModifierCursor>("Modifiers", of(XmlTable::Modifiers), Plain);
    text += ListIfAny("DiscountCharges", Elements<CDiscountCursor>(of(XmlTable::Discounts), DiscountCharge));
    text += Taxes() + RefundReasons();
    text += List("Tracks", Elements<CTrackSetupCursor>(UpTo(Table_Capacity<TrackSetupRecord>()), Track));
    text += Customers(context, of(XmlTable::Customers));
    text += Named<TableCursor<CardRecord>>("Cards", of(XmlTable::Cards), Card);
    text += WasteModes() + FixedTexts() + CashReasons() + Categories();
    text += Named<TableCursor<PromotionRecord>>("Promotions", of(XmlTable::Promotions), Promotion);
    return List("DataTables", text);
}
