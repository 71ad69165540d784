// Plays short sounds, and shows pictures and models from bundles.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "audio/audio.h"
#include "ui/sprite.h"

class QueltoAssetEnum;

void PlaySound(const Ref<AudioClip>& clip);  // once, as an effect; null is ignored
// Loads an asset such as "IconCoin^Coin01" and shows it in the widget, which is empty until then. A new call replaces
// the previous one.
void ShowImage(const Ref<Picture>& picture, const std::string& name, const QueltoAssetEnum& kind);
enum class EChestPart { Top, Bottom, Effect };
void ShowChestImage(const Ref<Picture>& picture, const std::string& name, EChestPart part);  // name: "ChestWoodLid"
// Changes both pictures in the same frame, so that no lid is shown on another chest's body.
void ShowChestImages(const Ref<Picture>& lid, const std::string& lidName, const Ref<Picture>& body,
                     const std::string& bodyName);
// For pictures that are loaded in other ways: set the request first, and check it before showing the loaded picture.
void SetRequestedImage(const Ref<Picture>& picture, const std::string& name);
bool IsRequestedImage(const Ref<Picture>& picture, const std::string& name);

// Receives the model and, while it loads, a placeholder if there is one.
using ModelReceiver = std::function<void(bool isPlaceholder, Ref<Object> model, Ref<Object> parent)>;
void LoadModel(const QueltoAssetEnum& kind, const std::string& name, const Ref<Object>& parent, ModelReceiver onLoaded);

// Returns the bundles that aren't on the device yet, except unknown ones and those whose downloads keep failing.
std::vector<std::string> MissingBundles(const std::vector<std::string>& names);
void FetchBundles(const std::vector<std::string>& names);  // with priority over background downloads
