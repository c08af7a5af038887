// The whole system to a USB disk and back. The launcher does the work once the program has ended; here the disk is
// made ready and the order left on it. True: it was left.
#pragma once

bool Launcher_IsThere(); // on a desk there is none

bool UsbBackup_Run();
bool UsbRestore_Run();
