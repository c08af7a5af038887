// The address that a till's role and number give it on the shop's network.
#pragma once

// Where the adapter is set otherwise, asks the launcher for that address and for the settings' mask, gateway and name
// servers. False: the wish could not be kept.
bool Net_ApplyOwnAddress();
