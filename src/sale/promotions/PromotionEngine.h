// Finds the pieces on a bill that meet a promotion's rule, and writes what they earn into its rows.
#pragma once

#include "data/bill/TrackRecord.h"
#include "data/promotions/GivenPromotions.h"
#include "data/promotions/PromotionRules.h"

// One piece of an item row, or all of a row that others pay, too: nobody has a whole piece of it.
struct PromotionEntry {
    enum { Free, Taken, Used, TooLate } State = Free; // taken: by the match that is being tried
    uint8_t Row = 0;
    uint16_t Item = 0, Department = 0, Group = 0;
    uint16_t Quantity = 1;
    bool IsShare = false;
    bool IsTold = false;      // its price, by the pre-bill of his table: it still earns points
    int32_t Amount = 0;       // as its row has it
    int32_t Worth = 0;        // less what was taken off already
    int32_t LeastPrice = 0;   // amounts that were taken off: below them the guest would be given money
    uint16_t Application = 0; // in which it was used
    uint16_t Promotion = 0;
    bool Locks = false, Automatic = false;
    PromoKind Benefit = PromoKind::None;
    int32_t Value = 0;       // what is saved, the price before, or points
    uint16_t Percent = 0;    // in hundredths
    bool SharesGift = false; // it is more than one piece costs
};

class PromotionEngine {
public:
    // Its promotion rows are dropped already. Group: only for what bears it, and had more pieces before. Pieces: so
    // many of each item may earn something.
    explicit PromotionEngine(const TrackRecord&, uint8_t group = 0, std::optional<ItemPieces> pieces = {});

    enum class Gifts : uint8_t { All, Points };
    void EvaluateAuto(Gifts = Gifts::All);
    void EvaluateKey(uint16_t promotion);         // whether it is valid now or not
    bool Apply(TrackRecord&, int most = RowRoom); // false: there would be more rows, the bill is as it was

    PromotionRuleList Offers; // rules that the bill nearly meets

private:
    using Application = std::vector<PromotionEntry*>; // in the order of the bill

    PromotionRule Exhaust(PromotionRule, bool automatic); // gives it as the last, failed match has left it
    std::vector<PromotionEntry*> PiecesFor(const PromotionAction&);
    bool Match(PromotionRule&);
    bool SameItemCheck(uint32_t count);
    PromotionGift TakeOneMore(PromotionOn);
    void FreeTooCheap(size_t first);
    void ComputeBenefits();
    void JoinApplications();

    const TrackRecord& Bill;
    const std::shared_ptr<const PromotionRuleList> Rules = PromotionRules();
    std::vector<PromotionEntry> Entries;
    std::vector<std::pair<PromotionAction, Application>> Applications;
    uint8_t CardLevel = 0;
    bool CollectsPoints = false;
    const bool GivesAgain;
    bool JoinsGifts = false; // pieces that earn the same share a row
};
