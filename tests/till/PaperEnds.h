// The roll of the receipts ends with the first paper of a printer: what is printed on it after the next thing that was
// written down finds none.
#pragma once

#include "platform/Disk.h"
#include "platform/Paths.h"

#include <fstream>
#include <mutex>

class PaperEnds : public Disk {
public:
    explicit PaperEnds(const char* of = "receipt") : First(of) {
        IsOver = false;
        Disk_Use(this);
    }
    ~PaperEnds() {
        Disk_Use(nullptr);
        const std::lock_guard held(Guard);
        IsOver = true;
    }
    int Flush(int file) override {
        const std::lock_guard held(Guard); // another thread may still be here when somebody brings a new roll
        if (IsOver) return Disk::Flush(file);
        const std::string devices = Root_Folder() + "/host/devices/";
        if (std::ifstream(devices + First + ".prn")) std::ofstream(devices + "receipt.prn.state") << "paper end";
        return Disk::Flush(file);
    }

private:
    static inline std::mutex Guard;
    static inline bool IsOver = false;
    const char* const First;
};
