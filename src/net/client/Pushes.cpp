/*
 * Takes what the server sends unasked. PosLink_Dispatch finds the handler by the frame's command;
 * the handlers change stock, locks, counters or the hold on the open bill, and note what must be
 * drawn anew. The list of open bills comes in blocks, is gathered in Arriving and is handed out
 * once, after the last one. Pushes_Begin clears that state for a new connection, or blocks of the
 * old one would mix with it.
 */
#include "net/client/Pushes.h"

#include "bill/stock/StockControl.h"
#include "data/system/Dictionary.h"
#include "data/system/Role.h"
#include "data/system/SystemData.h"
#include "gui/screen/Messages.h"
#include "gui/screen/Modal.h"
#include "gui/screen/StatusBar.h"
#include "link/ServerLink.h"
#include "link/ServerWait.h"
#include "link/protocol/BookCommands.h"
#include "net/client/BillNews.h"
#include "net/client/MasterData.h"
#include "net/client/PeriodEnd.h"
#include "net/client/PlainServer.h"
#include "net/client/ServerBillDesk.h"
#include "reports/PostedRequests.h"
#include "sale/reservations/ReservationDesk.h"

namespace Net {
namespace {

OpenBillList Arriving;
bool HasAllBills = false, WaitsForZReport = false;
TickResult ToDraw = TickResult::Nothing;

void PosLink_OnLogonBlock(Request<LogOnBlock>& block) {
    // A block that can't be read ends the link rather than leave a list with gaps.
    if (!LogOnBlock_Read(block.Data, Arriving)) return Server().Close();
    HasAllBills = block.Question.IsLast;
}

void PosLink_AnswerKeepAlive(Request<KeepAlive>&) {
    // Kind 255 with number 0 says that no bill is in hand.
    constexpr BillKey none{255, 0};
    const BillKey open = ServerBills().OpenBill().value_or(none);
    Server().Send<KeepAliveReply>({open.Number, open.Kind});
}

void PosLink_WaitZReport(Request<ZReportWait>& push) {
    const bool wasWaiting = std::exchange(WaitsForZReport, push.Question.Value != 0);
    if (wasWaiting || !WaitsForZReport) return;
    Server().Send<SetSessionValue>({SessionValue::LastBillPage, 0}); // nobody goes on in its list of bills afterwards
    constexpr Msg wait{19, "Wait for ZReport execution!!"};
    const ServerWaitBox box(wait); // else a payment would be missing, and the receipt that is touched next take cash
    // Put back as it was afterwards, since it may have been on before.
    const bool wasServingOff = std::exchange(SystemData.ServingOff, true);
    // The handler runs again inside this loop: Serve takes the push with value 0, which clears the
    // flag and ends the box. A repeated push with another value returns early above, so a second
    // box doesn't open. A lost link ends the wait, too.
    RunModal([] {
        Server().Serve();
        return WaitsForZReport && Server().IsConnected() ? std::nullopt : std::optional(true);
    });
    SystemData.ServingOff = wasServingOff;
    WaitsForZReport = false;
    Pushes_Note(TickResult::BillsErased);
}

void OnReportReset(Request<ReportReset>& push) {
    // Checked before the cast, so that a number beyond the last period does nothing.
    if (push.Question.Period > static_cast<uint8_t>(ReportPeriod::Shifts)) return;
    PosClient_ResetReports(static_cast<ReportPeriod>(push.Question.Period), push.Question.IsTraining == 1,
                           std::nullopt);
}

void OnBillsErased(Request<BillsErased>& push) {
    const auto kind = static_cast<uint8_t>(push.Question.Erased);
    if (push.Question.Erased > BillKinds) return; // a late refusal
    if (Till_IsClient()) Report_ResetAfterServerZ(kind, static_cast<uint16_t>(push.Question.Operator));
    TableLocks.Remove({kind, 0});
    ServerBills().Doubt();
    Pushes_Note(TickResult::BillsErased);
}

void OnListVersion(Request<ListVersion>& push) {
    SystemData.CounterSales = static_cast<uint16_t>(push.Question.Value);
    Pushes_Note(TickResult::BillsChanged);
}

// The server's own till sees the server's stock.
void PosLink_OnStockRelay(Request<StockRelay>& push) {
    if (Till_IsClient()) {
        Stock().SetEntry(push.Data);
        Stock().Save();
    }
    SystemData_NextSequence();
}

void PosLink_OnStockLevels(Request<StockLevels>& push) { Stock_TakeLevels(push.Data); }

void PosLink_OnReservationRelay(Request<ReservationRelay>& push) {
    Reservations_TakeOver(push.Question.Step, push.Data);
    Pushes_Note(TickResult::BillsChanged);
}

void OnCloneReady(Request<CloneReady>& push) {
    if (push.Question.Sort != CloneReady::OfClone) return;
    StatusBar.AddMessage(CloneReady::OfClone, Word("Waiting for RQM upgrade"));
    SystemData.ClonePackage = push.Question.Package;
}

constexpr PushHandler SessionPushes[] = {
    OnPush<PosLink_OnLogonBlock>(), OnPush<PosLink_AnswerKeepAlive>(), OnPush<PosLink_WaitZReport>(),
    OnPush<OnReportReset>(),        OnPush<OnBillsErased>(),           OnPush<OnListVersion>(),
    OnPush<PosLink_OnStockRelay>(), OnPush<PosLink_OnStockLevels>(),   OnPush<PosLink_OnReservationRelay>(),
    OnPush<OnCloneReady>(),
};

} // namespace
} // namespace Net

// The first row with the command's code takes the frame; a command without a row is passed over.
void PosLink_Dispatch(const LinkFrame& frame) {
    for (const PushHandlers family : {PushHandlers(Net::SessionPushes), BillPushes(), DocumentPushes(), JournalPushes(),
                                      MasterDataPushes(), ProbePushes()})
        for (const PushHandler& handler : family)
            if (handler.Code == frame.Head.Command) return handler.Take(frame);
}

void Pushes_Begin() {
    Net::Arriving = {};
    Net::HasAllBills = Net::WaitsForZReport = false;
}

std::optional<OpenBillList> Pushes_TakeBillList() {
    // Resets the flag, so the list is given once; until the last block has come there is none.
    if (!std::exchange(Net::HasAllBills, false)) return std::nullopt;
    return std::exchange(Net::Arriving, {});
}
// The greatest result noted since the last take wins, so a lesser one that comes later doesn't
// hide it.
void Pushes_Note(TickResult result) { Net::ToDraw = std::max(Net::ToDraw, result); }
TickResult Pushes_TakeResult() { return std::exchange(Net::ToDraw, TickResult::Nothing); }
