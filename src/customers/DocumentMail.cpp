/*
 * Sends a closed bill by e-mail. For a customer who doesn't get his documents by mail, the
 * operator types an address, and then its owner is looked up or a new customer is made. Both
 * questions return an empty optional when the operator gives up, and then nothing is sent. The
 * finished document goes from a client to its server, else into the queue of this till.
 */
#include "customers/DocumentMail.h"

#include "customers/CustomerMessages.h"
#include "customers/CustomerPages.h"
#include "customers/mail/MailQueue.h"
#include "data/bill/TrackRecord.h"
#include "data/records/Customers.h"
#include "data/system/Dictionary.h"
#include "data/system/Rights.h"
#include "data/system/Role.h"
#include "gui/screen/OnScreenKeyboard.h"
#include "link/ServerLink.h"

namespace {

constexpr Msg EmailSending{222, "Email sending"};
constexpr Msg NoRoomForCustomer{9, "Not enought Local Storage..", 186};

// The address on record is only a proposal; number 0 or a customer who can't be read starts with
// an empty one.
std::optional<Stringx> AskMailAddress(uint16_t number) {
    CCustomerCursor customer;
    Stringx address = number && customer.Read(number) ? Text(customer.Record.Email) : Stringx("");
    for (;;) {
        const auto typed = Keyboard_Ask(
            {.Title = Word("Email"), .Rules = {.Most = sizeof customer.Record.Email - 1}, .Start = address});
        if (!typed) return {};
        address = typed->Text;
        address.Trim();
        if (address.MatchWildcard("*@*.*")) return address;
        // A text without an @ ends up here: the keyboard opens again, empty, until an address fits
        // or the operator leaves.
        address.Clear();
    }
}

// Who has this address, else a new customer, whom the operator may leave without a name: that is number 0, also where
// he may not change customers.
// Nothing: he has given up.
std::optional<uint16_t> AskWhoHas(const Stringx& address, const CWaiterCursor& asking) {
    const bool mayEdit = May(asking.Record, Right::CreateCustomer);
    CCustomerCursor customer;
    // The first customer with the address is taken. Without the right he is returned unasked; with
    // it, leaving his page gives up the mail.
    for (bool there = customer.First(); there; there = customer.Next())
        if (Text(customer.Record.Email) == address)
            return !mayEdit || Customer_EditPage(customer, asking) ? std::optional(customer.Number) : std::nullopt;
    if (!mayEdit) return uint16_t{0};
    const NewCustomer made = Customer_NewPage(asking, address);
    if (made.Outcome == NewCustomer::Left) return {};
    if (made.Outcome == NewCustomer::TableFull) Tell(NoRoomForCustomer);
    if (made.Outcome != NewCustomer::CodeTaken) return made.Number;
    // Number is now the customer who has the code already; he is read only to be named.
    customer.Read(made.Number);
    Tell(CustomerSays::CodeTaken, {customer.Name});
    return {};
}

} // namespace

void Customer_SendDocByEmail(const TrackRecord& bill) {
    Net::MailedDocument document = MailedDocument_Of(bill, bill.CurrentOperator);
    const bool isSubscribed = Customer_GetsDocumentsByMail(bill.Customer);
    if (!isSubscribed) {
        CWaiterCursor waiter;
        waiter.Read(bill.CurrentOperator);
        const auto address = AskMailAddress(bill.Customer);
        const auto customer = address ? AskWhoHas(*address, waiter) : std::nullopt;
        if (!customer) return;
        document.Customer = *customer;
        address->CopyTo(document.Address, '\0');
    }
    const bool isQueued =
        Till_IsClient() ? Server().Accepts<Net::MailDocument>({}, {document, {}}) : MailQueue_Add(document);
    if (!isQueued) return Tell(CustomerSays::Failure, {Word("Email")});
    CMsgBox().Show(EmailSending.Number, 0, EmailSending.Text, {}, {}, isSubscribed ? 3 : 2); // seconds
}
