// An evening of somebody whose thumb never rests: whatever he taps, and whenever the connection breaks, no screen keeps
// him and no coin is lost. `SEED` and `MINUTES` lead to other evenings.
#include <cstdlib>
#include <random>

#include "core/in_words.h"
#include "game/lobby/home/panel_battle.h"
#include "game/screens/lobby_screens.h"
#include "practice/lobby/gifts.h"
#include "tests/game/look.h"
#include "tests/journey/match_world.h"
#include "ui/texts.h"
#include "ui/touch_area.h"

namespace {

// Plays the game with random taps, shots and key presses for a stretch of game time and checks
// that it never stands still and never loses money. In each round the test may cut the connection,
// may spring a surprise in the lobby, and then lets the thumb make one move, which also runs the
// game on. It compares the place before and after to notice a standstill, and on the bare home
// screen it compares the client's balances with the server's account. One seeded generator makes
// all the choices, so an added or removed roll changes the whole evening for a given seed.
class RestlessThumb {
public:
    RestlessThumb(UnseenMatch& where, unsigned seed) : m_game(where), m_dice(seed) {}
    ~RestlessThumb() { Texts::SetLanguage("English"); }  // he has found the options

    void Move() {
        const std::string scene = m_game.world->SceneName();
        if (scene == "quit") return m_game.world->LoadScene("main");  // the program starts again
        // In a match two moves of three are shots. Escape gets one in ten of the rest, so one in
        // thirty there and one in ten elsewhere.
        if (scene == "game" && Roll(3))
            Shoot();
        else if (Roll(10) == 0)
            m_game.hand.Strike(Key::Escape);
        else
            Tap();
        m_game.Run(Roll(3) ? 0.3f : 1.2f);
    }
    // What comes upon him in the lobby, whatever he is about.
    void BeSurprised() {
        // This is a reference to the practice server's own account, so what is changed here needs
        // no request from the client.
        Practice::Account& account = m_game.Account();
        const auto season = [&](ERankingType type) {
            return Practice::SeasonResult{type, 1, 2, {{1, account.PID, 1000, "DE", "", "Nobody"}}};
        };
        // The entries hold references to this call's locals, which is fine because the chosen one
        // runs before the call returns. The roll uses the array's size, so a new entry takes part
        // without further changes.
        const std::function<void()> surprises[] = {
            [] { LobbyScreens::Get().OfferCash(); },
            [] { LobbyScreens::Get().OfferGold(); },
            [] { UIPopupPanelManager::Instance().SetNoticeError(int(SOME_REFUSAL)); },
            [&] { (void)Texts::SetLanguage(Texts::Languages()[size_t(Roll(int(Texts::Languages().size())))]); },
            [&] { account.bought.clear(); },  // first purchases bring a bonus
            [&] { account.nextFreeRoulette = account.freeChests.nextCharge = m_game.now; },
            [&] {
                account.seasonResults = {season(ERankingType::GoldRush), season(ERankingType::League)};
            },
            [&] { Practice::AddGift(account, EGiftType::System, EItemType::Gold, 0, 100); },
            [] {
                if (const Ref<PanelBattle> home = PrefabManager::Shown<PanelBattle>()) home->GreetWithGifts();
            }};
        surprises[Roll(int(std::size(surprises)))]();
    }
    bool HasLuck(int times) { return Roll(times) == 0; }  // once in so many
    // Where he stands, as far as he can see.
    std::string Place() const {
        const Ref<UIPopupPanel> popup = UIPopupPanelManager::CurrentMainPopupPanel();
        // The popup's name is empty if none is open, which leaves two spaces in "main  home". The
        // test looks for exactly this text, so the format must not change alone.
        return m_game.world->SceneName() + " " + (popup ? popup->Host()->name : "") +
               (PrefabManager::Shown<PanelBattle>() ? " home" : "") +
               (UIPopupPanelManager::IsActiveInputDefence() ? " held" : "");
    }

private:
    // Gives 0 to sides - 1, so sides must be at least 1.
    int Roll(int sides) { return int(m_dice() % unsigned(sides)); }
    void Shoot() {
        // The touch lands between 0.40 and 0.58 of the width at half the height, and is held for
        // 0.3 to 1.7 seconds before the release.
        m_game.hand.Touch({Screen::Width() * (0.4f + 0.02f * float(Roll(10))), Screen::Height() * 0.5f});
        m_game.Run(0.3f + 0.2f * float(Roll(8)));
        m_game.hand.Release();
    }
    void Tap() {
        // Now and then he wants to fight after all.
        const Ref<PanelBattle> home = PrefabManager::Shown<PanelBattle>();
        if (home && !UIPopupPanelManager::CurrentMainPopupPanel() && Roll(2)) {
            // Each start button that is shown gets an even chance in turn. If none is chosen, an
            // ordinary random tap follows.
            for (const Ref<Object>& start : {home->BtnStartKill, home->BtnStartSelectKill, home->BtnStartSelectCrown})
                if (start && start->IsActive() && Roll(2)) return (void)m_game.hand.Tap(start);
        }
        const Ref<UIPopupPanel> popup = UIPopupPanelManager::CurrentMainPopupPanel();
        // Half of the taps stay inside an open popup, so that he gets through it. The others go
        // anywhere, also to what lies beneath.
        const bool staysInPopup = popup && Roll(2);
        std::vector<Ref<Object>> near;
        for (const Ref<TouchArea>& area :
             staysInPopup ? popup->Host()->AllBelow<TouchArea>(ONLY_SHOWN) : m_game.world->All<TouchArea>()) {
            const Vector2 at = PixelOf(area->Host());
            if (at.x >= 0 && at.y >= 0 && at.x < Screen::Width() && at.y < Screen::Height())
                near.push_back(area->Host());
        }
        // If nothing can be touched, the move is only a pause, as Move runs the game on anyway.
        if (!near.empty()) m_game.hand.Tap(near[size_t(Roll(int(near.size())))]);
    }

    UnseenMatch& m_game;
    std::mt19937 m_dice;
};

// The default counts only if the variable isn't set. Text that is no number gives 0.
float Number(const char* name, float otherwise) {
    const char* text = std::getenv(name);
    return text ? float(std::atof(text)) : otherwise;
}

TEST(Evening, KeepsNobodyAndLosesNothing) {
    UnseenMatch game;
    Practice::Account& account = game.Account();
    account.cash = 5000;
    account.privacy = {};  // nothing to consent to
    AccountManager::Instance().ResourceServerURI = game.servers.lobby.addresses.lobby;
    ASSERT_TRUE(game.GoHome());
    RestlessThumb thumb(game, unsigned(Number("SEED", 1)));
    const Span length = Span::OfSeconds(60 * Number("MINUTES", 20));
    // With 20 minutes the evening ends after 20, or at the first match after that, and fails after
    // 80 without one.
    const DateTime end = game.now + length, latest = end + length + length + length;
    DateTime changed = game.now;
    int matches = 0;
    for (std::string place; game.now < end || !matches;) {  // some find the way into a match late
        if (thumb.HasLuck(300)) {
            game.served->Cut();
            // Half of the outages last one second and half last twelve, so both short and long
            // ones occur.
            game.Run(thumb.HasLuck(2) ? 1 : 12);
            game.served->Mend(thumb.HasLuck(2));
        }
        if (game.world->SceneName() == "main" && thumb.HasLuck(15)) thumb.BeSurprised();
        thumb.Move();
        if (const std::string now = thumb.Place(); now != place) {
            // Counts only the step from elsewhere into a match. A popup that opens during the
            // match changes the place but not the count.
            matches += now.starts_with("game") && !place.starts_with("game");
            place = now;
            changed = game.now;
        }
        // Balances are compared only here, with no popup open and input not held. Elsewhere a
        // purchase or reward may still be on its way to the client.
        if (place == "main  home") {
            ASSERT_EQ(AccountManager::Instance().Gold(), account.gold);
            ASSERT_EQ(AccountManager::Instance().Cash(), account.cash);
        }
        const bool isStuck = (game.now - changed).TotalSeconds() > 300;  // a whole match
        // This comes before the assertion, which ends the test.
        if (isStuck) Look(*game.world, "stuck");
        ASSERT_FALSE(isStuck) << place;
        ASSERT_LT(game.now, latest) << "no match";
    }
}

}  // namespace
