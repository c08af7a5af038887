/*
 * Records cash that goes into or out of the drawer, pays out game winnings and prints the list of
 * movements. The recording functions make a CashMovementRecord, tell the server if the till is
 * linked, book it here and then print it. Once the server has accepted, the result is success even
 * if the booking here fails. CashReport_Print reads the booked movements back and totals them.
 */
#include "customers/cash/CashDesk.h"
#include "core/DateTime.h"
#include "core/file/File.h"
#include "customers/CustomerMessages.h"
#include "customers/Slip.h"
#include "customers/cash/MoneyNote.h"
#include "data/bill/Rows.h"
#include "data/records/Currencies.h"
#include "data/records/Waiters.h"
#include "data/system/Dictionary.h"
#include "data/system/Role.h"
#include "data/table/MasterEdit.h"
#include "link/Requests.h"
#include "link/protocol/AskOnce.h"
#include "print/PrintMessages.h"

namespace {

constexpr SlipStyle Large{DoubleSize, FiscalStyle::Title};

std::optional<Slip> TicketOf(const CashMovementRecord& movement) {
    auto slip = Slip::On(Setup().TicketPrinter);
    if (!slip) return {};
    slip->NowAndWaiter(movement.Waiter);
    slip->Rule();
    slip->Line("|i-|40a", "|i-|s", {movement.Label, movement.Text});
    slip->Line("|12S|9E", "|31S|9E", {Currency_Text(), +movement.Amount}, {DoubleWidth});
    slip->Rule();
    return slip;
}

void PrintBooked(const CashMovementRecord& movement) {
    if (auto slip = TicketOf(movement)) slip->PrintBooked(movement.Amount);
}

void PrintRecordTicket(const CashMovementRecord& movement) {
    auto slip = Slip::On(Setup().TicketPrinter);
    // A fiscal slip takes the plain ticket of PrintBooked instead of this layout.
    if (!slip || slip->IsFiscal()) return PrintBooked(movement);
    slip->Line("|1D|34_|2O", {+movement.Date, +movement.Time});
    slip->Line("|3# |20a|11BPos #|2#", {+movement.Waiter, movement.WaiterName, movement.Terminal});
    slip->Rule();
    // The sign picks the heading: -500 is cash out, 500 is cash in, and 0 counts as in.
    slip->Line("|21a", {Dict_Text({Diz_DrawerManager, movement.Amount < 0 ? "Cash out Amount" : "Cash in Amount"})},
               {DoubleWidth});
    slip->Right(Money_Text(movement.Amount), Large);
    slip->Line("|42a", {movement.Text});
    slip->Rule();
    slip->PrintBooked(movement.Amount);
}

bool Book(const CashMovementRecord& movement) {
    // Money_Finish has to succeed first, then the server, then the booking here; a refusal by
    // either of the first two leaves nothing booked in this till.
    if (!Money_Finish() || (Till_Linked() && !PosLink_CashMovement(movement))) return false;
    const bool isBooked = CashMovement_Book(movement);
    if (isBooked && Till_Linked()) AskedOnce_Booked();
    return isBooked || Till_Linked(); // then its server has it
}

bool Fail() {
    Tell(CustomerSays::Failure);
    return false;
}

// The shop counts what was won by payment. Once the server has a row it must get the others, too.
bool TellServerOfWinnings(uint16_t waiter, std::span<const TrackRow> winnings) {
    bool hasBegun = false;
    for (const TrackRow& row : winnings) {
        CashMovementRecord won = CashMovement_Make(waiter, static_cast<int32_t>(row.Amount), GameRefundLabel);
        won.Payment = row.Item;
        // Payment is set after CashMovement_Make, so the checksum is worked out here, over the
        // finished record.
        won.Crc = Record_Crc(won);
        while (!PosLink_CashMovement(won)) {
            // With three rows, a failure on the first gives up with nothing accepted; a failure on
            // the second or third is repeated until the server takes it.
            if (!hasBegun) return false;
            Tell(CustomerSays::ServerBusy);
        }
        hasBegun = true;
    }
    return true;
}

} // namespace

bool CashInOut_Record(uint16_t waiter, int32_t amount, uint8_t label) {
    const CashMovementRecord movement = CashMovement_Make(waiter, amount, label);
    if (!Book(movement)) return Fail();
    PrintBooked(movement);
    return true;
}

// Without a slip it is not booked. But the slip comes last: whatever becomes of the till or its server, it is true.
bool CashInOut_RecordFreeText(uint16_t waiter, int32_t amount, const Stringx& text) {
    if (!Slip::On(Setup().TicketPrinter)) return Printer_TellFault(Setup().TicketPrinter), false;
    if (!SlipPrinter_IsReady()) return false;
    // The text takes a place among the drawer labels, and 0 means it got none. This comes after
    // the printer checks, so a till that can't print uses up no label.
    const uint8_t label = DrawerTextLabel_AddFreeLabel(text);
    if (label == 0) return Tell(CustomerSays::NotNow, {Word("all labels are taken")}), false;
    const ChangeEntry labels{1, TableType::DrawerLabels, 'O', 0, sizeof(DrawerTextLabel)};
    // The server gets the labels ahead of the movement, which names its label by number.
    if (Till_Linked()) SendUpdate({&labels, 1});
    const CashMovementRecord movement = CashMovement_Make(waiter, amount, label);
    if (!Book(movement)) return Fail();
    PrintRecordTicket(movement);
    return true;
}

bool CashInOut_GameRefund(uint16_t waiter, const TrackRecord& bill) {
    std::vector<TrackRow> winnings;
    int32_t total = 0;
    for (const TrackRow& row : Rows(bill)) {
        if (!Is(row, RowType::Payment) || !row.OnHold) continue;
        winnings.push_back(row);
        // The winnings leave the drawer, so rows of 500 and 300 make a total of -800. This till
        // books that sum as one movement, while the server is sent a movement for each row.
        total -= static_cast<int32_t>(row.Amount);
    }
    if (Till_Linked() && !TellServerOfWinnings(waiter, winnings)) return false;
    StatBatch gifts;
    for (const TrackRow& row : winnings)
        gifts.Add(StatOf(StatKind::Gift, row.Item), 1, static_cast<int32_t>(row.Amount));
    const CashMovementRecord movement = CashMovement_Make(waiter, total, GameRefundLabel);
    const bool isBooked = CashMovement_Book(movement, StatSite::Till, {}, gifts);
    if (isBooked && Till_Linked()) AskedOnce_Booked();
    if (isBooked) PrintBooked(movement);
    return isBooked || Till_Linked(); // then the server has paid it out
}

bool CashReport_Print(uint16_t number, uint16_t printer) {
    auto slip = Slip::On(printer, {.ShopLines = false});
    const auto movements = CashMovements_Read(StatSite::Till);
    // Having no movements counts as not printed, so no empty report comes out.
    if (!slip || movements.empty()) return false;
    slip->NowAndWaiter(number, FiscalStyle::Title);
    slip->Rule(slip->IsFiscal() ? '*' : '_');
    int32_t total = 0;
    for (const CashMovementRecord& movement : movements) {
        slip->Line("|1D|18_Pos |2#|34_|2O", "|1D|9BPos |2#|9B|2O", {+movement.Date, movement.Terminal, +movement.Time});
        slip->Line("|i-|40a", "|i-|t", {movement.Label, movement.Text});
        const Stringx waiter(slip->IsFiscal() ? "|4#-|t" : "|4#-|23a", {+movement.Waiter, movement.WaiterName});
        const Stringx amount("|7E", {+movement.Amount});
        // The amount is in double width, two columns for each character, on a line of 42: one of 7
        // characters leaves 42 - 14 = 28 for the waiter.
        slip->Begin(slip->IsFiscal() ? waiter : waiter.Mid(0, static_cast<uint16_t>(42 - 2 * amount.Length())),
                    NormalPrint);
        slip->Line("|s", "|40S", {amount}, {DoubleWidth, FiscalStyle::Title});
        slip->Rule(slip->IsFiscal() ? '-' : '_');
        total += movement.Amount;
    }
    slip->Right(Money_Text(total), Large);
    return slip->Print();
}
