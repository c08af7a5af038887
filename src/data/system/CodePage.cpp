#include "data/system/CodePage.h"

#include "data/system/SetupRecord.h"

const char* Shop_CodePage() {
    switch (Setup().Country) {
    case Region::GreekRetail:
    case Region::GreekRestaurant: return "CP1253";
    case Region::Russia: return "CP1251";
    default: return "CP1252";
    }
}
