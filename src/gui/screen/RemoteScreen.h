// The till's screen for a person elsewhere, who can also touch it. The protocol is the affair of a library.
#pragma once

#include "core/Stringx.h"
#include "gui/draw/Display.h"
#include "platform/Library.h"

class RemoteScreen : public ScreenViewer {
public:
    ~RemoteScreen() { Stop(); }

    bool Start(const Path& library, const Stringx& name,
               const std::string& password); // false: there is no such library
    void Stop();
    int Port() const { return ListensOn; } // 0: it doesn't run

    void Changed(const Surface& screen, Rect) override;

private:
    bool StartServer(const Stringx& name, const std::string& password);
    static int OnMouse(void*, int flags, int x, int y);

    std::unique_ptr<Library> Code;
    int (*UpdateArea)(int, int, int, int) = nullptr;
    int ListensOn = 0;
    std::vector<uint32_t> Frame; // what the library reads from
};
