/*
 * Prints on a thread of its own while the server goes on. A job moves from Waiting through InWork
 * to Done, JobIsDone tells the server, and Finish then runs what follows the job on the server's
 * side. Guard covers the handing over between the lists; Tables has no lock, since just the
 * server's side uses it.
 */
#include "net/server/PrintWorker.h"

#include "link/protocol/LockList.h"
#include "platform/Thread.h"

namespace {

constexpr uint32_t OverdueMs = 30'000;
constexpr int OverdueInARow = 3, LookEveryMs = 1000;

BillKey TableOf(const PrintJob& job) { return WholeTable({job.Bill.Kind, job.Bill.Number}); }

} // namespace

PrintWorker::PrintWorker(std::function<void()> jobIsDone)
    : JobIsDone(std::move(jobIsDone)), Thread([this] { Work(); }, LookEveryMs) {}

void PrintWorker::Stop() {
    Stopping = true;
    Thread.Stop(Forever);
    Finish(); // or the kitchen would get it again at the next start
}

void PrintWorker::Post(PrintJob job) {
    if (job.Then && job.DelayMs == 0) Tables.push_back(TableOf(job));
    job.Posted = Ticks_Now();
    const Held held(Guard);
    Waiting.push_back(std::move(job));
    Thread.Wake();
}

// Urgent jobs come first, but after each of them a few that have waited too long.
bool PrintWorker::TakeNext() {
    const Held held(Guard);
    const uint32_t now = Ticks_Now();
    const auto first = [&](bool urgent) {
        return std::ranges::find_if(
            Waiting, [&](const PrintJob& job) { return job.IsUrgent == urgent && now - job.Posted >= job.DelayMs; });
    };
    const auto urgent = first(true), normal = first(false);
    const bool isOverdue = normal != Waiting.end() && now - normal->Posted > OverdueMs;
    auto next = urgent == Waiting.end() ? normal : urgent;
    // An urgent job taken at credit 0 sets it to 3, and each overdue one takes 1 off: with both
    // kinds waiting, one urgent job is followed by three overdue ones.
    if (UrgentCredit > 0 && isOverdue) {
        next = normal;
        UrgentCredit--;
    } else if (UrgentCredit == 0 && urgent != Waiting.end()) {
        UrgentCredit = OverdueInARow;
    }
    if (next == Waiting.end()) return false;
    InWork.splice(InWork.end(), Waiting, next);
    return true;
}

void PrintWorker::Work() {
    while (!Stopping && TakeNext()) {
        PrintJob& job = InWork.front();
        job.WasPrinted = job.Print(job.Bill);
        {
            const Held held(Guard);
            Done.splice(Done.end(), InWork);
        }
        JobIsDone();
    }
}

void PrintWorker::Finish() {
    Jobs done;
    {
        const Held held(Guard);
        // Then runs without the lock, so it may post further jobs.
        done.swap(Done);
    }
    for (PrintJob& job : done) {
        if (!job.Then) continue;
        // Takes out one entry, as another job of the same table may still be under way. This comes
        // before Then, which finds the table free of its own job.
        if (const auto table = std::ranges::find(Tables, TableOf(job)); job.DelayMs == 0 && table != Tables.end())
            Tables.erase(table);
        job.Then(job.Bill, job.WasPrinted);
    }
}

bool PrintWorker::Has(BillKey bill) const { return std::ranges::count(Tables, WholeTable(bill)) > 0; }
