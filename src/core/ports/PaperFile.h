// A printer on a desk: a file that takes what is printed, and answers questions about its state like a printer.
// Its state stands in a file beside it: "kitchen.prn" has "kitchen.prn.state". Without one it is ready.
#pragma once

#include "core/Types.h"

#include <string>

class PaperFile {
public:
    explicit PaperFile(const std::string& name); // in host/devices/
    ~PaperFile();
    PaperFile(const PaperFile&) = delete;
    PaperFile& operator=(const PaperFile&) = delete;

    int Answers() const { return Pipe[0]; } // to read from
    bool Write(Bytes);

private:
    const std::string File;
    int Pipe[2] = {-1, -1};
};
