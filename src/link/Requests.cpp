/*
 * Puts the till's questions to its server and turns the replies into plain results. The ways of
 * asking differ in how they treat a repeat: AskUntilHeard logs on again and asks anew when the
 * link was lost, while bookings such as payments go through AskOnce or AcceptsOnce, as they must
 * not count twice. A new request has to be sorted by whether asking again does harm. Take and
 * Fetch copy a record out of a reply, AskNumber a single value.
 */
#include "link/Requests.h"

#include "core/Stringx.h"
#include "data/accounts/Accounts.h"
#include "data/bill/TrackRecord.h"
#include "data/cards/CardBalances.h"
#include "data/items/StockLevel.h"
#include "data/records/CashMovement.h"
#include "data/records/DaySummary.h"
#include "data/records/Justificatifs.h"
#include "data/records/Reservations.h"
#include "data/system/SetupRecord.h"
#include "link/ServerLink.h"
#include "link/ServerWait.h"
#include "link/protocol/AskOnce.h"
#include "platform/Thread.h"

namespace {

template<class C>
std::optional<uint32_t> AskNumber(const typename C::Question& question = {}, const typename C::Data& data = {}) {
    const auto reply = Server().Ask<C>(question, data);
    return reply ? std::optional(reply->Answer.Value) : std::nullopt;
}

template<class R> bool Take(R& record, const auto& reply) {
    // The caller's record is overwritten only when the reply brings data; otherwise it keeps its
    // content.
    const std::optional<R> sent = reply ? std::optional<R>(reply->Data) : std::nullopt;
    if (sent) record = *sent;
    return sent.has_value();
}
template<class C, class R>
bool Fetch(R& record, const typename C::Question& question, const typename C::Data& data = {}) {
    return Take(record, Server().Ask<C>(question, data));
}

// What may be asked any number of times, by a screen that can do nothing without it
template<class C>
std::optional<Net::Reply<C>> AskUntilHeard(const typename C::Question& question, const typename C::Data& data = {}) {
    while (ClientLink_LogOn()) {
        auto reply = Server().Ask<C>(question, data);
        // No reply while the link still stands is final and goes back empty. Only a lost link
        // leads to another log-on and another question; when the log-on fails, the loop ends with
        // nothing.
        if (reply || Server().IsConnected()) return reply;
    }
    return std::nullopt;
}

template<size_t Most> Net::Letters<Most> TextOf(const Stringx& text) {
    // Longer text is cut at Most letters, and no terminator is added.
    const std::string_view letters = text.View().substr(0, Most);
    return {letters.begin(), letters.end()};
}

} // namespace

bool PosLink_SetLogonGate(bool open) { return Server().Accepts<Net::LogonGate>({open}); }
void PosLink_SendTillsAway() {
    PosLink_SetLogonGate(false);
    // With the gate left closed, the tills that were sent away could not come back.
    PosLink_SetLogonGate(true);
}
// Announces the start or the end of a Z report. At the end there is nothing to wait for. At the
// start the server is pinged until it accepts, for about 20 seconds; a missing reply gives false
// at once. After a false the state may already be set on the server, and nothing here takes it
// back: that needs a call with false.
bool PosLink_SetZReportState(bool runs) {
    if (!Server().Send<Net::ZReportState>({runs})) return false;
    if (!runs) return true;
    constexpr uint32_t patienceMs = 20'000;
    constexpr int pauseMs = 50;
    std::optional<ServerWaitBox> box;
    for (const uint32_t since = Ticks_Now();;) {
        const auto answer = Server().Ask<Net::Ping>();
        if (!answer || answer->Answer.IsAccepted()) return answer.has_value();
        if (Ticks_Now() - since >= patienceMs) return false;
        // The box appears after the first refusal, so a server that is ready at once shows none.
        if (!box) box.emplace();
        Server().Serve(pauseMs); // one of them may be waiting for a printer of this till
    }
}
bool PosLink_SetSessionValue(Net::SessionValue which, uint16_t value) {
    return Server().Accepts<Net::SetSessionValue>({which, value});
}
// True tells that a reply came, whatever it says.
bool PosLink_EmailWorker(bool runs) { return Server().Ask<Net::EmailWorker>({runs}).has_value(); }
bool PosLink_ReloadCycle() { return Server().Send<Net::ReloadCycle>(); }

std::optional<uint32_t> PosLink_ClaimDataTable(uint16_t table) { return AskNumber<Net::ClaimDataTable>({table}); }
bool PosLink_Claim(uint16_t type, uint8_t terminal, uint32_t number) {
    const auto reply = AskUntilHeard<Net::ClaimDocument>({type, terminal, number});
    // A value of 0 means that the claim was not granted.
    return reply && reply->Answer.Value != 0;
}
// The same command with a default question gives the claim back.
bool PosLink_ReleaseClaim() { return AskNumber<Net::ClaimDocument>().has_value(); }
bool PosLink_ClaimNumber(uint8_t number) { return Server().Accepts<Net::ClaimNumber>({number}); }
bool PosLink_StopCourseTimer(uint8_t kind, uint16_t number) {
    return Server().Accepts<Net::StopCourseTimer>({number, kind});
}
uint16_t PosLink_NextCounter() { return static_cast<uint16_t>(AskNumber<Net::NextCounter>().value_or(0)); }

uint16_t PosLink_SetWaiterCode(uint16_t waiter, bool onlyIfFree, const Stringx& code) {
    // 15 letters and the terminator make 16, the most this text can hold: a code of 20 letters
    // keeps its first 15.
    Net::WaiterCode::Data text = TextOf<16>(code.Mid(0, 15));
    text.push_back('\0');
    return static_cast<uint16_t>(AskNumber<Net::WaiterCode>({waiter, onlyIfFree}, text).value_or(Net::Refused));
}

// The guest has its paper by then. A server that has not heard of it when the cable is back refuses: it is told anew.
void PosLink_WaiterOffer(const Net::OfferedAmount& offer) {
    using Command = Net::WaiterOffer;
    // Built once before the loop, so that a repeat carries the very same frame.
    const LinkFrame frame = Net::FrameOf<Command>({1}, offer);
    for (uint32_t logOns = ClientLink_LogOns();; logOns = ClientLink_LogOns()) {
        const auto answer = ExchangeOnce(frame, Command::AnswerCode, Command::WaitMs);
        const bool isCounted = answer && answer->Head.Command == Net::Accepted;
        // A log-on count that has moved, say from 4 to 5, means that the link was built anew
        // during the exchange, and the offer is sent again. With the count still at 4 it is given
        // up.
        if (isCounted || ClientLink_LogOns() == logOns) return;
    }
}

uint16_t PosLink_WaiterClock(Net::ClockStep step, uint16_t waiter) {
    const auto reply = AskUntilHeard<Net::WaiterClock>({step, waiter}); // whoever is there already comes only once
    return reply ? static_cast<uint16_t>(reply->Answer.Value) : uint16_t{0};
}
bool PosLink_CashMovement(const CashMovementRecord& movement) { return AcceptsOnce<Net::CashMovement>({}, movement); }
bool PosLink_GetJustificatif(JustificatifRecord& record, uint16_t type, uint32_t number, uint16_t terminal) {
    return Take(record, AskUntilHeard<Net::GetJustificatif>({type, terminal, number}));
}
bool PosLink_PutJustificatif(const JustificatifRecord& record, int32_t count, int32_t amount) {
    return AcceptsOnce<Net::PutJustificatif>({count, amount}, record);
}
bool PosLink_WaiterPayments(std::span<const Net::ReportRow> rows, uint16_t by, uint16_t waiter) {
    // The count goes out in 16 bits, so there must not be more than 65535 rows.
    return AcceptsOnce<Net::WaiterPayments>({static_cast<uint16_t>(rows.size()), Setup().PosNumber, by, waiter}, rows);
}
bool PosLink_GetReportSummary(TrueReportSummary& summary, uint8_t selector) {
    return Fetch<Net::ReportSummary>(summary, {selector});
}

uint8_t PosLink_ClearAfterZ(uint16_t zNumber, uint8_t period, bool training) {
    const auto reply = Server().Ask<Net::ClearAfterZ>({zNumber, period, 0, training});
    if (!reply) return 255;
    return reply->Answer.IsAccepted() ? 0 : static_cast<uint8_t>(reply->Answer.Value);
}

bool PosLink_AccountPayment(const Net::AccountPaymentData& payment, std::span<const uint32_t> settles) {
    return AcceptsOnce<Net::AccountPayment>({}, {payment, settles});
}
bool PosLink_AccountMovement(const AccountRecord& account, uint16_t type, uint16_t by, uint16_t payment,
                             int32_t amount) {
    return AcceptsOnce<Net::PostAccountMovement>({}, {{type, by, payment, amount, 0}, account});
}
bool PosLink_AccountSettle(uint16_t customer, uint16_t reference, std::span<const uint32_t> offsets) {
    return AcceptsOnce<Net::AccountSettle>({customer, reference, static_cast<uint32_t>(offsets.size())}, offsets);
}
bool PosLink_AccountCompact(uint16_t by, uint16_t customer) {
    return Server().Accepts<Net::AccountCompact>({by, customer});
}
bool PosLink_FetchListRecord(AccountRecord& account, uint16_t customer) {
    return Take(account, AskUntilHeard<Net::FetchAccount>({customer}));
}
bool PosLink_AccountPay(uint16_t by, uint16_t customer, int32_t amount, std::span<const uint32_t> offsets) {
    // Without offsets the server is not asked and the result is false.
    return !offsets.empty() && AcceptsOnce<Net::AccountPay>({by, customer, amount}, offsets);
}
bool PosLink_AccountStatement(const Net::AccountStatement::Question& statement, std::span<const uint32_t> offsets) {
    return AcceptsOnce<Net::AccountStatement>(statement, offsets);
}
bool PosLink_AccountDelete(uint16_t customer, uint32_t movements) {
    return Server().Accepts<Net::AccountDelete>({customer, movements});
}

uint32_t PosLink_EInvoiceCheck(uint16_t customer, uint16_t type) {
    constexpr uint32_t noNumber = 11;
    return AskNumber<Net::EInvoiceCheck>({customer, type}).value_or(noNumber);
}

// The server takes each charge back once, however often it is asked.
std::optional<uint32_t> PosLink_HotelCharge(const TrackRecord& bill) {
    const auto reply = AskUntilHeard<Net::HotelCharge>({}, bill);
    return reply ? std::optional<uint32_t>(reply->Answer.Result) : std::nullopt;
}

std::optional<Net::CardCharge::Answer> PosLink_CardCharge(const Net::CardCharge::Question& charge,
                                                          const CardBalance& after) {
    const auto reply = AskOnce<Net::CardCharge>(charge, {after, std::nullopt});
    // Refused with a second value other than 0 still goes to the caller, who must look at First
    // before using the answer.
    if (!reply || (reply->Answer.First == Net::Refused && reply->Answer.Second == 0)) return std::nullopt;
    return reply->Answer;
}

std::optional<bool> PosLink_CardCodeInUse(const Stringx& code) {
    // Refused stands in for a missing answer here, so both end as nothing; 0 gives false and other
    // values give true.
    const uint32_t answer = AskNumber<Net::CardCodeInUse>({}, TextOf<31>(code)).value_or(Net::Refused);
    return answer == Net::Refused ? std::nullopt : std::optional(answer != 0);
}

bool PosLink_CardRequest(CardBalance& balance, uint16_t card, const Stringx& code) {
    return Fetch<Net::CardRequest>(balance, {card}, TextOf<31>(code));
}

uint8_t PosLink_MealVoucher(char operation, Bytes codeOrKey, bool onlyChecks) {
    const Net::MealVoucher::Question question{static_cast<uint8_t>(operation), onlyChecks};
    const Net::MealVoucher::Data code{codeOrKey.begin(), codeOrKey.end()};
    const bool isTaken = operation == Net::MealVoucher::Register && !onlyChecks; // a second time it would be used
    const auto reply =
        isTaken ? AskOnce<Net::MealVoucher>(question, code) : Server().Ask<Net::MealVoucher>(question, code);
    // 0 stands for a missing answer and for a refusal alike.
    return reply && reply->Answer.IsAccepted() ? static_cast<uint8_t>(reply->Answer.Value) : 0;
}

bool PosLink_SendStockMove(const StockLevel& level, std::optional<int> more) {
    // The flag tells a missing number from a real 0: the first goes as {false, 0}, the second as
    // {true, 0}.
    return Server().Ask<Net::StockMove>({more.has_value(), more.value_or(0)}, level).has_value();
}

std::optional<uint16_t> PosLink_Reservation(Net::ReservationStep step, Bytes data) {
    const auto reply = Server().Ask<Net::Reservation>({step}, data);
    if (!reply || !reply->Answer.IsAccepted()) return std::nullopt;
    return static_cast<uint16_t>(reply->Answer.Value);
}

// An older server passes on only those with a table. Who knows of one that has lost its table goes on expecting its
// guests.
void PosLink_SendReservations() {
    using enum Net::ReservationStep;
    // A failure ends the whole run. What was not noted as sent comes again with the next call, in
    // full, including a Delete that had already gone through.
    for (const UnsentReservation& news : Reservation_AllUnsent()) {
        const bool changesDay = news.Known.Table && news.Known.Date != news.Now.Date;
        // A reservation that had a table and moves to another day is first deleted as the server
        // knows it, with its old date, and then sent anew.
        if (changesDay && !PosLink_Reservation(Delete, BytesOf(news.Known))) return;
        std::vector<ReservationRecord> steps{news.Now};
        if (news.Known.Table && !news.Now.Table) { // the first one tells the server to pass both on
            // A reservation that had table 12 and now has none goes as two records: the present
            // one with table 12, then the present one with table 0.
            steps.insert(steps.begin(), news.Now);
            steps.front().Table = news.Known.Table;
        }
        if (!PosLink_Reservation(Update, ArrayBytes(steps))) return;
        Reservation_NoteSent(news.Now);
    }
}
