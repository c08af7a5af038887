// All books of a till: the documents of the open day, those in its archives, and the closings that count them.
#pragma once

#include "books/BookCheck.h"

#include <filesystem>

struct TillBooks {
    TillBooks(const std::filesystem::path& fiscalFolder, std::string_view rowKeyPem); // the folder is "Nf525"

    std::vector<std::string> Faults;
    BookSums Sold; // of all documents that are still on the till
    int Archives = 0;
    std::map<char, int> Closings; // by the letter of their period
    int64_t Closed = 0, Open = 0; // what all daily closings have counted, and what was sold since
};
