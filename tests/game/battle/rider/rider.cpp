// The rider from its template, without a participant, as in the lobby.
#include <gtest/gtest.h>

#include "core/flag.h"
#include "game/battle/rider/char_shader_control.h"
#include "game/battle/rider/character_dust.h"
#include "game/battle/rider/character_object.h"
#include "physics/physics.h"
#include "render/render.h"
#include "tests/game/built_content.h"
#include "tests/game/look.h"
#include "world/template.h"
#include "world/world.h"

using Animation = CharacterObject::EAnimation;
using CommonDefine::eDebuff;

// Each test gets its own world and a rider that is a child of seat, so turning the seat turns the
// rider. Physics and rendering are attached before the template is copied, and the short Run lets
// the rider start up before the test body begins.
class Rider : public testing::Test, public BuiltContent {
protected:
    Rider() {
        Physics::Attach(world);
        Render::Attach(world);
        seat = Object::Create("seat");
        rider = FindTemplate("Prefab/Character01")->Copy(seat)->Get<CharacterObject>();
        rider->Init({});
        Run(0.1f);
    }
    void Run(float seconds) {
        // Time passes in frames of 1/60 s, and a duration that is not a whole number of frames is
        // rounded up: 0.02 s takes two steps, which is 0.033 s.
        for (float elapsed = 0; elapsed < seconds; elapsed += 1 / 60.f) world.Step(1 / 60.f);
    }
    bool IsPlayingClip(const char* clip) const { return rider->Motion->IsPlaying(clip); }
    void TakePicture(const std::string& name) {
        // The first picture sets up the camera and the sun. Later calls find the main camera and
        // skip this, so the five pictures of the debuff test share one set of light and view.
        if (!Camera::Main()) {
            const Ref<Object> camera = Object::Create("camera");
            camera->Add<Camera>()->background = {0.6f, 0.85f, 0.95f, 1};
            camera->SetPosition({14, 14, 24});
            camera->LookAt({0, 7, 0});
            const Ref<Object> sun = Object::Create("sun");
            sun->Add<Sun>();
            sun->SetAngles({50, 160, 0});
        }
        Look(world, name);
    }
    Vector3 LookDirection() const { return rider->Pivot->Forward(); }

    World world;
    Ref<Object> seat;
    Ref<CharacterObject> rider;
};

TEST_F(Rider, PlaysAnAnimationAndThenTheNextOne) {
    // SetAnimation returns the length of the clip in seconds. The test uses it to look once during
    // the clip and once 0.1 s or more after its end, when the queued animation must have taken
    // over.
    const float seconds = rider->SetAnimation(Animation::Hit);
    rider->SetAnimationNext(Animation::ShootIdle);
    EXPECT_GT(seconds, 0.1f);
    Run(0.05f);
    EXPECT_TRUE(IsPlayingClip("hit"));
    Run(seconds + 0.1f);
    EXPECT_TRUE(IsPlayingClip("aimming"));
}

TEST_F(Rider, PlaysAnAnimationThatBeginsWhenAnotherEnds) {
    const int frames = int(rider->SetAnimation(Animation::HeadShot) * 60);
    // The new animation is requested on each frame around the end of the old one, because a
    // request that meets the end of a clip could get lost. If the clip lasts 0.5 s, frames is 30
    // and the delays run from 27 to 33.
    for (int delay = frames - 3; delay <= frames + 3; ++delay) {
        // AT_ONCE starts the clip from a known point in each round, whatever the previous round
        // left playing. The delay is counted from here.
        rider->SetAnimation(Animation::HeadShot, AT_ONCE);
        for (int frame = 0; frame < delay; ++frame) world.Step(1 / 60.f);
        rider->SetAnimation(Animation::Hit);
        rider->SetAnimationNext(Animation::ShootIdle);
        Run(0.1f);
        EXPECT_TRUE(IsPlayingClip("hit")) << "after " << delay << " of " << frames << " frames";
        Run(1);
        EXPECT_TRUE(IsPlayingClip("aimming"));
    }
}

TEST_F(Rider, ReportsWhetherAnAnimationReachedItsEnd) {
    int completions = 0, interruptions = 0;
    // The callbacks are set after SetAnimation, so they belong to the clip that has just started.
    // They are set again after the restart for the same reason.
    const auto setCallbacks = [&] {
        rider->OnPlayEnd = {nullptr, [&] { ++completions; }};
        rider->OnPlayEndFailed = {nullptr, [&] { ++interruptions; }};
    };
    const float seconds = rider->SetAnimation(Animation::Hit, AT_ONCE);
    setCallbacks();
    Run(seconds / 2);
    // Restarting at half length cuts the first clip off, which must count as one interruption. The
    // second clip then runs to its end and must add a completion without another interruption.
    rider->SetAnimation(Animation::Hit, AT_ONCE);
    EXPECT_EQ(interruptions, 1);
    setCallbacks();
    Run(seconds + 0.1f);
    EXPECT_EQ(completions, 1);
    EXPECT_EQ(interruptions, 1);
}

TEST_F(Rider, ShowsNoHitAnimationWhileStunned) {
    rider->PlayStun(true);
    Run(0.1f);
    // A length of 0 means that the request was refused. The stun clip goes on, so a hit cannot end
    // the stun early.
    EXPECT_EQ(rider->SetAnimation(Animation::Hit), 0);
    EXPECT_TRUE(IsPlayingClip("stun"));
    EXPECT_TRUE(rider->TongueObject->IsActive() && rider->HelixObjects.at(1)->IsActive());
    EXPECT_TRUE(rider->BipHead->Find("StunStar")->IsActive());
    rider->PlayStun(false);
    Run(0.1f);
    EXPECT_TRUE(IsPlayingClip("idle"));
    EXPECT_FALSE(rider->TongueObject->IsActive() || rider->HelixObjects.at(0)->IsActive());
    EXPECT_FALSE(rider->BipHead->Find("StunStar")->IsActive());
}

TEST_F(Rider, MovesOnlyTheUpperBodyOnABike) {
    rider->SetVehicleType(CharacterObject::EVehicle::Bike);
    rider->SetAnimation(Animation::Hit);
    Run(0.05f);
    // Both clips must play at the same time: the hit moves the upper body while the bike pose
    // keeps the rest of the rider seated.
    EXPECT_TRUE(IsPlayingClip("hit") && IsPlayingClip("idle_bike"));
}

TEST_F(Rider, TurnsTheUpperBodyToItsTarget) {
    EXPECT_GT(LookDirection().z, 0.99f);
    const Vector3 legDirection = rider->Host()->Find("Bip002 Pelvis")->Forward();
    // The target lies to the side and high up. Seen from the origin, the x part of its direction
    // would be 50 / 58.3 = 0.86, so a value above 0.99 shows that Pivot turns sideways and stays
    // almost level.
    rider->SetTarget(CharacterObject::POSITION, {50, 30, 0});
    Run(1);
    EXPECT_GT(LookDirection().x, 0.99f);
    EXPECT_LT(length(rider->Host()->Find("Bip002 Pelvis")->Forward() - legDirection), 0.01f);
    rider->SetTarget(CharacterObject::DIRECTION, {0, 1, 0});  // straight up: must not give an invalid rotation
    Run(0.5f);
    // A valid forward vector has length 1. If the rotation were invalid and gave NaN, this check
    // would fail too, because a comparison with NaN is false.
    EXPECT_GT(length(LookDirection()), 0.99f);
}

TEST_F(Rider, LooksAheadWithoutATarget) {
    // A turn of 90 degrees about the y axis takes the seat's forward direction from +z to +x, and
    // the upper body has to follow it.
    seat->SetAngles({0, 90, 0});
    Run(1);
    EXPECT_GT(LookDirection().x, 0.99f);
}

TEST_F(Rider, FadesWithoutChangingSharedMaterials) {
    const Ref<Renderer> body = rider->allRendererList.at(0);
    rider->SetAlpha(0.2f);
    EXPECT_FLOAT_EQ(body->Overrides().GetFloat("_Alpha"), 0.2f);
    // The alpha must be stored as an override on the renderer. Written into the material, it would
    // fade everything else that uses the same material.
    EXPECT_FALSE(body->materials.at(0)->values.Find("_Alpha"));
    // At 0 the renderer is switched off instead of being drawn invisibly, and at 1 the override is
    // removed so that the material's own value applies again.
    rider->SetAlpha(0);
    EXPECT_FALSE(body->IsEnabled());
    rider->SetAlpha(1);
    EXPECT_TRUE(body->IsEnabled());
    EXPECT_FALSE(body->Overrides().Find("_Alpha"));
}

TEST_F(Rider, HasADifferentLookForEachDebuff) {
    const Ref<Renderer> body = rider->Motion->Host()->Get<Renderer>();
    Ref<Texture> lastTexture;
    for (const eDebuff debuff : {eDebuff::POISON, eDebuff::FIRE, eDebuff::OIL, eDebuff::TOMATO, eDebuff::BUFF}) {
        rider->ActiveDebuff(debuff);
        Run(0.1f);
        const Ref<Texture> texture = body->Overrides().GetTexture("_SubTex");
        // Each texture is compared with the one before it, so this finds a debuff that leaves the
        // previous look in place. The first round compares with an empty Ref.
        EXPECT_TRUE(texture && !(texture == lastTexture)) << int(debuff);
        EXPECT_LT(body->Overrides().GetFloat("_Cutoff"), 1) << int(debuff);
        TakePicture("look" + std::to_string(int(debuff)));
        lastTexture = texture;
    }
    rider->ActiveDebuff(eDebuff::NONE);
    EXPECT_TRUE(body->Overrides().entries.empty());
}

TEST_F(Rider, DisappearsAfterDeathAndReturnsWhenReset) {
    rider->PlayDeath();
    // Death takes the rider off its seat at once, while the object itself is hidden only later.
    // Until Reset, even an AT_ONCE request is refused with 0.
    EXPECT_FALSE(rider->Host()->Parent());
    EXPECT_EQ(rider->SetAnimation(Animation::Idle, AT_ONCE), 0);
    Run(2.5f);
    EXPECT_FALSE(rider->Host()->IsActive());
    rider->Reset();
    Run(0.1f);
    EXPECT_TRUE(rider->Host()->IsActive());
    EXPECT_TRUE(IsPlayingClip("idle"));
}

TEST_F(Rider, RaisesDustThatMatchesTheGround) {
    const CharacterDust& dust = *rider->m_Dust;
    rider->SetDust(true);
    // The result has one place per particle system, in the order sand, water, asphalt, grass, with
    // a dash for one that is not playing: "s---" means sand alone. The same systems serve each
    // call, so the 1.5 s also give the dust of the previous ground time to stop.
    const auto dustOn = [&](const char* tag) {
        const Ref<Object> ground = Object::Create("ground");
        ground->tag = tag;
        rider->m_Dust->Play(ground);
        Run(1.5f);
        return std::string() + (dust.parSand->IsPlaying() ? 's' : '-') + (dust.parWater->IsPlaying() ? 'w' : '-') +
               (dust.parAsphalt->IsPlaying() ? 'a' : '-') + (dust.parGrass->IsPlaying() ? 'g' : '-');
    };
    EXPECT_EQ(dustOn("BG_Sand"), "s---");
    EXPECT_EQ(dustOn("BG_Arctic"), "-w--");
    EXPECT_EQ(dustOn("Carpet"), "-w--");
    EXPECT_EQ(dustOn("BG_Grass"), "---g");
}
