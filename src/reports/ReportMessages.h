/*
 * Gathers the messages of the reports under one name, so that callers write ReportSays:: for
 * general and special ones alike. Some are taken over from Says, the others are constants defined
 * here, and inline lets many sources include them and share one object. Where a text has |t,
 * whoever shows it supplies the words.
 */
#pragma once

#include "gui/screen/Messages.h"

namespace ReportSays {
// A reference and not a copy, so it stays the same message as Says::Done under a second name.
inline constexpr const Msg& Succeeded = Says::Done;
using Says::Failure;
inline constexpr Msg ClockBehind{10, "any file are more recent than last_check the date", 10};
using Says::Executing;
using Says::NotNow;
// Takes two texts, in this order.
inline constexpr Msg NoReply{39, "No reply from |t_|t"};
inline constexpr Msg SendingMail{19, "Email Sending_Wait please.."};
inline constexpr Msg SendingReport{19, "Ftp Sending Report"};
inline constexpr Msg BackingUp{19, "Executing Database backup_wait please.."};
inline constexpr Msg CloseBooks{27, "Close_|t ?"};
using Says::PrintError;
inline constexpr Msg NotFound{0, "Impossible to found_|t", 35};
inline constexpr Msg WrongSetting{44, "Wrong setting for..|t", 44};
inline constexpr Msg NoWaiter{53, "Waiter not Found !!", 53};
using Says::NoFtpServer;
inline constexpr Msg NoRoomOnUsb{103, "Not enough free space_on USB disk..", 89};
inline constexpr Msg NoNewData{100, "No new data present in this report_Continue?"};
inline constexpr Msg NothingToMail{147, "No data selected_to send by Email !!", 147};
inline constexpr Msg NoArchive{9, "Impossibile to create new archive Fiscal_Need Recovery", 165};
inline constexpr Msg NeedsDailyZ{169, "Need Daily ZReport", 169};
inline constexpr Msg NeedsMonthlyZ{173, "Need Monthly ZReport", 173};
// Shares its first number, 173, with the monthly message and CountersReset, so that number alone
// doesn't tell them apart.
inline constexpr Msg NeedsYearlyZ{173, "Need Yearly ZReport"};
// Report_ChangeFiscalYear shows this after the new year has begun, followed by Succeeded, so at
// that point the reset is already done.
inline constexpr Msg CountersReset{173, "Need to reset all_Document counter"};
inline constexpr Msg ClosedByItself{210, "ZReport executed automatically_data saved on backup", 210};
inline constexpr Msg LastBillOpen{14, "Last-bill page in use by Pos #|t_Need to close to continue", 211};
inline constexpr Msg StillOpen{103, "The day is still open"};
inline constexpr Msg Closed{8, "ZReport successfully executed", 223};
inline constexpr Msg TracksLock{14, "Not possible now!_Some Tracks are open.."};
inline constexpr Msg TracksOpen{103, "Some Tracks are open.."}; // the day can be closed all the same
} // namespace ReportSays
