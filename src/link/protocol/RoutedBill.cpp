/*
 * Turns the bytes of a routed request into the bill to close and the rest of its table, and writes
 * closing data back into such bytes. Both ways find the bill at the same offset: behind a
 * handheld's order, or at the start without one.
 */
#include "link/protocol/RoutedBill.h"

#include "link/protocol/BillCommands.h"

namespace {

size_t BillAt(bool hasOrder) { return hasOrder ? Net::HandheldOrderSize : 0; }

} // namespace

std::optional<RoutedBill> RoutedBill_Of(bool hasOrder, Bytes data) {
    RoutedBill routed{};
    // Exactly two records in length means that the rest comes along; any other length is read as
    // one bill.
    if (!hasOrder && data.size() == sizeof routed.Document + sizeof routed.Rest) {
        const bool areSound = Net::TakeFrom(data, routed.Document) && Net::TakeFrom(data, routed.Rest);
        return areSound ? std::optional(routed) : std::nullopt;
    }
    if (data.size() < BillAt(hasOrder) || !Net::Unpack(data.subspan(BillAt(hasOrder)), routed.Document)) return {};
    routed.Rest = routed.Document;
    if (hasOrder && !TakeHandheldRows(data.first(BillAt(hasOrder)), routed)) return {};
    routed.Rest.CloseStamp = 0;
    return routed;
}

void RoutedBill_Stamp(bool hasOrder, Room data, const TrackHeader& document) {
    TrackHeader header;
    const Room place = data.subspan(BillAt(hasOrder), sizeof header);
    Net::Unpack(place, header);
    // The header's other fields keep what the bytes held.
    header.EntryTerminal = document.EntryTerminal;
    header.CloseStamp = document.CloseStamp;
    header.DocumentLetter = document.DocumentLetter;
    std::ranges::copy(document.ShortSignature, header.ShortSignature);
    std::ranges::copy(document.PreviousSignature, header.PreviousSignature);
    std::ranges::copy(BytesOf(header), place.begin());
}
