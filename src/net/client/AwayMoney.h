// Cards and accounts of a client that sells alone. Its server hears later what has happened to them; the money itself
// stays in this till's books.
#pragma once

bool AwayMoney_Begin(); // notes how they stand
bool AwayMoney_End();   // and what has changed
void AwayMoney_Tell();  // the server is back, and knows these commands
