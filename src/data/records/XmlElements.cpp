/*
 * Builds the XML text of single records for the back office. The functions in Xml make one line
 * each; the helpers below them read record fields, indent the line and leave out what isn't set;
 * each Record_Xml joins such lines between its opening and closing tag. The text is only returned,
 * so the caller puts the elements into a document.
 */
#include "data/records/XmlElements.h"

#include "data/cards/CardBalances.h"
#include "data/items/PluRecord.h"
#include "data/records/Cards.h"
#include "data/records/Customers.h"
#include "data/records/Modifiers.h"
#include "data/records/Payments.h"
#include "data/records/Waiters.h"

namespace Xml {

// Name and value go in as they are. Text that may hold markup characters has to go through
// Escaped, or it would break the document.
std::string Element(std::string_view name, std::string_view value) {
    std::string line("<qnd:");
    line.append(name).append(">").append(value).append("</qnd:").append(name).append(">\n");
    return line;
}

std::string Number(std::string_view name, uint32_t value) { return Element(name, std::to_string(value)); }
std::string Amount(std::string_view name, int32_t value) { return Element(name, Stringx("|E", {value}).View()); }
std::string Escaped(std::string_view name, std::string_view text) {
    return Element(name, Stringx("|@", {text}).View());
}

} // namespace Xml

namespace {

using namespace Xml;

// The field comes as a reference to its array, so its size K is still known where Text reads it.
// An empty field still gives an element, with nothing in it.
template<size_t K> std::string TextLine(const char* name, const char (&field)[K]) {
    return Tab(Escaped(name, Text(field).View()));
}
// For fields that may be missing: an empty one gives no line at all.
template<size_t K> std::string TextIfAny(const char* name, const char (&field)[K]) {
    return Text(field).IsEmpty() ? "" : TextLine(name, field);
}

// A flag has no value: the empty element stands for yes, its absence for no.
std::string Flag(const char* name, bool isSet) { return isSet ? std::string("\t<qnd:") + name + "/>\n" : ""; }
std::string Identity(uint16_t n) { return Tab(Number("UniqueId", n)); }

const char* TypeName(PluType type) {
    switch (type) {
    case PluType::Item: return "Plu";
    case PluType::Menu: return "Menu";
    case PluType::ComboMenu: return "ComboMenu";
    case PluType::Multiple: return "Bis";
    case PluType::DrinkCard: return "DrinkCard";
    // An unknown type leaves the attribute empty, and the item is still written.
    default: return "";
    }
}

// The order decides. A company payment is a TicketLunch whatever its number, then the three fixed
// numbers count, and only the rest is told apart by IsCash. Gift matters for cash alone.
const char* TypeName(uint16_t n, const PaymentRecord& payment) {
    if (payment.Company) return "TicketLunch";
    switch (n) {
    case PaymentAccount: return "CustomerAccount";
    case PaymentCard: return "CashLess";
    case PaymentCoupon: return "Coupon";
    }
    if (!payment.IsCash) return "Other";
    return payment.Gift ? "RefundGame" : "Cash";
}

} // namespace

std::string Record_Xml(uint16_t n, const PluRecord& item) {
    return std::string("<qnd:Plu qnd:PluType=\"") + TypeName(item.Type) + "\">\n" + Identity(n) +
           TextLine("Description", item.Description) + Tab(Number("GroupIndex", item.GroupIndex)) +
           Tab(Number("DeptIndex", item.DeptIndex)) + Flag("Weight", item.Weight) + Flag("Stock", item.Stock) +
           Flag("TaxFree", item.TaxFree) + Flag("Dispencer", item.Dispencer) + Flag("OpenPrice", item.OpenPrice) +
           Flag("NoZeroPrice", item.NoZeroPrice) + Flag("Balance", item.Balance) +
           Flag("OnReporting", item.OnReporting) + "</qnd:Plu>\n";
}

// Only number and name go out; the code, the handheld password and the rights stay here.
std::string Record_Xml(uint16_t n, const WaiterRecord& waiter) {
    return "<qnd:Waiter>\n" + Identity(n) + TextLine("Description", waiter.Name) + "</qnd:Waiter>\n";
}

std::string Record_Xml(uint16_t n, const PaymentRecord& payment) {
    // A payment without a fixed price has no Amount element, rather than one of zero.
    return std::string("<qnd:Paym qnd:Type=\"") + TypeName(n, payment) + "\">\n" + Identity(n) +
           TextLine("Description", payment.Name) + (payment.Price ? Tab(Amount("Amount", payment.Price)) : "") +
           "</qnd:Paym>\n";
}

std::string Record_Xml(uint16_t n, const ModifierRecord& modifier) {
    return "<qnd:Modifier>\n" + Identity(n) + TextLine("Description", modifier.Name) + "</qnd:Modifier>\n";
}

// Both telephones use the same element name, so there may be none, one or two Tel lines.
std::string Record_Xml(uint16_t n, const CompanyRecord& company) {
    return "<qnd:Company>\n" + Identity(n) + TextLine("FullName", company.FullName) + TextLine("City", company.City) +
           TextLine("Prov", company.Province) + TextLine("Address", company.Address) +
           TextLine("ZipCode", company.ZipCode) + TextLine("VatCode1", company.VatCode1) +
           TextIfAny("VatCode2", company.VatCode2) + TextIfAny("Tel", company.Telephone1) +
           TextIfAny("Tel", company.Telephone2) + TextLine("Email", company.Email) + "</qnd:Company>\n";
}

// No balance means no AccountBalance line, while a balance of zero is written.
std::string Record_Xml(uint16_t n, const CustomerRecord& customer, std::optional<int32_t> balance) {
    // Indexed by VatCollectability: 1 gives I, 2 gives D and 3 gives S. 0 is the empty entry, and
    // its line is left out below.
    constexpr const char* collectability[] = {"", "I", "D", "S"};
    std::string text = "<qnd:Customer>\n" + Identity(n) + TextLine("FullName", customer.FullName) +
                       TextLine("City", customer.City) + TextLine("Prov", customer.Province) +
                       TextLine("Address", customer.Address);
    const Stringx second(Record_Text(BytesOf(customer.Address2), 0, 21));
    // The second address line repeats the element name Address, so the order of the two lines is
    // what tells them apart.
    if (!Text(customer.Address2).IsEmpty()) text += Tab(Escaped("Address", Stringx("|t", {second}).View()));
    text += TextLine("ZipCode", customer.ZipCode) + TextLine("VatCode1", customer.VatCode1) +
            TextIfAny("VatCode2", customer.VatCode2) + TextIfAny("Tel", customer.Telephone1) +
            TextIfAny("Tel", customer.Telephone2) + TextIfAny("Tel", customer.Telephone3) +
            TextLine("Email", customer.Email);
    if (balance) text += Tab(Amount("AccountBalance", *balance));
    text += Flag("SendDocByEmail", customer.SendDocByEmail);
    if (customer.Discount) text += Tab(Number("Discount", customer.Discount));
    // Fixed words without markup characters, so Element will do without escaping.
    text += Tab(Element("FETargetType", customer.PublicAdministration ? "PA" : "PR")) +
            TextLine("SdiCode", customer.SdiCode) + TextLine("Pec", customer.Pec) +
            TextLine("UidCountry", customer.Country);
    if (customer.VatCollectability) text += Tab(Element("EsigibilitaIVA", collectability[customer.VatCollectability]));
    return text + "</qnd:Customer>\n";
}

std::string Record_Xml(uint16_t n, const CardRecord& card, const CardBalance& balance) {
    constexpr const char* types[] = {"Function", "CashLess", "Order", "Fidelity", "Waiter"};
    const auto type = static_cast<size_t>(card.Type);
    // The type is checked against the length of the list before it is used as an index; one beyond
    // it gives an empty attribute.
    std::string text =
        std::string("<qnd:Card qnd:Type=\"") + (type < std::size(types) ? types[type] : "") + "\">\n" + Identity(n);
    const bool logsIn = card.Type == CardType::Waiter; // its code is a secret
    text += logsIn ? Tab(Element("UniqueCode", "***")) : TextLine("UniqueCode", card.Code);
    // A holder of 0 is no customer, and the line is left out.
    if (card.Holder) text += Tab(Number("CustomerIndex", card.Holder));
    // The balance holds both money and points, but only the one that fits the type of the card is
    // written; the other types show neither.
    if (card.Type == CardType::CashLess) text += Tab(Amount("CardAmount", balance.Amount));
    if (card.Type == CardType::Fidelity) text += Tab(Number("Points", balance.Points));
    return text + "</qnd:Card>\n";
}
