/*
 * Gives a waiter the rights of a profile. The new record starts as the profile and gets the
 * waiter's identity copied over it, so a field that the copy doesn't name comes from the profile.
 */
#include "data/records/WaiterProfiles.h"

void Waiter_CopyIdentity(WaiterRecord& to, const WaiterRecord& from) {
    std::memcpy(to.KeyCode, from.KeyCode, sizeof to.KeyCode);
    std::memcpy(to.Name, from.Name, sizeof to.Name);
    std::memcpy(to.City, from.City, sizeof to.City);
    std::memcpy(to.Address, from.Address, sizeof to.Address);
    std::memcpy(to.Telephone, from.Telephone, sizeof to.Telephone);
    std::memcpy(to.Mobile, from.Mobile, sizeof to.Mobile);
    std::memcpy(to.HandheldPassword, from.HandheldPassword, sizeof to.HandheldPassword);
    // Disabled and the profile number count as identity: applying a profile changes neither.
    to.Disabled = from.Disabled;
    to.Profile = from.Profile;
}

void Waiter_ApplyProfile(WaiterRecord& waiter, const WaiterProfile& profile) {
    WaiterRecord next = profile;
    Waiter_CopyIdentity(next, waiter);
    waiter = next;
}
