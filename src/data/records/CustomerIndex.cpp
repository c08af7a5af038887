// The customers by name, telephone number and initial. All of it lies under the customers' lock.
#include "core/Letters.h"
#include "data/records/Customers.h"
#include "data/system/CodePage.h"
#include "data/system/SetupRecord.h"

namespace {

// Keeps two lists sorted by telephone number, the table's second order sorted by name, and the
// place in that order where each initial begins. Customer_BuildIndex makes them anew from the
// loaded cache; the telephone searches get a record number from them, which the cursor then reads.
// Numbers are stripped the same way when indexed and when sought, and LetterOf serves both
// building and lookup, so the two sides agree.
constexpr char LatinLetters[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZ~";
constexpr char GreekLetters[] = "\xC1\xC2\xC3\xC4\xC5\xC6\xC7\xC8\xC9\xCA\xCB\xCC\xCD\xCE\xCF\xD0\xD1\xD3\xD4\xD6\xD7"
                                "\xD8\xD9   \xDC"; // of code page 1253
// One character for each key plus the terminator: a place in these strings is also the index into
// Positions.
static_assert(sizeof LatinLetters == CustomerLetters + 1 && sizeof GreekLetters == CustomerLetters + 1);

using TelephoneIndex = std::vector<std::pair<std::string, uint16_t>>; // sorted by number
TelephoneIndex Telephones1, Telephones2;
std::array<uint16_t, CustomerLetters> Positions;

const char* Letters() { return Shop_LettersOnScreen() == UiLanguage::Greek ? GreekLetters : LatinLetters; }

// Letters first, then digits and signs; most accented letters come before A.
uint8_t InitialRank(char letter) {
    const char upper = AsCapital(letter);
    // Adding 90 in 8 bits moves digits behind Z and wraps high codes round: '0' becomes 48 + 90 =
    // 138, past Z at 90, while 0xC0 becomes 192 + 90 - 256 = 26, before A at 65.
    return static_cast<uint8_t>(upper >= 'A' && upper <= 'Z' ? upper : upper + 90);
}

std::string_view NameOf(const CustomerRecord& customer) {
    return Record_Text(BytesOf(customer.FullName), 0, sizeof customer.FullName);
}

bool ComesBefore(std::string_view a, std::string_view b) {
    // Only the first letter goes by InitialRank; the rest compare as capitals by their codes. An
    // empty name skips this and comes before any that isn't empty.
    if (!a.empty() && !b.empty()) {
        const uint8_t first = InitialRank(a[0]), second = InitialRank(b[0]);
        if (first != second) return first < second;
        a.remove_prefix(1);
        b.remove_prefix(1);
    }
    return std::lexicographical_compare(a.begin(), a.end(), b.begin(), b.end(), [](char x, char y) {
        return static_cast<uint8_t>(AsCapital(x)) < static_cast<uint8_t>(AsCapital(y));
    });
}

size_t LetterOf(std::string_view name) {
    const std::string_view letters = Letters();
    // No match gives npos, which the minimum below turns into the last key, 26. A space is ruled
    // out first, because the Greek row has spaces as fillers and would match.
    const size_t at = name.empty() || name[0] == ' ' ? letters.npos : letters.find(AsCapital(name[0]));
    return std::min(at, letters.size() - 1);
}

// The Held parameter is there to oblige the caller to have the lock.
TelephoneIndex IndexTelephones(const Held&, const auto& field) {
    TelephoneIndex index;
    const auto& customers = TheTable<CustomerRecord>;
    for (uint16_t n = customers.After(0); n != 0; n = customers.After(n)) {
        std::string number = Telephone_AsDialled(Text(field(*customers.Find(n))));
        // Leaves out empty numbers and those that begin with another sign, such as +. On an empty
        // string number[0] is the terminator.
        if (number[0] >= '0' && number[0] <= '9') index.emplace_back(std::move(number), n);
    }
    std::sort(index.begin(), index.end());
    return index;
}

uint16_t Find(const TelephoneIndex& index, const Stringx& number) {
    const std::string wanted = Telephone_AsDialled(number);
    const Held held(TableLock<CustomerRecord>());
    // Pairs sort by telephone number, then record number, and 0 is no customer's number, so of
    // several customers with the same telephone the lowest is found.
    const auto found = std::lower_bound(index.begin(), index.end(), std::pair(wanted, uint16_t{0}));
    return found != index.end() && found->first == wanted ? found->second : 0;
}

} // namespace

// Turns "(02) 123-456" into "02123456"; other signs such as + stay.
std::string Telephone_AsDialled(const Stringx& number) {
    std::string dialled(number.View());
    std::erase_if(dialled, [](char sign) { return std::string_view(" .-/()").find(sign) != std::string_view::npos; });
    return dialled;
}

uint16_t Customer_BuildIndex() {
    CCustomerCursor loader;
    const Held held(TableLock<CustomerRecord>());
    const uint16_t count = loader.LoadCache(held);
    Telephones1 = IndexTelephones(
        held, [](const CustomerRecord& c) -> const auto& { return c.Telephone1; });
    Telephones2 = IndexTelephones(
        held, [](const CustomerRecord& c) -> const auto& { return c.Telephone2; });

    auto& customers = TheTable<CustomerRecord>;
    std::vector<uint16_t>& byName = customers.Second;
    for (uint16_t n = customers.After(0); n != 0; n = customers.After(n)) byName.push_back(n);
    const auto name = [&](uint16_t n) { return NameOf(*customers.Find(n)); };
    // Stable, so customers with equal names stay in the table's order.
    std::stable_sort(byName.begin(), byName.end(),
                     [&](uint16_t a, uint16_t b) { return ComesBefore(name(a), name(b)); });

    Positions.fill(0);
    // Runs backwards, so the first name of a letter is written last and stays: Adams, Allen, Baker
    // set B to 3, then A to 2, then A to 1.
    for (size_t i = byName.size(); i-- > 0;) Positions[LetterOf(name(byName[i]))] = static_cast<uint16_t>(i + 1);
    return count;
}

bool CCustomerCursor::Delete(uint16_t n) {
    const bool deleted = TableCursor::Delete(n);
    // The indexes hold record numbers, so a deleted one has to leave them.
    Customer_BuildIndex();
    return deleted;
}

uint16_t CCustomerCursor::FindByTel1(const Stringx& number) {
    const uint16_t n = Find(Telephones1, number);
    return n != 0 && Read(n) ? n : 0;
}

uint16_t CCustomerCursor::FindByTel2(const Stringx& number) {
    const uint16_t n = Find(Telephones2, number);
    return n != 0 && Read(n) ? n : 0;
}

uint16_t CCustomerCursor::FindByVatCode1(const Stringx& code) {
    Stringx wanted = code;
    wanted.Trim();
    // A blank code would otherwise match the first customer without one.
    if (wanted.IsEmpty()) return 0;
    for (bool there = First(); there; there = Next())
        if (Text(Record.VatCode1) == wanted) return Number;
    return 0;
}

std::array<char, CustomerLetters> CustomerLetterIndex_Letters() {
    std::array<char, CustomerLetters> letters;
    std::copy_n(Letters(), CustomerLetters, letters.begin());
    return letters;
}

std::array<uint16_t, CustomerLetters> CustomerLetterIndex_GetPositions() {
    // The caller gets a copy made under the lock, and needs no lock to use it.
    const Held held(TableLock<CustomerRecord>());
    return Positions;
}

uint16_t CustomerLetterIndex_Find(const Stringx& name) {
    return CustomerLetterIndex_GetPositions()[LetterOf(name.View())];
}
