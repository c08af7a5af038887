// What a manager does at the end of a day.
#pragma once

#include "books/TillBooks.h"
#include "data/system/SystemData.h"
#include "fiscal/crypto/NfCrypto.h"
#include "till/Books.h"
#include "till/Technician.h"
#include "zones/DayReportZones.h"
#include "zones/ReportMenuZones.h"
#include "zones/ReportPeriodZones.h"
#include "zones/ReportSectionsZones.h"
#include "zones/Screens.h"
#include "zones/StartZones.h"

// In cents, so 4,20 on paper.
constexpr int32_t CappuccinoPrice = 420;
// The values are offsets from ReportMenuZones::Entry, which Choose adds up; they must follow the
// layout of the report menu.
enum class ReportEntry : uint8_t { Archive = 1, Closing = 3, Reading = 4, Waiters = 8 };

// Quit is reached by way of the function page, so that page is opened first.
inline void SignOff(Till& till) {
    constexpr uint32_t FunctionPage = 5;
    till.TouchKey(Command::LinkPage, FunctionPage);
    till.TouchKey(Command::Quit);
}

// From the start page, and back to it
inline void SellCappuccinos(Till& till, int count, const std::string& code = "1234") {
    // Each cup gets a document of its own, so the count is also the number of documents used.
    till.Type(code + "\r");
    for (int i = 0; i < count; i++) {
        till.TouchText("Cappuccino");
        till.TouchKey(Command::Document, 1);
    }
    Books_Of(till);
    SignOff(till);
}

// The code is typed without a return: with one, as in SellCappuccinos, the till would sign in for
// selling.
inline void OpenReportMenu(Till& till, const char* code = "1234") {
    till.Type(code);
    till.Touch(StartZones::Reports);
}

inline void Choose(Till& till, ReportEntry entry) { till.Touch(ReportMenuZones::Entry + static_cast<uint8_t>(entry)); }

// From the report menu
inline void ShowReport(Till& till, ReportEntry kind, ReportPeriod period = ReportPeriod::Day) {
    Choose(till, kind);
    till.Touch(ReportSectionsZones::Confirm);
    till.Touch(ReportPeriodZones::Period + static_cast<uint8_t>(period));
}

// For messages that come after some work; the default answer is yes.
inline void Awaits(Till& till, const char* text, bool answer = true) {
    WaitFor(till, text);
    till.Answer(answer);
}

// The first box asks whether to reset the counters, the second reports success. Both must be
// answered, or the next touch would meet a box.
inline void ClosePeriod(Till& till, ReportPeriod period = ReportPeriod::Day) {
    ShowReport(till, ReportEntry::Closing, period);
    till.Touch(DayReportZones::Print);
    Awaits(till, "(counters to zero) ?");
    Awaits(till, "ZReport successfully");
}

// Reads the books from the till's disk with its public key. Faults are reported without stopping
// the test, and the caller still gets the books to check totals.
inline TillBooks Audited(Till& till) {
    std::optional<TillBooks> books;
    till.Do([&] { books.emplace(Root_Folder() + "/Flash Disk/Q7R/Nf525", NfCrypto_GetPublicKeyPem160().View()); });
    EXPECT_EQ(books->Faults, std::vector<std::string>());
    return *books;
}
