/*
 * Measures and draws texts and icons with Pango on Cairo, using a private font configuration with
 * a fixed list of files. The configuration and the context are made at first use and kept until
 * the program ends. The public functions that need fonts take one lock, have LayoutOf build a
 * fresh layout, and measure or draw it. The static helpers take no lock themselves and count on
 * the caller holding it.
 */
#include "Letters.h"

#include <cstdio>
#include <cstdlib>
#include <memory>
#include <mutex>

#include <fontconfig/fontconfig.h>
#include <pango/pangocairo.h>
#include <pango/pangofc-fontmap.h>

// A person's own font settings would change the pictures, so none are read.
static FcConfig* OwnFonts() {
    static FcConfig* const fonts = [] {
        const std::string folder = "/usr/share/fonts/truetype/";
        FcConfig* const config = FcConfigCreate();
        for (const char* file :
             {"roboto/unhinted/RobotoTTF/Roboto-Regular.ttf", "roboto/unhinted/RobotoTTF/Roboto-Medium.ttf",
              "roboto/unhinted/RobotoTTF/Roboto-Bold.ttf", "roboto/unhinted/RobotoCondensed-Regular.ttf",
              "roboto/unhinted/RobotoCondensed-Medium.ttf", "roboto/unhinted/RobotoCondensed-Bold.ttf",
              "hack/Hack-Regular.ttf", "material-design-icons-iconfont/MaterialIcons-Regular.ttf"}) {
            const std::string path = folder + file;
            if (FcConfigAppFontAddFile(config, reinterpret_cast<const FcChar8*>(path.c_str()))) continue;
            fprintf(stderr, "makeflash: %s is missing; tools/packages names its package\n", path.c_str());
            // Going on would let Pango put another font of the list in place of the missing one,
            // and the pictures would differ without notice.
            exit(1);
        }
        return config;
    }();
    return fonts;
}

struct Unref {
    void operator()(void* object) const { g_object_unref(object); }
};

// Cairo shares its fonts between threads, and now and then aborts when one drops a font that another draws with.
static std::mutex OneText;

static PangoContext* Context() {
    static PangoContext* const context = [] {
        PangoFontMap* const map = pango_cairo_font_map_new();
        // Has to be set before the map loads a font, else it would look among those of the system.
        pango_fc_font_map_set_config(PANGO_FC_FONT_MAP(map), OwnFonts());
        PangoContext* const made = pango_font_map_create_context(map);
        // The context holds its own reference to the map, so this one can go.
        g_object_unref(map);
        cairo_font_options_t* const options = cairo_font_options_create();
        // Grey smoothing doesn't depend on the order of a screen's subpixels. Without hinting and
        // rounding, here and in the glyph positions below, widths grow evenly with the size.
        cairo_font_options_set_antialias(options, CAIRO_ANTIALIAS_GRAY);
        cairo_font_options_set_hint_style(options, CAIRO_HINT_STYLE_NONE);
        cairo_font_options_set_hint_metrics(options, CAIRO_HINT_METRICS_OFF);
        pango_cairo_context_set_font_options(made, options);
        cairo_font_options_destroy(options);
        pango_context_set_round_glyph_positions(made, FALSE);
        return made;
    }();
    return context;
}

using Layout = std::unique_ptr<PangoLayout, Unref>;

static Layout LayoutOf(const std::string& text, const Lettering& lettering) {
    Layout layout(pango_layout_new(Context()));
    PangoFontDescription* const font = pango_font_description_from_string(lettering.Font.c_str());
    // The absolute size is in pixels, independent of any screen resolution, and in Pango's units
    // of 1/1024: 14 pixels are 14336.
    pango_font_description_set_absolute_size(font, lettering.Size * PANGO_SCALE);
    pango_layout_set_font_description(layout.get(), font);
    pango_font_description_free(font);
    pango_layout_set_text(layout.get(), text.c_str(), static_cast<int>(text.size()));
    return layout;
}

double Text_Width(const std::string& text, const Lettering& lettering) {
    const std::lock_guard held(OneText);
    PangoRectangle logical;
    // The logical width counts the room that blanks and the sides of letters take up, which the
    // ink alone would leave out.
    pango_layout_get_extents(LayoutOf(text, lettering).get(), nullptr, &logical);
    return static_cast<double>(logical.width) / PANGO_SCALE;
}

double Text_CapHeight(const Lettering& lettering) {
    const std::lock_guard held(OneText);
    PangoRectangle ink;
    const Layout layout = LayoutOf("H", lettering);
    pango_layout_get_extents(layout.get(), &ink, nullptr);
    // Both values count from the top of the layout, so their difference is the height of the H
    // above the baseline: 15360 - 5120 = 10240 units are 10 pixels.
    return static_cast<double>(pango_layout_get_baseline(layout.get()) - ink.y) / PANGO_SCALE;
}

// The colour holds red in bits 16 to 23, then green, then blue; 0xFF8000 becomes 1.0, 0.502 and 0.
// It touches no font and so needs no lock.
void Ink_Set(cairo_t* to, Colour colour) {
    cairo_set_source_rgb(to, (colour >> 16 & 0xFF) / 255.0, (colour >> 8 & 0xFF) / 255.0, (colour & 0xFF) / 255.0);
}

static void DrawLayout(cairo_t* to, double x, double baseline, PangoLayout* layout, Colour colour) {
    Ink_Set(to, colour);
    // Pango draws from the top left corner of a layout, so the start is moved up by the distance
    // to its first baseline.
    cairo_move_to(to, x, baseline - static_cast<double>(pango_layout_get_baseline(layout)) / PANGO_SCALE);
    pango_cairo_show_layout(to, layout);
}

void Text_Draw(cairo_t* to, double x, double baseline, const std::string& text, const Lettering& lettering,
               Colour colour) {
    const std::lock_guard held(OneText);
    DrawLayout(to, x, baseline, LayoutOf(text, lettering).get(), colour);
}

// The font joins the letters of an icon's name to one sign; those of a name that it doesn't know stay letters.
bool Icon_Exists(const std::string& name) {
    const std::lock_guard held(OneText);
    const Layout layout = LayoutOf(name, {"Material Icons", 24});
    const PangoLayoutLine* const line = pango_layout_get_line_readonly(layout.get(), 0);
    // No run means that there is nothing to draw, as for an empty name; a second run means that
    // the name was split and can't be a single sign.
    if (!line->runs || line->runs->next) return false;
    return static_cast<PangoGlyphItem*>(line->runs->data)->glyphs->num_glyphs == 1;
}

void Icon_Draw(cairo_t* to, double x, double y, const std::string& name, int size, Colour colour) {
    const std::lock_guard held(OneText);
    // The baseline is the lower edge of the square, so x and y are its top left corner.
    DrawLayout(to, x, y + size, LayoutOf(name, {"Material Icons", size}).get(), colour);
}
