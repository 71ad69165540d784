// A random player taps anything at any time, also while something opens or the game waits for the server. Now and then,
// the connection is lost, the game is closed and started again, or the window changes its size. No screen may trap the
// player, no coin may be lost, and no tap may cost more than the tapped object shows. The environment variables `SEED`
// and `MINUTES` set the random seed and the duration.
#include <cstdlib>
#include <random>

#include "core/flag.h"
#include "core/log.h"
#include "game/lobby/home/panel_battle.h"
#include "game/screens/lobby_screens.h"
#include "practice/lobby/gifts.h"
#include "tests/game/look.h"
#include "tests/journey/match_world.h"
#include "ui/label.h"
#include "ui/texts.h"
#include "ui/touch_area.h"
#include "world/screen.h"

namespace {

class RandomPlayer : public Tracked {
public:
    RandomPlayer(UndrawnMatch& game, unsigned seed) : m_game(game), m_random(seed) {
        OnLog.Add(this, [](const LogEntry& entry) { EXPECT_NE(entry.kind, ELog::Exception) << entry.text; });
    }
    ~RandomPlayer() {
        Texts::SetLanguage("English");  // the player may have chosen another one
        Screen::Set(1136, 640);
    }

    void Act() {
        const std::string scene = m_game.world->SceneName();
        if (scene == "quit")
            m_game.world->LoadScene("main");  // the program starts again
        else if (scene == "title")
            EXPECT_TRUE(m_game.GoHome());  // the title scene itself would wait for a resource server
        else if (scene == "game" && Roll(3))
            Shoot();
        else if (Roll(10) == 0)
            m_game.touch.PressKey(Key::Escape);
        else
            Tap();
        m_game.Run(Roll(3) ? 0.3f : 1.2f);
    }
    // Causes an event that can happen in the lobby at any time.
    void CauseEvent() {
        Practice::Account& account = m_game.Account();
        const auto seasonResult = [&](ERankingType type) {
            return Practice::SeasonResult{type, 1, 2, {{1, account.PID, 1000, "DE", "", "Nobody"}}};
        };
        const std::function<void()> events[] = {
            [] { LobbyScreens::Get().OfferCash(); },
            [] { LobbyScreens::Get().OfferGold(); },
            [] { UIPopupPanelManager::Instance().SetNoticeError(int(UNKNOWN_ERROR)); },
            [&] { (void)Texts::SetLanguage(Texts::Languages()[size_t(Roll(int(Texts::Languages().size())))]); },
            [&] { Screen::Set(1136 + 256 * Roll(5), 640 + 128 * Roll(3), 0, Screen::Orientation()); },
            [&] { account.bought.clear(); },  // the next purchase may bring a bonus again
            [&] { account.nextFreeRoulette = account.freeChests.nextCharge = m_game.now; },
            [&] {
                account.seasonResults = {seasonResult(ERankingType::GoldRush), seasonResult(ERankingType::League)};
            },
            [&] { Practice::AddGift(account, EGiftType::System, EItemType::Gold, 0, 100); },
            [&] { SetMoneyToShownNumber(account); },
            [] {
                if (const Ref<PanelBattle> home = PrefabManager::Shown<PanelBattle>()) home->ShowNewGifts();
            }};
        events[Roll(int(std::size(events)))]();
    }
    bool OneIn(int times) { return Roll(times) == 0; }  // true in one of `times` calls on average
    // The scene, the popup on top, whether the home screen is shown, and whether touches are blocked.
    std::string PlaceName() const {
        const Ref<UIPopupPanel> popup = UIPopupPanelManager::CurrentMainPopupPanel();
        return m_game.world->SceneName() + " " + (popup ? popup->Host()->name : "") +
               (PrefabManager::Shown<PanelBattle>() ? " home" : "") +
               (UIPopupPanelManager::IsActiveInputDefence() ? " held" : "");
    }

private:
    int Roll(int sides) { return int(m_random() % unsigned(sides)); }
    void Shoot() {
        m_game.touch.Touch({Screen::Width() * (0.4f + 0.02f * float(Roll(10))), Screen::Height() * 0.5f});
        m_game.Run(0.3f + 0.2f * float(Roll(8)));
        m_game.touch.Release();
    }
    void Tap() {
        // On the home screen, the player often opens the free chest, starts a match or selects the previous arena.
        const Ref<PanelBattle> home = PrefabManager::Shown<PanelBattle>();
        if (home && !UIPopupPanelManager::CurrentMainPopupPanel() && Roll(2)) {
            for (const Ref<Object>& startButton : {home->BtnFreeReward, home->BtnStartKill, home->BtnStartSelectKill,
                                                   home->BtnStartSelectCrown, home->BtnArrowLeft})
                if (startButton && startButton->IsActive() && Roll(2)) return (void)m_game.touch.Tap(startButton);
        }
        const Ref<UIPopupPanel> popup = UIPopupPanelManager::CurrentMainPopupPanel();
        const bool staysInPopup = popup && Roll(2);
        std::vector<Ref<Object>> visibleObjects;
        for (const Ref<TouchArea>& area :
             staysInPopup ? popup->Host()->AllBelow<TouchArea>(ONLY_SHOWN) : m_game.world->All<TouchArea>()) {
            const Vector2 at = PixelOf(area->Host());
            if (at.x >= 0 && at.y >= 0 && at.x < Screen::Width() && at.y < Screen::Height())
                visibleObjects.push_back(area->Host());
        }
        if (visibleObjects.empty()) return;
        const Vector2 at = PixelOf(visibleObjects[size_t(Roll(int(visibleObjects.size())))]);
        const Ref<Object> intendedObject = ObjectAt(at);
        m_game.Run(0.15f);  // the player's reaction time
        TapAt(at, intendedObject);
        for (int extraTaps = Roll(3) ? 0 : 1 + Roll(2); extraTaps > 0; --extraTaps) {
            if (Roll(2)) m_game.Run(0.1f);
            TapAt(at, intendedObject);
        }
    }
    // Taps this point. If that costs money, the tapped object must show a price at least as high, and must be the one
    // that the player meant to tap. The cost may be lower than the price, because the purchase may include a prize.
    void TapAt(Vector2 at, const Ref<Object>& intendedObject) {
        const Ref<Object> tappedObject = ObjectAt(at);
        const std::vector<int64_t> shownNumbers = NumbersOn(tappedObject);
        const std::string path = PathOf(tappedObject);
        const Practice::Account& account = m_game.Account();
        const int64_t gold = account.gold, cash = account.cash;
        const size_t matchCount = account.stakes.size();
        m_game.touch.Touch(at);
        m_game.touch.Release();
        if (account.stakes.size() > matchCount) return;  // a match was found just now, and cost its entry fee
        for (const int64_t cost : {gold - account.gold, cash - account.cash}) {
            if (cost <= 0) continue;
            EXPECT_TRUE(std::ranges::any_of(shownNumbers, [=](int64_t price) { return price >= cost; }))
                << path << " must show its price of " << cost;
            EXPECT_TRUE(tappedObject == intendedObject)
                << path << " must not cost anything, since it has just appeared";
        }
    }
    static std::vector<int64_t> NumbersOn(const Ref<Object>& object) {
        std::vector<int64_t> numbers;
        if (!object) return numbers;
        for (const Ref<Label>& label : object->AllBelow<Label>(ONLY_SHOWN)) {
            std::string text = label->text;
            std::erase_if(text, [](char letter) { return letter == ',' || letter == '.'; });
            if (const auto number = Parse<int64_t>(text)) numbers.push_back(*number);
        }
        return numbers;
    }
    static std::string PathOf(Ref<Object> object) {
        std::string path;
        for (; object; object = object->Parent()) path = object->name + (path.empty() ? "" : ".") + path;
        return path;
    }
    // Sets the player's gold and cash to a number on the screen, so that they may equal a price exactly.
    void SetMoneyToShownNumber(Practice::Account& account) {
        std::vector<int64_t> numbers = NumbersOn(PrefabManager::Instance().m_tfParent);
        std::erase_if(numbers, [](int64_t number) { return number <= 0 || number > 100000; });
        if (!numbers.empty()) account.gold = account.cash = numbers[size_t(Roll(int(numbers.size())))];
    }

    UndrawnMatch& m_game;
    std::mt19937 m_random;
};

float EnvNumber(const char* name, float defaultValue) {
    const char* text = std::getenv(name);
    return text ? float(std::atof(text)) : defaultValue;
}

TEST(RandomPlay, NeverGetsStuckOrShowsWrongBalance) {
    UndrawnMatch game;
    Practice::Account& account = game.Account();
    account.cash = 5000;
    account.privacy = {};  // so that the game doesn't ask for consent
    AccountManager::Instance().ResourceServerURI = game.servers.lobby.addresses.lobby;
    ASSERT_TRUE(game.GoHome());
    RandomPlayer player(game, unsigned(EnvNumber("SEED", 1)));
    const TimeSpan length = TimeSpan::OfSeconds(60 * EnvNumber("MINUTES", 20));
    const DateTime end = game.now + length, deadline = end + length + length + length;
    DateTime lastPlaceChange = game.now;
    int matchCount = 0;
    for (std::string place; game.now < end || !matchCount;) {  // continues after `end` until a match has begun
        if (player.OneIn(300)) {
            game.connection->StartOutage();
            game.Run(player.OneIn(2) ? 1 : 12);
            game.connection->EndOutage(player.OneIn(2));
        }
        if (player.OneIn(300)) {  // the player closes the game and starts it again
            game.RestartGame();
            game.AddInstalledBundles();
            ASSERT_TRUE(game.LogInToServer());
            game.Enter();
        }
        if (game.world->SceneName() == "main" && player.OneIn(15)) player.CauseEvent();
        if (game.now > end) account.gold = std::max<int64_t>(account.gold, 10000);  // for an entry fee
        player.Act();
        if (const std::string newPlace = player.PlaceName(); newPlace != place) {
            matchCount += newPlace.starts_with("game") && !place.starts_with("game");
            place = newPlace;
            lastPlaceChange = game.now;
        }
        if (place == "main  home") {
            ASSERT_EQ(AccountManager::Instance().Gold(), account.gold);
            ASSERT_EQ(AccountManager::Instance().Cash(), account.cash);
        }
        const bool isStuck = (game.now - lastPlaceChange).TotalSeconds() > 300;  // longer than a match
        if (isStuck || testing::Test::HasFailure()) Look(*game.world, "stuck");
        ASSERT_FALSE(isStuck) << place;
        ASSERT_FALSE(testing::Test::HasFailure()) << place;
        ASSERT_LT(game.now, deadline) << "a match must begin";
    }
}

}  // namespace
