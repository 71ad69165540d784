/*
 * Holds a picture as an encoded file, as pixels or as a copy on the graphics card, and moves it
 * there in small steps. PrepareStep does one step; PrepareForUse repeats it until the texture can
 * be drawn, while ContinueUploads works through a queue within a time limit. UnloadUnusedTextures
 * counts frames and releases copies that have not been used lately, provided that the file is
 * still there to rebuild them. Write discards the file, because it no longer matches the picture.
 * For drawing into a texture, RenderTarget adds multisampled buffers, which BlitInto resolves.
 */
#include <algorithm>
#include <chrono>
#include <cstring>
#include <deque>

#include "core/log.h"
#include "core/preparing.h"
#include "render/card.h"
#include "render/picture_file.h"

static constexpr int MAX_TEXTURE_SIZE = 8192;
static constexpr GLenum UPLOAD_TEXTURE_UNIT = GL_TEXTURE7;  // keeps Frame's cache of bound textures valid

Texture::Texture(int width, int height, int channels) : inner(std::make_unique<Inner>()) {
    inner->width = std::clamp(width, 1, MAX_TEXTURE_SIZE);
    inner->height = std::clamp(height, 1, MAX_TEXTURE_SIZE);
    inner->channels = channels == 1 ? 1 : 4;
}
Texture::~Texture() { inner->Release(); }

// Multiplies colours with their alpha, so that transparent pixels add no dark edges when a picture is scaled. Returns
// true if the picture has such pixels.
static bool Premultiply(std::span<std::uint8_t> pixels) {
    bool hasTransparentPixels = false;
    for (size_t i = 0; i < pixels.size(); i += 4) {
        unsigned alpha = pixels[i + 3];
        if (alpha == 255) continue;
        hasTransparentPixels = true;
        // Adding 127 rounds to the nearest value: 201 with alpha 128 becomes 101, not 100. Running
        // this twice over the same pixels would darken them, so callers pass only pixels that are
        // not multiplied yet.
        for (size_t c = i; c < i + 3; ++c) pixels[c] = std::uint8_t((pixels[c] * alpha + 127) / 255);
    }
    return hasTransparentPixels;
}

std::unique_ptr<Texture> Texture::Decode(ByteView picture, bool hasMipmaps) {
    Preparing::Report(EPreparedResource::Picture, LoadingAssetName());
    Pixels decodedPicture = ReadPicture(picture);
    auto texture = std::make_unique<Texture>(decodedPicture.width, decodedPicture.height);
    Inner& target = *texture->inner;
    target.hasMipmaps = hasMipmaps;
    target.sourceFile.assign(picture.begin(), picture.end());
    target.pixels = std::move(decodedPicture.rgba);
    target.isPremultiplied = Premultiply(target.pixels);
    return texture;
}

// If pictures can be drawn, this one is decoded while it is uploaded, which is usually at once.
static std::unique_ptr<Texture> ReadTexture(ByteView picture) {
    if (!Render::IsOpen()) return Texture::Decode(picture);
    Preparing::Report(EPreparedResource::Picture, LoadingAssetName());
    auto texture = std::make_unique<Texture>(1, 1);
    Texture::Inner& target = *texture->inner;
    target.hasMipmaps = true;
    target.sourceFile.assign(picture.begin(), picture.end());
    // The reader gets the texture's own copy of the file, since it goes on reading after this
    // function has returned.
    target.unreadRows = std::make_unique<PictureReader>(target.sourceFile);
    target.width = target.unreadRows->Width();
    target.height = target.unreadRows->RowsLeft();
    return texture;
}

int Texture::Width() const { return inner->width; }
int Texture::Height() const { return inner->height; }

void Texture::Write(int x, int y, int width, int height, ByteView pixels) {
    Inner& target = *inner;
    // A negative width would turn into a huge size_t, so it is raised to 0 here and rejected
    // below.
    size_t rowBytes = size_t(std::max(width, 0)) * size_t(target.channels);
    if (x < 0 || y < 0 || width <= 0 || height <= 0 || x + width > target.width || y + height > target.height ||
        pixels.size() < rowBytes * size_t(height))
        return Log(ELog::Error, "Pixels were written outside the texture " + name);
    // Rows still to be read would later overwrite the new pixels. Reading them can also set
    // isPremultiplied, so this must come before the test below.
    if (target.unreadRows) target.PrepareForUse();
    Bytes premultipliedPixels;
    if (target.isPremultiplied) {
        premultipliedPixels.assign(pixels.begin(), pixels.end());
        Premultiply(premultipliedPixels);
        pixels = premultipliedPixels;
    }
    if (target.IsUploaded()) return target.UploadRegion(x, y, width, height, pixels);
    // The write may cover only a part, so the rest is decoded first, while the file is still
    // there.
    target.RestorePixels();
    target.sourceFile = Bytes();  // the file is no longer up to date
    size_t targetRowBytes = size_t(target.width) * size_t(target.channels);
    target.pixels.resize(targetRowBytes * size_t(target.height));
    for (size_t i = 0; i < size_t(height); ++i)
        std::memcpy(&target.pixels[(size_t(y) + i) * targetRowBytes + size_t(x) * size_t(target.channels)],
                    &pixels[i * rowBytes], rowBytes);
}

// -- copy on the graphics card
static void SendPixels(int x, int y, int width, int height, int channels, ByteView pixels) {
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);  // rows may have any length
    glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, width, height, channels == 1 ? GL_RED : GL_RGBA, GL_UNSIGNED_BYTE,
                    pixels.data());
}

// Rows that are decoded and uploaded together: about 100 kB, which is too little to delay a frame.
static int RowsPerStep(int width) { return std::max(25'000 / width, 1); }

void Texture::Inner::UploadRegion(int x, int y, int w, int h, ByteView pixelRows) {
    glActiveTexture(UPLOAD_TEXTURE_UNIT);
    glBindTexture(GL_TEXTURE_2D, m_handle);
    SendPixels(x, y, w, h, channels, pixelRows);
    // Only marked here, so that several writes before the next use cost a single generation of
    // mipmaps.
    areMipmapsOutdated = hasMipmaps;
    // Without a file the texture is no longer unloaded, which would lose the written pixels.
    sourceFile = Bytes();
}

static int s_frameNumber = 0;
GLuint Texture::Inner::PrepareForUse() {
    lastUsedFrame = s_frameNumber;
    while (PrepareStep()) continue;
    return m_handle;
}

// Does the first outstanding step and returns true, or returns false if nothing was left to do.
// Mipmaps come last because they are computed from the finished rows. A new picture of 1000 by 60
// pixels with mipmaps takes one call for storage, three for 25, 25 and 10 rows and one for
// mipmaps; the sixth returns false.
bool Texture::Inner::PrepareStep() {
    if (!IsUploaded()) {
        Upload();
    } else if (unreadRows) {
        UploadNextRows();
    } else if (std::exchange(areMipmapsOutdated, false)) {
        glActiveTexture(UPLOAD_TEXTURE_UNIT);
        glBindTexture(GL_TEXTURE_2D, m_handle);
        glGenerateMipmap(GL_TEXTURE_2D);
    } else {
        return false;
    }
    return true;
}

void Texture::Inner::RestorePixels() {  // decodes the file again
    if (!pixels.empty() || sourceFile.empty()) return;
    Preparing::Report(EPreparedResource::Picture, "again");
    pixels = ReadPicture(sourceFile).rgba;
    Premultiply(pixels);
}

void Texture::Inner::Upload() {
    // The old framebuffer refers to the previous texture handle, so EnsureRenderTarget has to
    // build another.
    renderTarget.reset();
    m_context = {};
    ++Render::Counts().textures;
    glActiveTexture(UPLOAD_TEXTURE_UNIT);
    glGenTextures(1, &m_handle);
    glBindTexture(GL_TEXTURE_2D, m_handle);
    // Storage is allocated once with all its levels. For 300 by 100 pixels, 300 >> 8 is 1 and 300
    // >> 9 is 0, which gives 9 levels, down to a single pixel.
    int mipmapLevels = 1;
    while (hasMipmaps && std::max(width, height) >> mipmapLevels) ++mipmapLevels;
    glTexStorage2D(GL_TEXTURE_2D, mipmapLevels, channels == 1 ? GL_R8 : GL_RGBA8, width, height);
    // Shaders see a texture with one channel as white, with the stored byte as alpha.
    if (channels == 1) {
        for (const int color : {GL_TEXTURE_SWIZZLE_R, GL_TEXTURE_SWIZZLE_G, GL_TEXTURE_SWIZZLE_B})
            glTexParameteri(GL_TEXTURE_2D, GLenum(color), GL_ONE);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_SWIZZLE_A, GL_RED);
    }
    areMipmapsOutdated = hasMipmaps;
    if (!pixels.empty()) {
        SendPixels(0, 0, width, height, channels, pixels);
        pixels = Bytes();  // `{}` would not release the memory
    } else if (!sourceFile.empty()) {
        // A reader that has not begun, as ReadTexture leaves it, is used as it is. One that has
        // already delivered rows is replaced, because the new storage needs them all.
        if (unreadRows && unreadRows->RowsLeft() == height) return;
        Preparing::Report(EPreparedResource::Picture, "again");
        unreadRows = std::make_unique<PictureReader>(sourceFile);
    } else {
        // New storage has undefined contents, so it is filled with zeros, in blocks to keep the
        // buffer small.
        const Bytes emptyRows(size_t(width) * size_t(channels) * size_t(RowsPerStep(width)));
        for (int y = 0; y < height; y += RowsPerStep(width))
            SendPixels(0, y, width, std::min(height - y, RowsPerStep(width)), channels, emptyRows);
    }
}

void Texture::Inner::UploadNextRows() {
    std::unique_ptr<PictureReader> reader = std::move(unreadRows);  // dropped if the picture is damaged
    // Rows arrive from the highest y down to 0. If 60 are left and 25 are read, 35 remain, so the
    // block goes to y = 35 with a height of 25.
    const int topRow = reader->RowsLeft();
    Bytes rows = reader->ReadRows(RowsPerStep(width));
    // Blocks sent earlier without setting this were opaque, and multiplying leaves opaque pixels
    // unchanged, so the flag holds for the whole picture.
    if (Premultiply(rows)) isPremultiplied = true;
    glActiveTexture(UPLOAD_TEXTURE_UNIT);
    glBindTexture(GL_TEXTURE_2D, m_handle);
    SendPixels(0, reader->RowsLeft(), width, topRow - reader->RowsLeft(), channels, rows);
    if (reader->RowsLeft() > 0) unreadRows = std::move(reader);
}

const RenderTarget& Texture::Inner::EnsureRenderTarget() {
    // Must come first: an upload drops the render target, and rows that arrived later would cover
    // what was drawn.
    const GLuint texture = PrepareForUse();
    if (!renderTarget) renderTarget = std::make_unique<RenderTarget>(width, height, texture);
    isPremultiplied = true;
    return *renderTarget;
}

void Texture::Inner::Release() {
    renderTarget.reset();
    unreadRows.reset();
    if (m_handle && m_context.MustBeFreed()) {
        --Render::Counts().textures;
        glDeleteTextures(1, &m_handle);
    }
    m_handle = 0;
}

// -- unloading unused textures
static std::vector<Ref<Texture>>& UnloadableTextures() {
    static auto* textures = new std::vector<Ref<Texture>>;
    return *textures;
}

void Texture::UnloadAfter(int frames) {
    // Adds the texture only if its limit was 0, so changing a limit makes no second entry. A limit
    // of 0 ends unloading.
    if (std::exchange(inner->maxUnusedFrames, frames) == 0) UnloadableTextures().emplace_back(this);
}

void UnloadUnusedTextures() {
    ++s_frameNumber;
    std::erase_if(UnloadableTextures(), [](const Ref<Texture>& t) { return !t || !t->inner->maxUnusedFrames; });
    for (const Ref<Texture>& texture : UnloadableTextures()) {
        Texture::Inner& inner = *texture->inner;
        // With a limit of 30, a texture last used in frame 100 is released in frame 131.
        if (inner.IsUploaded() && !inner.sourceFile.empty() &&
            s_frameNumber - inner.lastUsedFrame > inner.maxUnusedFrames)
            inner.Release();
    }
}

// -- uploading ahead
static std::deque<Ref<Texture>>& WaitingTextures() {
    static auto* textures = new std::deque<Ref<Texture>>;
    return *textures;
}

void UploadLater(Texture& texture) { WaitingTextures().emplace_back(&texture); }

void ContinueUploads() {
    using namespace std::chrono;
    const auto end = steady_clock::now() + 2ms;
    while (!WaitingTextures().empty() && steady_clock::now() < end) {
        const Ref<Texture> texture = WaitingTextures().front();
        // Stays false if the step throws, so that a damaged picture leaves the queue and doesn't
        // block those behind it.
        bool isUnfinished = false;
        if (texture) LogExceptions([&] { isUnfinished = texture->inner->PrepareStep(); });
        if (!isUnfinished) WaitingTextures().pop_front();
    }
}

// -- render targets
static constexpr int SAMPLES_PER_PIXEL = 4;

// Creates two framebuffers: one holds the texture, the other the multisampled buffers that Bind
// selects for drawing. The texture receives the drawing only when BlitInto is given the
// framebuffer that holds it.
RenderTarget::RenderTarget(int w, int h, GLuint texture) : width(w), height(h) {
    ++Render::Counts().renderTargets;
    glGenFramebuffers(1, &m_finishedFramebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, m_finishedFramebuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);

    glGenFramebuffers(1, &m_framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, m_framebuffer);
    auto addBuffer = [&](GLuint& buffer, GLenum format, GLenum attachment) {
        glGenRenderbuffers(1, &buffer);
        glBindRenderbuffer(GL_RENDERBUFFER, buffer);
        glRenderbufferStorageMultisample(GL_RENDERBUFFER, SAMPLES_PER_PIXEL, format, width, height);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, attachment, GL_RENDERBUFFER, buffer);
    };
    addBuffer(m_colorBuffer, GL_RGBA8, GL_COLOR_ATTACHMENT0);
    addBuffer(m_depthBuffer, GL_DEPTH_COMPONENT24, GL_DEPTH_ATTACHMENT);
}

RenderTarget::~RenderTarget() {
    if (!m_context.MustBeFreed()) return;
    --Render::Counts().renderTargets;
    glDeleteFramebuffers(1, &m_framebuffer);
    glDeleteFramebuffers(1, &m_finishedFramebuffer);
    glDeleteRenderbuffers(1, &m_colorBuffer);
    glDeleteRenderbuffers(1, &m_depthBuffer);
}

void RenderTarget::Bind() const {
    glBindFramebuffer(GL_FRAMEBUFFER, m_framebuffer);
    glViewport(0, 0, width, height);
}

// Merges the samples of each pixel into one colour. Both rectangles are the same size, as OpenGL
// ES demands when it resolves samples. Depth is lost afterwards, so further drawing that tests
// depth must clear it first.
void RenderTarget::BlitInto(GLuint framebuffer) const {
    glBindFramebuffer(GL_READ_FRAMEBUFFER, m_framebuffer);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, framebuffer);
    glBlitFramebuffer(0, 0, width, height, 0, 0, width, height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
    constexpr GLenum discardedAttachment = GL_DEPTH_ATTACHMENT;  // saves phones from writing it to memory
    glInvalidateFramebuffer(GL_READ_FRAMEBUFFER, 1, &discardedAttachment);
}

// Runs while static variables are initialized; the constant exists only to trigger the call.
[[maybe_unused]] static const bool s_isReaderAdded = [] {
    AddReader("texture", TypeOf<Texture>(), ReadTexture);
    return true;
}();
