// What screens do again and again: a short sound, and a picture that comes from a bundle.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "audio/audio.h"
#include "ui/sprite.h"

class QueltoAssetEnum;

void PlaySound(const Ref<AudioClip>& clip);  // once, as an effect; none is silent
// "IconChest^ChestWood" on the picture: the kind's stand-in until it has come. The latest wish wins.
void ShowImage(const Ref<Picture>& picture, const std::string& name, const QueltoAssetEnum& kind);
enum class EChestPart { Top, Bottom, Effect };
void ShowChestImage(const Ref<Picture>& picture, const std::string& name, EChestPart part);  // "ChestWoodLid"
// Changes both pictures in the same frame, so that no lid is shown on another chest's body.
void ShowChestImages(const Ref<Picture>& lid, const std::string& lidName, const Ref<Picture>& body,
                     const std::string& bodyName);
// For pictures that come by another way: whoever brings one asks whether it is still wanted.
void WishPicture(const Ref<Picture>& picture, const std::string& name);
bool IsWished(const Ref<Picture>& picture, const std::string& name);

// The kind's stand-in first, where there is one, then the model itself.
using ModelLoaded = std::function<void(bool isStandIn, Ref<Object> model, Ref<Object> parent)>;
void LoadModel(const QueltoAssetEnum& kind, const std::string& name, const Ref<Object>& parent, ModelLoaded loaded);

// Of those that can come: the asset list names them, and their downloads don't fail again and again.
std::vector<std::string> MissingBundles(const std::vector<std::string>& names);
void FetchBundles(const std::vector<std::string>& names);  // ahead of other downloads
