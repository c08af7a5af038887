#include "setup/books/BookMenus.h"
#include "data/system/Alarms.h"
#include "data/system/SetupEdit.h"
#include "fiscal/rows/AuditTrail.h"
#include "fiscal/support/SupportKeys.h"
#include "gui/settings/FieldPanel.h"
#include "gui/settings/SettingsMessages.h"
#include "gui/settings/SettingsScreen.h"
#include "gui/widgets/ButtonSet.h"
#include "journal/store/Maintenance.h"
#include "platform/BoardTraits.h"
#include "reports/stats/TrainingData.h"
#include "zones/JournalSettingsZones.h"

namespace {

constexpr Msg NeedsMedium{9, "Failure!!_Need USB Disk", 11}, NoJournal{9, "Impossible to create |t", 104};

bool ConfirmErasing(const char* what) {
    return Confirm(SettingsSay::EraseAll, {Word(what)}) && Confirm(SettingsSay::AreYouSure);
}

class JournalMenu : public BlockMenu {
public:
    JournalMenu() : BlockMenu(RoomOf(Times)) {}

private:
    using S = SetupRecord;
    static constexpr int DailyTimes = 4;

    void Prepare(EventRecord&) override;
    void AddTime(int);
    void KeepTimesRising();
    void OnButton(EventRecord&, uint16_t) override;
    void Leave(EventRecord&) override;
    bool IsKind(JournalType kind) { return Settings->JournalKind == kind; }

    struct [[gnu::packed]] TimesOfDay {
        uint8_t Count;
        Any<uint16_t> At[DailyTimes];
    } Times{};
    SetupEdit Settings;
    ZoneButton Erase;
};

void JournalMenu::Prepare(EventRecord&) {
    const S& now = Setup();
    for (const uint16_t time :
         {+now.JournalExportTime1, +now.JournalExportTime2, +now.JournalExportTime3, +now.JournalExportTime4}) {
        if (time == NoExportTime || (Times.Count != 0 && time <= Times.At[Times.Count - 1])) break;
        Times.At[Times.Count++] = time;
    }

    const auto kind = [](JournalType type, const char* name) {
        return Option{static_cast<uint32_t>(type), Word(name)};
    };
    std::vector<Option> kinds{kind(JournalType::Main, "Kept on the till"), kind(JournalType::Variant, "Exported"),
                              kind(JournalType::Timed, "At fixed times")};
    if (!Board().Reduced) kinds.push_back(kind(JournalType::None, "No journal")); // the French model must keep one
    const auto variants = OptionList::Of({{1, Word("As text")}, {2, Word("As a copy")}});
    const auto counts = OptionList::Names(std::vector<Stringx>{"0", "1", "2", "3", "4"});
    const Room settings = Settings.AsRoom();

    Fields.AddFields(
        Dizionario,
        {
            Field::Choice("Journal", FIELD(S, JournalKind), OptionList::Of(kinds)).In(settings).OnChange([this] {
                if (Settings->JournalVariant == 0) Settings->JournalVariant = 1;
            }),
            Field::Choice("Export", FIELD(S, JournalVariant), variants).In(settings).ShownIf([this] {
                return IsKind(JournalType::Variant);
            }),
            Field::Choice("Copy to the card", FIELD(S, JournalCopy), OptionList::Rows(Dizionario, {"OFF", "ON"}))
                .In(settings)
                .ShownIf([this] { return !IsKind(JournalType::None); }),
            Field::Choice("Times a day", FIELD(TimesOfDay, Count), counts)
                .ShownIf([this] { return IsKind(JournalType::Timed); })
                .OnChange([this] { KeepTimesRising(); }),
        });
    for (int i = 0; i < DailyTimes; i++) AddTime(i);
    Erase.Place(JournalSettingsZones::Erase);
    Erase.ShowIf(Board().Reduced && NF525_GetSupportKeyOperator());
}

void JournalMenu::AddTime(int i) {
    Field time = Field::Time(Stringx("|t |i", {Word("Time"), i + 1}), FIELD_AT(TimesOfDay, At[i]));
    time.ShownIf([this, i] { return IsKind(JournalType::Timed) && i < Times.Count; });
    time.Accepts([this, i](const TypedAnswer& typed) { return i == 0 || typed.Value > Times.At[i - 1]; });
    Fields.AddField(Dizionario, time.OnChange([this] { KeepTimesRising(); }));
}

// One that isn't later than the one before moves to the next full hour; at midnight the list ends.
void JournalMenu::KeepTimesRising() {
    constexpr int hour = 100, midnight = 2400;
    for (uint8_t i = 1; i < Times.Count; i++) {
        if (Times.At[i] > Times.At[i - 1]) continue;
        Times.At[i] = static_cast<uint16_t>((Times.At[i - 1] / hour + 1) * hour % midnight);
        if (Times.At[i] == 0) Times.Count = i;
    }
}

void JournalMenu::OnButton(EventRecord&, uint16_t) {
    if (!ConfirmErasing("Journal")) return;
    NF525_AuditEvent(AuditedOn::ShopTill, AuditType::Maintenance, NoOperator, AuditCode::JournalErased);
    if (!Journal_CreateFile(Journal::Main)) Tell(NoJournal, {"GFE"});
}

void JournalMenu::Leave(EventRecord&) {
    const auto time = [this](int i) {
        return (IsKind(JournalType::Timed) && i < Times.Count ? uint16_t{Times.At[i]} : NoExportTime) & 0xFFFu;
    };
    Settings->JournalExportTime1 = time(0);
    Settings->JournalExportTime2 = time(1);
    Settings->JournalExportTime3 = time(2);
    Settings->JournalExportTime4 = time(3);

    const bool isBack = Setup().JournalKind == JournalType::None && !IsKind(JournalType::None);
    if (isBack && ConfirmErasing("Journal") && !Journal_CreateFile(Journal::Main)) Tell(NoJournal, {"GFE"});
    if (std::ranges::equal(Settings.AsRoom(), BytesOf(Setup()))) return;
    if (!Settings.Save()) Tell(SettingsSay::Failure);
    Alarms_Replace(AlarmKind::Report);
    Journal_CheckFull();
}

class TrainingMenu : public BlockMenu {
public:
    TrainingMenu() : BlockMenu({}) {}

private:
    using S = SetupRecord;

    void Prepare(EventRecord&) override {
        const auto media = OptionList::Rows(Dizionario, {"NONE", "USB disk", "Storage card", "Flash disk"});
        const auto hasMedium = [this] { return Settings->TrainingDevice != TrainingMedium::None; };
        Fields.Record = Settings.AsRoom();
        Fields.AddFields(Dizionario,
                         {
                             Field::Choice("Training data on", FIELD(S, TrainingDevice), media)
                                 .EditableIf([] { return !Board().Reduced; })
                                 .OnChange([=, this] {
                                     if (!hasMedium())
                                         Settings->TrainingJournal = Settings->TrainingStatistics =
                                             Settings->TrainingFilesRequired = 0;
                                 }),
                             Field::Flag("Journal", FIELD(S, TrainingJournal)).EditableIf(hasMedium),
                             Field::Flag("Training Report", FIELD(S, TrainingStatistics)).EditableIf(hasMedium),
                             Field::Flag("Files are required", FIELD(S, TrainingFilesRequired)).EditableIf(hasMedium),
                         });
    }

    void Leave(EventRecord&) override {
        if (std::ranges::equal(Settings.AsRoom(), BytesOf(Setup()))) return;
        const bool begins = Settings->TrainingJournal && !Setup().TrainingJournal;
        if (!Settings.Save()) return Tell(SettingsSay::Failure);
        if (!TrainingData_Prepare()) {
            if (Setup().TrainingDevice != TrainingMedium::None) Tell(NeedsMedium);
            return;
        }
        if (begins && !Journal_IsEmpty(Journal::Training) && Confirm(SettingsSay::EraseAll, {Word("Training Report")}))
            Journal_CreateFile(Journal::Training);
        Journal_CheckFull();
    }

    SetupEdit Settings;
};

} // namespace

void JournalSettings_Screen(EventRecord& event) { JournalMenu().Run(event); }
void TrainingData_Screen(EventRecord& event) { TrainingMenu().Run(event); }
