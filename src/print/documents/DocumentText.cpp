/*
 * Prints documents in the built-in layout, from the lines of the shop down to the feed and cut.
 * Document_Print runs the parts in a fixed order over one writer, which takes its switches from
 * the document's record and its figures from the model; two shorter ways print just the body, or
 * the head with the foot. The parts share the paper and its print mode, so a mode set by one goes
 * on into the next unless it is put back.
 */
#include "print/documents/DocumentText.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "data/records/Currencies.h"
#include "data/records/Texts.h"
#include "data/system/Coupons.h"
#include "data/system/Dictionary.h"
#include "data/system/SetupRecord.h"
#include "print/Hooks.h"
#include "print/documents/BodyRows.h"
#include "print/documents/FixedLines.h"
#include "print/documents/QrCode.h"

namespace {

constexpr int UsualFeed = 5, MakerFeed = 9;

bool IsFrench() { return Setup().Country == Region::France; }

// Spaces alone count as blank, since a pattern of several empty fields still leaves the spaces
// between them.
bool IsBlank(const Stringx& text) { return text.View().find_first_not_of(' ') == std::string_view::npos; }

Stringx KindText(PaperKind kind) {
    if (kind == PaperKind::Invoice) return IsFrench() ? "Facture" : Word("Invoice");
    return kind == PaperKind::PreBill ? "Nota" : "Ticket";
}

class DocumentWriter {
public:
    DocumentWriter(PaperText& paper, const PrintModel& model)
        : Paper(paper), Model(model), Bill(model.Bill), Form(model.Document.Record),
          Shop(IsFrench() ? Identity() : std::nullopt) {}

    void Head();
    void Rows();
    void Payments();
    void VatBlock();
    void People();
    void Signatures(std::string_view ofDevice);
    void Foot();

private:
    void Gap() {
        if (!Form.ShortMode) Paper.Line();
    }
    void ShopLines();
    void Number();
    void Guest();
    void Customer();
    void Reference();
    void Total();
    void Sum(const Stringx& name, int32_t amount) { Paper.Pair("", Stringx("|t |9E", {name, amount}).View()); }
    void Deposits();
    void Qr();

    PaperText& Paper;
    const PrintModel& Model;
    const TrackRecord& Bill;
    const DocumentRecord& Form;
    // Empty outside France, so it also decides whether the lines with the shop's identity are
    // printed.
    const std::optional<ShopIdentity> Shop;
};

void DocumentWriter::Head() {
    Paper.Start();
    for (int i = 0; i < Form.TopOffset; i++) Paper.Line();
    if (Form.Logo) Paper.Logo();
    Print_Practice(Paper, Model.IsPractice());
    if (Shop) ShopLines();
    Print_HeadLines(Paper, Form.Header);
    Gap();
    Paper.Pair(Model.Date.View(), Form.NoTime ? "" : Model.Time.View());
    Gap();
    const bool takesBack = Model.Code == DocumentCode::Cancellation || Model.Code == DocumentCode::Refund;
    // A document that takes back has its title in double size whatever the form says.
    Paper.Mode(Form.TitleDouble || takesBack ? DoubleSize : Emphasised);
    Paper.Centred(Model.Title.View());
    Paper.Mode(NormalPrint);
    Gap();
    Reference();
    Number();
    Guest();
    // 1 puts the customer here; People leaves him out then, so he comes once.
    if (Form.PrintCustomer == 1) Customer();
}

// Call it with a shop only, for it is read unchecked. Lines without content are left out.
void DocumentWriter::ShopLines() {
    const Stringx lines[] = {Shop->Company,
                             Shop->Address,
                             {"|t |t |t", {Shop->PostalCode, Shop->City, Shop->Country}},
                             {"|t |t", {Shop->Siret, Shop->NafCode}},
                             Shop->VatNumber};
    for (const Stringx& line : lines)
        if (!IsBlank(line)) Paper.Centred(line.View());
    Gap();
}

void DocumentWriter::Number() {
    Stringx text("(|C|i) |s", {Model.Kind, Bill.DocumentType & 0xFF, KindText(Model.Kind)});
    if (!Form.NoPrintProgressive) text += Stringx(" |l", {Bill.CloseStamp}).View();
    if (Form.Suffix || IsFrench()) text += Stringx("/|2#", {Model.Till}).View();
    // The text is built first because the place gets what it leaves over, less one column between
    // them: at 42 columns a text of 20 leaves 21.
    Paper.Pair(text.View(), Model.Place(Paper.Width() - text.Length() - 1).View());
}

// A cancelled document keeps the number of the one that it takes back where the guest's name stands.
void DocumentWriter::Reference() {
    if (Model.Code != DocumentCode::Cancellation || !*Bill.GuestName) return;
    Paper.Line(IsFrench() ? "document annulé : |t" : "|t", {Bill.GuestName});
}

void DocumentWriter::Guest() {
    Stringx name("|t |t", {Bill.RoomText, Bill.GuestName}); // of a hotel
    name.Trim();
    // On a cancellation the name field holds a document's number, which Reference prints.
    if (Model.Code != DocumentCode::Cancellation && !name.IsEmpty()) Paper.Line(name.View());
    if (Bill.Covers == 0) return;
    Paper.Mode(Form.CoverDouble ? DoubleSize : NormalPrint);
    Paper.Line("|t |i", {Word("Cover      "), Bill.Covers});
    Paper.Mode(NormalPrint);
}

void DocumentWriter::Customer() {
    if (Model.Customer.Number == 0) return;
    const CustomerRecord& customer = Model.Customer.Record;
    const Stringx label = Dict_Text({Diz_Cliente, "CUSTOMER    "});
    Paper.Pair(Stringx("___|t (|i)", {label, Model.Customer.Number}).View(), "", '_');
    Paper.Whole(Model.Customer.Name);
    Paper.Whole({"|t", {customer.Address}}); // somebody has to find it
    Paper.Line("|t |t", {customer.ZipCode, customer.City});
    const std::tuple<bool, const char*, Stringx> details[] = {
        {Form.ShowVatCode1, "Vat Code 1:", Text(customer.VatCode2)},
        {Form.ShowVatCode2, "Vat Code 2:", Text(customer.VatCode1)},
        {Form.ShowTelephone, "Tel. ", Text(customer.Telephone1)},
    };
    for (const auto& [shown, name, value] : details)
        if (shown && !value.IsEmpty()) Paper.Line("|t |t", {Word(name), value});
}

void DocumentWriter::Rows() {
    Paper.Rule();
    // The rows come first, as printing them gives the count for the line below.
    const int lines = BodyRows_Print(Paper, Model);
    Paper.Pair(Stringx("___|t : |i", {Word("N. ROWS"), lines}).View(), "", '_');
    Total();
}

void DocumentWriter::Total() {
    Paper.Mode(DoubleSize);
    Paper.Pair(Stringx("|t |t", {Word("Total "), Currency_Text()}).View(), Stringx("|E", {Model.Total}).View());
    Paper.Mode(NormalPrint);
    Paper.Rule();
    if (Model.Kind == PaperKind::PreBill)
        Paper.Centred(IsFrench() ? "DOCUMENT PROVISOIRE" : Word("NOT A RECEIPT").View());
}

// For a pre-bill, on which something may be paid already. A total of 5000 with 2000 paid leaves
// 3000 to pay; 5500 paid without change gives 0, not -500. Payments that add up to nothing print
// nothing.
void DocumentWriter::Deposits() {
    int32_t paid = 0;
    for (const PrintedPayment& payment : Model.Payments) paid += payment.Amount;
    if (!paid) return;
    Sum(Word("Deposits"), paid);
    if (Model.Change)
        Sum(Word("Change  "), Model.Change);
    else // what a card has paid too much may be a tip
        Sum(Word("to Pay"), std::max(Model.Total - paid, 0));
    Paper.Rule();
}

void DocumentWriter::Payments() {
    if (Model.Kind == PaperKind::PreBill) return Deposits();
    if (Form.Payments) {
        int32_t cash = 0;
        // Cash is gathered into one line, 2000 and 1000 as 3000, while other means of payment keep
        // a line each.
        for (const PrintedPayment& payment : Model.Payments) cash += payment.IsCash ? payment.Amount : 0;
        if (cash) Sum(Word("Cash    "), cash);
        for (const PrintedPayment& payment : Model.Payments) {
            if (payment.IsCash) continue;
            Sum(payment.Name, payment.Amount);
            if (payment.CardCredit) Sum(Dict_Text({Diz_Card, "Current residual"}), payment.CardCredit);
        }
    }
    if (Form.Change && Model.Change) {
        Paper.Mode(DoubleWidth);
        // Characters take double room in this mode, so the amount gets 7 places instead of the 9
        // of Sum.
        Paper.Pair("", Stringx("|t |7E", {IsFrench() ? Stringx("RENDU:") : Word("Change  "), Model.Change}).View());
        Paper.Mode(NormalPrint);
    }
    if (Model.Tips) Sum(Word("Tips"), Model.Tips);
    // The guest gives his slip back. One that he has bought stands among the rows.
    if (Model.Code == DocumentCode::Cancellation && Bill.SlipChange && Coupons_ArePayments())
        Sum(Word("Bonus Ticket"), Bill.SlipChange);
    if (Form.Payments || Form.Change) Paper.Rule();
}

void DocumentWriter::VatBlock() {
    if (Form.ShowVatRates || Model.Kind == PaperKind::Invoice) Print_VatBlock(Paper, Model.Vat, Model.Untaxed);
}

void DocumentWriter::People() {
    // With 2 the customer stands at the bottom, on an invoice with 0 as well; with 1 Head has
    // printed him, and a ticket with 0 has none.
    const bool atBottom = Form.PrintCustomer == 2 || (Model.Kind == PaperKind::Invoice && Form.PrintCustomer != 1);
    if (atBottom) Customer();
    Print_TaxIdentifier(Paper, Text(Bill.TaxIdentifier));
    const Stringx name = Text(Bill.EmployeeName), info = Text(Bill.EmployeeInfo);
    if (!name.IsEmpty() || !info.IsEmpty()) Paper.Line("|t: |t", {Word("Employee"), name});
    if (!info.IsEmpty()) Paper.Line(info.View());
    if (IsFrench()) {
        Paper.Line("Operateur : (|i) |t", {Model.Operator.Number, Model.Operator.Name});
        Paper.Line("Vendeur   : (|i) |t", {Model.Seller.Number, Model.Seller.Name});
    } else {
        Paper.Pair(Stringx("|t: (|i) |t", {Word("Operator  "), Model.Operator.Number, Model.Operator.Name}).View(),
                   Stringx("Pos #|2#", {Setup().PosNumber}).View());
    }
}

// Who made the document and how it hangs together with the one before it.
void DocumentWriter::Signatures(std::string_view ofDevice) {
    if (!ofDevice.empty()) {
        Paper.Rule();
        // Line gets the whole rest and is counted on to print one width of it: 100 characters at
        // 42 columns start at 0, 42 and 84. The width must be above 0, or the loop would not end.
        for (size_t at = 0; at < ofDevice.size(); at += Paper.Width()) Paper.Line(ofDevice.substr(at));
    }
    if (!Shop || Model.Kind == PaperKind::PreBill) return;
    constexpr int close = 20, usual = 34;
    Paper.Command(PrinterCommand::Spacing, close);
    // Set before the widths are compared, since small letters put more on a line.
    Paper.Mode(SmallPrint);
    const Stringx siret("SIRET : |t", {Shop->Siret}), vat("N.TVA : |t", {Shop->VatNumber}),
        code("NAF : |t", {Shop->NafCode});
    // One line if there is room, else NAF below the other two, else three lines.
    const Stringx numbers = siret + " - " + vat.View(), all = numbers + " - " + code.View();
    if (IsBlank(Shop->Siret + Shop->VatNumber.View())) {
        // nobody has entered them yet
    } else if (all.Length() <= Paper.Width()) {
        Paper.Centred(all.View());
    } else if (numbers.Length() <= Paper.Width()) {
        Paper.Centred(numbers.View());
        Paper.Centred(code.View());
    } else { // a file has no small letters
        for (const Stringx& line : {siret, vat, code}) Paper.Centred(line.View());
    }
    Print_SoftwareLines(Paper, *Shop, Bill.PreviousSignature, Bill.ShortSignature, 1);
    Paper.Command(PrinterCommand::Spacing, usual);
}

// The guest finds the bill at the address that the shop has set up, if it has one.
void DocumentWriter::Qr() {
    const auto address = File_Read(DataFolder(DataFolders::Documents) + "\\QrAddress.cfg");
    // Without the file, or on a printer that takes no codes, the bill just has none.
    if (!address || !Paper_TakesCodes(Paper.Printer())) return;
    Stringx link(BytesText(*address));
    link.Trim(true);
    const Stringx &date = Model.Date, &time = Model.Time;
    // "24.12.2031" and "18:05:09" give 311224180509, so the positions in both texts must stay as
    // they are.
    const Stringx stamp("|s|s|s|s|s|s",
                        {date.Mid(8, 2), date.Mid(3, 2), date.Left(2), time.Left(2), time.Mid(3, 2), time.Mid(6, 2)});
    // Stamp, till and the last four digits of the number make the code: 123456 gives 3456.
    const Stringx code("|s|2#|4#", {stamp, Model.Till, Bill.CloseStamp % 10000});
    const Stringx text("|s|s?t=|l", {link, code, Model.Total});
    Paper.Append(QrBlock_Render(QrCode_Lines(QrCode_Create(std::string(text.View()))), code.View()));
    Paper.Start();
}

void DocumentWriter::Foot() {
    if (Form.QrCode) Qr();
    if (Form.Barcode) Print_TableCode(Paper, Bill);
    if (Form.Footer) Gap();
    Print_FootLines(Paper, Form.Footer);
    Print_Practice(Paper, Model.IsPractice());
    // 0 in the form means the usual feed, not none: 9 for one type of printer, 5 for the others.
    Paper.End(Form.Forward ? Form.Forward : Paper.Printer() == PrinterType::Maker ? MakerFeed : UsualFeed, !Form.NoCut);
    if (Form.Beeper) Paper.Beep(3, 1);
}

void RefundLines(PaperText& paper, const TrackRecord& bill) {
    RefundReasonRecord reason;
    // The table is read just when the setup wants a reason and the bill names one; a failed read
    // leaves the line out.
    if (Setup().ReasonOnRefund && bill.ReasonIndex && Table_Read(bill.ReasonIndex, reason))
        paper.Line("|t", {reason.Text});
    if (!Setup().SignatureOnRefund) return;
    paper.Line();
    paper.Pair(Stringx("|t ", {Word("Signature")}).View(), "", '_');
}

void PrintVatHead(PaperText& paper) {
    // The headings fill the width less one column, 4 + (width - 21) + 16, as the amounts below end
    // with a blank. This needs at least 21 columns.
    if (IsFrench()) return paper.Line("%TVA" + std::string(paper.Width() - 21, ' ') + "HT       TVA EUR");
    paper.Pair(Word("VAT %").View(), Stringx("|t|12S ", {Word("Price  "), Vat_Heading()}).View());
}

} // namespace

Stringx Vat_Heading() {
    const Region country = Setup().Country;
    const bool hasEuro = country != Region::England && country != Region::Australia;
    return hasEuro ? Word("VAT Euro") : Stringx("|t |t", {Word("VAT"), Currency_Text()});
}

// Goes through the rates once, printing and adding up. A net of 1000 with tax 220, one of 500 at
// rate 0 and 100 untaxed print one row, the sums 1000 and 220, and 600 without tax.
void Print_VatBlock(PaperText& paper, std::span<const PrintedVat> rates, int32_t untaxed) {
    int32_t net = 0, tax = 0;
    for (const PrintedVat& vat : rates) {
        if (vat.Rate == 0 && vat.Tax == 0) { // a part of a bill has it at a rate
            untaxed += vat.Net;
            continue;
        }
        if (vat.Net == 0 && vat.Tax == 0) continue;
        // The sums are still 0 before the first row, so the head comes above it, and not at all
        // without such a row.
        if (net == 0 && tax == 0) PrintVatHead(paper);
        const Stringx rate("(|s) |5a%", {vat.Mark, Stringx("|E", {vat.Rate})});
        paper.Pair(rate.View(), Stringx("|12E|12E ", {vat.Net, vat.Tax}).View());
        net += vat.Net;
        tax += vat.Tax;
    }
    if (net || tax) {
        paper.Pair("", std::string(23, '_'));
        paper.Pair("", Stringx("|12E|12E ", {net, tax}).View());
    }
    if (untaxed)
        paper.Pair(Stringx("|t |t", {Word("No Tax"), Currency_Text()}).View(), Stringx("|E ", {untaxed}).View());
}

void Print_TaxIdentifier(PaperText& paper, const Stringx& code) {
    const bool isPerson = code.Length() == sizeof TrackHeader::TaxIdentifier; // whose tax code fills the field
    if (!code.IsEmpty()) paper.Line("|t |t", {Word(isPerson ? "Vat Code 1:" : "Vat Code 2:"), code});
}

void Print_Practice(PaperText& paper, bool isPractice) {
    if (!isPractice) return;
    paper.Mode(DoubleSize);
    paper.Centred(Word("TRAINING").View());
    paper.Mode(NormalPrint);
}

void Print_SoftwareLines(PaperText& paper, const ShopIdentity& shop, const Stringx& previous, const Stringx& own,
                         int prints) {
    // 56 is what the columns take together, 16 + 7 + 6 + 12 + 10 + 5; from 63 on a wider set fits.
    // Narrower paper gets two pairs of lines, the wider pair 29 columns.
    constexpr int room = 56;
    const bool isFirst = Stringx("|t", {previous}).IsEmpty();
    // "O" marks a signature with none before it, "N" one that follows another.
    const Stringx before("|s(|C)", {previous, isFirst ? 'O' : 'N'});
    if (paper.Width() < room) {
        paper.Line("|16J|7J|6J", {"Logiciel", "Categ.", "Cert."});
        paper.Line("|16J|7J|6J", {shop.Software, shop.Category, shop.Certificate});
        paper.Line("|12J|10J|5J", {"Prec. Sign.", "Signature", "Impr."});
        return paper.Line("|12J|10J|5J", {before, own, Stringx(prints)});
    }
    const char* columns = paper.Width() >= 63 ? "|16J|8J|8J|12J|12J|7J" : "|16J|7J|6J|12J|10J|5J";
    paper.Line(columns, {"Logiciel", "Categ.", "Cert.", "Prec. Sign.", "Signature", "Impr."});
    paper.Mode(SmallPrint | Emphasised);
    paper.Line(columns, {shop.Software, shop.Category, shop.Certificate, before, own, Stringx(prints)});
    paper.Mode(NormalPrint);
}

// Head must come first, as it starts the paper, and Foot last, as it feeds and cuts. The reason
// and signature line of a refund go between the people and the signatures.
void Document_Print(PaperText& paper, const PrintModel& model, std::string_view signature) {
    DocumentWriter document(paper, model);
    document.Head();
    document.Rows();
    document.Payments();
    document.VatBlock();
    document.People();
    if (model.Code == DocumentCode::Refund) RefundLines(paper, model.Bill);
    document.Signatures(signature);
    document.Foot();
}

// Neither starts nor ends the paper, so that is left to the caller.
void Document_PrintBody(PaperText& paper, const PrintModel& model) {
    DocumentWriter document(paper, model);
    document.Rows();
    document.Payments();
    document.VatBlock();
}

// Starts, feeds and cuts as a whole document does, but without rows or total.
void Document_PrintHead(PaperText& paper, const PrintModel& model) {
    DocumentWriter document(paper, model);
    document.Head();
    document.Foot();
}
