// Documents on their way to the guests' mailboxes. They wait as files until the mail server has taken them.
#pragma once

#include "link/protocol/BookCommands.h"

struct TrackHeader;

bool Customer_GetsDocumentsByMail(uint16_t customer); // all of them, without being asked
Net::MailedDocument MailedDocument_Of(const TrackHeader&, uint16_t waiter);

bool MailQueue_Add(const Net::MailedDocument&); // signs a duplicate; without an address it goes to the customer
void MailQueue_Run(bool runs);                  // stopping waits for the mail that is being sent
