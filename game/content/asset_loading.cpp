/*
 * Requests models from AssetManager and keeps the requests alive in two maps until the model
 * arrives or the map is cancelled. A Request registers its own OnLoaded with the manager and hands
 * what it receives to the caller's callback, together with the parent. The routines make the same
 * kind of request and then check once per frame whether it is complete, up to a time limit.
 * Removing projectiles and downloading pictures are independent of this.
 */
#include "game/content/asset_loading.h"

#include "core/flag.h"
#include "game/content/asset_manager.h"
#include "game/content/www_object.h"

namespace Utility {

// The maps share ownership of their requests, so removing an entry can destroy the Request it
// belongs to.
WaitingAssets DictGlobalAsset, DictIngameAsset;

// -- waiting requests
static std::string ResourceOf(const std::string& assetName) {
    // An incomplete name such as "^hat" gives "" both when adding and when removing, so the
    // entries still match.
    const auto name = AssetManager::GetBundleNames(assetName);
    return name ? name->resource : "";
}

// Adding the same callback twice makes two entries.
void AddCallbackData(const std::string& assetName, const delegateGameObjectLoading& callback, SaveFlag saveFlag,
                     std::shared_ptr<Tracked> request) {
    WaitingAssets& waitingAssets = saveFlag == SaveFlag::Global ? DictGlobalAsset : DictIngameAsset;
    waitingAssets[assetName].push_back({callback, ResourceOf(assetName), std::move(request)});
}

void RemoveCallbackData(const std::string& assetName, const delegateGameObjectLoading& callback, SaveFlag saveFlag) {
    if (saveFlag != SaveFlag::Ingame && saveFlag != SaveFlag::Global) return;
    WaitingAssets& waitingAssets = saveFlag == SaveFlag::Ingame ? DictIngameAsset : DictGlobalAsset;
    const auto found = waitingAssets.find(assetName);
    if (found == waitingAssets.end()) return;
    // Removes all matching entries at once, which may release the last pointer to a request.
    std::erase_if(found->second, [&, resource = ResourceOf(assetName)](const CallbackData& one) {
        return one.callback == callback && one.resName == resource;
    });
    if (found->second.empty()) waitingAssets.erase(found);
}

static void CancelAll(WaitingAssets& waitingAssets) {
    // The map is emptied first, so that changes to it during the cancelling can't disturb the
    // loops. The local copy keeps the requests alive until the manager has dropped their
    // callbacks.
    const WaitingAssets cancelledAssets = std::exchange(waitingAssets, {});
    const Ref<AssetManager> manager = AssetManager::Instance_noneCreate();  // null while the program ends
    for (const auto& [name, entries] : cancelledAssets)
        for (const CallbackData& entry : entries)
            if (manager) manager->CancelReserve(name, entry.callback);
}
void CancelReserveGlobal() { CancelAll(DictGlobalAsset); }
void CancelReserveIngame() { CancelAll(DictIngameAsset); }

// -- requests
namespace {
bool s_hasTimedOut = false;  // true from a timeout until a model arrives

// One caller's wait for one model. It must be owned by a shared pointer, because RegisterCallback
// uses shared_from_this. After LoadAsset returns, the entry in the map is what keeps it alive.
class Request : public Tracked, public std::enable_shared_from_this<Request> {
public:
    Request(std::string assetName, SaveFlag saveFlag, Ref<Object> parent, OnAssetLoaded callback)
        : m_assetName(std::move(assetName)),
          m_saveFlag(saveFlag),
          m_parent(std::move(parent)),
          m_callback(std::move(callback)) {}
    // Call this before requesting the model, because a model that is already loaded arrives during the request.
    delegateGameObjectLoading RegisterCallback() {
        // OnLoaded later builds an equal delegate from the same object and method to find this
        // entry again.
        const delegateGameObjectLoading loading(this, &Request::OnLoaded);
        AddCallbackData(m_assetName, loading, m_saveFlag, shared_from_this());
        return loading;
    }
    // Stays false after a placeholder; WaitFor checks it once per frame.
    bool isComplete = false;

private:
    void OnLoaded(bool isDefault, const std::string&, Ref<Object> obj) {
        // A placeholder can be null, since not all asset types have one. The request then goes on
        // waiting for the model.
        if (!m_callback || !obj) return;
        const std::shared_ptr<Request> self = shared_from_this();  // the callback may release this request
        m_callback(isDefault, obj, m_parent);
        // The entry stays in the map after a placeholder, because the model is still to come.
        if (isDefault) return;
        isComplete = true;
        s_hasTimedOut = false;
        RemoveCallbackData(m_assetName, {this, &Request::OnLoaded}, m_saveFlag);
    }

    const std::string m_assetName;
    const SaveFlag m_saveFlag;
    const Ref<Object> m_parent;
    const OnAssetLoaded m_callback;
};

// The pointer is taken by value, so the routine holds the request even after its entry has left
// the map. If the model arrived during the request, the routine ends without waiting a frame.
Routine WaitFor(std::shared_ptr<Request> request) {
    // A wait that begins at 100 lasts until 110 at most; after a timeout, one that begins at 110
    // lasts until 110.25. The limit is fixed here, so a timeout elsewhere doesn't shorten a wait
    // that has already begun.
    const double end = WorldClock().realNow + (s_hasTimedOut ? SHORT_WAIT : LONGEST_WAIT);
    while (!request->isComplete && WorldClock().realNow < end) co_await NextFrame();
    if (!request->isComplete) s_hasTimedOut = true;
}
}  // namespace

void LoadAsset(SaveFlag saveFlag, const AssetDefines::AssetObjectEnum& assetEnum, const std::string& assetName,
               const Ref<Object>& parent, const OnAssetLoaded& callback) {
    const auto request = std::make_shared<Request>(assetName, saveFlag, parent, callback);
    // The argument registers the request before GetGameObject runs. If the model is already
    // loaded, the entry has been added and removed again when this call returns.
    AssetManager::Instance().GetGameObject(assetName, request->RegisterCallback(), saveFlag, assetEnum,
                                           AssetManager::WITH_SCRIPTS, AssetManager::FIRST);
}
void LoadAssetGlobal(const AssetDefines::AssetObjectEnum& assetEnum, const std::string& assetName,
                     const Ref<Object>& parent, const OnAssetLoaded& callback) {
    LoadAsset(SaveFlag::Global, assetEnum, assetName, parent, callback);
}
void LoadAssetIngame(const AssetDefines::AssetObjectEnum& assetEnum, const std::string& assetName,
                     const Ref<Object>& parent, const OnAssetLoaded& callback) {
    LoadAsset(SaveFlag::Ingame, assetEnum, assetName, parent, callback);
}

static Routine CoLoadAsset(SaveFlag saveFlag, std::string assetName, Ref<Object> parent, Async use_async_load,
                           OnAssetLoaded callback) {
    // Uses LoadGameObject below, so this callback gets no placeholder, unlike in CoGetAssetIngame.
    const auto request = std::make_shared<Request>(assetName, saveFlag, parent, callback);
    AssetManager::Instance().LoadGameObject(assetName, saveFlag, request->RegisterCallback(),
                                            AssetManager::WITH_SCRIPTS, AssetManager::FIRST, use_async_load);
    co_await WaitFor(request);
}
Routine CoLoadAssetIngame(std::string assetName, Ref<Object> parent, Async use_async_load, OnAssetLoaded callback) {
    return CoLoadAsset(SaveFlag::Ingame, std::move(assetName), std::move(parent), use_async_load, std::move(callback));
}
Routine CoLoadAssetGlobal(std::string assetName, Ref<Object> parent, Async use_async_load, OnAssetLoaded callback) {
    return CoLoadAsset(SaveFlag::Global, std::move(assetName), std::move(parent), use_async_load, std::move(callback));
}

Routine CoGetAssetIngame(std::string assetName, AssetDefines::AssetObjectEnum type, Ref<Object> parent,
                         Async /*use_async_load*/, OnAssetLoaded callback, bool is3rd) {
    const auto request = std::make_shared<Request>(assetName, SaveFlag::Ingame, parent, callback);
    // The placeholder depends on `type` and `is3rd`. GetGameObject loads asynchronously in any
    // case, so `use_async_load` has no effect.
    AssetManager::Instance().GetGameObject(assetName, request->RegisterCallback(), SaveFlag::Ingame, type,
                                           AssetManager::WITH_SCRIPTS, AssetManager::FIRST, {}, is3rd);
    co_await WaitFor(request);
}

// -- removing projectiles
void RemoveProjectiles(const Ref<Object>& trans) {
    const Type* const projectileType = Type::Find("Projectile");
    if (!trans || !projectileType) return;
    // Collected first and destroyed afterwards, because destroying objects during the visit would
    // change the tree that is being walked.
    std::vector<Ref<Object>> projectiles;
    trans->VisitBelow(*projectileType, HIDDEN_TOO,
                      [&](Component* component) { projectiles.emplace_back(component->Host()); });
    // An object is listed once per matching component and may lie below another listed one, hence
    // the check before Destroy.
    for (const Ref<Object>& object : projectiles)
        if (object) object->Destroy();
}

// -- downloading pictures
Routine CoDownloadImage(std::string url, std::function<void(Ref<Texture>)> callback) {
    // Lives in the routine's frame, so the request lasts across the waits and until the callback
    // has returned.
    const WWW www({.address = std::move(url)});
    while (!www.isDone()) co_await NextFrame();
    if (callback) callback(www.error().empty() ? www.texture() : Ref<Texture>());
}

}  // namespace Utility
