// Changes of waiters and of their profiles, with what follows from them for other records.
#pragma once

#include "data/records/Waiters.h"

bool Waiter_Store(uint16_t n, WaiterRecord);
bool Waiter_Erase(uint16_t n); // the first one is only made new: somebody must be able to log in

// False: nobody could open the settings after this change, though somebody can now.
bool Waiters_KeepAManager(const std::function<void(uint16_t n, WaiterRecord&)>& change);

// Waits for a key on the reader and makes it his. The record isn't written. False: he keeps what he had.
bool Waiter_AssignKey(uint16_t n, WaiterRecord&);

bool WaiterProfile_Store(uint16_t n, const WaiterProfile&); // and every waiter who has it
bool WaiterProfile_Erase(uint16_t n);                       // its waiters keep the rights as their own
uint16_t WaiterProfile_FirstFree();                         // 0: all are taken
bool WaiterProfile_CreateFrom(const WaiterRecord&);
