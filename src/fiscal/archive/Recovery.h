// When the fiscal files are damaged, those of an archive take their place. What was sold since is only in the snapshot.
#pragma once

#include "fiscal/archive/Archives.h"

// Anything but Sound: the files are as they were.
ArchiveCheck NF525_RecoverFromArchive(const Path& archive);

bool NF525_HasNewerArchive(const Path& archive); // than this one

void NF525_RecoverDocumentNumbers(); // at least the last ones that the signed documents and the archives know
