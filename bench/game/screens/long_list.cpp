// Compares scrolling 100,000 entries with scrolling 20, in a list that reuses the objects of its rows.
#include "bench/figure.h"
#include "game/screens/custom_ui_wrap_content.h"
#include "tests/game/built_content.h"
#include "ui/interface.h"
#include "ui/label.h"
#include "ui/sprite.h"
#include "world/template.h"
#include "world/world.h"

// A clipped scroll view is built over a list with twelve row objects, which is told how many
// entries it stands for and is then scrolled frame by frame. Both list lengths get the same twelve
// rows, so the ratio of their times shows what the number of entries costs. The main function
// measures both lengths three times and keeps the smaller time of each.
static double SecondsPerFrame(int count) {
    World world;
    Interface::Attach(world);
    std::string text = R"(
- camera
  Camera isOrthographic=true
  - root
    Root
    - view
      DrawLayer depth=1 clips=true region=(-200, -300, 400, 300)
      ScrollView
      - list
        CustomUIWrapContent itemSize=40)";
    // Twelve rows of 40 cover 480, more than the 300 that the view shows. The indentation places
    // them below `list`, and each piece starts with a line break because the text before it ends
    // without one.
    for (int i = 0; i < 12; ++i)
        text +=
            "\n        - row\n          Sprite sprite=RowOdd width=380 height=38 pivot=Top\n          - name\n"
            "            Label width=200 height=30\n          - icon position=(-150, 0, 0)\n"
            "            Sprite sprite=IconTrophy width=30 height=30";
    Ref<CustomUIWrapContent> list = ReadTemplate("list", text + "\n")->root->Copy()->Below<CustomUIWrapContent>();
    Ref<ScrollView> scrollView = list->Host()->Above<ScrollView>();
    // The last digit alone is shown, so a label holds one character whether the index is 7 or
    // 99,999, and text length doesn't favour the short list.
    list->onInitializeItem = {
        nullptr, [](Ref<Object> row, int, int index) { row->Below<Label>()->SetText(std::to_string(index % 10)); }};
    list->ResetContents(count);
    // 20 entries give (800 - 300) / 20 = 25 steps, and 100,000 entries give 199,985.
    const int stepCount = (count * 40 - 300) / 20;  // frames from the list's start to its end, at half a row per frame
    // Both variables outlive a call of `scroll`, so each run goes on where the last one stopped.
    int step = 0, direction = 1;
    const auto scroll = [&] {
        for (int frame = 0; frame < 200; ++frame) {
            if (step + direction < 0 || step + direction > stepCount) direction = -direction;
            step += direction;
            scrollView->MoveBy({0, 20.f * float(direction)});
            world.Step(1 / 60.f);
        }
    };
    // An untimed pass does the first-time work before the measurement.
    scroll();
    return Bench::BestSeconds(50, scroll) / 200;
}

int main() {
    BuiltContent content;
    double longListSeconds = 1, shortListSeconds = 1;
    for (int round = 0; round < 3; ++round) {  // in turns, because the machine's speed can change meanwhile
        longListSeconds = std::min(longListSeconds, SecondsPerFrame(100000));
        shortListSeconds = std::min(shortListSeconds, SecondsPerFrame(20));
    }
    Bench::Report("scrolling a list of 100,000 rows / of 20", longListSeconds / shortListSeconds, 1.5);
    return Bench::s_exitCode;
}
