#include "game/screens/answers.h"

#include "screen_world.h"

TEST(Answers, GoToThoseWhoAskedInTheirOrderIfTheyAreStillShown) {
    ScreenWorld world;
    Ref<Sheet> chest = world.Make(), shop = world.Make();
    UIPopupPanelManager::PlayPopup(chest, false);
    UIPopupPanelManager::PlayPopup(shop, false);
    Event<int> opened;
    std::string told;
    const auto ask = [&](const Ref<Sheet>& asker, char letter) {
        AwaitAnswer(opened, &*asker, [&told, letter](int) { told += letter; });
    };
    ask(chest, 'c');
    ask(shop, 's');
    opened(0);
    opened(0);  // nobody's
    EXPECT_EQ(told, "cs");
    told = "s";
    ask(chest, 'c');
    chest->OutNow();
    opened(0);
    ask(shop, 's');
    shop->Host()->Destroy();
    opened(0);
    EXPECT_EQ(told, "s");
    chest->In();
    ask(chest, 'c');
    DropAnswer(opened, &*world.Make());  // not his question
    opened(0);
    ask(chest, 'c');
    DropAnswer(opened, &*chest);
    opened(0);
    EXPECT_EQ(told, "sc");
}
