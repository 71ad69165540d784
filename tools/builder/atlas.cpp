/*
 * Loads the sprites of a folder in parallel, adds the already rendered ones and arranges them all
 * on one texture, which doubles in width until it is no longer higher than wide. The positions
 * stored in each Sprite are used twice: for the uv values in the template and for drawing the
 * texture. The template's text and the raw pixels form the cache key, so the texture is only drawn
 * and encoded again when one of them changes.
 */
#include "tools/builder/atlas.h"

#include <algorithm>
#include <limits>

#include "core/text.h"
#include "tools/builder/disk.h"
#include "tools/builder/picture.h"

namespace Content {

static constexpr float ZOOM = 2;  // pixels per design unit: sharp on screens up to 1280 pixels high
static constexpr int GAP = 2;     // pixels between sprites
static constexpr int MIN_WIDTH = 256, MAX_SIDE = 4096;

namespace {
struct Sprite {
    std::string name;
    Picture picture;
    // In design units. For a PNG this is the pixel size divided by ZOOM, for an SVG the size that
    // the drawing states.
    Vector2 size;
    std::vector<float> border{0, 0, 0, 0};
    // The top left corner in pixels, counted from the top of the texture. ArrangeSprites sets it.
    int x = 0, y = 0;
};
}  // namespace

static Sprite MakeSprite(const std::string& name, ByteView png) {
    Sprite sprite{name, Picture::Decode(png), {}};
    sprite.size = Vector2(sprite.picture.Width(), sprite.picture.Height()) / ZOOM;
    return sprite;
}

static Sprite ReadSprite(const Path& file, BuildContext& context) {
    Sprite sprite{file.stem().string(), {}, {}};
    if (file.extension() == ".png") return MakeSprite(sprite.name, ReadFile(file));
    if (file.extension() != ".svg") throw SourceError(file, "is not a sprite");
    const std::string svg = context.palette.ReplaceColorNames(ReadText(file), file);
    const std::string& style = context.palette.StyleSheet();
    // The key contains the drawing with the palette's colors filled in, so a changed color draws
    // the sprite again. ZOOM is not part of the key: changing it needs a new number in the
    // conversion's name.
    const Resources drawing = context.cache.Get("sprite 1", {AsBytes(svg), AsBytes(style)}, [&] {
        return Resources{{"", "texture", DrawSvg(svg, style, ZOOM)}};
    });
    sprite.picture = Picture::Decode(drawing[0].content);
    sprite.size = SvgSize(svg);
    const std::string border = RootAttribute(svg, "data-border");
    if (border.empty()) return sprite;
    const std::vector<std::string> sides = Split(border, " ");
    if (sides.size() != 4) throw SourceError(file, "data-border needs left, bottom, right and top");
    for (std::size_t i = 0; i < 4; ++i) sprite.border[i] = Parse<float>(sides[i]).value_or(0);
    return sprite;
}

// Places the tallest sprites first, each as high up as possible. Returns the necessary height.
static int ArrangeSprites(std::vector<Sprite>& sprites, int width) {
    // Sorts pointers, so that the sprites themselves keep their order, which the template and the
    // cache key follow.
    std::vector<Sprite*> sortedSprites;
    for (Sprite& sprite : sprites) sortedSprites.push_back(&sprite);
    std::stable_sort(sortedSprites.begin(), sortedSprites.end(),
                     [](Sprite* a, Sprite* b) { return a->picture.Height() > b->picture.Height(); });
    std::vector<int> columnHeights(std::size_t(width), GAP);  // filled pixels in each column, from the top
    for (Sprite* sprite : sortedSprites) {
        // Each sprite also claims the gap to its right and below it. The first 10 x 10 sprite goes
        // to (2, 2) and fills columns 2 to 13 down to 14, so a second one lands at (14, 2).
        const int columns = sprite->picture.Width() + GAP;
        sprite->y = std::numeric_limits<int>::max();
        for (int x = GAP; x + columns <= width; ++x) {
            // Starting one column further left covers the same heights except for the last column,
            // so this x can't lead to a higher place.
            if (x > GAP && columnHeights[std::size_t(x)] == columnHeights[std::size_t(x - 1)]) continue;
            const int y = *std::max_element(columnHeights.begin() + x, columnHeights.begin() + x + columns);
            // At equal height the leftmost place wins.
            if (y >= sprite->y) continue;
            sprite->x = x;
            sprite->y = y;
        }
        // The sprite is wider than the texture. The huge height makes MakeAtlas try the next width
        // or, at MAX_SIDE, report an error.
        if (sprite->y == std::numeric_limits<int>::max()) return sprite->y;
        std::fill_n(columnHeights.begin() + sprite->x, columns, sprite->y + sprite->picture.Height() + GAP);
    }
    return *std::max_element(columnHeights.begin(), columnHeights.end());
}

// The uv origin is at the bottom, while y counts from the top. A sprite of 64 x 32 pixels at (2,
// 2) in a 256 x 256 texture gets (0.0078125, 0.8671875, 0.25, 0.125), where the second number is 1
// - 34 / 256.
static std::string DescribeAtlas(const std::vector<Sprite>& sprites, const std::string& texture, Vector2 texSize) {
    const auto toText = [](std::initializer_list<float> numbers) {
        std::string text;
        for (const float number : numbers) text += (text.empty() ? "(" : ", ") + Format("{0:0.#######}", number);
        return text + ")";
    };
    const std::string name = texture.substr(texture.rfind('/') + 1);
    std::string text = "- \"" + name + "\"\n  Atlas texture=<" + texture + "> sprites=[";
    for (const Sprite& sprite : sprites) {
        const float width = float(sprite.picture.Width()), height = float(sprite.picture.Height());
        text += std::string(text.back() == '}' ? ",\n" : "\n") + "    {name=\"" + sprite.name + "\", uv=" +
                toText({float(sprite.x) / texSize.x, 1 - (float(sprite.y) + height) / texSize.y, width / texSize.x,
                        height / texSize.y}) +
                ", size=" + toText({sprite.size.x, sprite.size.y}) +
                ", border=" + toText({sprite.border[0], sprite.border[1], sprite.border[2], sprite.border[3]}) + "}";
    }
    return text + "]\n";
}

Resources MakeAtlas(const Source& folder, BuildContext& context, const std::vector<RenderedSprite>& renderedSprites) {
    const std::vector<Path> files = FilesBelow(folder.file);
    std::vector<Sprite> sprites(files.size());
    CallInParallel(files.size(), [&](std::size_t i) {
        sprites[i] = NameFileInErrors(files[i], [&] { return ReadSprite(files[i], context); });
    });
    for (const RenderedSprite& sprite : renderedSprites) sprites.push_back(MakeSprite(sprite.name, sprite.picture));
    int width = MIN_WIDTH, height = ArrangeSprites(sprites, width);
    while (height > width && width < MAX_SIDE) height = ArrangeSprites(sprites, width *= 2);
    if (height > MAX_SIDE) throw SourceError(folder.file, "contains more than fits into one texture");
    // Rounds up to a multiple of 4, such as 258 to 260. This has to happen before DescribeAtlas,
    // which divides by the height. MAX_SIDE is itself such a multiple, so the result stays within
    // it.
    height = (height + 3) / 4 * 4;
    const std::string description = DescribeAtlas(sprites, folder.name, {width, height});
    Bytes parts(description.begin(), description.end());
    // Four bytes per pixel. With the pixels in the key, a repainted sprite of unchanged size also
    // leads to a new texture.
    for (const Sprite& sprite : sprites) {
        const std::uint8_t* from = sprite.picture.At(0, 0);
        parts.insert(parts.end(), from, from + std::size_t(sprite.picture.Width() * sprite.picture.Height()) * 4);
    }
    Resources atlas = context.cache.Get("atlas 1", {parts}, [&] {
        Picture texture(width, height);
        for (const Sprite& sprite : sprites) texture.Place(sprite.picture, sprite.x, sprite.y);
        return Resources{{"", "texture", texture.Encode()}};
    });
    atlas[0].name = folder.name;
    atlas.push_back({folder.name, "template", Bytes(description.begin(), description.end())});
    return atlas;
}

}  // namespace Content
