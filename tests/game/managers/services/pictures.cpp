// Players' pictures that are downloaded from a web address.
#include "game/managers/services/facebook_manager.h"
#include "io/cipher.h"
#include "render/render.h"
#include "tests/game/content/web_world.h"

namespace {
constexpr const char* TWO_PIXELS_WIDE =
    "iVBORw0KGgoAAAANSUhEUgAAAAIAAAACCAIAAAD91JpzAAAAEElEQVR4nGP4f9QQiBggFAA6EgfVi2bK4wAAAABJRU5ErkJggg==";

class ProfilePictures : public WebWorld {};

TEST_F(ProfilePictures, AreDownloadedOrSkippedIfDamaged) {
    (void)Services::UseLocal();
    Publish("/me.png", FromBase64(TWO_PIXELS_WIDE));
    Publish("/broken.png", AsBytes("no picture"));
    FacebookManager& faces = FacebookManager::Instance();
    std::string received;
    const auto ask = [&](const std::string& path) {
        faces.GetUserProfileTexture(Address(path),
                                    {nullptr,
                                     [&](bool isSuccess, Ref<Texture> picture, std::string) {
                                         if (isSuccess) received += std::to_string(picture->Width()) + " ";
                                     }},
                                    FacebookManager::FBTextureType::IngameURL);
    };
    ask("/broken.png");
    ask("/me.png");
    EXPECT_TRUE(Until([&] { return !received.empty(); }));
    EXPECT_EQ(received, "2 ");
    EXPECT_EQ(TakeRequests(), "/broken.png /me.png ");
}
}  // namespace
