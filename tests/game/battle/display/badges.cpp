// The badges above the participants, and the help for teammates on foot.
#include "core/flag.h"
#include "display_world.h"
#include "game/battle/camera/camera_manager.h"
#include "game/battle/display/damage_numbers.h"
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
    enemy->PlayHPBar(40, 0.4f, FADING);
    EXPECT_FLOAT_EQ(enemy->m_hpBar->value, 0.4f);
    enemy->Death();
    EXPECT_FALSE(enemy->Host()->IsActive());

    const Ref<UIIngameProfile> mate = world.badges.Get(world.dora->ID);
    mate->Lift = 50;  // as if it had moved up to avoid another badge
    mate->Death();
    world.badges.TeamDeath(world.dora->ID);
    world.Run(1);
    EXPECT_TRUE(mate->m_killer->IsActive());
    EXPECT_EQ(mate->_localPosition(), Vector3(422, -213, 0)) << "it must not cover the buttons";
}

TEST(PlayerBadges, BackgroundIsWiderThanTheNameOrNumber) {
    BadgeWorld world;
    for (const Ref<UIIngameProfile>& badge : {world.badges.userProfile, world.badges.Get(world.tim->ID)})
        for (const std::string name : {"482760741", "Bo", "WWWWWWWW"}) {
            badge->SetName(name, {});
            const auto cornerX = [&](Widget& widget, int corner) {
                return badge->Host()->ToLocal(widget.Corners()[corner]).x;
            };
            Widget& nameField = *badge->m_spriteNameBG->Host()->Get<Widget>();
            Label& label = *badge->m_labelName->Host()->Get<Label>();
            const float textWidth = label.TextSize().x, freeWidth = float(label.width) - textWidth;
            const float textLeft = cornerX(label, 0) + (label.align == Pivot::Left ? 0 : freeWidth / 2);
            EXPECT_LT(cornerX(nameField, 0), textLeft) << name;
            EXPECT_GT(cornerX(nameField, 2), textLeft + textWidth) << name;
        }
}

// True if the two widgets don't overlap.
static bool AreApart(const Ref<Widget>& one, const Ref<Widget>& other) {
    const auto a = one->Corners(), b = other->Corners();  // lower left, upper left, upper right, lower right
    return a[2].x <= b[0].x || b[2].x <= a[0].x || a[2].y <= b[0].y || b[2].y <= a[0].y;
}

TEST(PlayerBadges, HarpoonTextDoesNotOverlapHelpOrStunText) {
    BadgeWorld world;
    UIIngameProfile& ownBadge = *world.badges.userProfile;
    ownBadge.PlayTakeOff(2);
    ownBadge.SetStunGauge(0, 0.5f, true);
    ownBadge.PlayHelp(world.tim, UIIngameProfile::RECEIVER);
    world.Step();
    for (const Maybe<Label>& other : {ownBadge.labelHelpTeam, ownBadge.m_stunText}) {
        ASSERT_TRUE(other->Host()->IsActive());
        EXPECT_TRUE(AreApart(ownBadge.m_labelTakeOff, other->Host()->Get<Widget>())) << other->text;
    }
}

TEST(PlayerBadges, CoverNeitherButtonsNorEachOtherAtTheScreensEdge) {
    for (const auto& [width, height] : {std::pair(960, 720), std::pair(1136, 640), std::pair(1280, 640)}) {
        SCOPED_TRACE(width);
        Screen::Set(width, height);
        BadgeWorld world;
        const Ref<Object> camera = world.CreateBattleCamera();
        const auto nameFieldOf = [&](const Ref<NetworkPlayer>& player) {
            return world.badges.Get(player->ID)->Host()->Find("m_spriteNameBG")->Get<Widget>();
        };
        const auto& buttons = world.display->buttons;
        const Ref<Object> hint = Highlight::Add("UI/TutorialBox", world.display->Host());
        world.display->SetWeaponBtnAddChild(int(EEquipSlot::Shield), hint);
        const std::vector<Ref<Widget>> fixedWidgets{buttons.m_buttons[3].button->Find("back")->Get<Widget>(),
                                                    buttons.m_buttons[0].button->Find("back")->Get<Widget>(),
                                                    buttons.m_dodgeObjectL->Host()->Find("back")->Get<Widget>(),
                                                    world.badges.userProfile->m_hpIcon->Get<Widget>(),
                                                    hint->Find("finger")->Get<Widget>()};
        const float rightEdge = CameraManager::Instance().LockInScreen({9, 0, 0}, 1, 1).x;
        for (float degrees = 80; degrees <= 280; degrees += 2) {  // behind the camera, from its right to its left
            const Vector3 offset = FromAngles({0, degrees, 0}) * Vector3(0, 0, 40);
            for (const Ref<NetworkPlayer>& mate : {world.tim, world.dora})
                world.badges.Get(mate->ID)->SetTarget(Object::Create("head"));
            world.badges.Get(world.tim->ID)->Target()->SetPosition(camera->Position() + offset);
            world.badges.Get(world.dora->ID)->Target()->SetPosition(camera->Position() + offset * 1.2f);
            world.Step();
            EXPECT_TRUE(AreApart(nameFieldOf(world.tim), nameFieldOf(world.dora))) << degrees;
            for (const Ref<NetworkPlayer>& mate : {world.tim, world.dora}) {
                const auto corners = nameFieldOf(mate)->Corners();
                const Ref<Widget> shieldIcon = world.badges.Get(mate->ID)->Host()->Find("shield")->Below<Widget>();
                EXPECT_TRUE(-rightEdge <= shieldIcon->Corners()[0].x && corners[2].x <= rightEdge)
                    << mate->Name << " at " << degrees;
                if (std::abs(degrees - 180) > 10) {
                    EXPECT_EQ(corners[0].x + corners[2].x > 0, degrees < 180) << mate->Name << " at " << degrees;
                }
                for (size_t i = 0; i < fixedWidgets.size(); ++i)
                    EXPECT_TRUE(AreApart(nameFieldOf(mate), fixedWidgets[i]))
                        << mate->Name << " at " << degrees << " on " << i;
            }
        }
    }
    Screen::Set(1136, 640);
}

TEST(PlayerBadges, CoverNeitherTheKillersCardNorThePlayersNumber) {
    BadgeWorld world;
    const Ref<Object> camera = world.CreateBattleCamera();
    world.me->IsDeath = true;
    const Ref<UIKillCamInfo> card = PanelIngameNotify::Instance().killCamInfo;
    card->Play(*world.ruth, CROSSBOW);
    const Ref<UIIngameProfile> badge = world.badges.Get(world.tim->ID);
    badge->SetTarget(Object::Create("head"));
    for (const bool isOnFoot : {false, true}) {
        badge->ShowEscape(isOnFoot);
        for (float degrees = 90; degrees <= 270; degrees += 2) {
            badge->Target()->SetPosition(camera->Position() + FromAngles({0, degrees, 0}) * Vector3(0, 0, 40));
            world.Step();
            for (const char* part : {"m_spriteNameBG", "stateEscape"})
                for (const Ref<Widget>& other : {card->Host()->Below<Widget>(), world.badges.labelPID.As<Widget>()})
                    EXPECT_TRUE(AreApart(badge->Host()->Find(part)->Get<Widget>(), other) ||
                                !badge->Host()->Find(part)->IsActive())
                        << part << " at " << degrees;
        }
    }
}

TEST(PlayerBadges, AreAboveTheHeadsOfVisiblePlayers) {
    BadgeWorld world;
    const Ref<Object> camera = world.CreateBattleCamera();
    for (const Ref<NetworkPlayer>& player : {world.tim, world.dora, world.ruth}) {
        const Ref<UIIngameProfile> badge = world.badges.Get(player->ID);
        badge->SetTarget(Object::Create("head"));
        for (const Vector3& offset : {Vector3(0, 0, 150), Vector3(-40, 5, 150), Vector3(40, -10, 200)}) {
            badge->Target()->SetPosition(camera->Position() + camera->Rotation() * offset);
            world.Run(0.1f);
            const Vector3 head = CameraManager::Instance().WorldToScreenPos(badge->Target()->Position());
            EXPECT_NEAR(badge->_position().x, head.x, 0.01f) << player->Name << offset.x;
            EXPECT_GT(badge->_position().y, head.y) << player->Name << offset.x;
            EXPECT_LT(badge->_position().y, head.y + 0.3f) << player->Name << offset.x;
        }
    }
}

TEST(PlayerBadges, StayBelowTheScoreWhenPlayersAreNear) {
    BadgeWorld world;
    const Ref<Object> camera = world.CreateBattleCamera();
    const Ref<Widget> score = world.display->Host()->Find("top")->Get<Widget>();
    for (const Ref<NetworkPlayer>& player : {world.tim, world.ruth}) {
        const Ref<UIIngameProfile> badge = world.badges.Get(player->ID);
        badge->SetTarget(Object::Create("head"));
        badge->Target()->SetPosition(camera->Position() + camera->Rotation() * Vector3(0, 22, 40));
    }
    world.Run(1.5f);
    for (const Ref<NetworkPlayer>& player : {world.tim, world.ruth}) {
        const Ref<Widget> name = world.badges.Get(player->ID)->Host()->Find("m_spriteNameBG")->Get<Widget>();
        EXPECT_TRUE(AreApart(name, score)) << player->Name;
    }
}

// Players look up to aim at supply boxes.
TEST(PlayerBadges, CoverNeitherEachOtherNorTheOwnPortraitWhenThePlayerLooksUp) {
    BadgeWorld world;
    const Ref<Object> camera = world.CreateBattleCamera();
    const Ref<Widget> portrait = world.badges.corners.at(0);
    const auto nameOf = [&](const Ref<NetworkPlayer>& player) {
        return world.badges.Get(player->ID)->Host()->Find("m_spriteNameBG")->Get<Widget>();
    };
    for (const Ref<NetworkPlayer>& player : {world.tim, world.ruth})
        world.badges.Get(player->ID)->SetTarget(Object::Create("head"));
    for (float x = -80; x < 0; x += 5) {
        for (const Ref<NetworkPlayer>& player : {world.tim, world.ruth})
            world.badges.Get(player->ID)
                ->Target()
                ->SetPosition(camera->Position() + camera->Rotation() * Vector3(x, 30, 75));
        world.Run(1);
        EXPECT_TRUE(AreApart(nameOf(world.tim), nameOf(world.ruth))) << x;
        for (const Ref<NetworkPlayer>& player : {world.tim, world.ruth})
            EXPECT_TRUE(AreApart(nameOf(player), portrait)) << player->Name << " at " << x;
    }
}

TEST(PlayerBadges, DoNotOverlapWhenOnePlayerIsBehindAnother) {
    BadgeWorld world;
    const Ref<Object> camera = world.CreateBattleCamera();
    const Ref<UIIngameProfile> tim = world.badges.Get(world.tim->ID), ruth = world.badges.Get(world.ruth->ID);
    const auto areApart = [&](float gap) {  // gap: sideways distance of the two players, seen from the camera
        for (const Ref<UIIngameProfile>& badge : {tim, ruth}) {
            if (!badge->Target()) badge->SetTarget(Object::Create("head"));
            const Vector3 offset(badge == tim ? 0 : gap, 0, badge == tim ? 150 : 200);
            badge->Target()->SetPosition(camera->Position() + camera->Rotation() * offset);
        }
        world.Run(1);
        return AreApart(tim->Host()->Find("m_spriteNameBG")->Get<Widget>(),
                        ruth->Host()->Find("m_spriteNameBG")->Get<Widget>());
    };
    EXPECT_TRUE(areApart(0));
    EXPECT_TRUE(areApart(5));
    EXPECT_TRUE(areApart(80));
    const Vector3 head = CameraManager::Instance().WorldToScreenPos(ruth->Target()->Position());
    EXPECT_LT(ruth->_position().y, head.y + 0.1f) << "back over her own head";
}

TEST(DamageNumbers, FlyFromTheHitAndFade) {
    BadgeWorld world;
    const Ref<Object> camera = world.CreateBattleCamera();
    const Vector3 hit = camera->Position() + camera->Rotation() * Vector3(20, 0, 100);
    world.display->AddDamageNumber(hit, CROSSBOW, 12, 0, PanelIngame::VULNERABLE, 0);
    const Ref<UIDamageNumberItem> number = world.display->Host()->AllBelow<UIDamageNumberItem>(ONLY_SHOWN).back();
    std::vector<float> alpha, size;
    Vector3 from = number->_position();
    EXPECT_LT(distance(Vector2(from), Vector2(CameraManager::Instance().WorldToScreenPos(hit))), 0.2f);
    float movedDistance = 0;
    while (number && number->Host()->IsActive() && alpha.size() < 300) {
        alpha.push_back(number->labelDamage->DrawnAlpha());
        size.push_back(number->Host()->LocalScale().x);
        movedDistance = std::max(movedDistance, distance(number->_position(), from));
        world.Step();
    }
    ASSERT_GT(alpha.size(), 20u) << "long enough to be read";
    ASSERT_LT(alpha.size(), 300u);
    EXPECT_GT(alpha[5], 0.9f);
    EXPECT_LT(alpha.back(), 0.3f);
    EXPECT_GT(movedDistance, 0);
    EXPECT_GT(std::ranges::max(size), size.back());
}

TEST(EnemyIndicator, PointsToTheSideOfTheEnemy) {
    BadgeWorld world;
    const Ref<Object> camera = world.CreateBattleCamera();
    world.ruth->Character = Object::Create("rider")->Add<CharacterObject>();
    world.ruth->Character->HeadObject = Object::Create("head");
    world.Join(2005, "Wreck", Team::ENEMY)->IsDeath = true;  // the indicator must ignore dead enemies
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
        if (side < 0) continue;
        world.Run(0.05f);
        EXPECT_GT(flashAlpha(), 0.9f) << degrees;
        world.Run(0.25f);
        EXPECT_GT(flashAlpha(), 0.1f) << degrees;
        EXPECT_LT(flashAlpha(), 0.9f) << "it fades";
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
    badge->SetName("전투의왕자님한국대표팀", {});
    const std::string shownName = Read(FindByField(badge, "m_labelName"));
    EXPECT_TRUE(shownName.starts_with("전투의왕자") && shownName.ends_with("…")) << shownName;
    badge->SetName(std::string(10000, 'W'), {});  // much longer than the server allows
    EXPECT_EQ(Read(FindByField(badge, "m_labelName")).substr(0, 4), "WWWW");
    std::string emojis;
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
    world.badges.SetHelper(*world.tim);
    EXPECT_TRUE(world.IsHelpOffered(0) && world.IsHelpOffered(1));
    EXPECT_TRUE(world.touch.Hold(world.badges.btnHelps[0].button));
    EXPECT_FALSE(world.IsHelpOffered(1)) << "one at a time";
    world.Run(1);
    world.touch.Release();
    EXPECT_TRUE(world.IsHelpOffered(1));
    EXPECT_EQ(world.TakeHelpMessages(), "C2A2");

    EXPECT_TRUE(world.touch.Hold(world.badges.btnHelps[0].button));
    world.Run(3.2f);
    EXPECT_EQ(world.TakeHelpMessages(), "C2D2");
    world.touch.Release();
    EXPECT_EQ(world.TakeHelpMessages(), "");
    world.badges.SetHelper(*world.tim);
    EXPECT_TRUE(world.IsHelpOffered(0)) << "the other teammate's button has moved there";
    EXPECT_FALSE(world.IsHelpOffered(1)) << "each teammate has only one button";
}

TEST(HelpForTeammates, EndsWhenTheTeammateDies) {
    BadgeWorld world;
    world.badges.SetHelper(*world.tim);
    world.badges.SetHelper(*world.dora);
    EXPECT_TRUE(world.touch.Hold(world.badges.btnHelps[0].button));
    world.tim->IsDeath = true;
    world.Run(4);
    EXPECT_EQ(world.TakeHelpMessages(), "C2A2");
    EXPECT_TRUE(world.IsHelpOffered(0)) << "the other mate's button is back";
    world.touch.Release();
    world.Run(0.1f);
    EXPECT_TRUE(world.touch.Hold(world.badges.btnHelps[0].button));
    world.Run(3.2f);
    EXPECT_EQ(world.TakeHelpMessages(), "C3D3");
}
