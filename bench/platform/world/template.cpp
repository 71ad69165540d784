// Compares reading and copying a template, whose fields refer to 420 objects, with building the same objects in code.
#include "world/template.h"

#include <map>

#include "bench/figure.h"
#include "world/world.h"

using Bench::BestSeconds, Bench::Report;

class Piece : public Component {
public:
    std::string text;
    float size = 1;
    Vector2 extent;
    Color tint;
    Ref<Object> icon, label;
    FIELDS(text, size, extent, tint, icon, label)
};
COMPONENT(Piece, Component)
#define TEN(n) n##0, n##1, n##2, n##3, n##4, n##5, n##6, n##7, n##8, n##9
#define SEVENTY_NAMES TEN(a), TEN(b), TEN(c), TEN(d), TEN(e), TEN(f), TEN(g)
struct Row {
    // The macro expands to the seventy fields a0 to a9, b0 to b9 and so on up to g9.
    Ref<Piece> SEVENTY_NAMES;
    FIELDS(SEVENTY_NAMES)
};
class Panel : public Component {
public:
    // These seventy references and five rows of seventy make the 420 references of the screen.
    Ref<Piece> SEVENTY_NAMES;
    std::vector<Row> rows;
    FIELDS(SEVENTY_NAMES, rows)
};
COMPONENT(Panel, Component)

static std::string PieceLines(const std::string& indent) {
    std::string lines;
    for (char letter = 'a'; letter <= 'g'; ++letter)
        for (int i = 0; i < 10; ++i) {
            // Builds "a0" to "g9", which must match the names from SEVENTY_NAMES, as the text
            // names the fields by them.
            std::string name = letter + std::to_string(i);
            lines += indent + "- " + name + " <Piece> position=(" + std::to_string(i * 20) + ", 40, 0)\n";
            lines += indent + "  Piece text=\"Term" + name + "\" size=24 extent=(120, 40) tint=#FFD75E\n";
        }
    return lines;
}

int main() {
    std::map<std::string, std::unique_ptr<Template>> assets;
    // The lookup goes by name alone and ignores the type. An unknown name creates an empty entry,
    // so the result is then null.
    SetAssetSource([&](const Type&, std::string_view name) -> Ref<Asset> { return assets[std::string(name)].get(); });
    // Must be there before the screen is read, since each of its pieces names this template as
    // <Piece>.
    assets["Piece"] =
        ReadTemplate("Piece", "- Piece\n  Piece\n  - icon\n    Piece size=3\n  - label\n    Piece text=x\n");
    std::string text = "- Panel active=false\n  Panel\n" + PieceLines("  ");
    for (int row = 0; row < 5; ++row) text += "  - rows" + std::to_string(row) + "\n" + PieceLines("    ");

    World world;
    std::unique_ptr<Template> screen;
    double readSeconds = BestSeconds(30, [&] {
        screen = ReadTemplate("Screen", text);
        world.Step(0.001f);  // deletes the objects of the last round
    });
    // g9 of the fifth row is the last reference in the text. If it is set, the reading got to the
    // end, and the times below belong to a complete screen.
    if (!screen->root || !screen->root->Get<Panel>()->rows.at(4).g9) return 1;
    Ref<Object> copy;
    double copySeconds = BestSeconds(30, [&] {
        copy = screen->root->Copy();
        copy->Destroy();
        // The deletion is timed here as it is in the other two rounds, so that the ratios compare
        // equal work.
        world.Step(0.001f);
    });
    double buildSeconds = BestSeconds(30, [&] {
        Ref<Object> top = Object::CreateTemplate("top");
        // A copy of the Piece template consists of three objects, the piece with its icon and its
        // label, so 420 references stand for 1,260 objects.
        for (int i = 0; i < 420 * 3; ++i) {
            auto piece = Object::CreateTemplate("piece", top)->Add<Piece>();
            piece->text = "Term";
            piece->extent = {120, 40};
        }
        top->Destroy();
        world.Step(0.001f);
    });
    Report("reading a screen of 420 references / building its objects", readSeconds / buildSeconds, 10);
    Report("copying a screen of 420 references / building its objects", copySeconds / buildSeconds, 2);
    // The map is declared before the world and would outlive it. Clearing it here destroys the
    // templates while the world still exists.
    assets.clear();
    return Bench::s_exitCode;
}
