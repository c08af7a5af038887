/*
 * Runs the whole till program in a forked process and lets a test act as its user. A Till starts
 * the program on a second thread and wraps its background tick; the test's thread hands over one
 * job at a time through Do, and the tick runs it once the touch and key queues have been empty for
 * several turns. So touches, questions and screenshots meet a program at rest. TillFolder owns a
 * private terminal on disk, which lasts from one run to the next, and reads each run's outcome
 * from its exit status and a failure note.
 */
#include "till/Till.h"

#include "bill/SaleInHand.h"
#include "core/file/DataFolders.h"
#include "data/records/Waiters.h"
#include "data/system/SetupEdit.h"
#include "gui/ScreenPicture.h"
#include "gui/draw/DrawText.h"
#include "gui/input/OperatorKey.h"
#include "gui/screen/ScreenLayout.h"
#include "gui/widgets/WindowRegistry.h"
#include "platform/Paths.h"
#include "shell/Hooks.h"
#include "till/SecondTap.h"

#include <csignal>
#include <filesystem>
#include <fstream>
#include <sys/wait.h>

namespace fs = std::filesystem;

namespace {

constexpr int SecondTapMs = 300;
constexpr int EnoughQuietTurns = 5; // an event may post the next one, which the loop takes in its next turn
constexpr auto LongestWait = std::chrono::seconds(60); // a start under the sanitizers, on a busy machine

// The tick that was installed before the tests' own. Till::Tick calls it first, or the till's
// background work would stand still.
TickResult (*ServicesOfTheTill)() = nullptr;
Point LastTouched;

Point Middle(const Rect& area) { return {(area.X0 + area.X1) / 2, (area.Y0 + area.Y1) / 2}; }

// Some point of the window zone that gives this event.
std::optional<Point> PlaceOf(const ZoneEvent& wanted, int step = 4) {
    // Looks at grid points row by row and returns the first that fits. With a step of 4, a zone
    // covering only x 5 to 7 lies between two points and is not found.
    const int width = App.Width(), height = App.Height();
    for (int y = 0; y < height; y += step) {
        for (int x = 0; x < width; x += step) {
            if (Window_HitTest({x, y}) && Window_HitZone({x, y}, TouchPhase::Press) == wanted) return Point{x, y};
        }
    }
    return {};
}

// A notice has one place only.
std::optional<Point> PlaceOfAnswer(bool yes) {
    // A grid of 24 in place of 4 needs 36 times fewer probes, and still meets an answer that is at
    // least 24 wide and high.
    constexpr int smallestAnswer = 24;
    // Only a question has a place for yes. Without one the plain event is looked for, which is
    // also what a no looks for, so either answer closes a notice.
    const auto wanted = yes ? PlaceOf({0, 0, yes}, smallestAnswer) : std::nullopt;
    return wanted ? wanted : PlaceOf({}, smallestAnswer);
}

// Beside it the tests make their own. ./check names a copy in memory, where making and removing them costs little.
std::string SharedTerminal() {
    const char* copy = getenv("Q7R_TEST_TERMINAL");
    return copy ? copy : Q7R_TERMINAL;
}

// What the till only reads is shared by all; the shop's data are its own.
void CopyTerminal(const std::string& root, WithShop shop) {
    const std::string shared = SharedTerminal();
    // The iterator gives a directory before its contents, so the target directory exists when its
    // files arrive.
    for (const auto& entry : fs::recursive_directory_iterator(shared)) {
        const std::string from = entry.path().native().substr(shared.size() + 1);
        const fs::path to = root + "/" + from;
        // Directories below Dati are made even without a shop; only their files are left out.
        const bool isData = from.find("/Dati/") != std::string::npos;
        if (entry.is_directory()) {
            fs::create_directory(to);
        } else if (isData && shop == WithShop::None) {
            continue;
        } else if (isData || from.starts_with("host/")) {
            // Copied because the till writes here: through a hard link it would change the shared
            // terminal too.
            fs::copy_file(entry.path(), to);
        } else {
            fs::create_hard_link(entry.path(), to);
        }
    }
}

// A test that begins just before midnight would end on another day: its tills live an hour earlier.
void KeepDayWhole(const std::string& root) {
    static const bool endsSoon = [] {
        // At 23:55 ten minutes more are 00:05, so the clock is put back; at 23:40 they are 23:50,
        // and it stays.
        const time_t soon = time(nullptr) + 600;
        tm then{};
        localtime_r(&soon, &then);
        return then.tm_hour == 0 && then.tm_min < 10;
    }();
    if (endsSoon) std::ofstream(root + "/host/clock.txt") << -3'600'000;
}

std::string NewRoot() {
    // Beside the shared terminal, since hard links can't cross file systems. mkdtemp writes the
    // final name into this string.
    std::string name = SharedTerminal() + "-XXXXXX";
    return mkdtemp(name.data()) ? name : std::string();
}

void Tap(Till& till, Point at) {
    // The empty job after each phase returns only when the program has dealt with it, so press and
    // release don't run together.
    for (const TouchPhase phase : {TouchPhase::Press, TouchPhase::Release}) {
        till.Do([=] { App.Touches.Post({static_cast<int16_t>(at.X), static_cast<int16_t>(at.Y), phase}); });
        till.Do([] {});
    }
}

bool IsAnotherThreadAtWork() {
    for (const auto& task : fs::directory_iterator("/proc/self/task")) {
        std::string status;
        std::getline(std::ifstream(task.path() / "stat"), status);
        // A stat line begins with the thread's number, its name in brackets and its state; R means
        // running.
        if (atoi(status.c_str()) != gettid() && status.find(") R ") != status.npos) return true;
    }
    return false;
}

// A till that loses its power can't tell any more which of its checks have failed.
constexpr const char* FailureNote = "/failed";

struct NotesFailures : testing::EmptyTestEventListener {
    void OnTestPartResult(const testing::TestPartResult& result) override {
        if (result.failed()) std::ofstream(Root_Folder() + FailureNote);
    }
};

} // namespace

// A fake device whose thread is just starting holds locks of the sanitizer, which nobody would free in the new process.
pid_t Till_Fork() {
    for (int tries = 0; tries < 1000 && IsAnotherThreadAtWork(); tries++) usleep(1000);
    // What is still buffered would otherwise be printed by both processes.
    fflush(nullptr);
    return fork();
}

Till::Till() {
    // The list of listeners takes ownership.
    testing::UnitTest::GetInstance()->listeners().Append(new NotesFailures);
    Running = this;
    TextMap::Wanted = true;
    Hooks_Install();
    // Running must be set before this exchange, as the tick uses it, and the thread starts only
    // afterwards.
    ServicesOfTheTill = std::exchange(BackgroundTick.Call, &Till::Tick);
    FirstThread = std::thread([this] { Program_Run({.Visible = false}, Shared); });
    Do([] {}); // it has come up
}

Till::~Till() {
    App.Close();
    FirstThread.join();
}

TickResult Till::Tick() {
    const TickResult result = ServicesOfTheTill();
    Running->OnTick();
    return result;
}

void Till::OnTick() {
    const std::function<void()>* job = nullptr;
    {
        const std::lock_guard held(Guard);
        // One waiting event sets the count back to 0, and five empty turns must follow before a
        // job is taken.
        const bool isQuiet = !App.Touches.HasEvents() && !App.Keys.HasEvents();
        QuietTurns = isQuiet ? QuietTurns + 1 : 0;
        if (QuietTurns < EnoughQuietTurns) {
            Event_Set(App.Touches.Handle()); // the next turn comes at once
        } else {
            job = std::exchange(Job, nullptr);
        }
    }
    if (!job) return;
    (*job)();
    const std::lock_guard held(Guard);
    QuietTurns = 0;
    Changed.notify_all();
}

void Till::GiveKey(uint16_t waiter, const char* id) {
    Do([=] {
        SetupEdit()->LogonMode = Logon::OperatorKey;
        CWaiterCursor holder;
        EXPECT_TRUE(holder.Read(waiter));
        Stringx(id).CopyTo(holder.Record.KeyCode, '\0');
        EXPECT_TRUE(holder.Write());
    });
}

void Till::LosePower() {
    Do([] {
        // The sale is put away first; the kill then ends the process within the job, so Do does
        // not return.
        SaleInHand_Stop();
        raise(SIGKILL);
    });
}

void Till::Do(const std::function<void()>& job) {
    bool isDone = false;
    // The job lives on this stack frame, and the tick holds only a pointer to it. Do may therefore
    // return only when it has run; on a timeout the process ends instead.
    const std::function<void()> whole = [&] {
        job();
        const std::lock_guard held(Guard);
        isDone = true;
    };
    std::unique_lock held(Guard);
    Job = &whole;
    Event_Set(App.Touches.Handle());
    if (Changed.wait_for(held, LongestWait, [&] { return isDone; })) return;
    held.unlock();
    fprintf(stderr, "The till hangs.\n");
    const std::string stacks = "gdb -batch -ex 'thread apply all bt' -p " + std::to_string(getpid()) + " >&2";
    if (system(stacks.c_str()) != 0) fprintf(stderr, "Its stacks are not known.\n");
    // Ends without destructors, since ~Till would wait for the hanging thread.
    _exit(1);
}

template<class F> auto Till::Ask(F question) {
    // Do returns only after the question was answered, so a value is there.
    std::optional<decltype(question())> answer;
    Do([&] { answer = question(); });
    return *answer;
}

void Till::LookAt(Point at) {
    while (Ask([at] { return Touch_HasJustClosed(at); })) Thread_Sleep(20);
}

void Till::TouchAt(Point at) {
    TouchCount++;
    LookAt(at);
    Tap(*this, LastTouched = at);
}

// No LookAt and no count: this is the second tap that follows at once on the same spot.
void TapAgain(Till& till) { Tap(till, LastTouched); }

void Till::Touch(uint8_t zone) {
    const TouchZone place = Ask([zone] { return ScreenLayout_Zone(zone); });
    ASSERT_TRUE(place.On) << "zone " << int{zone} << " of screen " << Screen();
    // The layout's coordinates start at its own corner; Origin moves them to the screen's.
    const Point middle = Middle(place.Area());
    TouchAt({middle.X + Origin.X, middle.Y + Origin.Y});
}

void Till::TouchKey(Command command, uint32_t value) {
    // The first key that is on, has this command and fits the value by its whole or its low part
    // wins.
    const auto place = Ask([&]() -> std::optional<Point> {
        for (const KeypadKey& key : Shared.KeyPage.Own())
            if (key.On && key.Kind == command && (value == AnyOf || key.Value == value || key.LowValue() == value))
                return Middle(key.Place);
        return {};
    });
    ASSERT_TRUE(place) << "no key for command " << static_cast<int>(command) << ", " << value;
    TouchAt(*place);
    const bool leadsOn = command == Command::LinkPage || command == Command::Track;
    if (leadsOn) usleep(SecondTapMs * 1000); // what comes in its place takes no second tap yet
}

void Till::TouchDigits(std::string_view digits) {
    for (const char digit : digits) TouchKey(Command::Digit, static_cast<uint8_t>(digit));
}

void Till::TouchButton(uint16_t value) {
    const auto place = Ask([&] { return PlaceOf({EventCode::Button, 0, value}); });
    ASSERT_TRUE(place) << "no button " << value << " on screen " << Screen();
    TouchAt(*place);
}

bool Till::HasBox() {
    return Ask([] { return PlaceOfAnswer(false).has_value(); });
}

bool Till::HasButton(uint16_t value) {
    return Ask([value] { return PlaceOf({EventCode::Button, 0, value}).has_value(); });
}

void Till::Answer(bool yes) {
    const auto place = Ask([yes] { return PlaceOfAnswer(yes); });
    ASSERT_TRUE(place) << "no message on screen " << Screen();
    TouchAt(*place);
}

void Till::TouchText(std::string_view text) {
    constexpr int belowStatusBar = 25;
    const auto place = Ask([&]() -> std::optional<Point> {
        for (const ShownText& shown : App.TextsOn(ClassCApp::ScreenLayer))
            if (shown.Box.Y1 >= belowStatusBar && shown.Text.find(text) != std::string::npos) return Middle(shown.Box);
        return {};
    });
    ASSERT_TRUE(place) << text << " is not on the screen: " << testing::PrintToString(Texts());
    TouchAt(*place);
}

void Till::Type(std::string_view letters) {
    Do([&] {
        for (const char letter : letters) App.Keys.Post({{WindowKey::Character, static_cast<uint8_t>(letter)}, false});
    });
    Do([] {});
}

uint16_t Till::Screen() {
    return Ask([this] { return Shared.Event.CurScreen; });
}

std::vector<std::string> Till::Texts() {
    return Ask([] {
        std::vector<std::string> texts;
        for (const ShownText& shown : App.TextsOn(ClassCApp::ScreenLayer)) texts.push_back(shown.Text);
        return texts;
    });
}

// The status bar's clock has every number once in a while: only who looks for a time looks there.
bool Till::Shows(std::string_view text) {
    constexpr std::string_view clock = "31/12/26   23:59";
    const bool isTime = text.find(':') != text.npos;
    for (const std::string& shown : Texts()) {
        // The clock is known by its length of 16 and the marks at 2 and 13. A search for "12"
        // passes it by, one for "23:5" doesn't.
        const bool isClock = shown.size() == clock.size() && shown[2] == '/' && shown[13] == ':';
        if ((isTime || !isClock) && shown.find(text) != std::string::npos) return true;
    }
    return false;
}

void Till::PlaceKey(std::string_view id) {
    const std::string file = Path_OnHost("\\host\\devices\\key.txt");
    if (id.empty()) {
        fs::remove(file);
    } else {
        std::ofstream(file + ".new") << id;
        fs::rename(file + ".new", file); // the reader never sees half of it
    }
    // The reader looks a few times a second.
    while (Ask([] { return OperatorKey_OnReader().has_value(); }) == id.empty()) Do([] {});
    // Lets the program act on the key before the test goes on.
    Do([] {});
}

void Till::SavePng(const std::string& path) {
    Do([&] { SaveScreenPng(path); });
}

TillFolder::TillFolder(WithShop shop) : Root(NewRoot()), Outer(Root_Folder()) {
    CopyTerminal(Root, shop);
    KeepDayWhole(Root);
    // The root comes first, so that the configuration is read from the new copy.
    Root_Set(Root);
    Config_Load("\\Flash Disk\\Q7R", "Cfg", "config.cfg"); // so that tests find the till's files
}

TillFolder::~TillFolder() {
    // The note must be looked for before the folder is removed.
    EXPECT_FALSE(fs::exists(Root + FailureNote)) << "a check in a till's own process failed";
    Root_Set(Outer);
    std::error_code ignored;
    fs::remove_all(Root, ignored);
}

// The day in a process of its own.
static pid_t Begin(const std::function<void(Till&)>& day) {
    const pid_t process = Till_Fork();
    if (process != 0) return process;
    std::destroy_at(&App); // its events would be those of all runs
    std::construct_at(&App);
    {
        // The inner block closes the till before its failures are read. _exit then keeps this copy
        // of the test from going on and from removing the parent's folder.
        Till till;
        day(till);
    }
    fflush(nullptr);
    _exit(testing::Test::HasFailure());
}

void TillFolder::Run(const std::function<void(Till&)>& day) {
    const pid_t process = Begin(day);
    int status = 0;
    waitpid(process, &status, 0);
    EXPECT_TRUE(WIFEXITED(status)) << "the till ended with signal " << WTERMSIG(status);
    EXPECT_EQ(WEXITSTATUS(status), 0) << "a check in the till's own process failed";
}

void TillFolder::RunUntilItEnds() {
    const pid_t process = Till_Fork();
    if (process == 0) {
        std::destroy_at(&App);
        std::construct_at(&App);
        // A program that hangs is ended by the alarm's signal, which makes the status below differ
        // from 0.
        alarm(60);
        Hooks_Install();
        static Session session;
        _exit(static_cast<int>(Program_Run({.Visible = false}, session)));
    }
    int status = 0;
    waitpid(process, &status, 0);
    EXPECT_EQ(status, 0);
}

void TillFolder::RunAndKill(const std::function<void(Till&)>& day, int microseconds) {
    const pid_t process = Begin(day);
    // The time runs from the fork, so a short one ends the till while it is still starting.
    usleep(static_cast<useconds_t>(microseconds));
    kill(process, SIGKILL);
    waitpid(process, nullptr, 0);
}

void TillFolder::RunUntilKilled(const std::function<void(Till&)>& day) {
    int status = 0;
    waitpid(Begin(day), &status, 0);
    EXPECT_TRUE(WIFSIGNALED(status) && WTERMSIG(status) == SIGKILL) << "the till ended otherwise: " << status;
}
