#include "render/picture_file.h"

#include <png.h>
#include <turbojpeg.h>

#include <memory>

#include "core/type.h"

static constexpr int MAX_PICTURE_SIZE = 8192;

static Pixels CreatePixels(int width, int height) {
    if (width > MAX_PICTURE_SIZE || height > MAX_PICTURE_SIZE) throw DataError("the picture is too large");
    return {width, height, Bytes(size_t(width) * size_t(height) * 4)};
}

namespace {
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
    const bool isCmyk = colorSpace == TJCS_CMYK || colorSpace == TJCS_YCCK;
    const int format = isCmyk ? TJPF_CMYK : TJPF_RGBA;
    if (tjDecompress2(reader.get(), file.data(), size, out.rgba.data(), width, 0, height, format, TJFLAG_BOTTOMUP) &&
        tjGetErrorCode(reader.get()) == TJERR_FATAL)  // an incomplete picture is used as far as it goes
        fail();
    if (isCmyk)
        for (size_t i = 0; i < out.rgba.size(); i += 4) {  // stored inverted: 255 means no ink
            for (size_t channel = i; channel < i + 3; ++channel)
                out.rgba[channel] = std::uint8_t(out.rgba[channel] * out.rgba[i + 3] / 255);
            out.rgba[i + 3] = 255;
        }
    return out;
}

Pixels ReadPicture(ByteView file) {
    if (file.size() >= 8 && !png_sig_cmp(file.data(), 0, 8)) return ReadPng(file);
    if (file.size() >= 3 && file[0] == 0xFF && file[1] == 0xD8 && file[2] == 0xFF) return ReadJpeg(file);
    throw DataError("this is neither a PNG nor a JPEG picture");
}

Bytes WritePng(int width, int height, ByteView rgbRows) {
    Png png;
    png.width = unsigned(width);
    png.height = unsigned(height);
    png.format = PNG_FORMAT_RGB;
    png.flags = PNG_IMAGE_FLAG_FAST;
    Bytes out(PNG_IMAGE_PNG_SIZE_MAX(png));
    png_alloc_size_t size = out.size();
    if (!png_image_write_to_memory(&png, out.data(), &size, false, rgbRows.data(), -3 * width, nullptr)) png.Fail();
    out.resize(size);
    return out;
}
