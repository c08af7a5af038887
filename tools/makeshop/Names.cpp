/*
 * Brings the names in a shop's records into the chosen language by way of English. The word lists
 * beside the shop fill two maps, one towards English and one away from it, and a field's text
 * passes through both. Text that neither map knows stays as it is. The writes lie between the
 * opening of a batch and its commit, whose result the caller gets.
 */
#include "Fields.h"
#include "Shop.h"

#include "core/store/PageStore.h"
#include "data/items/PluRecord.h"
#include "data/records/Cooks.h"
#include "data/records/Discounts.h"
#include "data/records/Documents.h"
#include "data/records/Groups.h"
#include "data/records/Lists.h"
#include "data/records/Menus.h"
#include "data/records/Modifiers.h"
#include "data/records/Payments.h"
#include "data/records/Printers.h"
#include "data/records/Texts.h"
#include "data/records/TrackSetups.h"
#include "data/records/Waiters.h"

#include <map>

namespace {

// The names of a new shop in all languages. What the owner has written himself stays.
class ShopNames {
public:
    // A line's kind is the English name and its first word the translation. Both files are read
    // whatever is chosen, since records may still bear names of the language before.
    ShopNames(const std::filesystem::path& shop, UiLanguage chosen) {
        for (const auto& [language, file] :
             {std::pair{UiLanguage::French, "French.txt"}, {UiLanguage::Italian, "Italian.txt"}}) {
            for (const Statement& line : Source_Read(shop / file)) {
                const std::string english = TerminalText(line.Kind), other = TerminalText(line.Word(0));
                // A translation shared by two English names would have no clear way back; the
                // first one read stays.
                if (!English.emplace(other, english).second && English[other] != english)
                    Complain(line.At, other + " stands for two names");
                if (language == chosen) Chosen[english] = other;
            }
        }
    }

    // With Italian chosen, a French name leads to its English one and that to the Italian. An
    // English name isn't in the first map and goes to the second as it is. With English chosen,
    // Chosen stays empty and the English name is the result. False means that nothing changed and
    // no write is needed.
    template<size_t K> bool Put(char (&field)[K]) const {
        const std::string now(Text(field).View());
        const auto known = English.find(now);
        const std::string& english = known == English.end() ? now : known->second;
        const auto found = Chosen.find(english);
        const std::string& wanted = found == Chosen.end() ? english : found->second;
        if (wanted == now) return false;
        Stringx(wanted).CopyTo(field, '\0');
        return true;
    }

    // Each field in all records of its table
    template<class... Fields> void PutInTables(Fields... names) const { (PutInTable(names), ...); }

private:
    template<class R, size_t K> void PutInTable(char (R::*name)[K]) const {
        for (uint16_t n = 1; n <= Table_Capacity<R>(); n++) {
            R record;
            if (Table_Read(n, record) && Put(record.*name)) Table_Write(n, record);
        }
    }

    std::map<std::string, std::string> English, Chosen; // by the name in another language; by the English one
};

} // namespace

bool Shop_Rename(const std::filesystem::path& shop, UiLanguage chosen, bool isDemo) {
    const ShopNames names(shop, chosen);
    StoreBatch batch;
    names.PutInTables(&GroupRecord::Name, &PaymentRecord::Name, &DocumentRecord::Name, &DocumentRecord::Title,
                      &ModifierRecord::Name, &DiscountChargeRecord::Name, &MenuRecord::Name, &TrackSetupRecord::Name,
                      &PrinterRecord::Name, &WaiterRecord::Name);
    if (isDemo)
        names.PutInTables(&PluRecord::Description, &CategoryRecord::Name, &HeaderFooterRecord::Text, &CookRecord::Text,
                          &RefundReasonRecord::Text, &ListRecord::Name);
    for (uint16_t n = 1; n <= Table_Capacity<TextRowsRecord>(); n++) { // what receipts call a share
        TextRowsRecord texts;
        if (Table_Read(n, texts) && names.Put(texts.Lines[0])) Table_Write(n, texts);
    }
    RoomNameTable rooms;
    if (Table_Read(1, rooms)) {
        bool isNew = false;
        // With || instead of |= the rooms after the first changed name would be skipped.
        for (auto& name : rooms.Names) isNew |= names.Put(name);
        if (isNew) Table_Write(1, rooms);
    }
    return batch.Commit();
}
