/*
 * Asks the web services of the back office by posting forms over HTTP. Cloud_PostForm adds what
 * identifies the till, sends the form and cuts one value out of the reply; Cloud_CallWithResult
 * puts the AuthKey before the other fields and reads the value as a number. The lock functions and
 * Cloud_CheckForAnag build on the latter, while Cloud_GetPublicIp needs text and goes to
 * Cloud_PostForm directly.
 */
#include "link/BackOffice.h"

#include "core/net/Http.h"
#include "data/system/Release.h"
#include "data/system/SystemInfo.h"
#include "platform/BoardTraits.h"
#include "platform/Network.h"
#include "platform/Registry.h"

namespace {

using CloudFormFields = std::vector<std::pair<const char*, std::string>>;

std::string CloudSetting(const char* name, const char* usual) { return Registry_Read("Cloud", name).value_or(usual); }

// The reply is not taken apart: the value stands somewhere in it, between its key and the end of that line.
std::optional<std::string> Cloud_PostForm(const std::string& service, const CloudFormFields& more, std::string key) {
    const std::string host = CloudSetting("Host", "");
    const auto adapter = Network_Adapter();
    if (host.empty() || !adapter) return {};
    _CHttpPostRequest request;
    request.SetUrl("http://" + host + "/Q7RServices/" + service, _CHttpPostRequest::Post, _CHttpPostRequest::Form,
                   static_cast<uint16_t>(atoi(CloudSetting("Port", "80").c_str())));
    request.AddPlainParam("PosUid", adapter->Mac);
    request.AddPlainParam("Q7RVersion", FullRelease);
    request.AddPlainParam("ProductId", std::to_string(Board_GetType()));
    for (const auto& [name, value] : more) request.AddPlainParam(name, value);
    const std::string reply = request.Execute(10239).value_or("");
    key += ":=";
    // With "RESULT:=1" and a line end, at is 0 and end is 9, which leaves 9 - 0 - 8 = 1 letter,
    // the "1". A missing key makes at npos, and a search from there also gives npos, so one test
    // covers both.
    const size_t at = reply.find(key), end = reply.find("\r\n", at);
    if (end == reply.npos) return {};
    return reply.substr(at + key.size(), end - at - key.size());
}

std::optional<long> Cloud_CallWithResult(const char* service, const char* key, CloudFormFields more = {}) {
    more.emplace(more.begin(), "AuthKey", CloudSetting("AuthKey", ""));
    const auto value = Cloud_PostForm(service, more, key);
    // Text that is no number reads as 0, which grants no lock.
    return value ? std::optional(strtol(value->c_str(), nullptr, 10)) : std::nullopt;
}

void GiveLockBack(const char* service, bool hasSucceeded) {
    Cloud_CallWithResult(service, "RESULT", {{"ResultCode", hasSucceeded ? "1" : "0"}});
}

} // namespace

std::optional<bool> Cloud_CheckForAnag() {
    const auto pending = Cloud_CallWithResult("CheckForAnag", "ISANAGPENDING");
    return pending ? std::optional(static_cast<uint8_t>(*pending) == 1) : std::nullopt;
}

// An empty optional is not equal to 1, so a call without an answer counts as not granted.
bool Cloud_LockSync() { return Cloud_CallWithResult("LockQ7RSync", "RESULT") == 1; }
void Cloud_UnlockSync(bool hasSucceeded) { GiveLockBack("UnlockQ7RSync", hasSucceeded); }
bool Cloud_LockEjExport() { return Cloud_CallWithResult("LockEjExport", "RESULT") == 1; }
void Cloud_UnlockEjExport(bool hasSucceeded) { GiveLockBack("UnlockEjExport", hasSucceeded); }

std::optional<std::string> Cloud_GetPublicIp() {
    const ImageVersion image = Board_GetImageVersion().value_or(ImageVersion{0, 0});
    const std::string version = std::to_string(image.Major) + ',' + std::to_string(image.Minor);
    const auto address = Cloud_PostForm("GetIp", {{"BiosVersion", version}, {"InstallationInfo", " "}}, "IPADDRESS");
    return address && address->size() >= 30 ? "0.0.0.0" : address;
}
