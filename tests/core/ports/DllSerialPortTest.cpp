/*
 * Drives a serial port through a board library that returns what is written to it, and checks
 * which calls are refused before Open, while open and after Close.
 */
#include "core/ports/DllSerialPort.h"
#include "TestRoot.h"

#include <gtest/gtest.h>

TEST(DllSerialPort, TalksThroughTheBoardsLibrary) {
    const TestRoot root;
    // The library is not in the Windows folder yet, so there is nothing to load.
    EXPECT_FALSE(_CDllSerialPort("Board.dll").Open(1));
    std::filesystem::create_directory(root.Folder + "/Windows");
    std::filesystem::copy(LOOPED_BOARD, root.Folder + "/Windows/Board.dll");
    _CDllSerialPort port("Board.dll");
    const Buffer sent{1, 2, 3};
    EXPECT_FALSE(port.Write(sent));
    EXPECT_FALSE(port.Open(2));
    ASSERT_TRUE(port.Open(1));
    EXPECT_FALSE(port.Open(1));
    EXPECT_TRUE(port.Configure({}) && port.Write(sent));
    Buffer received(3);
    EXPECT_EQ(port.Read(received), 3u);
    EXPECT_EQ(received, sent);
    EXPECT_TRUE(port.Close());
    EXPECT_FALSE(port.Close());
}
