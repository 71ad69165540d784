// Small 3D scenes that the interface shows in a picture.
#include "interface_world.h"

using Stages = InterfaceWorld;

TEST_F(Stages, HaveATextureOnlyWhileVisible) {
    auto picture = Add<Picture>("picture");
    auto stage = Add<Stage>("stage");
    stage->SetPicture(picture);
    stage->SetCamera(Object::Create("camera", stage->Host())->Add<Camera>());
    picture->SetWidth(300);
    Step();
    ASSERT_TRUE(picture->texture);
    EXPECT_EQ(picture->texture->Width(), 300);
    EXPECT_EQ(Interface::Stats().drawCallsSent, 1);
    EXPECT_TRUE(stage->camera->isClaimed);
    picture->SetAlpha(0);
    // A fully transparent picture counts as hidden, but its texture is released only when the next
    // frame runs.
    Step();
    EXPECT_FALSE(picture->texture);
    picture->SetAlpha(1);
    Step();
    EXPECT_TRUE(picture->texture);
    stage->Host()->SetActive(false);
    // Hiding the stage itself releases the texture at once, without a frame. The Step after it
    // must cope with a picture that has none.
    EXPECT_FALSE(picture->texture);
    Step();
}
