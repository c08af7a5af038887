/*
 * Rewrites a journal as pages, in memory first. PageWriter checks the records one after the other,
 * keeps those of whole transactions and puts damaged bytes into files of their own. Then Pages
 * sets the header in front and strips the checksums. Journal_ExportPages writes the result and
 * reads it back, and reports success when both are equal.
 */
#include "journal/export/PageExport.h"

#include "core/DateTime.h"
#include "journal/store/Maintenance.h"

namespace {

// A bare record has 31 bytes: 17 of them make 527, and one byte fills the page up to 528.
constexpr size_t PageSize = 528, RecordsOnPage = 17, BareRecord = sizeof(JournalRecord) - 2;

struct [[gnu::packed]] ExportFacts { // in the header
    uint32_t Records;
    uint8_t Unused;
    uint32_t FirstDate; // of the first document
    uint16_t Time;      // of the export, when there is none
    uint32_t Date;
    uint16_t FirstTime;
};
static_assert(sizeof(ExportFacts) == sizeof JournalHeader::Export);

// As large as a JournalRecord, which the bit_cast in Take demands.
struct [[gnu::packed]] ExportedHeading { // date and time have words of their own
    JournalKind Kind;
    uint32_t Date;
    uint16_t Time;
    uint8_t AsInJournal[26];
};

bool IsHeading(const JournalRecord& record) {
    return record.Kind == JournalKind::TableBill || record.Kind == JournalKind::CounterBill;
}

class PageWriter {
public:
    explicit PageWriter(const Path& target) : Target(target) {}

    bool Read(Bytes rest) {
        while (rest.size() >= sizeof(JournalRecord)) {
            JournalRecord record;
            std::copy_n(rest.begin(), sizeof record, RoomOf(record).begin());
            if (Journal_IsWhole(record)) {
                Take(record);
                rest = rest.subspan(sizeof record);
                continue;
            }
            const auto damaged = Journal_Resync(rest.subspan(1));
            if (!damaged || !SetAside(rest.subspan(1, *damaged))) return false;
            // Goes back to the last closing, since the transaction that the damage has cut can't
            // be completed. With a closing as record 40 and damage behind record 43, 40 records
            // stay.
            Records.resize(Whole);
            rest = rest.subspan(1 + *damaged);
        }
        return true;
    }

    Buffer Pages(JournalHeader header) const {
        ExportFacts facts;
        std::ranges::copy(header.Export, RoomOf(facts).begin());
        facts.Records = static_cast<uint32_t>(Records.size());
        facts.Date = Date_TodayYYMMDD();
        facts.FirstDate = First ? +First->Date : +facts.Date;
        if (First)
            facts.FirstTime = static_cast<uint16_t>(First->Time);
        else
            facts.Time = static_cast<uint16_t>(Time_NowHHMM());
        std::ranges::copy(BytesOf(facts), header.Export);
        // Computed after the facts are in the header, because they change its bytes.
        header.Crc = Record_Crc(header);

        // The header has the first page to itself.
        Buffer pages(PageSize);
        std::ranges::copy(BytesOf(header), pages.begin());
        for (size_t i = 0; i < Records.size(); i++) {
            const Bytes bare = BytesOf(Records[i]).first(BareRecord);
            pages.insert(pages.end(), bare.begin(), bare.end());
            // Full pages get the filling byte, a last one that isn't full ends with its last
            // record. So 20 records give 528 + 528 + 93 bytes.
            if ((i + 1) % RecordsOnPage == 0) pages.push_back(0);
        }
        return pages;
    }

    int DamagedStretches = 0;

private:
    void Take(JournalRecord record) {
        if (record.Kind == JournalKind::Opening) return;
        if (IsHeading(record)) {
            const JournalStamp closed = As<JournalHeading>(record).Closed;
            if (!First) First = closed;
            // Overwrites the start of the heading with the closing date and time as plain numbers;
            // the last 26 bytes of the record stay as they are.
            auto heading = std::bit_cast<ExportedHeading>(record);
            heading.Date = closed.Date;
            heading.Time = static_cast<uint16_t>(closed.Time);
            record = std::bit_cast<JournalRecord>(heading);
        }
        Records.push_back(record);
        if (record.Kind == JournalKind::Closing) Whole = Records.size();
    }

    bool SetAside(Bytes damaged) {
        return File_Replace(Path("|t\\|t_|3#.bad", {Target.FolderPart(), Target.FileTitle(), ++DamagedStretches}),
                            damaged);
    }

    // A reference: the path must live as long as the writer.
    const Path& Target;
    std::vector<JournalRecord> Records;
    size_t Whole = 0; // so many belong to transactions that have ended
    std::optional<JournalStamp> First;
};

} // namespace

PageExport Journal_ExportPages(const Path& target, const Path& journal) {
    const auto content = File_Read(journal);
    JournalHeader header;
    if (!content || content->size() < sizeof header) return PageExport::Failed;
    std::copy_n(content->begin(), sizeof header, RoomOf(header).begin());
    PageWriter writer(target);
    if (!writer.Read(Bytes(*content).subspan(sizeof header))) return PageExport::Failed;
    const Buffer pages = writer.Pages(header);
    if (!File_Replace(target, pages) || File_Read(target) != pages) return PageExport::Failed;
    return writer.DamagedStretches ? PageExport::Damaged : PageExport::Done;
}
