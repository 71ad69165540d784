/*
 * Finds the image for an item, chest, player, country or offer and puts it into a widget, often
 * some frames later. Because a widget can be reused while a download runs, portraits first note
 * what was requested and compare it on arrival, so that a late result can't replace a newer one.
 * Bots' portraits are kept here by address, while pictures of offers are kept by the ShopManager.
 */
#include "game/kit/pictures.h"

#include <map>

#include "core/text.h"
#include "game/content/asset_loading.h"
#include "game/content/asset_manager.h"
#include "game/content/quelto_asset_enum.h"
#include "game/kit/money.h"
#include "game/managers/services/facebook_manager.h"
#include "game/managers/state/player_look.h"
#include "game/managers/state/shop_manager.h"
#include "game/refdata/data_manager.h"
#include "game/refdata/rows.h"
#include "game/rules/common_define.h"
#include "game/screens/ui_popup_panel_manager.h"

void ShowItemImage(const Ref<Picture>& picture, int32_t itemID) {
    const RewardLook item = LookOf(EItemType::Equip, itemID);
    // An item without an image leaves the widget as it was.
    if (!item.image.empty()) ShowImage(picture, item.image, item.imageKind);
}

void ShowChest(const Ref<Picture>& lid, const Ref<Picture>& body, int32_t chestID, size_t minPictures) {
    const CRefChestInfo* chest = DataManager::GetRefChestInfo(chestID);
    const std::vector<std::string> pictures = Split(chest ? chest->ChestAssetID : "", ",");
    // Two pictures are required even if `minPictures` is lower, because indices 0 and 1 are read
    // below. An unknown chest has an empty list of names and stops here too.
    if (pictures.size() < std::max(minPictures, size_t(2))) return;
    // The table lists the body first and the lid second.
    ShowChestImages(lid, pictures[1], body, pictures[0]);
}

// -- players

// Portraits of bots are on the server. Downloaded ones are reused.
static Routine DownloadBotPortrait(Ref<Picture> picture, std::string address) {
    // Static, so portraits outlive the screens that asked for them.
    static std::map<std::string, Ref<Texture>> s_portraits;
    const std::function<void(Ref<Texture>)> savePortrait = [address](Ref<Texture> portrait) {
        s_portraits[address] = portrait;
    };
    // Reading with [] adds a null entry for a new address. A failed download leaves it null, so
    // the next call tries again.
    if (!s_portraits[address]) co_await Utility::CoDownloadImage(address, savePortrait);
    // The widget may have been given to another player during the download. The portrait is still
    // kept for later.
    if (s_portraits[address] && IsRequestedImage(picture, address)) picture->SetTexture(s_portraits[address]);
}

void ShowPortrait(const Ref<Picture>& picture, const std::string& socialID, int64_t playerPID) {
    if (!picture) return;
    const CRefAIProfile* bot = BotProfileOf(playerPID);
    // Must come before either download starts, since both compare their result with this request
    // when they finish.
    SetRequestedImage(picture, bot ? bot->ImgAsset : socialID);
    FacebookManager& social = FacebookManager::Instance();
    // Shown at once, and stays if there is no social ID or the download fails.
    picture->SetTexture(social.DefaultTexture());
    if (bot) return void(UIPopupPanelManager::Instance().Start(DownloadBotPortrait(picture, bot->ImgAsset)));
    if (socialID.empty()) return;
    social.GetUserProfileTexture(socialID, {&*picture, [picture](bool isSuccess, Ref<Texture> texture, std::string id) {
                                                if (isSuccess && IsRequestedImage(picture, id))
                                                    picture->SetTexture(texture);
                                            }});
}

void ShowFlag(const Ref<Picture>& picture, const std::string& countryCode, OwnCountry isOwn) {
    const std::string flag = FlagImage(countryCode, isOwn);
    if (!picture) return;
    if (!flag.empty()) return ShowImage(picture, flag, QueltoAssetEnum::IconFlag);
    SetRequestedImage(picture, "");  // cancels the previous request
    picture->SetTexture({});
}

std::string FetchFlag(const std::string& countryCode, const delegateImageLoading& onLoaded) {
    const std::string flag = FlagImage(countryCode);
    if (!flag.empty())
        AssetManager::Instance().GetImage(flag, onLoaded, SaveFlag::Global, QueltoAssetEnum::IconFlag,
                                          AssetManager::FIRST);
    // The name is returned even though the image may still be loading.
    return flag;
}

// -- pictures from the web

Routine ShowWebPicture(Ref<Picture> picture, std::string assetID, std::string fileExtension) {
    ShopManager& shop = ShopManager::Instance();
    if (!picture) co_return;
    // True means that the shop already has a result for this asset, which can be a null texture.
    if (shop.GetPackageImage(assetID, picture)) {
        picture->SetEnabled(bool(picture->texture));  // null after a failed download
        co_return;
    }
    picture->SetEnabled(false);
    const std::string address = CommonDefine::CreatePackageImageURL(assetID, fileExtension);
    if (address.empty()) co_return;
    Ref<Texture> texture;
    co_await Utility::CoDownloadImage(address, [&](Ref<Texture> image) { texture = image; });
    // Stored before the widget is tested, so the download isn't lost if the widget has gone. A
    // null texture is passed on too, which the early branch above handles by disabling the widget.
    ShopManager::Instance().AddPackageImage(assetID, texture);
    if (!picture) co_return;
    picture->SetTexture(texture);
    picture->SetEnabled(bool(texture));
}
