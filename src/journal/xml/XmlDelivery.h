// The packages of closed journals go to the back office by FTP. A marker stands for each until its answer has come.
#pragma once

bool GfeXml_RunQueuePass(); // takes the answers, then sends what waits; false: the back office was not reached
bool GfeXml_QueueAll();     // every stored package once more
