/*
 * Answers yes for whatever document and customer it is given.
 */
#include "fiscal/documents/CompanyData.h"

bool Document_CustomerDataComplete(uint16_t, uint16_t) { return true; }
