/*
 * Requests a picture from AssetManager and puts it into a Picture widget, one request at a time. A
 * new request first cancels the previous one by its name, so that a late answer can't replace the
 * newer picture. AssetManager may answer during the request itself, so the fields that OnImage
 * reads are set before it.
 */
#include "game/content/asset_loader_image.h"

#include "game/content/asset_manager.h"
#include "render/render.h"
#include "ui/sprite.h"

COMPONENT(AssetLoaderImage, Component)

void AssetLoaderImage::OnWake() {
    if (!texTarget) texTarget = Host()->Get<Picture>();
}

void AssetLoaderImage::SetUIImageWithDefault(const AssetDefines::AssetObjectEnum& type, const std::string& name,
                                             SaveFlag save_type, bool load_first, AtOnce update_immediately,
                                             AtItsSize makepixel) {
    // The old picture stays in the widget until OnImage replaces or hides it.
    Clear();
    m_filename = name;
    m_updateImmediately = update_immediately;
    m_isMakePixel = makepixel;
    AssetManager::Instance().GetImage(name, {this, &AssetLoaderImage::OnImage}, save_type, type, load_first);
}

void AssetLoaderImage::SetUIImageNoDefault(const std::string& name, SaveFlag save_type, bool load_first,
                                           AtOnce update_immediately, AtItsSize makepixel) {
    SetUIImageWithDefault(AssetDefines::AssetObjectEnum::None, name, save_type, load_first, update_immediately,
                          makepixel);
}

void AssetLoaderImage::Clear(WidgetToo clear_target) {
    if (m_filename.empty()) return;
    // OnDestroy also gets here, and by then the manager may be gone.
    if (const Ref<AssetManager> assets = AssetManager::Instance_noneCreate())
        assets->CancelReserve(m_filename, delegateImageLoading(this, &AssetLoaderImage::OnImage));
    m_filename.clear();
    if (clear_target && texTarget) texTarget->SetTexture({});
}

void AssetLoaderImage::OnImage(bool, const std::string&, Ref<Texture> tex) {
    if (!texTarget) return;
    // Without a texture, as for a type that has no placeholder, the widget is hidden and keeps its
    // old texture.
    Show(texTarget, bool(tex));
    if (!tex) return;
    if (m_updateImmediately) texTarget->SetMaterial({});
    texTarget->SetTexture(tex);
    if (!m_isMakePixel) return;
    texTarget->width = tex->Width();
    texTarget->height = tex->Height();
    texTarget->Changed();
}
