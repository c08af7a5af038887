/*
 * Writes the list of promotion types and a help picture for each of them. The position of a line
 * in promotions.txt counts from 1 and becomes both its INDEX and the number in the picture's name,
 * so moving a line changes both.
 */
#include "Makers.h"

#include "platform/Jpeg.h"

static Buffer HelpPicture(const Statement& type, const Painter& painter) {
    constexpr int width = 560, height = 300, quality = 92;
    const auto colour = [&](const char* name) { return painter.Look.ColourOf(type.At, name); };
    Canvas canvas(width, height);
    canvas.Fill({0, 0, width - 1, height - 1}, colour("tray"));
    // 90 pixels wide and centred: (560 - 90) / 2 = 235.
    painter.Key(canvas, {235, 20, 324, 109}, {.Face = "accent", .Icon = type.Get("icon"), .Glyph = 56}, type.At);
    painter.Caption(canvas, {20, 125, width - 21, height - 21}, type.Get("help"), {painter.Look.Font("caption"), 26},
                    colour("white"), 'C', type.At);
    // The surface still belongs to the canvas, so it isn't released here. Cairo may hold drawing
    // back until the flush, which must come before the pixels are read.
    cairo_surface_t* surface = cairo_get_target(canvas.Pen());
    cairo_surface_flush(surface);
    const auto* pixels = reinterpret_cast<const uint32_t*>(cairo_image_surface_get_data(surface));
    // Cairo gives the stride in bytes, Jpeg_Write gets it in pixels: 2240 bytes are 560.
    const int stride = cairo_image_surface_get_stride(surface) / static_cast<int>(sizeof *pixels);
    return Jpeg_Write({pixels, static_cast<size_t>(stride * height)}, stride, width, height, quality);
}

void Make_Promotions(const Sources& from, FlashDisk& disk) {
    std::string file;
    int number = 0;
    for (const Statement& type : Source_Read(from.Flash / "promotions.txt")) {
        file += "$PROMO\r\nNAME=" + type.Word(0) + "\r\nINDEX=" + std::to_string(++number) +
                "\r\nSET=" + type.Get("set", "-") + "\r\nACTION=" + type.Get("action", "0") +
                "\r\nRULE=" + type.Get("rule") + "\r\n$END PROMO\r\n";
        disk.Add("Doc/Promo/" + ThreeDigits(number) + "_PromoHelp.jpg", SourceText(type),
                 [=, &from] { return HelpPicture(type, from.Paint); });
    }
    disk.Add("Doc/Promo/PromotionType.txt", file, [file] { return Buffer(file.begin(), file.end()); });
}
