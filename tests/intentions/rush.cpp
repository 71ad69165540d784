// While a melee weapon is drawn, the vehicle rushes at the enemy in the line of aim. The screen shows it just as long.
#include "game/presentation/radial_blur.h"
#include "tests/intentions/duel.h"

namespace {

// Starts a rush at the enemy, ends it in many ways and checks that the screen shows nothing of it
// afterwards. Signs() turns the visible effects into one string, so a failed check names those
// left over. Begin() brings the duel into a known state, draws the weapon and returns while the
// rush is under way, with the touch still held. Each test must therefore end that touch itself.
class Rush : public DuelTest {
protected:
    // Must match the words and the order in Signs(), including the last comma and space.
    static constexpr const char* ALL_SIGNS = "wind, blur, distance, red crosshair, ";
    static std::string Signs() {  // what the screen shows of a rush
        const Crosshair::AimWidgets& aim = Duel::Game().PanelIngameUI()->aim;
        const auto& wind = Duel::View().screenEffects.at(size_t(CommonDefine::eScreenEffect::FORWARD));
        // One part in pure, opaque red is enough.
        const bool isRed = std::ranges::any_of(aim.m_crossImageList, [](const Ref<Sprite>& part) {
            return part->tint == Color{1, 0, 0, 1};
        });
        return std::string(wind->IsActive() ? "wind, " : "") + (Duel::View().radiaBlur->IsEnabled() ? "blur, " : "") +
               (aim.m_objRushDistance->IsActive() ? "distance, " : "") + (isRed ? "red crosshair, " : "");
    }
    void Tap(const Ref<Object>& button) {  // with a second finger
        TouchSimulator secondTouch;
        EXPECT_TRUE(secondTouch.Tap(button));
    }
    void Begin(int32_t weapon) {
        duel().Refresh();
        // An earlier ending may have killed the enemy, so server and client must both see it alive
        // before it is placed.
        duel().Until([&] { return duel().enemy->IsAlive() && !duel().PlayerOf(*duel().enemy)->IsDeath; }, 20);
        duel().Equip(weapon);
        duel().PutEnemyAhead(300);
        // Signs left from an earlier rush would make the wait below succeed too early.
        EXPECT_EQ(Signs(), "");
        duel().Aim();
        duel().Touch();
        EXPECT_TRUE(duel().Until([] { return Signs() == ALL_SIGNS; }, 3)) << Signs();
        duel().Run(0.3f);
    }
};

TEST_P(Rush, LeavesNoSignsHoweverItEnds) {
    const std::tuple<const char*, int32_t, std::function<void()>> endings[] = {
        {"the touch ends", AXE, [&] { duel().Release(); }},
        {"another weapon", SHOTGUN_GAUNTLET, [&] { Tap(duel().Buttons().m_buttons[1].button); }},
        {"shield", BASEBALL_BAT, [&] { Tap(duel().Buttons().m_shieldObject->Host()); }},
        {"dodge", FLAIL, [&] { Tap(duel().Buttons().m_dodgeObjectL->Host()); }},
        {"the target dies", GOLDEN_AXE, [&] { duel().Kill(*duel().mate, *duel().enemy); }},
        {"stun", AXE, [&] { duel().Hit(CHAIN_GRENADE); }},
        {"knockback", SHOTGUN_GAUNTLET, [&] { duel().Hit(SPRING_PUNCH); }},
        {"harpoon", BASEBALL_BAT, [&] { duel().Hit(HARPOON); }},
        {"lightning", FLAIL,
         [&] {
             for (int hit = 0; hit < 4; ++hit) duel().Hit(MJOLLNIR);
         }},
        {"a call", GOLDEN_AXE,
         [&] {
             // The focus returns at once, with no frame in between, so the signs must vanish even
             // after the shortest call.
             duel().home.world->OnFocus(false);
             duel().home.world->OnFocus(true);
         }},
        {"death", AXE, [&] { duel().KillMe(); }}};
    for (const auto& [name, weapon, end] : endings) {
        SCOPED_TRACE(name);
        Begin(weapon);
        end();
        duel().Run(0.5f);
        // Most endings leave the first finger down. It is lifted here, so that the next rush can
        // begin with a new touch.
        duel().Release();
        EXPECT_TRUE(duel().Until([] { return Signs().empty(); }, 3)) << Signs();  // the gauntlet reloads in the rush
    }
}

TEST_P(Rush, EndsWithTheTouchAfterAnInterruptedShot) {
    Begin(SHOTGUN_GAUNTLET);
    // Letting go fires, and the stun follows 0.1 seconds later, in the middle of the shot.
    duel().Release();
    duel().Run(0.1f);
    duel().Hit(CHAIN_GRENADE);
    EXPECT_TRUE(duel().Until([] { return Duel::OwnPlayer().IsStun(); }, 1));
    EXPECT_TRUE(duel().Until([] { return !Duel::OwnPlayer().IsStun(); }, 20));
    // Only an idle weapon can be drawn again. The second touch is then kept so short that the rush
    // has to end almost as it begins.
    EXPECT_TRUE(duel().WaitForIdle());
    duel().Aim();
    duel().Touch();
    duel().Run(0.1f);
    duel().Release();
    duel().Run(1);
    EXPECT_EQ(Signs(), "");
}

ON_BOTH_TEAMS(Rush);

}  // namespace
