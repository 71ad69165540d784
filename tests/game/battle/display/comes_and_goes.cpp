// Notices and effects on the display must be visible and disappear completely: after their time, and also when the
// display is hidden meanwhile.
#include <set>

#include "core/flag.h"
#include "display_world.h"
#include "game/battle/display/damage_numbers.h"
#include "game/battle/display/ui_ingame_profile.h"
#include "tests/game/items.h"

using CommonDefine::Team;

namespace {

// Starts notices and effects on the battle display and compares what is drawn before and
// afterwards. WatchedDisplay turns the visible widgets, gauges and sprites into text and counts
// the widgets, while the EVENTS table says how an effect begins and, where needed, how it is
// ended. Two tests go through the whole table with a new world per entry: one lets the effects run
// out, the other hides the panels shortly after the start. The remaining tests check the warnings
// at death and which objects, colours and bars react to a call.
struct WatchedDisplay : DisplayWorld {
    WatchedDisplay() {
        ruth = Join(2004, "Ruth", Team::ENEMY);
        PanelIngameProfile& badges = PanelIngameProfile::Instance();
        // Ruth has joined before this, so both teams have a participant when their badges are
        // made.
        badges.CreateTeam(), badges.CreateEnemy(), badges.EndIntro(), badges.Fight();
        Connect(EServerType::Battle);
        Run(2);
        badge = badges.Get(PID);
        // Full health is part of the usual look. The following 2 s let the gauges settle before a
        // test describes them, and "less health" and "danger" end with this same call to get back
        // here.
        badge->PlayHPBar(100, 1);
        Run(2);
        // The notice and profile panels are copied below this root, so Appearance() and Count()
        // cover them too.
        allPanels = PrefabManager::Instance().m_tfParent;
    }
    // Describes what is visible: names, sizes, positions and how full gauges are.
    std::string Appearance() const {
        std::string description = Describe(allPanels);
        for (const Ref<Widget>& widget : allPanels->AllBelow<Widget>(ONLY_SHOWN)) {
            // Corner 0 is the lower left and corner 2 the upper right, so the difference of their
            // x is the width. Rounding to whole units, and alpha to one decimal, keeps tiny
            // remains of an animation out of the comparison: an alpha of 0.98 is written as 1.0.
            const auto corners = widget->Corners();
            if (widget->DrawnAlpha() > 0)
                description += Format("{0} {1:n0} {2:n0} {3:0.0}\n", widget->Host()->name, corners[2].x - corners[0].x,
                                      corners[0].x, widget->DrawnAlpha());
        }
        // The fill is written in whole percent, so 0.4 becomes 40. The widget lines above don't
        // contain it.
        for (const Ref<Slider>& slider : allPanels->AllBelow<Slider>(ONLY_SHOWN))
            if (slider->foreground && slider->foreground->DrawnAlpha() > 0)
                description += Format("{0} {1:n0}\n", slider->Host()->name, slider->value * 100);
        for (const Ref<Sprite>& sprite : allPanels->AllBelow<Sprite>(ONLY_SHOWN))
            if (sprite->IsEnabled() && sprite->DrawnAlpha() > 0)
                description += Format("{0} {1:n0}\n", sprite->Host()->name, sprite->amount * 100);
        return description;
    }
    // Hidden widgets count as well, so a copy that was only deactivated instead of destroyed is
    // still noticed.
    size_t Count() const { return allPanels->AllBelow<Widget>(HIDDEN_TOO).size(); }
    // Half a second of game time passes while the three panels are inactive. This interrupts a
    // running effect in the middle, and nothing restarts it when the panels come back.
    void HideAndShow() {
        const Ref<Object> objects[] = {display->Host(), PanelIngameNotify::Instance().Host(),
                                       PanelIngameProfile::Instance().Host()};
        for (const Ref<Object>& object : objects) object->SetActive(false);
        Run(0.5f);
        for (const Ref<Object>& object : objects) object->SetActive(true);
    }

    Ref<NetworkPlayer> ruth;
    // The local player's badge. It can be fetched only after the constructor has created the
    // badges.
    Ref<UIIngameProfile> badge;
    Ref<Object> allPanels;
};

using Action = std::function<void(WatchedDisplay&)>;
// The functions get the world as an argument because the table exists once, while each run of an
// entry has a world of its own.
struct DisplayEvent {
    const char* name;
    Action begin, end;  // end is null if the event ends by itself
};

// Looks the panel up at each call. A stored reference would belong to the world of an earlier
// entry.
PanelIngameNotify& Notify() { return PanelIngameNotify::Instance(); }

// An entry must change Appearance() within 0.2 s. Without an end function it has to vanish by
// itself: within another 15 s in the first test, and within 3 s of being shown again in the
// second.
const DisplayEvent EVENTS[] = {
    {"ready, fight", [](auto&) { Notify().StageStart(1, {}); }, {}},
    {"finish", [](auto&) { Notify().Finish({}); }, {}},
    {"win", [](auto&) { Notify().Win({}); }, {}},
    {"lose", [](auto&) { Notify().Lose({}); }, {}},
    {"next arena", [](auto&) { Notify().NextArea({}); }, {}},
    {"new weapon", [](auto&) { Notify().NewWeapon({}); }, {}},
    {"sudden death", [](auto&) { Notify().SuddenDeath({}, {}); }, {}},
    {"escape", [](auto&) { Notify().EmergencyEscape(); }, {}},
    {"thirty seconds", [](auto&) { Notify().ThirtySec({}); }, {}},
    {"last seconds", [](auto&) { Notify().FinalCount(3); }, [](auto&) { Notify().FinalCount(0); }},
    {"crown count", [](auto& w) { w.display->PlayCrownCountDown(true, 8, MY_TEAM); },
     [](auto& w) { w.display->PlayCrownCountDown(false, 0, MY_TEAM); }},
    {"score fades", [](auto& w) { w.display->FadeInKillUI(); }, [](auto& w) { w.display->FadeOutKillUI(); }},
    {"a point", [](auto& w) { w.display->AddKill(Team::ENEMY); }, {}},
    {"damage",
     [](auto& w) {
         w.display->AddDamageNumber({0, 0, 50}, CROSSBOW, 12, 0, PanelIngame::VULNERABLE, 0);
     },
     {}},
    {"boxes", [](auto& w) { w.display->PlaySupplyBox(3, {}); }, {}},
    {"consumable", [](auto& w) { w.display->AddConsumEffect(ESPRESSO, 3); }, {}},
    {"buff", [](auto& w) { w.display->AddSupplyBoxEffect(5, 3); }, {}},
    {"message", [](auto& w) { w.display->PlayBuffMessage(1, "Hello", 2); }, {}},
    {"spray", [](auto& w) { w.display->PlayBuffMessage_Spray(CAR_WASH, "Ruth cleans"); }, {}},
    {"super power", [](auto& w) { w.display->ShowSuperPowerEffect(true); },
     [](auto& w) { w.display->ShowSuperPowerEffect(false); }},
    {"reload", [](auto& w) { w.display->Reload(2); }, {}},
    {"whiteout", [](auto& w) { w.display->PlayWhiteout(2); }, {}},
    {"hit", [](auto& w) { w.display->HitChar(PanelIngame::ON_THE_BODY); }, {}},
    {"hit on the head", [](auto& w) { w.display->HitChar(PanelIngame::ON_THE_HEAD); }, {}},
    {"punch", [](auto& w) { w.display->HitPunch(); }, {}},
    {"low health", [](auto& w) { w.display->ActiveHPWarning(true); },
     [](auto& w) { w.display->ActiveHPWarning(false); }},
    {"kill", [](auto& w) { w.display->PlayKillMsg(CommonDefine::ePlayKillMsgType::Kill); }, {}},
    {"new leader", [](auto& w) { w.display->PlayKillLeader(); }, {}},
    {"kill log",
     [](auto& w) { w.display->AddKillLog(w.ruth->ID, w.PID, CommonDefine::eWeaponType::CROSSBOW, BY_ENEMY); },
     [](auto& w) { w.Run(7); }},  // its row lives for 10 s, also while it is hidden
    {"death message", [](auto& w) { w.display->AddDeathMessage(w.ruth->ID); }, {}},
    {"rush", [](auto& w) { w.display->PlayRushDistance(true, 30); },
     [](auto& w) { w.display->PlayRushDistance(false); }},
    {"crosshair", [](auto& w) { w.display->EnableCrossHairImmediate(true); },
     [](auto& w) { w.display->EnableCrossHairImmediate(false); }},
    {"headshot", [](auto& w) { w.badge->PlayHeadshot(); }, {}},
    {"caught", [](auto& w) { w.badge->PlayTakeOff(2); }, {}},
    {"less health", [](auto& w) { w.badge->PlayHPBar(40, 0.4f); }, [](auto& w) { w.badge->PlayHPBar(100, 1); }},
    {"danger", [](auto& w) { w.badge->PlayHPBar(10, 0.1f, false, true); }, [](auto& w) { w.badge->PlayHPBar(100, 1); }},
    {"health comes", [](auto& w) { w.badge->PlayHPAcquire(); }, {}},
    {"help comes", [](auto& w) { w.badge->PlayHelp(w.ruth, UIIngameProfile::RECEIVER); }, {}},
    {"help is given", [](auto& w) { w.badge->PlayHelp(w.ruth, UIIngameProfile::HELPER); }, {}},
    {"kill card", [](auto& w) { w.badge->PlayKillDeath("Ruth", 1, 2); }, {}},
    {"fetter", [](auto& w) { w.badge->SetStunGauge(1, 0.5f, true); },
     [](auto& w) { w.badge->SetStunGauge(1, 0, false); }},
};

TEST(BattleDisplay, ReturnsToItsUsualLookAfterEachNoticeAndEffect) {
    for (const DisplayEvent& event : EVENTS) {
        SCOPED_TRACE(event.name);
        WatchedDisplay world;
        const std::string oldLook = world.Appearance();
        const size_t widgetCount = world.Count();
        event.begin(world);
        // Long enough for a fade to have begun, short enough that brief effects haven't ended yet.
        world.Run(0.2f);
        EXPECT_NE(world.Appearance(), oldLook) << "the event must be visible";
        world.Run(3);
        // The end function is called 3.2 s after the start, when animations at the beginning may
        // long be over, so stopping late must work too.
        if (event.end) event.end(world);
        world.Run(12);
        EXPECT_EQ(world.Appearance(), oldLook);
        EXPECT_EQ(world.Count(), widgetCount) << "the event must leave no objects behind";
    }
}

TEST(BattleDisplay, ReturnsToItsUsualLookIfHiddenDuringANoticeOrEffect) {
    for (const DisplayEvent& event : EVENTS) {
        SCOPED_TRACE(event.name);
        WatchedDisplay world;
        const std::string oldLook = world.Appearance();
        const size_t widgetCount = world.Count();
        event.begin(world);
        world.Run(0.2f);
        world.HideAndShow();
        // Ending comes after the panels are back, so it has to work on a display whose animations
        // were cut off. The kill log needs the extra time in its end function: 0.2 + 0.5 + 7 + 3 =
        // 10.7 s, just more than the 10 s of its row.
        if (event.end) event.end(world);
        world.Run(3);  // until countdowns have ended
        EXPECT_EQ(world.Appearance(), oldLook);
        EXPECT_EQ(world.Count(), widgetCount);
    }
}

TEST(BattleDisplay, HidesWarningsWhenThePlayerDies) {
    WatchedDisplay world;
    // Hiding changes the look by itself, so the look to compare with is taken after a first call.
    // The second call then has to remove just the two warnings.
    world.display->HideDisplaysOnDeath();
    const std::string oldLook = world.Appearance();
    world.display->ActiveHPWarning(true);
    // Lasts 5 s, so after 0.2 s only HideDisplaysOnDeath() can have ended it.
    world.display->Reload(5);
    world.Run(0.2f);
    world.display->HideDisplaysOnDeath();
    EXPECT_EQ(world.Appearance(), oldLook);
}

TEST(BattleDisplay, ShowsWhichTeamScoredAndWhatWasHit) {
    WatchedDisplay world;
    PanelIngame& display = *world.display;
    const auto isShown = [&](const char* name) { return world.allPanels->Find(name)->IsActive(); };
    // The cases share one world and run in this order, so "behind" also proves that the mark from
    // "in the lead" is switched off. AddKill() takes the team of the one who fell: ENEMY shows the
    // object of the own team.
    const struct {
        const char* name;
        std::function<void()> trigger;
        const char *firstObjectName, *secondObjectName;  // names of two objects on the display
        bool isFirstShown, isSecondShown;
    } cases[] = {
        {"even", [&] { display.SetKillCount(2, 2); }, "m_teamKilWin", "m_enemyKilWin", false, false},
        {"in the lead", [&] { display.SetKillCount(3, 1); }, "m_teamKilWin", "m_enemyKilWin", true, false},
        {"behind", [&] { display.SetKillCount(1, 3); }, "m_teamKilWin", "m_enemyKilWin", false, true},
        {"an enemy fell", [&] { display.AddKill(Team::ENEMY); }, "m_teamAddKil", "m_enemyAddKil", true, false},
        {"a mate fell", [&] { display.AddKill(Team::TEAM); }, "m_teamAddKil", "m_enemyAddKil", false, true},
        {"on the head", [&] { display.HitChar(PanelIngame::ON_THE_HEAD); }, "m_animHitHead", "m_animHitChar", true,
         false},
        {"on the body", [&] { display.HitChar(PanelIngame::ON_THE_BODY); }, "m_animHitHead", "m_animHitChar", false,
         true},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.name);
        test.trigger();
        EXPECT_EQ(isShown(test.firstObjectName), test.isFirstShown);
        EXPECT_EQ(isShown(test.secondObjectName), test.isSecondShown);
        // Lets the animations end. Otherwise the object shown for a fallen enemy would still be
        // active when the next case expects it to be hidden.
        world.Run(3);
    }
    const auto crownColour = [&](bool isMyTeam) {
        display.PlayCrownCountDown(true, 8, isMyTeam);
        return Notify().labelCrownCount->tint;
    };
    // The second call finds a countdown already running, so it must recolour the label instead of
    // keeping the first colour.
    const Color ownColour = crownColour(true), enemyColour = crownColour(false);
    EXPECT_GT(ownColour.b, ownColour.r);
    EXPECT_GT(enemyColour.r, enemyColour.b);

    using CommonDefine::eDamageParts;
    std::set<std::string> colours;  // one each for shield, vehicle and rider
    for (const eDamageParts part : {eDamageParts::SHIELD, eDamageParts::CAR_BODY, eDamageParts::CHAR_HEAD}) {
        display.AddDamageNumber({}, CROSSBOW, 12, int32_t(part), PanelIngame::VULNERABLE, 0);
        // No time passes between the numbers, so the earlier ones are still shown and the last
        // item found is taken as the new one.
        const Color colour = display.Host()->AllBelow<UIDamageNumberItem>(ONLY_SHOWN).back()->labelDamage->tint;
        colours.insert(Format("{0:0.0} {1:0.0} {2:0.0}", colour.r, colour.g, colour.b));
        // Only the shield's number may have more blue than red.
        EXPECT_EQ(colour.b > colour.r, part == eDamageParts::SHIELD);
    }
    EXPECT_EQ(colours.size(), 3u);

    // The lost health stays visible for a moment behind the remaining health.
    world.badge->PlayHPBar(40, 0.4f);
    // The front bar must jump to the new value without any time passing, while the one behind it
    // still stands near full.
    EXPECT_FLOAT_EQ(world.badge->m_hpBar->value, 0.4f);
    EXPECT_GT(world.badge->m_hpDamagedBar->value, 0.9f);
    world.Run(1.1f);
    EXPECT_NEAR(world.badge->m_hpDamagedBar->value, 0.4f, 0.01f);
}

}  // namespace
