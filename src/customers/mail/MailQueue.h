// Documents on their way to the guests' mailboxes. They wait as files until the mail server has taken them.
#pragma once

#include "link/protocol/BookCommands.h"

struct TrackHeader;

bool Customer_GetsDocumentsByMail(uint16_t customer); // all of them, without being asked
Net::MailedDocument MailedDocument_Of(const TrackHeader&, uint16_t waiter);

bool MailQueue_Add(const Net::MailedDocument&); // signs a duplicate; without an address it goes to the customer

void MailQueue_Start();
void MailQueue_Rest(bool rests); // while the account is changed; what is being sent goes on
void MailQueue_Stop();           // gives that up, and waits until it is
