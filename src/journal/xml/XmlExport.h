// A journal as one document for the back office, packed with its schema and with the journal itself.
#pragma once

#include "core/Stringx.h"

#include <optional>

struct GfeExportName {
    uint32_t ZNumber;
    uint32_t Date, Time; // yymmdd, hhmmss
};

std::string GfeXml_Document(const Path& journal, uint32_t zNumber);

// Stores the package and queues it when the delivery is on. Gives its path without ".zip" or ".sha1".
std::optional<Path> GfeXml_Export(const Path& journal, const GfeExportName&);

Path GfeXml_StoreFolder();                      // of all packages, by month
Path GfeXml_QueueFolder();                      // of their markers, by month
Stringx GfeXml_MonthOf(const Stringx& package); // yymm, by its name
bool GfeXml_WriteZipSha1(const Path& package);  // of a sound zip; both without their extension
bool GfeXml_IsEnabled();                        // the delivery
bool GfeXml_Queue(const Stringx& title);        // to be sent, also once more
bool GfeXml_IsQueued(const Stringx& title);     // and until the back office has answered
