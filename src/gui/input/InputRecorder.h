// Writes down what was typed and touched, to see later what happened.
#pragma once

#include "core/file/File.h"
#include "gui/input/AppWindow.h"

class InputRecorder {
public:
    bool Open(const Path&, bool append); // append: only to a recording
    void Close() { File.Close(); }
    bool Append(const TouchMessage&); // on the disk when it returns
    bool Append(const KeyMessage&);

private:
    bool Append(uint32_t type, const uint16_t (&values)[3]);
    _CFile File;
};
