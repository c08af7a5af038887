// Drawing beside SDL's on the same pixels, and a sales page as a person waits for it.
#include "TestRoot.h"
#include "gui/draw/Display.h"
#include "gui/draw/DrawText.h"
#include "gui/draw/ImageCache.h"

#include <SDL.h>
#include <benchmark/benchmark.h>

namespace {

constexpr int ScreenWidth = 1024, ScreenHeight = 768, KeyWidth = 133, KeyHeight = 70;
const Path PageFile = "\\Flash Disk\\page.bmp", KeyFile = "\\Flash Disk\\key.bmp";

// A key as the theme has it: a flat face with round corners, which are see-through.
Surface KeyFace() {
    // The face is filled whole, then the corners are cut out of it in white, the colour that both
    // transparent benchmarks leave out.
    constexpr int radius = 8;
    Surface face(KeyWidth, KeyHeight);
    face.Fill(WholeArea, 0x75612A);
    for (int y = 0; y < radius; y++)
        for (int x = 0; x < radius; x++) {
            // Only the 8 by 8 pixels at the top left are tested. Pixel 3, 2 gives 25 + 36 = 61,
            // not above 64, and stays; pixel 0, 0 gives 128 and is cut.
            if ((radius - x) * (radius - x) + (radius - y) * (radius - y) <= radius * radius) continue;
            // Each cut pixel is mirrored to the other three corners: column 0 also means column
            // 132, and row 0 also row 69.
            for (const int column : {x, KeyWidth - 1 - x})
                for (const int row : {y, KeyHeight - 1 - y}) face.Set({column, row}, 0xFFFFFF);
        }
    return face;
}

struct SdlFree {
    void operator()(SDL_Surface* surface) const { SDL_FreeSurface(surface); }
};
using SdlSurface = std::unique_ptr<SDL_Surface, SdlFree>;

SdlSurface ToSdl(const Surface& from) {
    SdlSurface surface(SDL_CreateRGBSurfaceWithFormat(0, from.Width(), from.Height(), 32, SDL_PIXELFORMAT_RGB888));
    // Copied row by row, because SDL may pad its rows, so that pitch is more than four bytes for
    // each pixel of the width.
    for (int y = 0; y < from.Height(); y++)
        memcpy(static_cast<uint8_t*>(surface->pixels) + static_cast<ptrdiff_t>(y) * surface->pitch, from.Row(y),
               static_cast<size_t>(from.Width()) * 4);
    return surface;
}

void Fill_Till(benchmark::State& state) {
    Surface screen(ScreenWidth, ScreenHeight);
    for (auto _ : state) screen.Fill({10, 10, static_cast<int>(state.range(0)), 600}, 0x14264A);
}
void Fill_Sdl(benchmark::State& state) {
    const SdlSurface screen = ToSdl(Surface(ScreenWidth, ScreenHeight));
    // The till's areas name their last pixel, SDL's have a width and height. From 10 to 100 are 91
    // pixels, so 9 is taken off, and from 10 to 600 are 591.
    const SDL_Rect area{10, 10, static_cast<int>(state.range(0)) - 9, 591};
    for (auto _ : state) SDL_FillRect(screen.get(), &area, 0x14264A);
}
BENCHMARK(Fill_Till)->Arg(100)->Arg(1000);
BENCHMARK(Fill_Sdl)->Arg(100)->Arg(1000);

void Blit_Till(benchmark::State& state) {
    const Surface from(ScreenWidth, ScreenHeight);
    Surface to(ScreenWidth, ScreenHeight);
    // Again the last pixel is named: a width of 133 ends at column 132. The widest copy ends at
    // column 1004 of the target, so nothing is clipped.
    for (auto _ : state) from.Blit(to, {0, 0, static_cast<int>(state.range(0)) - 1, KeyHeight - 1}, {5, 5});
}
void Blit_Sdl(benchmark::State& state) {
    const SdlSurface from = ToSdl(Surface(ScreenWidth, ScreenHeight)), to = ToSdl(Surface(ScreenWidth, ScreenHeight));
    // SDL takes only the position from the second rectangle and writes the copied size back into
    // it, so it can serve every pass.
    SDL_Rect area{0, 0, static_cast<int>(state.range(0)), KeyHeight}, at{5, 5, 0, 0};
    for (auto _ : state) SDL_BlitSurface(from.get(), &area, to.get(), &at);
}
BENCHMARK(Blit_Till)->Arg(KeyWidth)->Arg(1000);
BENCHMARK(Blit_Sdl)->Arg(KeyWidth)->Arg(1000);

void Transparent_Till(benchmark::State& state) {
    const TestRoot root;
    // The image is opened by its file name, so the face has to be saved in the test root first.
    SavePicture(KeyFace(), WholeArea, KeyFile, PictureFormat::Bmp24);
    const CImage key(KeyFile, PictureKey::Corner);
    Surface to(ScreenWidth, ScreenHeight);
    for (auto _ : state) key->DrawTransparent(to, {5, 5});
}
void Transparent_Sdl(benchmark::State& state) {
    const SdlSurface key = ToSdl(KeyFace()), to = ToSdl(Surface(ScreenWidth, ScreenHeight));
    // SDL has to be told the colour that the till's image takes from its corner. It must be the
    // one that KeyFace puts there.
    SDL_SetColorKey(key.get(), SDL_TRUE, 0xFFFFFF);
    SDL_Rect at{5, 5, 0, 0};
    for (auto _ : state) SDL_BlitSurface(key.get(), nullptr, to.get(), &at);
}
BENCHMARK(Transparent_Till);
BENCHMARK(Transparent_Sdl);

// The ground and 40 keys with their captions, all pictures from the cache.
void SalesPage(benchmark::State& state) {
    const TestRoot root;
    SavePicture(Surface(ScreenWidth, ScreenHeight), WholeArea, PageFile, PictureFormat::Bmp24);
    SavePicture(KeyFace(), WholeArea, KeyFile, PictureFormat::Bmp24);
    // The pools are set and both pictures registered before the first pass draws them.
    BitmapCache_SetPools(50'000);
    BitmapCache_Register(PageFile, 0);
    BitmapCache_Register(KeyFile, 0, PictureKey::Corner);
    App.StartDisplay(ScreenWidth, ScreenHeight, nullptr);
    for (auto _ : state) {
        App.DrawImage(0, CImage(PageFile), 0, 0);
        for (int i = 0; i < 40; i++) {
            // Five keys in a row, eight rows, with gaps of 5 and 6 pixels: key 7 stands at x 606,
            // y 106. The last one ends at column 1014 and row 631, still on the screen.
            const int x = 330 + i % 5 * 138, y = 30 + i / 5 * 76;
            // The image is named anew for each key, so 40 lookups are part of the time.
            App.DrawImageTransparent(0, CImage(KeyFile, PictureKey::Corner), x, y);
            TextBox_DrawWrapped(0, {x, y, x + KeyWidth - 1, y + KeyHeight - 4}, "Pichet blanc 25 cl",
                                {13, 0xF7FAFF, NoColour, 'C', 'C'});
        }
    }
    // The display and the pools outlast this function, so both are undone for the benchmarks that
    // follow.
    App.StopDisplay();
    BitmapCache_SetPools(0);
}
BENCHMARK(SalesPage)->Unit(benchmark::kMicrosecond);

void Text_Width(benchmark::State& state) {
    // Font(13) is evaluated in each pass, here and in Text_Draw, so getting the font counts too.
    for (auto _ : state) benchmark::DoNotOptimize(Font(13).Width("Pichet blanc 25 cl"));
}
void Text_Draw(benchmark::State& state) {
    Surface to(ScreenWidth, ScreenHeight);
    for (auto _ : state) Font(13).Draw(to, "Pichet blanc 25 cl", {10, 10}, 0xF7FAFF);
}
BENCHMARK(Text_Width);
BENCHMARK(Text_Draw);

} // namespace
