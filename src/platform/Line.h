// Lines to printers, scales and other devices: serial ports, USB adapters, TCP addresses. Each is a descriptor that
// can be waited for beside events. After a failure errno says why.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

enum class Parity : uint8_t { None, Odd, Even, Mark, Space };
enum class StopBits : uint8_t { One, OneAndHalf, Two };
enum class FlowControl : uint8_t { None, XonXoff, RtsCts, DtrDsr };

struct LineSettings {
    int Baud = 9600;
    Parity Check = Parity::None;
    StopBits Stop = StopBits::One;
    int DataBits = 8;
    FlowControl Flow = FlowControl::None;
};

// "/dev/ttyS0", "192.168.1.25:9100", or "usb:" and what the adapter calls itself.
int Line_Open(std::string_view target, int ms);
void Line_Close(int line);
bool Line_Configure(int line, const LineSettings&); // of an address: nothing to do

// All of it, or false when the device takes nothing for ms: then the rest is dropped, so that it can't come out later.
bool Line_Write(int line, std::span<const uint8_t> bytes, int ms);
int Line_Waiting(int line);                       // bytes that have arrived, -1: the line is dead
int Line_Read(int line, std::span<uint8_t> room); // what has arrived; does not wait

// Devices of all USB serial adapters, or of those with that description.
std::vector<std::string> UsbSerial_List(std::string_view description = {}, const std::string& ports = "/sys/class/tty");
