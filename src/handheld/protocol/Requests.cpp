#include "handheld/protocol/Requests.h"

#include "bill/Chronology.h"
#include "core/board/Lamps.h"
#include "handheld/orders/Services.h"
#include "link/ServerWait.h"

namespace {

constexpr uint16_t OldFamily = 0x0800, NewFamily = 0x2000; // requests of the old one carry no version

struct Service {
    uint8_t Command;
    bool IsInBothFamilies;
    void (*Serve)(const HxuRequest&);
    HxuServed Result;
};

constexpr Service Services[] = {
    {0x01, false, nullptr, HxuServed::WantsTables},
    {0x02, true, HxuOrder_Serve, HxuServed::Bills},
    {0x03, true, HxuTableRequest_Serve, HxuServed::Bills},
    {0x05, true, HxuBill_Close, HxuServed::Bills},
    {0x08, true, HxuCourse_ReleaseNext, HxuServed::Bills},
    {0x09, false, HxuOrder_Serve, HxuServed::Bills},
    {0x0A, false, HxuStockList_Send, HxuServed::Nothing},
    {0x0C, false, HxuTableRequest_ServeReserved, HxuServed::Bills},
    {0x0D, false, HxuServerData_Relay, HxuServed::Nothing},
    {0x0E, false, nullptr, HxuServed::WantsChanges},
    {0x83, true, HxuTrackList_Send, HxuServed::Nothing},
    {0x84, true, HxuTable_Leave, HxuServed::Bills},
    {0x85, true, HxuTrack_Move, HxuServed::Bills},
    {0x86, false, HxuServerUpdate_Relay, HxuServed::Nothing},
};

HxuServed Dispatch(const HxuRequest& request) {
    const HxuFrameHeader& head = request.Head;
    if (std::string_view("Ccns").find(head.Kind) == std::string_view::npos) {
        request.Nak();
        return HxuServed::Nothing;
    }
    if ((head.Command & 0xF00) != OldFamily && std::string_view(head.Version, sizeof head.Version) != "099") {
        request.Nak(HxuStatus::NotFound);
        return HxuServed::Nothing;
    }
    for (const Service& service : Services) {
        const bool isOld = service.IsInBothFamilies && head.Command == (OldFamily | service.Command);
        if (!isOld && head.Command != (NewFamily | service.Command)) continue;
        ClientLink_LogOnBehindBox();
        const ChronoAside ofTheBillOnScreen;
        if (service.Serve) service.Serve(request);
        return service.Result;
    }
    return HxuServed::Nothing;
}

} // namespace

HxuDispatch HxuLink_DispatchRequest(_CHxuFrameLink& link) {
    const auto head = link.ReceiveRequest();
    if (!head) return {};
    LedWorker_Signal(300, 1500);
    HxuDispatch dispatch{.Request = *head};
    dispatch.Result = Dispatch({link, *head, dispatch.Delivery});
    return dispatch;
}
