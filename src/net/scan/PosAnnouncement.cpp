/*
 * Describes this till and answers requests from the network with one record of its identity, role
 * and current addresses. A responder hands each request to Answer, which takes it either as a
 * question or as new addresses to set. The description comes from a callback, asked anew for each
 * answer, so a till can show its boot text first and its settings later. Addresses are read from
 * the adapter after a change, not copied from the request.
 */
#include "net/scan/PosAnnouncement.h"

#include "core/AddressText.h"
#include "core/net/Adapter.h"
#include "data/system/Release.h"
#include "data/system/Role.h"
#include "link/protocol/Admission.h"

namespace {

// Text that is no dotted address becomes 0.0.0.0.
IpNumbers NumbersOf(const std::string& dotted) { return Ip_ParseDotted(dotted).value_or(IpNumbers{}); }

std::string Dotted(IpNumbers ip) { return Ip_Text(ip).CStr(); }

bool ApplyAddresses(const DevicePacket& request) {
    // Length and checksum are compared before the bytes are copied into the packed record, so a
    // short or damaged payload changes nothing.
    if (request.PayloadLength != sizeof(PosAddresses) || request.PayloadCheck != request.CheckOfPayload()) return false;
    PosAddresses sent{};
    std::copy_n(request.Payload, sizeof sent, RoomOf(sent).begin());
    return Net_SetAdapterConfig({sent.UsesDhcp != 0,
                                 "",
                                 Dotted(sent.Ip),
                                 Dotted(sent.Mask),
                                 Dotted(sent.Gateway),
                                 {Dotted(sent.Dns[0]), Dotted(sent.Dns[1])}});
}

} // namespace

// The result is an index into TillFamilies: board 6 gives 3 and so port 9503. Unknown boards share
// kind 0.
size_t TillKind_OfBoard(uint8_t type) {
    switch (type) {
    case 6: return 3;
    case 7: return 2;
    case 10: return 4;
    default: return 0;
    }
}

PosDescription PosDescription_AtBoot() {
    PosDescription till;
    Stringx(ShortRelease).CopyTo(till.Version, '\0');
    Stringx("BOOT in PROGRESS").CopyTo(till.Name, '\0');
    return till;
}

PosDescription PosDescription_FromSettings() {
    PosDescription till = PosDescription_AtBoot();
    const SetupRecord& setup = Setup();
    till.IsLinked = Till_Linked();
    // With OwnNumberAddress set, the three role fields keep their zeros and a search for the
    // server passes this till by.
    if (!setup.OwnNumberAddress) {
        till.IsServer = Till_IsServer();
        till.IsClient = Till_IsClient();
        till.RoleBit7 = setup.RoleBit7;
    }
    std::ranges::copy(setup.PosName, till.Name);
    till.PosId = setup.PosNumber;
    return till;
}

IpNumbers Ip_OfThisTill() { return NumbersOf(Net_GetAdapterConfig().value_or(AdapterConfig{}).Ip); }

// Members are built in the order of their declaration. Responder has to stay last, since its
// thread may call Answer, which reads the others. The kind must be 0 to 4.
PosAnnouncement::PosAnnouncement(size_t kind, std::function<PosDescription()> describe, const DeviceId& own)
    : Family(TillFamilies[kind]), Own(own), Describe(std::move(describe)),
      Responder(Family, own,
                [this](const DevicePacket& request, const NetAddress& from) { return Answer(request, from); }) {}

// Another till's record is no question, and one address for every till is no setting.
std::optional<Buffer> PosAnnouncement::Answer(const DevicePacket& request, const NetAddress& from) const {
    const bool isQuestion = request.Command == DeviceCommand::Information && request.PayloadLength == 0;
    const bool isSetting =
        request.Command == DeviceCommand::Settings && request.Destination == Own && PosLink_AdmitsTill(from);
    // ApplyAddresses runs only for an admitted setting. If it fails there is no answer, so the
    // sender gets no record that looks like success.
    if (!isQuestion && !(isSetting && ApplyAddresses(request))) return std::nullopt;
    const AdapterConfig adapter = Net_GetAdapterConfig().value_or(AdapterConfig{});
    const PosInfoRecord record{.Id = Own,
                               .Description = Describe(),
                               .UsesDhcp = adapter.UsesDhcp,
                               .Ip = NumbersOf(adapter.Ip),
                               .Port = Family.Port,
                               .Gateway = NumbersOf(adapter.Gateway),
                               .Dns = {NumbersOf(adapter.Dns[0]), NumbersOf(adapter.Dns[1])}};
    return Buffer(BytesOf(record).begin(), BytesOf(record).end());
}
