#include "link/protocol/AskOnce.h"

#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "data/system/Role.h"
#include "gui/screen/StatusBar.h"
#include "link/ServerLink.h"
#include "link/ServerWait.h"
#include "link/protocol/BookCommands.h"
#include "platform/Thread.h"

#include <random>

namespace {

std::optional<LinkFrame> Asked; // the last one, without a command when it was answered
bool IsWaiting = false;

// One that leaves its server has still to hear from it when it is back: alone it asks itself.
Path AskedFile() { return DataFolder(DataFolders::Tracks) + (Till_IsAlone() ? "\\AskedAlone.bin" : "\\Asked.bin"); }

// A till that has lost its file must not begin with a number that its server knows.
void LoadAsked() {
    if (Asked) return;
    Asked.emplace();
    Asked->Head.Request = static_cast<uint16_t>(std::random_device()());
    const auto bytes = File_Read(AskedFile());
    if (!bytes || bytes->size() < sizeof Asked->Head) return;
    std::copy_n(bytes->begin(), sizeof Asked->Head, RoomOf(Asked->Head).begin());
    Asked->Data.assign(bytes->begin() + sizeof Asked->Head, bytes->end());
}

bool Keep(LinkFrame frame) {
    Buffer bytes(BytesOf(frame.Head).begin(), BytesOf(frame.Head).end());
    bytes.insert(bytes.end(), frame.Data.begin(), frame.Data.end());
    Asked = std::move(frame);
    return File_Replace(AskedFile(), bytes);
}

void KeepAnswered() { Keep({{.Request = Asked->Head.Request}, {}}); }

bool IsBookedHereToo(const LinkFrame& answer) {
    using namespace Net;
    const uint16_t money[] = {CashMovement::Code,        CardCharge::Code,     AccountPayment::Code,
                              PostAccountMovement::Code, WaiterPayments::Code, ChangePayments::Code};
    return answer.Head.Param1 != Refused && std::ranges::count(money, Asked->Head.Command);
}

std::optional<LinkFrame> ExchangeOrHangUp(const LinkFrame& frame, uint16_t answerCode, int ms) {
    const uint32_t since = Ticks_Now();
    auto answer = Server().Exchange(frame, {}, answerCode, ms);
    if (!answer && Ticks_Now() - since >= static_cast<uint32_t>(ms)) Server().Close();
    return answer;
}

} // namespace

// When the server is back it is only asked, without the data: the money may have been given back meanwhile.
std::optional<LinkFrame> ExchangeOnce(LinkFrame frame, uint16_t answerCode, int ms) {
    if (!ClientLink_LogOn()) return std::nullopt;
    StatusBar.RemoveMessage(UnheardMoney);
    LoadAsked();
    frame.Head.Request = Asked->Head.Request % UINT16_MAX + 1;
    if (!Keep(frame)) return std::nullopt;
    IsWaiting = true;
    auto answer = ExchangeOrHangUp(frame, answerCode, ms);
    frame.Data.clear();
    while (!answer && !Server().IsConnected() && ClientLink_LogOn()) answer = ExchangeOrHangUp(frame, answerCode, ms);
    IsWaiting = false;
    if (!answer || !IsBookedHereToo(*answer)) KeepAnswered();
    return answer;
}

// It begins with none that the server knows of the last run.
uint16_t& LastOrder() {
    static auto last = static_cast<uint16_t>(std::random_device()());
    return last;
}

uint32_t AskedOnce_Mark() {
    LoadAsked();
    return uint32_t{Asked->Head.Request} << 1 | 1;
}

void AskedOnce_Booked() {
    LoadAsked();
    if (Asked->Head.Command != 0) KeepAnswered();
}

bool AskedOnce_IsWaiting() { return IsWaiting; }

std::optional<LinkFrame> AskedOnce_Unheard() {
    constexpr int mostMs = 10'000;
    LoadAsked();
    if (IsWaiting || Asked->Head.Command == 0) return std::nullopt;
    LinkFrame asked = *Asked;
    const auto answer = Server().Exchange({asked.Head, {}}, {}, asked.Head.Command, mostMs);
    if (!answer && !Server().IsConnected()) return std::nullopt; // the next log-on asks again
    if (answer && answer->Head.Param1 != Net::Refused) return asked;
    KeepAnswered();
    return std::nullopt;
}
