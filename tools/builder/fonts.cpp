#include "tools/builder/fonts.h"

#include <iconv.h>

#include <sstream>

#include "tools/builder/disk.h"

namespace Content {

namespace {
struct FontSource {
    std::string name, file;
    std::string characters = {};  // as hb-subset lists them; empty: the font stays whole
};
struct Level {  // of an old character set: rows of two bytes each
    const char* set;
    int firstRow, lastRow;
};
}  // namespace

static std::set<std::uint32_t> CharactersOf(const Level& level) {
    std::set<std::uint32_t> all;
    const iconv_t reader = iconv_open("UTF-32LE", level.set);
    if (reader == iconv_t(-1)) throw std::runtime_error(std::string("Nobody here reads ") + level.set);
    for (int row = level.firstRow; row <= level.lastRow; ++row)
        for (int column = 0x40; column < 0xFF; ++column) {
            char written[] = {char(row), char(column)}, *from = written;
            std::uint32_t code = 0;
            char* to = reinterpret_cast<char*>(&code);
            std::size_t left = sizeof(written), room = sizeof(code);
            if (!iconv(reader, &from, &left, &to, &room)) all.insert(code);
        }
    iconv_close(reader);
    return all;
}

// What Chinese and Japanese write most, but for what the main font has: the ideographs of Korean.
static std::string CommonIdeographs() {
    std::set<std::uint32_t> all;
    for (const Level& level : {Level{"EUC-CN", 0xB0, 0xD7}, Level{"EUC-JP", 0xB0, 0xCF}, Level{"BIG5", 0xA4, 0xC6}})
        all.merge(CharactersOf(level));
    for (const std::uint32_t korean : CharactersOf({"EUC-KR", 0xCA, 0xFD})) all.erase(korean);
    std::ostringstream list;
    for (const std::uint32_t code : all) list << std::hex << code << ',';
    return list.str();
}

static std::vector<FontSource> Sources() {
    std::vector<FontSource> all = {
        {"Main", "nanum/NanumGothicBold.ttf"},
        {"Latin", "dejavu/DejaVuSans.ttf"},  // letters such as "Ä", Greek, Cyrillic, Arabic, Hebrew
        {"Chinese", "droid/DroidSansFallbackFull.ttf", CommonIdeographs()},
        {"Emoji", "ancient-scripts/Symbola_hint.ttf",
         "231A-23F3,2600-27BF,2B50,1F1E6-1F1FF,1F300-1F64F,1F680-1F6FF,1F900-1F9FF"},
    };
    for (const char* script : {"Devanagari", "Bengali", "Gurmukhi", "Gujarati", "Tamil", "Telugu", "Kannada",
                               "Malayalam", "Sinhala", "Thai", "Khmer", "Myanmar"})
        all.push_back({script, "noto/NotoSans" + std::string(script) + "-Bold.ttf", "900-E7F,1000-109F,1780-17FF"});
    return all;
}

static Bytes Cut(const Path& font, const std::string& characters) {
    return RunTool({"hb-subset", font, "--unicodes=" + characters, "--no-hinting", "--output-file=/dev/stdout"});
}

Resources MakeFonts(Cache& cache) {
    Resources made;
    std::string list;
    for (const FontSource& source : Sources()) {
        const Path path = Path("/usr/share/fonts/truetype") / source.file;
        Bytes file = ReadFile(path);
        const auto cut = [&] { return Resources{{"", "font", Cut(path, source.characters)}}; };
        if (!source.characters.empty())
            file = cache.Get("cut font 1", {file, AsBytes(source.characters)}, cut)[0].content;
        made.push_back({"Fonts/" + source.name, "font", std::move(file)});
        list += made.back().name + "\n";
    }
    made.push_back({"fonts", "text", Bytes(list.begin(), list.end())});
    return made;
}

}  // namespace Content
