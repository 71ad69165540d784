// Players' pictures that are downloaded from a web address.
#include "game/managers/services/facebook_manager.h"
#include "io/cipher.h"
#include "render/render.h"
#include "tests/game/content/web_world.h"

namespace {
// Downloads players' pictures from a local web server and checks that a damaged file does not
// disturb the next one. The test publishes one valid and one unreadable file, requests both
// through the manager and waits for the callback.
constexpr const char* TWO_PIXEL_PNG =
    "iVBORw0KGgoAAAANSUhEUgAAAAIAAAACCAIAAAD91JpzAAAAEElEQVR4nGP4f9QQiBggFAA6EgfVi2bK4wAAAABJRU5ErkJggg==";

class ProfilePictures : public WebWorld {};

TEST_F(ProfilePictures, AreDownloadedOrSkippedIfDamaged) {
    (void)Services::UseNewLocalServices();
    Publish("/me.png", FromBase64(TWO_PIXEL_PNG));
    Publish("/broken.png", AsBytes("no picture"));
    FacebookManager& facebook = FacebookManager::Instance();
    std::string receivedWidths;
    const auto requestPicture = [&](const std::string& path) {
        facebook.GetUserProfileTexture(Address(path),
                                       {nullptr,
                                        [&](bool isSuccess, Ref<Texture> picture, std::string) {
                                            // Only successes are recorded, so a damaged picture
                                            // that was accepted would show up as an additional
                                            // width.
                                            if (isSuccess) receivedWidths += std::to_string(picture->Width()) + " ";
                                        }},
                                       FacebookManager::FBTextureType::IngameURL);
    };
    // The damaged file comes first on purpose: the good one has to load after that failure.
    requestPicture("/broken.png");
    requestPicture("/me.png");
    EXPECT_TRUE(Until([&] { return !receivedWidths.empty(); }));
    EXPECT_EQ(receivedWidths, "2 ");
    // The paths prove that the damaged file was really fetched and not merely left out.
    EXPECT_EQ(TakeRequestedPaths(), "/broken.png /me.png ");
}
}  // namespace
