// Which rows of a bill a handheld sees, and which of them the rows of its order stand for.
#pragma once

#include "handheld/protocol/HxuOrder.h"

// A row with those that go where it goes.
struct RowRun {
    int First, End;
};
std::vector<RowRun> RunsOf(const TrackRecord&);
bool FollowsInOrder(const HxuOrderRow&); // it belongs to the row before it

// How many of equal pairs so many pieces of their dishes are. Where one has an extra, its dish is a row of its own.
int PairsOf(const TrackRecord&, int row, const std::function<int(int dish)>& pieces);

std::vector<uint8_t> ShownRows(const TrackRecord&);             // the row of the bill behind each row of its order
std::optional<HxuOrder> HxuOrder_FromTrack(const TrackRecord&); // nothing: too many rows

struct RowMatches {
    std::array<const HxuOrderRow*, RowRoom> OfBillRow{}; // null: the order doesn't name it
    std::array<bool, RowRoom> IsShown{};
    std::array<bool, JoinedRows> IsOnBill{}; // by the row of the order
};
RowMatches MatchRows(const HxuOrder&, const TrackRecord&, bool (*mayBeOnBill)(const HxuOrderRow&));

// Nothing has come to the bill, or left it, since the terminal got it.
bool HxuOrder_KnowsAll(const HxuOrder&, const TrackRecord&);

// So many of its pieces leave, with their share of every price. No cent is lost.
std::vector<TrackRow> CutPieces(std::span<TrackRow> run, uint16_t pieces);
