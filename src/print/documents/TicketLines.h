// The lines that most single tickets have, for paper and fiscal printers alike.
#pragma once

#include "print/form/Ticket.h"

constexpr LineStyle WideLine{DoubleWidth, FiscalStyle::Title, FiscalStyle::Title};
constexpr LineStyle HighLine{DoubleHeight, FiscalStyle::Title, FiscalStyle::Title};

void Ticket_Pair(ReportOut&, const Stringx& left, const Stringx& right, const LineStyle& = PlainLine);
void Ticket_DateLine(ReportOut&);
void Ticket_OperatorLine(ReportOut&, uint16_t waiter);

bool Ticket_Print(uint16_t printer, const std::function<void(ReportOut&)>& content); // false: it did not come out
