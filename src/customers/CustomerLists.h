// The customers that the chooser lists.
#pragma once

#include "data/records/Customers.h"

struct ListedCustomer {
    uint16_t Number;
    Stringx Name;
};

int Customer_Letter(const Stringx& name);
std::vector<ListedCustomer> Customers_OfLetter(int letter); // from 0; by name
std::vector<ListedCustomer> Customers_Containing(const Stringx& text);
std::vector<ListedCustomer> Customers_WithTelephone(const Stringx& number); // a family or a firm shares one

// The letters stand in groups of three. A touch goes on to the next one of its group that has customers.
class LetterColumn {
public:
    static constexpr int PerGroup = 3, Groups = CustomerLetters / PerGroup;

    static bool HasCustomers(int group);
    std::optional<int> First(); // nothing: there are no customers
    std::optional<int> Touch(int group);
    void Forget() { Letter = -1; }

private:
    int Letter = -1;
};
