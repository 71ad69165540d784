// Bundles of resources, and the built-in set behind `Load`.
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

struct LoadedSet;  // what was loaded from one content

// What becomes of a closed bundle's resources: they stay to the end of the run, and the next handle with the same
// content takes them over; or they end with it.
enum class Loaded { Keep, Destroy };

class Bundle : public Asset {  // stays open until it is closed; `name` is the bundle's
public:
    std::vector<std::string> Scenes() const;  // not empty: a scene bundle
    Ref<Asset> Load(const Type& type, std::string_view resource);
    template <class T>
    Ref<T> Load(std::string_view resource) {
        return Load(TypeOf<T>(), resource).template As<T>();
    }
    Pending<Ref<Asset>> LoadLater(const Type& type, std::string_view resource);  // spread over the frames
    void Close(Loaded objects);                                                  // empties every copy of the handle

    static Ref<Bundle> Open(BundleFile file, const Hash128& hash);  // the store's last step
    const std::vector<std::string>& Uses() const;                   // bundles to whose resources this one's refer
    ~Bundle() override;

private:
    Bundle(BundleFile file, std::shared_ptr<LoadedSet> loaded);
    const BundleEntry* Find(const Type& type, std::string_view resource) const;

    const BundleFile m_file;
    const std::shared_ptr<LoadedSet> m_loaded;
    std::unordered_multimap<std::string_view, const BundleEntry*> m_entries;  // by name
};

// The set that is never closed. Without this call it is content/builtin.bundle, opened with the first `Load`. An empty
// path closes it, for tests. Throws DataError.
void OpenBuiltIn(const Path& file);

// The same content under another name, for clips and sounds. While an earlier copy lives, it is given again.
Ref<Asset> FindCopy(const Asset& original, std::string_view name);
void NoteCopy(const Asset& original, const Asset& copy);
void ForgetCopy(const Asset& copy);
template <class T>
struct NamedCopy : T {
    NamedCopy(const T& original, std::string copyName) : T(original) {
        this->name = std::move(copyName);
        NoteCopy(original, *this);
    }
    ~NamedCopy() override { ForgetCopy(*this); }
};
template <class T>
Ref<T> CopyAs(Ref<T> asset, std::string name) {
    if (!asset) return {};
    if (Ref<Asset> earlier = FindCopy(*asset, name)) return earlier.template As<T>();
    return Own<T>(std::make_unique<NamedCopy<T>>(*asset, std::move(name)));
}
