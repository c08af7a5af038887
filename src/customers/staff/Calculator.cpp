/*
 * Keeps a running result: an operator key first carries out the operator before it, so 20 * 500 +
 * 350 makes 20, then 10000, and Equals makes it 10350.
 */
#include "customers/staff/Calculator.h"

void Calculator::Press(char key) {
    constexpr uint16_t longest = 9;
    const bool isOperator = std::string_view("*+-/").find(key) != std::string_view::npos;
    if (!isOperator) {
        if (std::exchange(ShowsResult, false)) Entry.Clear();
        Entry = (Entry + (key == ':' ? "00" : std::string_view(&key, 1))).Mid(0, longest);
        return;
    }
    if (!ShowsResult) Apply(); // else one operator takes the place of another
    Pending = key;
    Entry = Stringx(Result);
    ShowsResult = true;
}

int32_t Calculator::Equals() {
    if (!ShowsResult) Apply();
    Pending = 0;
    Entry.Format("|E", {Result});
    ShowsResult = true;
    return Result;
}

// With nothing pending the entry itself becomes the result. Division by zero, or an outcome of
// more than nine digits, leaves Result as it was.
void Calculator::Apply() {
    const int64_t value = Entry.ToInt64();
    int64_t next = value;
    if (Pending == '+') next = Result + value;
    if (Pending == '-') next = Result - value;
    if (Pending == '*') next = Result * value;
    if (Pending == '/') next = value ? Result / value : Result;
    constexpr int64_t most = 999'999'999;
    if (std::abs(next) <= most) Result = static_cast<int32_t>(next);
}
