#include "data/records/EmailSettings.h"

#include "core/store/TableRecord.h"

namespace {

constexpr uint16_t EmailPage = 17;

} // namespace

std::optional<EmailSettingsRecord> EmailSettings_Read() {
    EmailSettingsRecord settings{};
    return TableRec_Read(EmailPage, 1, RoomOf(settings)) ? std::optional(settings) : std::nullopt;
}

bool EmailSettings_Write(EmailSettingsRecord settings) { return TableRec_Write(EmailPage, 1, RoomOf(settings)); }
