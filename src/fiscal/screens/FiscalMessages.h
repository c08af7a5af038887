/*
 * Gathers the messages of the fiscal screens under one prefix, those borrowed from Says as well as
 * their own, so that callers need not know where one is defined. Tell and Confirm take them whole,
 * while CompanyForm passes number and text separately to its waiting box.
 */
#pragma once

#include "gui/screen/Messages.h"

namespace FiscalSays {
using Says::Done;
using Says::Executing;
using Says::Failure;
using Says::NotAllowed;
using Says::NotNow;
using Says::Sure;
inline constexpr Msg WrongValue{14, "Wrong Value !!", 16};
inline constexpr Msg ValueRefused{42, "Wrong value.._operation is failure", 42};
using Says::PrintError;
inline constexpr Msg WaitingForKey{50, "Waiting for_Waiter key.."};
inline constexpr Msg AskRestore{122, "Do you want to Execute_Database Restore ?"};
inline constexpr Msg AskOlder{122, "There is a newer archive_Take this one ?"};
using Says::AskSave;
inline constexpr Msg AskNoNotes{154, "désactiver l'impression_de notes & justificatif ?"};
inline constexpr Msg NeedsDailyZ{169, "Need Daily ZReport", 169};
inline constexpr Msg NeedsPurge{172, "Need PURGE", 172};
inline constexpr Msg NoData{8, "Not found any data", 164};
inline constexpr Msg NoRoom{103, "Not enough free space_on USB disk..", 89};
inline constexpr Msg IsThere{103, "File/Folder just present", 163};
inline constexpr Msg NoDisk{103, "Failure!!_Need USB Disk", 11};
inline constexpr Msg NotRecovered{9, "Impossibile to complete Recovery", 166};
// Shares its numbers with NotRecovered and differs in the text alone, so a message cannot be
// recognised by its number.
inline constexpr Msg NotRecoveredWithoutKeys{9, "Impossibile to complete Recovery_The signing keys are missing", 166};
inline constexpr Msg ForeignArchive{9, "Bad Archive Fiscal Release", 167};
using Says::NoFtpServer;
} // namespace FiscalSays
