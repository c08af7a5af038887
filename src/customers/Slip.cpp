/*
 * Builds and prints the slips of accounts, cards and cash, on paper or on a fiscal printer. On
 * checks the printer and makes the sheet, the line methods fill it, and one of the print methods
 * sends it at the end. Where the two kinds of printer differ, IsFiscal decides, which only looks
 * whether the sheet has paper. The print methods differ in what they tell and in what they count
 * as printed.
 */
#include "customers/Slip.h"
#include "core/DateTime.h"
#include "customers/CustomerMessages.h"
#include "data/records/Currencies.h"
#include "data/records/Waiters.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "gui/screen/Messages.h"
#include "print/PrintMessages.h"
#include "print/documents/PaperNote.h"
#include "print/ports/PrinterTable.h"

std::optional<Slip> Slip::On(uint16_t number, const TicketFrame& frame, Printers printers) {
    CPrinterCursor printer;
    if (!printer.Read(number)) return {};
    const PrinterType type = printer.Record.Type;
    const bool isUsual = type == PrinterType::Thermal || type == PrinterType::Maker || type == PrinterType::FiscalB;
    // The three usual types are taken in any case, FiscalA only when the caller passes AnyFiscal.
    if (!isUsual && (type != PrinterType::FiscalA || printers != AnyFiscal)) return {};
    auto ticket = Ticket::For(number, frame);
    if (!ticket) return {};
    return Slip(std::move(*ticket), printer.Name);
}

int Slip::Width(uint8_t mode) const {
    if (IsFiscal()) return Sheet.Out().Width();
    // A paper of 42 columns holds 21 characters in double width.
    return Sheet.Paper()->NormalWidth() / (mode & DoubleWidth ? 2 : 1);
}

void Slip::Line(const char* form, Args args, SlipStyle style) {
    Sheet.Out().Line(Stringx(form, args).View(), {style.Mode, style.Fiscal, style.Fiscal});
}

void Slip::Line(const char* onPaper, const char* fiscal, Args args, SlipStyle style) {
    if (const char* form = IsFiscal() ? fiscal : onPaper) Line(form, args, style);
}

void Slip::Rule(char fill, SlipStyle style) { Line("|?C", {Width(style.Mode), fill}, style); }

void Slip::Right(const Stringx& text, SlipStyle style) { Line("|?S", {Width(style.Mode), text}, style); }

void Slip::Pair(const Stringx& left, const Stringx& right, SlipStyle style) {
    // With 42 columns and 8 characters on the right, 34 is passed on; a right text longer than the
    // line gives 0, not a negative number.
    Line("|t |?_|s", {left, std::max(Width(style.Mode) - right.Length(), 0), right}, style);
}

void Slip::Begin(const Stringx& text, uint8_t mode) {
    // Without paper there is nothing to append to: the text becomes a line of its own, and the
    // mode is dropped.
    if (IsFiscal()) return Line("|s", {text});
    Sheet.Paper()->Mode(mode);
    Sheet.Paper()->Append(text.View());
}

void Slip::Lines(std::string_view ready) {
    if (IsFiscal()) return;
    Sheet.Paper()->Mode(NormalPrint);
    Sheet.Paper()->Append(ready);
}

void Slip::Reverse(bool on) { Sheet.Out().Command(PrinterCommand::Reverse, on); }

void Slip::NowAndWaiter(uint16_t number, FiscalStyle style) {
    // Read once, so that date and time belong to the same moment.
    const DateText now = Date_NowText();
    CWaiterCursor waiter;
    waiter.Read(number);
    Pair(now.Date, now.Time);
    Pair({"|3# |20a", {number, waiter.Name}}, {"Pos #|2#", {Setup().PosNumber}}, {DoubleHeight, style});
}

bool Slip::Print() { return Print_TellDoubt(Sheet.Print()); }

bool Slip::AsksToGiveUp() const {
    return Confirm(CustomerSays::NoReply, {PrinterName, Dict_Text({Diz_Msg, "Abort this activity ?"})});
}

bool Slip::PrintOrTell(bool whole) {
    bool hasGivenUp = false;
    const PrintOutcome paper = Sheet.Print([&] { return hasGivenUp = AsksToGiveUp(); });
    // When the operator himself gave up, the result is only looked at and no longer told.
    const bool isPrinted = hasGivenUp ? WasPrinted(paper.Result) : Print_Tell(paper);
    // With whole, a doubtful print counts as a failure.
    return isPrinted && !(whole && paper.IsDoubtful());
}

bool Slip::PrintBooked(int32_t amount) {
    const PaperNote note(Money_Text(amount, 0));
    const PrintOutcome paper = Sheet.Print([this] { return AsksToGiveUp(); });
    // If nothing was printed, the message names the amount as booked. False then speaks of the
    // slip, not of the booking.
    if (WasPrinted(paper.Result)) return Print_Tell(paper);
    Tell(CustomerSays::Booked, {Dict_Text({Diz_Msg, "Booked already :"}), amount, paper.Fault()});
    return false;
}

bool SlipPrinter_IsReady() {
    const uint16_t printer = Setup().TicketPrinter;
    const auto isReady = [=] {
        // It lives only as long as the lambda, so it is gone before a fault is told.
        const WaitBox box(CustomerSays::Wait);
        return Printer_IsReady(printer);
    };
    if (isReady()) return true;
    Printer_TellFault(printer);
    return false;
}

Stringx Money_Text(int32_t amount, int width) { return {"|t |?E", {Currency_Text(), width, amount}}; }
