// The two lists of the split screen and its buttons, at the places that its key page gives them.
#pragma once

#include "gui/widgets/Button.h"
#include "sale/screen/OrderView.h"

#include <map>

class TableSplit;
struct EventRecord;
struct TrackRecord;

namespace SplitCode { // what the lists tell
enum : uint8_t { TableRow = 231, PartRow, TableUp, TableDown, PartUp, PartDown, TableAll, PartAll };
}
constexpr uint8_t Drinks = 0, Food = 1; // categories of item groups

struct SplitLook {
    uint16_t Portions = 0;
    bool HasNumber = false; // one is typed
    int32_t LastChange = 0; // of the part before this one
    bool IsPaid = false;    // that part: its guest reads his change until the next one begins
};

class SplitFurniture {
public:
    void Draw(EventRecord&, const TrackRecord&); // all that stays while its guests pay
    void Show(TableSplit&, const SplitLook&);
    uint16_t DocumentOf(uint16_t button) const; // 0: it is no document's

    OrderView Left{ViewUse::Split}, Right{ViewUse::Split};

private:
    void TableScreen_CreateDocumentButtons(const KeypadLayoutRecord&, const TrackRecord&);
    void CreateButtons(const KeypadLayoutRecord&);
    void Want(uint16_t button, bool shown);

    std::map<uint16_t, CButton> Buttons; // by the number of their key
    std::vector<uint16_t> Documents;
    CTextField Number, Change;
    bool HasCategories = false; // of groups; where nobody has chosen any, all would be drinks
};
