/*
 * Adds components to objects from the JSON in AssetBundleEtcData and fills their fields.
 * ApplyScriptData first adds the components, then FieldFiller walks their fields by reflection,
 * converting numbers and resolving references to objects, components and attached assets. Assets
 * that aren't attached go into the caller's PostLoadList with the component, field path and list
 * position. Once such an asset is loaded, ApplyLoadedAsset uses that entry to put it in place.
 */
#include "game/content/asset_io_util.h"

#include <algorithm>
#include <map>

#include "audio/audio.h"
#include "core/bundle_rules.h"
#include "core/log.h"
#include "core/text.h"
#include "io/json.h"
#include "ui/label.h"
#include "ui/sprite.h"
#include "world/clip.h"
#include "world/template.h"

// -- allowed components

static const Type* FindAllowedType(std::string_view key) {
    // The part after "#" only makes keys unique, so "Name#2" gives the type "Name" and one script
    // can add a type repeatedly.
    const Type* const type = Type::Find(key.substr(0, key.find('#')));
    if (!type || IsForBundles(*type)) return type;
    Log(ELog::Warning, "Script data may not create " + type->name);
    return nullptr;
}

// -- values

namespace {

// Returns the numbers in a text such as "(1, 2)", "RGB(1, 0.5, 0)" or "(x:1, y:2, width:3, height:4)".
Value ParseNumbers(const Type& type, const Value& text) {
    const std::string* const from = text.GetIf<std::string>();
    if (!from) return text;
    // If a bracket or colon is missing, the arithmetic on npos takes the whole text or part. From
    // "(x:1, y:2)" the parts "x:1" and " y:2" are cut after the colon; a part that isn't a number
    // becomes 0.
    const size_t begin = from->find('(') + 1;
    Value::List numbers;
    for (const std::string& part : Split(from->substr(begin, from->rfind(')') - begin), ","))
        numbers.push_back(Parse<float>(part.substr(part.rfind(':') + 1)).value_or(0));
    // A color given without alpha becomes opaque: "RGB(1, 0.5, 0)" gives 1, 0.5, 0, 1.
    if (&type == &TypeOf<Color>() && numbers.size() == 3) numbers.push_back(1);
    return numbers;
}

// One filler serves all components of a script. m_component is the one being filled, so that queue
// entries can name it.
class FieldFiller {
public:
    FieldFiller(const AssetBundleEtcData& script, AssetIOUtil::PostLoadList* loadQueue)
        : m_script(script), m_loadQueue(loadQueue) {}

    void Fill(const Ref<Component>& component, const Value& data) {
        m_component = component;
        FillFields(VariableOf(*component), data, "");
        component->Changed();
    }

private:
    enum class FillResult { No, Yes, Later };  // Later: the asset must be loaded first

    void FillFields(const Variable& owner, const Value& data, const std::string& path) {
        // Fields missing in the data keep their values. Nested names are joined with dots, the
        // form in which ApplyLoadedAsset looks them up.
        for (const Field& field : owner.type->fields)
            if (const Value& value = data[field.name]) Fill(owner.Find(field.name), value, path + field.name, 0);
    }

    FillResult Fill(const Variable& field, const Value& value, const std::string& path, int32_t number) {
        const Type& type = field.type->Ready();
        // `number` is the position in a list plus 1, or 0 outside lists. The third element of
        // "items" has number 3 and the full path "items.2". FillReference gets "items" and 3
        // separately, because ApplyLoadedAsset may have to lengthen the list first.
        const std::string fullPath = number ? path + "." + std::to_string(number - 1) : path;
        switch (type.kind) {
            case ETypeKind::Reference: return FillReference(field, value, path, number);
            case ETypeKind::List: FillList(field, value, fullPath); return FillResult::Yes;
            case ETypeKind::Vector: return field.Set(ParseNumbers(type, value)) ? FillResult::Yes : FillResult::No;
            case ETypeKind::Record:
                if (!value.GetIf<Value::Record>()) return FillResult::No;
                if (&type == &TypeOf<Bounds>()) return FillBounds(*static_cast<Bounds*>(field.data), value);
                FillFields(field, value, fullPath + ".");
                return FillResult::Yes;
            default: return field.Set(value) ? FillResult::Yes : FillResult::No;
        }
    }

    static FillResult FillBounds(Bounds& bounds, const Value& value) {
        const Type& vectorType = TypeOf<Vector3>();
        bounds.center = ParseNumbers(vectorType, value["Center"]).As<Vector3>().value_or(Vector3());
        // Extents are half the size: (1, 2, 3) becomes a size of (2, 4, 6).
        bounds.size = ParseNumbers(vectorType, value["Extents"]).As<Vector3>().value_or(Vector3()) * 2.f;
        return FillResult::Yes;
    }

    // Skips elements that can't be read. An asset that is loaded later gets an empty element, to keep the order.
    void FillList(const Variable& list, const Value& value, const std::string& path) {
        const Type& type = *list.type;
        // Lists arrive as records with the keys "0", "1" and so on, which must have no gaps, since
        // only keys below the count are looked up.
        if (!value.GetIf<Value::Record>()) return;
        for (size_t i = 0; i < value.Count(); ++i) {
            const Value& element = value[std::to_string(i)];
            // A growing list appends after what it already holds, so a skipped element leaves no
            // hole: if "1" is unreadable, "2" takes its place. Fixed arrays keep the original
            // positions.
            const size_t index = type.hasFixedLength ? i : type.count(list.data);
            if (!element || (type.hasFixedLength && i >= type.count(list.data))) continue;
            if (!type.hasFixedLength) type.resize(list.data, index + 1);
            // Taken after the resize, which may move the elements.
            const Variable listItem{type.item, type.at(list.data, index)};
            // Removes the element just added if nothing could be read. Later keeps it as a
            // placeholder for ApplyLoadedAsset.
            if (Fill(listItem, element, path, int32_t(index) + 1) == FillResult::No && !type.hasFixedLength)
                type.resize(list.data, index);
        }
    }

    FillResult FillReference(const Variable& field, const Value& value, const std::string& path, int32_t number) {
        const std::string* const name = value.GetIf<std::string>();
        if (!name || name->empty()) return FillResult::No;
        const Type& wantedType = *field.type->item;
        Ref<Tracked> target;
        // Objects and components are given by a path, assets by name. An Atlas is a component too,
        // but it is looked up by name among the attached templates.
        if (field.type->refersToObject || (field.type->refersToComponent && &wantedType != &TypeOf<Atlas>())) {
            const Ref<Object> object = AssetIOUtil::GetTargetObjectByPath(m_script.objLists, *name);
            if (object && field.type->refersToObject)
                target = object;
            else if (object)
                target = Ref<Component>(object->First(wantedType));
        } else {
            target = FindAttachedAsset(*name, wantedType);
        }
        if (target) return field.Set(Value(target)) ? FillResult::Yes : FillResult::No;
        static const Type* const LOAD_TYPES[] = {&TypeOf<Texture>(), &TypeOf<AudioClip>(), &TypeOf<Clip>(),
                                                 &TypeOf<Font>()};
        // Only these exact types can be loaded later, and only if the caller passed a queue.
        // Otherwise the field stays unset.
        if (!m_loadQueue || std::ranges::find(LOAD_TYPES, &wantedType) == std::end(LOAD_TYPES)) return FillResult::No;
        m_loadQueue->push_back({&wantedType, *name, m_component, path, number});
        return FillResult::Later;
    }

    Ref<Tracked> FindAttachedAsset(const std::string& name, const Type& wantedType) const {
        for (const Ref<Asset>& asset : m_script.objAttached) {
            if (!asset || asset->name != name) continue;
            const Ref<Template> assetTemplate = asset.As<Template>();
            return assetTemplate && &wantedType == &TypeOf<Atlas>() ? Ref<Tracked>(assetTemplate->root->Get<Atlas>())
                                                                    : Ref<Tracked>(asset);
        }
        return {};
    }

    const AssetBundleEtcData& m_script;
    AssetIOUtil::PostLoadList* const m_loadQueue;
    Ref<Component> m_component;
};

}  // namespace

// -- script data

Ref<Object> AssetIOUtil::GetTargetObjectByPath(const std::vector<Ref<Object>>& roots, std::string_view path) {
    // Each part is an index: "0/2/1" means root 0, its child 2, and that object's child 1. A part
    // that isn't a number or is out of range gives null.
    Ref<Object> found;
    for (const std::string& part : Split(path, "/")) {
        const int32_t index = Parse<int32_t>(part).value_or(-1);
        const int32_t count = found ? found->Count() : int32_t(roots.size());
        if (index < 0 || index >= count) return {};
        found = found ? found->Child(index) : roots[size_t(index)];
        if (!found) return {};
    }
    return found;
}

bool AssetIOUtil::CheckScriptData(PostLoadList* result_listDataToLoad, const Ref<Object>& root) {
    return CheckScriptData(result_listDataToLoad, std::vector{root});
}

bool AssetIOUtil::CheckScriptData(PostLoadList* result_listDataToLoad, const std::vector<Ref<Object>>& roots) {
    // Only the first root that carries script data is applied; later ones aren't looked at.
    for (const Ref<Object>& root : roots)
        if (const Ref<AssetBundleEtcData> script = root ? root->Get<AssetBundleEtcData>() : nullptr)
            return ApplyScriptData(result_listDataToLoad, script);
    return false;
}

bool AssetIOUtil::ApplyScriptData(PostLoadList* result_listDataToLoad, const Ref<AssetBundleEtcData>& data_script) {
    if (!data_script) return false;
    Value script;
    // Unreadable JSON leaves `script` empty, so the function returns false and the data component
    // stays.
    LogExceptions([&] { script = ReadJson(data_script->ScriptData); });
    const Value::Record* const parts = script.GetIf<Value::Record>();
    if (!parts) return false;
    // This is the result: it tells whether paths had roots to start from, not whether a component
    // was added. Without roots, none can be.
    const bool hasRoots = !data_script->objLists.empty();
    // Adds all components before setting fields, since the fields may refer to other components.
    std::vector<std::pair<Ref<Component>, const Value*>> addedComponents;
    for (const auto& [key, part] : *parts) {
        const std::string* const path = part["pos"].GetIf<std::string>();
        if (!path || !part["data"].GetIf<Value::Record>()) continue;
        const Ref<Object> target = GetTargetObjectByPath(data_script->objLists, *path);
        const Type* const type = target ? FindAllowedType(key) : nullptr;
        // The pointers lead into `script`, which must stay unchanged until the fields are filled.
        if (type) addedComponents.emplace_back(target->Add(*type), &part["data"]);
    }
    FieldFiller filler(*data_script, result_listDataToLoad);
    for (const auto& [component, data] : addedComponents)
        if (component) filler.Fill(component, *data);
    // Must come after filling, because the filler reads objLists and objAttached from this
    // component.
    data_script->Destroy();
    return hasRoots;
}

void AssetIOUtil::ApplyLoadedAsset(const PostLoadingAssetInfo& target, const Ref<Asset>& loaded_asset) {
    if (!target.variable || !loaded_asset) return;
    // The name can be a nested path. If it no longer leads to a field, the asset is dropped.
    const Variable field = VariableOf(*target.variable).Find(target.variable_name);
    if (!field) return;
    if (target.number == 0) return void(field.Set(Value(loaded_asset)));
    const Type& listType = *field.type;
    const size_t index = size_t(target.number) - 1;
    // The list may be shorter by now: for number 3, a list of one element grows to three and index
    // 2 is set. A list that can't grow is left as it is.
    if (listType.count(field.data) <= index && !listType.resize(field.data, index + 1)) return;
    Variable{listType.item, listType.at(field.data, index)}.Set(Value(loaded_asset));
}
