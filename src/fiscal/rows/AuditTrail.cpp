/*
 * Keeps a file of rows in which a signature also covers the one before it. Create, Append, Rotate
 * and Restart hand entries to Write, which lets Chain::Add number, fill and sign the rows and then
 * puts them on file in one call. Last holds the number and signature from which the next row goes
 * on, and Write moves it on after the file has taken the rows. Guard covers File, Last and the
 * file's content. LoadChain or Create must come first, since they set File.
 */
#include "fiscal/rows/AuditTrail.h"
#include "core/DateTime.h"
#include "data/system/Role.h"
#include "fiscal/rows/AuditTexts.h"
#include "fiscal/support/SupportKeys.h"
#include "platform/Network.h"

namespace {

using enum AuditColumn;

// In the order of AuditColumn, as HeaderLine pairs them by index. Rotate looks up "Row UID" and
// "Signature" in headers already on file, so these two must keep their wording.
constexpr const char* ColumnNames[] = {
    "Row UID", "Signature",         "Operation Type",     "Operation Description", "Date Time", "Operator Uid",
    "Pos UID", "Previus Signature", "Is First Signature", "Operation Code",        "Note"};
static_assert(std::size(ColumnNames) == static_cast<size_t>(Count));

constexpr size_t LongestNote = 4096;

// Numbers count from 1, so the first field reads "(1) Row UID", the text by which VerifyFile knows
// a header.
std::string HeaderLine() {
    AuditRow row;
    for (size_t i = 0; i < std::size(ColumnNames); i++)
        row[static_cast<AuditColumn>(i)].Format("(|i) |s", {i + 1, ColumnNames[i]});
    return row.Line();
}

Stringx Trimmed(std::string_view text) {
    Stringx trimmed(text);
    trimmed.Trim();
    return trimmed;
}

// The note ends at the first control character, such as a line feed, or after LongestNote bytes. A
// code goes in front of it; those from MasterData on share one text, so the note "price" becomes
// "DB;price".
Stringx NoteOf(const AuditEntry& entry) {
    const std::string_view text = entry.Note.View();
    // Where char is signed, a byte from 0x80 on would be negative without the cast and would end
    // the note.
    const auto end = std::find_if(text.begin(), text.end(), [](char c) { return static_cast<uint8_t>(c) < ' '; });
    const Stringx note = Trimmed(text.substr(0, std::min<size_t>(end - text.begin(), LongestNote)));
    if (entry.Code == AuditCode::None) return note;
    const char* code = entry.Code >= AuditCode::MasterData ? "DB" : AuditCode_Text(entry.Code);
    return Trimmed(code) + ";" + note.View();
}

// Code and note are not signed.
std::string SignedText(const AuditRow& row) {
    // The fields follow one another without a separator. Another choice or order of columns would
    // make the rows already on file fail their check. The flag for a first signature is not signed
    // either.
    std::string text;
    for (const AuditColumn column : {RowUid, Type, Description, DateTime, Operator, Pos})
        text.append(row[column].View());
    return text;
}

// Proves a row against the previous signature that it names itself. Whether that is the signature
// of the row before is compared in VerifyFile.
bool IsSigned(const AuditRow& row) { return Chain_Verify(SignedText(row), row[PreviousSignature], row[Signature]); }

std::optional<AuditRow> LastRow(const Path& file) {
    AuditRow row;
    const auto line = Csv_LastLine(file);
    if (!line || !row.Parse(*line) || !IsSigned(row)) return {};
    return row;
}

// The field of that name in the last line, whatever columns the file's release had.
Stringx LastField(const Path& file, const char* name) {
    std::string header;
    const auto last = Csv_LastLine(file);
    if (!last || CsvLines(file).Next(header) != CsvLines::Line) return {};
    const auto names = Stringx(header).Split(';', true), fields = Stringx(*last).Split(';', true);
    for (size_t i = 0; i < std::min(names.size(), fields.size()); i++) {
        // "(2) Signature" splits into "(2)" and "Signature". The number is dropped, so the column
        // may stand at another place.
        Stringx number, rest;
        if (names[i].SplitAt(' ', number, rest) && rest.IsSame(name)) return Trimmed(fields[i].View());
    }
    return {};
}

Stringx TillIdentity(const Stringx& shop) {
    const auto adapter = Network_Adapter();
    return Stringx(adapter ? adapter->Mac : "") + ";" + shop.View();
}

} // namespace

// With NextUid at 42 the row gets 42, and the chain then stands at 43 with this row's signature as
// Previous. If signing gives nothing, the chain stays where it was.
std::optional<std::string> CNfAuditTrail::Chain::Add(const AuditEntry& entry) {
    AuditRow row;
    row[RowUid].AssignUnsigned(NextUid);
    row[Type] = AuditType_Text(entry.Type).Code;
    row[Description] = AuditType_Text(entry.Type).Description;
    row[DateTime] = "20" + Date_NowStamp();
    row[Operator] = Csv_Plain(entry.Operator.View(), false);
    row[Pos].AssignUnsigned(Setup().PosNumber);
    row[PreviousSignature] = Previous;
    row[IsFirst] = Stringx(Chain_Flag(Previous));
    if (entry.Code != AuditCode::None) row[Code].AssignUnsigned(static_cast<uint16_t>(entry.Code));
    row[Note] = NoteOf(entry);
    row[Signature] = Chain_Sign(SignedText(row), Previous);
    if (row[Signature].IsEmpty()) return {};
    NextUid++;
    Previous = row[Signature];
    return row.Line();
}

// Checks the last row alone, as its number and signature are what the next row needs; VerifyFile
// goes through the whole chain.
FileCheck CNfAuditTrail::LoadChain(const Path& path) {
    const Held held(Guard);
    File = path;
    if (!File_Exists(path)) return FileCheck::NotOpened;
    const auto last = Csv_CutTornLine(path) ? LastRow(path) : std::nullopt;
    if (!last) return FileCheck::BadSignature;
    Last = {static_cast<uint32_t>((*last)[RowUid].ToInt64()) + 1, (*last)[Signature]};
    return FileCheck::Sound;
}

bool CNfAuditTrail::Append(const AuditEntry& entry) {
    const Held held(Guard);
    // Read from the file again for each entry: with NextUid at 42, its last row must be 41 and
    // carry the signature in Previous.
    const auto last = LastRow(File);
    if (!last || (*last)[RowUid].ToInt64() + 1 != Last.NextUid || (*last)[Signature] != Last.Previous) return false;
    return Write(Last, {&entry, 1}, false);
}

// Works on a copy of the chain, so that a failed signature or write leaves Last as it was. The
// caller holds Guard.
bool CNfAuditTrail::Write(Chain next, std::span<const AuditEntry> entries, bool inNewFile) {
    std::string lines = inNewFile ? HeaderLine() : std::string();
    for (const AuditEntry& entry : entries) {
        const auto line = next.Add(entry);
        if (!line) return false;
        lines += *line;
    }
    const Bytes bytes = TextBytes(lines);
    if (!(inNewFile ? File_Replace(File, bytes) : File_Append(File, bytes))) return false;
    Last = next;
    return true;
}

bool CNfAuditTrail::Create(const Path& path, const Stringx& user, const Stringx& identity, const Stringx* earlier) {
    const Held held(Guard);
    File = path;
    std::vector<AuditEntry> entries{
        {AuditType::Initialisation, AuditCode::ConfigurationBegun, user, TillIdentity(identity)}};
    if (earlier)
        entries.push_back(
            {AuditType::EditorFunction, AuditCode::PreviousTrail, user, *earlier + ";" + identity.View()});
    return Write(Last, entries, !Disk_Look(path.View()));
}

bool CNfAuditTrail::Rotate(const Path& archive, const Stringx& identity) {
    const Held held(Guard);
    // Taken from the file by column name, not from Last. If its last row is 812, the new file
    // starts at 813 with that row's signature as the previous one.
    const Stringx uid = LastField(File, "Row UID"), signature = LastField(File, "Signature");
    // The copy must be made before Write replaces the file. If it fails, the old file stays in
    // use.
    if (signature.Length() != NoSignature.Length() || !File_Copy(File, archive, true)) return false;
    const AuditEntry entries[] = {
        {AuditType::Initialisation, AuditCode::ConfigurationBegun, "0", TillIdentity(identity)},
        {AuditType::Initialisation, AuditCode::FilesAligned, "0", ""},
        {AuditType::SoftwareVersion, AuditCode::None, "0", SoftwareRelease}};
    return Write({static_cast<uint32_t>(uid.ToInt64()) + 1, signature}, entries, true);
}

bool CNfAuditTrail::Restart(const Stringx& identity, const std::function<std::optional<Stringx>()>& keep) {
    const Held held(Guard);
    // Runs under Guard, so that no row can be added between saving the old file and replacing it.
    const auto earlier = keep();
    if (!earlier) return false;
    const AuditEntry entries[] = {
        {AuditType::Initialisation, AuditCode::ConfigurationBegun, "0", TillIdentity(identity)},
        {AuditType::EditorFunction, AuditCode::PreviousTrail, "0", *earlier + ";" + identity.View()}};
    // The row numbers go on, while the chain of signatures starts over.
    return Write({Last.NextUid, NoSignature}, entries, true);
}

bool CNfAuditTrail::CopyTo(const Path& copy) {
    const Held held(Guard);
    return File_Copy(File, copy, true);
}

FileCheck CNfAuditTrail::VerifyFile(const Path& path) {
    // The path may be that of the live file, and the lock keeps new rows out while it is read.
    const Held held(NfAuditTrail.Guard);
    CsvLines lines(path);
    if (!lines.IsOpen()) return FileCheck::NotOpened;
    std::string line;
    AuditRow row;
    std::optional<Chain> expected; // a trail may continue another one
    CsvLines::Result result;
    while ((result = lines.Next(line)) == CsvLines::Line) {
        if (!row.Parse(line)) return FileCheck::Broken;
        if (!expected && row[RowUid] == "(1) Row UID") continue;
        const uint32_t uid = static_cast<uint32_t>(row[RowUid].ToInt64());
        // The first row is taken as it stands, so a file may begin at 813. From there on, number
        // and previous signature must follow from the row before.
        if (!expected) expected = {uid, row[PreviousSignature]};
        if (uid != expected->NextUid || row[PreviousSignature] != expected->Previous) return FileCheck::Broken;
        if (!IsSigned(row)) return FileCheck::BadSignature;
        expected = {uid + 1, row[Signature]};
    }
    // A file without a single row counts as broken, as does one whose reading stops before the
    // end.
    return result == CsvLines::End && expected ? FileCheck::Sound : FileCheck::Broken;
}

Stringx NF525_NameOfOperator(uint16_t user) {
    // Without a support technician, NoOperator comes out as its number, "65535".
    const auto technician = user == NoOperator ? NF525_GetSupportKeyOperator() : std::nullopt;
    return technician.value_or(Stringx("|i", {user}));
}

void NF525_AuditEvent(AuditedOn where, AuditType type, uint16_t user, AuditCode code, const Stringx& note) {
    if (where == AuditedOn::ShopTill && Till_IsClient()) return;
    if (!NfAuditTrail.Append({type, code, NF525_NameOfOperator(user), note}))
        SystemData_SetStateAndSave(FiscalFault::AuditTrail);
}
