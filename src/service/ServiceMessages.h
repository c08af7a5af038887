// What the till says to a technician.
#pragma once

#include "data/system/Dictionary.h"
#include "gui/screen/Messages.h"

namespace ServiceSays {
inline constexpr const Msg& Confirm = Says::Sure;
using Says::Done;
using Says::Failure;
inline constexpr Msg NoData{64, "|t have not_any Data", 64};
using Says::NotNow;
inline constexpr Msg NeedUsbDisk{9, "Failure!!_Need USB Disk"};
inline constexpr Msg Upgraded{8, "Upgrade Successful_Q7R will be Closed!", 59};
using Says::Executing;
inline constexpr Msg Transferring{19, "|t Transfer_In Progress.."};
inline constexpr Msg Downloading{2, "Download |t_in progress.."};
inline constexpr Msg CheckingImport{101, "Check for Data Import.."};
inline constexpr Msg Waiting{7, " "};
} // namespace ServiceSays

inline bool ConfirmTwice(const Msg& question, Args args = {}) {
    return Confirm(question, args) && Confirm(ServiceSays::Confirm);
}

inline bool TellResult(bool done) {
    Tell(done ? ServiceSays::Done : ServiceSays::Failure);
    return done;
}

// The job's result; the box is gone before anybody is told of it.
template<class F> auto WhileShowing(const Msg& wait, const Stringx& word, F job) {
    const WaitBox box(wait, {Word(word.CStr())});
    return job();
}
template<class F> auto WhileExecuting(const Stringx& word, F job) {
    return WhileShowing(ServiceSays::Executing, word, job);
}
