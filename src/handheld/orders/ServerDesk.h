// The bills of handhelds whose till has a server. That prints for the kitchen, and signs.
#pragma once

#include "handheld/orders/HandheldDesk.h"
#include "net/client/BillNews.h"

class ServerDesk : public HandheldDesk {
public:
    OpenAnswer Open(BillKey, const Holder&, TrackRecord&) override;
    void Release(BillKey, const Holder&) override;
    bool Knows(const Holder&, uint16_t order) override;
    Kept Store(TrackRecord&, const Holder&, uint16_t order) override;
    void Complete(TrackRecord&, const Holder&) override; // guests at the counter get a document each
    Kept Void(TrackRecord&, const Holder&) override;
    Kept Close(const HxuOrder&, BillParts&, const Holder&, uint16_t order) override;
    std::optional<MoveAnswer> Move(TrackRecord&, BillKey target, const Holder&, uint16_t order) override;
    void CallNextCourse(TrackRecord&, const Holder&) override;
    uint8_t KindOf(const HxuFrameHeader&, const HxuOrder& order) const override {
        return static_cast<uint8_t>(order.Kind);
    }
    HxuStatus WhyOpen() const override { return HxuStatus::CloseRefused; }

private:
    std::optional<BillWatch> ForSlip; // of the document that was ordered
};
