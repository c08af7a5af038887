/*
 * Checks the file of signed documents together with the tax counters, the audit trail and the
 * archive folder. Each test sells into a FiscalShop of its own; some then change, shorten or
 * remove files as a power cut or a person might, call NF525_Start as a restart would, and count
 * documents and taxes again. Documents and counters are kept in separate files, so the tests
 * compare the one with the other: after a start, lost counts must be renewed from signed
 * documents, while vanished documents must not lower the taxes.
 */
#include "fiscal/store/FiscalStore.h"

#include "DiskModel.h"
#include "FullDisk.h"
#include "books/TillBooks.h"
#include "core/file/FileSystem.h"
#include "data/system/Audit.h"
#include "fiscal/FiscalShop.h"
#include "fiscal/FiscalStarts.h"
#include "fiscal/crypto/NfCrypto.h"
#include "fiscal/rows/TaxCounters.h"
#include "fiscal/store/PeriodTaxes.h"
#include "platform/Paths.h"

#include <gtest/gtest.h>

#include <thread>

namespace {

Path Documents() { return Nf525_Path(NfFolder::Live, "Fiscal.csv"); }
// One item 1 at 1,00 and two of item 2 at 2,00 each; the expected taxes are multiples of it.
constexpr int32_t SaleTotal = 500;

// A missing file reads as empty text, so callers can't tell the two apart.
std::string TextOf(const Path& path) {
    const auto bytes = File_Read(path);
    return bytes ? std::string(bytes->begin(), bytes->end()) : "";
}

void Write(const Path& path, std::string_view text) {
    ASSERT_TRUE(File_Replace(path, {reinterpret_cast<const uint8_t*>(text.data()), text.size()}));
}

TrackRecord Sale(uint32_t number) {
    return ClosedBill({Item(1), Item(2, 2), Row(RowType::Payment, BillShop::Cash, SaleTotal)}, number);
}

bool Sell(uint32_t number) {
    TrackRecord bill = Sale(number);
    return NF525_RegisterDocument(bill, FiscalKind::Sale);
}

int CountDocuments() {
    int count = 0;
    FiscalDocuments_Walk([&](const DocumentLines&) { return ++count > 0; });
    return count;
}

// Also expects the counters to be sound, so each comparison of the sum checks their control record
// too.
int32_t Taxed() {
    TaxCounterRecord taxes;
    EXPECT_EQ(TaxCounter_Read(taxes), CounterCheck::Sound);
    return TaxCounter_SumTotals(taxes);
}

int TimesAudited(AuditCode code) {
    const std::string mark = Stringx(";|i;", {code}).View().data(),
                      trail = TextOf(Nf525_Path(NfFolder::Live, "PisteDaudit.csv"));
    int times = 0;
    // The search goes on one character further and not behind the mark, since its closing
    // semicolon may open the next one.
    for (size_t at = trail.find(mark); at != std::string::npos; at = trail.find(mark, at + 1)) ++times;
    return times;
}
bool WasAudited(AuditCode code) { return TimesAudited(code) > 0; }

// A power cut brings them back, for they are written without a flush.
class CountersBefore {
public:
    // Both files go back together, so they still fit each other and are merely older than the
    // documents.
    void PutBack() const {
        for (int n = 0; n < 2; ++n) Write(Files[n], Texts[n]);
    }

private:
    const Path Files[2]{Nf525_Path(NfFolder::Live, "TaxCounter.bin"), Nf525_Path(NfFolder::Live, "TaxCtrlCounter.bin")};
    // Filled through Files, so it must stay declared after it: members are initialised in the
    // order of their declaration.
    const std::string Texts[2]{TextOf(Files[0]), TextOf(Files[1])};
};

// In place of one text in the last document another one
void Falsify(const char* old, const char* next) {
    std::string text = TextOf(Documents());
    text.replace(text.rfind(old), strlen(old), next);
    Write(Documents(), text);
}

} // namespace

TEST(FiscalStore, GoesOnAfterARestart) {
    const FiscalShop shop;
    TrackRecord bill = Sale(1);
    EXPECT_TRUE(NF525_RegisterDocument(bill, FiscalKind::Sale));
    const std::string signature = bill.ShortSignature;
    EXPECT_EQ(signature.size(), 4);
    // The first document has no predecessor and names four spaces; the second must name the first
    // one's signature, though a start lies between.
    EXPECT_STREQ(bill.PreviousSignature, "    ");
    EXPECT_EQ(bill.DocumentLetter, 'T');
    EXPECT_TRUE(NF525_Start());
    bill = Sale(2);
    TrackRow promotion = Row(RowType::Promotion, 40); // a row that changes no amount
    promotion.Promo = PromoKind::Replaced;
    EXPECT_TRUE(InsertRows(bill, 1, {&promotion, 1}));
    EXPECT_TRUE(NF525_RegisterDocument(bill, FiscalKind::Sale));
    EXPECT_EQ(bill.PreviousSignature, signature);
    EXPECT_TRUE(NF525_Start());
    EXPECT_EQ(CountDocuments(), 2);
    EXPECT_EQ(Taxed(), 2 * SaleTotal);
}

TEST(FiscalStore, CancellationsAndRefundsLowerTheTaxes) {
    const FiscalShop shop;
    // The kinds run one after the other in the same shop, so the sums build up: two sales make
    // 1000, the cancellation takes 500, order and training change nothing, the refund takes the
    // last 500.
    for (const auto& [kind, taxed] :
         {std::pair(FiscalKind::Sale, 500), std::pair(FiscalKind::Sale, 1000), std::pair(FiscalKind::Cancellation, 500),
          std::pair(FiscalKind::KitchenOrder, 500), std::pair(FiscalKind::Training, 500),
          std::pair(FiscalKind::Refund, 0)}) {
        TrackRecord bill = Sale(1);
        EXPECT_TRUE(NF525_RegisterDocument(bill, kind));
        EXPECT_EQ(Taxed(), taxed) << static_cast<char>(kind);
    }
    TaxCounterRecord taxes;
    TaxCounter_Read(taxes);
    // Cancellation and refund are both gathered here, though the total is back at 0.
    EXPECT_EQ(taxes.Negative, -2 * SaleTotal);
}

TEST(FiscalStore, KnowsWhatIsRegistered) {
    const FiscalShop shop;
    // Sell builds a bill of its own, so the match rests on what the bill holds and on its kind,
    // not on the object.
    const TrackRecord first = Sale(1), second = Sale(2);
    EXPECT_TRUE(Sell(1));
    EXPECT_TRUE(NF525_IsRegistered(first, FiscalKind::Sale));
    EXPECT_FALSE(NF525_IsRegistered(first, FiscalKind::Cancellation));
    EXPECT_FALSE(NF525_IsRegistered(second, FiscalKind::Sale));
}

TEST(FiscalStore, MoneyOperationsCountForThemselves) {
    const FiscalShop shop;
    const auto first = NF525_SignDocument({"", 1, 100, "Refund; Game", -500, -500, 1});
    EXPECT_TRUE(Sell(1));
    const auto second = NF525_SignDocument({"261224180000", 1, 100, "Refund", 0, 0, 1});
    ASSERT_TRUE(first && second);
    EXPECT_NE(second->Previous, first->Own);
    EXPECT_NE(TextOf(Documents()).find(";k;;X;0;2;1;20261224180000;"), std::string::npos);
    EXPECT_TRUE(NF525_Start());
}

// A sum at 0 % before one with VAT, cents that only a point separates: all must verify at the next start.
TEST(FiscalStore, WhatItSignsCanBeVerified) {
    const FiscalShop shop;
    const NumberStyle english('.', 2);
    for (const auto& rows : {std::vector{Item(5), Item(1, 12)}, std::vector{Item(5)}, std::vector<TrackRow>{}}) {
        TrackRecord bill = ClosedBill({}, 1);
        SetRows(bill, rows);
        Track_Recompute(bill);
        for (const FiscalKind kind : {FiscalKind::Sale, FiscalKind::Refund, FiscalKind::ServerRequest,
                                      FiscalKind::MovedByServer, FiscalKind::OpenBill}) {
            TrackRecord copy = bill;
            copy.DocumentType = FiscalShop::InvoiceForm;
            copy.Customer = 7;
            EXPECT_TRUE(NF525_RegisterDocument(copy, kind));
            EXPECT_TRUE(NF525_Start());
        }
    }
    // Three bills by five kinds make 15 starts; a rebuild at one of them would mean that the store
    // rejects what it signed itself.
    EXPECT_FALSE(WasAudited(AuditCode::FiscalFileRebuilt));
    EXPECT_EQ(CountDocuments(), 15);
    EXPECT_EQ(FiscalDocuments_VerifyFile(Documents()), FileCheck::Sound);
    std::string text = TextOf(Documents());
    text[text.find(";20", text.find("\r\nH;")) + 3] = '9'; // another year
    Write(Documents(), text);
    EXPECT_EQ(FiscalDocuments_VerifyFile(Documents()), FileCheck::BadSignature);
}

TEST(FiscalStore, SetsADamagedFileAside) {
    const struct {
        const char *What, *Old, *Next;
        bool WhileItRuns; // it sees the last row then
    } cases[] = {{"another amount", ";4,00;", ";9,00;", false},
                 {"another signature", "\r\nF;14;", "\r\nF;15;", true},
                 {"a lost end", "\r\nF;", "\r\nA;", false},
                 {"a lost end", "\r\nF;", "\r\nA;", true},
                 {"a lost row", "\r\nP;", "\r\n\r\n", false}};
    for (const auto& c : cases) {
        const FiscalShop shop;
        EXPECT_TRUE(Sell(1) && Sell(2));
        Falsify(c.Old, c.Next);
        // With WhileItRuns no start is made, so the next sale itself has to notice the damage.
        EXPECT_TRUE(c.WhileItRuns || NF525_Start()) << c.What;
        EXPECT_TRUE(Sell(3)) << c.What;
        EXPECT_TRUE(WasAudited(AuditCode::FiscalFileRebuilt)) << c.What;
        EXPECT_EQ(Folder_Entries(Nf525_Path(NfFolder::NextArchive, "Fiscal_*.csv"), Look::Files).size(), 1);
        EXPECT_TRUE(NF525_Start()) << c.What;
    }
}

TEST(FiscalStore, CountsEachWholeDocumentOfTornFilesOnce) {
    const FiscalShop shop;
    uint32_t number = 0;
    int whole = 0;
    // Each turn sells twice and tears the second sale. Losing just one byte, the end of the last
    // line, already makes it incomplete, so each turn leaves one whole document more: 500, 1000,
    // 1500, 2000. The counters are put back to the state before the torn sale.
    for (const size_t lost : {1, 2, 30, 400}) {
        EXPECT_TRUE(Sell(++number));
        const CountersBefore counters;
        EXPECT_TRUE(Sell(++number));
        const std::string text = TextOf(Documents());
        Write(Documents(), text.substr(0, text.size() - lost));
        counters.PutBack();
        // The archive then holds the same documents as the live file, and they must still be
        // counted once.
        if (lost == 30) // and the power went again, when the file had just been copied
            File_Copy(Documents(), Nf525_Path(NfFolder::NextArchive, "Fiscal_991231000000.csv"), false);
        EXPECT_TRUE(NF525_Start());
        EXPECT_EQ(Taxed(), ++whole * SaleTotal) << lost;
    }
    const TillBooks audited(Root_Folder() + "/Flash Disk/Q7R/Nf525", NfCrypto_GetPublicKeyPem160().View());
    EXPECT_EQ(audited.Faults, std::vector<std::string>());
    EXPECT_EQ(audited.Open, whole * SaleTotal);
}

// Whoever takes sales out of the file can't take them out of the day.
TEST(FiscalStore, TaxesStayWhenDocumentsVanish) {
    const struct {
        const char* What;
        int Left; // documents; -1: no file
    } cases[] = {{"the last sale", 2}, {"the morning's file is put back", 1}, {"an empty file", 0}, {"no file", -1}};
    for (const auto& c : cases) {
        const FiscalShop shop;
        std::vector<std::string> files{TextOf(Documents())};
        for (uint32_t number = 1; number <= 3; ++number) {
            EXPECT_TRUE(Sell(number));
            files.push_back(TextOf(Documents()));
        }
        if (c.Left < 0)
            File_Delete(Documents());
        else
            Write(Documents(), files[c.Left]);
        // The fault is recorded once, though there are three starts: the later ones must accept
        // the difference and keep 1500.
        for (int starts = 0; starts < 3; ++starts) {
            EXPECT_TRUE(NF525_Start()) << c.What;
            EXPECT_EQ(Taxed(), 3 * SaleTotal) << c.What;
        }
        EXPECT_EQ(TimesAudited(AuditCode::TaxCounterFault), 1) << c.What;

        const CountersBefore counters;
        EXPECT_TRUE(Sell(4) && Sell(5));
        counters.PutBack();
        EXPECT_TRUE(NF525_Start());
        // The counters lost only sales 4 and 5: the start adds these two from the file to the 1500
        // that the documents no longer fully explain.
        EXPECT_EQ(Taxed(), 5 * SaleTotal) << "an honest power cut after it: " << c.What;
        const Held held(FiscalDocuments.Guard);
        EXPECT_TRUE(TaxCounter_ClosePeriod(held, ReportPeriod::Day, 1));
        EXPECT_EQ(Taxed(), 0);
    }
}

// Documents that were changed don't put the counters right.
TEST(FiscalStore, OnlySignedDocumentsRenewTheTaxes) {
    const FiscalShop shop;
    EXPECT_TRUE(Sell(1));
    const CountersBefore counters;
    EXPECT_TRUE(Sell(2) && Sell(3));
    const std::string text = TextOf(Documents());
    std::string changed = text;
    const size_t last = changed.rfind("\r\nH;");
    // rfind starts at the third header and searches backwards, so it hits the second document. Its
    // signature then fails, and neither it nor the third sale behind it is added: 500 stays.
    changed.replace(changed.rfind(";4,00;", last), 6, ";1,00;"); // in the second one's taxes
    for (const auto& [documents, taxed] : {std::pair(text, 3), std::pair(changed, 1)}) {
        Write(Documents(), documents);
        counters.PutBack();
        EXPECT_TRUE(NF525_Start());
        EXPECT_EQ(Taxed(), taxed * SaleTotal);
    }
}

TEST(FiscalStore, IsBlockedWhenEarlierRowsAreMissing) {
    const FiscalShop shop;
    EXPECT_TRUE(Sell(1));
    Falsify("\r\nP;", "\r\nX\r\nP;");
    std::string text = TextOf(Documents());
    const size_t second = text.find("\r\nH;");
    // The rows from that header on are appended once more, without the line end in front, as the
    // text already ends with one.
    Write(Documents(), text + text.substr(second + 2));
    EXPECT_FALSE(NF525_Start());
    EXPECT_EQ(SystemData_Get().Nf525State, FiscalFault::Documents);
}

TEST(FiscalStore, RefusesOnAFullDisk) {
    const FiscalShop shop;
    EXPECT_TRUE(Sell(1));
    const std::string before = TextOf(Documents());
    TrackRecord bill = Sale(2);
    // Set so that a refusal can be seen to leave the voids in the bill.
    bill.VoidCount = 1;
    {
        const FullDisk full;
        EXPECT_FALSE(NF525_RegisterDocument(bill, FiscalKind::Sale));
    }
    EXPECT_EQ(bill.VoidCount, 1);
    EXPECT_EQ(bill.ShortSignature[0], '\0');
    EXPECT_EQ(TextOf(Documents()), before);
    EXPECT_EQ(Taxed(), SaleTotal);
    EXPECT_EQ(SystemData_Get().Nf525State, FiscalFault::None);
    EXPECT_TRUE(NF525_RegisterDocument(bill, FiscalKind::Sale));
    EXPECT_EQ(Taxed(), 2 * SaleTotal);
}

TEST(FiscalStore, NoPowerCutLosesOrDoublesASale) {
    const FiscalShop shop;
    EXPECT_TRUE(Sell(1));
    // Made after the first sale, which is why that sale is added to Acknowledged below.
    DiskModel disk;
    for (uint32_t number = 2; number <= 4; ++number) {
        EXPECT_TRUE(Sell(number));
        disk.Acknowledge();
    }
    disk.EachCut([&] {
        Shop::Start();
        ASSERT_TRUE(NF525_Start());
        const int sold = CountDocuments();
        // A cut may come when a sale is written but not yet acknowledged, so more may be found
        // than were confirmed, but not fewer.
        EXPECT_GE(sold, 1 + disk.Acknowledged());
        EXPECT_EQ(Taxed(), sold * SaleTotal);
        EXPECT_TRUE(Sell(9));
    });
}

TEST(FiscalStore, TwoTillsAtOnce) {
    const FiscalShop shop;
    const auto sell = [] {
        for (uint32_t number = 1; number <= 25; ++number) EXPECT_TRUE(Sell(number));
    };
    std::thread other(sell);
    sell();
    other.join();
    EXPECT_TRUE(NF525_Start());
    EXPECT_EQ(CountDocuments(), 50);
    EXPECT_EQ(Taxed(), 50 * SaleTotal);
    EXPECT_FALSE(WasAudited(AuditCode::FiscalFileRebuilt));
}

TEST(FiscalStore, DocumentsTellTheNumbersThatTheyHave) {
    const FiscalShop shop;
    EXPECT_TRUE(Sell(1) && Sell(2));
    const Path list = Nf525_Path(NfFolder::Live, "DocumentProg.csv");
    const std::string numbers = TextOf(list);
    EXPECT_NE(numbers.find("1;1;2;"), std::string::npos);
    // An empty list and one cut after 50 bytes are both made again from the documents, with the
    // same text as before.
    for (const std::string& left : {std::string(), numbers.substr(0, 50)}) { // by a power cut
        Write(list, left);
        EXPECT_TRUE(NF525_Start());
        EXPECT_EQ(TextOf(list), numbers);
    }
    EXPECT_TRUE(WasAudited(AuditCode::ProgressivesMissing));
}
