/*
 * Loads two small dictionaries and checks which texts Dict_Text replaces. User.dic has the last
 * word: its Mancia wins over the Mance of Language.dic. Lines in an unknown section or before the
 * first one change nothing.
 */
#include "data/system/Dictionary.h"

#include "TestRoot.h"
#include "core/file/DataFolders.h"
#include "core/file/File.h"

#include <gtest/gtest.h>

#include <cstring>

namespace {

void Write(const Path& path, std::string_view text) {
    ASSERT_TRUE(File_Replace(path, {reinterpret_cast<const uint8_t*>(text.data()), text.size()}));
}

} // namespace

TEST(Dictionary, ReplacesOnlyWhatItKnows) {
    const TestRoot root;
    ConfigRecord config{};
    strcpy(config.Folders[static_cast<int>(DataFolders::Language)], "\\Flash Disk");
    Config_Use(config);
    Write("\\Flash Disk\\Language.dic",
          "[Dizionario]\r\nCash\tContanti\r\nSub-Total\tSub\r\nTips\tMance\r\n[None]\r\nPaid\tx\r\n"
          "[Diz_Currency]\r\nEUR\tEuros\r\n");
    Write("\\Flash Disk\\User.dic", "Cash\tno section\n[Dizionario]\nTips\tMancia\n");
    Dict_Load();
    // Padding stays as wide as it was: Sub-Total with two spaces has 11 characters, and so has Sub
    // with eight. Euros is cut to four letters.
    const struct {
        TextId Id;
        const char* Text;
    } cases[] = {
        {{Dizionario, "Cash    "}, "Contanti"},
        {{Dizionario, "Sub-Total  "}, "Sub        "},
        {{Dizionario, "Tips"}, "Mancia"},
        {{Dizionario, "Paid    "}, "Paid    "},
        {{Diz_Msg, "Cash"}, "Cash"},
        {{Diz_Currency, "EUR"}, "Euro"},
    };
    for (const auto& [id, text] : cases) EXPECT_EQ(Dict_Text(id), text);

    File_Delete("\\Flash Disk\\Language.dic");
    Dict_Load();
    EXPECT_EQ(Dict_Text({Dizionario, "Cash    "}), "Cash    ");
    // Without the folder a new load leaves no words behind for other tests.
    Config_Use({});
    Dict_Load();
}
