/*
 * Decides whether a document may go out as an electronic invoice by checks in a fixed order, the
 * first that settles it giving the state; a client till leaves the last one to its server, another
 * till looks into its own number file.
 */
#include "net/client/EInvoice.h"

#include "core/DateTime.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "data/accounts/CustomerExchange.h"
#include "data/records/Customers.h"
#include "data/records/Documents.h"
#include "data/system/Role.h"
#include "link/Requests.h"

std::optional<uint32_t> EInvoice_NextNumber() {
    // Packed, so that Last is read from byte 1 of a 32-byte record; with padding it would be taken
    // from byte 4.
    struct [[gnu::packed]] {
        uint8_t Year;
        uint32_t Last;
        uint8_t Unread[27];
    } progressive{};
    const Buffer file = File_Read(DataFolder(DataFolders::Journal) + "\\FatturaElettronica\\FatturaElettronica.prog")
                            .value_or(Buffer());
    Bytes bytes = file;
    return Net::TakeFrom(bytes, progressive) ? std::optional(progressive.Last + 1) : std::nullopt;
}

EInvoiceState EInvoice_Check(uint16_t type, uint16_t number) {
    constexpr uint32_t firstDay = 190101;
    if (Date_TodayYYMMDD() < firstDay) return EInvoiceState::TooEarly;
    CDocumentCursor document;
    if (!document.Read(type)) return EInvoiceState::BadData;
    if (!Document_IsInvoiceForm(document.Record)) return EInvoiceState::Ready;
    CCustomerCursor customer;
    if (!customer.Read(number) || Customer_CheckEInvoiceData(customer.Record)) return EInvoiceState::BadData;
    if (Till_IsClient()) return static_cast<EInvoiceState>(PosLink_EInvoiceCheck(number, type));
    // An absent number compares as less than 0 and gives NoNumber; a last number of 41 makes 42,
    // thus Ready.
    return EInvoice_NextNumber() > 0u ? EInvoiceState::Ready : EInvoiceState::NoNumber;
}
