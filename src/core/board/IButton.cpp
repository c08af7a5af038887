#include "core/board/IButton.h"

bool CIButton::Open(int pollMs) {
    if (Poll || pollMs <= 0) return false;
    Seen = Read();
    Poll = std::make_unique<Worker>(
        [this] {
            const auto key = Read();
            const Held held(Guard);
            Seen = key;
        },
        pollMs);
    return true;
}

std::optional<KeyId> CIButton::GetKey() {
    {
        const Held held(Guard);
        if (Instead) return *Instead;
        if (Poll) return Seen;
    }
    return Read();
}

void CIButton::SetOverride(std::optional<std::optional<KeyId>> key) {
    const Held held(Guard);
    Instead = key;
}

std::optional<KeyId> CIButton::Read() {
    const Buffer id = Board.KeyOnReader();
    if (id.size() != 6) return {};
    const auto word = [&](size_t at) { return static_cast<uint32_t>(id[at] | id[at + 1] << 8 | id[at + 2] << 16); };
    return KeyId{word(0), word(3)};
}
