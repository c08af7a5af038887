#include "gui/screen/Messages.h"

namespace {

constexpr int WaitStepMs = 100;

bool Answered(const Msg& message, Args args) { return AnswerMessage(message, Stringx(message.Text, args)); }

} // namespace

void Tell(const Msg& message, Args args) {
    if (AnswerMessage) {
        Answered(message, args);
        return;
    }
    CMsgBox().Show(message.Number, message.Code, message.Text, args);
}

bool Confirm(const Msg& message, Args args) {
    return AnswerMessage ? Answered(message, args) : CMsgBox().Ask(message.Number, message.Text, args);
}

WaitBox::WaitBox(const Msg& message, Args args) {
    if (!AnswerMessage) Box.ShowWait(message.Number, WaitStepMs, message.Text, args);
}

WaitBox::~WaitBox() { Box.CloseWait(); }
