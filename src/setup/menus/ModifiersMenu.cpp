/*
 * Shows the programming screen of the modifiers. Name and type are plain fields, but the one
 * stored Value appears as an amount, in thousandths or as a plain number, depending on the type.
 * The rules read the edited record whenever they are asked, so the fields follow a change of type.
 */
#include "data/records/Modifiers.h"
#include "gui/settings/TableMenu.h"
#include "setup/menus/Menus.h"

namespace {

constexpr uint16_t LastFixedModifier = 2; // "with" and "without"

class ModifiersMenu : public TableMenu<ModifierRecord> {
public:
    ModifiersMenu() : TableMenu({.Title = {Diz_Modificatori, "MODIFIER"}, .Lock = TableType::Modifiers}) {}

private:
    void Prepare(EventRecord&) override {
        const auto isFree = [this] { return Number > LastFixedModifier; };
        // Makes a condition for one type, which is captured by value because the condition
        // outlives the call.
        const auto is = [this](ModifierType type) { return [this, type] { return Edited.Type == type; }; };
        // Covers the types that the two other value fields don't, so exactly one of the three is
        // shown. They share number 5.
        const auto isPrice = [this] {
            return Edited.Type != ModifierType::Measure && Edited.Type != ModifierType::PriceLevel;
        };
        const auto types = OptionList::Rows(Diz_Tipo_Modificatori, {"Condiment", "PLU", "Weight", "Level Price"});
        Fields.AddFields(
            Diz_Modificatori,
            {
                Field::Text("Description", FIELD(R, Name)),
                Field::Flag("Amount", FIELD(R, IsAmount)).EditableIf(isFree),
                Field::Flag("Reduce Price", FIELD(R, ReducePrice)).EditableIf(isFree),
                Field::Choice("Type", FIELD(R, Type), types).EditableIf(isFree),
                Field::Amount("€ / %", FIELD(R, Value)).ShownIf(isPrice),
                Field::Thousandths("€ / %", FIELD(R, Value)).Numbered(5).ShownIf(is(ModifierType::Measure)),
                Field::Number("€ / %", FIELD(R, Value)).Numbered(5).ShownIf(is(ModifierType::PriceLevel)),
                Field::Flag("On Reporting", FIELD(R, OnReporting)).Numbered(6),
                Field::Flag("Free Price", FIELD(R, FreePrice)).Numbered(7).EditableIf([this] { return MayBeTyped(); }),
            });
    }

    bool MayBeTyped() const { return Edited.Type == ModifierType::Item && Edited.IsAmount; }
    // A stored record is put right on opening as after a change; the argument is not used.
    void Opened() override { Changed(0); }
    void Changed(uint16_t) override {
        if (!MayBeTyped()) Edited.FreePrice = 0;
    }

    // Modifiers 1 and 2 are kept, the same two whose type is locked above.
    EraseRule MayErase(uint16_t n) override {
        return n <= LastFixedModifier ? Keep("the till needs it") : EraseRule::Asks;
    }
};

} // namespace

void Modifiers_Screen(EventRecord& event) { ModifiersMenu().Run(event); }
