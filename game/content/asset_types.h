// Names, callbacks and lifetimes of assets from bundles.
//
// An asset is named "bundle^resource". In "base@resource", the whole name is a bundle that depends on the bundle
// "base". A name without either sign is the name of both bundle and resource.
#pragma once
#include <cstdint>
#include <initializer_list>
#include <string>

#include "core/event.h"
#include "core/flag.h"
#include "core/type_fwd.h"

class Atlas;
class AudioClip;
class Clip;
class Material;
class Object;
class Scene;
class Template;
class TextAsset;
class Texture;

enum class SaveFlag : int32_t {  // bits: what keeps a loaded bundle open
    None = 0,
    Global = 1,   // the lobby
    Ingame = 2,   // a battle
    Caching = 4,  // downloads the bundle for later use, without keeping it open
};
NAMES(SaveFlag, None, Global, Ingame, Caching)
constexpr SaveFlag operator|(SaveFlag a, SaveFlag b) { return SaveFlag(int32_t(a) | int32_t(b)); }
constexpr SaveFlag operator&(SaveFlag a, SaveFlag b) { return SaveFlag(int32_t(a) & int32_t(b)); }
constexpr SaveFlag DeleteFlag(SaveFlag target, SaveFlag flag) { return SaveFlag(int32_t(target) & ~int32_t(flag)); }
constexpr bool IsExistFlag(SaveFlag target, std::initializer_list<SaveFlag> flags) {  // `target` has any of `flags`
    for (const SaveFlag flag : flags)
        if ((target & flag) != SaveFlag::None) return true;
    return false;
}

using Attached = Flag<struct AttachedTag>;  // true for the list of bundles that is shipped with the game

// Each kind of asset has its own callback type, which also determines the resource type to read. Callbacks are equal if
// owner and function are: to cancel a request, pass an equal callback.
template <class Resource_, class... Args>
struct AssetCallback : Callback<Args...> {
    using Callback<Args...>::Callback;
    using Resource = Resource_;
};
// The bool argument is true for a placeholder. The asset or placeholder can be null.
// An object is shared with other callers: make a copy instead of changing it.
using delegateImageLoading = AssetCallback<Texture, bool, const std::string&, Ref<Texture>>;
using delegateGameObjectLoading = AssetCallback<Template, bool, const std::string&, Ref<Object>>;
using delegateMaterialLoading = AssetCallback<Material, bool, const std::string&, Ref<Material>>;
using delegateSoundLoading = AssetCallback<AudioClip, Ref<AudioClip>>;
using delegateAniLoading = AssetCallback<Clip, Ref<Clip>>;
using delegateAtlasLoading = AssetCallback<Template, Ref<Atlas>>;  // the Atlas of the loaded template
using delegateTextLoading = AssetCallback<TextAsset, const std::string&>;
using delegateSceneLoading = AssetCallback<Scene, const std::string&>;  // the scene's name, after it was loaded
using delegateAssetProgress = Callback<const std::string&, float>;      // bundle name; 0 to 1

struct AssetName {
    std::string bundle, resource, base;  // `base`: bundle that must be loaded first, or ""
};

namespace AssetDefines {

enum class eOSType { Invalid = -1, Android, iOS, WebGL, Standalone, Max };
NAMES(eOSType, Invalid, Android, iOS, WebGL, Standalone, Max)
constexpr eOSType GetOSType() { return eOSType::Android; }  // the folder of shipped bundles is named after it

enum class eBigChestType { Top, Bottom, Effect };  // the layers of a big chest's picture
NAMES(eBigChestType, Top, Bottom, Effect)

}  // namespace AssetDefines
