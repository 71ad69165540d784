// The battle's display: buttons, clock, banners, buffs, kill log.
#include <algorithm>

#include "core/flag.h"
#include "display_world.h"
#include "game/battle/display/health_bar.h"
#include "game/battle/display/kill_log.h"
#include "game/battle/input_controller.h"
#include "render/picture_file.h"
#include "render/render.h"
#include "tests/game/items.h"
#include "world/screen.h"

using CommonDefine::Team;

// Checks the parts of the battle display one by one, each test with a scene of its own. A test
// calls a function of the display or of its notices, lets game time pass with Run() or Step(), and
// then reads texts, fill amounts, positions or whether an object is active. The waiting times are
// chosen to end just before or just after the moment of a change, so they depend on the durations
// given in the same test. The health bar at the end is built by hand and moved on only by its own
// Update().
static std::string TextOf(const Ref<Component>& screen, const char* field) { return Read(FindByField(screen, field)); }

TEST(Clock, ShowsTheLastSecondsLarge) {
    DisplayWorld world;
    const Ref<PanelIngame>& display = world.display;
    const PanelIngameNotify& notices = PanelIngameNotify::Instance();
    EXPECT_EQ(TextOf(display, "counters.m_teamKillCount"), "0");
    // The clock shows the whole seconds left plus one: 94 s become 95, so 01:35, and 6.2 s become
    // 00:07. Plain rounding up would give 01:34 for the first.
    for (const auto& [secondsLeft, text] : {std::pair(94.f, "01:35"), {59.5f, "01:00"}, {6.2f, "00:07"}}) {
        display->SetGameTime(secondsLeft);
        EXPECT_EQ(TextOf(display, "counters.m_gameTime"), text);
    }
    EXPECT_FALSE(notices.m_suddenDeathCount->Host()->IsActive());
    // The same rule applies to the large number: 4.9 s left show as 5. At 6.2 s it was still
    // hidden.
    display->SetGameTime(4.9f);
    EXPECT_EQ(notices.m_labelSuddenDeath->text, "5");
    EXPECT_FALSE(display->counters.m_gameTime->Host()->IsActive()) << "the large number must replace the clock";
    display->PlayCrownCountDown(true, 8, MY_TEAM);
    // Without the crown's countdown this would change the large number to 3. The unchanged 5 shows
    // that the call left the label alone.
    display->SetGameTime(2.5f);
    EXPECT_EQ(notices.m_labelSuddenDeath->text, "5") << "the crown's countdown must be shown instead";
    EXPECT_EQ(notices.labelCrownCount->text, "8");
    // 8 - 2.1 leaves 5.9 s, shown as 6.
    world.Run(2.1f);
    EXPECT_EQ(notices.labelCrownCount->text, "6");
    display->PlayCrownCountDown(false, 0, MY_TEAM);
    EXPECT_FALSE(notices.objCrownCount->IsActive());
}

TEST(WeaponButtons, ShowAmountsAndReloading) {
    DisplayWorld world;
    const Ref<PanelIngame>& display = world.display;
    display->SetBtnWeaponCount(EEquipSlot::ThrowWeapon, 3);
    // The throw weapon's button has index 2. Its label is emptied at 0 instead of showing "x0".
    EXPECT_EQ(Read(FindByField(display, "buttons.m_buttons.2.count")), "x3");
    display->SetBtnWeaponCount(EEquipSlot::ThrowWeapon, 0);
    EXPECT_EQ(Read(FindByField(display, "buttons.m_buttons.2.count")), "");

    const auto& buttons = display->buttons.m_buttons;
    EXPECT_TRUE(world.touch.Tap(buttons[0].button));
    // The same button accepted a tap a moment ago, so the refusal below can only come from this
    // call.
    display->SetActiveBtnWeapon(int(EEquipSlot::Weapon1), false);
    EXPECT_FALSE(world.touch.Tap(buttons[0].button)) << "the touch must go to the aim pad";
    EXPECT_FALSE(buttons[4].button->IsActive()) << "the consumable's button must always be hidden";

    display->Reload(1);
    world.Run(0.5f);
    // Half of the 1 s reload has passed. The tolerance allows for the length of a frame.
    EXPECT_NEAR(display->buttons.m_reloadSprite->amount, 0.5f, 0.05f);
    // 0.5 + 0.6 = 1.1 s, so the reload is over and its sprite must be hidden again.
    world.Run(0.6f);
    EXPECT_FALSE(display->buttons.m_reloadSprite->Host()->IsActive());
}

TEST(WeaponButtons, KeepProportionsOfWideIcons) {
    DisplayWorld world;
    const Ref<Picture> icon = world.display->buttons.m_buttons[0].icon;
    // A picture of 16 by 8 pixels with three bytes each, twice as wide as high.
    const std::unique_ptr<Texture> wideTexture = Texture::Decode(WritePng(16, 8, Bytes(16 * 8 * 3)));
    icon->SetTexture(wideTexture.get());
    // The icon must fit into 256 by 256 without distortion: the width takes all 256, and the ratio
    // 16:8 leaves 128 for the height.
    ActionButtons::MakePixelPerfect(icon, 256, 256);
    EXPECT_EQ(icon->width, 256);
    EXPECT_EQ(icon->height, 128);
}

TEST(AimPad, FollowsOnlyTheFirstTouch) {
    DisplayWorld world;
    InputController::Instance().SetEnabled(true);  // the fight has begun
    TouchSimulator secondTouch;
    const Vector2 middle{Screen::Width() * 0.5f, Screen::Height() * 0.5f};
    // Runs 0.1 s before it asks, so that the simulated touches have been processed. Each check
    // therefore also moves the game on.
    const auto isAiming = [&] {
        world.Run(0.1f);
        return InputController::Instance().IsPressed();
    };
    world.touch.Touch(middle);
    EXPECT_TRUE(isAiming());
    // This touch lies 60 to the right of the first one. Neither its beginning nor its end may
    // interrupt the aim that the first finger holds.
    secondTouch.Touch(middle + Vector2(60, 0));
    EXPECT_TRUE(isAiming());
    secondTouch.Release();
    EXPECT_TRUE(isAiming());
    EXPECT_TRUE(secondTouch.Tap(world.display->buttons.m_buttons[1].button))
        << "a second touch must work while the first one aims";
    EXPECT_TRUE(isAiming());
    world.touch.Release();
    EXPECT_FALSE(isAiming());

    world.touch.Touch(middle);
    EXPECT_TRUE(isAiming());
    // Losing the focus must end the aim although the finger was never lifted.
    world.world->OnFocus(false);  // e.g. a phone call
    EXPECT_FALSE(isAiming());
    // The simulated finger is still down, so it has to be lifted before a new touch can begin.
    world.touch.Release();
    world.touch.Touch(middle);
    EXPECT_TRUE(isAiming());
}

TEST(DodgeGauge, IgnoresOutdatedServerValuesRightAfterADodge) {
    DisplayWorld world;
    const Ref<Sprite>& gauge = world.display->buttons.m_dodgeGaugeL;
    world.display->ActiveDodgeButton(true);
    // Sets the gauge without an animation and starts the time in which other values are ignored.
    world.display->PlayDodgeBar(0.4f, AT_ONCE);
    world.display->PlayDodgeBar(1);  // sent by the server before it knew of the dodge
    world.Run(0.5f);
    EXPECT_FLOAT_EQ(gauge->amount, 0.4f);
    // 0.5 + 0.6 = 1.1 s after the dodge, the same value that was ignored before must be accepted.
    world.Run(0.6f);
    world.display->PlayDodgeBar(1);
    // The gauge may move gradually to its new value, so it gets 1.1 s to arrive.
    world.Run(1.1f);
    EXPECT_FLOAT_EQ(gauge->amount, 1);
}

TEST(KillBanners, ShowKillsExceptDuringTheCrownCountdown) {
    DisplayWorld world;
    const Ref<PanelIngame>& display = world.display;
    // The number in a count term is one more than the kills set here, and in a combo term it is
    // the combo itself. With 3 and 3 the count's banner goes before the combo's, and 4 kills
    // without a combo show nothing.
    struct {
        int kills, combo;
        const char* term;  // null: no banner
    } const cases[] = {{0, 0, "IngameKillCount1"},
                       {1, 1, "IngameKillCombo1"},
                       {2, 2, "IngameKillCombo2"},
                       {3, 3, "IngameKillCount4"},
                       {4, 0, nullptr}};
    for (const auto& test : cases) {
        world.Battle().GameKillCount = test.kills;
        world.Battle().ComboKillCount = test.combo;
        display->PlayKillMsg(CommonDefine::ePlayKillMsgType::Kill);
        EXPECT_EQ(display->banners.m_killMsgAnimation->Host()->IsActive(), test.term != nullptr) << test.kills;
        if (test.term) {
            EXPECT_EQ(display->banners.m_killMsgText->text, Texts::Translate(test.term));
        }
        // The banner must be gone before the next case, or the one without a banner would find the
        // old one still active.
        world.Run(2);
        EXPECT_FALSE(display->banners.m_killMsgAnimation->Host()->IsActive());
    }
    display->PlayCrownCountDown(true, 9, ENEMIES);
    // Directly after the countdown's start, an assist must leave the crown's text in place. 2 s
    // later, with about 7 of the 9 s left, the assist's own text appears.
    display->PlayKillMsg(CommonDefine::ePlayKillMsgType::Assist);
    EXPECT_EQ(display->banners.m_killMsgText->text, Texts::Translate("IngameNotiCrownAttack"));
    world.Run(2);
    display->PlayKillMsg(CommonDefine::ePlayKillMsgType::Assist);
    EXPECT_EQ(display->banners.m_killMsgText->text, Texts::Translate("IngameKillAssist"));
}

TEST(Buffs, AreShownInACenteredRowUntilTheyEnd) {
    DisplayWorld world;
    const Ref<PanelIngame>& display = world.display;
    // Positions of the active icons only, rounded to whole units. The row has a spacing of 84
    // around 0, so one icon rests at 0 and two at -42 and 42.
    const auto iconPositions = [&] {
        std::vector<int> positions;
        for (const ItemTimer& timer : display->buffs.m_itemTimers)
            if (timer.go->IsActive()) positions.push_back(int(std::lround(timer.go->LocalPosition().x)));
        return positions;
    };
    // The sprites tell which effect an icon stands for. Positions alone wouldn't reveal that the
    // remaining icon had taken over the picture of the one that ended.
    const auto icons = [&] {
        std::vector<std::string> sprites;
        for (const ItemTimer& timer : display->buffs.m_itemTimers)
            if (timer.go->IsActive()) sprites.push_back(timer.icon->sprite);
        return sprites;
    };
    display->AddSupplyBoxEffect(7000006, 10);
    const std::vector<std::string> firstIcons = icons();
    EXPECT_EQ(iconPositions(), (std::vector{42})) << "the icon must slide in from the right";
    world.Run(0.5f);
    EXPECT_EQ(iconPositions(), (std::vector{0}));
    display->AddConsumEffect(ESPRESSO, 2);
    // The new icon begins one spacing to the right of the first, at 84. Then both slide 42 to the
    // left until the row is centred.
    EXPECT_EQ(iconPositions(), (std::vector{0, 84}));
    display->AddConsumEffect(FLOOR_POLISH, 0);  // lasts 0 s, so it isn't shown
    world.Run(0.5f);
    EXPECT_EQ(iconPositions(), (std::vector{-42, 42}));
    display->AddConsumEffect(ESPRESSO, 2);  // restarts the espresso
    // The espresso was first added 2.3 s ago, longer than its 2 s, but only 1.8 s have passed
    // since the restart. After another second it's gone, while the 10 s effect goes on.
    world.Run(1.8f);
    EXPECT_EQ(iconPositions().size(), 2u);
    world.Run(1);
    EXPECT_EQ(iconPositions(), (std::vector{0}));
    EXPECT_EQ(icons(), firstIcons) << "the effect that still lasts must keep its icon";
    display->ClearBuff();
    world.Run(0.5f);
    EXPECT_TRUE(iconPositions().empty());
}

TEST(Buffs, DisappearWhenTheirTimeIsUp) {
    DisplayWorld world;
    world.display->AddSupplyBoxEffect(7000006, 4);
    // Both effects last 4 s and so end together. The removal of one must not make the other be
    // skipped.
    world.display->AddConsumEffect(ESPRESSO, 4);
    const auto count = [&] {
        return std::ranges::count_if(world.display->buffs.m_itemTimers,
                                     [](const ItemTimer& timer) { return timer.go->IsActive(); });
    };
    world.Run(3.8f);
    EXPECT_EQ(count(), 2);
    world.Run(1.2f);
    EXPECT_EQ(count(), 0);
}

TEST(Buffs, SupplyBoxNoticeEndsWithTheLastBox) {
    DisplayWorld world;
    const std::vector boxes{Object::Create("box"), Object::Create("box")};
    world.display->PlaySupplyBox(3, boxes);
    for (const Ref<Object>& box : boxes) {
        // The notice is checked before each box disappears, so it must survive the loss of the
        // first one. Only single steps are made, so the 3 s can't have run out.
        world.Step();
        EXPECT_TRUE(world.display->buffs.m_objNotiSupplyBox->IsActive());
        box->SetActive(false);
    }
    world.Step();
    EXPECT_FALSE(world.display->buffs.m_objNotiSupplyBox->IsActive());
}

TEST(Buffs, SupplyBoxNoticeCountsDown) {
    DisplayWorld world;
    const auto& label = world.display->buffs.m_labelNotiSupplyBox;
    // An empty list must not be taken to mean that all boxes are gone. Here only the time ends the
    // notice.
    world.display->PlaySupplyBox(3, {});
    world.Step();
    EXPECT_EQ(label->text, "3.0s");
    world.Run(1);
    EXPECT_EQ(label->text, "2.0s");
}

TEST(KillLog, IsVisibleAgainAfterTheSuddenDeathNotice) {
    DisplayWorld world;
    world.Join(8, "Nina", Team::ENEMY);
    world.display->PlaySuddenDeath();
    // Waits until the notice is over, so that the row is added to a display that should be back to
    // normal.
    world.Run(6);
    world.display->AddKillLog(8, DisplayWorld::PID, CommonDefine::eWeaponType(CROSSBOW), BY_MATE);
    world.Run(1);
    const auto rows = world.display->hosted.m_killLog->Host()->AllBelow<UIKillLogItem>(ONLY_SHOWN);
    ASSERT_EQ(rows.size(), 1u);
    // An active row could still be transparent, so the alpha with which it's drawn is checked as
    // well.
    EXPECT_GT(rows[0]->labelVictim->DrawnAlpha(), 0.9f);
}

TEST(KillLog, ShowsTheLastTwoKills) {
    DisplayWorld world;
    const Ref<PanelIngame>& display = world.display;
    // The name contains what looks like a colour tag. It must appear in the log as it was typed,
    // not colour the text.
    world.Join(8, "Nina [ff0000]", Team::ENEMY);
    const auto rows = [&] { return display->hosted.m_killLog->Host()->AllBelow<UIKillLogItem>(ONLY_SHOWN); };
    // Three kills arrive without any time between them, and only two rows may remain, 35 apart.
    for (int i = 0; i < 3; ++i) display->AddKillLog(8, DisplayWorld::PID, CommonDefine::eWeaponType(CROSSBOW), BY_MATE);
    world.Run(0.3f);
    ASSERT_EQ(rows().size(), 2u);
    EXPECT_EQ(Read(FindByField(rows()[0], "labelVictim")), "Nina [ff0000]");
    EXPECT_FLOAT_EQ(rows()[0]->_localPosition().y, -35);
    EXPECT_FLOAT_EQ(rows()[1]->_localPosition().y, 0);
    // 0.3 + 10.5 = 10.8 s after the kills, both rows must have ended. The log must then still
    // accept a new row.
    world.Run(10.5f);
    EXPECT_TRUE(rows().empty());
    display->AddKillSupplyBoxLog(8, BY_ENEMY);
    ASSERT_EQ(rows().size(), 1u);
    EXPECT_TRUE(rows()[0]->objSupplyBox->IsActive());
}

// The log is hidden while the player is dead.
TEST(KillLog, ShowsOnlyRecentKillsAfterTheRespawn) {
    DisplayWorld world;
    const Ref<PanelIngame>& display = world.display;
    world.Join(8, "Nina", Team::ENEMY);
    const auto addKill = [&] {
        display->AddKillLog(8, DisplayWorld::PID, CommonDefine::eWeaponType(CROSSBOW), BY_MATE);
    };
    // Time counts while the log is hidden. When it's shown again, the first kill is 8 + 3 = 11 s
    // old and must be missing, the second is 3 s old and must appear. After 8 more seconds that
    // one is 11 s old too.
    display->SetActiveKillLog(false);
    addKill();
    world.Run(8);
    addKill();
    world.Run(3);
    display->SetActiveKillLog(true);
    const auto rows = [&] { return display->hosted.m_killLog->Host()->AllBelow<UIKillLogItem>(ONLY_SHOWN).size(); };
    EXPECT_EQ(rows(), 1u);
    world.Run(8);
    EXPECT_EQ(rows(), 0u);
}

TEST(Whiteout, CannotBeRestartedBeforeItEnds) {
    DisplayWorld world;
    const Ref<DrawLayer>& whiteout = world.display->overlays.m_whiteout;
    world.display->PlayWhiteout(1.5f);
    world.Run(1);
    // Comes 1 s into a whiteout of 1.5 s and must be ignored. If it counted, the screen would stay
    // white until 6 s after the start, but the check at 5 s expects an alpha of 0.
    world.display->PlayWhiteout(5);
    EXPECT_FLOAT_EQ(whiteout->alpha, 1);
    world.Run(4);
    EXPECT_FLOAT_EQ(whiteout->alpha, 0);
    world.display->PlayWhiteout(5);
    // Stopping must work at once, without any time passing.
    world.display->StopWhiteout();
    EXPECT_FLOAT_EQ(whiteout->alpha, 0);
}

TEST(BattleDisplay, CannotBeClosedDuringTheBattle) {
    DisplayWorld world;
    world.display->Out();
    // Gives a closing animation time to finish, so that a delayed closing would be noticed too.
    world.Run(2);
    EXPECT_TRUE(world.display->IsActive());
    world.touch.PressKey(Key::Escape);
    world.Run(1);
    EXPECT_TRUE(world.display->IsActive());
}

// -- banners that call back when they end

TEST(BattleBanners, StartTheFightWhenTheReadyBannerDisappears) {
    DisplayWorld world;
    const PanelIngameNotify& notices = PanelIngameNotify::Instance();
    bool hasFightBegun = false;
    PanelIngameNotify::Instance().StageStart(1, [&] { hasFightBegun = true; });
    // The ready banner ends between 1.4 and 1.6 s. The callback, the end of this banner and the
    // start of the next one must all happen in that interval.
    world.Run(1.4f);
    EXPECT_TRUE(notices.m_ready->Host()->IsActive() && !hasFightBegun);
    world.Run(0.2f);
    EXPECT_TRUE(hasFightBegun && notices.m_fight->Host()->IsActive() && !notices.m_ready->Host()->IsActive());
    world.Run(1.2f);
    EXPECT_FALSE(notices.m_fight->Host()->IsActive());
}

TEST(BattleBanners, CallBackEvenIfABannerIsMissing) {
    DisplayWorld world;
    PanelIngameNotify& notices = PanelIngameNotify::Instance();
    int callbackCount = 0;
    const auto count = [&] { ++callbackCount; };
    // With its banner destroyed, Win() has nothing to play but must still call back. Otherwise
    // whatever waits for the banner's end would wait forever.
    notices.m_win->Host()->Destroy();
    notices.Win(count);
    notices.Finish(count);
    notices.ThirtySec(count);
    world.Run(1);
    notices.ThirtySec(count);  // restarts the banner, which drops the first callback
    world.Run(3);
    // Four calls were made and one callback was dropped by the restart, so three are left.
    EXPECT_EQ(callbackCount, 3);
}

TEST(BattleBanners, LeaveTheCrownCountdownVisible) {
    for (const auto& [width, height] : {std::pair(1136, 640), std::pair(640, 1136)}) {
        SCOPED_TRACE(width);
        // The size is set before the world is built, so the panels are laid out for it. It
        // outlives the world, so the test sets it back at the end.
        Screen::Set(width, height);
        DisplayWorld world;
        PanelIngameNotify& notices = PanelIngameNotify::Instance();
        world.display->PlayCrownCountDown(true, 8, MY_TEAM);
        notices.EmergencyEscape();
        world.Run(0.1f);
        EXPECT_TRUE(AreApart(notices.labelCrownCount->Host()->Get<Widget>(), notices.m_objEscape->Get<Widget>()));
    }
    Screen::Set(1136, 640);
}

TEST(BattleBanners, HideAllCountdownsAtTheFinish) {
    DisplayWorld world;
    PanelIngameNotify& notices = PanelIngameNotify::Instance();
    world.display->PlayCrownCountDown(true, 8, MY_TEAM);
    world.display->SetGameTime(3);
    notices.FinalCount(4);
    notices.EmergencyEscape();
    // The checks follow without any time passing, so Finish() itself must hide the countdowns
    // instead of leaving them to run out.
    notices.Finish({});
    EXPECT_FALSE(notices.objCrownCount->IsActive() || notices.m_objEscape->IsActive());
    EXPECT_FALSE(notices.m_suddenDeathCount->Host()->IsActive());
    EXPECT_TRUE(notices.m_finish->Host()->IsActive());
}

// -- health bars

TEST(HealthBar, FlashesAfterAHitAndFadesLater) {
    DisplayWorld world;
    const Ref<Object> object = Object::Create("bar");
    const Ref<Sprite> foreground = object->Add<Sprite>();
    const Ref<Slider> bar = object->Add<Slider>();
    bar->SetForeground(foreground);
    const Color normalColour{0, 0, 1, 1}, hitColour{1, 1, 1, 1};
    HealthBar healthBar;
    healthBar.Init(bar, {}, {});
    healthBar.SetColor(normalColour, hitColour);
    healthBar.SetEffect(HealthBar::Shiny | HealthBar::Fade);
    healthBar.PlayShiny(2);
    std::string flashes;
    // PlayShiny(2) gives two flashes whose phases last 0.1 s. A step of 0.1001 s is slightly
    // longer, so each update moves on by one phase in spite of rounding: hit, normal, hit, normal,
    // then normal for good. Red tells the two apart, being 1 in the hit colour and 0 in the normal
    // one.
    for (int i = 0; i < 5; ++i) {
        flashes += foreground->tint.r > 0 ? 'h' : 'n';
        healthBar.Update(0.1001f);
    }
    EXPECT_EQ(flashes, "hnhnn");
    healthBar.Set(50, 0.5f);
    // The bar stays for 15 s and fades during the last one: opaque at 13.9 s, almost transparent
    // at 14.9 s and hidden at 15.1 s.
    healthBar.Play(15, 1);
    healthBar.Update(13.9f);
    EXPECT_GE(foreground->tint.a, 1);
    healthBar.Update(1);
    EXPECT_LT(foreground->tint.a, 0.1f);
    healthBar.Update(0.2f);
    EXPECT_FALSE(healthBar.IsShow());

    healthBar.Play(15, 1);
    healthBar.Show(false);
    healthBar.Update(1);
    EXPECT_FALSE(healthBar.IsShow()) << "the fade must not show the bar again";
}
