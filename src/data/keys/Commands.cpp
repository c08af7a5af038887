/*
 * Turns a command code into its name by way of the dictionary. Two tables hold the dictionary keys
 * for two unbroken ranges of codes, and the distance from the start of a range is the index. Codes
 * outside both ranges, such as BillRows or Refused, give an empty text.
 */
#include "data/keys/Commands.h"

#include "data/system/Dictionary.h"

#include <iterator>

// Must follow the enum from Item to Quit without a gap: Payment is 4, less 1 for Item gives index
// 3, the fourth name.
static constexpr const char* KeyNames[] = {"PLU",      "DEPT",      "OPERATOR",      "PAYMENT", "MODIFIER",
                                           "CUSTOMER", "DOCUMENTS", "COOKING INST.", "MACRO",   "QUIT"};
static constexpr const char* SaleNames[] = {"DIGIT",         ",",           "CL/ESC",       "X",
                                            "DONE",          "PRICE",       "SUBTOTAL",     "DISCOUNT %",
                                            "DISCOUNT F.",   "SURCHARGE %", "SURCHARGE F.", "DK",
                                            "TRACK",         "HXU",         "TICKET LUNCH", "FLAG",
                                            "SPLITTING",     "COVER",       "EQUALIZER",    "PRICE LIST",
                                            "NAMED RECEIPT", "HOLD & FIRE", "LINK PAGE",    "LEVEL COURSE",
                                            "DAILY MENU'",   "BARCODE",     "CARD",         "FREE MESSAGE",
                                            "KP REPRINT",    "MENU'",       "VIEW TRACK",   "INFO",
                                            "GUEST",         "BILLS",       "OFFER",        "REFUND",
                                            "PAID IN/OUT",   "SEAT",        "HOTEL",        "TIPS",
                                            "EMAIL"};
// Breaks the build when a command is added between Digit and Email without its name. It checks the
// number of names, not their order.
static_assert(std::size(SaleNames) == static_cast<size_t>(Command::Email) - static_cast<size_t>(Command::Digit) + 1);

Stringx Command_Name(Command command) {
    if (command >= Command::Item && command <= Command::Quit) {
        return Dict_Text({Diz_CommandList, KeyNames[static_cast<int>(command) - static_cast<int>(Command::Item)]});
    }
    // Subtotal is 56, less 50 for Digit gives index 6.
    if (command >= Command::Digit && command <= Command::Email) {
        return Dict_Text({Diz_CommandList, SaleNames[static_cast<int>(command) - static_cast<int>(Command::Digit)]});
    }
    return "";
}
