// A bill as the hotel's system reads it: a line in one file for the ticket, a line in another for each article.
#pragma once

#include <string>
#include <string_view>

struct HotelOrderLines {
    std::string Ticket, Articles;
};

// The record has lines of KEY=value.
HotelOrderLines Hotel_OrderLines(std::string_view order, std::string_view room, std::string_view record, bool refund);
