/*
 * Lets a function be chosen for a key of a layout draft. KeyFunction_Choose leads through three
 * steps, the command, its value and its picture, and touches the draft only after the last one
 * needed, so cancelling at any point leaves the key as it was. The values come from
 * KeyFunctions_Of, which builds them from the shop's records or from fixed numbers. Each is a
 * command with its parameter and a name.
 */
#include "setup/layouts/KeyFunctions.h"
#include "core/file/DataFolders.h"
#include "core/file/Folder.h"
#include "data/items/ItemChanges.h"
#include "data/keys/KeyPages.h"
#include "data/records/Macros.h"
#include "data/records/Marks.h"
#include "data/records/Menus.h"
#include "data/records/Promotions.h"
#include "data/system/SystemData.h"
#include "gui/lists/PickList.h"
#include "gui/screen/Screen.h"
#include "gui/settings/OptionList.h"
#include "gui/widgets/IconPicker.h"
#include "setup/layouts/LayoutDraft.h"
#include "zones/Codes.h"
#include "zones/Screens.h"

namespace {

using Functions = std::vector<KeyFunction>;

template<class R> Functions OfRecords(Command command, const RowFilter<R>& keep = {}) {
    Functions functions;
    // The record's number becomes the parameter of the command.
    for (const RecordRow& row : Records<R>(keep)) functions.push_back({{command, row.Record}, row.Name});
    return functions;
}

Functions Numbered(Command command, const char* name, uint32_t last) {
    Functions functions;
    // Counts from 1, as parameter 0 stands for no value in KeyFunctions_Of.
    for (uint32_t n = 1; n <= last; n++) functions.push_back({{command, n}, {"|t # |i", {Word(name), n}}});
    return functions;
}

Functions OfTrackKinds(Command command, uint32_t first, uint32_t step) {
    Functions functions = OfRecords<TrackSetupRecord>(command, [](uint16_t n, auto&) { return n <= TrackKinds; });
    // Turns record number n into first + (n - 1) * step. With first 0 and step 0x10000, kind 3
    // becomes 0x20000, which leaves the lower 16 bits free; with first 0xFFFF it becomes 0x2FFFF.
    for (KeyFunction& one : functions) one.Does.Parameter = first + (one.Does.Parameter - 1) * step;
    return functions;
}

// The record decides whether its key takes an amount or a percentage.
Functions OfAdjustments(Command byAmount, Command byPercent, bool discounts) {
    Functions functions;
    for (const auto& one : Table<DiscountChargeRecord>()) {
        const DiscountChargeRecord& record = one.Record;
        // Discounts take in coupons too. The surcharges leave out covers, which have a command of
        // their own.
        if (discounts ? record.IsDiscount || record.Coupon : !record.IsDiscount && !record.IsCover)
            functions.push_back({{record.IsAmount ? byAmount : byPercent, one.Number}, Text(record.Name)});
    }
    return functions;
}

// Those of one company differ only in their value.
Functions OfVouchers() {
    Functions functions;
    // Payments with a company are vouchers. The plain payments in OptionalValues are those with
    // company 0, so no record appears in both lists.
    for (const auto& one : Table<PaymentRecord>())
        if (one.Record.Company)
            functions.push_back({{Command::MealVoucher, one.Number}, {"|t |9E", {one.Name, +one.Record.Price}}});
    return functions;
}

Functions OfCourses() {
    // Parameters 1 to 13 are the courses themselves; the other three are special actions in the
    // same command, outside that range.
    constexpr uint32_t courses = 13, now = 14, go = 0xFFFE, extra = 0xFFFF;
    constexpr Command command = Command::CourseLevel;
    Functions functions = Numbered(command, "LEVEL COURSE", courses);
    // The order on screen is go, extra, courses 1 to 13 and then DO NOW.
    functions.insert(functions.begin(),
                     {{{command, go}, Word("Go Level Course")}, {{command, extra}, Word("Extra Level Course")}});
    functions.push_back({{command, now}, Word("DO NOW")});
    return functions;
}

// For commands that also work without a value: the till asks for it then. Nothing: this is none of them.
std::optional<Functions> OptionalValues(Command command) {
    using enum Command;
    switch (command) {
    case Item: return OfRecords<PluRecord>(Item, [](uint16_t, auto& r) { return PluList_IsItem(r); });
    case Operator:
        // Strictly below the capacity, so the last record of the table is not offered.
        return OfRecords<WaiterRecord>(Operator, [](uint16_t n, auto&) { return n < Table_Capacity<WaiterRecord>(); });
    case Payment: return OfRecords<PaymentRecord>(Payment, [](uint16_t, auto& r) { return r.Company == 0; });
    case MealVoucher: return OfVouchers();
    case Modifier: return OfRecords<ModifierRecord>(Modifier);
    case CookingInstruction: return OfRecords<CookRecord>(CookingInstruction);
    case Macro: return OfRecords<MacroRecord>(Macro);
    case FixedDiscount: return OfAdjustments(FixedDiscount, PercentDiscount, true);
    case FixedSurcharge: return OfAdjustments(FixedSurcharge, PercentSurcharge, false);
    case Covers: return OfRecords<DiscountChargeRecord>(Covers, [](uint16_t, auto& r) { return r.IsCover != 0; });
    case Drawer: return Numbered(Drawer, "DK", 2);
    case GroupPage: return OfRecords<GroupRecord>(GroupPage);
    case PriceList: return Numbered(PriceList, "PRICE LIST", SupplementLevel);
    case CourseLevel: return OfCourses();
    case MenuSet: return OfRecords<MenuRecord>(MenuSet, [](uint16_t, auto& r) { return r.Enabled != 0; });
    default: return {};
    }
}

Functions Links() {
    // One command serves two kinds of target: choices by track kind, numbered from FirstChoice +
    // 1, and functional areas under their own layout number.
    Functions links = OfTrackKinds(Command::LinkPage, KeyPage::FirstChoice + 1, 1);
    for (const KeypadSummary& summary : Keypad_Summaries()) {
        KeypadLayoutRecord page;
        if (summary.Kind == PageKind::FunctionalArea && Keypad_Read(page, summary.Number))
            links.push_back({{Command::LinkPage, summary.Number}, Text(page.Name)});
    }
    return links;
}

class CommandPage : public Popup<uint16_t> {
public:
    CommandPage() { Screen_LoadLayout(Event, Screens::KeyFunctions); }

private:
    void On(EventRecord& event) override {
        // The number of the pressed key is the command or shortcut itself. Back closes with 0,
        // which KeyFunction_Choose takes as cancelled.
        if (event.Code == ZoneCode::Choose) Close(event.KeyId);
        if (event.Code == ZoneCode::Back) Close(0);
    }
};

std::optional<KeyFunction> ChooseValue(const Functions& functions) {
    // A single possibility is taken without showing a list, which is what happens for commands
    // that have no values.
    if (functions.size() == 1) return functions.front();
    std::vector<Stringx> names;
    for (const KeyFunction& one : functions) names.push_back(one.Name.IsEmpty() ? Word("No value") : one.Name);
    // The title comes from the first entry, hence the guard for an empty list.
    const auto chosen = PickList(names, {functions.empty() ? Stringx("") : Command_Name(functions[0].Does.Code)});
    return chosen ? std::optional(functions[static_cast<size_t>(*chosen)]) : std::nullopt;
}

} // namespace

std::vector<KeyFunction> KeyFunctions_Of(uint16_t number) {
    constexpr uint32_t asks = 0xFFFF, highHalf = 0x10000;
    // AskOperatorKey is the one shortcut that goes on to the general path, there as the Operator
    // command. The others are answered in the switch below, as their numbers are no commands.
    const auto command = number == AskOperatorKey ? Command::Operator : static_cast<Command>(number);
    switch (number) {
    case SingleItemKey: return {{{Command::Flag, 1}, ""}};
    case SecondFlagKey: return {{{Command::Flag, 2}, ""}};
    case SecondInfoKey: return {{{Command::ItemInfo, 2}, ""}};
    case TrackListKey: return OfTrackKinds(Command::Track, asks, highHalf);
    }
    // These commands get no entry without a value, so their list can be empty if the shop has no
    // such records.
    switch (command) {
    case Command::Document: return OfRecords<DocumentRecord>(command);
    case Command::Promotion: return OfRecords<PromotionRecord>(command);
    case Command::Track: return OfTrackKinds(command, 0, highHalf);
    case Command::LinkPage: return Links();
    case Command::KitchenReprint:
        return {{{command, 0}, Word("Order")}, {{command, 1}, Command_Name(Command::Document)}};
    default: break;
    }
    Functions functions = OptionalValues(command).value_or(Functions{});
    // Puts the choice without a value first, with parameter 0, or 0xFFFF if the operator is to be
    // asked for. A command unknown to OptionalValues ends up with this entry alone.
    functions.insert(functions.begin(), {{command, number == AskOperatorKey ? asks : 0}, ""});
    return functions;
}

void KeyFunction_Choose(LayoutDraft& draft, uint8_t key) {
    constexpr int keepsPicture = 998, onlyCaption = 999;
    const uint16_t command = CommandPage().Run();
    const auto function = command ? ChooseValue(KeyFunctions_Of(command)) : std::nullopt;
    if (!function) return;
    // A shared key gets its function at once; the picture step is skipped and its face stays as it
    // is.
    if (draft.IsShared(key)) return draft.SetFunction(key, function->Does);

    // The first two entries have fixed meanings that the end of this method relies on: index 0
    // leaves the face alone and 1 paints the caption only. Pictures found for the command start at
    // index 2.
    std::vector<Path> pictures{FunctionPicture_File(0, keepsPicture), FunctionPicture_File(0, onlyCaption)};
    const Path pattern("|s\\Function\\|3#\\*_Func.bmp",
                       {DataFolder(DataFolders::Icons), static_cast<int>(function->Does.Code)});
    for (const FolderEntry& file : Folder_Entries(pattern, Look::Files)) pictures.push_back(file.Full());
    const auto chosen = IconPicker_Run(pictures);
    if (!chosen) return;

    // Set only now, after the last question, so that cancelling the picture also drops the
    // function.
    draft.SetFunction(key, function->Does);
    const Stringx caption =
        function->Name.IsEmpty() ? Stringx("|m", {Command_Name(function->Does.Code)}) : function->Name;
    // Index 1 passes an empty path, which stands for a caption without a picture.
    if (*chosen > 0) draft.PaintFace(key, caption, *chosen > 1 ? pictures[*chosen] : Path());
}
