// Tests small components that layouts add to widgets, such as resizers and button effects.
#include "game/presentation/audio_manager.h"
#include "game/screens/button_behaviours.h"
#include "game/screens/click_sound.h"
#include "game/screens/screen_resizers.h"
#include "game/screens/widget_animations.h"
#include "game/screens/widget_marks.h"
#include "render/effects.h"
#include "screen_world.h"
#include "ui/layout.h"
#include "world/screen.h"

TEST(Resizers, FollowTheScreensAspectRatio) {
    // The expected values come from a layout of 640 x 960. A screen of 1080 x 2160 is twice as
    // high as wide, so the layout becomes 640 * 2 = 1280 high: 320 extra, a scale of 1280 / 960 =
    // 1.33 and a sprite of 133. At 1200 x 900 it is 480 high: 480 less and a sprite of 50, while
    // the scale stays at 1 and doesn't shrink.
    struct {
        int width, height;
        float scale;
        int extraHeight, sprite;
    } cases[] = {{640, 960, 1, 0, 100}, {1080, 2160, 2 / 1.5f, 320, 133}, {1200, 900, 1, -480, 50}};
    for (const auto& test : cases) {
        // Names the failing case by its screen height.
        SCOPED_TRACE(test.height);
        ScreenWorld world;
        // Set before the resizers are added, so they find the case's screen from their first step.
        Screen::Set(test.width, test.height);
        Ref<Object> object = Object::Create("object", world.Root());
        object->Add<AutoResizer>()->isSizeUp = true;
        object->Add<Sprite>()->SetHeight(100);
        object->Add<SpriteResizer>();
        Ref<Object> window = Object::Create("window", world.Root());
        // Reaches from -500 to 500, so its centre is at y = 0.
        window->Add<DrawLayer>()->SetRegion({-100, -500, 200, 1000});
        Ref<Grid> grid = Object::Create("grid", window)->Add<Grid>();
        window->Add<ClipPanelResizer>();
        world.Step();
        EXPECT_FLOAT_EQ(object->LocalScale().x, test.scale);
        EXPECT_EQ(object->Get<Sprite>()->height, test.sprite);
        const Rect region = window->Get<DrawLayer>()->region;
        EXPECT_NEAR(region.height, 1000 + test.extraHeight, 0.1f);
        // The region grows or shrinks by the same amount at both ends. With 320 extra it reaches
        // from -660 to 660.
        EXPECT_NEAR(region.y + region.height / 2, 0, 0.1f);
        // The grid moves with the upper edge: from 500 to 660 is 160, half of the extra height.
        EXPECT_NEAR(grid->Host()->LocalPosition().y, test.extraHeight / 2.f, 0.1f);
    }
    Screen::Set(1136, 640);
}

TEST(AnimatedValues, AreCopiedToTheirWidgets) {
    ScreenWorld world;
    Ref<Object> object = Object::Create("bar", world.Root());
    // Sits on a child and isn't handed to the fill animation, which has to find it by itself. The
    // spacing animation is given its label explicitly.
    Ref<Sprite> sprite = Object::Create("inner", object)->Add<Sprite>();
    sprite->SetFill(Fill::Right);
    Ref<Label> label = object->Add<Label>();
    object->Add<FilledSpriteFillAmountAnimation>()->fillAmount = 0.25f;
    object->Add<WidgetColorAnimation>()->color = {1, 0, 0, 1};
    Ref<LabelSpacingAnimation> spacingAnimation = object->Add<LabelSpacingAnimation>();
    spacingAnimation->m_uiLabel = label;
    spacingAnimation->m_floatSpacingX = 1.5f;
    // The values were set on the animation components, and this one step has to carry all three
    // over to the widgets.
    world.Step();
    EXPECT_EQ(sprite->amount, 0.25f);
    EXPECT_EQ(label->tint, (Color{1, 0, 0, 1}));
    EXPECT_EQ(label->spacing, Vector2(1.5f, 0));
}

TEST(ButtonParticle, PlaysAfterADelayThatEachTapRestarts) {
    ScreenWorld world;
    Ref<Object> button = Object::Create("button", world.Root());
    button->Add<TouchArea>()->SetSize({100, 100});
    Ref<ParticleSystem> burst = Object::Create("burst", button)->Add<ParticleSystem>();
    // Silenced first, so that a playing system can only be the button's work.
    burst->Stop();
    Ref<ButtonParticle> buttonEffect = button->Add<ButtonParticle>();
    buttonEffect->delayTime = 0.5f;
    // The empty second entry checks that a gap in the list is tolerated.
    buttonEffect->particles = {burst, {}};
    // Gives the component a step to hook itself to the button before the click handler is set
    // below.
    world.Step();
    Clicked(button).Set(nullptr, [](Ref<Object>) {});  // doesn't remove the particles' handler
    EXPECT_TRUE(world.touch.Tap(button));
    world.touch.Wait(0.3f);
    // Restarts the delay at about 0.3 s. At 0.6 s the first tap's half second is over, yet nothing
    // may play. At 0.9 s the second tap's delay has passed as well.
    EXPECT_TRUE(world.touch.Tap(button));
    world.touch.Wait(0.3f);
    EXPECT_FALSE(burst->IsPlaying());
    world.touch.Wait(0.3f);
    EXPECT_TRUE(burst->IsPlaying());
}

TEST(ClickSound, IsHeardAlthoughTheButtonStopsAllSounds) {
    ScreenWorld world;
    AudioManager& audio = AudioManager::Instance();
    audio.Init();
    // Silent, but long enough to be still playing when the test looks.
    AudioClip tap{std::vector<float>(48000)};
    Ref<Object> button = Object::Create("button", world.Root());
    button->Add<TouchArea>()->SetSize({100, 100});
    button->Add<ClickSound>()->clip = &tap;
    // The handler of the same click stops every sound, so the click's own sound has to outlast
    // that call or start after it.
    Clicked(button).Set(nullptr, [&](Ref<Object>) { audio.StopAllAudioClip(); });
    world.Step();
    EXPECT_TRUE(world.touch.Tap(button));
    world.Step();
    EXPECT_TRUE(audio.IsPlaying(&tap, AudioType::Effect));
}

TEST(ButtonActivate, ActivateHidesItsObjectAndDeactivateShowsIt) {
    ScreenWorld world;
    Ref<Object> object = Object::Create("object", world.Root());
    Ref<ButtonActivate> activator = object->Add<ButtonActivate>();
    // The meaning is reversed from what the names suggest: after Activate, IsActivate is false.
    EXPECT_TRUE(object->Send("Activate"));
    EXPECT_FALSE(activator->IsActivate());
    // This message must get through although the object has just been hidden.
    object->Send("Deactivate");
    EXPECT_TRUE(activator->IsActivate());
}
