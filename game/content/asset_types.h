// How the game asks for assets: their names, how long their bundles are held, and who receives what.
//
// An asset is named "bundle^resource". "base@resource" is a bundle of that whole name that builds on another one,
// and a name without either sign is bundle and resource at once.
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

enum class SaveFlag : int32_t {  // bits: who holds a loaded bundle
    None = 0,
    Global = 1,   // the lobby
    Ingame = 2,   // a battle
    Caching = 4,  // nobody: it is only fetched for later
};
NAMES(SaveFlag, None, Global, Ingame, Caching)
constexpr SaveFlag operator|(SaveFlag a, SaveFlag b) { return SaveFlag(int32_t(a) | int32_t(b)); }
constexpr SaveFlag operator&(SaveFlag a, SaveFlag b) { return SaveFlag(int32_t(a) & int32_t(b)); }
constexpr SaveFlag DeleteFlag(SaveFlag target, SaveFlag flag) { return SaveFlag(int32_t(target) & ~int32_t(flag)); }
constexpr bool IsExistFlag(SaveFlag target, std::initializer_list<SaveFlag> flags) {  // any of them
    for (const SaveFlag flag : flags)
        if ((target & flag) != SaveFlag::None) return true;
    return false;
}

using Attached = Flag<struct AttachedTag>;  // the list of assets that ships with the game

// Each kind of asset has a callback type of its own, which also picks what is read from the bundle. Two callbacks are
// equal when owner and operation are; that is how a request is withdrawn.
template <class Resource_, class... Args>
struct AssetCallback : Callback<Args...> {
    using Callback<Args...>::Callback;
    using Resource = Resource_;
};
// The flag marks a placeholder, which the asset itself will replace. An asset that is no such thing arrives as none.
using delegateImageLoading = AssetCallback<Texture, bool, const std::string&, Ref<Texture>>;
using delegateGameObjectLoading = AssetCallback<Template, bool, const std::string&, Ref<Object>>;  // copy it
using delegateMaterialLoading = AssetCallback<Material, bool, const std::string&, Ref<Material>>;
using delegateSoundLoading = AssetCallback<AudioClip, Ref<AudioClip>>;
using delegateAniLoading = AssetCallback<Clip, Ref<Clip>>;
using delegateAtlasLoading = AssetCallback<Template, Ref<Atlas>>;  // a component of its template
using delegateTextLoading = AssetCallback<TextAsset, const std::string&>;
using delegateSceneLoading = AssetCallback<Scene, const std::string&>;  // the name asked for, once the scene is there
using delegateAssetProgress = Callback<const std::string&, float>;      // the bundle, 0 to 1

struct AssetName {
    std::string bundle, resource, base;  // `base`: a bundle that must be there first, or ""
};

namespace AssetDefines {

enum class eOSType { Invalid = -1, Android, iOS, WebGL, Standalone, Max };
NAMES(eOSType, Invalid, Android, iOS, WebGL, Standalone, Max)
constexpr eOSType GetOSType() { return eOSType::Android; }  // also names the folder and the text of what is built in

enum class eBigChestType { Top, Bottom, Effect };  // the layers of a big chest's picture
NAMES(eBigChestType, Top, Bottom, Effect)

}  // namespace AssetDefines
