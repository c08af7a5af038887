/*
 * Tests serial ports against fake devices, and below them the functions that write to a line and
 * find USB adapters. The port tests run once for a serial and once for a network port, with a
 * device that echoes what it gets, and end by unplugging it. The last test connects a port to a
 * file that takes the place of a printer and answers questions about its state.
 */
#include "core/ports/SerialPort.h"
#include "FakeDevice.h"
#include "TestRoot.h"

#include <gtest/gtest.h>
#include <numeric>

namespace {

std::string Echo(std::string& arrived) { return std::exchange(arrived, {}); }

// Waits for the arrival event and reads into the room that is left, until count bytes are there.
// If nothing arrives within one wait, it returns what it has, so the caller's comparison fails
// instead of hanging.
std::string ReadAll(_CSerialPort& port, size_t count) {
    std::vector<uint8_t> bytes(count);
    size_t done = 0;
    const Handle arrival = port.GetRxEvent();
    while (done < count && Wait_Objects({&arrival, 1}, false, 5000) == 0) done += port.Read(Room(bytes).subspan(done));
    return {bytes.begin(), bytes.begin() + static_cast<ptrdiff_t>(done)};
}

class SerialPortTest : public testing::TestWithParam<bool> {
protected:
    // Declared before Port, so the test's folder is there before the port is made and is removed
    // after it.
    const TestRoot Root;
    _CSerialPort Port{GetParam() ? PortBank::Com : PortBank::Lan};
};

TEST_P(SerialPortTest, CarriesEveryByteUntilItIsUnplugged) {
    // Each of the 256 byte values once, zero and control characters included, which a line that
    // treats its data as text would change.
    std::string all(256, '\0');
    std::iota(all.begin(), all.end(), '\0');
    const Bytes bytes(reinterpret_cast<const uint8_t*>(all.data()), all.size());
    FakeDevice device(GetParam(), Echo);
    ASSERT_TRUE(Port.Open(1));
    EXPECT_FALSE(Port.Open(1));
    EXPECT_TRUE(Port.Configure({.Baud = 38400}));
    EXPECT_TRUE(Port.Write(bytes));
    EXPECT_EQ(ReadAll(Port, all.size()), all);
    EXPECT_FALSE(Port.IsDead());

    device.Unplug();
    const Handle arrival = Port.GetRxEvent();
    // Unplugging raises the arrival event as well, so a waiting reader wakes up; IsDead and an
    // empty RxCount tell it from data.
    EXPECT_EQ(Wait_Objects({&arrival, 1}, false, 5000), 0);
    EXPECT_TRUE(Port.IsDead());
    EXPECT_EQ(Port.RxCount(), 0u);
    EXPECT_TRUE(!Port.Write(bytes) || !Port.Write(bytes)); // a network learns of it with the first bytes
    EXPECT_TRUE(Port.Close());
    EXPECT_FALSE(Port.Close());
    EXPECT_FALSE(Port.Open(1));
}
INSTANTIATE_TEST_SUITE_P(Lines, SerialPortTest, testing::Bool(),
                         [](const auto& line) { return line.param ? "Serial" : "Network"; });

TEST(Line, DropsWhatADeviceDoesNotTake) {
    const TestRoot root;
    int ends[2];
    ASSERT_EQ(socketpair(AF_UNIX, SOCK_STREAM | SOCK_NONBLOCK, 0, ends), 0);
    // More than the socket's buffers take while nobody reads the other end, so the write has to
    // run into its time limit.
    const std::vector<uint8_t> much(10'000'000);
    EXPECT_FALSE(Line_Write(ends[0], much, 20));
    EXPECT_EQ(errno, ETIMEDOUT);
    EXPECT_FALSE(Line_Write(ends[0], std::span(much).first(1), 20)); // closed for good
    close(ends[0]);
    close(ends[1]);
}

TEST(Line, FindsUsbAdaptersByWhatTheyCallThemselves) {
    namespace fs = std::filesystem;
    const TestRoot root;
    const fs::path top = root.Folder, classes = top / "class";
    const std::tuple<const char*, const char*, const char*> adapters[] = {
        {"ttyUSB1", "1-2/1-2:1.0/ttyUSB1", "BXG2"}, {"ttyACM0", "1-3/1-3:1.0", "Scale"}, {"ttyS0", "serial", "BXG2"}};
    for (const auto& [port, device, product] : adapters) {
        fs::create_directories(top / device);
        fs::create_directories(classes / port);
        fs::create_symlink(top / device, classes / port / "device");
        // The product name goes into the first folder of the device's path: two levels above the
        // end of the link for ttyUSB1, one for ttyACM0. The search has to climb a differing number
        // of folders.
        std::ofstream(top / fs::path(device).begin()->string() / "product") << product << '\n';
    }
    // Sorted, though ttyUSB1 was made first. ttyS0 is left out even though its product name would
    // match.
    EXPECT_EQ(UsbSerial_List({}, classes), (std::vector<std::string>{"/dev/ttyACM0", "/dev/ttyUSB1"}));
    EXPECT_EQ(UsbSerial_List("BXG2", classes), std::vector<std::string>{"/dev/ttyUSB1"});
    EXPECT_TRUE(UsbSerial_List("none", classes).empty());
}

TEST(PaperFile, KeepsWhatIsPrintedAndAnswersLikeAPrinter) {
    const TestRoot root;
    FakeDevice::Connect("COM2", "the kitchen.prn");
    const std::string file = root.Folder + "/host/devices/the kitchen.prn";
    _CSerialPort port;
    ASSERT_TRUE(port.Open(2));
    // Both hold the bytes 0x10 0x04; only the question, which goes on with 0x04, is answered.
    const uint8_t text[] = {'a', 0x10, 0x04, 0x01}, question[] = {0x10, 0x04, 0x04};
    EXPECT_TRUE(port.Write(text));
    EXPECT_EQ(port.RxCount(), 0u);
    const std::pair<const char*, int> states[] = {
        {"ready", 0x12}, {"paper end", 0x72}, {"paper low", 0x1E}, {"silent", -1}};
    for (const auto& [state, answer] : states) {
        std::ofstream(file + ".state") << state;
        EXPECT_TRUE(port.Write(question));
        uint8_t byte;
        // -1 stands for no answer at all, which is what the silent state expects.
        EXPECT_EQ(port.ReadByte(byte) ? byte : -1, answer) << state;
    }
    // Just the four bytes of text: the questions were answered but not kept in the file.
    EXPECT_EQ(std::filesystem::file_size(file), sizeof text);
}

} // namespace
