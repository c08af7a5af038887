// Printers take seconds, and the server must answer meanwhile: it leaves what is to be printed to this thread.
#pragma once

#include "bill/BillDesk.h"
#include "core/sync/Worker.h"
#include "data/bill/TrackRecord.h"

#include <list>

struct PrintJob {
    TrackRecord Bill;
    bool IsUrgent;                                             // somebody stands at a till and waits
    std::function<bool(TrackRecord&)> Print;                   // on the worker's thread
    std::function<void(TrackRecord&, bool printed)> Then = {}; // on the server's
    uint32_t DelayMs = 0;
    uint32_t Posted = 0;
    bool WasPrinted = false;
};

class PrintWorker {
public:
    explicit PrintWorker(std::function<void()> jobIsDone);
    void Stop(); // after the job that it is at

    // All of these on the server's thread
    void Post(PrintJob);
    void Finish();           // what follows the jobs that are done
    bool Has(BillKey) const; // a job will store the bill of this table: until then nobody else may
    bool HasAnyBill() const { return !Tables.empty(); }

private:
    using Jobs = std::list<PrintJob>;
    void Work();
    bool TakeNext();

    const std::function<void()> JobIsDone;
    mutable Lock Guard;
    Jobs Waiting, InWork, Done;
    std::vector<BillKey> Tables; // of all jobs that something follows
    int UrgentCredit = 0;
    std::atomic<bool> Stopping = false;
    Worker Thread;
};
