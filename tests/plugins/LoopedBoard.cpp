// A board library whose serial port 1 is wired back to itself.
#include <cstdint>

using Receiver = void(void*, const uint8_t*, int);
static Receiver* Receive;
static void* Owner;

extern "C" {
int SerialPort_Init() { return 1; }
int SerialPort_Open(int port) { return port == 1; }
int SerialPort_SetRxCallBack(int, Receiver* receiver, void* owner) {
    Receive = receiver;
    Owner = owner;
    return 1;
}
int SerialPort_SendData(int, const uint8_t* bytes, int count) {
    if (Receive) Receive(Owner, bytes, count);
    return 1;
}
}
