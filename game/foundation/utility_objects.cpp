/*
 * Switches, searches, builds and restyles trees of scene objects. The downward searches by name
 * share FindDescendant() and differ in the test they pass to it; RegenBoneSetting() uses one of
 * them to match the bones of two models. Settings() and the object's Reset() work through a
 * TransformSnapshot. The functions that show, hide or look up objects accept null, but Settings(),
 * Reset() and RegenBoneSetting() need existing objects.
 */
#include "game/foundation/utility_objects.h"

#include <algorithm>

#include "core/text.h"
#include "game/foundation/transform_snapshot.h"
#include "render/effects.h"
#include "world/clip.h"
#include "world/template.h"

namespace Utility {

void SetActive(const Ref<Object>& object, bool value) {
    if (object) object->SetActive(value);
}

void SetActive(const std::vector<Ref<Object>>& objects, bool value) {
    for (const Ref<Object>& object : objects) SetActive(object, value);
}

bool GetActive(const Ref<Object>& object) { return object && object->IsActiveSelf(); }
bool ActiveSelf(const std::vector<Ref<Object>>& objects) { return std::ranges::any_of(objects, GetActive); }

void SafeActive(const Ref<Component>& component, bool isActive) {
    if (component && component->Host() && component->Host()->IsActive() != isActive)
        component->Host()->SetActive(isActive);
}

namespace {
std::string ConvertCase(std::string_view name, int strType) {
    return strType == 1 ? Upper(name) : strType == -1 ? Lower(name) : std::string(name);
}

using Predicate = std::function<bool(const Object&)>;
// Searches depth first: a child is tested before its descendants, and these before its next
// sibling. With children A and B, where A has a child B of its own, the deeper B wins. `from`
// itself isn't tested and must not be null.
Ref<Object> FindDescendant(const Ref<Object>& from, const Predicate& fits) {
    for (int i = 0; i < from->Count(); ++i) {
        const Ref<Object> child = from->Child(i);
        if (fits(*child)) return child;
        if (Ref<Object> found = FindDescendant(child, fits)) return found;
    }
    return {};
}
}  // namespace

Ref<Object> FindChildByName(const Ref<Object>& from, std::string_view name, int strType) {
    if (!from || name.empty()) return from;
    // An exact search compares the names in place, without the copy that ConvertCase() would make
    // of each one.
    if (strType != 1 && strType != -1) return FindDescendant(from, [&](const Object& one) { return one.name == name; });
    const std::string convertedName = ConvertCase(name, strType);
    return FindDescendant(from, [&](const Object& one) { return ConvertCase(one.name, strType) == convertedName; });
}

Ref<Object> FindChildByNameContains(const Ref<Object>& from, std::string_view name, int strType) {
    if (!from || name.empty()) return from;
    const std::string text = ConvertCase(name, strType);
    return FindDescendant(
        from, [&](const Object& one) { return ConvertCase(one.name, strType).find(text) != std::string::npos; });
}

Ref<Object> FindParentByName(const Ref<Object>& from, std::string_view name, int strType) {
    if (!from || name.empty()) return from;
    const std::string text = ConvertCase(name, strType);
    // Starts above `from`, which therefore can't match itself. The nearest match wins.
    for (Ref<Object> parent = from->Parent(); parent; parent = parent->Parent())
        if (ConvertCase(parent->name, strType) == text) return parent;
    return {};
}

Ref<Object> GetChild(const Ref<Object>& from, std::string_view name) {
    if (!from || from->name == name) return from;
    return FindDescendant(from, [&](const Object& one) { return one.name == name; });
}

void DeepFind(const Ref<Object>& parent, const std::function<void(Ref<Object>)>& action) {
    // Runs before the children are counted, so the action can still add or remove children of this
    // object. It also receives a null `parent`.
    if (action) action(parent);
    for (int i = 0; parent && i < parent->Count(); ++i) DeepFind(parent->Child(i), action);
}

void DeepFind(const Ref<Object>& parent, const std::function<bool(Ref<Object>)>& predicate) {
    if (!predicate || !predicate(parent)) return;
    for (int i = 0; parent && i < parent->Count(); ++i) DeepFind(parent->Child(i), predicate);
}

Ref<Object> InstantiatePanel(std::string_view path, const Ref<Object>& parent, Vector3 position) {
    Ref<Object> layout = FindTemplate(path);
    if (!layout) return {};
    // Hides the panel before it enters the scene, so that it doesn't wake before the caller has set its fields.
    Ref<Object> panel = layout->CopyTemplate();
    panel->SetActive(false);
    panel->SetParent(parent, Keep::Local);
    panel->SetLocalPosition(position);
    panel->SetLocalScale({1, 1, 1});
    return panel;
}

Ref<Object> InstantiateGameObject(const Ref<Object>& original, const Ref<Object>& parent, Vector3 position) {
    Ref<Object> copy = original->Copy();
    copy->SetActive(true);
    copy->SetParent(parent);
    // Set after the parent, so that re-parenting can't alter the position and scale.
    copy->SetLocalPosition(position);
    copy->SetLocalScale({1, 1, 1});
    return copy;
}

Ref<Object> CreateGameObject(std::string_view name, const Ref<Object>& parent, Vector3 position) {
    Ref<Object> object = Object::Create(std::string(name), parent);
    object->SetLocalPosition(position);
    return object;
}

void SetParentSaveChildLocalTranform(const Ref<Object>& parent, const Ref<Object>& child) {
    child->SetParent(parent, Keep::Local);
}

void Settings(const Ref<Object>& source, const Ref<Object>& dest, bool isSelf) {
    const Space space = isSelf ? Space::Self : Space::World;
    TransformSnapshot transform;
    // `dest` is read and `source` is moved. The scale is the local one in both spaces, so under
    // differently scaled parents the two can still differ in size.
    transform.Store(dest, space);
    transform.Set(source, space);
}

void Reset(const Ref<Object>& object, Space space, bool ignoreScale) {
    // Set() always writes a scale, so keeping it means passing in the current one. The rotation
    // isn't named below and takes the snapshot's default, which is no rotation.
    const Vector3 scale = ignoreScale ? object->LocalScale() : Vector3(1);
    TransformSnapshot{.position = {}, .scale = scale}.Set(object, space);
}

void Reset(const Ref<ClipPlayer>& player, std::string_view clip) {
    if (!player) return;
    // The first frame needs a playing state: Play() returns it, time 0 rewinds it, and ApplyPose()
    // must write the pose before the last Stop(). With an unknown clip, or a hidden or disabled
    // player, only that Stop() runs.
    if (player->State(clip) && player->IsEnabled() && player->Host()->IsActive()) {
        player->Stop();
        if (Ref<ClipState> state = player->Play(clip)) {
            state->time = 0;
            player->ApplyPose();
        }
    }
    player->Stop();
}

float PlayParticles(const Ref<Object>& object, Vector3 position, Space space) {
    if (!object) return 0;
    if (space == Space::Self)
        object->SetLocalPosition(position);
    else
        object->SetPosition(position);
    // Follows the move, so that whatever reacts to activation starts at the new place.
    object->SetActive(false);
    object->SetActive(true);

    const auto systems = object->AllBelow<ParticleSystem>();
    float longestDuration = 0;
    for (const Ref<ParticleSystem>& system : systems) {
        if (system->IsPlaying()) system->Stop();
        system->Play();
        longestDuration = std::max(longestDuration, system->duration);
    }
    // Durations of 2 and 3.5 seconds return 4.5.
    return systems.empty() ? 0 : longestDuration + 1;
}

Ref<Object> RegenBoneSetting(const Ref<Object>& equippedModel, const Ref<Object>& wearer, std::string_view tag,
                             bool findRootParent) {
    // Found before the loop, because re-parenting a skin can change the chain of parents above the
    // model.
    Ref<Object> oldRoot = equippedModel->Parent() ? equippedModel->Parent() : equippedModel;
    while (findRootParent && oldRoot->Parent()) oldRoot = oldRoot->Parent();

    Ref<Object> newParent;
    for (const Ref<SkinnedRenderer>& skin : equippedModel->AllBelow<SkinnedRenderer>()) {
        auto wearersBone = [&](const Ref<Object>& bone) {
            // Ignores letter case. A bone that the wearer lacks becomes null.
            return bone ? FindChildByName(wearer, bone->name, -1) : Ref<Object>();
        };
        skin->rootBone = wearersBone(skin->rootBone);
        // Must read the old parent before SetParent() replaces it. Each skin overwrites newParent;
        // without skins it stays null.
        newParent = wearersBone(skin->Host()->Parent());
        skin->Host()->SetParent(newParent);
        // Replaces the bones in place, because the mesh's vertices refer to them by index.
        for (Ref<Object>& bone : skin->bones) bone = wearersBone(bone);
        skin->Host()->tag = tag;
    }
    // Comes after the loop, when the skins have left the old tree. What remains in it is
    // destroyed, too.
    oldRoot->Destroy();
    return newParent;
}

void SetDefaultColor(const Ref<Material>& material, Color color) {
    if (!material) return;
    // Sets only the first value that the material has. With both present, _TintColor stays as it
    // is.
    for (const char* name : {"_Color", "_TintColor"})
        if (material->Has(name)) return material->values.Set(name, color);
}

void SetDefaultColors(const std::vector<Ref<Material>>& materials, Color color) {
    for (const Ref<Material>& material : materials) SetDefaultColor(material, color);
}

void PaintAsEnemy(const Ref<Object>& model) {
    std::map<const Material*, Ref<Material>> enemyMaterials;  // renderers that share a material share the copy, too
    for (const Ref<Renderer>& part : model->AllBelow<Renderer>())
        for (Ref<Material>& material : part->materials) {
            if (!material || !material->Has("_IsEnemy")) continue;
            // The key is the original material: its first use finds an empty entry and makes the
            // copy, later uses find that copy. The original isn't changed, so other models that
            // use it keep their look.
            Ref<Material>& enemyMaterial = enemyMaterials[&*material];
            if (!enemyMaterial) enemyMaterial = material->Copy();
            enemyMaterial->values.Set("_IsEnemy", 1.0f);
            material = enemyMaterial;
        }
}

}  // namespace Utility
