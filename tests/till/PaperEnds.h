// The roll of the receipts ends with the first paper of a printer: what is printed on it after the next thing that was
// written down finds none.
#pragma once

#include "platform/Disk.h"
#include "platform/Paths.h"

#include <fstream>

class PaperEnds : public Disk {
public:
    explicit PaperEnds(const char* of = "receipt") : First(of) { Disk_Use(this); }
    ~PaperEnds() { Disk_Use(nullptr); }
    int Flush(int file) override {
        const std::string devices = Root_Folder() + "/host/devices/";
        if (std::ifstream(devices + First + ".prn")) std::ofstream(devices + "receipt.prn.state") << "paper end";
        return Disk::Flush(file);
    }

private:
    const char* const First;
};
