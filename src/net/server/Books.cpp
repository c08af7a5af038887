// What the tills have the server book beside their bills: statistics, accounts, cards, meal vouchers.
#include "net/server/OpenBills.h"

#include "bill/TrackStore.h"
#include "core/file/DataFolders.h"
#include "core/file/ListFile.h"
#include "customers/accounts/AccountRows.h"
#include "customers/accounts/Payments.h"
#include "customers/accounts/Statements.h"
#include "customers/cards/CardOperations.h"
#include "customers/cards/TicketCheck.h"
#include "customers/cash/CashMovements.h"
#include "customers/cash/MoneyNote.h"
#include "customers/staff/Attendance.h"
#include "customers/staff/Rebooking.h"
#include "data/accounts/AccountNews.h"
#include "data/records/Cards.h"
#include "data/records/Customers.h"
#include "data/records/DrawerLabels.h"
#include "fiscal/FiscalRecords.h"
#include "history/Justificatif.h"
#include "journal/reader/Lookup.h"
#include "link/protocol/BookCommands.h"
#include "net/client/EInvoice.h"
#include "reports/PaidTwice.h"
#include "reports/booking/BookBill.h"
#include "reports/stats/StatBatch.h"
#include "sale/order/DiscountVouchers.h"

namespace Net {
namespace {

// The text ends at the first zero; a field filled to its last letter has none and is taken whole.
template<size_t Most> Stringx CodeIn(const Letters<Most>& letters) {
    return Stringx("|t", {Stringx(std::string(letters.begin(), std::ranges::find(letters, '\0')))});
}

void PosServer_WaiterOffer(Call<WaiterOffer>& call) {
    if (call.Question.Counts != 1) return call.Reply();
    if (!call.Data) return call.Refuse();
    DiscountVoucher_Book(call.Data->Waiter, call.Data->Discount, call.Data->Amount);
    call.Reply();
}

void PosServer_WaiterClock(Call<WaiterClock>& call) {
    const ClockStep step = call.Question.Step;
    // Checked before the cast, which carries the character over to the other enum without looking
    // whether it is a known step.
    if (step != ClockStep::In && step != ClockStep::Out && step != ClockStep::Query) return call.Reply({Refused});
    call.Reply({Attendance_Step(static_cast<::ClockStep>(step), static_cast<uint16_t>(call.Question.Waiter),
                                call.From.Terminal)});
}

void PosServer_CashMovement(Call<CashMovement>& call) {
    CashMovementRecord movement = call.Data;
    // A label that is neither the game refund nor within the drawer labels is refused before
    // anything is booked.
    const bool isWon = movement.Label == GameRefundLabel, isKnown = isWon || movement.Label <= DrawerLabels;
    if (isWon) movement.Amount = -movement.Amount; // tills tell it without its sign
    // The checksum covers the amount, so it has to be made after the sign was turned.
    movement.Crc = Record_Crc(movement);
    call.Accept(isKnown && CashMovement_Book(movement, StatSite::Shop, call.Money()));
}

// Number, type and terminal are filled in first as the key for the read. A record held by another
// till than the one in the question is not handed out; Holder 0 bars nobody.
void PosServer_GetJustificatif(Call<GetJustificatif>& call) {
    JustificatifRecord record{};
    record.DocumentNumber = call.Question.Number;
    record.DocumentType = call.Question.Type;
    record.Terminal = call.Question.Terminal;
    Justificatif_ReadRecord(record);
    if (record.Holder != 0 && record.Holder != call.Question.Terminal) return call.Accept(false);
    call.Reply(Verdict::Of(true), record);
}

void PosServer_PutJustificatif(Call<PutJustificatif>& call) {
    const JustificatifRecord& left = call.Data;
    // The document has to be in the main journal already, because the booking needs its bill; if
    // it is not found, the till gets a refusal.
    const auto document = Journal_FindDocument(
        Journal::Main, {static_cast<uint8_t>(left.Terminal), left.DocumentType, left.DocumentNumber});
    call.Accept(document && Justificatif_Book(document->Bill, left));
}

void PosServer_WaiterPayments(Call<WaiterPayments>& call) {
    const WaiterPayments::Question asked = call.Question;
    std::vector<PaymentAmountEntry> rows;
    for (const ReportRow& row : call.Data) rows.push_back({row.Key, row.Quantity, row.Amount});
    // A list that was cut short must not be booked in part: with Count 3 and two rows,
    // Rebooking_Apply is not called.
    call.Accept(rows.size() == asked.Count &&
                Rebooking_Apply(rows, asked.Waiter, asked.Operator, asked.Terminal, call.Money()));
}

// Numbers start at 1, so the 0 of an unfilled field is no customer.
bool IsCustomer(uint16_t number) { return number >= 1 && number <= Table_Capacity<CustomerRecord>(); }

// Payments and cancellations both pass through here, so that neither is posted to a number outside
// the customer table.
bool Post(const MoneyRequest& request, const AccountPosting& posting) {
    return IsCustomer(posting.Customer) && PostToAccount(posting, request.Terminal, request);
}

// Of an older till, which bills are paid comes with the next request, and its power can go before it. Who pays all that
// is open is not asked for it again.
MovementIds AllIfPaid(const AccountPaymentData& paid) {
    AccountRows open;
    open.Fill(AccountFile_Read(paid.Customer), {});
    open.SelectAll();
    // With 5000 open, a payment of 5000 settles all of it. One of 4999 gives an empty list: the
    // money is still posted, but no bill is marked by guesswork.
    return open.Total() == paid.Amount ? open.ToSettle() : MovementIds();
}

void PosServer_AccountPayment(Call<AccountPayment>& call) {
    const auto& [paid, settles] = call.Data;
    const bool isDeposit = paid.Sort == 1;
    // A deposit keeps the list it came with, even an empty one, and so never settles open bills
    // just because its amount equals their total.
    const MovementIds bills = isDeposit || !settles.empty() ? MovementIds(settles) : AllIfPaid(paid);
    call.Accept(Post(call.Money(), {isDeposit ? MovementKind::Deposit : MovementKind::Payment, paid.Customer,
                                    paid.Operator, paid.Payment, paid.Amount, 0, bills}));
}

void PosServer_AccountMovement(Call<PostAccountMovement>& call) {
    const auto& [moved, account] = call.Data;
    call.Accept(Post(call.Money(), {MovementKind::PaymentCancelled, account.Customer, moved.Operator, moved.Payment,
                                    moved.Amount, moved.Type}));
}

void PosServer_AccountSettle(Call<AccountSettle>& call) {
    const auto [customer, reference, count] = call.Question;
    // The count guards against a list that lost entries on the way, and the account must exist
    // before its movements are marked.
    call.Accept(count && count == call.Data.size() && CustomerAccount_Find(customer) &&
                CustomerAccount_MarkPaid(customer, call.Data, reference));
}

void PosServer_AccountPay(Call<AccountPay>& call) {
    const auto [waiter, customer, amount] = call.Question;
    call.Accept(!call.Data.empty() && CustomerAccount_Find(customer) &&
                CustomerAccount_SettleWithCredit(customer, waiter, call.Data, amount));
}

void PosServer_AccountStatement(Call<AccountStatement>& call) {
    const auto [customer, month, isSettled, number] = call.Question;
    // A statement without movements is refused. The number is narrowed to 16 bits.
    call.Accept(
        !call.Data.empty() && CustomerAccount_Find(customer) &&
        CustomerAccount_CloseStatement(customer, {static_cast<uint16_t>(number), month, isSettled != 0, call.Data}));
}

// Here the movements are named by keys instead of places in the customer's file. Unpack has to
// succeed first, as it fills the head from which the customer is then checked.
void PosServer_AccountAddMovement(Call<AccountAddMovement>& call) {
    Then<StatementHead, Many<StatementKey, 4096>> statement{};
    call.Accept(Unpack(call.Data, statement) && IsCustomer(statement.First.Customer) &&
                CustomerAccount_CloseStatementByKeys(statement.First, statement.Rest));
}

void PosServer_AccountCompact(Call<AccountCompact>& call) {
    const uint16_t customer = call.Question.Customer;
    // Money_Finish comes first and must succeed, or the account is left as it is: summarising
    // replaces the rows that unfinished postings may still concern.
    call.Accept(Money_Finish() && CustomerAccount_Find(customer) &&
                CustomerAccount_Summarise(customer, call.Question.Operator));
}

// A customer without an account counts as done, so a repeated request succeeds too. If the till
// sends 0 movements, the largest size_t goes to CustomerAccount_Close in place of a known count.
void PosServer_AccountDelete(Call<AccountDelete>& call) {
    const auto [customer, movements] = call.Question;
    const size_t known = movements ? movements : std::numeric_limits<size_t>::max();
    // Another till may have charged a bill meanwhile.
    call.Accept(!CustomerAccount_Find(customer) || (Money_Finish() && CustomerAccount_Close(customer, known)));
}

void PosServer_FetchAccount(Call<FetchAccount>& call) {
    call.Reply({}, CustomerAccount_Find(call.Question.Customer).value_or(AccountRecord{}));
}

void PosServer_EInvoice(Call<EInvoiceCheck>& call) {
    call.Reply({static_cast<uint32_t>(EInvoice_Check(call.Question.Type, call.Question.Customer))});
}

// The balance that comes along is the till's copy: the server's own may be newer.
void PosServer_CardCharge(Call<CardCharge>& call) {
    const CardCharge::Question asked = call.Question;
    const auto operation = static_cast<CardOperation>(asked.Operation);
    // The operation arrives as a plain byte and the cast accepts any value, so it is compared with
    // the three that a till may ask for before Card_Operate runs.
    const bool isKnown = operation == CardOperation::Reload || operation == CardOperation::Setting ||
                         operation == CardOperation::Payment;
    const auto signatures =
        isKnown ? Card_Operate(asked.Card,
                               {operation, static_cast<int32_t>(asked.Amount), asked.Operator, call.From.Terminal},
                               call.Money())
                : std::nullopt;
    if (!signatures) return call.Reply({Refused, 0});
    // The till gets both signatures, the previous one and that of this charge, in their packed
    // form.
    call.Reply({ShortSignature_Pack(signatures->Previous), ShortSignature_Pack(signatures->Own)});
}

// The till that was away has signed and counted this money itself.
void PosServer_CardNews(Call<CardNews>& call) {
    call.Accept(CardNews_Book(call.Data, call.Question.Mark, call.From.Terminal));
}

void PosServer_AccountNews(Call<AccountNews>& call) {
    const auto& [movement, text] = call.Data;
    // The number is checked before the movement and its text are put together for booking.
    call.Accept(IsCustomer(call.Question.Customer) &&
                AccountNews_Book({call.Question.Customer, movement, {text.begin(), text.end()}}));
}

// The list of these is written to the file as raw bytes and read back the same way. A changed
// field would make the entries already stored unreadable.
struct [[gnu::packed]] AlonePayment {
    OpenedBill Bill;
    uint8_t Till;
    int32_t Amount; // that was still to be paid here
};
using AlonePayments = std::vector<AlonePayment>;
Path AlonePaymentsFile() { return DataFolder(DataFolders::Tracks) + "\\PaidAlone.bin"; }

// Kind and number alone are not enough, since a table's number is used again for later guests; the
// opening date and time tell them apart. The bill may have been loaded even when the result is
// false, so callers must look at the result first.
bool IsStillOpen(const OpenedBill& asked, TrackRecord& bill) {
    return Track_Load(asked.Kind, asked.Number, bill) && bill.OpenDate == asked.Date && bill.OpenTime == asked.Time;
}

// Parts of a split table count as the same guests: the opening moment must be equal, but one
// number may be a part of the other.
bool HasSameGuests(const OpenedBill& one, const OpenedBill& other) {
    return one.Kind == other.Kind && one.Date == other.Date && one.Time == other.Time &&
           IsSameOrPart(one.Number, other.Number);
}

// Others who were paid for the same guests: alone, or with this server.
AlonePayments OtherPayments(const AlonePayments& alone, const AlonePayment& own, bool isOpen) {
    AlonePayments others;
    std::ranges::copy_if(alone, std::back_inserter(others), [&](const AlonePayment& other) {
        return HasSameGuests(other.Bill, own.Bill) && other.Till != own.Till;
    });
    const auto& [kind, table, date, time] = own.Bill;
    // The journal is asked only when the bill is no longer open here, as it may then have been
    // paid with this server. Dividing drops the last two digits of the time: 203015 becomes 2030.
    const auto sale = isOpen ? std::nullopt : Journal_FindLastSaleOfTable(kind, table, {date, time / 100});
    if (sale) others.push_back({own.Bill, sale->Bill.EntryTerminal, sale->Bill.RunningTotal});
    return others;
}

// Deposits are booked first and the tills concerned are told. A voided payment ends there.
// Otherwise other payers for the same guests are noted, and this payment is kept for comparison
// with bills closed later.
void PosServer_PaidAlone(Call<PaidAlone>& call) {
    constexpr size_t most = 1000;
    const OpenedBill& bill = call.Data;
    if (bill.Kind >= BillKinds) return call.Accept(false);
    TrackRecord open{};
    const bool isOpen = IsStillOpen(bill, open);
    const AlonePayment own{bill, call.From.Terminal, isOpen ? +open.RunningTotal : 0};
    // A closed bill gives an empty list, which is no failure; a missing list means that booking
    // failed, and then nothing more is done.
    const auto others = isOpen ? Statistics_BookDeposits(open, own.Till) : std::vector<uint8_t>();
    if (!others) return call.Accept(false);
    for (const uint8_t till : *others) PosServer_PushDeposits(call.Server, till);
    if (call.Question.IsVoided) return call.Accept();
    AlonePayments alone = File_ReadList<AlonePayment>(AlonePaymentsFile());
    const auto opened = static_cast<uint16_t>(bill.Time / 100);
    bool isNoted = true;
    // The note is made for each of the others, even after one has failed; the failure is kept in
    // isNoted and refuses the request at the end.
    for (const AlonePayment& other : OtherPayments(alone, own, isOpen))
        isNoted &= PaidTwice_Note({bill.Kind, bill.Number, opened, other.Till, own.Till, other.Amount});
    const auto isIt = [&](const AlonePayment& known) { return known.Bill == bill && known.Till == own.Till; };
    // A till that repeats its message finds its payment listed already, so the file does not grow.
    if (std::ranges::any_of(alone, isIt)) return call.Accept(isNoted);
    // At 1000 entries the oldest, at the front, makes room, so the file stays bounded.
    if (alone.size() >= most) alone.erase(alone.begin());
    alone.push_back(own);
    call.Accept(isNoted && File_Replace(AlonePaymentsFile(), ArrayBytes(alone)));
}

void PosServer_CardCodeInUse(Call<CardCodeInUse>& call) {
    // FindByCode gives 0 when no card has the code, which makes the answer 0; otherwise it is 1.
    call.Reply({CCardCursor().FindByCode(CodeIn(call.Data)) != 0});
}

void PosServer_CardRequest(Call<CardRequest>& call) {
    CCardCursor card;
    CardBalance balance{};
    if (!card.Read(call.Question.Card)) {
        balance.Amount = Card_MoneyLeft(call.Question.Card); // before the till gives the number to a new card
        // Only a till that sent no code gets a yes for a number without a card, along with the
        // money left on it. With a code it was looking for an existing card.
        return call.Reply(Verdict::Of(CodeIn(call.Data).IsEmpty()), balance);
    }
    // The number alone is not enough: the stored code must match, or the balance is not told.
    if (Text(card.Record.Code) != CodeIn(call.Data)) return call.Accept(false);
    call.Reply(Verdict::Of(true), Card_Balance(card.Number).value_or(balance));
}

void PosServer_MealVoucher(Call<MealVoucher>& call) {
    if (call.Question.Operation == MealVoucher::Withdraw) {
        UsedTicket ticket{};
        // Copies no more than the key's size. Shorter data leaves the rest of the key at zero.
        std::copy_n(call.Data.begin(), std::min(call.Data.size(), UsedTicket::KeySize), RoomOf(ticket).begin());
        return call.Reply(Verdict::Of(true, UsedTickets_Withdraw(ticket)));
    }
    if (call.Question.Operation == MealVoucher::ForgetLost) return Ticket_ForgetLost(call.From.Terminal);
    if (call.Question.Operation != MealVoucher::Register) return;
    ReadTicket read = Ticket_Check(CodeIn(call.Data));
    // The server's own vouchers are listed under till 0, whatever its number.
    read.Ticket.Till = call.From.IsOwnTill() ? 0 : call.From.Terminal;
    // Only a valid voucher that is not merely being checked gets listed. In the other cases there
    // is nothing to store, so the verdict is yes and the state tells the till what was found.
    const bool isNoted = read.State != TicketState::Valid || call.Question.OnlyChecks || UsedTickets_Add(read.Ticket);
    call.Reply(Verdict::Of(isNoted, static_cast<uint32_t>(read.State)));
}

// A handler is reached through its entry here; a new one that is not added stays without requests.
constexpr Handler BookFamily[] = {
    OnOrRefuse<PosServer_WaiterOffer>(),
    On<PosServer_WaiterClock>(),
    On<PosServer_CashMovement>(),
    On<PosServer_GetJustificatif>(),
    On<PosServer_PutJustificatif>(),
    On<PosServer_WaiterPayments>(),
    On<PosServer_AccountPayment>(),
    On<PosServer_AccountMovement>(),
    On<PosServer_AccountSettle>(),
    On<PosServer_AccountPay>(),
    On<PosServer_AccountStatement>(),
    On<PosServer_AccountAddMovement>(),
    On<PosServer_AccountCompact>(),
    On<PosServer_AccountDelete>(),
    On<PosServer_FetchAccount>(),
    On<PosServer_EInvoice>(),
    On<PosServer_CardCharge>(),
    On<PosServer_CardCodeInUse>(),
    On<PosServer_CardRequest>(),
    On<PosServer_MealVoucher>(),
    On<PosServer_CardNews>(),
    On<PosServer_AccountNews>(),
    On<PosServer_PaidAlone>(),
};

} // namespace
} // namespace Net

Handlers BookHandlers() { return Net::BookFamily; }

// The counterpart of PosServer_PaidAlone, for a bill closed after another till reported its
// payment. The amount again belongs to the first of the two tills named, here the one that closed
// the bill. The list is only read, so one payment can match several parts of a table.
void PaidAlone_Compare(const TrackRecord& closed) {
    const Net::OpenedBill bill{closed.Kind, closed.Number, closed.OpenDate, closed.OpenTime};
    for (const Net::AlonePayment& paid : File_ReadList<Net::AlonePayment>(Net::AlonePaymentsFile()))
        if (Net::HasSameGuests(paid.Bill, bill))
            PaidTwice_Note({bill.Kind, bill.Number, static_cast<uint16_t>(bill.Time / 100), closed.EntryTerminal,
                            paid.Till, closed.RunningTotal});
}
