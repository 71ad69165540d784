// The requests that wait for one bundle, and the resources to read from it.
#pragma once
#include <algorithm>
#include <string>
#include <tuple>
#include <utility>
#include <vector>

#include "assets/bundle.h"
#include "core/flag.h"
#include "game/content/asset_types.h"

class ProcessData {
public:
    template <class T>
    struct CallbackData {
        T callback;
        std::string res_name, file_name;  // res_name: a resource of the bundle; file_name: the asset's name
        int requestCount = 1;             // number of equal requests
    };
    template <class T>
    using List = std::vector<CallbackData<T>>;
    struct ResourceKey {
        std::string name;
        const Type* type;  // null for a scene
        bool operator==(const ResourceKey&) const = default;
    };

    ProcessData(std::string bundle, std::string baseBundleName, Async isAsync)
        : bundleName(std::move(bundle)), sourceBundleName(std::move(baseBundleName)), useAsyncLoad(isAsync) {}
    void ClearBundle();  // closes the bundle; its loaded resources stay loaded

    template <class T>
    void AddCallback(const T& callback, const std::string& res_name, const std::string& file_name);
    template <class T>
    bool IsWaiting(const T& callback, const std::string& res_name) const;
    template <class T>
    int CancelCallback(const T& callback, const std::string& res_name);  // returns how many requests it cancelled
    void CancelAll();
    bool IsExistDelegate() const;
    // Delivers the resource to its requests. Callbacks may add and cancel requests, or end this job.
    void Execute(const std::string& res_name, const Ref<Asset>& asset);
    void EndAllRequests();          // ends all requests without an asset; most callbacks receive null
    ResourceKey TakeResourceKey();  // removes and returns the next resource to read

    const std::string bundleName, sourceBundleName;
    const bool useAsyncLoad;  // true: resources are read in later frames
    Ref<Bundle> assetBundle;  // null until it is open
    std::vector<ResourceKey> listResNames;

private:
    template <class T>
    void ExecuteList(List<T>& list, const std::string* res_name, const Ref<Asset>& asset);
    template <class T>
    static auto FindRequest(auto& list, const T& callback, const std::string& res_name) {
        return std::find_if(list.begin(), list.end(), [&](const CallbackData<T>& one) {
            return one.callback == callback && one.res_name == res_name;
        });
    }
    template <class T>
    List<T>& GetRequestList() {
        return std::get<List<T>>(m_requestLists);
    }
    std::tuple<List<delegateAniLoading>, List<delegateGameObjectLoading>, List<delegateImageLoading>,
               List<delegateSoundLoading>, List<delegateSceneLoading>, List<delegateAtlasLoading>,
               List<delegateTextLoading>, List<delegateMaterialLoading>>
        m_requestLists;  // requests by type of callback
};

template <class T>
void ProcessData::AddCallback(const T& callback, const std::string& res_name, const std::string& file_name) {
    const bool isScene = std::is_same_v<T, delegateSceneLoading>;
    const ResourceKey resource{res_name, isScene ? nullptr : &TypeOf<typename T::Resource>()};
    if (std::find(listResNames.begin(), listResNames.end(), resource) == listResNames.end())
        listResNames.push_back(resource);
    if (!callback) return;
    List<T>& list = GetRequestList<T>();
    if (const auto equalRequest = FindRequest(list, callback, res_name); equalRequest != list.end())
        ++equalRequest->requestCount;
    else
        list.push_back({callback, res_name, file_name});
}

template <class T>
bool ProcessData::IsWaiting(const T& callback, const std::string& res_name) const {
    const List<T>& list = std::get<List<T>>(m_requestLists);
    return FindRequest(list, callback, res_name) != list.end();
}

template <class T>
int ProcessData::CancelCallback(const T& callback, const std::string& res_name) {
    List<T>& list = GetRequestList<T>();
    const auto equalRequest = FindRequest(list, callback, res_name);
    if (equalRequest == list.end()) return 0;
    const int requestCount = equalRequest->requestCount;
    list.erase(equalRequest);
    return requestCount;
}
