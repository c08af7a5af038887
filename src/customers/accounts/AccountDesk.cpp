/*
 * Takes payments, settles bills, reverses payments, prints statements, and summarises or closes
 * the account of one customer. A step that books first checks and asks the operator, then has a
 * client's server book through ServerAgrees, then writes this till's own files and fills List
 * anew. The amounts and ids come from the rows selected in List, so they must be taken before it
 * is filled again. As the server goes first, a payment that then fails here has to be told as
 * booked already, which Post does.
 */
#include "customers/accounts/AccountDesk.h"
#include "core/board/Buzzer.h"
#include "customers/CustomerMessages.h"
#include "customers/Slip.h"
#include "customers/accounts/AccountPrints.h"
#include "customers/accounts/Statements.h"
#include "customers/cash/MoneyNote.h"
#include "data/records/Currencies.h"
#include "data/records/Payments.h"
#include "data/system/Dictionary.h"
#include "data/system/Rights.h"
#include "data/system/Role.h"
#include "link/Requests.h"
#include "link/protocol/AskOnce.h"
#include "link/protocol/OlderTills.h"
#include "print/PrintMessages.h"
#include "print/devices/CashDrawer.h"
#include "print/ports/PrinterTable.h"

namespace {

constexpr AccountFilter Everything{.OnlyToPay = false};

// On a till that is no client, ask is never called and the answer is yes. So ask may hold only
// what the server has to do, nothing that this till needs as well.
template<class Ask> bool ServerAgrees(Ask ask) {
    if (!Till_IsClient() || ask()) return true;
    Tell(CustomerSays::ServerBusy);
    return false;
}

bool Written(bool done) {
    if (!done) Tell(CustomerSays::Failure);
    return done;
}

} // namespace

std::optional<int32_t> CustomerAccount_Balance(uint16_t customer) {
    AccountRecord account = CustomerAccount_Find(customer).value_or(AccountRecord{});
    // A client's own record is only the start; the server's answer decides. Without an answer the
    // result is empty, too, just as for a customer without an account.
    if (Till_IsClient() && !PosLink_FetchListRecord(account, customer)) return {};
    return account.Customer == customer ? std::optional<int32_t>(+account.Balance) : std::nullopt;
}

AccountDesk::AccountDesk(uint16_t customer, uint16_t waiter) : Customer(customer) {
    Waiter.Read(waiter);
    // Set after the read, so that bookings carry this number even if the waiter's record wasn't
    // found.
    Waiter.Number = waiter;
    Reload({});
}

void AccountDesk::Reload(AccountFilter filter) {
    Shown = filter;
    List.Fill(AccountFile_Read(Customer), Shown);
}

void AccountDesk::SetFilter(AccountFilter filter) {
    Reload(filter);
    if (filter.OnlyToPay && filter.Month) List.SelectAll();
}

// From this till's own copy, without asking the server; 0 if there is no account.
// CustomerAccount_Balance is the one that asks.
int32_t AccountDesk::Balance() const { return CustomerAccount_Find(Customer).value_or(AccountRecord{}).Balance; }

bool AccountDesk::HasPrinter() const {
    CPrinterCursor printer;
    return printer.Read(Setup().TicketPrinter) && printer.Record.IsConnected();
}

std::string AccountDesk::StatementText() const {
    return AccountStatement_Text(AccountFile_Read(Customer), List.ToRead());
}

bool AccountDesk::PrinterIsReady() const {
    const auto isReady = [] {
        const WaitBox box(CustomerSays::Wait);
        return Printer_IsReady(Setup().TicketPrinter);
    };
    // A till without a connected printer fails here at once, with no wait box.
    if (HasPrinter() && isReady()) return true;
    Printer_TellFault(Setup().TicketPrinter);
    return false;
}

void AccountDesk::OpenDrawer(uint16_t number) const {
    CPaymentCursor payment;
    if (payment.Read(number) && (payment.Record.IsCash || payment.Record.OpenDrawer)) Drawer_OpenOf(Waiter.Record);
}

std::optional<Posted> AccountDesk::Post(const AccountPosting& posting) const {
    const auto posted = PostToAccount(posting, Setup().PosNumber);
    const bool isAtServer = Till_IsClient();
    if (posted && isAtServer) AskedOnce_Booked();
    // The server has booked the amount by now, so a client's operator must not read a plain
    // failure and take the money again.
    if (!posted && isAtServer)
        Tell(CustomerSays::Booked, {Dict_Text({Diz_Msg, "Booked already :"}), posting.Amount, ""});
    else
        Written(posted.has_value());
    return posted;
}

// Cashiers type the note that they are given, as for a sale. It may also be meant for later bills.
int32_t AccountDesk::AskChange(int32_t given) const {
    // Debt is negative in the balance: at -4200 with no row selected, 4200 is due, and 5000 given
    // makes a change of 800. If nothing is due, or the operator declines, the result is 0 and the
    // whole amount goes to the account.
    const int32_t due = List.SelectedCount() ? List.Total() : -Balance(), change = given - due;
    if (due <= 0 || change <= 0) return 0;
    const bool isGiven =
        Confirm(CustomerSays::SureOfAmount, {Word("Change"), change, Dict_Text({Diz_Msg, "Confirm ?"})});
    return isGiven ? change : 0;
}

bool AccountDesk::Pay(uint16_t payment, int32_t amount) {
    // The printer is tried before anything is booked, since the receipt comes only after the
    // booking.
    if (!PrinterIsReady() || !Written(Money_Finish())) return false;
    CPaymentCursor money;
    const bool isCash = money.Read(payment) && money.Record.IsCash;
    const uint16_t foreign = isCash ? money.Record.Currency : 0;
    // Change is offered for cash in the till's own currency only. With 4200 selected and 5000
    // given, accepting it books 4200, which pays the bills; declining it books 5000, which is a
    // deposit.
    if (isCash && !foreign) amount -= AskChange(amount);
    const Stringx currency = foreign ? money.Name : Currency_Text(); // the cashier reads how many notes to take
    if (!Confirm(CustomerSays::SureOfAmount,
                 {currency, Currency_Convert(amount, foreign), Dict_Text({Diz_Msg, "Confirm ?"})}))
        return false;

    // Another amount than the bills come to settles none of them: both stay open, and are settled together.
    const bool isDeposit = List.SelectedCount() == 0 || amount != List.Total();
    const AccountRow* statement = List.SelectedStatement();
    uint8_t month = statement ? statement->Movement.StatementMonth : 0;
    // The month of the filter goes before that of a selected statement; 0 stands when there is
    // neither.
    if (Shown.OnlyToPay && Shown.Month) month = Shown.Month;
    const MovementIds paid = isDeposit ? MovementIds() : List.ToSettle();
    // A server of this level takes the paid bills along with the payment. An older one gets an
    // empty list now and the bills in a second request, which needs the number that Post returns.
    const bool isOneStep = TheServerKnows(LinkLevel::PaidBills);
    const auto ask = [&] {
        return PosLink_AccountPayment({Customer, Waiter.Number, payment, amount, isDeposit, month},
                                      isOneStep ? paid : MovementIds());
    };
    if (!ServerAgrees(ask)) return false;
    const MovementKind kind = isDeposit ? MovementKind::Deposit : MovementKind::Payment;
    const auto posted = Post({kind, Customer, Waiter.Number, payment, amount, 0, paid});
    if (!posted) return false;
    // Its answer stops nothing: the payment is booked on both sides already, and the drawer and
    // the receipt are still due. A refusal has been told by ServerAgrees.
    ServerAgrees([&] { return isOneStep || paid.empty() || PosLink_AccountSettle(Customer, posted->Number, paid); });
    {
        const WaitBox box(CustomerSays::Executing, {Word("Processing")});
        OpenDrawer(payment);
        // The file is read again, so that it holds the payment just posted.
        AccountPayment_PrintReceipt(AccountFile_Read(Customer), {Setup().TicketPrinter, Customer, payment,
                                                                 posted->Before, posted->Before + amount, paid});
    }
    // A balance of -4200 before and 4200 paid gives 0, and only then is closing offered.
    if (posted->Before + amount == 0) OfferToClose();
    Reload(Everything);
    return true;
}

// Nothing is forgotten that isn't on paper, or not yet in all books.
void AccountDesk::OfferToClose() {
    if (!Money_Finish() || !Confirm(CustomerSays::DeleteAccount)) return;
    const AccountFile file = AccountFile_Read(Customer);
    if (!AccountStatement_Print(file, {Setup().TicketPrinter, file.AllIds(), {}, true})) return;
    // Asked again because printing takes time. No answer counts as 0 here, but a client's deletion
    // below still needs the server's consent.
    if (CustomerAccount_Balance(Customer).value_or(0) != 0) return; // another till has charged a bill meanwhile
    // Both deletions are given the number of entries that went to the printer, not a later count.
    const size_t printed = file.Entries.size();
    if (ServerAgrees([&] { return PosLink_AccountDelete(Customer, static_cast<uint32_t>(printed)); }))
        Written(CustomerAccount_Close(Customer, printed));
}

bool AccountDesk::SettleSelected() {
    // Ids and remaining credit are taken once, so that the server and the own copy settle the
    // same.
    const MovementIds ids = List.ToSettle();
    const int32_t left = List.CreditLeft();
    return ServerAgrees([&] { return PosLink_AccountPay(Waiter.Number, Customer, left, ids); }) &&
           Written(CustomerAccount_SettleWithCredit(Customer, Waiter.Number, ids, left));
}

bool AccountDesk::SettleWithCredit() {
    if (!List.PaysDebt()) return Tell(CustomerSays::NotNow, {Word("there is nothing to pay")}), false;
    if (!Confirm(CustomerSays::Sure) || !SettleSelected()) return false;
    Reload(Everything);
    return true;
}

bool AccountDesk::Reverse() {
    const AccountRow* row = List.Reversible();
    if (!row) return false;
    if (!May(Waiter.Record, Right::VoidRefund))
        return Tell(CustomerSays::NotAllowed, {Waiter_Lacking(Waiter, Right::VoidRefund)}), false;
    if (!Confirm(CustomerSays::Sure) || !Written(Money_Finish())) return false;
    // The opposite of the payment: 5000 is posted as -5000 with the same means of payment, and the
    // last value names the payment that is undone.
    const AccountPosting posting{MovementKind::PaymentCancelled,
                                 Customer,
                                 Waiter.Number,
                                 static_cast<uint16_t>(row->Movement.Reference),
                                 -row->Movement.Amount,
                                 row->Movement.PaymentNumber};
    const auto ask = [&] {
        AccountRecord account = CustomerAccount_Find(Customer).value_or(AccountRecord{});
        // If this till has no record of the account, an empty one is sent; it must still name the
        // customer.
        account.Customer = Customer;
        return PosLink_AccountMovement(account, posting.Undoes, posting.Operator, posting.Payment, posting.Amount);
    };
    if (!ServerAgrees(ask) || !Post(posting)) return false;
    Reload(Shown);
    return true;
}

bool AccountDesk::Print(bool withRows) {
    if (!Confirm(CustomerSays::Sure) || !PrinterIsReady()) return false;
    const bool settles = List.PaysDebt();
    // Refused before anything is settled or printed.
    if (!settles && List.Total() < 0 && List.HasDebt()) return Buzzer_BeepLong(), false;
    // Settled before printing, so that the file read for the print has it. List isn't filled again
    // in between, and the selection below is still the operator's.
    if (settles && !SettleSelected()) return false;

    const AccountRow* statement = List.SelectedStatement();
    const bool isOneStatement = statement && List.SelectedCount() == 1;
    // A single selected statement is printed with the rows that belong to reading it, any other
    // selection with those to print.
    const StatementPrint print{Setup().TicketPrinter, isOneStatement ? List.ToRead() : List.ToPrint(), Balance()};
    const auto write = withRows ? AccountStatement_Print : AccountStatement_PrintTicketList;
    // The print stands first in the condition, so it is made whatever the filter is; the month is
    // closed only if it succeeded.
    const bool closesMonth = write(AccountFile_Read(Customer), print) && Shown.Month && !print.Movements.empty();
    if (closesMonth) {
        const StatementOrder order{statement ? uint16_t{statement->Movement.StatementNumber} : uint16_t{0}, Shown.Month,
                                   settles, print.Movements};
        const auto ask = [&] {
            return PosLink_AccountStatement({Customer, order.Month, order.Settled, order.Number}, order.Movements);
        };
        if (ServerAgrees(ask)) Written(CustomerAccount_CloseStatement(Customer, order));
    }
    // A mere print changes no booking, so the list stays and the answer is false.
    if (!closesMonth && !settles) return false;
    Reload(Everything);
    return true;
}

bool AccountDesk::Compact() {
    if (List.Rows.empty() || !Confirm(CustomerSays::Compact) || !Written(Money_Finish())) return false;
    if (!ServerAgrees([&] { return PosLink_AccountCompact(Waiter.Number, Customer); })) return false;
    if (!Written(CustomerAccount_Summarise(Customer, Waiter.Number))) return false;
    // Shown is left alone, so Filter still returns what the operator had chosen.
    List.Fill(AccountFile_Read(Customer), Everything); // the one row that is left, whatever the filter says
    return true;
}
