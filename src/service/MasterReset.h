// Takes away all that was sold; master data and settings stay, and so do the fiscal files.
#pragma once

bool Report_ResetAll(); // false: something is still there. The till begins with its first screen the next time
