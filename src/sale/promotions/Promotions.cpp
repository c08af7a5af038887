#include "sale/promotions/Promotions.h"

#include "data/bill/RowUpkeep.h"
#include "sale/bill/TrackTotals.h"
#include "sale/promotions/HintDialog.h"
#include "sale/promotions/PromotionEngine.h"

bool Promotions_RunAutomatic(Sale& sale) {
    Track_DropPromotionRows(sale.Bill);
    PromotionEngine engine(sale.Bill);
    engine.EvaluateAuto();
    engine.Apply(sale.Bill);
    Track_Recompute(sale.Bill);
    return engine.Offers.empty() || PromotionHintDialog_Run(sale.Event, engine.Offers);
}

void Promotions_RunChosen(Sale& sale, uint16_t promotion) {
    PromotionEngine engine(sale.Bill);
    engine.EvaluateKey(promotion);
    engine.Apply(sale.Bill);
}
