// The shop's data on the storage card: the main store, the key pictures and the documents' texts, the last seven times.
#pragma once

#include "core/file/Folder.h"

constexpr const char* StorageCard = "\\Storage Card";
constexpr const char* CardBackupRoot = "\\Storage Card\\Q7RBACKUP";
constexpr const char* CardOwnerFile = "\\Storage Card\\Q7RBACKUP\\QuendalSysInfo.txt";

// Never make this folder: an empty slot would hold a card from then on. Whoever asks first after a card was put in
// finds out whose it is.
bool StorageCard_IsUsable();
void StorageCard_Refuse(bool refused = true); // it is another till's: nothing is written to it until the next start
Path StorageCard_OwnNote();                   // what this till has written onto its card; no such file: it had none

enum class BackupResult { NoCard = 1, Done, Failed, ClockBehind }; // the last: done, but a newer one was there
BackupResult Database_BackupToCard(uint16_t waiter, size_t keep = 7);
void Database_FinishBackup(); // also at start: the next closing makes the one that was cut short

std::vector<FolderEntry> Database_Backups(); // the oldest first

// The till's counters go on: they are not those of the backup. False: the till has what it had.
bool Database_RestoreFromArchive(const Path&, bool takesNewVat = true);
