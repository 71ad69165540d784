// Each close button of a popup closes it, and runs the popup's callback once. Screens look the same at each visit, and
// adapt to the window's size and the language.
#include <regex>

#include "game/lobby/bars/panel_profile_popup.h"
#include "game/lobby/economy/chests/panel_common_reward_popup.h"
#include "game/lobby/economy/offers/panel_buy_popup.h"
#include "game/lobby/economy/offers/panel_offer_special_popup.h"
#include "game/lobby/economy/offers/panel_offer_unlock_popup.h"
#include "game/lobby/economy/offers/panel_purchase_bonus_popup.h"
#include "game/lobby/economy/roulette/panel_roulette.h"
#include "game/lobby/economy/roulette/panel_roulette_prize_popup.h"
#include "game/lobby/economy/shop/panel_shop.h"
#include "game/lobby/economy/shop/panel_shop_cash_popup.h"
#include "game/lobby/economy/shop/panel_shop_coin_popup.h"
#include "game/lobby/equipment/cards/panel_equip_compare_popup.h"
#include "game/lobby/equipment/cards/panel_equip_popup.h"
#include "game/lobby/equipment/cards/panel_unlock_bonus_popup.h"
#include "game/lobby/equipment/panel_equip.h"
#include "game/lobby/progression/missions/panel_mission_popup.h"
#include "game/lobby/progression/missions/panel_mission_trophy_popup.h"
#include "game/lobby/progression/missions/panel_mission_trophy_reward_popup.h"
#include "game/lobby/progression/missions/panel_video_ad_popup.h"
#include "game/lobby/progression/panel_date_popup.h"
#include "game/lobby/progression/panel_rate_popup.h"
#include "game/lobby/progression/rankings/panel_rank.h"
#include "game/lobby/progression/rankings/panel_rank_change.h"
#include "game/lobby/progression/rankings/panel_rank_rule_popup.h"
#include "game/lobby/progression/rankings/panel_result_week_rank_popup.h"
#include "game/lobby/progression/rankings/panel_reward_view_popup.h"
#include "game/lobby/progression/social/panel_common_gift_popup.h"
#include "game/lobby/progression/social/panel_giftbox.h"
#include "game/lobby/progression/social/panel_login_news_popup.h"
#include "game/lobby/progression/social/panel_option_language_popup.h"
#include "game/lobby/progression/social/panel_option_popup.h"
#include "game/refdata/data_manager.h"
#include "game/screens/open_popup.h"
#include "game/screens/panel_un_happy_network.h"
#include "sight.h"
#include "tests/game/items.h"
#include "tests/game/lobby/home/served_home.h"
#include "tests/game/news.h"
#include "tests/game/products.h"
#include "ui/texts.h"
#include "ui/touch_area.h"
#include "world/screen.h"

namespace {

// Lives outside the fixture because POPUPS stores plain function pointers. The lambdas behind them
// can't capture anything, so they couldn't reach a member.
int s_callbackCount = 0;
FollowUp CallCounter() {
    return [] { ++s_callbackCount; };
}

// A popup as the tests see it. `get` is a function and not a stored panel, because POPUPS is
// initialised before there is a world from which to take panels. hasCallback tells Close whether
// to expect a call of the counter.
struct TestedPopup {
    Ref<UIPopupPanel> (*get)();
    void (*open)();
    bool hasCallback;
};
// Builds a table entry for a panel type. Fill gives the popup its content while it opens, and is a
// template argument, so that the lambdas below can use it without a capture. Pass true only if
// Fill hands CallCounter to the popup, since Close compares the two.
template <class Panel, void (*Fill)(Panel&) = nullptr>
TestedPopup PopupOf(bool hasCallback = false) {
    return {[] { return Ref<UIPopupPanel>(PrefabManager::Get<Panel>()); },
            [] {
                OpenPopup<Panel>([](Panel& popup) {
                    // Left out at compile time for popups without Fill, which would otherwise call
                    // a null pointer.
                    if constexpr (Fill != nullptr) Fill(popup);
                });
            },
            hasCallback};
}

// A popup added here is covered by all tests that walk this table. Its entry must supply enough
// content to keep the popup open; the news popup, for example, needs pages first.
const TestedPopup POPUPS[] = {
    PopupOf<PanelBuyPopup, [](PanelBuyPopup& popup) { popup.Init(EItemType::Gold, 0, 100, 0, CallCounter()); }>(true),
    PopupOf<PanelCommonGiftPopup,
            [](PanelCommonGiftPopup& popup) {
                popup.Init(EItemType::Gold, EGiftType::System, 0, 100, 0, CallCounter());
            }>(true),
    PopupOf<PanelCommonRewardPopup, [](PanelCommonRewardPopup& popup) { popup.SetData(EItemType::Cash, 5); }>(),
    PopupOf<PanelDatePopup>(),
    PopupOf<PanelEquipComparePopup,
            [](PanelEquipComparePopup& popup) { popup.Init(SHOTGUN, 1, EEquipSlot::Weapon1); }>(),
    PopupOf<PanelEquipPopup, [](PanelEquipPopup& popup) { popup.Init(CROSSBOW, 1, EEquipSlot::Weapon1); }>(),
    PopupOf<PanelLoginNewsPopup, [](PanelLoginNewsPopup&) { ShowNewsOfEachKind(); }>(),
    PopupOf<PanelMissionPopup>(),
    PopupOf<PanelMissionTrophyPopup>(),
    PopupOf<PanelMissionTrophyRewardPopup,
            [](PanelMissionTrophyRewardPopup& popup) { popup.Init(CROSSBOW, 5, CallCounter()); }>(true),
    PopupOf<PanelOfferSpecialPopup,
            [](PanelOfferSpecialPopup& popup) { popup.Init(*DataManager::GetRefShopProduct(STARTER_PACKAGE)); }>(),
    PopupOf<PanelOfferUnlockPopup>(),
    PopupOf<PanelOptionLanguagePopup>(),
    PopupOf<PanelOptionPopup>(),
    PopupOf<PanelProfilePopup>(),
    PopupOf<PanelPurchaseBonusPopup,
            [](PanelPurchaseBonusPopup& popup) {
                popup.Init(EItemType::Gold, EGiftType::PurchaseEvent, 0, 100, "", 0, CallCounter());
            }>(true),
    PopupOf<PanelRankChange, [](PanelRankChange& popup) { popup.onClose = CallCounter(); }>(true),
    PopupOf<PanelRankRulePopup>(),
    PopupOf<PanelRatePopup, [](PanelRatePopup& popup) { popup.SetCallBack(CallCounter()); }>(true),
    PopupOf<PanelResultWeekRankPopup, [](PanelResultWeekRankPopup& popup) { popup.onClose = CallCounter(); }>(true),
    PopupOf<PanelRewardViewPopup, [](PanelRewardViewPopup& popup) { popup.Init(EItemType::Gold, 100); }>(),
    PopupOf<PanelRoulette>(),
    PopupOf<PanelRoulettePrizePopup>(),
    PopupOf<PanelShopCashPopup>(),
    PopupOf<PanelShopCoinPopup>(),
    PopupOf<PanelUnlockBonusPopup, [](PanelUnlockBonusPopup& popup) { popup.SetCallBack(CallCounter()); }>(true),
    PopupOf<PanelVideoAdPopup>(),
};

// Opens entries of POPUPS in a complete lobby and closes them by their buttons. The fixture's
// world is kept while a test walks the table, so each popup has to leave the lobby usable for the
// next one.
class Popups : public testing::Test {
protected:
    // Opens the popup and returns its close buttons by name.
    std::map<std::string, Ref<Object>> Open(const TestedPopup& popup) {
        // Matches the last part of a field's path, in any letter case. "popup.m_btnCancel" and
        // "popup.btnOK" match, but "popup.btnCloseAll" doesn't, because the name must end there.
        static const std::regex s_closeButton("\\.(m_)?btn(close|confirm|ok|canc\\w+)$", std::regex::icase);
        popup.open();
        // Lets the opening finish, since LookAt gathers what is visible at that moment.
        home.Run(2);
        VisibleFields fields;
        LookAt(popup.get(), fields);
        // A matching name isn't enough: an object without a touch area can't be tapped, so it is
        // removed too.
        std::erase_if(fields.places, [](const auto& field) {
            return !std::regex_search(field.first, s_closeButton) || !field.second->template Get<TouchArea>();
        });
        return fields.places;
    }
    void Close(const TestedPopup& popup, const Ref<Object>& button) {
        // Reset right before the tap, so that calls from earlier popups don't count.
        s_callbackCount = 0;
        EXPECT_TRUE(home.touch.Tap(button));
        home.Run(1.5f);
        EXPECT_FALSE(popup.get()->IsActive());
        // The bool is compared as a number: exactly 1 call with a callback, 0 without. A callback
        // that runs twice fails as well.
        EXPECT_EQ(s_callbackCount, popup.hasCallback);
        // The limit of nine keeps a popup that refuses to close from blocking the test forever.
        for (int i = 0; i < 9 && UIPopupPanelManager::CurrentMainPopupPanel(); ++i) {  // closes popups that opened next
            home.touch.PressKey(Key::Escape);
            home.Run(1);
        }
    }
    ServedHome home;
};

TEST_F(Popups, CloseWithEachOfTheirCloseButtons) {
    home.Account().privacy = {};
    ASSERT_TRUE(home.GoHome());
    for (const TestedPopup& popup : POPUPS) {
        const auto buttons = Open(popup);
        // Without this check, a popup whose buttons aren't recognised would pass untested, since
        // the inner loop would have nothing to do.
        EXPECT_FALSE(buttons.empty()) << popup.get()->Class()->name;
        for (const auto& [name, button] : buttons) {
            SCOPED_TRACE(name);
            // The popup is still open for the first button. Close has shut it before each later
            // one, so it is opened again. The buttons found at the first opening are still used,
            // which works because the panel keeps its objects.
            if (!popup.get()->IsActive()) Open(popup);
            Close(popup, button);
        }
    }
}

// The warning about an outage opens above the other popups, but doesn't cover their buttons.
TEST_F(Popups, CloseDuringAnOutage) {
    home.Account().privacy = {};
    ASSERT_TRUE(home.GoHome());
    for (const TestedPopup& popup : POPUPS) {
        SCOPED_TRACE(popup.get()->Class()->name);
        const auto buttons = Open(popup);
        ASSERT_FALSE(buttons.empty());
        // Opened after the popup, so that it lies above it when the button is tapped.
        OpenPopup<PanelUnHappyNetwork>();
        home.Run(0.5f);
        // One button is enough here, the first by name. The test above tries them all.
        EXPECT_TRUE(home.touch.Tap(buttons.begin()->second));
        home.Run(1.5f);
        EXPECT_FALSE(popup.get()->IsActive());
        // Removes the warning, the popup if the tap has failed to close it, and whatever opened
        // next, so that one failure doesn't affect the following popups.
        PrefabManager::Get<PanelUnHappyNetwork>()->OutNow();
        popup.get()->OutNow();
        home.CloseGreetings();
    }
}

TEST_F(Popups, OpenInFrontOfThoseAlreadyOpen) {  // HomeWorld checks the order in which they are drawn
    home.Account().privacy = {};
    ASSERT_TRUE(home.GoHome());
    // Nothing is closed in this loop, so each popup opens above all the earlier ones.
    for (const TestedPopup& popup : POPUPS) {
        popup.open();
        home.Run(0.5f);
    }
}

// Checks that popups and lobby tabs look the same each time they are opened.
class Screens : public Popups {
protected:
    // A popup or a tab, with the steps that open and leave it. Unlike TestedPopup it uses
    // std::function, because these steps capture the fixture.
    struct TestedScreen {
        Ref<UIPopupPanel> screen;
        std::function<void()> open, leave;
    };
    Screens() {
        home.Account().privacy = {};
        home.Account().gold = home.Account().cash = 5000;
    }
    void Tap(HomeWorld::Menu tab) {
        EXPECT_TRUE(home.touch.Tap(home.Tab(tab)));
        home.Run(0.5f);
    }
    // Call this after GoHome, since it fetches the panels at once. Each tab is left by a tap on
    // Battle, so every visit starts from the same tab.
    std::vector<TestedScreen> TabScreens() {
        using Menu = HomeWorld::Menu;
        std::vector<TestedScreen> all;
        for (const auto& [tab, screen] :
             {std::pair<Menu, Ref<UIPopupPanel>>{Menu::Shop, PrefabManager::Get<PanelShop>()},
              {Menu::Equip, PrefabManager::Get<PanelEquip>()},
              {Menu::Rank, PrefabManager::Get<PanelRank>()},
              {Menu::Gift, PrefabManager::Get<PanelGiftbox>()}})
            all.push_back({screen, [this, tab] { Tap(tab); }, [this] { Tap(Menu::Battle); }});
        return all;
    }
    std::vector<TestedScreen> AllScreens() {
        std::vector<TestedScreen> all = TabScreens();
        // The lambda may keep a reference to the entry, because POPUPS lives as long as the
        // program.
        for (const TestedPopup& popup : POPUPS)
            all.push_back({popup.get(), popup.open, [&popup, this] {
                               popup.get()->Out();  // with its closing animation, which the back button may skip
                               home.CloseGreetings();
                           }});
        return all;
    }
    // Returns what the screen shows, except for numbers that change while the test runs.
    std::string ShownText(const TestedScreen& tested) {
        // Cuts off the number but keeps the name. "labelTime: 2h 05m" becomes "labelTime:", so a
        // missing timer is still noticed while a running one makes no difference.
        static const std::regex s_changingNumber("((Time|Timer|Score):?) [\\d,.:hms ]+");
        home.Run(2);
        VisibleFields fields;
        LookAt(tested.screen, fields);
        std::string text;
        for (const auto& [name, reading] : fields.lines)
            text += std::regex_replace(name + ": " + reading, s_changingNumber, "$1") + "\n";
        for (const auto& [name, value] : fields.geometry) text += name + ": " + value + "\n";
        for (const auto& [name, object] : fields.places)
            if (object->Get<TouchArea>()) {
                // The position is written in whole pixels, so that tiny rounding differences don't
                // count as a change.
                const Vector2 pixel = PixelOf(object);
                text += Format("{0} at {1:0}, {2:0}\n", name, pixel.x, pixel.y);
            }
        return text;
    }
    // Reads the screen twice, before and after scrolling, and leaves it. whileOpen runs before the
    // first reading, so both readings show its effect.
    std::string Visit(const TestedScreen& tested, const std::function<void()>& whileOpen = {}) {
        tested.open();
        home.Run(1);
        if (whileOpen) whileOpen();
        std::string text = ShownText(tested);
        // One swipe goes sideways and one along the height, so that lists of either direction
        // move.
        for (const auto& [from, to] : {std::pair(Vector2(800, 320), Vector2(400, 320)), {{600, 200}, {600, 500}}})
            home.touch.Swipe(from, to, 0.2f);
        text += "-- scrolled\n" + ShownText(tested);
        tested.leave();
        return text;
    }
};

TEST_F(Screens, LookTheSameWhenOpenedAgain) {
    ASSERT_TRUE(home.GoHome());
    for (const TestedScreen& tested : AllScreens()) {
        const std::string firstText = Visit(tested);
        // The first visit ends with the screen scrolled. The second would reveal a scroll position
        // or a selection that wasn't reset.
        EXPECT_EQ(firstText, Visit(tested));
    }
}

TEST_F(Screens, LookTheSameWhetherOpenedBeforeOrAfterResizing) {
    ASSERT_TRUE(home.GoHome());
    const int width = Screen::Width(), height = Screen::Height();
    const auto resize = [](int x, int y) { Screen::Set(x, y, 0, Screen::Orientation()); };
    for (const TestedScreen& tested : AllScreens()) {
        // The first visit opens at the old size and resizes while the screen is shown. The second
        // opens at 1024 x 768 from the start. Equal texts prove that an open screen adapts as
        // completely as a new one.
        const std::string changedText = Visit(tested, [&] { resize(1024, 768); });
        EXPECT_EQ(changedText, Visit(tested));
        // Back to the old size, so that the next screen also gets resized while it is open.
        resize(width, height);
        home.Run(0.5f);
    }
}

// The player changes the language in the options, which open above any tab.
TEST_F(Screens, LookTheSameWhetherOpenedBeforeOrAfterALanguageChange) {
    ASSERT_TRUE(home.GoHome());
    // The tabs and the options popup are enough, as these are what can be open while the language
    // changes.
    std::vector<TestedScreen> testedScreens = TabScreens();
    for (const TestedScreen& tested : AllScreens())
        if (tested.screen == Ref<UIPopupPanel>(PrefabManager::Get<PanelOptionPopup>())) testedScreens.push_back(tested);
    for (const TestedScreen& tested : testedScreens) {
        // The same comparison as for the size: first a change while the screen is open, then an
        // opening in German.
        const std::string changedText = Visit(tested, [] { EXPECT_TRUE(Texts::SetLanguage("German")); });
        EXPECT_EQ(changedText, Visit(tested));
        // The language is shared by all screens, so the next one would otherwise open in German
        // and have nothing to change.
        EXPECT_TRUE(Texts::SetLanguage("English"));
        home.Run(0.5f);
    }
}

}  // namespace
