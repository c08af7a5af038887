#include "core/sync/Sync.h"

#include "core/ErrorLog.h"
#include "platform/Thread.h"
#include "platform/Wait.h"

namespace {

constexpr size_t MostHandles = 64;

Handle Created(int handle, Error::Code failure) {
    if (handle == NoHandle) ErrorLog().Report(failure);
    return handle;
}

bool Done(Handle handle, bool done, Error::Code failure) {
    return done || ErrorLog().Report(handle == NoHandle ? Error::NoHandle : failure);
}

int WaitFailure(int result, int* code) {
    if (code) *code = result == TimedOut ? WaitTimedOut : WaitFailed;
    return -1;
}

bool IsWaitable(std::span<const Handle> handles) {
    if (!handles.data()) return ErrorLog().Report(Error::NoHandle);
    return handles.size() <= MostHandles || ErrorLog().Report(Error::TooManyHandles);
}

} // namespace

Handle Event_Create(bool set, bool manualReset) {
    return Created(Handle_New(manualReset ? WaitKind::ManualEvent : WaitKind::AutoEvent, set), Error::EventCreate);
}

bool Event_Set(Handle event) { return Done(event, Handle_Signal(event), Error::EventSet); }
bool Event_Reset(Handle event) { return Done(event, Handle_Clear(event), Error::EventReset); }

Handle Semaphore_Create(int count, int most) {
    return Created(Handle_New(WaitKind::Semaphore, count, most), Error::SemaphoreCreate);
}

bool Semaphore_Release(Handle semaphore, int count) {
    return Done(semaphore, Handle_Signal(semaphore, count), Error::SemaphoreRelease);
}

bool Handle_Close(Handle handle) {
    return Done(handle, handle != NoHandle && (Thread_Free(handle) || Handle_Free(handle)), Error::HandleClose);
}

int Handle_CloseSlot(Handle& slot) {
    // The number soon belongs to another file: whoever closed twice would hit that.
    const Handle handle = std::exchange(slot, NoHandle);
    if (handle == NoHandle) return -1;
    Handle_Close(handle);
    return 1;
}

int Wait_Objects(std::span<const Handle> handles, bool all, int ms, int* code) {
    if (!IsWaitable(handles)) return -1;
    const int result = Handle_Wait(handles, ms);
    if (result < 0) return WaitFailure(result, code);
    return all ? 0 : result;
}

int Wait_Sequential(std::span<const Handle> handles, bool all, int ms, int* code) {
    if (!all) return Wait_Objects(handles, false, ms, code);
    if (!IsWaitable(handles)) return -1;
    if (handles.empty()) return WaitFailure(Failed, code);
    for (size_t i = 0; i < handles.size(); i++) {
        const int result = Handle_Wait(handles.subspan(i, 1), ms);
        if (result < 0) return WaitFailure(result, code);
    }
    return 0;
}

Handle Thread_Start(ThreadProc proc, void* argument, uint32_t stack) {
    return Created(Thread_New([=] { return proc(argument); }, stack), Error::ThreadStart);
}

bool Thread_CloseHandle(Handle thread) { return Thread_Free(thread); }

bool Thread_Terminate(Handle thread) {
    const bool ended = Thread_AskToStop(thread) && Handle_Wait({&thread, 1}, 3000) == 0;
    return ended || ErrorLog().Report(Error::ThreadTerminate);
}

bool Thread_Sleep(int ms) {
    if (ms < Forever) return ErrorLog().Report(Error::BadArgument);
    Thread_Pause(ms);
    return true;
}

bool Thread_WaitExit(Handle thread, uint32_t* exitCode) {
    uint32_t code = 0;
    Handle_Wait({&thread, 1}, Forever);
    const bool known = Thread_Look(thread, code) == ThreadState::Ended;
    if (exitCode) *exitCode = code;
    return known || ErrorLog().Report(Error::ThreadExitCode);
}

bool Thread_WaitAll(std::span<const Handle> threads, int ms) {
    for (const Handle& thread : threads) {
        const int result = Handle_Wait({&thread, 1}, ms);
        if (result < 0) return ErrorLog().Report(result == TimedOut ? Error::ThreadWaitTime : Error::ThreadWait);
    }
    return true;
}
