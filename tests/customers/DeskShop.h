// A shop with a ticket printer, whose operator says yes to every question unless a test says otherwise.
#pragma once

#include "data/accounts/Accounts.h"
#include "data/cards/CardBalances.h"
#include "data/records/Waiters.h"
#include "data/system/SetupEdit.h"
#include "fiscal/FiscalStarts.h"
#include "gui/screen/Messages.h"
#include "journal/store/Maintenance.h"
#include "print/documents/PaperShop.h"
#include <sstream>

#include <gtest/gtest.h>

// Adds to PaperShop a waiter, a customer without tax, a payment, and running accounts, card
// balances, fiscal records and journal. Tests find these by the numbers below.
struct DeskShop : PaperShop {
    static constexpr uint16_t Anna = 7, Miller = 9, Cheque = 6;
    static constexpr int ReceiptPort = 3;

    DeskShop() {
        Put<WaiterRecord>(Anna, "Anna", [](WaiterRecord& anna) { anna.VoidRefund = 1; });
        Put<CustomerRecord>(Miller, "Miller", [](CustomerRecord& customer) {
            Stringx("2 Mill Lane").CopyTo(customer.Address, '\0');
            Stringx("Lyon").CopyTo(customer.City, '\0');
            customer.TaxIndex = CustomerRecord::NoTax;
        });
        Put<PaymentRecord>(Cheque, "Cheque");
        Settings([](SetupRecord& settings) { settings.TicketPrinter = settings.ReportPrinter = ReceiptPrinter; });
        // Comes after the records and settings, and stops at the first service that does not
        // start; the test is then marked as failed.
        EXPECT_TRUE(NF525_Start() && CustomerAccounts_Start() && CardBalances_Start() &&
                    Journal_CreateFile(Journal::Main));
        // The hook is global and keeps this object's address, so it has to be taken back in the
        // destructor, and two shops must not exist at the same time.
        AnswerMessage = [this](const Msg& message, const Stringx& text) {
            Said.emplace_back(text.View());
            return message.Number != SaysNoTo;
        };
    }
    ~DeskShop() {
        AnswerMessage = nullptr;
        CustomerAccounts_Stop();
    }

    static std::vector<std::string> Sheets() { return Paper(ReceiptPort).Sheets(); }

    // Each is opened and closed, and no line is wider than the paper.
    static std::vector<std::string> FiscalSheets(size_t width = 40) {
        std::vector<std::string> sheets;
        bool isOpen = false;
        std::istringstream told(Bytes(ReceiptPort));
        for (std::string line; std::getline(told, line);) {
            // Checks the order with a single comparison: TEXT must find the sheet closed, any
            // other line must find it open. For TEXT that is false against true, for a text line
            // true against false. Afterwards the sheet counts as open unless the line was END.
            EXPECT_NE(std::exchange(isOpen, line != "END"), line == "TEXT") << line;
            if (line == "TEXT") sheets.emplace_back();
            if (!line.starts_with("| ")) continue;
            // The two characters in front of the text are not printed and do not count.
            EXPECT_LE(line.size() - 2, width) << line;
            sheets.back() += line.substr(2) + '\n';
        }
        EXPECT_FALSE(isOpen);
        return sheets;
    }

    void UnplugPrinter() {
        Settings([](SetupRecord& settings) { settings.TicketPrinter = settings.ReportPrinter = 0; });
    }

    // The texts of the boxes that were answered, in the order they came up.
    std::vector<std::string> Said;
    int SaysNoTo = -1; // the number of a box
};

// Looks for each part behind the start of the one found before. A missing part leaves the position
// where it was, so the parts after it are still checked and reported.
inline void ExpectInOrder(const std::string& text, std::initializer_list<const char*> parts) {
    size_t at = 0;
    for (const char* part : parts) {
        const size_t found = text.find(part, at);
        EXPECT_NE(found, text.npos) << part << " is missing, or out of order:\n" << text;
        // One further than the start, not behind the whole part: two parts may overlap, but the
        // same place is not found twice.
        if (found != text.npos) at = found + 1;
    }
}
