/*
 * Writes rows to an audit trail in which each row repeats the signature of the row before, and
 * reads the file back as text. A trail object knows the end of its chain from Create or LoadChain
 * and appends only while the file still ends there. The tests therefore exchange the file behind
 * the object's back, continue it with a second object, rotate it and cut the power during writing.
 * The last one sends events through the global trail and looks at the till's fiscal state.
 */
#include "fiscal/rows/AuditTrail.h"
#include "DiskModel.h"
#include "data/system/SetupRecord.h"
#include "fiscal/crypto/NfCrypto.h"

#include <gtest/gtest.h>

namespace {

const Path Trail = "\\Flash Disk\\PisteDaudit.csv";

struct AuditTrailTest : testing::Test {
    AuditTrailTest() {
        // The keys come first, because Create already writes a signed row.
        EXPECT_TRUE(NfCrypto_MakeKeys() && NfCrypto_Init());
        EXPECT_TRUE(Audited.Create(Trail, "7", "Shop"));
    }
    std::string Text() const {
        const auto bytes = File_Read(Trail);
        return bytes ? std::string(bytes->begin(), bytes->end()) : "";
    }
    // Writes past the trail object, which keeps the chain's end it knew before.
    static void Store(std::string_view text) {
        File_Replace(Trail, {reinterpret_cast<const uint8_t*>(text.data()), text.size()});
    }
    static void Replace(std::string text, std::string_view old, std::string_view next) {
        text.replace(text.rfind(old), old.size(), next);
        Store(text);
    }
    static AuditRow RowOf(const std::string& text, int number) {
        size_t at = 0;
        while (number-- > 0) at = text.find("\r\n", at) + 2;
        AuditRow row;
        EXPECT_TRUE(row.Parse(std::string_view(text).substr(at, text.find("\r\n", at) - at)));
        return row;
    }
    const TestRoot Root;
    CNfAuditTrail Audited;
};

TEST_F(AuditTrailTest, EachRowCoversTheOneBefore) {
    // The note loses its leading blank and everything from the line break on, or its second line
    // would look like a row of its own.
    EXPECT_TRUE(Audited.Append({AuditType::UserRights, AuditCode::None, "3", " 12;Anna\nhidden"}));
    EXPECT_TRUE(Audited.Append({AuditType::EditorFunction, AuditCode{1021}, "0", "5;Miller;"}));
    // A semicolon in the operator would shift the columns behind it and becomes a blank. The notes
    // keep theirs.
    EXPECT_TRUE(Audited.Append({AuditType::SpecialFunction, AuditCode::ZReport, "0;1", "J"}));
    const std::string text = Text();
    EXPECT_TRUE(text.starts_with("(1) Row UID;(2) Signature;(3) Operation Type;")) << text;
    const AuditRow first = RowOf(text, 1), second = RowOf(text, 2), third = RowOf(text, 3), fourth = RowOf(text, 4);
    EXPECT_EQ(first[AuditColumn::PreviousSignature], NoSignature);
    EXPECT_EQ(first[AuditColumn::IsFirst], "O");
    EXPECT_EQ(first[AuditColumn::Type], "260");
    EXPECT_EQ(second[AuditColumn::IsFirst], "N");
    EXPECT_EQ(second[AuditColumn::PreviousSignature], first[AuditColumn::Signature]);
    EXPECT_EQ(second[AuditColumn::Description], "Habilitation d'utilisateurs");
    EXPECT_EQ(second[AuditColumn::Code], "");
    EXPECT_EQ(second[AuditColumn::Note], "12;Anna");
    EXPECT_EQ(third[AuditColumn::Note], "DB;5;Miller;");
    EXPECT_EQ(fourth[AuditColumn::RowUid], "4");
    EXPECT_EQ(fourth[AuditColumn::Operator], "0 1");
    EXPECT_EQ(fourth[AuditColumn::Note], "Execute ZReport;J");
    EXPECT_EQ(CNfAuditTrail::VerifyFile(Trail), FileCheck::Sound);

    // Stands for the till after a restart, which knows the chain only from the file.
    CNfAuditTrail restarted;
    EXPECT_EQ(restarted.LoadChain(Trail), FileCheck::Sound);
    EXPECT_TRUE(restarted.Append({AuditType::TillStarted, AuditCode::None, "0", ""}));
    EXPECT_FALSE(Audited.Append({AuditType::TillStarted, AuditCode::None, "0", ""})); // the file went on without it
    EXPECT_EQ(CNfAuditTrail::VerifyFile(Trail), FileCheck::Sound);
}

TEST_F(AuditTrailTest, NoticesWhatWasChanged) {
    // Different operators let each case below find exactly the row it wants to change.
    for (const char* user : {"21", "22", "23"})
        EXPECT_TRUE(Audited.Append({AuditType::Purge, AuditCode::None, user, "note"}));
    const std::string text = Text();
    // Steps over the header and rows 1 and 2 to the start of row 3, that of operator 22. Without
    // it row 4 follows row 2, and the chain is broken.
    const size_t third = text.find("\r\n", text.find("\r\n", text.find("\r\n") + 2) + 2) + 2;
    // Check is what reading the whole file finds, Appends whether an object that knows the sound
    // file goes on with this one. They differ: a changed earlier row is found only by the full
    // check, while a missing last row leaves a sound chain that only the object can notice. The
    // note isn't covered by the signature.
    const struct {
        const char* What;
        std::string Text;
        FileCheck Check;
        bool Appends;
    } cases[] = {
        {"nothing", text, FileCheck::Sound, true},
        {"a note", std::string(text).replace(text.rfind("note"), 4, "else"), FileCheck::Sound, true},
        {"the last operator", std::string(text).replace(text.rfind(";23;"), 4, ";24;"), FileCheck::BadSignature, false},
        {"an earlier operator", std::string(text).replace(text.find(";21;"), 4, ";24;"), FileCheck::BadSignature, true},
        {"a row taken out", std::string(text).erase(third, text.find("\r\n", third) + 2 - third), FileCheck::Broken,
         true},
        {"the last row taken out", text.substr(0, text.rfind("\r\n", text.size() - 3) + 2), FileCheck::Sound, false},
        {"only a header", text.substr(0, text.find("\r\n") + 2), FileCheck::Broken, false},
    };
    for (const auto& c : cases) {
        Store(c.Text);
        EXPECT_EQ(CNfAuditTrail::VerifyFile(Trail), c.Check) << c.What;
        CNfAuditTrail trail = {};
        // The sound text is loaded first, so the object knows the true end when the changed text
        // takes its place.
        Store(text);
        EXPECT_EQ(trail.LoadChain(Trail), FileCheck::Sound);
        Store(c.Text);
        EXPECT_EQ(trail.Append({AuditType::Purge, AuditCode::None, "1", ""}), c.Appends) << c.What;
    }
}

TEST_F(AuditTrailTest, ANewFileContinuesTheOldOne) {
    const Path old = "\\Flash Disk\\old.csv";
    EXPECT_TRUE(Audited.Rotate(old, "Shop"));
    const AuditRow last = RowOf(Text(), 3);
    // Row numbers go on across the files: the third row of the new one is number 4.
    EXPECT_EQ(last[AuditColumn::RowUid], "4");
    EXPECT_EQ(last[AuditColumn::Note], "4.03.33.01.109NF");
    EXPECT_EQ(CNfAuditTrail::VerifyFile(Trail), FileCheck::Sound);
    EXPECT_EQ(CNfAuditTrail::VerifyFile(old), FileCheck::Sound);
    EXPECT_TRUE(Audited.Append({AuditType::Purge, AuditCode::None, "1", ""}));
}

TEST_F(AuditTrailTest, APowerCutCostsNoRowThatWasReported) {
    DiskModel disk;
    for (int i = 0; i < 3; i++) {
        ASSERT_TRUE(Audited.Append({AuditType::Purge, AuditCode::None, "1", "note"}));
        // Counts a row as reported once Append has returned. The rotation below isn't
        // acknowledged, so a cut in it may leave the old or the new file, but no reported row may
        // be missing.
        disk.Acknowledge();
    }
    ASSERT_TRUE(Audited.Rotate("\\Flash Disk\\old.csv", "Shop"));
    disk.EachCut([&] {
        NfCrypto_MakeKeys();
        CNfAuditTrail trail;
        EXPECT_EQ(trail.LoadChain(Trail), FileCheck::Sound);
        EXPECT_TRUE(trail.Append({AuditType::TillStarted, AuditCode::None, "0", ""}));
        EXPECT_EQ(CNfAuditTrail::VerifyFile(Trail), FileCheck::Sound);
        const auto row = Csv_LastLine(Trail);
        // The row from Create and the one just appended make 2, and each reported row adds one:
        // after three of them the last number is at least 5.
        EXPECT_GE(Stringx(*row).ToLong(), 2 + disk.Acknowledged());
    });
}

TEST_F(AuditTrailTest, ATrailThatTakesNoRowBlocksTheTill) {
    ASSERT_TRUE(SystemData_Load("\\Flash Disk\\SystemData.bin"));
    ASSERT_EQ(NfAuditTrail.LoadChain(Trail), FileCheck::Sound);
    SetupRecord client{};
    // A networked till leaves events of the ShopTill kind to another one, so the first event below
    // must not lengthen the file, while the EveryTill event must.
    client.Networked = 1;
    Setup_Use(client);
    const size_t before = Text().size();
    NF525_AuditEvent(AuditedOn::ShopTill, AuditType::TillStarted, 1, AuditCode::None);
    EXPECT_EQ(Text().size(), before);
    NF525_AuditEvent(AuditedOn::EveryTill, AuditType::SpecialFunction, NoOperator, AuditCode::EditClock);
    // NoOperator is written as the number 65535.
    EXPECT_EQ(RowOf(Text(), 2)[AuditColumn::Operator], "65535");
    EXPECT_EQ(SystemData_Get().Nf525State, FiscalFault::None);
    Store("damaged");
    NF525_AuditEvent(AuditedOn::EveryTill, AuditType::SpecialFunction, 1, AuditCode::EditClock);
    EXPECT_EQ(SystemData_Get().Nf525State, FiscalFault::AuditTrail);
    // The setup is global, and later tests must not run as a networked till.
    Setup_Use({});
}

} // namespace
