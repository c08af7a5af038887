// The prints of accounts, cards and cash. Receipt printers and fiscal printers of the second protocol take them, each
// with columns of its own.
#pragma once

#include "print/form/Ticket.h"
#include "reports/form/Lines.h"

struct SlipStyle {
    uint8_t Mode = NormalPrint;
    FiscalStyle Fiscal = FiscalStyle::Line;
};

class Slip {
public:
    enum Printers { Usual, AnyFiscal }; // the first protocol, too
    static std::optional<Slip> On(uint16_t printer, const TicketFrame& = {}, Printers = Usual); // nothing: none of them

    bool IsFiscal() const { return !Sheet.Paper(); }
    int Width(uint8_t mode = NormalPrint) const;

    void Line(const char* form, Args = {}, SlipStyle = {});
    void Line(const char* onPaper, const char* fiscal, Args, SlipStyle = {}); // null: not on that one
    void Rule(char fill = '_', SlipStyle = {});
    void Right(const Stringx&, SlipStyle = {});
    void Pair(const Stringx& left, const Stringx& right, SlipStyle = {});
    void Begin(const Stringx& text, uint8_t mode); // the next line goes on behind it, in another kind of print
    void Lines(std::string_view ready);            // of a receipt printer
    void Reverse(bool on);

    void NowAndWaiter(uint16_t waiter, FiscalStyle = FiscalStyle::Line); // when it was printed, by whom and where

    bool Print();
    bool PrintOrTell(bool whole = false); // then it is not printed if its end may be missing
    bool PrintBooked(int32_t amount);     // of money that nobody may book again because its slip is missing

private:
    Slip(Ticket sheet, const Stringx& printer) : Sheet(std::move(sheet)), PrinterName(printer) {}
    bool AsksToGiveUp() const; // while it stays silent in the middle of a long text

    Ticket Sheet;
    Stringx PrinterName;
};

bool SlipPrinter_IsReady();                    // else it is told
Stringx Money_Text(int32_t amount, int width); // in a column
