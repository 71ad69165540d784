// All that waits for one bundle: which of its resources, and who receives them.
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
        std::string res_name, file_name;  // the resource; the whole name that was asked for
        int requests = 1;                 // the same may be asked for again
    };
    template <class T>
    using List = std::vector<CallbackData<T>>;
    struct ResName {
        std::string name;
        const Type* type;  // none: a scene
        bool operator==(const ResName&) const = default;
    };

    ProcessData(std::string bundle, std::string base, Async isAsync)
        : bundleName(std::move(bundle)), sourceBundleName(std::move(base)), useAsyncLoad(isAsync) {}
    void ClearBundle();  // what was loaded from it stays alive

    template <class T>
    void AddCallback(const T& callback, const std::string& res_name, const std::string& file_name);
    template <class T>
    bool IsWaiting(const T& callback, const std::string& res_name) const;
    template <class T>
    int CancelCallback(const T& callback, const std::string& res_name);  // gives how often it had asked
    void CancelAll();
    bool IsExistDelegate() const;
    // Hands the resource to all who wait for it. Receivers may ask for more, withdraw, or end this record.
    void Execute(const std::string& res_name, const Ref<Asset>& asset);
    void ExecuteAll();      // nobody gets anything
    ResName TakeResName();  // the next one to read

    const std::string bundleName, sourceBundleName;
    const bool useAsyncLoad;  // one resource after the other, over the frames
    Ref<Bundle> assetBundle;  // once it is there
    std::vector<ResName> listResNames;

private:
    template <class T>
    void ExecuteList(List<T>& list, const std::string* res_name, const Ref<Asset>& asset);
    template <class T>
    static auto Find(auto& list, const T& callback, const std::string& res_name) {
        return std::find_if(list.begin(), list.end(), [&](const CallbackData<T>& one) {
            return one.callback == callback && one.res_name == res_name;
        });
    }
    template <class T>
    List<T>& GetList() {
        return std::get<List<T>>(m_lists);
    }
    std::tuple<List<delegateAniLoading>, List<delegateGameObjectLoading>, List<delegateImageLoading>,
               List<delegateSoundLoading>, List<delegateSceneLoading>, List<delegateAtlasLoading>,
               List<delegateTextLoading>, List<delegateMaterialLoading>>
        m_lists;  // in the order in which they are served
};

template <class T>
void ProcessData::AddCallback(const T& callback, const std::string& res_name, const std::string& file_name) {
    const bool isScene = std::is_same_v<T, delegateSceneLoading>;
    const ResName resource{res_name, isScene ? nullptr : &TypeOf<typename T::Resource>()};
    if (std::find(listResNames.begin(), listResNames.end(), resource) == listResNames.end())
        listResNames.push_back(resource);
    if (!callback) return;
    List<T>& list = GetList<T>();
    if (const auto known = Find(list, callback, res_name); known != list.end())
        ++known->requests;
    else
        list.push_back({callback, res_name, file_name});
}

template <class T>
bool ProcessData::IsWaiting(const T& callback, const std::string& res_name) const {
    const List<T>& list = std::get<List<T>>(m_lists);
    return Find(list, callback, res_name) != list.end();
}

template <class T>
int ProcessData::CancelCallback(const T& callback, const std::string& res_name) {
    List<T>& list = GetList<T>();
    const auto known = Find(list, callback, res_name);
    if (known == list.end()) return 0;
    const int requests = known->requests;
    list.erase(known);
    return requests;
}
