// A roll that ends with the first paper: what is printed after the next thing that was written down finds none.
#pragma once

#include "platform/Disk.h"
#include "platform/Paths.h"

#include <fstream>

class PaperEnds : public Disk {
public:
    PaperEnds() { Disk_Use(this); }
    ~PaperEnds() { Disk_Use(nullptr); }
    int Flush(int file) override {
        const std::string printer = Root_Folder() + "/host/devices/receipt.prn";
        if (std::ifstream(printer)) std::ofstream(printer + ".state") << "paper end";
        return Disk::Flush(file);
    }
};
