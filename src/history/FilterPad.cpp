#include "history/FilterPad.h"

#include "data/system/Dictionary.h"
#include "gui/screen/Ask.h"
#include "gui/screen/Modal.h"
#include "gui/screen/Screen.h"
#include "zones/Codes.h"
#include "zones/Screens.h"

namespace {

Stringx NameOfKinds(DocumentKinds kinds) {
    constexpr const char* names[] = {"View All",  "Paid Bills", "Not Paid Bills", "Table Track", "Counter",
                                     "Cash Paid", "Self Offer", "Offer",          "Documents",   "Table Uid"};
    return Word(names[static_cast<size_t>(kinds)]);
}

class FilterPad : public Popup<std::optional<DocumentKinds>> {
public:
    FilterPad() { Screen_LoadLayout(Event, Screens::DocumentFilter); }

private:
    void On(EventRecord& event) override {
        if (event.Code == ZoneCode::Back) Close(std::nullopt);
        if (event.Code == ZoneCode::Choose)
            Close(static_cast<DocumentKinds>(std::min<int>(event.Arg, static_cast<int>(DocumentKinds::Table))));
    }
};

} // namespace

void DocFilterPad_Run(DocumentFilter& filter) {
    const auto kinds = FilterPad().Run();
    if (!kinds) return;
    const auto number = *kinds >= DocumentKinds::Number ? AskNumber(NameOfKinds(*kinds).CStr(), 1, 999'999'999) : 0;
    if (!number) return;
    filter.Kinds = *kinds;
    filter.Number = static_cast<uint32_t>(*number);
}

Stringx DocumentFilter_Label(const DocumentFilter& filter) {
    return filter.Number ? Stringx("|t |l", {NameOfKinds(filter.Kinds), filter.Number}) : NameOfKinds(filter.Kinds);
}
