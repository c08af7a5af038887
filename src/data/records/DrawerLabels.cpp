#include "data/records/DrawerLabels.h"

#include "core/file/DataFolders.h"
#include "core/file/File.h"
#include "core/sync/Sync.h"
#include "data/system/Dictionary.h"

namespace {

Lock OneUser; // screens and the server's threads share the file

Path LabelFile() { return DataFolder(DataFolders::Database) + "\\DrawerTextLabel.bin"; }

DrawerTextLabel Load(const Held&) {
    DrawerTextLabel labels{};
    const bool isGood = Record_Load(LabelFile(), labels);
    DrawerTextLabel_Set(labels, CardChargeLabel, Dict_Text({Diz_DrawerManager, "Card Charge"}));
    if (!isGood) Record_Save(LabelFile(), labels);
    return labels;
}

// Who types a reason again, perhaps since its movement failed, needs no second one.
uint8_t FindFreeLabel(const DrawerTextLabel& labels, const Stringx& text) {
    Stringx wanted = text.Mid(0, sizeof labels.Labels[0] - 1);
    wanted.Trim();
    uint8_t free = 0;
    for (uint8_t n = DrawerLabels; n >= FirstFreeLabel; n--) {
        const Stringx label = Text(labels.Labels[n - 1]);
        if (label.IsEmpty())
            free = n;
        else if (label == wanted)
            return n;
    }
    return free;
}

} // namespace

DrawerTextLabel DrawerTextLabel_Load() {
    const Held held(OneUser);
    return Load(held);
}

bool DrawerTextLabel_Change(const std::function<void(DrawerTextLabel&)>& change) {
    const Held held(OneUser);
    DrawerTextLabel labels = Load(held);
    change(labels);
    return Record_Save(LabelFile(), labels);
}

Stringx DrawerTextLabel_Get(uint8_t label) {
    if (label == GameRefundLabel) return Dict_Text({Diz_CashInOut, "Refund Game       "});
    if (label == 0 || label > DrawerLabels) return "";
    const DrawerTextLabel labels = DrawerTextLabel_Load();
    return Stringx("|s", {labels.Labels[label - 1]});
}

void DrawerTextLabel_Set(DrawerTextLabel& labels, uint8_t label, const Stringx& text) {
    if (label == 0 || label > DrawerLabels) return;
    auto& field = labels.Labels[label - 1];
    text.CopyToBuffer(field, sizeof field - 1, '\0');
}

uint8_t DrawerTextLabel_AddFreeLabel(const Stringx& text) {
    uint8_t added = 0;
    const bool isStored = DrawerTextLabel_Change([&](DrawerTextLabel& labels) {
        added = FindFreeLabel(labels, text);
        DrawerTextLabel_Set(labels, added, text);
    });
    return isStored ? added : 0;
}

bool DrawerTextLabel_ClearFreeLabels() {
    return DrawerTextLabel_Change([](DrawerTextLabel& labels) {
        for (uint8_t n = FirstFreeLabel; n <= DrawerLabels; n++) DrawerTextLabel_Set(labels, n, "");
    });
}
