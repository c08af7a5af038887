/*
 * Tracks held keys as messages are taken, not as they are posted, so IsDown fits the message the
 * reader has just got.
 */
#include "gui/input/KeyQueue.h"

bool KeyQueue::Get(KeyMessage& message) {
    const Held held(Guard);
    if (!Take(message)) return false;
    const auto key = message.Key.Is;
    if (key == WindowKey::CapsLock) {
        Down[key] ^= !message.Up; // each press turns it on or off
    } else if (key != WindowKey::Character) {
        // Character has no entry: its number is the size of Down.
        Down[key] = !message.Up;
    }
    return true;
}

bool KeyQueue::IsDown(WindowKey::Name key) {
    const Held held(Guard);
    return key < Down.size() && Down[key];
}

void KeyQueue::SetDown(WindowKey::Name key, bool down) {
    const Held held(Guard);
    Down.at(key) = down;
}
