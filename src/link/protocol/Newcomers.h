// A till proves nothing when it logs on, so somebody at the server is asked before a new one gets in: one with a number
// that no till had yet, or from another computer than before. "Comm\PosLink\Known" in the registry has those of the
// shop.
#pragma once

#include "link/protocol/Frame.h"

struct Newcomer {
    uint8_t Terminal;
    NodeId Node;
    NetAddress Address;
};

bool Newcomers_Admit(const Newcomer&);                  // false: not yet. Asked by the server's thread
std::optional<Newcomer> Newcomers_Waiting();            // for an answer
void Newcomers_Answer(const Newcomer&, bool isWelcome); // who isn't is not asked about again until the next start
