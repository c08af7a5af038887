// A report for the back office: all its sections, in eight blocks.
#pragma once

#include "reports/form/ReportContext.h"

#include <string>

std::string XmlReport_Text(ReportContext&, uint32_t zNumber);
