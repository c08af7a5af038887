/*
 * Makes the files of two customer dialogs and the list of countries. For each dialog a page is
 * read once, and both its .bin and its .bmp come from that page, so touch areas and picture agree.
 * The two .bin files differ in form: ChooserLayout fills a fixed record from elements found by
 * name, while EditorWindow writes a header followed by its zones. The makers run later, when the
 * disk is written.
 */
#include "Makers.h"

#include "customers/CustomerScreenLayout.h"
#include "gui/widgets/WindowRegistry.h"
#include "pages/Zones.h"

#include <algorithm>

static uint16_t Word(int number) { return static_cast<uint16_t>(number); }

// The values of the layout are listed in the order of the struct's members. A member moved or
// added there must be moved or added here too, since many have the same type and the compiler
// wouldn't notice.
static Buffer ChooserLayout(const Page& page, const Sources& from) {
    using Layout = CustomerScreenLayout;
    const auto called = [&](const char* name) -> const Element& {
        const auto found = std::ranges::find(page.Elements, name, &Element::Name);
        if (found == page.Elements.end()) Complain(page.Head.At, std::string("has no ") + name);
        // After a complaint the first element stands in for the missing one, so that the remaining
        // names are still checked in the same run. The page needs at least one element for this.
        return found == page.Elements.end() ? page.Elements.front() : *found;
    };
    const auto corner = [&](const char* name) {
        return Layout::Corner{Word(called(name).Place.X0), Word(called(name).Place.Y0)};
    };
    const auto area = [&](const char* name) {
        const Rect& place = called(name).Place;
        return Layout::Area{Word(place.X0), Word(place.Y0), Word(place.X1), Word(place.Y1)};
    };
    const auto number = [&](const char* name, const char* setting) {
        return Word(from.Numbers.Number(called(name), setting));
    };
    // clang-format off
    const Layout layout{
        corner("Rows"), static_cast<uint8_t>(number("Rows", "rows")), number("Rows", "names"), number("Rows", "numbers"),
        corner("Letters"), number("Letters", "step"),
        corner("Name"), corner("City"), corner("Address"), corner("Codes"), corner("Telephone1"), corner("Telephone2"),
        corner("Email"), corner("Discount"),
        area("Leave"), area("New"), area("ByTelephone"), area("Up"), area("Down"), area("LetterColumn"), area("Back"),
        area("Take"), area("Choose"), corner("Edit"), corner("Account"), area("ByName")};
    // clang-format on
    return {BytesOf(layout).begin(), BytesOf(layout).end()};
}

static Buffer EditorWindow(const Page& page, const Sources& from) {
    const std::vector<Zone> zones = Zones_Of(page, from.Numbers, from.Paint.Look);
    WindowHeader header{};
    header.Type = 'E';
    // X0 and Y0 stay 0, so X1 and Y1 are simply the size of the page.
    header.X1 = Word(page.Area.Width());
    header.Y1 = Word(page.Area.Height());
    // Room and count are equal, as the zones are all known before the header is written.
    header.ZoneCount = header.ZoneRoom = static_cast<uint16_t>(zones.size());
    header.Back = from.Paint.Look.ColourOf(page.Head.At, page.Head.Get("fields"));
    header.Ink = from.Paint.Look.ColourOf(page.Head.At, page.Head.Get("ink"));
    header.Font = static_cast<uint8_t>(NumberIn(page.Head.Get("font")).value_or(0));
    header.Visible = header.Modal = 1;
    Buffer file;
    Append(file, header);
    // The zones keep their exact edges here, whereas the keyboards' zones are widened by one on
    // each side.
    for (const Zone& zone : zones)
        Append(file, WindowZone{zone.Enabled, Swipe::Tap, 0, zone.X0, zone.Y0, zone.X1, zone.Y1, zone.Code, zone.Sub,
                                zone.Value});
    return file;
}

void Make_Dialogs(const Sources& from, FlashDisk& disk) {
    // Both functions have the same signature, which lets one loop serve both dialogs.
    for (const auto& [name, layout] : {std::pair("CustomerBkg", &ChooserLayout), {"EditCustom", &EditorWindow}}) {
        const std::string file = name;
        // The two makers share the page, and it lives until the last of them is gone.
        const auto page =
            std::make_shared<Page>(Page_Read(from.Flash / "dialogs" / (file + ".txt"), from.Flash / "parts"));
        disk.Add("Icone/" + file + ".bin", SourceText(*page),
                 [=, &from, layout = layout] { return layout(*page, from); });
        disk.Add("Icone/" + file + ".bmp", SourceText(*page),
                 [=, &from] { return Page_Paint(*page, from.Paint).Opaque(0); });
    }
    // The list is put together at once because the same text is both the source that is compared
    // and the contents of the file.
    std::string countries;
    for (const Statement& line : Source_Read(from.Flash / "countries.txt"))
        countries += line.Kind + "=" + TerminalText(line.Word(0)) + "\n";
    disk.Add("Icone/Countries.txt", countries, [=] { return Buffer(countries.begin(), countries.end()); });
}
