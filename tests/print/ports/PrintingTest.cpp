#include "print/ports/Printing.h"
#include "FakeDevice.h"
#include "TestRoot.h"

#include <gtest/gtest.h>

namespace {

using enum PrintResult;

const std::string Ticket = "2 x Coffee\r\n", Ready = "\x12";

// A receipt printer: answers the four questions for its state, prints the rest.
FakeDevice::Answer Printer(std::array<std::string, 4> answers, bool diesWhilePrinting = false) {
    return [=](std::string& arrived) -> std::optional<std::string> {
        if (diesWhilePrinting && !arrived.empty() && arrived[0] != '\x10') return std::nullopt;
        std::string reply;
        for (size_t at; (at = arrived.find("\x10\x04")) != std::string::npos && at + 2 < arrived.size();) {
            reply += answers[static_cast<size_t>(arrived[at + 2] - 1)];
            arrived.erase(0, at + 3);
        }
        return reply;
    };
}
const FakeDevice::Answer Sound = Printer({Ready, Ready, Ready, Ready});

PrinterRecord On(PortKind kind, uint16_t timeOut = 50) {
    PrinterRecord printer{};
    printer.PortType = static_cast<uint8_t>(kind);
    printer.Port = 1;
    printer.TimeOut = timeOut;
    return printer;
}

int CountOf(const std::string& text, const std::string& wanted) {
    int count = 0;
    for (size_t at = 0; (at = text.find(wanted, at)) != std::string::npos; at += wanted.size()) count++;
    return count;
}

TEST(Printing, NamesWhatIsWrongAndPrintsNothingTwice) {
    const struct {
        const char* Why;
        std::array<std::string, 4> Answers;
        PrintResult Result;
        int Tickets;
        bool Dies = false;
    } cases[] = {
        {"ready", {Ready, Ready, Ready, Ready}, Printed, 1},
        {"no answer", {}, NotPrinted, 0},
        {"wrong answer", {"What?", "?", "?", "?"}, NotPrinted, 0},
        {"no paper", {"\x1A", "\x32", Ready, "\x72"}, NotPrinted, 0},
        {"cover open", {"\x1A", "\x16", Ready, Ready}, NotPrinted, 0},
        {"off-line", {"\x1A", "", "", ""}, NotPrinted, 0},
        {"no paper", {Ready, Ready, Ready, "\x72"}, PaperEnd, 1},
        {"paper low", {Ready, Ready, Ready, "\x1E"}, PaperLow, 1},
        {"mark not found", {Ready, Ready, "\x16", Ready}, MarkNotFound, 1},
        {"no answer", {Ready, Ready, "", ""}, Printed, 1},
        {"connection lost", {Ready, Ready, Ready, Ready}, Printed, 1, true},
    };
    for (const PortKind kind : {PortKind::Local, PortKind::Lan}) {
        for (const auto& c : cases) {
            const TestRoot root;
            FakeDevice device(kind == PortKind::Local, Printer(c.Answers, c.Dies));
            const bool isSilent =
                std::ranges::count(c.Answers, "") > 0; // what does answer may be slow, on a busy machine
            const PrintOutcome outcome = Printer_Print(On(kind, isSilent ? 300 : 5000), Ticket);
            EXPECT_EQ(outcome.Result, c.Result) << c.Why;
            EXPECT_STREQ(PrinterState_Text(outcome.Why), c.Why);
            EXPECT_EQ(CountOf(device.Unplug(), Ticket), c.Tickets) << c.Why;
        }
    }
    const TestRoot root;
    FakeDevice::Connect("COM1", "/dev/none");
    EXPECT_EQ(Printer_Print(On(PortKind::Local), Ticket).Why, PrinterState::NotConnected);
    EXPECT_EQ(Printer_Print(PrinterRecord{}, Ticket).Why, PrinterState::NotConnected);
}

TEST(Printing, TellsThatTheLidWasOpenedMeanwhile) {
    const TestRoot root;
    bool hasText = false;
    FakeDevice device(true, [&](std::string& arrived) {
        hasText |= arrived.find(Ticket) != std::string::npos;
        return (hasText ? Printer({"\x1A", "\x16", Ready, Ready}) : Sound)(arrived);
    });
    const PrintOutcome outcome = Printer_Print(On(PortKind::Local, 5000), Ticket);
    EXPECT_EQ(outcome.Result, Printed);
    EXPECT_EQ(outcome.Why, PrinterState::CoverOpen);
}

TEST(Printing, TextsFromManyThreadsDontMix) {
    const TestRoot root;
    FakeDevice device(false, Sound);
    std::vector<std::string> texts;
    for (char letter = 'a'; letter < 'i'; letter++) texts.push_back("<" + std::string(3000, letter) + ">");
    std::vector<std::thread> tills;
    for (const std::string& text : texts)
        tills.emplace_back([&] { EXPECT_EQ(Printer_Print(On(PortKind::Lan, 5000), text).Result, Printed); });
    for (std::thread& till : tills) till.join();
    const std::string paper = device.Unplug();
    for (const std::string& text : texts) EXPECT_EQ(CountOf(paper, text), 1);
}

TEST(Printing, ASlowPrinterKeepsNobodyWaiting) {
    const TestRoot root;
    std::promise<void> awake;
    FakeDevice slow(true, [awake = awake.get_future().share()](std::string& text) {
        awake.wait();
        return Sound(text);
    });
    FakeDevice fast(false, Sound);
    const PrinterRecord late = On(PortKind::Local, 20000);
    auto first = Printers_Queue(late, "first "), second = Printers_Queue(late, "second ", 2);
    EXPECT_EQ(Printers_Queue(On(PortKind::Lan, 5000), Ticket).get().Result, Printed);
    EXPECT_EQ(first.wait_for(std::chrono::seconds(0)), std::future_status::timeout);
    awake.set_value();
    EXPECT_EQ(first.get().Result, Printed);
    EXPECT_EQ(second.get().Result, Printed);
    Printers_Stop();
    const std::string paper = slow.Unplug();
    EXPECT_LT(paper.find("first "), paper.find("second second "));
    EXPECT_EQ(CountOf(paper, "first ") + CountOf(paper, "second "), 3);
}

} // namespace
