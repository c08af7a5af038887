// Cards, accounts and stock of a client that sells alone. Its server hears later what has happened to them; the money
// itself stays in this till's books.
#pragma once

bool AwayBooks_Begin(); // notes how they stand
bool AwayBooks_End();   // and what has changed
void AwayBooks_Tell();  // the server is back
void AwayBooks_Forget();

// For good: this till gets its server's books as they last were, and serves the shop itself. False: it was never away.
bool AwayBooks_TakePlace();
void AwayBooks_TellItself();
