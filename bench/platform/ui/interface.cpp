// Measures the interface with an unchanged screen, one changed text, a scrolled list, and names in many alphabets.
#include "ui/interface.h"

#include <fstream>
#include <map>

#include "bench/figure.h"
#include "ui/inner.h"
#include "ui/label.h"
#include "ui/layout.h"
#include "ui/scroll_view.h"
#include "ui/sprite.h"
#include "world/world.h"

using Bench::BestSeconds, Bench::Report;

// Each measurement builds a TestScreen of its own, a world with a camera, a root, an atlas of one
// icon and one font, adds widgets below the root and runs frames with Step. The measurements in
// SecondsOf100Frames, WidgetsPaintedForOneText and ScrollTimePerCopyTime first run eight frames,
// so that building the screen isn't counted. Fonts for further scripts come from the global asset
// source: main first installs an empty list, and CompareNames then replaces it with GameFonts, so
// the order in main matters.
class TestScreen {
public:
    TestScreen() {
        Render::Attach(world);
        Interface::Attach(world);
        Ref<Camera> camera = Object::Create("camera")->Add<Camera>();
        // Keeps the object that holds the Root, because the widgets are created below it.
        root = Object::Create("root", camera->Host())->Add<Root>()->Host();
        atlas = Object::CreateTemplate("atlas")->Add<Atlas>();
        atlas->texture = picture;
        atlas->sprites = {{"icon", {0, 0, 1, 1}, {40, 40}, {}}};
        std::ifstream file("/usr/share/fonts/truetype/nanum/NanumGothicBold.ttf", std::ios::binary);
        font = std::make_unique<Font>(Bytes(std::istreambuf_iterator<char>(file), {}));
    }
    // Runs before the members are destroyed, so the world, picture and font still exist when the
    // atlas goes.
    ~TestScreen() { atlas->Host()->Destroy(); }
    void AddSprite(const Ref<Object>& parent, Vector2 place) {
        Ref<Sprite> sprite = Object::Create("sprite", parent)->Add<Sprite>();
        sprite->Host()->SetLocalPosition({place, 0});
        sprite->SetAtlas(atlas);
        sprite->SetSprite("icon");
    }
    Ref<Label> AddLabel(const Ref<Object>& parent, std::string text) {
        Ref<Label> label = Object::Create("label", parent)->Add<Label>();
        label->SetFont(font.get());
        label->SetText(std::move(text));
        return label;
    }
    void Step(int frames = 1) {
        for (; frames > 0; --frames) world.Step(1 / 60.f);
    }
    // Members are destroyed in reverse order. The font and picture stand before the world, so they
    // outlive the labels and sprites that use them.
    std::unique_ptr<Font> font;
    Ref<Texture> picture = Own<Texture>(std::make_unique<Texture>(4, 4));
    World world;
    Ref<Object> root;
    Ref<Atlas> atlas;
};

// Half of the widgets are sprites and half are labels, so 1,000 means 500 of each. The result is
// for 100 frames, which cancels out in the ratio that main reports.
static double SecondsOf100Frames(int widgetCount) {
    TestScreen screen;
    for (int i = 0; i < widgetCount / 2; ++i) {
        screen.AddSprite(screen.root, {i, i});
        screen.AddLabel(screen.root, "text");
    }
    screen.Step(8);
    return BestSeconds(2000, [&] { screen.Step(100); });
}

static double WidgetsPaintedForOneText() {
    TestScreen screen;
    Ref<Label> lastLabel;
    for (int i = 0; i < 1000; ++i) lastLabel = screen.AddLabel(screen.root, "0:59");
    screen.Step(8);
    // Changes one label and draws a single frame, so the statistics read below belong to this
    // change.
    lastLabel->SetText("0:58");
    screen.Step();
    const DrawStats& stats = Interface::Stats();
    // A rebuilt layer counts as all 1,000 widgets, so a full rebuild can't pass for a small
    // repaint.
    return stats.layersRebuilt ? 1000 : stats.widgetsPainted;
}

// Divides the time of a frame that moves the list by the time of copying its vertices once, which
// makes the figure less dependent on the machine's speed.
static double ScrollTimePerCopyTime() {
    TestScreen screen;
    Ref<ScrollView> scrollView = Object::Create("view", screen.root)->Add<DrawLayer>()->Host()->Add<ScrollView>();
    scrollView->Layer()->SetClips(true);
    scrollView->Layer()->SetRegion({-200, -200, 400, 400});
    Ref<Grid> grid = Object::Create("grid", scrollView->Host())->Add<Grid>();
    grid->SetCellHeight(60);
    grid->SetCellsPerLine(1);
    // 200 rows of 60 are 12,000 high in a view of 400, so most of them lie outside the clipped
    // region.
    for (int cell = 0; cell < 200; ++cell) {
        Ref<Object> row = Object::Create("row", grid->Host());
        for (int i = 0; i < 20; ++i) screen.AddSprite(row, {i * 15 - 150, 0});
    }
    // Called once after all rows exist, and before the view's position is reset.
    grid->Reposition();
    scrollView->ResetPosition();
    screen.Step(8);
    const std::vector<QuadVertex>& vertices = InterfaceState::Of(screen.world).list.back().quads.buffer->vertices;
    std::vector<QuadVertex> copy(vertices.size());
    double copySeconds = BestSeconds(2000, [&] {
        std::copy(vertices.begin(), vertices.end(), copy.begin());
        // Tells the compiler that the copied memory may be read here, so it can't remove the
        // copying.
        asm volatile("" : : "r"(copy.data()) : "memory");
    });
    float step = 1;
    return BestSeconds(2000,
                       [&] {
                           // The sign flips with each run, so the list moves by one unit to and
                           // fro and stays in place however many runs there are.
                           scrollView->MoveBy({0, step = -step});
                           screen.Step();
                       }) /
           copySeconds;
}

class GameFonts {  // some of the game's fonts, with all characters
public:
    GameFonts() {
        for (const char* file : {"dejavu/DejaVuSans", "droid/DroidSansFallbackFull", "noto/NotoSansDevanagari-Bold",
                                 "noto/NotoSansThai-Bold", "noto/NotoColorEmoji"}) {
            std::ifstream fontFile("/usr/share/fonts/truetype/" + std::string(file) + ".ttf", std::ios::binary);
            m_fonts.emplace(file, std::make_unique<Font>(Bytes(std::istreambuf_iterator<char>(fontFile), {})));
            // The list names one font per line, with the same text that serves as its key in the
            // map.
            m_list.text += std::string(file) + "\n";
        }
        // A request for a TextAsset gets the list, whatever its name. Any other request is taken
        // for a font's name, and `at` throws if the map lacks it.
        SetAssetSource([this](const Type& type, std::string_view name) -> Ref<Asset> {
            if (&type == &TypeOf<TextAsset>()) return &m_list;
            return m_fonts.at(std::string(name)).get();
        });
    }
    // The source captures `this`, so it must be withdrawn before the list and the fonts are gone.
    ~GameFonts() { SetAssetSource({}); }

private:
    TextAsset m_list;
    std::map<std::string, std::unique_ptr<Font>> m_fonts;
};

// Returns the milliseconds per frame while each frame writes another player's name into one of 12 rows.
static double NameScrollMilliseconds(std::span<const char* const> names) {
    // 200 frames go round the 12 rows, so player 14 is written into row 2.
    constexpr size_t ROWS = 12, PLAYERS = 200;
    TestScreen screen;
    std::vector<Ref<Label>> rows;
    for (size_t i = 0; i < ROWS; ++i) {
        rows.push_back(screen.AddLabel(screen.root, ""));
        rows.back()->Host()->SetLocalPosition({0, float(i) * 40 - 240, 0});
        rows.back()->SetWidth(300);
        rows.back()->SetOutline(3);
    }
    return BestSeconds(20,
                       [&] {
                           for (size_t player = 0; player < PLAYERS; ++player) {
                               const std::string name = names[player % names.size()];
                               // The number makes each text new. Six names repeat evenly over 12
                               // rows, so without it row 2 would get the same Latin name each time
                               // and nothing would change. Player 14 gives "Sebastian 14".
                               rows[player % ROWS]->SetText(EscapeText(name) + " " + std::to_string(player));
                               screen.Step();
                           }
                       }) *
           1000 / double(PLAYERS);
}

static void CompareNames() {
    // Must live through both measurements, since the labels' further fonts come from it.
    const GameFonts fonts;
    static constexpr const char* LATIN_NAMES[] = {"Alexander", "Charlotte", "Sebastian",
                                                  "Elisabeth", "Benjamin",  "Catherine"};
    static constexpr const char* MIXED_NAMES[] = {"أحمد الشريف", "שירה כהן",     "आदित्य क्षत्रिय", "สมศักดิ์",
                                                  "王小明你好",  "さくら楽しい", "김민수",       "Дмитрий",
                                                  "Ελευθερία",   "Jürgen 👑🔥🇧🇷"};
    // Both sets run on the same screen layout with the same fonts at hand, so the names alone
    // differ.
    const double latinMs = NameScrollMilliseconds(LATIN_NAMES), mixedMs = NameScrollMilliseconds(MIXED_NAMES);
    std::printf("# a frame takes %.3f ms with Latin names, %.3f ms with names of ten scripts\n", latinMs, mixedMs);
    Report("scrolling names of ten scripts / Latin names", mixedMs / latinMs, 2);
}

int main() {
    TextAsset emptyFontList;
    // The lambda refers to a local variable of main, which outlives the source, because
    // CompareNames replaces it.
    SetAssetSource([&](const Type& type, std::string_view) -> Ref<Asset> {
        return &type == &TypeOf<TextAsset>() ? &emptyFontList : nullptr;
    });
    Report("an unchanged screen of 1,000 widgets / of ten", SecondsOf100Frames(1000) / SecondsOf100Frames(10), 1.3);
    Report("widgets painted for one new text among 1,000", WidgetsPaintedForOneText(), 1);
    // A limit below 1 is possible because moving the list needn't write its vertices again.
    Report("scrolling 200 cells of 20 widgets / copying their vertices", ScrollTimePerCopyTime(), 0.1);
    CompareNames();
    return Bench::s_exitCode;
}
