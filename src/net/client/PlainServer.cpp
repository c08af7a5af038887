/*
 * Finds out at a log-on whether the server keeps notes of split-off parts, and can pay a part
 * without them. The probe assumes a plain server and sends a note; the answer, which comes as a
 * push, takes that back. CloseAtCounter closes the part at a counter place, then drops or stores
 * what is left of its table.
 */
#include "net/client/PlainServer.h"

#include "data/records/Documents.h"
#include "data/records/Printers.h"
#include "data/system/SetupRecord.h"
#include "link/ServerWait.h"
#include "net/client/BillInHand.h"
#include "net/client/BillNews.h"
#include "net/client/ServerBillDesk.h"
#include "sale/close/CloseMessages.h"
#include "sale/table/SplitOff.h"

namespace Net {
namespace {

bool KeepsNotes = true;

struct NoteAnswered : Notice<NoteSplitOff::AnswerCode> {};
void OnNoteAnswered(Request<NoteAnswered>&) { KeepsNotes = true; }

constexpr PushHandler ProbeAnswers[] = {OnPush<OnNoteAnswered>()};

} // namespace
} // namespace Net

PushHandlers ProbePushes() { return Net::ProbeAnswers; }

void PlainServer_Probe() {
    Net::KeepsNotes = false;
    Server().Send<Net::NoteSplitOff>();
}

bool Server_IsPlain() { return !Net::KeepsNotes; }

ServerClose ServerBillDesk::SettleAtItsPrinter(TrackRecord& part, uint16_t number) {
    CDocumentCursor document;
    CPrinterCursor printer;
    if (!ClientLink_LogOn() || !document.Read(number)) return ServerClose::NoAnswer;
    printer.Read(document.Record.Printer);
    part.Number = Bill_PlaceOf(part).Number;
    part.DocumentType = number;
    part.Terminal = Setup().PosNumber;
    // A printer that names no till is served by this one.
    part.EntryTerminal = printer.Record.PosId ? printer.Record.PosId : part.Terminal;
    if (PosLink_SettleAt(part, part.EntryTerminal)) return ServerClose::Closed;
    Tell(CloseSays::PrintError, {document.Name});
    return ServerClose::NotPrinted;
}

// The rows are paid as their waiter's sale at the counter. Until the rest is stored, they stand on the table as well.
ServerClose ServerBillDesk::CloseAtCounter(TrackRecord& part, TrackRecord rest, uint16_t document) {
    const uint16_t number = part.Number;
    part.Number = 0;
    const BillKey counter = Bill_PlaceOf(part);
    // Closing the part can put the counter's bill in hand, so the table's hold is kept aside and
    // put back afterwards.
    const Hold table = InHand;
    part.Number = counter.Number;
    ClosesPart = IsPartOfBill(part);
    ServerClose result = ServerClose::NoAnswer;
    // Closed only if nothing is stored at the counter place; else the result stays NoAnswer.
    if (!Bill_StoredChecksum(counter)) {
        result = part.PaysByParts ? SettleAtItsPrinter(part, document) : CloseAs(part, document);
        Server().Send<Net::DropBill>({counter.Number, counter.Kind}); // of a pre-bill, or when it has failed
    }
    InHand = table;
    Doubt();
    // The part goes back to its table's number to be settled there; its own number returns at the
    // end.
    part.Number = rest.Number;
    if (result == ServerClose::Closed && SplitOff_Settle(part)) {
        rest.CurrentOperator = part.CurrentOperator;
        Track_HasNoSaleRows(rest) ? Drop(rest) : Store(rest);
    }
    part.Number = number;
    return result;
}
