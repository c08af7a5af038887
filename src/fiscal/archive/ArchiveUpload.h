// Archives go to an FTP server in the background. An empty file beside each tells that it still waits.
#pragma once

#include "core/Stringx.h"
#include "data/records/FtpRecord.h"

bool NF525_IsSasUploadEnabled();
void SasUpload_Add(const Path& archive); // when the upload is enabled
bool SasUpload_Waits(const Path& archive);

void SasUpload_Start();     // ten attempts, half a minute apart, when the upload is enabled and something waits
void SasUpload_ResetBusy(); // no further attempt
void SasUpload_Stop();      // before the program ends
bool SasUpload_HasFailed(); // the last attempt

bool SasUpload_SendAll(const FtpRecord&); // one attempt; true: nothing waits any more
