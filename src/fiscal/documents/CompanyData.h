// Which documents need to know who the customer is.
#pragma once

#include <cstdint>

// False: the document asks for a company's data, and the customer's record lacks some.
bool Document_CustomerDataComplete(uint16_t document, uint16_t customer);
