/*
 * Maps the till's country to a template number style; countries without a case leave the style
 * alone.
 */
#include "data/system/Region.h"

#include "core/Template.h"

void App_SetNumberStyleForCurrency(Region region) {
    switch (region) {
    case Region::Standard: return Template_SetNumberStyle(0, 2);
    case Region::England:
    case Region::Australia: return Template_SetNumberStyle(1, 2);
    default: return; // as it was
    }
}
