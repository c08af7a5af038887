#include "handheld/protocol/HxuOrder.h"

#include <algorithm>

namespace {

// Short rows lack the upper three bytes of the printer mask. In both forms of the terminals the menu position and the
// course have changed places.
constexpr size_t ShortGapAt = 15, ShortGap = 3, PositionAt = 13, CourseAt = 19;

size_t RowSize(HxuRowForm form) { return sizeof(HxuOrderRow) - (form == HxuRowForm::Short ? ShortGap : 0); }

void Append(Buffer& buffer, Bytes bytes) { buffer.insert(buffer.end(), bytes.begin(), bytes.end()); }

Buffer ForTerminal(HxuOrderRow row, HxuRowForm form) {
    if (form != HxuRowForm::Till) row.Before = 0;
    Buffer bytes(BytesOf(row).begin(), BytesOf(row).end());
    if (form == HxuRowForm::Till) return bytes;
    const uint8_t position = bytes[PositionAt], course = bytes[CourseAt];
    bytes[PositionAt] = (position & 0xF8) | (course & 7);
    bytes[CourseAt] = (position & 7) | (course & 8) << 3 | (course & 0x70) >> 1;
    if (form == HxuRowForm::Short) bytes.erase(bytes.begin() + ShortGapAt, bytes.begin() + ShortGapAt + ShortGap);
    return bytes;
}

HxuOrderRow FromTerminal(Bytes sent, HxuRowForm form) {
    Buffer bytes(sent.begin(), sent.end());
    if (form == HxuRowForm::Short) bytes.insert(bytes.begin() + ShortGapAt, ShortGap, 0);
    if (form != HxuRowForm::Till) {
        const uint8_t course = bytes[PositionAt], position = bytes[CourseAt];
        bytes[PositionAt] = (course & 0xF8) | (position & 7);
        bytes[CourseAt] = (course & 7) | (position & 0x40) >> 3 | (position & 0x38) << 1;
    }
    HxuOrderRow row;
    std::ranges::copy(bytes, RoomOf(row).begin());
    return row;
}

} // namespace

bool HxuOrder::IsSound() const {
    const auto lacksNote = [&](const HxuOrderRow& row) { return row.Type == RowType::Info && row.Index >= NoteCount; };
    return RowCount <= JoinedRows && NoteCount <= TextRoom && std::ranges::none_of(Rows(), lacksNote);
}

HxuRowForm HxuRowForm_Of(char terminalKind) { return terminalKind == 's' ? HxuRowForm::Long : HxuRowForm::Short; }

Buffer HxuOrder_Compact(const HxuOrder& order, HxuRowForm form) {
    Buffer bytes;
    Append(bytes, BytesOf<HxuOrderHeader>(order));
    for (const HxuOrderRow& row : order.Rows()) Append(bytes, ForTerminal(row, form));
    Append(bytes, BytesOf(order.Notes).first(order.NoteCount * sizeof(ExtraRecord)));
    return bytes;
}

std::optional<HxuOrder> HxuOrder_Expand(Bytes bytes, HxuRowForm form) {
    HxuOrder order{};
    const auto take = [&](size_t count) { return std::exchange(bytes, bytes.subspan(count)).first(count); };
    if (bytes.size() < sizeof(HxuOrderHeader)) return {};
    std::ranges::copy(take(sizeof(HxuOrderHeader)), RoomOf(order).begin());
    const size_t notes = order.NoteCount * sizeof(ExtraRecord);
    if (order.RowCount > JoinedRows || notes > sizeof order.Notes) return {};
    if (bytes.size() < order.RowCount * RowSize(form) + notes) return {};
    for (int i = 0; i < order.RowCount; ++i) order.Row[i] = FromTerminal(take(RowSize(form)), form);
    std::ranges::copy(take(notes), RoomOf(order.Notes).begin());
    return order.IsSound() ? std::optional(order) : std::nullopt;
}

uint16_t HxuOrder_CloseDocument(const HxuOrder& order) {
    uint16_t document = 0;
    for (const HxuOrderRow& row : order.Rows()) document = row.Type == RowType::Document ? row.Index : document;
    return document;
}
