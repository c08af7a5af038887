/*
 * Works out a till's fixed address from its settings and compares it with the adapter's. Where
 * they differ, it writes the wish to a flag file and then sets the adapter's configuration. A call
 * that finds the wish already pending succeeds without writing it again.
 */
#include "net/scan/OwnAddress.h"

#include "core/AddressText.h"
#include "core/file/File.h"
#include "core/net/Adapter.h"
#include "data/system/Role.h"

namespace {

constexpr const char* AddressFlag = "\\Flash Disk\\quendal_configip.on"; // the launcher looks for it
constexpr uint8_t ServerHost = 100;

std::string DottedSetting(const uint8_t (&ip)[4]) { return Ip_Text(ip).CStr(); }

AdapterConfig WantedAddresses(const SetupRecord& setup) {
    const bool isFirst = setup.Server && !setup.OwnNumberAddress;
    const uint8_t own[] = {192, 168, 1, static_cast<uint8_t>(ServerHost + (isFirst ? 0 : setup.PosNumber))};
    const bool hasMask = setup.SubnetMask[0] != 0; // without one no other till could be reached
    return {.UsesDhcp = false,
            .Mac = "",
            .Ip = DottedSetting(own),
            .Mask = hasMask ? DottedSetting(setup.SubnetMask) : "255.255.255.0",
            .Gateway = DottedSetting(setup.Gateway),
            .Dns = {DottedSetting(setup.Dns1), DottedSetting(setup.Dns2)}};
}

bool IsSetTo(const std::optional<AdapterConfig>& now, const AdapterConfig& wanted) {
    return now && !now->UsesDhcp && now->Ip == wanted.Ip && now->Mask == wanted.Mask &&
           now->Gateway == wanted.Gateway && std::ranges::equal(now->Dns, wanted.Dns);
}

} // namespace

bool Net_ApplyOwnAddress() {
    const AdapterConfig wanted = WantedAddresses(Setup());
    if (IsSetTo(Net_GetAdapterConfig(), wanted)) return true;
    if (IsSetTo(Net_ReadTcpIpRegistry(), wanted) && File_Exists(AddressFlag)) return true; // it has been asked for
    std::string lines = "0\r\n";
    // The order of the lines is fixed, with the mask last, after the name servers.
    for (const std::string& address : {wanted.Ip, wanted.Gateway, wanted.Dns[0], wanted.Dns[1], wanted.Mask})
        lines += address + "\r\n";
    // If the file cannot be written, the configuration stays as it was and the next call tries
    // again.
    return File_Replace(AddressFlag, Buffer(lines.begin(), lines.end())) && Net_SetAdapterConfig(wanted);
}
