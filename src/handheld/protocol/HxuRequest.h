// One request of a handheld, and the way back to it.
#pragma once

#include "handheld/protocol/FrameLink.h"
#include "handheld/protocol/HxuOrder.h"

#include <functional>

struct HxuRequest {
    _CHxuFrameLink& Link;
    const HxuFrameHeader Head;
    std::function<void()>& Delivery; // what the terminal confirms block by block: sent when the service has returned

    HxuRowForm Form() const { return Link.IsAccessPoint() ? HxuRowForm::Till : HxuRowForm_Of(Head.Kind); }
    std::optional<HxuOrder> ReceiveOrder() const {
        const auto payload = Link.ReceivePayload(Head);
        return payload ? HxuOrder_Expand(*payload, Form()) : std::nullopt;
    }
    void Ack(HxuStatus status = HxuStatus::Done, Bytes payload = {}) const {
        Link.SendFrame(HXU_CMD_ACK, static_cast<uint32_t>(status), payload);
    }
    void Nak(HxuStatus status = HxuStatus::Done) const { Link.SendFrame(HXU_CMD_NAK, static_cast<uint32_t>(status)); }
};
