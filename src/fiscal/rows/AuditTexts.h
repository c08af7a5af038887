// How the audit trail names operations.
#pragma once

#include "data/system/Audit.h"

struct AuditTypeText {
    const char *Code, *Description;
};
const AuditTypeText& AuditType_Text(AuditType);
const char* AuditCode_Text(AuditCode); // empty for those without one
