/*
 * Checks how pictures are read, drawn, saved and cached. Two sources feed the tests: MakeBmp
 * builds BMP bytes in memory, sound or damaged as a BmpForm asks, and SavePicture writes Surfaces
 * to files that Bitmap, CImage, the cache or the image list read back. Results are judged by
 * drawing onto a new Surface and comparing pixels, or by looking at the bytes of the file. Tests
 * that touch files make a TestRoot before they use a path. The bitmap cache is shared by the whole
 * process, so its test takes the room away again at the end.
 */
#include "TestRoot.h"
#include "core/file/File.h"
#include "gui/draw/BitmapFile.h"
#include "gui/draw/ImageCache.h"
#include "gui/draw/ImageList.h"
#include "gui/draw/PictureWriter.h"
#include "gui/draw/PixelOps.h"

#include <gtest/gtest.h>

namespace {

constexpr Colour White = 0xFFFFFF, Ground = 0x123456;

// The order of the fields matters, as the tests fill them in by position: {8, 2, 0, 6} is 8 bits,
// height 2, no compression and 6 colours. Width stands last, so that a list can leave it out.
struct BmpForm {
    int Bits = 24;
    // Negative for a file that begins with its top row.
    int Height = 2;
    uint32_t Compression = 0, Colours = 0;
    int Width = 3;
};

// The picture is 3 wide and 2 high: red, green, blue above white, black, grey.
constexpr Colour Sample[2][3] = {{0xFF0000, 0x00FF00, 0x0000FF}, {0xFFFFFF, 0x000000, 0x838383}};

// The pixel data is 3 x 2 whatever the form says; another Width or Height goes into the header
// alone. That is how the refusal test gets files whose header and content disagree.
Buffer MakeBmp(const BmpForm& form) {
    BmpHeader header;
    header.Width = form.Width;
    header.Height = form.Height;
    header.Bits = static_cast<uint16_t>(form.Bits);
    header.Compression = form.Compression;
    header.Colours = form.Colours;
    Buffer file(BytesOf(header).begin(), BytesOf(header).end());
    // Low byte first: add(0x123456, 3) appends 56 34 12, so a colour goes out as blue, green, red.
    const auto add = [&file](uint32_t value, int bytes) {
        for (int i = 0; i < bytes; i++) file.push_back(static_cast<uint8_t>(value >> i * 8));
    };
    // A colour count of 0 in an 8-bit file stands for the full 256. Other depths get no table,
    // even when the header claims colours.
    const uint32_t colours = form.Bits != 8 ? 0 : form.Colours ? form.Colours : 256;
    for (uint32_t i = 0; i < colours; i++) add(i < 6 ? Sample[i / 3][i % 3] : 0, 4);
    // Rows are filled up to a multiple of four bytes, counted from the end of the header: three
    // 24-bit pixels take 9 bytes and get 3 zeros. Table entries are four bytes long and don't
    // disturb that count.
    for (int y = 0; y < 2; y++) {
        // Height 2 writes row 1 and then row 0, height -2 writes row 0 first.
        const int row = form.Height < 0 ? y : 1 - y;
        for (int x = 0; x < 3; x++) {
            // With 16 bits a channel keeps its upper five. The grey 0x83 becomes 16, and 16 * 255
            // / 31, rounded down, is 0x83 again, so even this depth can be compared exactly.
            const Colour c = Sample[row][x];
            if (form.Bits == 8)
                add(static_cast<uint32_t>(row * 3 + x), 1);
            else if (form.Bits == 16)
                add(static_cast<uint32_t>(Red(c) >> 3 << 10 | Green(c) >> 3 << 5 | Blue(c) >> 3), 2);
            else
                add(c, form.Bits / 8);
        }
        while ((file.size() - sizeof(header)) % 4) file.push_back(0);
    }
    return file;
}

TEST(Bitmap, ReadsEveryDepthFromTopOrBottom) {
    // The third form claims 1 << 24 colours in a file without a table and must still be read. The
    // one with 6 colours has its pixels 24 bytes after the header instead of 1024.
    const BmpForm forms[] = {{24}, {24, -2}, {24, 2, 0, 1 << 24}, {32}, {32, -2}, {8}, {8, -2}, {8, 2, 0, 6}, {16}};
    for (const BmpForm& form : forms) {
        std::string why;
        const auto picture = Bitmap::Read(MakeBmp(form), PictureKey::None, why);
        ASSERT_TRUE(picture) << form.Bits << why;
        Surface surface(3, 2);
        picture->Draw(surface, {0, 0});
        for (int y = 0; y < 2; y++)
            for (int x = 0; x < 3; x++) EXPECT_EQ(surface.At({x, y}), Sample[y][x]) << form.Bits;
    }
}

TEST(Bitmap, RefusesWhatIsDamagedOrUnknown) {
    Buffer cutOff = MakeBmp({}), noPicture = {'B', 'M'}, gif = {'G', 'I', 'F', '8', '9', 'a'};
    // The lost byte is one of the zeros that fill up the last row. All pixels are still there, yet
    // the file counts as damaged.
    cutOff.pop_back();
    // Among the sizes, INT32_MIN has no positive counterpart in 32 bits, and 0x7FFFFFFF squared at
    // 4 bytes a pixel is more than a signed 64-bit number holds. 300 colours are more than an
    // 8-bit pixel can name.
    const Buffer files[] = {cutOff,
                            noPicture,
                            gif,
                            {},
                            MakeBmp({4}),
                            MakeBmp({1}),
                            MakeBmp({16, 2, 3}),
                            MakeBmp({16, 2, 0, 4}),
                            MakeBmp({8, 2, 0, 300}),
                            MakeBmp({24, 0}),
                            MakeBmp({24, 2, 0, 0, -3}),
                            MakeBmp({24, INT32_MIN}),
                            MakeBmp({32, 0x7FFFFFFF, 0, 0, 0x7FFFFFFF}),
                            {0xFF, 0xD8, 0xFF, 0xE0, 0, 16}};
    for (const Buffer& file : files) {
        std::string why;
        EXPECT_FALSE(Bitmap::Read(file, PictureKey::None, why));
        EXPECT_FALSE(why.empty());
    }
}

// Corner takes the colour of the top left pixel, here red, and leaves white visible; White does
// the reverse.
TEST(Bitmap, LeavesOutItsSeeThroughColour) {
    const struct {
        PictureKey Key;
        Colour Expected[2][3];
    } cases[] = {{PictureKey::Corner, {{Ground, 0x00FF00, 0x0000FF}, {White, 0, 0x838383}}},
                 {PictureKey::White, {{0xFF0000, 0x00FF00, 0x0000FF}, {Ground, 0, 0x838383}}}};
    for (const auto& [key, expected] : cases) {
        std::string why;
        const auto picture = Bitmap::Read(MakeBmp({}), key, why);
        ASSERT_TRUE(picture);
        // Two columns wider than the picture, which is drawn at x = 1, so there is ground on both
        // sides of it.
        Surface surface(5, 2), opaque(3, 2);
        surface.Fill(WholeArea, Ground);
        picture->DrawTransparent(surface, {1, 0});
        // Draw ignores the key: the full sample must appear, whichever key the picture was read
        // with.
        picture->Draw(opaque, {0, 0});
        for (int y = 0; y < 2; y++)
            for (int x = 0; x < 3; x++) {
                EXPECT_EQ(surface.At({x + 1, y}), expected[y][x]);
                EXPECT_EQ(opaque.At({x, y}), Sample[y][x]);
            }
        EXPECT_EQ(surface.At({4, 1}), Ground);
    }
}

// The left half holds the colours and the right half the mask, where white hides a pixel and black
// shows it. Four columns in the file thus make a picture two wide.
TEST(Bitmap, TakesItsMaskFromTheRightHalf) {
    TestRoot root;
    Surface both(4, 1);
    both.Set({0, 0}, 0x112233);
    both.Set({1, 0}, 0x445566);
    both.Set({3, 0}, White); // the second pixel is see-through
    const Path path = "\\Flash Disk\\mask.bmp";
    ASSERT_TRUE(SavePicture(both, WholeArea, path, PictureFormat::Bmp24));
    const auto picture = Bitmap::Load(path, PictureKey::MaskHalf);
    ASSERT_TRUE(picture);
    EXPECT_EQ(picture->Width(), 2);
    Surface surface(2, 1);
    surface.Fill(WholeArea, Ground);
    picture->DrawTransparent(surface, {0, 0});
    EXPECT_EQ(surface.At({0, 0}), 0x112233u);
    EXPECT_EQ(surface.At({1, 0}), Ground);
    // Both ends of a rectangle count, so 0 to 2 is three columns.
    ASSERT_TRUE(SavePicture(both, {0, 0, 2, 0}, path, PictureFormat::Bmp24));
    EXPECT_FALSE(Bitmap::Load(path, PictureKey::MaskHalf)); // an odd width has no halves
}

// Red tells the column and green the row, so a shifted or mirrored result shows up as a large
// difference. The highest values, 36 * 6 = 216 and 19 * 12 = 228, still fit into a channel.
Surface Gradient() {
    Surface surface(37, 20);
    for (int y = 0; y < 20; y++)
        for (int x = 0; x < 37; x++) surface.Set({x, y}, Rgb(x * 6, y * 12, 128));
    return surface;
}

TEST(SavePicture, WritesWhatTheTillCanReadAgain) {
    TestRoot root;
    const Path path = "\\Flash Disk\\saved.bmp", palette = "\\Flash Disk\\none.pal";
    // The last case names a palette file that the test doesn't create; saving must succeed all the
    // same.
    const struct {
        PictureFormat Format;
        const Path* Palette;
        int MostDifference; // of a channel
    } cases[] = {{PictureFormat::Bmp24, nullptr, 0},
                 {PictureFormat::Jpeg, nullptr, 8},
                 {PictureFormat::Bmp8, nullptr, 24},
                 {PictureFormat::Bmp8, &palette, 16}};
    const Surface picture = Gradient();
    for (const auto& [format, colours, most] : cases) {
        // -1 stands for the last column or row: 5 to 36 gives 32 columns and 2 to 19 gives 18
        // rows.
        ASSERT_TRUE(SavePicture(picture, {5, 2, -1, -1}, path, format, 100, colours));
        const CImage saved(path);
        ASSERT_TRUE(saved);
        ASSERT_EQ(saved.Width(), 32);
        ASSERT_EQ(saved.Height(), 18);
        Surface again(32, 18);
        saved->Draw(again, {0, 0});
        // The largest gap over all pixels and channels is kept, so a bad format fails once and not
        // 576 times.
        int difference = 0;
        for (int y = 0; y < 18; y++)
            for (int x = 0; x < 32; x++) {
                const Colour a = again.At({x, y}), b = picture.At({x + 5, y + 2});
                difference = std::max({difference, std::abs(Red(a) - Red(b)), std::abs(Green(a) - Green(b)),
                                       std::abs(Blue(a) - Blue(b))});
            }
        EXPECT_LE(difference, most) << static_cast<int>(format);
    }
}

TEST(SavePicture, TakesTheColoursOfAPaletteFile) {
    TestRoot root;
    const Path path = "\\Flash Disk\\saved.bmp", palette = "\\Flash Disk\\few.pal";
    // The number of colours comes first, then the colours themselves.
    const uint32_t colours[] = {3, 0x000000, 0xFF0000, 0xFFFFFF};
    ASSERT_TRUE(File_Replace(palette, BytesOf(colours)));
    // The third pixel stays black. The nearest palette entries are then 1 for the reddish pixel, 2
    // for the light grey and 0 for black.
    Surface picture(3, 1);
    picture.Set({0, 0}, 0xE00010);
    picture.Set({1, 0}, 0xF0F0F0);
    ASSERT_TRUE(SavePicture(picture, WholeArea, path, PictureFormat::Bmp8, 0, &palette));
    const Buffer file = *File_Read(path);
    const Buffer expected{1, 2, 0, 0}; // the row, filled up to four bytes
    // Header, a table of just the three palette colours, and one row.
    ASSERT_EQ(file.size(), 54u + 12 + 4);
    EXPECT_TRUE(std::equal(expected.begin(), expected.end(), file.end() - 4));
}

TEST(SavePicture, WritesDotsAndGifs) {
    TestRoot root;
    const Path path = "\\Flash Disk\\saved.pic";
    Surface picture(9, 1);
    // Eight white pixels fill the first byte of the row; the ninth is black and falls into the top
    // bit of the second.
    picture.Fill({0, 0, 7, 0}, White);
    ASSERT_TRUE(SavePicture(picture, WholeArea, path, PictureFormat::Bmp1));
    const Buffer dots = *File_Read(path);
    // The header of 54 bytes and two table entries make 62, then comes one row filled up to four
    // bytes.
    ASSERT_EQ(dots.size(), 62u + 4);
    EXPECT_EQ(dots[62], 0x00); // white
    EXPECT_EQ(dots[63] & 0x80, 0x80);
    ASSERT_TRUE(SavePicture(picture, WholeArea, path, PictureFormat::Gif));
    EXPECT_EQ(File_Read(path)->at(0), 'G');
}

// 400 x 200 shrinks to 100 x 50 and stands in the middle, about rows 25 to 74, with the blue
// ground above and below. The limit of 150 lies between the 0xC0 and 0x20 of the two colours, so
// small changes of colour don't matter.
TEST(DrawImageFit, ShrinksAPhotoIntoItsBox) {
    TestRoot root;
    const Path source = "\\Flash Disk\\camera.bmp", photo = "\\Flash Disk\\photo.bmp";
    Surface picture(400, 200);
    picture.Fill(WholeArea, 0xC02020);
    ASSERT_TRUE(SavePicture(picture, WholeArea, source, PictureFormat::Bmp24));
    ASSERT_TRUE(Display_DrawImageFit(photo, 100, 100, CImage(source), 0x2020C0));
    const CImage fitted(photo);
    ASSERT_EQ(fitted.Width(), 100);
    Surface shown(100, 100);
    fitted->Draw(shown, {0, 0});
    EXPECT_GT(Red(shown.At({2, 50})), 150); // as wide as the box
    EXPECT_GT(Blue(shown.At({50, 10})), 150);
    EXPECT_GT(Blue(shown.At({50, 90})), 150);
}

TEST(BitmapCache, SharesPicturesWithinItsRoom) {
    TestRoot root;
    const Path a = "\\Flash Disk\\A.bmp", b = "\\Flash Disk\\b.bmp", damaged = "\\Flash Disk\\c.bmp";
    Surface picture(100, 100); // 40,000 bytes in memory
    ASSERT_TRUE(SavePicture(picture, WholeArea, a, PictureFormat::Bmp24));
    ASSERT_TRUE(SavePicture(picture, WholeArea, b, PictureFormat::Bmp24));
    ASSERT_TRUE(File_Replace(damaged, BytesOf("BM...")));
    EXPECT_FALSE(BitmapCache_SetPools(MostPoolKb + 1));
    // Room for one picture of 40,000 bytes but not for two.
    ASSERT_TRUE(BitmapCache_SetPools(60));
    EXPECT_TRUE(BitmapCache_Register(a, 0));
    // Registering a damaged file succeeds, a missing one is refused at once. The damage shows
    // later, when Find gives nothing.
    EXPECT_TRUE(BitmapCache_Register(damaged, 0));
    EXPECT_TRUE(BitmapCache_Register(b, 1));
    EXPECT_FALSE(BitmapCache_Register("\\Flash Disk\\missing.bmp", 0));
    ASSERT_TRUE(BitmapCache_StartLoaders());
    // After this wait both numbers must stand at 100, although one file was damaged and another
    // found no room.
    BitmapCache_WaitLoader(1);
    EXPECT_EQ(BitmapCache_Progress(0), 100);
    EXPECT_EQ(BitmapCache_Progress(1), 100);

    const auto first = BitmapCache_Find(a, PictureKey::None);
    EXPECT_TRUE(first);
    // The same object is expected, as upper and lower case in a path make no difference.
    EXPECT_EQ(first, BitmapCache_Find("\\FLASH DISK\\a.BMP", PictureKey::None));
    EXPECT_FALSE(BitmapCache_Find(damaged, PictureKey::None));
    EXPECT_FALSE(BitmapCache_Find(b, PictureKey::None)); // no room
    EXPECT_TRUE(CImage(b));                              // a screen loads it for itself

    picture.Fill(WholeArea, White);
    ASSERT_TRUE(SavePicture(picture, WholeArea, a, PictureFormat::Bmp24));
    BitmapCache_Reload(a);
    const auto second = BitmapCache_Find(a, PictureKey::None);
    Surface old(1, 1), fresh(1, 1);
    first->Draw(old, {0, 0}); // who still holds it keeps the old one
    second->Draw(fresh, {0, 0});
    EXPECT_EQ(old.At({0, 0}), 0u);
    EXPECT_EQ(fresh.At({0, 0}), White);
    {
        // Find gives nothing while the pause lives. Once it ends the pictures are loaded anew,
        // hence the wait below.
        const ImageRepositoryPause pause;
        EXPECT_FALSE(BitmapCache_Find(a, PictureKey::None));
    }
    BitmapCache_WaitLoader(0); // else the two pictures race for the room
    EXPECT_TRUE(BitmapCache_Find(a, PictureKey::None));
    BitmapCache_SetPools(0);
}

// Add returns the number of the new entry counted from 1, or 0 on failure, while At counts from 0.
TEST(ImageList, LoadsEachPictureOnce) {
    const TestRoot root;
    const Path path = "\\Flash Disk\\icon.bmp";
    ASSERT_TRUE(SavePicture(Surface(4, 4), WholeArea, path, PictureFormat::Bmp24));
    CImageList list;
    EXPECT_EQ(list.Add("\\Flash Disk\\missing.bmp", "missing", true), 0u);
    ASSERT_EQ(list.Add(path, "icon", true), 1u);
    const CImageList::Entry* icon = list.Find("icon");
    // The same file under a second name gets an entry of its own. Asking for it without a key must
    // not take the key from the first.
    ASSERT_EQ(list.Add(path, "again", false), 2u);
    EXPECT_EQ(icon, list.At(0)); // widgets point to it
    EXPECT_TRUE(icon->Picture->IsKeyed());
    EXPECT_FALSE(list.Find("missing"));
    EXPECT_FALSE(list.At(2));
}

} // namespace
