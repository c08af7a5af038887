#include "core/ports/CommDevice.h"

_CCommDevice::_CCommDevice() : RxEvent(Event_Create(false, true)) {}
_CCommDevice::~_CCommDevice() { Handle_Close(RxEvent); }

bool _CCommDevice::RxPut(Bytes bytes) {
    const Held held(RxLock);
    if (!Rx.Put(bytes)) return false;
    if (!bytes.empty()) Event_Set(RxEvent);
    return true;
}

size_t _CCommDevice::Read(Room out) {
    const Held held(RxLock);
    const size_t count = Rx.Take(out);
    if (Rx.Count() == 0) Event_Reset(RxEvent);
    return count;
}

size_t _CCommDevice::RxCount() {
    const Held held(RxLock);
    return Rx.Count();
}

void _CCommDevice::PurgeRx() {
    const Held held(RxLock);
    Rx.Clear();
    Event_Reset(RxEvent);
}
