/*
 * Reads and writes JPEG pictures in memory through libjpeg. Decode and Encode each install the
 * same error handlers and set a point of return; Fail jumps back there from deep inside the
 * library, and the function then frees the library's state and returns false. Jpeg_Read and
 * Jpeg_Write wrap them, own the results and turn a failure into an empty one.
 */
#include "platform/Jpeg.h"

#include <csetjmp>
#include <cstdio>
#include <cstdlib>
#include <jerror.h>
#include <jpeglib.h>

namespace {

// The library reports an error by a call that must not return.
struct Errors : jpeg_error_mgr {
    std::jmp_buf Back;
    char Text[JMSG_LENGTH_MAX];
};

void Fail(j_common_ptr picture) {
    // The library knows only the base struct; Install has put an Errors there, so the cast back
    // holds.
    auto& errors = *static_cast<Errors*>(picture->err);
    // The text is made before the jump, because destroying the picture comes right after it.
    errors.format_message(picture, errors.Text);
    std::longjmp(errors.Back, 1);
}

// Where data is missing the library paints grey and only warns. Superfluous data harms nothing.
void Warn(j_common_ptr picture, int level) {
    // Warnings come with level -1, mere trace messages with 0 and above.
    if (level >= 0) return;
    const int code = picture->err->msg_code;
    const bool isHarmless = code == JWRN_EXTRANEOUS_DATA || code == JWRN_TOO_MUCH_DATA || code == JWRN_ADOBE_XFORM ||
                            code == JWRN_JFIF_MAJOR;
    if (!isHarmless) Fail(picture);
}

void Install(Errors& errors) {
    jpeg_std_error(&errors);
    errors.error_exit = Fail;
    errors.emit_message = Warn;
}

// What a function changes between setjmp and the way back is lost there, so results lie with the caller.
bool Decode(std::span<const uint8_t> bytes, int64_t mostPixels, JpegPicture& picture, Errors& errors) {
    jpeg_decompress_struct file;
    Install(errors);
    file.err = &errors;
    if (setjmp(errors.Back)) { // the way back from Fail
        jpeg_destroy_decompress(&file);
        return false;
    }
    jpeg_create_decompress(&file);
    jpeg_mem_src(&file, bytes.data(), bytes.size());
    jpeg_read_header(&file, TRUE);
    // Checked when only the header is read, before memory is taken for the pixels: 4000 by 3000
    // would need 48 MB. The macro ends in Fail and so does not come back.
    if (int64_t(file.image_width) * file.image_height > mostPixels)
        ERREXIT1(&file, JERR_IMAGE_TOO_BIG, JPEG_MAX_DIMENSION);
    // Blue lies first in memory, so on a little-endian machine each pixel reads as 0x..RRGGBB.
    file.out_color_space = JCS_EXT_BGRX;
    jpeg_start_decompress(&file);
    picture.Width = int(file.output_width);
    picture.Height = int(file.output_height);
    picture.Pixels.resize(size_t(picture.Width) * picture.Height);
    while (file.output_scanline < file.output_height) {
        // output_scanline moves on with each row read, so the place is worked out anew every time.
        auto* row = reinterpret_cast<JSAMPLE*>(&picture.Pixels[size_t(file.output_scanline) * picture.Width]);
        jpeg_read_scanlines(&file, &row, 1);
    }
    jpeg_finish_decompress(&file);
    jpeg_destroy_decompress(&file);
    return true;
}

// Null and 0 at the start make jpeg_mem_dest allocate the buffer itself; whoever called Encode
// must free it.
struct Written {
    unsigned char* Bytes = nullptr;
    unsigned long Size = 0;
};

bool Encode(std::span<const uint32_t> pixels, int stride, int width, int height, int quality, Written& written) {
    jpeg_compress_struct file;
    Errors errors;
    Install(errors);
    file.err = &errors;
    if (setjmp(errors.Back)) {
        jpeg_destroy_compress(&file);
        return false;
    }
    jpeg_create_compress(&file);
    jpeg_mem_dest(&file, &written.Bytes, &written.Size);
    file.image_width = JDIMENSION(width);
    file.image_height = JDIMENSION(height);
    file.input_components = 4;
    file.in_color_space = JCS_EXT_BGRX;
    // Needs the colour space set above, and resets the quality, so it stands between the two.
    jpeg_set_defaults(&file);
    jpeg_set_quality(&file, quality, TRUE);
    jpeg_start_compress(&file, TRUE);
    while (file.next_scanline < file.image_height) {
        // With a stride of 800 and a width of 640, row 2 starts at pixel 1600 and the last 160 of
        // each row are skipped.
        const uint32_t* row = &pixels[size_t(file.next_scanline) * stride];
        auto* samples = reinterpret_cast<JSAMPLE*>(const_cast<uint32_t*>(row)); // only read
        jpeg_write_scanlines(&file, &samples, 1);
    }
    jpeg_finish_compress(&file);
    jpeg_destroy_compress(&file);
    return true;
}

} // namespace

JpegPicture Jpeg_Read(std::span<const uint8_t> file, int64_t mostPixels, std::string& why) {
    JpegPicture picture;
    Errors errors;
    if (!Decode(file, mostPixels, picture, errors)) {
        why = errors.Text;
        return {};
    }
    // The fourth byte carries no colour: 0xFF123456 becomes 0x123456.
    for (uint32_t& pixel : picture.Pixels) pixel &= 0xFFFFFF;
    return picture;
}

std::vector<uint8_t> Jpeg_Write(std::span<const uint32_t> pixels, int stride, int width, int height, int quality) {
    Written written;
    // After a failure the library has perhaps freed these bytes already.
    if (!Encode(pixels, stride, width, height, quality, written)) return {};
    std::vector<uint8_t> bytes(written.Bytes, written.Bytes + written.Size);
    free(written.Bytes);
    return bytes;
}
