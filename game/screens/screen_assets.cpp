#include "game/screens/screen_assets.h"

#include <algorithm>
#include <array>
#include <memory>

#include "core/text.h"
#include "game/content/asset_loading.h"
#include "game/content/asset_manager.h"
#include "game/presentation/audio_manager.h"

void PlaySound(const Ref<AudioClip>& clip) {
    if (clip) AudioManager::Instance().PlayAudioClip(clip);
}

// -- pictures

namespace {
struct PictureWish {
    Ref<Picture> picture;
    std::string name;
    delegateImageLoading loading;  // none: it comes by another way
};
}  // namespace
static std::vector<PictureWish> s_wishes;  // the latest one of each picture

// Takes the place of the picture's wish before, which nobody waits for any more; nor for those of pictures that are
// gone.
static void Wish(PictureWish wish) {
    std::vector<PictureWish> old;
    std::erase_if(s_wishes, [&](const PictureWish& one) {
        const bool isOver = one.picture == wish.picture || !one.picture;
        if (isOver) old.push_back(one);
        return isOver;
    });
    s_wishes.push_back(std::move(wish));
    for (const PictureWish& one : old)
        if (one.loading) AssetManager::Instance().CancelReserve(one.name, one.loading);
}

void WishPicture(const Ref<Picture>& picture, const std::string& name) { Wish({picture, name, {}}); }

bool IsWished(const Ref<Picture>& picture, const std::string& name) {
    return std::ranges::any_of(
        s_wishes, [&](const PictureWish& one) { return one.picture == picture && one.name == name && !one.loading; });
}

using Arrived = std::function<void(bool isStandIn, const Ref<Texture>&)>;

// A layout may put a waiting mark named "busy" below the picture.
static Arrived Into(const Ref<Picture>& picture) {
    return [picture](bool isStandIn, const Ref<Texture>& texture) {
        picture->SetTexture(texture);
        Show(picture->Host()->Find("busy"), isStandIn && !texture);
    };
}

static delegateImageLoading Begin(const Ref<Picture>& picture, const std::string& name, const Arrived& arrived) {
    const delegateImageLoading show(&*picture, [=](bool isStandIn, const std::string&, Ref<Texture> texture) {
        if (!isStandIn) std::erase_if(s_wishes, [&](const PictureWish& one) { return one.picture == picture; });
        arrived(isStandIn, texture);
    });
    Wish({picture, name, show});
    return show;
}

void ShowImage(const Ref<Picture>& picture, const std::string& name, const QueltoAssetEnum& kind) {
    if (picture)
        AssetManager::Instance().GetImage(name, Begin(picture, name, Into(picture)), SaveFlag::Global, kind,
                                          AssetManager::FIRST);
}

static void FetchChestImage(const Ref<Picture>& picture, const std::string& name, EChestPart part,
                            const Arrived& arrived) {
    const std::string asset = Format("IconChest^{0}", name);
    AssetManager::Instance().GetBigChestImage(asset, Begin(picture, asset, arrived), SaveFlag::Global,
                                              QueltoAssetEnum::IconChest, AssetDefines::eBigChestType(part),
                                              AssetManager::FIRST);
}

void ShowChestImage(const Ref<Picture>& picture, const std::string& name, EChestPart part) {
    if (picture) FetchChestImage(picture, name, part, Into(picture));
}

void ShowChestImages(const Ref<Picture>& lid, const std::string& lidName, const Ref<Picture>& body,
                     const std::string& bodyName) {
    if (!lid || !body) return;
    struct Layer {
        Ref<Texture> texture;
        bool isStandIn = false;
    };
    const auto layers = std::make_shared<std::array<Layer, 2>>();
    const auto into = [=](size_t layer) {
        return [=](bool isStandIn, const Ref<Texture>& texture) {
            (*layers)[layer] = {texture, isStandIn};
            const auto& [top, bottom] = *layers;
            if (!top.texture || !bottom.texture || top.isStandIn != bottom.isStandIn) return;
            lid->SetTexture(top.texture);
            body->SetTexture(bottom.texture);
        };
    };
    lid->SetTexture({});
    body->SetTexture({});
    FetchChestImage(lid, lidName, EChestPart::Top, into(0));
    FetchChestImage(body, bodyName, EChestPart::Bottom, into(1));
}

// -- models and whole bundles

void LoadModel(const QueltoAssetEnum& kind, const std::string& name, const Ref<Object>& parent, ModelLoaded loaded) {
    if (parent) Utility::LoadAssetGlobal(kind, name, parent, {&*parent, std::move(loaded)});
}

std::vector<std::string> MissingBundles(const std::vector<std::string>& names) {
    AssetManager& assets = AssetManager::Instance();
    std::vector<std::string> missing;
    std::ranges::copy_if(names, std::back_inserter(missing), [&](const std::string& name) {
        const std::string bundle = AssetManager::GetBundleFileName(name);
        return assets.GetAssetVersion(bundle) >= 0 && !assets.IsPreCached(name) && !assets.IsInVain(bundle);
    });
    return missing;
}
void FetchBundles(const std::vector<std::string>& names) { AssetManager::Instance().ArenaDownLoadAssetData(names); }
