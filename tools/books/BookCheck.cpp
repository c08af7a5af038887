/*
 * Checks a semicolon-separated file of signed documents and adds up what they sold. The rows from
 * an H to the next F form one document, whose columns, prices, taxes and payments are compared
 * with each other. Then the signed text is rebuilt from the rows and held against the signature.
 * That text ends with the signature of the document before, so documents must be taken in file
 * order, and the chain starts anew with each file. Rows are views into the file's text, which has
 * to outlive them.
 */
#include "books/BookCheck.h"

#include <openssl/bn.h>
#include <openssl/ecdsa.h>
#include <openssl/evp.h>
#include <openssl/pem.h>

#include <algorithm>
#include <cstdlib>

namespace {

// By the numbers in the file's header
enum Column {
    Kind = 1,
    RowUid = 2,
    Signature = 3,
    Operation = 4,
    DocumentType = 6,
    DocumentId = 7,
    Progressive = 8,
    Till = 9,
    DateTime = 10,
    Prints = 11,
    DocumentVat = 24,
    ItemNumber = 25,
    Description = 26,
    Quantity = 27,
    UnitPriceNet = 28,
    UnitPrice = 29,
    RowTotal = 30,
    TaxIndex = 31,
    TaxRate = 32,
    RowNet = 33,
    RowOperation = 34,
    RowIndex = 35,
    Source = 36,
    TaxVat = 40,
    TaxNet = 41,
    TaxTotal = 42,
    DocumentTotal = 43,
    CopiedBy = 44,
    CopiedAt = 46,
    CopyUid = 47,
    Company = 49,
    PostalCode = 51,
    CustomerVat = 55,
    CurrencyAmount = 61,
    RowCount = 65,
    IsFirst = 66,
    Columns = 66
};

constexpr std::string_view Header =
    "(1) Row Type;(2) Row UID;(3) Signature;(4) Operation Type;(5) Table UID;(6) Document Type;(7) Document ID;"
    "(8) Document Progressive;(9) Pos UID;(10) Date Time;(11) Printing Counter;(12) Restaurant Name;"
    "(13) Restaurant address;(14) Restaurant Postal Code;(15) Restaurant City;(16) Restaurant Country;"
    "(17) Restaurant Siret;(18) Restaurant NAF Code;(19) Restaurant TVA;(20) Operator Code;(21) Operator Name;"
    "(22) Number of Covers;(23) Software Release;(24) Document TVA;(25) PLU Number;(26) PLU Description;(27) Quantity;"
    "(28) Unit Price HT;(29) Unit Price TTC;(30) Total Price;(31) Tax Index;(32) Tax Percentage;(33) Taxable;"
    "(34) Row Operation Type;(35) Row Index;(36) Data Source;(37) Order Owner Index;(38) Order Owner Name;(39) Join;"
    "(40) Total TVA;(41) Total Taxable;(42) Total Amount;(43) Total Document;(44) Duplicata Operator Index;"
    "(45) Duplicata Operator Name;(46) Date-Time Duplicata;(47) Duplicata UID;(48) Customer Index;(49) Company;"
    "(50) Customer Address;(51) Customer Postal Code;(52) Customer City;(53) Customer Country;(54) Customer NAF Code;"
    "(55) Customer TVA;(56) Customer Siret Code;(57) Statement Client;(58) Payment Type;(59) Currency Rate;"
    "(60) Currency Code;(61) Currency Total;(62) Justificatory UID;(63) Justificatory Counter;(64) Quantity Shareable;"
    "(65) Qnt Body Rows;(66) Is First Signature;";

constexpr int ShopColumns[] = {12, 13, 14, 15, 16, 17, 18, 19, 23}; // who sells, with which program
// Letters of Operation: WithVat lists those whose tax rows go into the signed text, OwnTotals
// those whose amounts must add up and enter the sums.
constexpr std::string_view WithVat = "adehjry", OwnTotals = "adr";

// Columns count from 1, as in Header. Access is unchecked, so a Row may be read only after Split
// has returned true and while the text it was split from still exists.
struct Row {
    std::vector<std::string_view> Fields;
    std::string_view operator[](int column) const { return Fields[column - 1]; }
    char Letter() const { return (*this)[Kind].empty() ? ' ' : (*this)[Kind][0]; }
    long Number(int column) const { return std::atol(std::string((*this)[column]).c_str()); }
    // Drops the separators and reads the rest as a whole number: "12,50" gives 1250, a rate of
    // "10.00" gives 1000. This needs exactly two decimals; an empty field gives 0.
    int64_t Cents(int column) const {
        std::string digits((*this)[column]);
        std::erase_if(digits, [](char c) { return c == ',' || c == '.'; });
        return std::atoll(digits.c_str());
    }
};

// Each field must end with a semicolon, the last one too: text left after it fails the line just
// as a wrong count does.
bool Split(std::string_view line, Row& row) {
    row.Fields.clear();
    for (size_t end; (end = line.find(';')) != std::string_view::npos; line.remove_prefix(end + 1))
        row.Fields.push_back(line.substr(0, end));
    return row.Fields.size() == Columns && line.empty();
}

// Amounts enter the signed text as unsigned 32-bit numbers, so -500 becomes 4294966796.
std::string Word(int64_t number) { return std::to_string(static_cast<uint32_t>(number)); }

std::string Trimmed(std::string_view text) {
    const size_t begin = text.find_first_not_of(' ');
    return begin == std::string_view::npos ? ""
                                           : std::string(text.substr(begin, text.find_last_not_of(' ') - begin + 1));
}

// Wants an optional minus, at least one digit, a comma or point, and two digits: "-0,50" passes,
// "5" and "1.234,50" don't.
bool IsAmount(std::string_view text) {
    if (text.starts_with('-')) text.remove_prefix(1);
    const auto isDigit = [](char c) { return c >= '0' && c <= '9'; };
    return text.size() >= 4 && !isDigit(text[text.size() - 3]) &&
           std::count_if(text.begin(), text.end(), isDigit) == static_cast<long>(text.size()) - 1 &&
           (text[text.size() - 3] == ',' || text[text.size() - 3] == '.');
}

// Rounds half up without floating point: 1000 by 3 gives 2003 / 6 = 333, and 5 by 2 gives 12 / 4 =
// 3. Division truncates toward zero, so callers pass absolute values.
int64_t Rounded(int64_t amount, int64_t divisor) { return (2 * amount + divisor) / (2 * divisor); }

class Document {
public:
    Document(const std::vector<Row>& rows, std::string_view previous) : Rows(rows), Head(rows[0]), Previous(previous) {}

    // The parts are joined without separators, so their order and the trimming of blanks decide
    // whether the signature fits. Operation "s" puts the columns of the copy in place of taxes,
    // total and date. An invoice of type F with own totals adds the customer's columns instead of
    // the operation letter.
    std::string Text() const {
        const std::string date = Trimmed(Head[DateTime]);
        const std::string number = std::string(Head[DocumentId]).append(Head[Progressive]).append(Head[Till]);
        std::string text = Taxes() + Word(Head.Cents(DocumentTotal)) + date + number;
        if (Head[Operation] == "s")
            text = std::string(Head[CopyUid]).append(Head[DocumentType]).append(Head[Prints]).append(Head[CopiedBy]) +
                   Trimmed(Head[CopiedAt]) + number;
        else if (Is(OwnTotals) && Head[DocumentType] == "F")
            text += Trimmed(Head[Company]) + Trimmed(Head[PostalCode]) + Trimmed(Head[CustomerVat]);
        else
            text.append(Head[Operation]);
        text += IsChainStart() ? 'O' : 'N';
        return text.append(Previous);
    }

    // Returns the first fault, or an empty text. The length of Operation is tested first because
    // Is searches for it in a list, where an empty text would be found too.
    std::string Fault() const {
        const Row& foot = Rows.back();
        if (Head[Operation].size() != 1) return "unknown kind";
        if (foot[Signature] != Head[Signature]) return "head and foot differ";
        const bool tellsFirst = Head[Operation] != "k" && Head[Operation] != "c";
        if (tellsFirst && Head[IsFirst] != (IsChainStart() ? "O" : "N")) return "wrong first-signature mark";
        // The foot counts the rows between head and foot, tax rows included: five rows in all make
        // 3. An empty count is accepted.
        if (!foot[RowCount].empty() && foot.Number(RowCount) != static_cast<long>(Rows.size()) - 2) return "row count";
        // Both readings of the prices are tried, and one that fits is enough. If neither does, the
        // fault of the first is told.
        const std::string fault = AmountFault(Prices::WithVat); // no column tells which prices the shop has
        return fault.empty() || AmountFault(Prices::WithoutVat).empty() ? "" : fault;
    }

    // Each document is counted, but money comes only from the kinds in OwnTotals, and not from
    // type N. Kind d adds and the others subtract. Both maps get the same rates as keys.
    void AddTo(BookSums& sums) const {
        ++sums.Documents;
        if (!Is(OwnTotals) || Head[DocumentType] == "N") return;
        const int sign = Head[Operation] == "d" ? 1 : -1;
        sums.Total += sign * Head.Cents(DocumentTotal);
        for (const Row& row : Rows) {
            if (row.Letter() != 'T') continue;
            sums.TotalByRate[row.Cents(TaxRate)] += sign * row.Cents(TaxTotal);
            sums.VatByRate[row.Cents(TaxRate)] += sign * row.Cents(TaxVat);
        }
    }

private:
    enum class Prices { WithVat, WithoutVat };

    std::string AmountFault(Prices prices) const {
        const std::string fault = BodyFault(prices);
        return fault.empty() && Is(OwnTotals) ? TotalFault(prices) : fault;
    }

    bool Is(std::string_view kinds) const { return kinds.find(Head[Operation]) != std::string_view::npos; }
    bool IsChainStart() const { return Previous[0] == ' '; }

    // Joins total and VAT of each tax row that has VAT, then whatever is left of the document's
    // total with a VAT of 0. A total of 1500 with one row of 1100 and 100 VAT gives "1100", "100",
    // "400", "0" in one piece. Without such parts, or for a kind outside WithVat, it is "000".
    std::string Taxes() const {
        std::string text;
        const auto total = static_cast<uint32_t>(Head.Cents(DocumentTotal));
        uint32_t sum = 0;
        for (const Row& row : Rows) {
            if (row.Letter() != 'T' || row.Cents(TaxVat) == 0) continue;
            text += Word(row.Cents(TaxTotal)) + Word(row.Cents(TaxVat));
            sum += static_cast<uint32_t>(row.Cents(TaxTotal));
        }
        if (sum < total) text += Word(total - sum) + "0";
        return text.empty() || !Is(WithVat) ? "000" : text;
    }

    // The foot is compared with the head too, as all rows must name the same document. Rows other
    // than T and F are numbered from 1 without gaps; K rows are numbered but their prices aren't
    // looked at.
    std::string BodyFault(Prices prices) const {
        long index = 0;
        for (size_t i = 1; i < Rows.size(); ++i) {
            const Row& row = Rows[i];
            for (const int column : {DocumentType, DocumentId, Progressive, Till}) {
                if (row[column] != Head[column]) return "row of another document";
            }
            if (row.Letter() == 'T' || row.Letter() == 'F') continue;
            if (row.Number(RowIndex) != ++index) return "wrong row index";
            if (row[Source] != "In" && row[Source] != "Ex") return "unknown source";
            const std::string fault = row.Letter() == 'K' ? "" : PriceFault(row, prices);
            if (!fault.empty()) return fault;
        }
        return "";
    }

    std::string PriceFault(const Row& row, Prices prices) const {
        const bool isNote = row[Kind].empty() && row[Description].empty() && row.Cents(RowTotal) == 0; // points, say
        if (!isNote && std::string_view("ACEGMOPRSVWY+-").find(row.Letter()) == std::string_view::npos)
            return "unknown row";
        if (row.Letter() == 'S' && row[Description] == "RENDU") return "change as a subtotal";
        if (row[DateTime] != Head[DateTime]) return "another date";
        for (const int column : {UnitPriceNet, UnitPrice, RowTotal, TaxRate, RowNet}) {
            if (!IsAmount(row[column])) return "not an amount";
        }
        // Signs are dropped for Rounded and compared on their own below. A quantity under 1 counts
        // as 1, which also keeps zero out of the division.
        const int64_t amount = std::abs(row.Cents(RowTotal)), quantity = std::max(row.Number(Quantity), 1L);
        const int64_t unit = std::abs(row.Cents(UnitPrice)), rate = row.Cents(TaxRate);
        // With VAT in the price, 1100 at 10 % gives 1100 * 10000 / 11000 = 1000 net. Without it
        // the divisor is 10000 and the net amount is the price itself.
        const int64_t whole = prices == Prices::WithVat ? 10000 + rate : 10000;
        const auto net = [&](int64_t price) { return row[TaxIndex] == "0" ? 0 : Rounded(price * 10000, whole); };
        if (row.Letter() != 'E' && unit != Rounded(amount, quantity)) return "unit price";
        if (row.Cents(UnitPrice) * row.Cents(RowTotal) < 0) return "unit price";
        if (row.Cents(UnitPriceNet) != net(unit) || row.Cents(RowNet) != net(amount)) return "amount without VAT";
        return "";
    }

    // One pass gathers the sums, which are then compared with the head: goods first, then taxes,
    // then payments. AmountFault calls it only when BodyFault found nothing.
    std::string TotalFault(Prices prices) const {
        int64_t sold = 0, covers = 0, paid = 0, givenBack = 0, vat = 0, net = 0, taxed = 0;
        bool isForeign = false; // paid with money whose amounts aren't in the shop's own
        bool isCash = true;
        for (const Row& row : Rows) {
            const int64_t amount = row.Cents(RowTotal);
            const bool counts = row[RowOperation].starts_with(Head[Operation]);
            const char letter = row.Letter();
            if (letter == 'P') paid += amount, isCash &= row[ItemNumber] == "1";
            isForeign |= !row[CurrencyAmount].empty();
            if (letter == 'R' || letter == 'Y') givenBack += amount;
            if (counts && std::string_view("AG+-VCMO").find(letter) != std::string_view::npos) sold += amount;
            if (counts && letter == 'C' && row[RowIndex] == "1") covers = amount;
            if (letter != 'T') continue;
            vat += row.Cents(TaxVat);
            taxed += row.Cents(TaxTotal);
            net += row.Cents(TaxTotal) - row.Cents(TaxVat);
            if (!row[TaxNet].empty() && row.Cents(TaxNet) + row.Cents(TaxVat) != row.Cents(TaxTotal)) return "tax row";
        }
        for (const int column : {DocumentVat, TaxNet, DocumentTotal}) {
            if (!IsAmount(Head[column])) return "not an amount";
        }
        const int64_t total = Head.Cents(DocumentTotal);
        if (prices == Prices::WithoutVat) sold += vat;
        if (sold != total && sold - covers != total) return "rows don't add up to the total"; // covers may be no charge
        if (taxed != total || Head.Cents(DocumentVat) != vat || Head.Cents(TaxNet) != net) return "taxes don't add up";
        const bool isPreBill = Head[DocumentType] == "N";
        if (paid == 0 || isForeign || (isPreBill && paid < total)) return "";
        const int64_t kept = paid - givenBack; // only cash beside a voucher goes back
        // With a total of 2000, 5000 in cash less 3000 given back keeps 2000 and fits. A voucher
        // of 2500 with nothing given back passes as well, but 5000 in cash with only 2000 back
        // doesn't.
        const bool hasRest = (givenBack == 0 || !isCash) && std::abs(kept) > std::abs(total);
        return hasRest || kept == total ? "" : "payments don't add up to the total";
    }

    const std::vector<Row>& Rows;
    const Row& Head;
    const std::string_view Previous;
};

} // namespace

// A text that can't be parsed leaves Key null, and Accepts then returns false. Only the pointer to
// the digest's name is kept, so the name must outlive the object.
PublicKey::PublicKey(std::string_view pem, const char* digest) : Digest(digest) {
    BIO* text = BIO_new_mem_buf(pem.data(), static_cast<int>(pem.size()));
    Key.reset(PEM_read_bio_PUBKEY(text, nullptr, nullptr, nullptr), EVP_PKEY_free);
    BIO_free(text);
}

// Each pair of text and signature is verified once and its result kept. The entry starts as false,
// so the early return gives the stored result for a known pair and false for a missing key or
// comma.
bool PublicKey::Accepts(std::string_view text, std::string_view signature) {
    const auto [known, isNew] = Known.try_emplace(std::string(text).append("\n").append(signature), false);
    const size_t half = signature.find(',');
    if (!isNew || !Key || half == std::string_view::npos) return known->second;

    // EVP_DecodeBlock counts padding as zero bytes, so they are taken off: 28 characters with one
    // "=" decode to 21 bytes, of which 20 count. A half that can't be decoded becomes the number
    // 0.
    const auto number = [](std::string_view part) {
        std::string base(part);
        std::replace(base.begin(), base.end(), '-', '+');
        std::replace(base.begin(), base.end(), '_', '/');
        std::vector<unsigned char> bytes(base.size());
        const int size = EVP_DecodeBlock(bytes.data(), reinterpret_cast<const unsigned char*>(base.data()),
                                         static_cast<int>(base.size()));
        const int padding = static_cast<int>(std::count(base.begin(), base.end(), '='));
        return BN_bin2bn(bytes.data(), std::max(size - padding, 0), nullptr);
    };
    const std::unique_ptr<ECDSA_SIG, decltype(&ECDSA_SIG_free)> pair(ECDSA_SIG_new(), ECDSA_SIG_free);
    // ECDSA_SIG_set0 takes over both numbers, so they are freed with the pair. EVP_DigestVerify
    // wants them in DER form, hence the encoding below.
    ECDSA_SIG_set0(pair.get(), number(signature.substr(0, half)), number(signature.substr(half + 1)));
    unsigned char* encoded = nullptr;
    const int length = i2d_ECDSA_SIG(pair.get(), &encoded);

    const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> context(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    EVP_DigestVerifyInit(context.get(), nullptr, EVP_get_digestbyname(Digest), nullptr, Key.get());
    known->second = EVP_DigestVerify(context.get(), encoded, static_cast<size_t>(std::max(length, 0)),
                                     reinterpret_cast<const unsigned char*>(text.data()), text.size()) == 1;
    OPENSSL_free(encoded);
    return known->second;
}

// Cuts before the last H if no complete F line follows it, otherwise after the last line end. The
// 2 keeps the "\r\n" in front of the cut.
std::string_view WithoutTornEnd(std::string_view file) {
    const size_t head = file.rfind("\r\nH;"), foot = file.rfind("\r\nF;");
    const bool lacksFoot =
        head != file.npos && (foot == file.npos || foot < head || file.find("\r\n", foot + 2) == file.npos);
    return file.substr(0, (lacksFoot ? head : file.rfind("\r\n")) + 2);
}

std::vector<std::string> BookCheck::Faults(std::string_view file) {
    Sold = {};
    std::vector<std::string> faults;
    std::vector<Row> rows;
    std::string previous(57, ' ');
    std::map<std::string, std::string> rates; // by tax index
    std::map<int, std::string> shop;          // by column
    const auto report = [&](long line, std::string_view what) {
        faults.push_back("row " + std::to_string(line) + ": " + std::string(what));
    };
    bool isAtRest = true; // only what was open at the last closing: the rates may change before the first sale
    long line = 0;
    for (size_t end; (end = file.find("\r\n")) != std::string_view::npos; file.remove_prefix(end + 2), ++line) {
        const std::string_view text = file.substr(0, end);
        if (line == 0) {
            if (text != Header) report(line, "another header");
            continue;
        }
        Row row;
        if (!Split(text, row)) {
            report(line, "wrong number of columns");
            continue;
        }
        if (row[RowUid] != std::to_string(line)) report(line, "its number is " + std::string(row[RowUid]));
        // An H is right only when no document is open, another row only when one is. A second H
        // drops the unfinished rows.
        if ((row.Letter() == 'H') != rows.empty()) report(line, "a document without end or beginning");
        if (row.Letter() == 'H') rows.clear();
        // At the first document that isn't of kind b the rates are learned anew, and from then on
        // each tax index must keep its rate.
        if (row.Letter() == 'H' && isAtRest && row[Operation] != "b") {
            rates.clear();
            isAtRest = false;
        }
        rows.push_back(row);
        const auto [rate, isNew] = rates.try_emplace(std::string(row[TaxIndex]), row[TaxRate]);
        if (!isNew && rate->second != row[TaxRate]) report(line, "another tax rate");
        if (row.Letter() != 'F') continue;

        for (const int column : ShopColumns) {
            const auto [text, isFirst] = shop.try_emplace(column, rows[0][column]);
            if (!isFirst && text->second != rows[0][column]) report(line, "another shop or program");
        }
        const Document document(rows, previous);
        const std::string fault = document.Fault();
        if (!fault.empty()) report(line, fault);
        if (!RowKey.Accepts(document.Text(), rows[0][Signature])) report(line, "the signature is not right");
        document.AddTo(Sold);
        // The chain goes on with the signature as written, even a wrong one, so one bad document
        // doesn't make all later ones fail. The document still views previous, so this must follow
        // its last use.
        previous = rows[0][Signature];
        rows.clear();
    }
    if (!file.empty() || !rows.empty()) report(line, "the end is missing");
    return faults;
}
