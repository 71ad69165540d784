/*
 * Decodes PNG and JPEG data to four bytes per pixel, and writes PNG files. The format is
 * recognized by the first bytes of the data. PictureReader decodes plain PNG files row by row with
 * libpng's older interface; for other files it falls back on ReadPicture and hands out parts of
 * the finished picture. Both ways give the same order of rows. Damaged data ends in a DataError,
 * also where libpng itself reports errors by a jump.
 */
#include "render/picture_file.h"

#include <png.h>
#include <turbojpeg.h>

#include <algorithm>
#include <csetjmp>
#include <cstring>
#include <memory>

#include "core/type.h"

static constexpr int MAX_PICTURE_SIZE = 8192;

static Pixels CreatePixels(int width, int height) {
    // Checked before memory is reserved, as the size comes from the file's header. The largest
    // picture takes 8192 * 8192 * 4 bytes, or 256 MiB.
    if (width > MAX_PICTURE_SIZE || height > MAX_PICTURE_SIZE) throw DataError("the picture is too large");
    return {width, height, Bytes(size_t(width) * size_t(height) * 4)};
}

namespace {
// Frees libpng's data also when an exception is thrown. A copy would free the same data again, so
// copying is disabled.
struct Png : png_image {
    Png() : png_image{} { version = PNG_IMAGE_VERSION; }
    ~Png() { png_image_free(this); }
    Png(const Png&) = delete;
    Png& operator=(const Png&) = delete;
    [[noreturn]] void Fail() const { throw DataError(std::string("the picture is damaged: ") + message); }
};
}  // namespace

static Pixels ReadPng(ByteView file) {
    Png png;
    if (!png_image_begin_read_from_memory(&png, file.data(), file.size())) png.Fail();
    Pixels out = CreatePixels(int(png.width), int(png.height));
    png.format = PNG_FORMAT_RGBA;
    // The negative row length makes libpng store the bottom row first.
    if (!png_image_finish_read(&png, nullptr, out.rgba.data(), -4 * out.width, nullptr)) png.Fail();
    return out;
}

static Pixels ReadJpeg(ByteView file) {
    const std::unique_ptr<void, int (*)(tjhandle)> reader(tjInitDecompress(), tjDestroy);
    const auto fail = [&] { throw DataError(std::string("the picture is damaged: ") + tjGetErrorStr2(reader.get())); };
    int width = 0, height = 0, sampling = 0, colorSpace = 0;
    const auto size = static_cast<unsigned long>(file.size());
    if (tjDecompressHeader3(reader.get(), file.data(), size, &width, &height, &sampling, &colorSpace)) fail();
    Pixels out = CreatePixels(width, height);
    // TurboJPEG doesn't convert these color spaces to RGB, so that is done below. Both formats
    // take four bytes per pixel, so the buffer fits either.
    const bool isCmyk = colorSpace == TJCS_CMYK || colorSpace == TJCS_YCCK;
    const int format = isCmyk ? TJPF_CMYK : TJPF_RGBA;
    if (tjDecompress2(reader.get(), file.data(), size, out.rgba.data(), width, 0, height, format, TJFLAG_BOTTOMUP) &&
        tjGetErrorCode(reader.get()) == TJERR_FATAL)  // an incomplete picture is used as far as it goes
        fail();
    if (isCmyk)
        for (size_t i = 0; i < out.rgba.size(); i += 4) {  // stored inverted: 255 means no ink
            // A channel of 200 with a black value of 128 becomes 200 * 128 / 255 = 100.
            for (size_t channel = i; channel < i + 3; ++channel)
                out.rgba[channel] = std::uint8_t(out.rgba[channel] * out.rgba[i + 3] / 255);
            // The black value turns into alpha only after all three channels have used it.
            out.rgba[i + 3] = 255;
        }
    return out;
}

// The size comes first, since png_sig_cmp reads eight bytes.
static bool IsPng(ByteView file) { return file.size() >= 8 && !png_sig_cmp(file.data(), 0, 8); }

Pixels ReadPicture(ByteView file) {
    if (IsPng(file)) return ReadPng(file);
    if (file.size() >= 3 && file[0] == 0xFF && file[1] == 0xD8 && file[2] == 0xFF) return ReadJpeg(file);
    throw DataError("this is neither a PNG nor a JPEG picture");
}

// -- decoding rows
// libpng reports errors with longjmp, which skips destructors. So functions that call it have no objects to destroy.
struct PictureReader::PngRows {
    explicit PngRows(ByteView file) : m_unreadBytes(file) {
        m_png = png_create_read_struct(PNG_LIBPNG_VER_STRING, this, OnError, [](png_structp, png_const_charp) {});
        m_info = m_png ? png_create_info_struct(m_png) : nullptr;
        if (!m_info) throw std::bad_alloc();
    }
    ~PngRows() { png_destroy_read_struct(&m_png, &m_info, nullptr); }
    PngRows(const PngRows&) = delete;

    bool ReadHeader() {
        // Each method that can fail sets its own jump target, because jumping into a function that
        // has already returned is undefined. After an error, setjmp returns a second time, with a
        // value other than zero.
        if (setjmp(png_jmpbuf(m_png))) return false;
        png_set_read_fn(m_png, this, CopyBytes);
        png_set_user_limits(m_png, MAX_PICTURE_SIZE, MAX_PICTURE_SIZE);
        png_read_info(m_png, m_info);
        // Makes RGB rows four bytes per pixel, too, which ReadRows counts on. Needs the header, so
        // it follows png_read_info.
        png_set_add_alpha(m_png, 255, PNG_FILLER_AFTER);
        return true;
    }
    // True if the pixels need no conversion, apart from a missing alpha channel. Holds for all pictures of the builder.
    bool IsPlain() const {
        const int colorType = png_get_color_type(m_png, m_info);
        // Rows of interlaced pictures are complete only after several passes, and the chunks
        // listed here can require conversions that ReadPng leaves to libpng.
        return (colorType == PNG_COLOR_TYPE_RGB || colorType == PNG_COLOR_TYPE_RGBA) &&
               png_get_bit_depth(m_png, m_info) == 8 && png_get_interlace_type(m_png, m_info) == PNG_INTERLACE_NONE &&
               !png_get_valid(m_png, m_info, PNG_INFO_tRNS | PNG_INFO_gAMA | PNG_INFO_iCCP | PNG_INFO_cHRM);
    }
    int Width() const { return int(png_get_image_width(m_png, m_info)); }
    int Height() const { return int(png_get_image_height(m_png, m_info)); }
    bool ReadRow(std::uint8_t* rgba) {
        if (setjmp(png_jmpbuf(m_png))) return false;
        png_read_row(m_png, rgba, nullptr);
        return true;
    }
    [[noreturn]] void Fail() const { throw DataError(std::string("the picture is damaged: ") + m_error); }

private:
    static void OnError(png_structp png, png_const_charp text) {
        auto& self = *static_cast<PngRows*>(png_get_error_ptr(png));
        // Copies at most 99 characters, so the zero at the end of the array remains.
        std::strncpy(self.m_error, text, sizeof self.m_error - 1);
        // libpng doesn't allow an error handler to return.
        png_longjmp(png, 1);
    }
    static void CopyBytes(png_structp png, png_bytep to, png_size_t count) {
        ByteView& from = static_cast<PngRows*>(png_get_io_ptr(png))->m_unreadBytes;
        // Doesn't return, so the copy below runs only if enough bytes are left.
        if (count > from.size()) png_error(png, "it is incomplete");
        std::memcpy(to, from.data(), count);
        from = from.subspan(count);
    }

    png_structp m_png = nullptr;
    png_infop m_info = nullptr;
    ByteView m_unreadBytes;
    char m_error[100] = "";
};

PictureReader::PictureReader(ByteView file) {
    if (IsPng(file)) {
        m_pngRows = std::make_unique<PngRows>(file);
        if (!m_pngRows->ReadHeader()) m_pngRows->Fail();
        m_width = m_pngRows->Width();
        m_rowsLeft = m_pngRows->Height();
        if (m_pngRows->IsPlain()) return;
        // ReadPicture starts again from the beginning, as the row reader has advanced only its own
        // view of the file.
        m_pngRows = nullptr;
    }
    Pixels pixels = ReadPicture(file);
    m_rgba = std::move(pixels.rgba);
    m_width = pixels.width;
    m_rowsLeft = pixels.height;
}
PictureReader::~PictureReader() = default;

Bytes PictureReader::ReadRows(int count) {
    const size_t rowBytes = size_t(m_width) * 4;
    count = std::min(count, m_rowsLeft);
    m_rowsLeft -= count;
    if (!m_pngRows) {
        // `m_rowsLeft` is already reduced here. For the first 3 of 10 rows it is 7, and rows 7 to
        // 9 are the top of a picture stored from the bottom.
        const auto from = m_rgba.begin() + std::ptrdiff_t(size_t(m_rowsLeft) * rowBytes);
        return Bytes(from, from + std::ptrdiff_t(size_t(count) * rowBytes));
    }
    Bytes rows(size_t(count) * rowBytes);
    // libpng delivers rows from the top, so the buffer is filled from its end.
    for (int row = count; row-- > 0;)
        if (!m_pngRows->ReadRow(&rows[size_t(row) * rowBytes])) m_pngRows->Fail();
    return rows;
}

Bytes WritePng(int width, int height, ByteView rgbRows) {
    Png png;
    png.width = unsigned(width);
    png.height = unsigned(height);
    png.format = PNG_FORMAT_RGB;
    png.flags = PNG_IMAGE_FLAG_FAST;
    // An upper limit for the file's size, computed from the width, height and format set above.
    Bytes out(PNG_IMAGE_PNG_SIZE_MAX(png));
    png_alloc_size_t size = out.size();
    // `size` goes in as the buffer's capacity and comes back as the number of bytes written.
    if (!png_image_write_to_memory(&png, out.data(), &size, false, rgbRows.data(), -3 * width, nullptr)) png.Fail();
    out.resize(size);
    return out;
}
