/*
 * Makes the skins and pictures of the cards described in cards.txt. Make_Cards goes through the
 * lines and registers a maker for each file, and the disk calls the makers later. SkinFile puts
 * the places of the texts in a binary record, and CardPicture paints the paper and its coloured
 * strip to the same size. Lines of the kind "state" are no cards themselves: they are combined
 * with the other cards to give one picture for each state.
 */
#include "Makers.h"
#include "gui/widgets/CardSkinFile.h"

namespace {

constexpr int StripHeight = 32, HeadFont = 10, Radius = 6;

// A setting that is missing or is no number counts as 0.
int NumberOf(const Statement& card, const char* setting) { return NumberIn(card.Get(setting, "0")).value_or(0); }

CardText TextOf(const Statement& card, const char* setting, int font, Colour ink) {
    CardText text{};
    // A text without a place is left out: all its fields stay 0, Shown among them. A place that
    // can't be read is a fault instead.
    if (!card.Find(setting)) return text;
    const auto places = Places_In(card.Get(setting));
    if (!places) Complain(card.At, std::string(setting) + " is no place");
    text.X = static_cast<uint16_t>(places ? places->All[0].X0 : 0);
    text.Y = static_cast<uint16_t>(places ? places->All[0].Y0 : 0);
    text.Font = static_cast<uint8_t>(font);
    text.Ink = ink;
    text.Shown = 1;
    return text;
}

Buffer SkinFile(const Statement& card, const Theme& theme) {
    const Point size = SizeIn(card);
    const int font = NumberOf(card, "font");
    const Colour light = theme.ColourOf(card.At, "white"), dark = theme.ColourOf(card.At, "inkt"),
                 quiet = theme.ColourOf(card.At, "panel");
    // Of the photo just the corner and Shown are used, so its font and ink are 0.
    const CardText rows = TextOf(card, "rows", font, dark), photo = TextOf(card, "photo", 0, 0);
    CardSkin skin{};
    skin.X1 = static_cast<uint16_t>(size.X);
    skin.Y1 = static_cast<uint16_t>(size.Y);
    skin.RowsLeft = rows.X;
    // The right end keeps about the same distance from the paper's edge as the left one. With a
    // width of 300, a margin of 4 and rows at 8 it is 300 - 4 - 8 - 2 = 286.
    skin.RowsRight = static_cast<uint16_t>(size.X - NumberOf(card, "margin") - rows.X - 2);
    skin.RowsTop = rows.Y;
    skin.RowsInk = dark;
    skin.RowsFont = rows.Font;
    skin.MostRows = static_cast<uint8_t>(NumberOf(card, "lines"));
    skin.RowHeight = static_cast<uint8_t>(NumberOf(card, "pitch"));
    skin.Number = TextOf(card, "number", HeadFont, light);
    skin.Total = TextOf(card, "total", HeadFont, light);
    skin.Seat = TextOf(card, "seat", HeadFont, light);
    skin.Date = TextOf(card, "date", font, quiet);
    skin.Time = TextOf(card, "time", font, quiet);
    skin.Waiter = TextOf(card, "waiter", font, quiet);
    skin.Document = TextOf(card, "document", font, quiet);
    skin.Customer = TextOf(card, "customer", font, quiet);
    skin.PhotoX = photo.X;
    skin.PhotoY = photo.Y;
    skin.PhotoShown = photo.Shown;
    Buffer file;
    Append(file, skin);
    return file;
}

struct Strip {
    std::string Face, Icon;
    bool AtCounter = false, Framed = false;
};

Buffer CardPicture(const Statement& card, const Strip& strip, const Theme& theme) {
    const auto colour = [&](const std::string& name) { return theme.ColourOf(card.At, name); };
    const Point size = SizeIn(card);
    const int margin = NumberOf(card, "margin");
    // The paper stops short of the right and bottom edges by the margin, where the page's colour
    // remains.
    const Rect paper{0, 0, size.X - 1 - margin, size.Y - 1 - margin};
    Canvas canvas(size.X, size.Y);
    // The paper begins below the top so that its upper corners are hidden by the strip and don't
    // show through the strip's own round corners.
    canvas.Fill({0, Radius, paper.X1, paper.Y1}, colour("paper"), Radius);
    canvas.Fill({0, 0, paper.X1, StripHeight - 1}, colour(strip.Face), Radius);
    // This square fill covers the strip's lower round corners, so just the upper two stay round.
    canvas.Fill({0, Radius, paper.X1, StripHeight - 1}, colour(strip.Face));
    if (strip.Framed) canvas.Frame(paper, colour(strip.Face), Radius, 4);
    if (!Icon_Exists(strip.Icon)) Complain(card.At, "no icon is called " + strip.Icon);
    Icon_Draw(canvas.Pen(), 8, 4, strip.Icon, 24, colour("white"));
    // The first icon ends at 8 + 24 = 32, so the second one at 38 stands 6 further on.
    if (strip.AtCounter) Icon_Draw(canvas.Pen(), 38, 4, "point_of_sale", 24, colour("white"));
    return canvas.Opaque(colour("page"));
}

} // namespace

void Make_Cards(const Sources& from, FlashDisk& disk) {
    const auto lines = Source_Read(from.Flash / "cards.txt");
    const Theme& theme = from.Paint.Look;
    for (const Statement& card : lines) {
        if (card.Kind == "state") continue;
        const auto skin = [&](const std::string& name) {
            // The maker runs after this function has returned, so it holds a copy of the card. The
            // theme is held by reference and must outlive the disk's Write.
            disk.Add("Icone/" + name + ".bin", SourceText(card), [=, &theme] { return SkinFile(card, theme); });
        };
        const auto picture = [&](const std::string& name, const Strip& strip) {
            // Face and icon come from the state's line, not the card's. They are part of the
            // source so that a change in the state makes the picture anew.
            disk.Add("Icone/" + name + ".bmp", SourceText(card) + strip.Face + strip.Icon,
                     [=, &theme] { return CardPicture(card, strip, theme); });
        };
        // The first word of a card is skipped, and each further word is a name that gets its own
        // set of files.
        for (const std::string& name : std::span(card.Words).subspan(1)) {
            if (card.Kind == "part") {
                skin(name + "_Off");
                skin(name + "_On");
                picture(name + "_Off", {"panel", "check_box_outline_blank"});
                picture(name + "_On", {"accent", "check_box", false, true});
                continue;
            }
            skin(name + "STD");
            for (const Statement& state : lines) {
                if (state.Kind != "state") continue;
                // With counter=only there is just the _B picture, with another value both, and
                // without the setting just the plain one.
                if (state.Get("counter") != "only") picture(name + state.Word(0), {state.Word(1), state.Word(2)});
                if (state.Find("counter")) picture(name + state.Word(0) + "_B", {state.Word(1), state.Word(2), true});
            }
        }
    }
}
