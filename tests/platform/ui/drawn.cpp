// Records the rectangles that layouts draw: positions relative to the centre of a screen 640 units high, colours, and
// atlas coordinates in per cent. drawn.txt is the expected record. After an intended change, run
// SEEN=write build/test_platform_ui and read the difference.
#include <cstdlib>

#include "core/text.h"
#include "interface_world.h"
#include "ui/inner.h"

namespace {

// Compares a text record of what a table of layouts draws with a stored file. For each Layout the
// test parses the text into a template, copies it under the root, runs frames, lets act change the
// copy, runs more frames and appends a description of the draw list. The description goes call by
// call and rectangle by rectangle, so a change in drawing order shows up as well as a change in
// place or colour. Each layout is removed and the screen size restored before the next one,
// because they all share one world.
struct Layout {
    const char* name;
    const char* text;
    // Runs after the copy has already been through its first frames, so it tests a change to a
    // living layout. Layouts that need no change leave it out and get this empty function.
    std::function<void(Object&)> act = [](Object&) {};
};

// The callers use the result at once without a check, so the name must exist in the layout.
Ref<Object> Find(Object& layout, const char* name) { return layout.Find(name); }

// The record follows the order of this table, and the names become its headings, so moving or
// renaming an entry changes the expected file. In the texts a dash starts an object, deeper
// indentation makes it a child, and the lines without a dash are its components with their fields.
// Some entries are edge cases: the small plate is 12 wide, less than its two borders of 8
// together.
const Layout LAYOUTS[] = {
    {"A plate keeps the size of its corners", R"(
- layout
  - plate
    Sprite sprite=plate width=100 height=60
  - small position=(0, -60, 0)
    Sprite sprite=plate width=12 height=40
)"},
    {"Pivots, scale, rotation, tint and gradient", R"(
- layout
  - a position=(10, 20, 0)
    Sprite sprite=icon width=40 height=20 pivot=TopLeft tint=#FF8000
  - b scale=(2, 1, 1)
    Sprite sprite=icon width=40 height=20 pivot=BottomRight gradient=true gradientTop=#FF0000 gradientBottom=#0000FF
  - c angles=(0, 0, 90)
    Sprite sprite=icon width=40 height=20 pivot=Left order=-1
)"},
    {"Gauges fill from their side", R"(
- layout
  - right
    Sprite sprite=icon width=100 height=20 fill=Right amount=0.3
  - left position=(0, 30, 0)
    Sprite sprite=icon width=100 height=20 fill=Left amount=0.3
  - up position=(0, 60, 0)
    Sprite sprite=icon width=100 height=20 fill=Up amount=0.3
  - down position=(0, 90, 0)
    Sprite sprite=icon width=100 height=20 fill=Down amount=0.3
  - clockwise position=(0, 150, 0)
    Sprite sprite=icon width=100 height=100 fill=Clockwise amount=0.3
  - anticlockwise position=(0, 260, 0)
    Sprite sprite=icon width=100 height=100 fill=Anticlockwise amount=0.3
)"},
    {"A fading parent fades everything below it", R"(
- layout
  - parent
    Sprite sprite=icon width=40 height=20
    - child
      Sprite sprite=icon width=20 height=10 tint=#00FF0080
    - text position=(0, 30, 0)
      Label text="Fading" width=200 height=40 outline=2
)",
     [](Object& layout) { Find(layout, "parent")->Get<Widget>()->SetAlpha(0.5f); }},
    {"Labels fit their boxes", R"(
- layout
  - shrink
    Label text="Too long for its box" size=26 width=120 height=40
  - grow position=(0, 60, 0)
    Label text="Wide" size=26 fit=Grow
  - height position=(0, 160, 0)
    Label text="High and higher" size=26 width=120 fit=Height
  - lines position=(0, -100, 0)
    Label text="Two lines without the others" size=20 width=120 fit=Height lines=2
)"},
    {"Texts are aligned, spaced, outlined and coloured", R"(
- layout
  - left
    Label text="left|top" size=20 width=200 height=80 align=TopLeft
  - right
    Label text="right" size=20 width=200 height=80 align=BottomRight outline=3 outlineTint=#102030
  - spaced position=(0, 90, 0)
    Label text="one [FF0000]two[-] 12" size=20 width=200 height=60 spacing=(4, 6)
  - gradient position=(0, 150, 0)
    Label text="high" size=20 width=200 height=60 gradient=true gradientTop=#FF0000 gradientBottom=#0000FF
)"},
    {"Emoji keep their colours in a tinted text", R"(
- layout
  - label
    Label text="🚀" size=40 width=200 height=80 tint=#FF0000C0 outline=2
)",
     [](Object& layout) {
         // Gives this one label another font and leaves the shared Main font alone. The file comes
         // from the system's font folder, so it must be installed where the test runs.
         Find(layout, "label")->Get<Label>()->SetFont(Own<Font>(TestAssets::ReadFont("noto/NotoColorEmoji.ttf")));
     }},
    {"A window clips and fades its content", R"(
- layout
  - window position=(30, 0, 0)
    DrawLayer clips=true region=(-50, -50, 100, 100) softness=(10, 0) depth=2 alpha=0.5
    - inside position=(40, 0, 0)
      Sprite sprite=icon width=40 height=20
    - inner
      DrawLayer clips=true region=(-20, -80, 100, 100) depth=3
      - icon
        Sprite sprite=icon width=40 height=20
)"},
    {"Grids place their cells", R"(
- layout
  - rows position=(-200, 0, 0)
    Grid cellWidth=50 cellHeight=30 cellsPerLine=2
    - a
      Sprite sprite=icon width=40 height=20
    - b
      Sprite sprite=icon width=40 height=20
    - c
      Sprite sprite=icon width=40 height=20
  - columns
    Grid cellWidth=50 cellHeight=30 cellsPerLine=2 flow=Down pivot=Center
    - a
      Sprite sprite=icon width=40 height=20
    - b
      Sprite sprite=icon width=40 height=20
    - c
      Sprite sprite=icon width=40 height=20
  - table position=(200, 0, 0)
    Grid cellsPerLine=2 padding=(4, 6)
    - a
      Sprite sprite=icon width=40 height=20
    - b
      Sprite sprite=icon width=60 height=40
    - c
      Sprite sprite=icon width=20 height=20
)"},
    {"Anchored sides follow the window", R"(
- layout
  DrawLayer depth=1
  - corner
    Sprite sprite=icon width=40 height=20
    Anchors left={target=/, at=0, offset=14} top={target=/, at=1, offset=-8}
  - bar
    Sprite sprite=icon width=40 height=20
    Anchors left={target=/, at=0, offset=20} right={target=/, at=1, offset=-20} bottom={target=/, at=0, offset=6}
  - next
    Sprite sprite=icon width=40 height=20
    Anchors left={target=/bar, at=0.5, offset=0} bottom={target=/bar, at=1, offset=2}
)",
     [](Object&) { Screen::Set(1024, 768); }},
    {"Gauges, scroll bars and switches show their state", R"(
- layout
  - gauge
    Slider foreground=front value=0.4
    - front
      Sprite sprite=icon width=100 height=20 fill=Right
  - bar position=(0, 60, 0)
    Slider background=back thumb=thumb value=0.5 thumbSize=0.25
    - back
      Sprite sprite=icon width=100 height=20
    - thumb
      Sprite sprite=icon width=20 height=16
  - on position=(0, 100, 0)
    Toggle startsOn=true mark=mark
    - mark
      Sprite sprite=icon width=20 height=16
)"},
    {"A disabled button is grey, and its caption fades", R"(
- layout
  - button
    Button target=back disabledSprite=icon pressedDownOffset=3
    TouchArea
    - back
      Sprite sprite=plate width=100 height=60
    - label
      Label text="Play" size=20 width=80 height=40
)",
     [](Object& layout) { Find(layout, "button")->Get<Button>()->SetLook(Button::Look::Disabled); }},
};

class DrawnLayouts : public InterfaceWorld {
protected:
    // Writes two digits for each channel, alpha last: 255, 128, 0, 255 becomes #FF8000FF. Taking
    // the channel as an int makes it print as a number.
    static std::string HexTint(const QuadVertex& vertex) {
        std::string text = "#";
        for (const int channel : vertex.tint) text += Format("{0:X2}", channel);
        return text;
    }
    // Describes one rectangle as a line: two opposite corners, then the part of the atlas, then
    // the tint where it isn't plain white. The number counts from the first rectangle of the call.
    static std::string Describe(const DrawCall& call, int quad) {
        const QuadVertex* vertices = &call.quads.buffer->vertices[size_t(call.quads.first + quad) * 4];
        // This space and the one that starts each corner make two at the front of the line. The
        // filter for unused rectangles in the other Describe compares with exactly that beginning,
        // so both must change together.
        std::string text = " ";
        for (const int corner : {0, 2}) {  // two opposite corners
            const float halfHeight = 320;  // half the screen's height
            // The matrix gives places on a scale where half the screen's height is 1, so the
            // factor turns them back into units: a y of 0.25 becomes 80.
            const Vector4 place = call.matrix * Vector4(vertices[corner].position, 0, 1) * halfHeight;
            text += Format(" {0:0} {1:0}{2}", std::round(place.x), std::round(place.y), corner ? "" : " to");
        }
        // Coordinates are listed for the test atlas and left out for other textures, such as those
        // of labels. The icon, which covers the first half of the atlas in both directions, reads
        // "part 0 0 to 50 50".
        if (call.texture == SharedAssets().atlasTexture)
            for (const int corner : {0, 2})
                text += Format("{0}{1:0} {2:0}", corner ? " to " : ", part ", std::round(vertices[corner].uv.x * 100),
                               std::round(vertices[corner].uv.y * 100));
        // Corners 0 and 2 are opposite, so a gradient from top to bottom gives two different tints
        // here. Opaque white at both corners prints nothing, one shared tint prints once, and
        // different tints print as "start to end", even if one of them is white.
        const std::string startTint = HexTint(vertices[0]), endTint = HexTint(vertices[2]);
        return text + (startTint == endTint && startTint == "#FFFFFFFF" ? "" : ", " + startTint) +
               (startTint == endTint ? "" : " to " + endTint) + "\n";
    }
    // Goes through the draw list in its own order and puts the window and the fade of a call
    // before its rectangles. The line for the fade appears when alpha is not 1, so 0.5 gives "50%
    // visible".
    std::string Describe() {
        std::string text;
        for (const DrawCall& call : InterfaceState::Of(world).list) {
            // A width of 0 stands for a call without clipping, which gets no window line.
            if (call.window.width > 0)
                text += Format(" window {0:0} {1:0}, {2:0} x {3:0}, softness {4:0} {5:0}\n", call.window.x,
                               call.window.y, call.window.width, call.window.height, call.softness.x, call.softness.y);
            if (call.alpha != 1) text += Format(" {0:0}% visible\n", std::round(call.alpha * 100));
            for (int i = 0; i < call.quads.count; ++i)
                if (const std::string quad = Describe(call, i); !quad.starts_with("  0 0 to 0 0"))
                    text += quad;  // unused rectangles, with all corners at 0 0, are left out
        }
        return text;
    }
};

TEST_F(DrawnLayouts, LookAsRecorded) {
    std::string text;
    for (const Layout& layout : LAYOUTS) {
        const std::unique_ptr<Template> parsedLayout = ReadTemplate("layout", layout.text);
        // The copy under the root is what gets drawn, and it is the copy that act receives, so the
        // parsed template stays as it was read.
        const Ref<Object> copy = parsedLayout->root->Copy(rootObject);
        // These frames let the layout take its first shape, so that act changes something that is
        // already drawn. The three frames after act let the change arrive in the draw list before
        // it is described.
        Step(2);
        layout.act(*copy);
        Step(3);
        text += std::string("== ") + layout.name + "\n" + Describe();
        // Without this the rectangles of the layout would turn up again in the description of the
        // next one.
        copy->Destroy();
        // One of the layouts changes the screen to 1024 by 768, and the fixture sets the size just
        // once, before the loop. The two frames afterwards let the removal and the new size take
        // effect.
        Screen::Set(1136, 640);
        Step(2);
    }
    // The path is relative, so the test has to be started from the project's top folder.
    const Path file = "tests/platform/ui/drawn.txt";
    // Any value of SEEN replaces the record and ends the test without a comparison. The cast to
    // void lets the call stand in the return of a function that returns nothing.
    if (std::getenv("SEEN")) return void(Files::Replace(file, Bytes(text.begin(), text.end())));
    // All layouts are compared as one text, so a single difference fails the test and the headings
    // show which layout it belongs to.
    EXPECT_EQ(ToText(Files::Read(file).value()), text) << "If this is intended, run SEEN=write build/test_platform_ui.";
}

}  // namespace
