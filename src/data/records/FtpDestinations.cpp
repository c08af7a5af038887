#include "data/records/FtpDestinations.h"

#include "core/store/TableRecord.h"

namespace {

struct Place {
    uint16_t Page, Record;
};
constexpr Place Places[] = {{11, 1}, {14, 2}, {30, 1}, {20, 1}};

} // namespace

FtpRecord FtpDestination_Read(FtpUse use) {
    const Place& place = Places[static_cast<int>(use)];
    FtpRecord record{};
    return TableRec_Read(place.Page, place.Record, RoomOf(record), MainStore) ? record : FtpRecord{};
}

bool FtpDestination_Write(FtpUse use, FtpRecord& record) {
    const Place& place = Places[static_cast<int>(use)];
    return TableRec_Write(place.Page, place.Record, RoomOf(record), MainStore);
}

std::optional<FtpRecord> FtpDestination_IfEnabled(FtpUse use) {
    const FtpRecord record = FtpDestination_Read(use);
    return FtpDestination_IsEnabled(record) ? std::optional(record) : std::nullopt;
}
