#include "core/board/Buzzer.h"

#include "core/board/BoardDevices.h"
#include "core/sync/Worker.h"

#include <semaphore>

namespace {

struct Sound {
    int Period = 0, Ms = 0;
};

// The thread that sounds what it was handed last.
class BuzzerThread {
public:
    ~BuzzerThread() { Ending.release(); } // nobody waits for the end of a sound

    void Beep(Sound sound) {
        {
            const Held held(Guard);
            Next = sound;
        }
        Thread.Wake();
    }

private:
    void Play() {
        Sound sound;
        {
            const Held held(Guard);
            sound = std::exchange(Next, {});
        }
        if (sound.Ms <= 0) return;
        TheBoard().Sounds(sound.Period, sound.Ms);
        if (Ending.try_acquire_for(std::chrono::milliseconds(sound.Ms))) Ending.release();
    }

    Lock Guard;
    Sound Next;
    std::binary_semaphore Ending{0};
    Worker Thread{[this] { Play(); }};
};

Lock Guard;
std::shared_ptr<BuzzerThread> Buzzer;

std::shared_ptr<BuzzerThread> Current() {
    const Held held(Guard);
    return Buzzer;
}

} // namespace

bool Buzzer_Start() {
    const Held held(Guard);
    if (Buzzer) return false;
    Buzzer = std::make_shared<BuzzerThread>();
    return true;
}

bool Buzzer_Stop() {
    std::shared_ptr<BuzzerThread> stopped;
    const Held held(Guard);
    stopped.swap(Buzzer);
    return stopped != nullptr;
}

void Buzzer_Beep(int period, int ms) {
    if (const auto buzzer = Current()) buzzer->Beep({period, ms});
}

void Buzzer_Sound(int period, int ms) {
    TheBoard().Sounds(period, ms);
    Thread_Sleep(ms);
}
