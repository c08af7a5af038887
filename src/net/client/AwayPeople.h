// Customers and cards that were made while this till was alone. They go to the server with their money: it doesn't know
// them, and others may have got their numbers there.
#pragma once

#include "link/protocol/Frame.h"

#include <map>
#include <optional>
#include <vector>

bool AwayPeople_Begin(const std::vector<LinkFrame>& untold); // news of the times alone before
void AwayPeople_AddNew(std::vector<LinkFrame>& news);
void AwayPeople_TakeChanges(std::vector<LinkFrame>& untold); // that were made since, alone again
bool AwayPeople_IsOne(const LinkFrame&);                     // of the news
bool AwayPeople_IsNew(uint16_t customer);

struct NumbersThere { // by those that they had alone
    std::map<uint16_t, uint16_t> Customers, Cards;
};
std::optional<NumbersThere> AwayPeople_Bring(std::vector<LinkFrame>& news); // nothing: not all could be brought
LinkFrame AwayPeople_Renumber(LinkFrame money, const NumbersThere&);
