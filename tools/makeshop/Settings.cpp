/*
 * Takes the shop's settings from one text file in several passes, each using its own kinds of line
 * and leaving the others. Shop_TakeSettings comes first and fills the setup in memory, from which
 * the new store is made; Shop_PutTexts then writes rooms and paper lines into the open store.
 * Shop_PutCompany comes last and writes a file of its own outside the store. Shop_IsDemo later
 * compares that file with the text to tell whether the shop still bears the demo's company.
 */
#include "Fields.h"
#include "Shop.h"

#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/file/FileSystem.h"
#include "data/keys/KeypadLayout.h"
#include "data/records/Texts.h"
#include "data/system/SetupRecord.h"
#include "fiscal/FiscalRecords.h"
#include "fiscal/Nf525.h"
#include "fiscal/files/IdentityChecks.h"

static void PutLine(const Statement& line) {
    HeaderFooterRecord record{};
    record.Centred = 1;
    // The word alone counts, whatever its value, and enlarges both directions together.
    record.DoubleHeight = record.DoubleWidth = line.Find("double") != nullptr;
    PutText(record.Text, line.Word(1));
    if (!Table_Write(static_cast<uint16_t>(NumberIn(line.Word(0)).value_or(0)), record))
        Complain(line.At, "can't be stored");
}

// As the technician's form does: signed documents bear the numbers for good.
static void CheckCompany(const Statement& line) {
    const std::string siret = line.Get("siret"), vat = line.Get("vat");
    // A line without a country counts as French. For another country neither number is checked, as
    // both rules are French.
    if (!Stringx(line.Get("country", "FR")).Left(2).IsSame("FR")) return;
    if (!siret.empty() && !Siret_IsValid(siret.c_str())) Complain(line.At, siret + " is no SIRET of 14 digits");
    // The prefix is optional: of "FR12345678901" only "12345678901" is checked. A missing number
    // passes.
    if (!vat.empty() && !FrenchVat_IsValid(vat.c_str() + (vat.starts_with("FR") ? 2 : 0)))
        Complain(line.At, vat + " is no French VAT number");
}

// Changes only the structure it is given; nothing is stored here.
void Shop_TakeSettings(const std::filesystem::path& source, SetupRecord& settings) {
    size_t rates = 0;
    for (const Statement& line : Source_Read(source)) {
        if (line.Kind == "name") {
            PutText(settings.PosName, line.Word(0));
        } else if (line.Kind == "vat" && rates < std::size(settings.VatIndexChars)) {
            // The order of the vat lines gives the index that records keep, so moving a line
            // changes what its letter stands for. A line beyond the last place falls through to
            // the complaint at the end.
            settings.VatIndexChars[rates] = line.Word(0)[0];
            // Rates are in hundredths of a percent: 5.5 becomes 550. The index moves on only here,
            // so letter and rate share a place.
            settings.VatRates[rates++] = static_cast<uint16_t>(ShopAmount(line, line.Word(1)));
        } else if (line.Kind == "counter-orders") {
            settings.PrintingOnCounter = 1;
        } else if (line.Kind == "refund-document") {
            settings.RefundDocument = static_cast<uint8_t>(NumberIn(line.Word(0)).value_or(0));
        } else if (line.Kind == "report-periods") {
            settings.PeriodSelector = static_cast<uint8_t>(NumberIn(line.Word(0)).value_or(0));
            settings.ViewRefund = settings.PeriodSelector != 0; // or the settings page takes the periods away
        } else if (line.Kind == "ticket-printer") {
            settings.TicketPrinter = static_cast<uint8_t>(NumberIn(line.Word(0)).value_or(0));
        } else if (line.Kind == "report-printer") {
            // One number for all four. A ticket-printer line takes effect only after this one, as
            // the later line wins.
            settings.TicketPrinter = settings.GenericPrinter = settings.JustificatifPrinter = settings.ReportPrinter =
                static_cast<uint8_t>(NumberIn(line.Word(0)).value_or(0));
        } else if (line.Kind == "company") {
            // Only checked at this point, so that a wrong number stops the run before
            // Shop_PutCompany writes the file.
            CheckCompany(line);
        } else if (line.Kind != "room" && line.Kind != "line") {
            Complain(line.At, "is no setting of the shop");
        }
    }
}

void Shop_PutTexts(const std::filesystem::path& source) {
    // All rooms share one record, so they are gathered here and written once at the end; a room
    // without a line stays empty.
    RoomNameTable rooms{};
    for (const Statement& line : Source_Read(source)) {
        const auto number = static_cast<size_t>(NumberIn(line.Word(0)).value_or(0));
        if (line.Kind == "line") PutLine(line);
        if (line.Kind != "room") continue;
        // Rooms count from 1 and the array from 0. A number that can't be read has become 0 and is
        // refused here too.
        if (number < 1 || number > std::size(rooms.Names)) {
            Complain(line.At, "there is no such room");
        } else {
            PutText(rooms.Names[number - 1], line.Word(1));
        }
    }
    if (!Table_Write(1, rooms)) Complain({source.string(), 1}, "the rooms can't be stored");
}

void Shop_PutCompany(const std::filesystem::path& source) {
    const Path file = Nf525_Path(NfFolder::Live, "NFRestaurant.dat");
    if (File_Exists(file)) return; // signed documents name it
    NfRestaurantData company{};
    company.PrintsNotes = 1;
    for (const Statement& line : Source_Read(source)) {
        if (line.Kind != "company") continue;
        PutText(company.Company, line.Word(0));
        PutText(company.Address, line.Word(1));
        PutText(company.PostalCode, line.Word(2));
        PutText(company.City, line.Word(3));
        PutText(company.Country, line.Get("country", "France"));
        PutText(company.Siret, line.Get("siret"));
        PutText(company.VatNumber, line.Get("vat"));
        PutText(company.NafCode, line.Get("naf"));
    }
    // The folder has to exist before the file can be saved in it.
    if (!Folder_CreatePath(file.FolderPart()) || !Record_Save(file, company))
        Complain({source.string(), 1}, "the company can't be stored");
}

bool Shop_IsDemo(const std::filesystem::path& source) {
    NfRestaurantData company;
    if (!Record_Load(Nf525_Path(NfFolder::Live, "NFRestaurant.dat"), company)) return false;
    // Kept in a variable because the iterator below points into it.
    const auto lines = Source_Read(source);
    const auto own = std::ranges::find(lines, "company", &Statement::Kind);
    // The SIRET decides, not the name: once the owner has entered his own, the answer is false and
    // Shop_Rename leaves the items alone.
    return own != lines.end() && Text(company.Siret) == own->Get("siret").c_str();
}
