// Checks the till's signed documents as an auditor does: from the files and the public keys alone. It shares no code
// with the till.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

class PublicKey {
public:
    PublicKey(std::string_view pem, const char* digest);
    // A signature is two numbers, each as Base64 text with "-" and "_", and a comma between them.
    bool Accepts(std::string_view text, std::string_view signature);

private:
    std::shared_ptr<struct evp_pkey_st> Key;
    const char* const Digest;
    std::unordered_map<std::string, bool> Known; // a file is often checked again after a small change
};

struct BookSums {
    int Documents = 0;
    int64_t Total = 0;
    std::map<int, int64_t> TotalByRate, VatByRate; // in hundredths of a percent
};

// A file that the till has set aside, without the document that a power cut tore: that one was never handed out.
std::string_view WithoutTornEnd(std::string_view file);

class BookCheck {
public:
    explicit BookCheck(std::string_view rowKeyPem) : RowKey(rowKeyPem, "SHA1") {}

    // What is wrong with "Fiscal.csv", row by row; nothing: numbers, totals, signatures and their chain are right.
    std::vector<std::string> Faults(std::string_view file);
    const BookSums& Sums() const { return Sold; } // sales less refunds and cancellations

private:
    PublicKey RowKey;
    BookSums Sold;
};
