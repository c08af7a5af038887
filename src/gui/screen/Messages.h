// What the till says to a person. Each message is a row: the number of its box, its text and its code.
#pragma once

#include "gui/screen/MsgBox.h"

#include <functional>

struct Msg {
    int Number;
    const char* Text;     // a template; "_" begins the second line
    int Code = 0;         // shown in front of the text
    bool SaysWhy = false; // its "|t" also tells the trouble, if it is known
};

inline constexpr Msg NotEnabled{191, "Function not Enabled"}; // on this till

// Said all over the till. The others stand in the folder that says them.
namespace Says {
inline constexpr Msg Sure{39, "Confirm ?"};
inline constexpr Msg AskSave{154, "Do you want save_this data ?"};
inline constexpr Msg EraseAll{27, "Do you want erase_all |t ?"};
inline constexpr Msg Executing{19, "Executing |t_wait please.."};
inline constexpr Msg Done{8, "|t terminated_with successfully", 8};
inline constexpr Msg Failure{9, "|t_failure", 9, true};
inline constexpr Msg NotNow{14, "Impossible to exec_|t now!", 70, true};
inline constexpr Msg NotAllowed{14, "This job is not allowed_to |t", 14};
inline constexpr Msg CannotFind{35, "Impossible to found_|t", 35};
inline constexpr Msg PrintError{30, "Printing ERROR.._from |t", 30};
inline constexpr Msg NoFtpServer{9, "Cannot Connect_to FTP-Server", 62};
} // namespace Says

void Tell(const Msg&, Args = {});
bool Confirm(const Msg&, Args = {});
bool OnlyNoticeStands(); // nothing is under way: whoever was told something has not touched the box yet

// Stands while the program works.
class WaitBox {
public:
    explicit WaitBox(const Msg&, Args = {});
    ~WaitBox();
    WaitBox(const WaitBox&) = delete;
    WaitBox& operator=(const WaitBox&) = delete;

private:
    CMsgBox Box;
};

// Tests read and answer here in a person's place. Nothing is shown then.
inline std::function<bool(const Msg&, const Stringx& text)> AnswerMessage;
