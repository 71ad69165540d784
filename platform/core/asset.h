// Base class of loaded resources, and the functions that find them by name.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "core/bytes.h"
#include "core/type.h"

class Asset : public Tracked {
public:
    std::string name;
    void Destroy();  // deletes an asset made at run time; loaded ones belong to their bundle and stay
};
class TextAsset : public Asset {
public:
    std::string text;
    Bytes bytes;
};

// AddReader sets the function that reads resources of one kind, such as "template" or "texture".
using Reader = std::function<std::unique_ptr<Asset>(ByteView content)>;
void AddReader(std::string_view kind, const Type& type, Reader reader);

struct ReaderEntry {
    std::string kind;
    const Type* type;
    Reader read;
};
const ReaderEntry* FindReader(std::string_view kind);
const ReaderEntry* FindReader(const Type& type);

// Finds assets for `Load`: platform/assets searches the bundles, tests set their own. Returns null for missing assets.
using AssetSource = std::function<Ref<Asset>(const Type& type, std::string_view name)>;
void SetAssetSource(AssetSource source);
Ref<Asset> LoadAsset(const Type& type, std::string_view name);  // null when missing, which is logged once
Ref<Asset> FindAsset(const Type& type, std::string_view name);  // LoadAsset without a log line
std::string_view LoadingAssetName();                            // name of the asset being loaded, or empty
std::unique_ptr<Asset> ReadAsset(const ReaderEntry& reader, std::string_view name,
                                 ByteView content);  // gives the asset this name unless it has one

// A conspicuous placeholder for missing resources of a type. Null for types without one, such as sounds.
void SetPlaceholder(const Type& type, std::function<Ref<Asset>()> make);
Ref<Asset> Placeholder(const Type& type);

template <class T>
Ref<T> Load(std::string_view name) {
    return LoadAsset(TypeOf<T>(), name).template As<T>();
}

// Owns an asset made at run time, such as a downloaded picture: it is deleted with its last reference.
Ref<Asset> OwnAsset(std::unique_ptr<Asset> asset);
template <class T>
Ref<T> Own(std::unique_ptr<T> asset) {
    return OwnAsset(std::move(asset)).template As<T>();
}
