/*
 * Sends form-encoded POST requests to the back office and picks one value out of each reply.
 * AskBackOffice builds the request from the till's identity and the registry settings, and
 * AskForNumber adds the key for access and reads the value as a number. An empty result means that
 * no usable reply came, which the lock calls count as a refusal. A lock that was taken is given
 * back with its unlock call, which also reports the outcome.
 */
#include "net/cloud/BackOffice.h"

#include "core/net/Http.h"
#include "data/system/Release.h"
#include "data/system/SystemInfo.h"
#include "platform/BoardTraits.h"
#include "platform/Network.h"
#include "platform/Registry.h"

namespace {

std::string CloudSetting(const char* name, const char* usual) { return Registry_Read("Cloud", name).value_or(usual); }

// The reply is not taken apart: the value stands somewhere in it, between its key and the end of that line.
std::optional<std::string> AskBackOffice(const std::string& service, const std::string& moreFields, std::string key) {
    const std::string host = CloudSetting("Host", "");
    const auto adapter = Network_Adapter();
    // Without a host or a network adapter nothing is sent, and the caller sees the same empty
    // result as after a failed exchange.
    if (host.empty() || !adapter) return {};
    const std::string body = "PosUid=" + adapter->Mac + "&Q7RVersion=" + FullRelease +
                             "&ProductId=" + std::to_string(Board_GetType()) + moreFields;
    const std::string request =
        "POST /Q7RServices/" + service + " HTTP/1.1\r\nHost: " + host +
        "\r\nContent-Type: application/x-www-form-urlencoded\r\nContent-Length: " + std::to_string(body.size()) +
        "\r\nConnection: close\r\n\r\n" + body;
    const auto port = static_cast<uint16_t>(atoi(CloudSetting("Port", "80").c_str()));
    const std::string reply = Http_Exchange(host, port, false, request, 10239).value_or("");
    key += ":=";
    // If the key is missing, the second search starts at npos and finds nothing either, so the one
    // test of the end covers both. "RESULT:=1" before a line break gives "1".
    const size_t at = reply.find(key), end = reply.find("\r\n", at);
    if (end == reply.npos) return {};
    return reply.substr(at + key.size(), end - at - key.size());
}

std::optional<long> AskForNumber(const char* service, const char* key, const char* moreFields = "") {
    const auto value = AskBackOffice(service, "&AuthKey=" + CloudSetting("AuthKey", "") + moreFields, key);
    // A value that does not begin with a number reads as 0, whereas a missing one stays empty.
    return value ? std::optional(strtol(value->c_str(), nullptr, 10)) : std::nullopt;
}

void GiveLockBack(const char* service, bool hasSucceeded) {
    AskForNumber(service, "RESULT", hasSucceeded ? "&ResultCode=1" : "&ResultCode=0");
}

} // namespace

std::optional<bool> Cloud_CheckForAnag() {
    const auto pending = AskForNumber("CheckForAnag", "ISANAGPENDING");
    // Only the low byte counts, so 1 means pending and 0 does not.
    return pending ? std::optional(static_cast<uint8_t>(*pending) == 1) : std::nullopt;
}

// An empty answer is unequal to 1, so without a reply there is no lock.
bool Cloud_LockSync() { return AskForNumber("LockQ7RSync", "RESULT") == 1; }
void Cloud_UnlockSync(bool hasSucceeded) { GiveLockBack("UnlockQ7RSync", hasSucceeded); }
bool Cloud_LockEjExport() { return AskForNumber("LockEjExport", "RESULT") == 1; }
void Cloud_UnlockEjExport(bool hasSucceeded) { GiveLockBack("UnlockEjExport", hasSucceeded); }

std::optional<std::string> Cloud_GetPublicIp() {
    const ImageVersion image = Board_GetImageVersion().value_or(ImageVersion{0, 0});
    const std::string version = std::to_string(image.Major) + ',' + std::to_string(image.Minor);
    const auto address = AskBackOffice("GetIp", "&BiosVersion=" + version + "&InstallationInfo= ", "IPADDRESS");
    return address && address->size() >= 30 ? "0.0.0.0" : address;
}
