// The driver of the "HULV" dispenser: a credit frame for each item sold, over a serial line or TCP.
#include "core/Stringx.h"
#include "core/ports/Route.h"
#include "plugins/common/Plugin.h"

namespace {

constexpr char Stx = 2, Etx = 3, Enq[] = "\x05", Ack[] = "\x06", Nak[] = "\x15";

struct TcpPort : _CSerialPort {
    using _CSerialPort::Attach;
};

char Dispenser_Bcc(std::string_view bytes) {
    return std::accumulate(bytes.begin(), bytes.end(), '\0', std::bit_xor<char>());
}

class _CDispenser {
public:
    bool OpenCom(int port) {
        IsTcp = false;
        // A port that isn't there shows when the first credit gets no answer.
        return !Serial.Open(port) || Serial.Configure({.Baud = 9600, .Check = Parity::Odd, .DataBits = 7});
    }
    bool Connect(const NetAddress& address, int ms) {
        IsTcp = true;
        return !Tcp.IsOpen() && Tcp.Attach(Net_OpenLine(address, ms));
    }
    bool Hello() { return IsTcp ? Tcp.IsOpen() && !Tcp.IsDead() : Answer(Enq) == Ack; }

    // 1: the machine has it; 2: it was sent, but the machine says nothing
    int SendCredit(uint16_t bill, uint16_t item, int16_t quantity) {
        if (Answer(Enq) != Ack) return 0;
        const Stringx body("/|3#|5#|C|4#|C", {bill, item, quantity < 0 ? '-' : '+', std::abs(quantity), Etx});
        const std::string answer = Answer(Stx + std::string(body.View()) + Dispenser_Bcc(body.View()));
        const bool taken = answer == Ack;
        if (taken || IsTcp)
            std::printf("HULV %s -> W = %d, P = %d, Q = %d\n", taken ? "ACK" : "NAK", bill, item, quantity);
        return answer.empty() ? 2 : taken;
    }

    _CSerialPort Serial;
    TcpPort Tcp;

private:
    std::string Answer(std::string_view text) {
        _CSerialPort& port = IsTcp ? Tcp : Serial;
        return Request(port, text) ? Receive(port, 1, Deadline(IsTcp ? 2000 : 1000)) : Nak;
    }

    bool IsTcp = false;
};

_CDispenser Dispenser;

} // namespace

EXPORT int Dll_OpenCom(uint8_t port) { return Dispenser.OpenCom(port); }
EXPORT int Dll_CloseCom() { return Dispenser.Serial.Close(); }

EXPORT int Dll_CreateConnection(const uint8_t* ip, uint16_t port, int32_t ms) {
    return Dispenser.Connect({{ip[0], ip[1], ip[2], ip[3]}, port}, ms);
}

EXPORT int Dll_CloseConnection() {
    std::printf("connessione off\n");
    return Dispenser.Tcp.Close();
}

EXPORT int Dll_Hello() { return Dispenser.Hello(); }
EXPORT int Dll_SendCredit(uint16_t w, uint16_t p, int16_t q) { return Dispenser.SendCredit(w, p, q); }
EXPORT int Dll_GetVersion(char* text) { return WriteVersion(text, "HULV"); }
