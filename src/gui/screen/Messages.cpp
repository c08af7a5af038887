/*
 * Turns message rows into boxes and counts which notices, questions and waits are open. Tell and
 * Confirm pass the finished text to AnswerMessage when that hook is set, and otherwise open a box
 * that blocks until it is closed. The counters answer whether a notice or a question is all that
 * holds the program up. While a WaitBox stands, FtpGivesUp points at the check that lets a person
 * abort.
 */
#include "gui/screen/Messages.h"

#include "core/net/FtpClient.h"
#include "data/system/Dictionary.h"
#include "gui/input/Touch.h"
#include "gui/screen/News.h"
#include "platform/Thread.h"
#include "platform/Trouble.h"

namespace {

constexpr int WaitStepMs = 100;
constexpr Msg GiveUp{39, "Abort this activity ?"};

int OpenNotices = 0, OpenQuestions = 0, OpenWaits = 0;
uint32_t WaitsSince = 0;

// Somebody has touched the box, and says that he meant it.
bool WaitIsGivenUp() {
    constexpr uint32_t afterMs = 3000; // until then it may be a second tap on the key that began it
    if (Ticks_Now() - WaitsSince < afterMs) {
        Touch_Flush();
        return false;
    }
    return Touch_ReadPoint(true).On != TouchOn::Nothing && Confirm(GiveUp);
}

bool Answered(const Msg& message, Args args) { return AnswerMessage(message, Stringx(message.Text, args)); }

const char* NameOf(Trouble trouble) {
    switch (trouble) {
    case Trouble::DiskFull: return "disk full";
    case Trouble::DiskGone: return "disk removed";
    case Trouble::DiskLocked: return "disk is read-only";
    case Trouble::NoServer: return "no server";
    case Trouble::LogInRefused: return "log-in refused";
    case Trouble::NewVat: return "new VAT rates before the day is closed";
    case Trouble::NoRoom: return "no room left";
    case Trouble::None: break;
    }
    return "";
}

// "Import (disk full)"
Stringx WithTrouble(Args args, Trouble trouble) {
    Stringx what(args.empty() ? "" : "|t", args);
    what.Trim();
    // With no name to show, the pattern without the blank gives "(disk full)"; the empty name
    // still goes in, because both patterns take two arguments.
    return {what.IsEmpty() ? "|t(|t)" : "|t (|t)", {what, Word(NameOf(trouble))}};
}

} // namespace

void Tell(const Msg& message, Args args) {
    // The trouble is taken and cleared on each call, even for a message that does not say why, so
    // it cannot turn up in a later, unrelated one. The inner call then finds None and goes on to
    // the box.
    if (const Trouble trouble = std::exchange(LastTrouble, Trouble::None); message.SaysWhy && trouble != Trouble::None)
        return Tell(message, {WithTrouble(args, trouble)});
    if (AnswerMessage) {
        Answered(message, args);
        return;
    }
    OpenNotices++;
    CMsgBox().Show(message.Number, message.Code, message.Text, args);
    OpenNotices--;
}

bool OnlyNoticeStands() { return OpenNotices && !OpenWaits; }

PersonAsked::PersonAsked() { OpenQuestions++; }
PersonAsked::~PersonAsked() {
    // Counted down before the hook runs, so PersonAnswered already sees the state without this
    // question.
    OpenQuestions--;
    PersonAnswered();
}
bool PersonAsked::OnlyThat() { return OpenQuestions && !OpenWaits; }

bool Confirm(const Msg& message, Args args) {
    const PersonAsked asked;
    return AnswerMessage ? Answered(message, args) : CMsgBox().Ask(message.Number, message.Text, args);
}

WaitBox::WaitBox(const Msg& message, Args args) {
    // A nested wait keeps the first start time, so the three seconds before a touch counts do not
    // begin again.
    if (OpenWaits++ == 0) WaitsSince = Ticks_Now();
    FtpGivesUp = WaitIsGivenUp;
    if (!AnswerMessage) Box.ShowWait(message.Number, WaitStepMs, message.Text, args);
}

WaitBox::~WaitBox() {
    if (--OpenWaits == 0) FtpGivesUp = nullptr;
    Box.CloseWait();
}
