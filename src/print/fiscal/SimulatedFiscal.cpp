#include "print/fiscal/SimulatedFiscal.h"
#include "core/Checksum.h"
#include "platform/Paths.h"

#include <filesystem>
#include <fstream>

namespace {

constexpr std::string_view Loses = "loses ";

std::string FirstLine(const std::string& file) {
    std::ifstream stream(file);
    std::string line;
    std::getline(stream, line);
    return line;
}

// The number that the next receipt or invoice will have.
uint32_t Counted(const std::string& file, std::string_view wanted) {
    std::ifstream stream(file);
    uint32_t next = 1;
    bool isOpen = false;
    for (std::string line; std::getline(stream, line);) {
        if (line.starts_with(std::string(wanted) + "S ")) {
            next = static_cast<uint32_t>(std::stoul(line.substr(wanted.size() + 2)));
        } else if (line.starts_with("RECEIPT") || line.starts_with("INVOICE") || line == "TEXT") {
            isOpen = line.starts_with(wanted);
        } else if (line == "END") {
            next += std::exchange(isOpen, false);
        }
    }
    return next;
}

} // namespace

SimulatedFiscal::SimulatedFiscal(const std::string& file) : File(Root_Folder() + "/host/devices/" + file) {
    std::error_code ignored;
    std::filesystem::create_directories(std::filesystem::path(File).parent_path(), ignored);
}

PrinterState SimulatedFiscal::Status(int) {
    const std::string state = FirstLine(File + ".state");
    if (state == "closure due") return PrinterState::ClosureDue;
    return state.empty() || state == "ready" || state.starts_with(Loses) ? PrinterState::Ready : PrinterState::NoAnswer;
}

PrinterState SimulatedFiscal::Note(const std::string& line) {
    const PrinterState state = Status(0);
    if (state != PrinterState::Ready) return state;
    std::ofstream stream(File, std::ios::app);
    if (!(stream << line << '\n')) return PrinterState::LineLost;
    if (FirstLine(File + ".state") != std::string(Loses) + line) return PrinterState::Ready;
    std::filesystem::remove(File + ".state");
    return PrinterState::NoAnswer;
}

std::string SimulatedFiscal::Text(const FiscalSale& row) {
    return std::string(row.Text) + " x" + std::to_string(row.Quantity) + " = " + std::to_string(row.Amount) + " vat " +
           std::to_string(row.VatCode);
}

PrinterState SimulatedFiscal::Pay(std::string_view name, int32_t amount, bool cash) {
    return Note((cash ? "CASH " : "PAY ") + std::string(name) + " " + std::to_string(amount));
}

PrinterState SimulatedFiscal::EndReceipt(uint32_t& number) {
    number = Counted(File, "RECEIPT");
    return Note("END");
}

PrinterState SimulatedFiscal::ReadReceiptNumber(uint32_t& number) {
    number = Counted(File, "RECEIPT");
    return Status(0);
}

PrinterState SimulatedFiscal::ReadInvoiceNumber(uint32_t& number) {
    number = Counted(File, "INVOICE");
    return Status(0);
}

PrinterState SimulatedFiscal::SetHeader(std::span<const std::string> lines) {
    for (const std::string& line : lines) {
        const PrinterState state = Note("HEADER " + line);
        if (state != PrinterState::Ready) return state;
    }
    return PrinterState::Ready;
}

PrinterState SimulatedFiscal::DailyClosure() {
    std::error_code ignored;
    if (Status(0) == PrinterState::ClosureDue) std::filesystem::remove(File + ".state", ignored);
    return Note("CLOSURE");
}

PrinterState SimulatedFiscal::Display(std::string_view a, std::string_view b) {
    return Note("DISPLAY " + std::string(a) + " / " + std::string(b));
}

PrinterState SimulatedFiscal::Sign(std::string_view document, std::string& signature) {
    Sha1 digest;
    digest.Update({reinterpret_cast<const uint8_t*>(document.data()), document.size()});
    signature = digest.HexDigest();
    return Note("SIGN " + signature);
}
