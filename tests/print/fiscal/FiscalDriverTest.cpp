#include "print/fiscal/FiscalDriver.h"
#include "FakeDevice.h"
#include "TestRoot.h"

#include <gtest/gtest.h>

namespace {

std::string Framed(std::string text) {
    text += '\x03';
    char check = 0;
    for (const char c : text) check ^= c;
    return '\x02' + text + check;
}

// Answers each frame with the next of the list.
FakeDevice::Answer Answers(std::vector<std::string> list) {
    return [list = std::make_shared<std::vector<std::string>>(std::move(list))](std::string& arrived) {
        const size_t end = arrived.find('\x03');
        if (end == std::string::npos || arrived.size() < end + 2 || list->empty()) return std::string();
        arrived.erase(0, end + 2);
        std::string answer = std::move(list->front());
        list->erase(list->begin());
        return answer;
    };
}

struct FiscalDriverTest : testing::Test {
    // What the device got when it answers like this.
    template<class Use> std::string Talk(PrinterType type, std::vector<std::string> answers, Use use) {
        const TestRoot root;
        FakeDevice device(true, Answers(std::move(answers)));
        DeviceLine line({PortKind::Local, 1});
        EXPECT_TRUE(line.Open(Printer_Line(type)));
        use(*FiscalDriver::On(line, type));
        return device.Unplug();
    }
};

TEST_F(FiscalDriverTest, RepeatsOnlyWhatThePrinterRefused) {
    const std::string order = Framed("01106501");
    const struct {
        const char* Outcome;
        std::vector<std::string> Answers;
        int Sent;
    } cases[] = {
        {"ready", {"\x06"}, 1},
        {"ready", {"\x15", "\x06"}, 2},
        {"refused", {"\x15", "\x15", "\x15", "\x06"}, 3},
        {"daily closure due", {"2"}, 1},
        {"wrong answer", {"hello"}, 1},
        {"wrong answer",
         {"\x02"
          "01x\x03?"},
         1},
    };
    for (const auto& c : cases) {
        const std::string got = Talk(PrinterType::FiscalB, c.Answers, [&](FiscalDriver& printer) {
            EXPECT_STREQ(PrinterState_Text(printer.EndText()), c.Outcome);
        });
        std::string expected;
        for (int i = 0; i < c.Sent; i++) expected += order;
        EXPECT_EQ(got, expected) << c.Outcome;
    }
}

TEST_F(FiscalDriverTest, SaysTheWordsOfEachProtocol) {
    const std::vector<std::string> done(9, "\x06");
    EXPECT_EQ(Talk(PrinterType::FiscalA, done,
                   [](FiscalDriver& printer) {
                       printer.BeginText();
                       printer.TextLine(FiscalStyle::Title, "Caf\xE9 ~ and what is far too long for it");
                       printer.SetClock({.Day = 5, .Month = 1, .Year = 2026, .Hour = 9, .Minute = 30, .Second = 0});
                       EXPECT_EQ(printer.Sell({"Coffee", 1000, 250, 1}), PrinterState::Unknown);
                   }),
              Framed("01040011") + Framed("02040034Caf    and what is far too long ") + Framed("03020010930050126"));
    uint32_t number = 0;
    EXPECT_EQ(Talk(PrinterType::FiscalB, {Framed("010042"), Framed("0200041ABCDEFGHIJKLMN"), "\x06", Framed("0400x2")},
                   [&](FiscalDriver& printer) {
                       EXPECT_EQ(printer.ReadReceiptNumber(number), PrinterState::Ready);
                       EXPECT_EQ(printer.SetInvoiceNumber(7), PrinterState::Ready);
                       EXPECT_EQ(printer.ReadReceiptNumber(number), PrinterState::BadAnswer);
                   }),
              Framed("01107000") + Framed("024225") + Framed("03402500007ABCDEFGHIJKLMN") + Framed("04107000"));
    EXPECT_EQ(number, 42u);
}

TEST_F(FiscalDriverTest, ADeskHasAFileForIt) {
    const TestRoot root;
    FakeDevice::Connect("COM1", "fiscal.txt");
    DeviceLine line({PortKind::Local, 1});
    const auto printer = FiscalDriver::On(line, PrinterType::FiscalB);
    uint32_t receipt = 0, invoice = 0;
    for (int i = 0; i < 2; i++) {
        EXPECT_EQ(printer->BeginReceipt(), PrinterState::Ready);
        EXPECT_EQ(printer->Sell({"Coffee", 1000, 250, 1}), PrinterState::Ready);
        EXPECT_EQ(printer->EndReceipt(receipt), PrinterState::Ready);
    }
    printer->SetInvoiceNumber(30);
    printer->BeginInvoice("Miller");
    uint32_t ended;
    printer->EndReceipt(ended);
    printer->ReadInvoiceNumber(invoice);
    EXPECT_EQ(receipt, 2u);
    EXPECT_EQ(invoice, 31u);
    std::ofstream(root.Folder + "/host/devices/fiscal.txt.state") << "closure due";
    EXPECT_EQ(printer->BeginReceipt(), PrinterState::ClosureDue);
    EXPECT_EQ(printer->DailyClosure(), PrinterState::Ready);
    EXPECT_EQ(printer->BeginReceipt(), PrinterState::Ready);
    EXPECT_EQ(FiscalDriver::On(line, PrinterType::Thermal), nullptr);
}

} // namespace
