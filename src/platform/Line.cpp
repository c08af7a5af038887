/*
 * Opens serial devices and TCP connections as plain descriptors and moves bytes over them.
 * Line_Open chooses by the start of the target; both kinds are opened non-blocking, so waiting is
 * done by poll with a limit. Line_Configure prepares a serial port and notes in PacedByDsr whether
 * Line_Write must pace its bytes; Line_Close clears that note. Line_Waiting tells a quiet line
 * from a dead one, which Line_Read can't.
 */
#include "platform/Line.h"

#include <algorithm>
#include <cerrno>
#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <netdb.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <sys/ioctl.h>
#include <sys/socket.h>
#include <termios.h>
#include <unistd.h>

namespace {

// A poll that runs out sets no errno, so it is set here. True can also mean an error or a hangup
// on the line: the caller's next call finds that out.
bool WaitWritable(int line, int ms) {
    pollfd wanted{line, POLLOUT, 0};
    const int ready = poll(&wanted, 1, ms);
    if (ready == 0) errno = ETIMEDOUT;
    return ready == 1;
}

bool Connect(int line, const sockaddr* address, socklen_t length, int ms) {
    if (connect(line, address, length) == 0) return true;
    if (errno != EINPROGRESS || !WaitWritable(line, ms)) return false;
    // Writable only means that the attempt is over. SO_ERROR holds how it ended, 0 for connected,
    // and goes to errno for the caller.
    int failure = 0;
    socklen_t size = sizeof failure;
    getsockopt(line, SOL_SOCKET, SO_ERROR, &failure, &size);
    errno = failure;
    return failure == 0;
}

int OpenAddress(std::string_view target, int ms) {
    const size_t colon = target.rfind(':');
    const std::string host(target.substr(0, colon)), port(target.substr(colon + 1));
    addrinfo wanted{}, *found = nullptr;
    wanted.ai_socktype = SOCK_STREAM;
    wanted.ai_flags = AI_NUMERICSERV;
    if (getaddrinfo(host.c_str(), port.c_str(), &wanted, &found) != 0) {
        // getaddrinfo has error codes of its own, but callers look at errno.
        errno = EHOSTUNREACH;
        return -1;
    }
    int line = socket(found->ai_family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    if (line != -1 && !Connect(line, found->ai_addr, found->ai_addrlen, ms)) {
        // close may change errno, so the reason is kept across it.
        const int why = errno;
        close(line);
        errno = why;
        line = -1;
    }
    freeaddrinfo(found);
    const int on = 1;
    // Small writes go out at once and are not held back to be joined with later ones.
    if (line != -1) setsockopt(line, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
    return line;
}

int OpenDevice(const std::string& device) {
    // Without O_NOCTTY the port could become the program's controlling terminal; without
    // O_NONBLOCK opening could wait for a carrier.
    const int line = open(device.c_str(), O_RDWR | O_NOCTTY | O_NONBLOCK | O_CLOEXEC);
    if (line == -1 || Line_Configure(line, {})) return line;
    const int why = errno;
    close(line);
    errno = why;
    return -1;
}

speed_t SpeedOf(int baud) {
    static constexpr std::pair<int, speed_t> Speeds[] = {
        {300, B300},     {600, B600},     {1200, B1200},   {2400, B2400},     {4800, B4800},    {9600, B9600},
        {19200, B19200}, {38400, B38400}, {57600, B57600}, {115200, B115200}, {230400, B230400}};
    for (const auto& [rate, speed] : Speeds) {
        if (rate == baud) return speed;
    }
    // Marks a rate that is not in the table; Line_Configure refuses it, since B0 as a speed would
    // hang up the line.
    return B0;
}

bool IsSocket(int line) {
    int type;
    socklen_t size = sizeof type;
    return getsockopt(line, SOL_SOCKET, SO_TYPE, &type, &size) == 0;
}

// A closed connection still sends what is left, unless it is told not to linger.
void DropUnsent(int line) {
    // Succeeds only for a terminal. For a socket, lingering for 0 seconds makes close throw away
    // what is unsent.
    if (tcflush(line, TCOFLUSH) == 0) return;
    const linger none{1, 0};
    setsockopt(line, SOL_SOCKET, SO_LINGER, &none, sizeof none);
    shutdown(line, SHUT_RDWR);
}

// Linux knows no handshake by DTR and DSR, so it is done here: a few bytes at a time, while the device says ready.
class DsrHandshake {
public:
    static constexpr size_t Burst = 16;

    void Set(int line, bool on) {
        if (IsKept(line)) Lines[line] = on;
        const int ready = TIOCM_DTR;
        if (on) ioctl(line, TIOCMBIS, &ready);
    }
    bool Has(int line) const { return IsKept(line) && Lines[line]; }
    static bool WaitReady(int line, int ms) {
        // The last burst must be out before DSR can tell whether the device has room for another.
        tcdrain(line);
        // Looks every 2 ms: with ms at 10 there are six looks and five pauses before it gives up.
        for (int signals = 0; ioctl(line, TIOCMGET, &signals) == 0 && !(signals & TIOCM_DSR); poll(nullptr, 0, 2)) {
            errno = ETIMEDOUT;
            if ((ms -= 2) < 0) return false;
        }
        return true; // also of a port without such wires
    }

private:
    bool IsKept(int line) const { return line >= 0 && static_cast<size_t>(line) < Lines.size(); }
    std::array<std::atomic<bool>, 1024> Lines{}; // by descriptor
} PacedByDsr;

std::string DescriptionOf(std::filesystem::path device) {
    // The interface of an adapter has no "product", the USB device above it has: from
    // ".../1-2/1-2:1.0/ttyUSB0" it is found two levels up.
    for (int level = 0; level < 4 && device.has_relative_path(); level++, device = device.parent_path()) {
        std::ifstream product(device / "product");
        std::string text;
        if (std::getline(product, text)) return text;
    }
    return {};
}

} // namespace

int Line_Open(std::string_view target, int ms) {
    if (target.starts_with("/dev/")) return OpenDevice(std::string(target));
    if (!target.starts_with("usb:")) return OpenAddress(target, ms);
    const auto adapters = UsbSerial_List(target.substr(4));
    // Set after the search, which may change errno itself. "usb:" alone takes the first adapter of
    // any description.
    errno = ENODEV;
    return adapters.empty() ? -1 : OpenDevice(adapters.front());
}

void Line_Close(int line) {
    // Before close: afterwards the same number may already belong to a line opened on another
    // thread.
    PacedByDsr.Set(line, false);
    close(line);
}

bool Line_Configure(int line, const LineSettings& settings) {
    if (IsSocket(line)) return true;
    termios state;
    if (tcgetattr(line, &state) != 0) return false;
    const speed_t speed = SpeedOf(settings.Baud);
    if (speed == B0 || settings.DataBits < 5 || settings.DataBits > 8) {
        errno = EINVAL;
        return false;
    }
    // Comes before the flags below, because it sets 8 data bits and no parity itself.
    cfmakeraw(&state);
    cfsetspeed(&state, speed);
    static constexpr tcflag_t Sizes[] = {CS5, CS6, CS7, CS8};
    // In the order of Parity, which must stay the same. With CMSPAR the parity bit is fixed:
    // PARODD makes it mark, without it space.
    static constexpr tcflag_t Parities[] = {0, PARENB | PARODD, PARENB, PARENB | PARODD | CMSPAR, PARENB | CMSPAR};
    state.c_cflag &= ~(CSIZE | CSTOPB | PARENB | PARODD | CMSPAR | CRTSCTS | HUPCL);
    state.c_cflag |= CLOCAL | CREAD | Sizes[settings.DataBits - 5] | Parities[static_cast<int>(settings.Check)];
    // termios knows only one or two, so one and a half is set as two.
    if (settings.Stop != StopBits::One) state.c_cflag |= CSTOPB;
    if (settings.Flow == FlowControl::RtsCts) state.c_cflag |= CRTSCTS;
    if (settings.Flow == FlowControl::XonXoff) state.c_iflag |= IXON | IXOFF;
    PacedByDsr.Set(line, settings.Flow == FlowControl::DtrDsr);
    // With both at 0 a read returns at once, even with nothing there.
    state.c_cc[VMIN] = state.c_cc[VTIME] = 0;
    return tcsetattr(line, TCSANOW, &state) == 0;
}

bool Line_Write(int line, std::span<const uint8_t> bytes, int ms) {
    const bool isSocket = IsSocket(line), isPaced = PacedByDsr.Has(line);
    while (!bytes.empty()) {
        if (isPaced && !DsrHandshake::WaitReady(line, ms)) return false;
        // 40 paced bytes go as 16, 16 and 8, with a look at DSR before each. ms limits each single
        // wait, not the whole write.
        const size_t count = isPaced ? std::min(bytes.size(), DsrHandshake::Burst) : bytes.size();
        const ssize_t sent =
            isSocket ? send(line, bytes.data(), count, MSG_NOSIGNAL) : write(line, bytes.data(), count);
        if (sent > 0) {
            bytes = bytes.subspan(static_cast<size_t>(sent));
        } else if ((sent == -1 && errno != EAGAIN) || !WaitWritable(line, ms)) {
            const int why = errno;
            DropUnsent(line);
            errno = why;
            return false;
        }
    }
    return true;
}

int Line_Waiting(int line) {
    pollfd state{line, POLLIN | POLLRDHUP, 0};
    int count = 0;
    if (poll(&state, 1, 0) == -1 || ioctl(line, FIONREAD, &count) == -1) return -1;
    // Bytes that came before a hangup still count: if the other end sends 5 and closes, this gives
    // 5 until they are read, then -1.
    return count == 0 && state.revents & (POLLHUP | POLLRDHUP | POLLERR | POLLNVAL) ? -1 : count;
}

int Line_Read(int line, std::span<uint8_t> room) {
    // An error, also that nothing has arrived, becomes 0.
    return static_cast<int>(std::max<ssize_t>(0, read(line, room.data(), room.size())));
}

std::vector<std::string> UsbSerial_List(std::string_view description, const std::string& ports) {
    namespace fs = std::filesystem;
    std::vector<std::string> found;
    std::error_code failure;
    for (const auto& port : fs::directory_iterator(ports, failure)) {
        const std::string name = port.path().filename();
        if (!name.starts_with("ttyUSB") && !name.starts_with("ttyACM")) continue;
        // DescriptionOf climbs by the text of the path, so links must be resolved first.
        const fs::path device = fs::canonical(port.path() / "device", failure);
        if (!failure && (description.empty() || DescriptionOf(device) == description)) found.push_back("/dev/" + name);
    }
    // Directories come in no fixed order. Sorted as text, "ttyUSB10" stands before "ttyUSB2".
    std::sort(found.begin(), found.end());
    return found;
}
