/*
 * Connects widgets with assets that arrive later. Showing a picture records a request for the
 * widget, which cancels its older one, and passes a callback to AssetManager; the final texture
 * removes the request again. Pictures loaded elsewhere use the same list, but only to remember the
 * wanted name. Chest lids and bodies can wait for each other. Sounds, models and bundles are
 * passed on without a request.
 */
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
struct PictureRequest {
    Ref<Picture> picture;
    std::string name;
    delegateImageLoading onTexture;  // empty if AssetManager doesn't load this picture
};
}  // namespace
static std::vector<PictureRequest> s_requests;  // at most one request per widget, the latest

// Replaces the widget's previous request. Also cancels the requests of destroyed widgets.
static void ReplaceRequest(PictureRequest request) {
    // Collected first and cancelled after the list is up to date, because the entries are gone by
    // then and CancelReserve still needs their names and callbacks.
    std::vector<PictureRequest> cancelledRequests;
    std::erase_if(s_requests, [&](const PictureRequest& one) {
        // The second condition finds destroyed widgets, whose references have become null.
        const bool isCancelled = one.picture == request.picture || !one.picture;
        if (isCancelled) cancelledRequests.push_back(one);
        return isCancelled;
    });
    s_requests.push_back(std::move(request));
    for (const PictureRequest& oldRequest : cancelledRequests)
        if (oldRequest.onTexture) AssetManager::Instance().CancelReserve(oldRequest.name, oldRequest.onTexture);
}

// Stores only the name, without a callback. This also cancels a picture that AssetManager is still
// loading for the widget.
void SetRequestedImage(const Ref<Picture>& picture, const std::string& name) { ReplaceRequest({picture, name, {}}); }

bool IsRequestedImage(const Ref<Picture>& picture, const std::string& name) {
    return std::ranges::any_of(s_requests, [&](const PictureRequest& one) {
        // An entry with a callback belongs to ShowImage or a chest, so it doesn't match even if
        // the name is the same.
        return one.picture == picture && one.name == name && !one.onTexture;
    });
}

using TextureReceiver = std::function<void(bool isPlaceholder, const Ref<Texture>&)>;

// A layout may give the picture a child named "busy", which is shown until a texture arrives.
static TextureReceiver TextureSetter(const Ref<Picture>& picture) {
    return [picture](bool isPlaceholder, const Ref<Texture>& texture) {
        picture->SetTexture(texture);
        // "busy" is visible only for a placeholder call without a texture. A placeholder picture
        // hides it, and so does a final answer, even an empty one.
        Show(picture->Host()->Find("busy"), isPlaceholder && !texture);
    };
}

static delegateImageLoading BeginRequest(const Ref<Picture>& picture, const std::string& name,
                                         const TextureReceiver& onLoaded) {
    const delegateImageLoading onTexture(&*picture, [=](bool isPlaceholder, const std::string&, Ref<Texture> texture) {
        // A placeholder leaves the request in the list, because the final texture is still to come
        // and must remain cancellable.
        if (!isPlaceholder)
            std::erase_if(s_requests, [&](const PictureRequest& one) { return one.picture == picture; });
        onLoaded(isPlaceholder, texture);
    });
    // Recorded before the caller starts the load, so that an answer during that very call finds
    // its request and removes it.
    ReplaceRequest({picture, name, onTexture});
    return onTexture;
}

void ShowImage(const Ref<Picture>& picture, const std::string& name, const QueltoAssetEnum& kind) {
    if (picture)
        AssetManager::Instance().GetImage(name, BeginRequest(picture, name, TextureSetter(picture)), SaveFlag::Global,
                                          kind, AssetManager::FIRST);
}

static void FetchChestImage(const Ref<Picture>& picture, const std::string& name, EChestPart part,
                            const TextureReceiver& onLoaded) {
    // "ChestWoodLid" becomes "IconChest^ChestWoodLid". The request stores this full name, since
    // cancelling needs the name that was loaded.
    const std::string asset = Format("IconChest^{0}", name);
    // The cast requires EChestPart and eBigChestType to keep matching values.
    AssetManager::Instance().GetBigChestImage(asset, BeginRequest(picture, asset, onLoaded), SaveFlag::Global,
                                              QueltoAssetEnum::IconChest, AssetDefines::eBigChestType(part),
                                              AssetManager::FIRST);
}

void ShowChestImage(const Ref<Picture>& picture, const std::string& name, EChestPart part) {
    if (picture) FetchChestImage(picture, name, part, TextureSetter(picture));
}

void ShowChestImages(const Ref<Picture>& lid, const std::string& lidName, const Ref<Picture>& body,
                     const std::string& bodyName) {
    if (!lid || !body) return;
    struct ChestPicture {
        Ref<Texture> texture;
        bool isPlaceholder = false;
    };
    // Shared by both receivers, which outlive this function. Each stores its own half, and
    // whichever completes the pair sets both widgets.
    const auto chestPictures = std::make_shared<std::array<ChestPicture, 2>>();
    const auto textureReceiver = [=](size_t index) {
        return [=](bool isPlaceholder, const Ref<Texture>& texture) {
            (*chestPictures)[index] = {texture, isPlaceholder};
            const auto& [top, bottom] = *chestPictures;
            // Waits until both textures exist and are of the same kind. Example: a final lid next
            // to a placeholder body changes nothing; once the final body arrives, both are set.
            if (!top.texture || !bottom.texture || top.isPlaceholder != bottom.isPlaceholder) return;
            lid->SetTexture(top.texture);
            body->SetTexture(bottom.texture);
        };
    };
    // Clears the old chest, which would otherwise stay visible until the new pair is complete.
    lid->SetTexture({});
    body->SetTexture({});
    FetchChestImage(lid, lidName, EChestPart::Top, textureReceiver(0));
    FetchChestImage(body, bodyName, EChestPart::Bottom, textureReceiver(1));
}

// -- models and whole bundles

void LoadModel(const QueltoAssetEnum& kind, const std::string& name, const Ref<Object>& parent,
               ModelReceiver onLoaded) {
    if (parent) Utility::LoadAssetGlobal(kind, name, parent, {&*parent, std::move(onLoaded)});
}

std::vector<std::string> MissingBundles(const std::vector<std::string>& names) {
    AssetManager& assets = AssetManager::Instance();
    std::vector<std::string> missingBundles;
    std::ranges::copy_if(names, std::back_inserter(missingBundles), [&](const std::string& name) {
        const std::string bundle = AssetManager::GetBundleFileName(name);
        // A negative version means that the bundle is unknown. Version and failures are looked up
        // by bundle file name, the cache by asset name.
        return assets.GetAssetVersion(bundle) >= 0 && !assets.IsPreCached(name) && !assets.IsFailing(bundle);
    });
    return missingBundles;
}
void FetchBundles(const std::vector<std::string>& names) { AssetManager::Instance().ArenaDownLoadAssetData(names); }
