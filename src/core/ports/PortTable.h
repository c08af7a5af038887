// What stands behind the till's ports, from host/ports.txt, one port a line:
//
//     COM1  /dev/ttyS0              a serial port
//     COM2  usb:Receipt Printer     a USB adapter, by what it calls itself
//     LAN1  192.168.1.50:9100       a printer on the network
//     COM3  kitchen.prn             a file in host/devices/: a printer on a desk
//
// Serial ports that are not listed are the machine's own; other ports then are the device manager's.
#pragma once

#include <string>

enum class PortBank { Com, Lan, Bluetooth };

std::string Port_Target(PortBank, int port); // empty: there is no such port
bool Port_IsFile(const std::string& target);
