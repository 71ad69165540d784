// The badges above the participants, and the help for teammates on foot.
#include "core/flag.h"
#include "display_world.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/damage_numbers.h"
#include "game/battle/display/kill_log.h"
#include "game/battle/display/ui_ingame_profile.h"
#include "game/battle/display/ui_kill_cam_info.h"
#include "game/battle/rider/character_object.h"
#include "game/kit/highlight.h"
#include "tests/game/items.h"
#include "world/camera.h"
#include "world/screen.h"

using CommonDefine::Team;

class BadgeWorld : public DisplayWorld {
public:
    // The players must join before the badges are created, since the badges are made for the
    // players known at that time. The fight is then started and the server connected, so that help
    // can be offered and its messages taken. The square brackets in Ruth's name look like a colour
    // code, and must be shown as plain text.
    BadgeWorld() {
        tim = Join(2002, "Turbo Tim", Team::TEAM);
        dora = Join(2003, "Dent Dora", Team::TEAM);
        ruth = Join(2004, "Ruth [00ff00]", Team::ENEMY);
        badges.CreateTeam();
        badges.CreateEnemy();
        badges.EndIntro();
        badges.Fight();
        Connect(EServerType::Battle);
        Run(0.1f);
    }
    std::string TakeHelpMessages() {  // C charging, A aborted or D done, and the last digit of the teammate's ID
        std::string messages;
        for (const auto& gauge : Take<CPData_NotifyChargingHelpGauge>())
            messages += std::string(1, ".CAD"[int(gauge.HelpGaugeState)]) + std::to_string(gauge.RequesterPID % 10);
        return messages;
    }
    Ref<Object> CreateBattleCamera() {
        CameraManager::Instance().Host()->Destroy();  // was created automatically, and is replaced
        FindTemplate("Battle/Rig")->Copy();
        // The new rig gets one step before it is used. The camera of the interface is then set by
        // hand, as the badges are placed by converting world positions to that camera's screen.
        Step();
        CameraManager::Instance().m_uiCamera = Root::Current()->Host()->Above<Camera>();
        return CameraManager::Instance().CamTrans();
    }
    bool IsHelpOffered(size_t slot) const { return badges.btnHelps[slot].root->IsActive(); }

    PanelIngameProfile& badges = PanelIngameProfile::Instance();
    Ref<NetworkPlayer> tim, dora, ruth;
};

TEST(PlayerBadges, ShowNameAndHealthOfTheirPlayer) {
    BadgeWorld world;
    EXPECT_EQ(world.badges.Get(DisplayWorld::PID), world.badges.userProfile);
    EXPECT_FALSE(world.badges.Get(77));
    for (const Ref<NetworkPlayer>& player : {world.tim, world.dora, world.ruth})  // enemies' bars appear after hits
        EXPECT_EQ(world.badges.Get(player->ID)->m_hpBar->foreground->DrawnAlpha() > 0, player != world.ruth)
            << player->Name;
    const Ref<UIIngameProfile> enemy = world.badges.Get(world.ruth->ID);
    ASSERT_TRUE(enemy);
    EXPECT_EQ(Read(FindByField(enemy, "m_labelName")), "Ruth [00ff00]");
    // The bar shows the second number, the share of health, and not the 40 points.
    enemy->PlayHPBar(40, 0.4f, FADING);
    EXPECT_FLOAT_EQ(enemy->m_hpBar->value, 0.4f);
    enemy->Death();
    EXPECT_FALSE(enemy->Host()->IsActive());

    const Ref<UIIngameProfile> mate = world.badges.Get(world.dora->ID);
    mate->Death();
    // A dead teammate's badge no longer follows its player but moves to a fixed place. The second
    // of running gives it time to arrive there before the exact position is compared.
    world.badges.TeamDeath(world.dora->ID);
    world.Run(1);
    EXPECT_TRUE(mate->m_killer->IsActive());
    EXPECT_EQ(mate->_localPosition(), Vector3(422, -213, 0)) << "the badge must not cover the buttons";
    EXPECT_LT(mate->_position().y, 0) << "it must be in the lower half of the screen";
}

TEST(PlayerBadges, BackgroundIsWiderThanTheNameOrNumber) {
    BadgeWorld world;
    for (const Ref<UIIngameProfile>& badge : {world.badges.userProfile, world.badges.Get(world.tim->ID)})
        for (const std::string name : {"482760741", "Bo", "WWWWWWWW"}) {
            badge->SetName(name, {});
            // Corner 0 is used for the left edge and corner 2 for the right. Both are converted to
            // the badge's own space, so that widgets with different parents can be compared.
            const auto cornerX = [&](Widget& widget, int corner) {
                return badge->Host()->ToLocal(widget.Corners()[corner]).x;
            };
            Widget& nameField = *badge->m_spriteNameBG->Host()->Get<Widget>();
            Label& label = *badge->m_labelName->Host()->Get<Label>();
            const float textWidth = label.TextSize().x, freeWidth = float(label.width) - textWidth;
            // The label is usually wider than its text. Left-aligned text begins at the label's
            // edge; otherwise it is taken as centred: in a label of width 100, a text of width 60
            // begins 20 from the left.
            const float textLeft = cornerX(label, 0) + (label.align == Pivot::Left ? 0 : freeWidth / 2);
            EXPECT_LT(cornerX(nameField, 0), textLeft) << name;
            EXPECT_GT(cornerX(nameField, 2), textLeft + textWidth) << name;
        }
}

// All of this can happen to a player at the same time.
TEST(PlayerBadges, ShowStunHelpAndHarpoonApart) {
    BadgeWorld world;
    UIIngameProfile& ownBadge = *world.badges.userProfile;
    ownBadge.PlayTakeOff(2);
    ownBadge.SetStunGauge(0, 0.5f, true);
    ownBadge.PlayHelp(world.tim, UIIngameProfile::RECEIVER);
    world.Step();
    const Ref<Widget> parts[] = {ownBadge.m_labelTakeOff, ownBadge.labelHelpTeam->Host()->Get<Widget>(),
                                 ownBadge.m_stunText->Host()->Get<Widget>(), ownBadge.m_stunGauge->foreground,
                                 ownBadge.sliderHelpTeamBar->foreground};
    for (const Ref<Widget>& part : parts) {
        ASSERT_TRUE(part->Host()->IsActive());
        for (const Ref<Widget>& other : parts)
            EXPECT_TRUE(part == other || AreApart(part, other)) << part->Host()->name << " " << other->Host()->name;
    }
}

TEST(PlayerBadges, StayOnTheirPlayersSideOfTheScreen) {
    for (const auto& [width, height] : {std::pair(960, 720), std::pair(1136, 640), std::pair(1280, 640)}) {
        SCOPED_TRACE(width);
        // The size is set before the world is built, so that the display is laid out for it from
        // the start.
        Screen::Set(width, height);
        BadgeWorld world;
        const Ref<Object> camera = world.CreateBattleCamera();
        const Ref<UIIngameProfile> badge = world.badges.Get(world.tim->ID);
        badge->SetTarget(Object::Create("head"));
        // A point far to the right is locked to the screen, which gives the largest x that a badge
        // may have at this window size.
        const float rightEdge = CameraManager::Instance().LockInScreen({9, 0, 0}, 1, 1).x;
        for (float degrees = 80; degrees <= 280; degrees += 2) {  // behind the camera, from its right to its left
            // The angle is not turned by the camera's rotation, so 180 degrees is behind the
            // camera only because the rig starts out facing along z.
            badge->Target()->SetPosition(camera->Position() + FromAngles({0, degrees, 0}) * Vector3(0, 0, 40));
            world.Step();
            EXPECT_LT(std::abs(badge->_position().x), rightEdge) << degrees;
            // Straight behind the camera, left and right are equally near, so 178, 180 and 182
            // degrees are left out of the check of the side. The badge must still be on the screen
            // there.
            if (std::abs(degrees - 180) > 2) {
                EXPECT_EQ(badge->_position().x > 0, degrees < 180) << degrees;
            }
        }
    }
    Screen::Set(1136, 640);
}

TEST(PlayerBadges, OfEnemiesFarBesideTheViewAreReadable) {
    for (const auto& [width, height] : {std::pair(960, 720), std::pair(1136, 640), std::pair(1600, 720)}) {
        SCOPED_TRACE(width);
        Screen::Set(width, height);
        BadgeWorld world;
        const Ref<Object> camera = world.CreateBattleCamera();
        const Ref<UIIngameProfile> badge = world.badges.Get(world.ruth->ID);
        badge->SetTarget(Object::Create("head"));
        // Two entries fill two rows of the kill log, which also has to stay clear of the enemy's
        // name.
        for (int i = 0; i < 2; ++i) world.display->AddKillLog(world.ruth->ID, DisplayWorld::PID, {}, BY_MATE);
        world.Run(0.3f);
        std::vector<Ref<Widget>> others{FindByField(world.display, "counters.m_teamKillCount")->Get<Widget>(),
                                        FindByField(world.display, "counters.m_enemyKilCount")->Get<Widget>(),
                                        world.badges.userProfile->m_hpIcon->Get<Widget>(),
                                        world.badges.userProfile->m_spriteNameBG->Host()->Get<Widget>()};
        for (const Ref<UIKillLogItem>& row : world.display->Host()->AllBelow<UIKillLogItem>(ONLY_SHOWN))
            others.push_back(row->widget);
        // Four fixed widgets and two rows of the log. Without this check, a log that showed no
        // rows would make the test pass without comparing them.
        ASSERT_EQ(others.size(), 6u);
        for (const float degrees : {-60.f, 60.f}) {
            badge->Target()->SetPosition(camera->Position() + FromAngles({0, degrees, 0}) * Vector3(0, 0, 200));
            world.Step();
            for (const Ref<Widget>& other : others)
                EXPECT_TRUE(AreApart(badge->m_labelName->Host()->Get<Widget>(), other))
                    << other->Host()->name << " covers the name at " << degrees << " degrees";
        }
    }
    Screen::Set(1136, 640);
}

TEST(PlayerBadges, AreAboveTheHeadsOfVisiblePlayers) {
    BadgeWorld world;
    const Ref<Object> camera = world.CreateBattleCamera();
    for (const Ref<NetworkPlayer>& player : {world.tim, world.dora, world.ruth}) {
        const Ref<UIIngameProfile> badge = world.badges.Get(player->ID);
        badge->SetTarget(Object::Create("head"));
        for (const Vector3& offset : {Vector3(0, 0, 150), Vector3(-40, 5, 150), Vector3(40, -10, 200)}) {
            // Here the offset is turned with the camera, so x is to its right, y above and z
            // ahead, and the three points are in view whichever way the rig faces.
            badge->Target()->SetPosition(camera->Position() + camera->Rotation() * offset);
            world.Run(0.1f);
            const Vector3 head = CameraManager::Instance().WorldToScreenPos(badge->Target()->Position());
            EXPECT_NEAR(badge->_position().x, head.x, 0.01f) << player->Name << offset.x;
            // The badge must be centred over the head and above it, but by less than 0.3, or it
            // would seem to belong to someone else.
            EXPECT_GT(badge->_position().y, head.y) << player->Name << offset.x;
            EXPECT_LT(badge->_position().y, head.y + 0.3f) << player->Name << offset.x;
        }
    }
}

TEST(PlayerBadges, OfPlayersCloseTogetherDoNotCoverEachOther) {
    BadgeWorld world;
    const Ref<Object> camera = world.CreateBattleCamera();
    std::vector<Ref<UIIngameProfile>> badges;
    for (const Ref<NetworkPlayer>& player : {world.tim, world.dora, world.ruth}) {
        badges.push_back(world.badges.Get(player->ID));
        badges.back()->SetTarget(Object::Create("head"));
        // The size is read after the push, so the heads are at x = 2, 4 and 6, at a distance of
        // 150. That is less than one degree between neighbours, so badges placed only by their
        // heads would overlap.
        const Vector3 offset(2 * float(badges.size()), 0, 150);
        badges.back()->Target()->SetPosition(camera->Position() + camera->Rotation() * offset);
    }
    // Gives the badges a second to move apart before they are compared.
    world.Run(1);
    for (const Ref<UIIngameProfile>& badge : badges)
        for (const Ref<UIIngameProfile>& other : badges) {
            if (badge == other) continue;
            for (const Ref<Widget>& part : {Ref<Widget>(other->m_spriteNameBG), other->m_hpBar->background})
                EXPECT_TRUE(AreApart(badge->m_spriteNameBG, part)) << badge->Name() << " and " << other->Name();
        }
}

TEST(DamageNumbers, FlyFromTheHitAndFade) {
    BadgeWorld world;
    const Ref<Object> camera = world.CreateBattleCamera();
    const Vector3 hit = camera->Position() + camera->Rotation() * Vector3(20, 0, 100);
    world.display->AddDamageNumber(hit, CROSSBOW, 12, 0, PanelIngame::VULNERABLE, 0);
    // The newest visible number is the last one. The reference may become empty when the number is
    // removed, so the loop below checks it first in each frame.
    const Ref<UIDamageNumberItem> number = world.display->Host()->AllBelow<UIDamageNumberItem>(ONLY_SHOWN).back();
    std::vector<float> alpha, size;
    Vector3 from = number->_position();
    EXPECT_LT(distance(Vector2(from), Vector2(CameraManager::Instance().WorldToScreenPos(hit))), 0.2f);
    float movedDistance = 0;
    // Records each frame until the number is hidden or gone. The limit of 300 frames stops the
    // loop if it never disappears, and a check below then fails.
    while (number && number->Host()->IsActive() && alpha.size() < 300) {
        alpha.push_back(number->labelDamage->DrawnAlpha());
        size.push_back(number->Host()->LocalScale().x);
        movedDistance = std::max(movedDistance, distance(number->_position(), from));
        world.Step();
    }
    // This must come before the access to alpha[5], which needs at least six recorded frames.
    ASSERT_GT(alpha.size(), 20u) << "the number must stay long enough to be read";
    ASSERT_LT(alpha.size(), 300u);
    EXPECT_GT(alpha[5], 0.9f);
    EXPECT_LT(alpha.back(), 0.3f);
    EXPECT_GT(movedDistance, 0);
    // The largest size must be above the last one, so the number has to shrink again before it
    // disappears.
    EXPECT_GT(std::ranges::max(size), size.back());
}

TEST(EnemyIndicator, PointsToTheSideOfTheEnemy) {
    BadgeWorld world;
    const Ref<Object> camera = world.CreateBattleCamera();
    // The test builds a bare rider and head by hand, as the indicator needs a position for the
    // enemy but no loaded model.
    world.ruth->Character = Object::Create("rider")->Add<CharacterObject>();
    world.ruth->Character->HeadObject = Object::Create("head");
    world.Join(2005, "Wreck", Team::ENEMY)->IsDeath = true;  // the indicator must ignore dead enemies
    // The side is 0 for left, 1 for right and -1 for an enemy in view, for whom neither indicator
    // may be shown. Angles of 150 degrees are partly behind the camera, and must still give the
    // nearer side.
    for (const auto& [degrees, side] : {std::pair(0.f, -1), {-80.f, 0}, {-150.f, 0}, {80.f, 1}, {150.f, 1}}) {
        const Vector3 offset = FromAngles({0, degrees, 0}) * Vector3(0, 0, 300);
        world.ruth->Character->HeadObject->SetPosition(camera->Position() + offset);
        world.Run(0.1f);
        for (int i : {0, 1})
            EXPECT_EQ(world.display->aim.m_objEnemyIndicator[size_t(i)]->IsActive(), i == side) << degrees;
        // The display shows the enemy's hits on the same side as the indicator.
        world.ruth->_position(camera->Position() + offset);
        world.display->PlaySideDamage(world.ruth->ID);
        EXPECT_EQ(world.display->overlays.m_leftDamage->IsActive(), side == 0) << degrees;
        EXPECT_EQ(world.display->overlays.m_rightDamage->IsActive(), side == 1) << degrees;
        const auto flashAlpha = [&] {
            return world.display->Host()
                ->Find(side == 0 ? "m_leftDamage" : "m_rightDamage")
                ->Below<Sprite>()
                ->DrawnAlpha();
        };
        // An enemy straight ahead causes no flash at the side, so there is nothing to watch
        // fading.
        if (side < 0) continue;
        // The flash is looked at 0.05, 0.3 and 0.5 seconds after the hit: nearly full, partly
        // faded, then gone. It must be gone before the next angle, or the old side would still be
        // active there.
        world.Run(0.05f);
        EXPECT_GT(flashAlpha(), 0.9f) << degrees;
        world.Run(0.25f);
        EXPECT_GT(flashAlpha(), 0.1f) << degrees;
        EXPECT_LT(flashAlpha(), 0.9f) << "the flash must fade";
        world.Run(0.2f);
        EXPECT_FALSE(world.display->overlays.m_leftDamage->IsActive() ||
                     world.display->overlays.m_rightDamage->IsActive());
    }
}

TEST(PlayerBadges, ShortenLongNamesWithAnEllipsis) {
    BadgeWorld world;
    const Ref<UIIngameProfile> badge = world.badges.Get(world.tim->ID);
    badge->SetName("Turbo Timothy", {});
    EXPECT_EQ(Read(FindByField(badge, "m_labelName")), "Turbo Timothy");
    // Each of these letters takes three bytes in UTF-8, so a cut at an arbitrary byte would break
    // one. The shortened name must consist of whole letters before the ellipsis.
    badge->SetName("전투의왕자님한국대표팀", {});
    const std::string shownName = Read(FindByField(badge, "m_labelName"));
    EXPECT_TRUE(shownName.starts_with("전투의왕자") && shownName.ends_with("…")) << shownName;
    badge->SetName(std::string(10000, 'W'), {});  // much longer than the server allows
    EXPECT_EQ(Read(FindByField(badge, "m_labelName")).substr(0, 4), "WWWW");
    std::string emojis;
    // Each of these emojis consists of a woman, an invisible joiner and a rocket, which are 11
    // bytes but one visible sign. A cut between code points could leave a woman without her
    // rocket, so the text must end with a rocket before the ellipsis.
    for (int i = 0; i < 9; ++i) emojis += "👩‍🚀";
    badge->SetName(emojis, {});
    const std::string shownEmojis = Read(FindByField(badge, "m_labelName"));
    EXPECT_TRUE(shownEmojis.starts_with("👩‍🚀") && shownEmojis.ends_with("🚀…")) << shownEmojis;
}

TEST(PlayerBadges, ShowARaisedShieldInsteadOfHealth) {
    BadgeWorld world;
    const Ref<UIIngameProfile> ownBadge = world.badges.userProfile;
    ownBadge->ShowHPBar(true);
    ownBadge->EnableShieldIcon(true);
    EXPECT_FALSE(ownBadge->m_hpIcon->IsActive());
    // The health bar is made transparent rather than inactive while the shield is up, so the test
    // reads its alpha. After the shield breaks, the alpha must be back at 1 within a second.
    EXPECT_FLOAT_EQ(ownBadge->m_hpBar->foreground->tint.a, 0);
    ownBadge->SetShieldHP(0, 0, FADING);
    ownBadge->BreakShieldIcon();
    world.Run(1);
    EXPECT_TRUE(ownBadge->m_hpIcon->IsActive());
    EXPECT_GE(ownBadge->m_hpBar->foreground->tint.a, 1);
}

TEST(HelpForTeammates, RequiresHoldingTheButton) {
    BadgeWorld world;
    world.badges.SetHelper(*world.tim);
    world.badges.SetHelper(*world.dora);
    // Tim asks twice, but must keep his one button and not push Dora out of hers.
    world.badges.SetHelper(*world.tim);
    EXPECT_TRUE(world.IsHelpOffered(0) && world.IsHelpOffered(1));
    const auto nameOnButton = [&](size_t slot) { return world.badges.btnHelps[slot].labelName->text; };
    EXPECT_EQ(nameOnButton(0), "Turbo Tim");
    EXPECT_EQ(nameOnButton(1), "Dent Dora");
    EXPECT_TRUE(world.touch.Hold(world.badges.btnHelps[0].button));
    EXPECT_FALSE(world.IsHelpOffered(1)) << "only one teammate's help button must be shown at a time";
    world.Run(1);
    world.touch.Release();
    EXPECT_TRUE(world.IsHelpOffered(1));
    // One second is too short, so letting go sends an abort after the start. The next hold of 3.2
    // seconds is long enough to finish, and begins from zero with a new start message.
    EXPECT_EQ(world.TakeHelpMessages(), "C2A2");

    EXPECT_TRUE(world.touch.Hold(world.badges.btnHelps[0].button));
    world.Run(3.2f);
    EXPECT_EQ(world.TakeHelpMessages(), "C2D2");
    world.touch.Release();
    // The help was done while the button was still held, so letting go afterwards must not send an
    // abort as well.
    EXPECT_EQ(world.TakeHelpMessages(), "");
    world.badges.SetHelper(*world.tim);
    EXPECT_TRUE(world.IsHelpOffered(0)) << "the other teammate's button must take its place";
    // Slots are not tied to teammates: once Tim has been helped, Dora moves from slot 1 to slot 0.
    // Code that uses a slot has to look up who is in it now.
    EXPECT_EQ(nameOnButton(0), "Dent Dora");
    EXPECT_FALSE(world.IsHelpOffered(1)) << "each teammate must have only one button";
}

TEST(HelpForTeammates, IsAskedForByEachTeammate) {
    BadgeWorld world;
    // The calls for help are played from these sound banks, so they must exist before a teammate
    // asks.
    FindTemplate("Kit/SoundBanks")->Copy();
    const auto isCallHeard = [&](size_t slot) { return !world.badges.btnHelps[slot].sound->PlayingSounds().empty(); };
    world.badges.SetHelper(*world.tim);
    world.Run(1.1f);
    EXPECT_TRUE(isCallHeard(0));
    EXPECT_TRUE(world.touch.Hold(world.badges.btnHelps[0].button));
    world.badges.SetHelper(*world.dora);
    EXPECT_FALSE(world.IsHelpOffered(1)) << "a tap on her button would end the help for Tim";
    world.touch.Release();
    // The request made during the hold was dropped and not kept for later. Her button appears
    // because she asks again after the release.
    world.badges.SetHelper(*world.dora);  // the battle calls this in each frame
    EXPECT_TRUE(world.IsHelpOffered(1));
    world.Run(1.1f);
    EXPECT_TRUE(isCallHeard(1));
}

TEST(HelpForTeammates, SurroundsThemWithStarsWithoutAPause) {
    BadgeWorld world;
    const Ref<UIIngameProfile> badge = world.badges.Get(world.tim->ID);
    badge->PlayHelp(world.dora, UIIngameProfile::RECEIVER);
    const ParticleSystem& stars = *badge->PtcsHelpAcquireEffect;
    // Runs for 2.8 seconds in steps of 0.1. The time of the particles may pass their duration by
    // less than one such step, so a new round has to begin as soon as the last one ends.
    for (int i = 0; i < 28; ++i) {
        world.Run(0.1f);
        EXPECT_LT(stars.Time(), stars.duration + 0.1f) << "new stars must follow at once";
    }
}

TEST(HelpForTeammates, EndsWhenTheTeammateDies) {
    BadgeWorld world;
    world.badges.SetHelper(*world.tim);
    world.badges.SetHelper(*world.dora);
    EXPECT_TRUE(world.touch.Hold(world.badges.btnHelps[0].button));
    world.tim->IsDeath = true;
    world.Run(4);
    // The finger stays on the button for 4 seconds, longer than a full help takes, yet the death
    // must turn it into an abort and no "done" may follow.
    EXPECT_EQ(world.TakeHelpMessages(), "C2A2");
    EXPECT_TRUE(world.IsHelpOffered(0)) << "the other teammate's button must return";
    // The finger is still down from the help for Tim. It must be lifted before a new hold can
    // begin on the same button, which now belongs to Dora: the next messages end in 3, as her ID
    // 2003 does.
    world.touch.Release();
    world.Run(0.1f);
    EXPECT_TRUE(world.touch.Hold(world.badges.btnHelps[0].button));
    world.Run(3.2f);
    EXPECT_EQ(world.TakeHelpMessages(), "C3D3");
}
