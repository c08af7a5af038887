// What support sees first when it looks at the till from afar: a small menu. From there, the till's screen in full or
// half size, with a strip of switches below it if wanted.
#pragma once

#include "core/sync/Worker.h"
#include "gui/screen/RemoteScreen.h"
#include "service/diag/ZonePage.h"

class CRemoteConsole : public RemoteScreen {
public:
    explicit CRemoteConsole(const Path& keyboardPicture = ""); // of a till that has keys below its display
    ~CRemoteConsole() override;

private:
    class CConsolePage : public ZonePage {
    public:
        CConsolePage(CRemoteConsole& owner, Point size) : ZonePage(size, {Face::Tahoma, 12}), Owner(owner) {}

    private:
        void Publish() override { Owner.ShowOverlay(Canvas); }
        void Answer(const DiagZone& zone) override { Flash(zone.Place, 100); }

        CRemoteConsole& Owner;
    };

    void OnViewer(bool hasCome) override;
    void OnOverlayPointer(Point, TouchPhase) override;
    bool OnFunctionKey(int number) override;

    // On the console's own thread
    void Later(std::function<void()>);
    void Show(ViewMode);
    void ShowCommands();
    void ShowSystemInfo();
    void Reboot();
    void SetKeyReader(bool isEnabled);

    const CImage Keyboard;
    CConsolePage Console, Strip;
    size_t KeyReaderZone = 0;
    MessageQueue<std::function<void()>> Jobs;
    Worker Thread;
};
