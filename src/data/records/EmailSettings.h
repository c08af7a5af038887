// The shop's mail account, and who gets its reports.
#pragma once

#include "core/Types.h"

#include <optional>

struct [[gnu::packed]] EmailSettingsRecord {
    char User[41], Password[41], Server[41];
    char Email[41], Sender[41];
    uint16_t Port;
    uint8_t DefaultAccount : 1, Ssl : 1, AutoEmail : 1, : 5;
    uint32_t HiddenReports; // a set bit leaves that report out of the mail
    char EmailCc[41];
    uint8_t Unused253;
    uint16_t Crc;
};
static_assert(sizeof(EmailSettingsRecord) == 256 && alignof(EmailSettingsRecord) == 1);

std::optional<EmailSettingsRecord> EmailSettings_Read();
bool EmailSettings_Write(EmailSettingsRecord);
