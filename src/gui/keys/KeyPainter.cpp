/*
 * Paints the keys of a keypad page from pictures, photos, captions and prices. Drawing a page
 * loads its picture set, then sends each key by its command to the group, item or department
 * branch. Items and departments are first gathered from their records into one common look, which
 * a single routine paints; groups are drawn directly. The painter keeps the picture set and the
 * current style as state, so a key drawn by itself relies on a set loaded before. The paint rules
 * decide whether photos appear and how live drawing differs.
 */
#include "gui/keys/KeyPainter.h"

#include "core/Colours.h"
#include "core/file/DataFolders.h"
#include "data/items/DeptCursor.h"
#include "data/records/Groups.h"
#include "data/system/SetupRecord.h"
#include "data/system/SystemData.h"
#include "gui/draw/Display.h"
#include "gui/draw/DrawText.h"
#include "zones/Theme.h"

// All that a face needs, so that painting reads no records. An empty price means that none is
// drawn.
struct KeyLook {
    Rect Place;
    Stringx Caption;
    uint16_t Photo = 0; // number of its file
    uint8_t Shows = 0;  // 0 the caption, 1 the photo, 2 both, 3 the caption
    uint8_t Style = 0, Variant = 0;
    uint8_t ColourIndex = 0;
    bool IsDepartment = false, IsDisabled = false;
    std::optional<int32_t> Price = {};
};

namespace {

constexpr uint8_t OnlyPhoto = 1, PhotoAndCaption = 2;
constexpr FontSpec CaptionFont = 13;
constexpr Colour White = 0xFFFFFF;

Colour CaptionColour(uint8_t keyColour) {
    constexpr uint8_t yellow = 6, white = 1, black = 2;
    return Color_FromIndex(keyColour == yellow ? black : white);
}

// Edges of keys are shared: the right and lower ones belong to the neighbours.
Rect Inner(const Rect& key) { return {key.X0, key.Y0, key.X1 - 1, key.Y1 - 1}; }

// A line that is wider than its key gets smaller before it loses its last letters.
FontSpec FontFor(std::string_view name, const Rect& box) {
    constexpr int usualSize = 19;
    const Font usual(CaptionFont);
    // Only a box with room for two lines lets the name break. With a font 20 high, a box of 40
    // splits it at the first blank and the wider part decides; a box of 39 measures the whole
    // name.
    const bool hasTwoLines = box.Height() >= 2 * usual.Height();
    const size_t blank = hasTwoLines ? name.find(' ') : name.npos;
    const std::string_view first = name.substr(0, blank), second = name.substr(blank + 1); // no blank: each is all
    const std::string_view line = usual.Width(first) < usual.Width(second) ? second : first;
    if (usual.Width(line) <= box.Width()) return CaptionFont;
    return {Face::Impact, FitSize(line, Face::Impact, 400, box.Width(), box.Height(), usualSize)};
}

// A name that would touch the edges of the picture stands better in two lines.
Rect BesideEdges(const Rect& key) {
    constexpr int margin = 4;
    return {key.X0 + margin, key.Y0, key.X1 - 1 - margin, key.Y1 - 1};
}

std::optional<int32_t> PriceOnKey(const PluRecord& item) {
    // An item that can't be sold shows no price, whatever the setup says.
    if (!Setup().ShowPluPrice || item.Disabled) return {};
    return item.Prices[SystemData.PriceLevel];
}

std::optional<KeyLook> LookOfItem(const KeypadLayoutRecord& page, const KeypadKey& key, const PaintRules& rules) {
    CPluCursor item;
    // Number 0, an unknown item or priority 0 gives no look, and the key stays unpainted.
    if (!key.LowValue() || !item.Read(key.LowValue()) || item.Record.Priority == 0) return {};
    CDeptCursor department;
    department.Read(item.Record.DeptIndex);
    uint8_t style = department.Record.DeptKeyStyles[page.Menu];
    // Live, the favourites page takes its style from the group, so its keys look alike whatever
    // departments the items belong to. The colour still comes from the department.
    if (CGroupCursor favourites; rules.Live && page.GroupNo == FavouritesGroup && favourites.Read(FavouritesGroup))
        style = favourites.Record.KeyStyles[page.Menu];
    return KeyLook{.Place = key.Place,
                   .Caption = item.Name,
                   .Photo = item.Number,
                   .Shows = static_cast<uint8_t>(item.Record.KeyLook),
                   .Style = style,
                   .Variant = key.Style,
                   .ColourIndex = department.Record.DeptKeyColours[page.Menu],
                   .IsDisabled = item.Record.Disabled != 0,
                   .Price = PriceOnKey(item.Record)};
}

std::optional<KeyLook> LookOfDepartment(const KeypadLayoutRecord& page, const KeypadKey& key) {
    CDeptCursor department;
    if (!key.On || !key.HighValue() || !department.Read(key.HighValue())) return {};
    CGroupCursor group;
    group.Read(department.Record.GroupIndex);
    // Style and variant come from the group, so that all departments of a group match; the colour
    // is the department's own.
    return KeyLook{.Place = key.Place,
                   .Caption = department.Name,
                   .Photo = department.Number,
                   .Shows = static_cast<uint8_t>(department.Record.KeyLook),
                   .Style = group.Record.KeyStyles[page.Menu],
                   .Variant = group.Record.BackColours[page.Menu],
                   .ColourIndex = department.Record.DeptKeyColours[page.Menu],
                   .IsDepartment = true};
}

// A photo stands where the style wants it, else in the middle below the upper edge.
void DrawPhoto(int layer, const KeyLook& key, const std::optional<KeyGeometry>& places, const PaintRules& rules) {
    const CImage photo(Path("|s\\PLU|5#.bmp", {DataFolder(DataFolders::Items), key.Photo}));
    if (!photo) return;
    const int width = key.Place.X1 - key.Place.X0, height = key.Place.Y1 - key.Place.Y0;
    const int beside = width - photo.Width();
    if (places) {
        const KeyArea& area = places->Photo;
        // Live, a photo narrower than the key is centred on it: 80 on a key of 120 starts at 20. A
        // wider one starts where the style's area does.
        const int x = rules.Live && beside > 0 ? beside / 2 : area.X0;
        App.DrawImage(layer, photo, key.Place.X0 + x, key.Place.Y0 + area.Y0,
                      {1, 1, area.X1 - area.X0, area.Y1 - area.Y0});
        return;
    }
    // Beside a caption the photo gets the upper two thirds: 60 rows of a key 90 high. What exceeds
    // the room is cut off, not scaled.
    const int room = key.Shows == OnlyPhoto ? height : height * 2 / 3;
    App.DrawImage(layer, photo, key.Place.X0 + (beside > 0 ? beside / 2 : 1), key.Place.Y0 + 2,
                  {0, 0, std::min(width, photo.Width()) - 1, std::min(room, photo.Height()) - 1});
}

void DrawCaption(int layer, const KeyLook& key, const std::optional<KeyGeometry>& places, Colour ground,
                 const PaintRules& rules) {
    TextStyle style{CaptionFont, CaptionColour(key.ColourIndex), ground, 'C', 'C'};
    Rect box = Inner(key.Place);
    if (places) {
        KeyArea area = places->Caption;
        const bool isAcross = area.Y0 < places->Photo.Y1 && places->Photo.Y1 < area.Y1;
        // A caption area that the photo's lower edge crosses begins at that edge instead: with a
        // photo down to 60, an area from 40 to 90 becomes 60 to 90.
        if (key.Shows == PhotoAndCaption && isAcross) area.Y0 = places->Photo.Y1;
        const int more = rules.Live ? 5 : 0; // live captions may stand closer to the edges
        style.Ink = key.Shows == PhotoAndCaption ? places->CaptionColour : White;
        // The right and lower bounds are inclusive, hence the 1 taken off. Live, an area from 60
        // to 90 gives rows 55 to 94 of the key.
        box = {key.Place.X0 + area.X0, key.Place.Y0 + area.Y0 - more, key.Place.X0 + area.X1 - 1,
               key.Place.Y0 + area.Y1 - 1 + more};
    }
    Stringx name = key.Caption;
    name.Trim();
    // Chosen last, since the size depends on the final box and on the name without its outer
    // blanks.
    style.Font = FontFor(name.View(), box);
    TextBox_DrawWrapped(layer, box, name.View(), style);
}

// Yellow with a black outline, so that it can be read on any picture.
void DrawPrice(int layer, const KeyLook& key) {
    constexpr struct {
        Point By;
        Colour Ink;
    } strokes[] = {{{2, -1}, 0}, {{4, -1}, 0}, {{2, 1}, 0}, {{4, 1}, 0}, {{3, 0}, Theme::Gold}};
    const int width = (key.Place.X1 - key.Place.X0) / 2, height = 20;
    // The caller has checked that there is a price.
    const Stringx price("|E", {*key.Price});
    // Four black copies lie one pixel off diagonally around the gold one. Gold must come last, or
    // the outline would cover it.
    for (const auto& [by, ink] : strokes) {
        const int x = key.Place.X0 + by.X, y = key.Place.Y0 + by.Y;
        DrawInBox(layer, {x, y, x + width - 1, y + height - 1}, price.View(),
                  {{Face::Impact, 14}, ink, NoColour, 'C', 'T'}, Breaks::Never);
    }
}

} // namespace

void KeyPainter::DrawFace(int layer, const KeyLook& key, const PaintRules& rules) {
    // Comes first: the picture, the places and the frame asked for below belong to this style.
    Style.Take(key.Style, key.Variant, key.IsDepartment);
    const Point corner{key.Place.X0, key.Place.Y0};
    const auto drawStyle = [&] {
        const int width = key.Place.X1 - key.Place.X0, height = key.Place.Y1 - key.Place.Y0;
        App.DrawImageTransparent(layer, Style.Picture, corner.X, corner.Y, {0, 0, width - 1, height - 1});
    };
    // A frame lies over the photo, any other style beneath it, so just one of the two calls draws.
    if (!Style.IsFrame()) drawStyle();
    if (rules.Photos && (key.Shows == OnlyPhoto || key.Shows == PhotoAndCaption))
        DrawPhoto(layer, key, Style.Places, rules);
    if (Style.IsFrame()) drawStyle();
    if (key.IsDepartment && Style.Places && rules.Live)
        App.DrawImageTransparent(layer, Style.Arrow, corner.X + Style.Places->ArrowX, corner.Y + Style.Places->ArrowY);
    // With a style picture the text has no ground, or it would cover the picture. Without one the
    // key's colour fills the caption's box.
    const Colour ground = Style.Picture ? NoColour : Color_FromIndex(key.ColourIndex);
    if (key.Shows != OnlyPhoto) DrawCaption(layer, key, Style.Places, ground, rules);
    if (key.Price) DrawPrice(layer, key);
    // Last, so that the shade covers photo and caption alike.
    if (key.IsDisabled && rules.Live) App.ShadeArea(layer, key.Place, true, -100);
}

Path KeyPainter::SetPicture(const char* name) const {
    return Path("|s\\|3#\\|3#_|s.bmp", {DataFolder(DataFolders::Layer), PictureSet, PictureSet, name});
}

void KeyPainter::LoadPictureSet(uint16_t baseLayout) {
    KeypadLayoutRecord base{};
    Keypad_Read(base, baseLayout);
    // The number passed in is that of a layout, and the set is the one which that layout names.
    // The pictures loaded below depend on it.
    PictureSet = base.PictureNo;
    GroupOn.Load(SetPicture("KeyHXUOn"), PictureKey::Corner);
    GroupOff.Load(SetPicture("KeyHXUOff"), PictureKey::Corner);
    GroupsBack.Load(SetPicture("KeyHXUPrev"), PictureKey::Corner);
    GroupsNext.Load(SetPicture("KeyHXUNext"), PictureKey::Corner);
}

void KeyPainter::DrawGroup(int layer, const KeypadLayoutRecord& page, int index, const PaintRules& rules) {
    constexpr char star = '\xAB'; // in the face with the signs
    const KeypadKey& key = page.Keys[index];
    CGroupCursor group;
    if (!key.On) return;
    group.Read(key.LowValue());
    const bool isBack = index == page.BarBackKey, isNext = index == page.BarNextKey;
    // The group that the page belongs to is shown as switched on.
    const CImage& ofGroup = key.Value == page.GroupNo ? GroupOn : GroupOff;
    const CImage& picture = isBack ? GroupsBack : isNext ? GroupsNext : ofGroup;
    // Hidden takes the picture from an ordinary group key, but not from the two that turn the bar;
    // the caption has its own flag.
    if (!key.Hidden || isBack || isNext) App.DrawImageTransparent(layer, picture, key.Place.X0, key.Place.Y0);
    if (key.NoCaption) return;
    const uint8_t colour = group.Record.BackColours[page.Menu];
    // If the picture is missing, the key falls back to the group's colour, with ink that suits it.
    const Colour ground = picture ? NoColour : Color_FromIndex(colour), ink = picture ? White : CaptionColour(colour);
    if (rules.Live && key.LowValue() == FavouritesGroup)
        DrawInBox(layer, key.Place, {&star, 1}, {{Face::Wingdings, 34}, Theme::Gold, NoColour, 'C', 'C'},
                  Breaks::Never);
    else if (!isBack && !isNext) {
        const Rect box = picture ? BesideEdges(key.Place) : Inner(key.Place);
        TextBox_DrawWrapped(layer, box, group.Name.View(), {FontFor(group.Name.View(), box), ink, ground, 'C', 'C'});
    }
}

void KeyPainter::DrawKey(int layer, const KeypadLayoutRecord& page, int index, const PaintRules& rules) {
    const KeypadKey& key = page.Keys[index];
    // Live, only hidden keys are skipped here. Otherwise reserved keys and those that are off are
    // skipped too, except for group keys, which DrawGroup sorts out by itself.
    if (rules.Live ? key.Hidden : key.Kind != Command::GroupPage && (key.Hidden || key.Reserved || !key.On)) return;
    if (key.Kind == Command::GroupPage) return DrawGroup(layer, page, index, rules);
    // The keys that turn the page get their arrows from DrawKeys, and only if there is a page to
    // go to.
    if (index == page.BackKeyIndex || index == page.NextKeyIndex) return;
    std::optional<KeyLook> look;
    if (key.Kind == Command::Item) look = LookOfItem(page, key, rules);
    if (key.Kind == Command::LinkPage) look = LookOfDepartment(page, key);
    // Other commands have no look, so nothing is painted for them.
    if (look) DrawFace(layer, *look, rules);
}

void KeyPainter::DrawKeys(int layer, const KeypadLayoutRecord& page, const PaintRules& rules) {
    // Before any key, since group keys and arrows take their pictures from this set.
    LoadPictureSet(page.PictureNo);
    for (size_t i = 0; i < page.Own().size(); i++) DrawKey(layer, page, static_cast<int>(i), rules);
    const auto drawArrow = [&](const char* name, const KeypadKey* key) {
        if (key) KeyPicture_DrawCentred(layer, SetPicture(name), key->Place);
    };
    if (page.ParentPage) drawArrow("LFRECCIA", page.Key(page.BackKeyIndex));
    if (page.NextPage) drawArrow("RFRECCIA", page.Key(page.NextKeyIndex));
}

bool KeyPicture_DrawCentred(int layer, const Path& path, Rect area) {
    const CImage picture(path);
    const int besideX = area.X1 - area.X0 - picture.Width(), besideY = area.Y1 - area.Y0 - picture.Height();
    // A picture larger than the area starts at its corner: 60 in an area of 100 is moved by 20,
    // but 120 by 0, not by -10.
    return App.DrawImage(layer, picture, area.X0 + std::max(besideX, 0) / 2, area.Y0 + std::max(besideY, 0) / 2);
}
