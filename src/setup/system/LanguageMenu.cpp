#include "core/file/DataFolders.h"
#include "core/file/FileSystem.h"
#include "data/records/Customers.h"
#include "data/store/ImportFile.h"
#include "data/system/CodePage.h"
#include "data/system/Role.h"
#include "data/system/SetupEdit.h"
#include "data/system/SystemData.h"
#include "gui/settings/SettingsScreen.h"
#include "platform/BoardTraits.h"
#include "setup/Hooks.h"
#include "setup/system/SystemMenus.h"

namespace {

class LanguageMenu : public BlockMenu {
public:
    LanguageMenu() : BlockMenu({}) {}

private:
    void Prepare(EventRecord& event) override {
        const auto isFullModel = [] { return !Board().Reduced; };
        const auto countries =
            OptionList::Rows(Diz_SystemSetting, {"STANDARD", "GREEK-RETAIL", "GREEK-RESTAURANT", "RUSSIA", "ENGLAND",
                                                 "FRANCE", "AUSTRALIA", "PORTUGAL", "SPAIN", "SVERIGE"});
        std::vector<Stringx> languages;
        for (uint8_t i = 0; i < static_cast<uint8_t>(UiLanguage::Count); i++)
            languages.push_back(Dict_Language(i).Shown);
        Fields.Record = Settings.AsRoom();
        Fields.AddFields(Diz_SystemSetting,
                         {
                             Field::Choice("International Set.", FIELD(SetupRecord, Country), countries)
                                 .Numbered(28)
                                 .EditableIf(isFullModel),
                             Field::Choice("Language", FIELD(SetupRecord, Language), OptionList::Names(languages))
                                 .Numbered(37)
                                 .EditableIf(isFullModel)
                                 .OnChange([this, &event] { Install(event); }),
                         });
        if (Till_IsClient()) Fields.LockUnless(Setting_IsTillsOwn);
    }

    // The new texts are read at the next start, which also makes the key pages anew: they bear words. The launcher
    // paints the pictures before it.
    void Install(EventRecord& event) {
        const Path folder = DataFolder(DataFolders::Language);
        const LanguageName& language = Dict_Language(static_cast<uint8_t>(Settings->Language));
        if (SystemData_SetStatusBits(AllPages) &&
            File_Copy({"|t\\|t.dic", {folder, language.File}}, folder + "\\Language.dic", true))
            return Program_End(event, ProgramEnd::Restart);
        Settings->Language = Setup().Language;
        Tell(SettingsSay::Failure, {language.Shown});
    }

    void Leave(EventRecord&) override {
        const UiLanguage letters = Shop_LettersOnScreen();
        const Region country = Setup().Country;
        if (!Settings.Save()) Tell(SettingsSay::Failure);
        if (Till_IsServer() && Setup().Country != country) SystemData_NextCycle(); // money is rounded by it
        ApplySettings();
        if (Shop_LettersOnScreen() == letters) return;
        SystemData_SetStatusBits(AllPages);
        Customer_BuildIndex();
    }

    SetupEdit Settings;
};

} // namespace

void Language_Screen(EventRecord& event) { LanguageMenu().Run(event); }
