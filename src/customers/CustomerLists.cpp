/*
 * Collects the customers that the chooser lists, by letter, by a part of the name or by telephone,
 * each time in the order of names. A letter is an index into the positions of the letter index,
 * where each entry leads to the first customer of that letter and 0 means that it has none.
 * LetterColumn remembers the letter touched last and moves on inside its group.
 */
#include "customers/CustomerLists.h"
#include "gui/lists/SearchList.h"

namespace {

constexpr int ByName = 1;

} // namespace

// Find gives the position of the name's letter, and the place of that position in the list is the
// letter.
int Customer_Letter(const Stringx& name) {
    const auto positions = CustomerLetterIndex_GetPositions();
    const auto letter = std::ranges::find(positions, CustomerLetterIndex_Find(name)) - positions.begin();
    return static_cast<int>(letter);
}

std::vector<ListedCustomer> Customers_OfLetter(int letter) {
    std::vector<ListedCustomer> list;
    const uint16_t first = CustomerLetterIndex_GetPositions().at(static_cast<size_t>(letter));
    CCustomerCursor customer;
    // Names without a letter of their own stand before and behind all others.
    const bool isRest = letter == CustomerLetters - 1;
    // The names are sorted, so an ordinary letter ends at the first name of another one. The last
    // letter has its names at both ends and must walk through all the others.
    for (bool there = first != 0 && customer.Seek(first, ByName); there; there = customer.Next(ByName)) {
        if (CustomerLetterIndex_Find(customer.Name) == first)
            list.push_back({customer.Number, customer.Name});
        else if (!isRest)
            break;
    }
    return list;
}

std::vector<ListedCustomer> Customers_Containing(const Stringx& text) {
    std::vector<ListedCustomer> list;
    for (const auto& customer : Table<CustomerRecord>(ByName))
        if (NameMatches(customer.Name, text)) list.push_back({customer.Number, customer.Name});
    return list;
}

std::vector<ListedCustomer> Customers_WithTelephone(const Stringx& number) {
    const std::string wanted = Telephone_AsDialled(number);
    const auto isWanted = [&](const auto& telephone) { return Telephone_AsDialled(Text(telephone)) == wanted; };
    std::vector<ListedCustomer> list;
    CCustomerCursor first;
    // If neither search finds a customer, the walk through the whole table is spared.
    if (!first.FindByTel1(number) && !first.FindByTel2(number)) return list;
    // Numbers are compared as they are dialled, so different ways of writing one still match.
    // Telephone3 is not compared.
    for (const auto& customer : Table<CustomerRecord>(ByName))
        if (isWanted(customer.Record.Telephone1) || isWanted(customer.Record.Telephone2))
            list.push_back({customer.Number, customer.Name});
    return list;
}

// Asks a column of its own, so the letter that is chosen on the screen does not move.
bool LetterColumn::HasCustomers(int group) { return LetterColumn().Touch(group).has_value(); }

std::optional<int> LetterColumn::First() {
    Forget();
    for (int group = 0; group < Groups; group++)
        if (const auto letter = Touch(group)) return letter;
    return {};
}

std::optional<int> LetterColumn::Touch(int group) {
    if (group < 0 || group >= Groups) return {};
    const auto positions = CustomerLetterIndex_GetPositions();
    // With letters 3 to 5 in group 1 and 4 touched last, the search goes 5, 3, 4. A letter that is
    // alone in its group is thus found again, and a different group starts at its first letter.
    const int start = Letter >= 0 && Letter / PerGroup == group ? Letter + 1 : 0;
    for (int step = 0; step < PerGroup; step++) {
        const int letter = group * PerGroup + (start + step) % PerGroup;
        if (positions[static_cast<size_t>(letter)] != 0) return Letter = letter;
    }
    return {};
}
