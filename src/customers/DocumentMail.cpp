#include "customers/DocumentMail.h"

#include "customers/mail/MailQueue.h"
#include "data/bill/TrackRecord.h"
#include "data/records/Customers.h"
#include "data/system/Dictionary.h"
#include "data/system/Role.h"
#include "gui/screen/OnScreenKeyboard.h"
#include "net/client/ServerLink.h"
#include "sale/screen/SaleMessages.h"

namespace {

constexpr Msg EmailSending{222, "Email sending"};

std::optional<Stringx> AskMailAddress(uint16_t number) {
    CCustomerCursor customer;
    Stringx address = number && customer.Read(number) ? Text(customer.Record.Email) : Stringx("");
    do {
        const auto typed = Keyboard_Ask(
            {.Title = Word("Email"), .Rules = {.Most = sizeof customer.Record.Email - 1}, .Start = address});
        if (!typed) return {};
        address = typed->Text;
        address.Trim();
    } while (!address.MatchWildcard("*@*.*"));
    return address;
}

} // namespace

void Customer_SendDocByEmail(const TrackRecord& bill) {
    Net::MailedDocument document = MailedDocument_Of(bill, bill.CurrentOperator);
    if (!Customer_GetsDocumentsByMail(bill.Customer)) {
        const auto address = AskMailAddress(bill.Customer);
        if (!address) return;
        address->CopyTo(document.Address, '\0');
    }
    const bool isQueued =
        Till_IsClient() ? Server().Accepts<Net::MailDocument>({}, {document, {}}) : MailQueue_Add(document);
    isQueued ? Tell(EmailSending) : Tell(SaleSays::Failure, {" "});
}
