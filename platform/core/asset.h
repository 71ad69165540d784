// What loaded resources have in common, and the one way to reach them by name.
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
    void Destroy();  // ends one made at run time before its last reference does; loaded ones belong to their bundle
};
class TextAsset : public Asset {
public:
    std::string text;
    Bytes bytes;
};

// A resource's kind is its file extension, such as "template"; the folder that adds the reader fixes the content's
// form.
using Reader = std::function<std::unique_ptr<Asset>(ByteView content)>;
void AddReader(std::string_view kind, const Type& type, Reader reader);

struct ReaderEntry {
    std::string kind;
    const Type* type;
    Reader read;
};
const ReaderEntry* FindReader(std::string_view kind);
const ReaderEntry* FindReader(const Type& type);

// Where `Load` looks: platform/assets puts the built-in set here, tests their own. Returns none for what is missing.
using AssetSource = std::function<Ref<Asset>(const Type& type, std::string_view name)>;
void SetAssetSource(AssetSource source);
Ref<Asset> LoadAsset(const Type& type, std::string_view name);  // none when missing; one log line a name
Ref<Asset> FindAsset(const Type& type, std::string_view name);  // the same for those who report themselves
std::string_view LoadingName();  // what is being loaded now, for the reports of readers; empty outside
std::unique_ptr<Asset> ReadAsset(const ReaderEntry& reader, std::string_view name, ByteView content);  // under its name

// What is seen in place of a missing resource, so that nobody overlooks it. None for kinds that nobody sees.
void SetStandIn(const Type& type, std::function<Ref<Asset>()> make);
Ref<Asset> StandIn(const Type& type);

template <class T>
Ref<T> Load(std::string_view name) {
    return LoadAsset(TypeOf<T>(), name).template As<T>();
}

// An asset made at run time, such as a downloaded picture, ends with its last reference.
Ref<Asset> OwnAsset(std::unique_ptr<Asset> asset);
template <class T>
Ref<T> Own(std::unique_ptr<T> asset) {
    return OwnAsset(std::move(asset)).template As<T>();
}
