#include "tools/builder/fonts.h"

#include <iconv.h>

#include <sstream>

#include "tools/builder/disk.h"
#include "tools/builder/emoji.h"

namespace Content {

namespace {
struct FontSource {
    std::string name, file;
    std::string characters = {};  // ranges in the format of hb-subset; empty for all
    bool hasColors = false;
};
struct CharacterRows {  // characters of a two-byte character set whose first byte is in this range
    const char* charset;
    int firstRow, lastRow;
};
}  // namespace

static std::set<std::uint32_t> CharactersOf(const CharacterRows& rows) {
    std::set<std::uint32_t> characters;
    const iconv_t converter = iconv_open("UTF-32LE", rows.charset);
    if (converter == iconv_t(-1))
        throw std::runtime_error(std::string("iconv does not know the character set ") + rows.charset);
    for (int row = rows.firstRow; row <= rows.lastRow; ++row)
        for (int column = 0x40; column < 0xFF; ++column) {
            char bytes[] = {char(row), char(column)}, *from = bytes;
            std::uint32_t codePoint = 0;
            char* to = reinterpret_cast<char*>(&codePoint);
            std::size_t bytesLeft = sizeof(bytes), outputLeft = sizeof(codePoint);
            if (!iconv(converter, &from, &bytesLeft, &to, &outputLeft)) characters.insert(codePoint);
        }
    iconv_close(converter);
    return characters;
}

// The most frequent Chinese and Japanese characters, except those also used in Korean, which the main font has.
static std::string CommonIdeographs() {
    std::set<std::uint32_t> characters;
    for (const CharacterRows& rows :
         {CharacterRows{"EUC-CN", 0xB0, 0xD7}, CharacterRows{"EUC-JP", 0xB0, 0xCF}, CharacterRows{"BIG5", 0xA4, 0xC6}})
        characters.merge(CharactersOf(rows));
    for (const std::uint32_t koreanCharacter : CharactersOf({"EUC-KR", 0xCA, 0xFD})) characters.erase(koreanCharacter);
    std::ostringstream list;
    for (const std::uint32_t codePoint : characters) list << std::hex << codePoint << ',';
    return list.str();
}

// If several fonts have a character, the first font in this list is used. Emoji are taken from the colour font.
static std::vector<FontSource> ListFonts() {
    std::vector<FontSource> fonts = {
        {"Main", "nanum/NanumGothicBold.ttf"},
        {"Latin", "dejavu/DejaVuSans.ttf"},  // letters such as "Ä", Arabic, Hebrew, symbols
        {"Chinese", "droid/DroidSansFallbackFull.ttf", CommonIdeographs()},
    };
    for (const char* script : {"Devanagari", "Bengali", "Gurmukhi", "Gujarati", "Tamil", "Telugu", "Kannada",
                               "Malayalam", "Sinhala", "Thai", "Khmer", "Myanmar"})
        fonts.push_back({script, "noto/NotoSans" + std::string(script) + "-Bold.ttf", "900-E7F,1000-109F,1780-17FF"});
    // Letters and ornaments with which players decorate their names.
    fonts.push_back({"Math", "noto/NotoSansMath-Regular.ttf", "1D400-1D7FF"});
    fonts.push_back({"Javanese", "noto/NotoSansJavanese-Bold.ttf", "A9C1-A9C2"});
    fonts.push_back({"Tibetan", "noto/NotoSerifTibetan-Bold.ttf", "F3A-F3D,FD0"});
    // Includes the parts of composed emoji such as flags and families. Skin tones are left out: they'd double the size.
    fonts.push_back({.name = "Emoji",
                     .file = "noto/NotoColorEmoji.ttf",
                     .characters = "23,2A,30-39,200D,20E3,FE0F,2194-2BFF,1F000-1F3FA,1F400-1FAFF,E0020-E007F",
                     .hasColors = true});
    return fonts;
}

static Bytes MakeFontSubset(const Path& font, const FontSource& source) {
    Bytes subset = RunTool({"hb-subset", font, "--unicodes=" + source.characters, "--no-hinting",
                            "--name-IDs=*",  // keeps the licence
                            "--output-file=/dev/stdout"});
    return source.hasColors ? ShrinkEmoji(subset) : subset;
}

Resources MakeFonts(Cache& cache) {
    Resources fonts;
    std::string list;
    for (const FontSource& source : ListFonts()) {
        const Path path = Path("/usr/share/fonts/truetype") / source.file;
        Bytes file = ReadFile(path);
        const auto makeSubset = [&] { return Resources{{"", "font", MakeFontSubset(path, source)}}; };
        if (!source.characters.empty())
            file = cache.Get("cut font 3", {file, AsBytes(source.characters)}, makeSubset)[0].content;
        fonts.push_back({"Fonts/" + source.name, "font", std::move(file)});
        list += fonts.back().name + "\n";
    }
    fonts.push_back({"fonts", "text", Bytes(list.begin(), list.end())});
    return fonts;
}

}  // namespace Content
