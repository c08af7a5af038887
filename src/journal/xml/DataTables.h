// The master data that the exported documents name by their numbers, and some small tables in full.
#pragma once

#include "journal/xml/TransactionXml.h"

std::string GfeXml_DataTables(GfeExportContext&);
