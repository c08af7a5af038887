// Keys on their way from the keyboard to the screens, and which of them are held down.
#pragma once

#include "core/sync/MessageQueue.h"
#include "platform/Window.h"

#include <array>

struct KeyMessage {
    WindowKey Key;
    bool Up = false;
};

class KeyQueue : public MessageQueue<KeyMessage> {
public:
    bool Get(KeyMessage&);
    bool IsDown(WindowKey::Name); // as of the messages taken so far; CapsLock: on
    void SetDown(WindowKey::Name, bool);

private:
    std::array<bool, WindowKey::Character> Down{};
};
