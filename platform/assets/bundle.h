// Opens bundles and loads resources from them. Also opens the built-in bundle, which `Load` searches.
#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "assets/bundle_file.h"
#include "assets/hash.h"
#include "core/asset.h"
#include "core/pending.h"
#include "io/files.h"

struct ResourceSet;  // resources loaded from bundles with the same content

// What Close does with the bundle's resources. Keep: they stay loaded, and the next bundle with the same content
// reuses them.
enum class LoadedResources { Keep, Destroy };

class Bundle : public Asset {  // stays open until Close
public:
    std::vector<std::string> Scenes() const;
    Ref<Asset> Load(const Type& type, std::string_view resource);
    template <class T>
    Ref<T> Load(std::string_view resource) {
        return Load(TypeOf<T>(), resource).template As<T>();
    }
    Pending<Ref<Asset>> LoadLater(const Type& type, std::string_view resource);  // loads in one of the next frames
    // Loads a resource and all that it uses, one by one during the next frames, so that a later Load is quick. The
    // latest call is served first.
    void LoadAhead(std::string_view resource);
    void Close(LoadedResources resources);  // references to the bundle are null afterwards

    static Ref<Bundle> Open(BundleFile file, const Hash128& hash);  // to download a bundle, call BundleStore::Open
    const std::vector<std::string>& UsedBundles() const;            // names of bundles whose resources this one uses
    ~Bundle() override;

private:
    Bundle(BundleFile file, std::shared_ptr<ResourceSet> resourceSet);
    const BundleEntry* Find(const Type& type, std::string_view resource) const;
    std::size_t IndexOf(const BundleEntry& entry) const;
    Ref<Asset> Load(const BundleEntry& entry);
    void PushAhead(std::string_view resource);
    void ContinueLoadingAhead();
    void LoadNextAhead();

    const BundleFile m_file;
    const std::shared_ptr<ResourceSet> m_resourceSet;
    std::unordered_multimap<std::string_view, const BundleEntry*> m_entries;  // resources by name
    std::vector<const BundleEntry*> m_aheadStack;                             // to load ahead, the last one first
    std::vector<bool> m_areUsesPushed;  // by index of the resource: m_aheadStack had what it uses
};

// Opens the built-in bundle. Without this call, `Load` opens content/builtin.bundle when it needs it.
// An empty path closes it, for tests. Throws DataError.
void OpenBuiltInBundle(const Path& file);

// Loads these built-in resources ahead, in this order: see Bundle::LoadAhead.
void LoadAhead(const std::vector<std::string>& names);

// Functions for the list of copies that CopyWithName has made.
Ref<Asset> FindCopy(const Asset& original, std::string_view name);
void AddCopy(const Asset& original, const Asset& copy);
void ForgetCopy(const Asset& copy);
template <class T>
struct NamedCopy : T {
    NamedCopy(const T& original, std::string copyName) : T(original) {
        this->name = std::move(copyName);
        AddCopy(original, *this);
    }
    ~NamedCopy() override { ForgetCopy(*this); }
};
template <class T>  // returns a copy of the asset with another name; reuses an existing copy with that name
Ref<T> CopyWithName(Ref<T> asset, std::string name) {
    if (!asset) return {};
    if (Ref<Asset> existing = FindCopy(*asset, name)) return existing.template As<T>();
    return Own<T>(std::make_unique<NamedCopy<T>>(*asset, std::move(name)));
}
