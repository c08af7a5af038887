// Why something failed, as far as whoever stands before the till can help. Functions answer bool all the way up: the
// one that meets the trouble notes it, and the message about the failure names it.
#pragma once

#include <cerrno>

enum class Trouble { None, DiskFull, DiskGone, DiskLocked, NoServer, LogInRefused, NewVat, NoRoom };

inline thread_local Trouble LastTrouble = Trouble::None; // since somebody touched a key

inline void Trouble_OfDisk(int reason) { // errno
    if (reason == ENOSPC || reason == EDQUOT) LastTrouble = Trouble::DiskFull;
    if (reason == ENODEV || reason == ENXIO || reason == EIO) LastTrouble = Trouble::DiskGone;
    if (reason == EROFS) LastTrouble = Trouble::DiskLocked; // what a system makes of a disk with errors
}
