#include "data/records/DocumentRanges.h"
#include "data/records/Documents.h"
#include "gui/settings/TableMenu.h"
#include "setup/system/SystemMenus.h"

namespace {

class DocRangesMenu : public TableMenu<DocRangeRecord> {
public:
    DocRangesMenu() : TableMenu({.Lock = TableType::Documents, .OnlyOnServer = true}) {}

private:
    void Prepare(EventRecord&) override {
        Fields.AddFields(Dizionario,
                         {
                             Field::Text("Label", FIELD(R, Label)),
                             Field::Choice("Document", FIELD(R, Document), OptionList::Records<DocumentRecord>()),
                             Field::Choice("Track", FIELD(R, Track), OptionList::Tracks("All Track")),
                             Field::Number("Range Min", FIELD(R, RangeMin)),
                             Field::Number("Range Max", FIELD(R, RangeMax)),
                             Field::Number("Pos Uid", FIELD(R, Terminal)),
                         });
    }
};

} // namespace

void DocRange_Screen(EventRecord& event) { DocRangesMenu().Run(event); }
