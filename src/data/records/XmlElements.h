// Records as elements of the XML document for the back office.
#pragma once

#include "core/Stringx.h"

#include <optional>
#include <string>

namespace Xml { // single lines of it
std::string Element(std::string_view name, std::string_view value);
std::string Number(std::string_view name, uint32_t value);
std::string Amount(std::string_view name, int32_t value);
std::string Escaped(std::string_view name, std::string_view text);
inline std::string Tab(const std::string& line) { return "\t" + line; }
} // namespace Xml

std::string Record_Xml(uint16_t n, const struct PluRecord&);
std::string Record_Xml(uint16_t n, const struct WaiterRecord&);
std::string Record_Xml(uint16_t n, const struct PaymentRecord&);
std::string Record_Xml(uint16_t n, const struct ModifierRecord&);
std::string Record_Xml(uint16_t n, const struct CompanyRecord&);
std::string Record_Xml(uint16_t n, const struct CustomerRecord&, std::optional<int32_t> balance); // of an account
std::string Record_Xml(uint16_t n, const struct CardRecord&, const struct CardBalance&);
