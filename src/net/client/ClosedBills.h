// Bills of a till that keeps no books of its own: its server prints them, or takes them back.
#pragma once

#include <cstdint>

struct TrackRecord;

enum class ServerClose : uint8_t { NoAnswer, Closed, NotPrinted, AskSeat }; // AskSeat: the operator has to choose one

// The bill comes back as the server has it, with its number.
ServerClose Client_CloseBill(TrackRecord&, uint16_t document);
bool Client_VoidBill(const TrackRecord&, bool wasOrdered); // false: no answer
