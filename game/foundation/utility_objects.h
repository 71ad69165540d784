// Shows, hides, finds, creates and colours scene objects.
#pragma once
#include <functional>
#include <string_view>
#include <vector>

#include "core/maths.h"
#include "game/rules/colors.h"
#include "game/rules/utility.h"
#include "world/component.h"
#include "world/object.h"

class ClipPlayer;
class Material;

namespace Utility {

enum class Space { World, Self };

void SetActive(const Ref<Object>& object, bool value);  // ignores null
void SetActive(const std::vector<Ref<Object>>& objects, bool value);
template <class T>
void SetActive(const std::vector<Ref<T>>& components, bool value) {
    for (const Ref<T>& component : components)
        if (component) component->Host()->SetActive(value);
}
template <class T>
void SetEnabled(const std::vector<Ref<T>>& components, bool value) {
    for (const Ref<T>& component : components)
        if (component) component->SetEnabled(value);
}
bool GetActive(const Ref<Object>& object);
bool ActiveSelf(const std::vector<Ref<Object>>& objects);
void SafeActive(const Ref<Component>& component, bool isActive);  // shows or hides its object if IsActive() differs

// A strType of 1 or -1 ignores letter case. An empty name returns `from`.
Ref<Object> FindChildByName(const Ref<Object>& from, std::string_view name, int strType = 0);
Ref<Object> FindChildByNameContains(const Ref<Object>& from, std::string_view name, int strType = 0);
Ref<Object> FindParentByName(const Ref<Object>& from, std::string_view name, int strType = 0);
Ref<Object> GetChild(const Ref<Object>& from, std::string_view name);  // also finds `from` itself
template <class T>
Ref<T> FindInParents(const Ref<Object>& from) {
    return from ? from->template Above<T>() : Ref<T>();
}
void DeepFind(const Ref<Object>& parent, const std::function<void(Ref<Object>)>& action);
void DeepFind(const Ref<Object>& parent,
              const std::function<bool(Ref<Object>)>& predicate);  // false skips the object's children

Ref<Object> InstantiatePanel(std::string_view path, const Ref<Object>& parent, Vector3 position);  // returns it hidden
Ref<Object> InstantiateGameObject(const Ref<Object>& original, const Ref<Object>& parent, Vector3 position);
Ref<Object> CreateGameObject(std::string_view name, const Ref<Object>& parent, Vector3 position);
template <class T>
Ref<T> EditmodeCreateGameObject(std::string_view name) {
    return Object::Create("Editmode_" + std::string(name))->template Add<T>();
}
void SetParentSaveChildLocalTranform(const Ref<Object>& parent, const Ref<Object>& child);
void Settings(const Ref<Object>& source, const Ref<Object>& dest, bool isSelf = false);  // aligns `source` with `dest`
void Reset(const Ref<Object>& object, Space space = Space::Self, bool ignoreScale = false);
void Reset(const Ref<ClipPlayer>& player, std::string_view clip);  // stops; if visible, shows the clip's first frame
// Restarts all particle systems of the object. Returns the longest duration plus one second, 0 without particles.
float PlayParticles(const Ref<Object>& object, Vector3 position, Space space = Space::World);

// Binds all skins of an equipped model to the wearer's bones of the same names. Then destroys the model's old parent,
// or its topmost one if `findRootParent` is true. Returns the last skin's new parent.
Ref<Object> RegenBoneSetting(const Ref<Object>& equippedModel, const Ref<Object>& wearer, std::string_view tag,
                             bool findRootParent = false);

void SetDefaultColor(const Ref<Material>& material, Color color);
void SetDefaultColors(const std::vector<Ref<Material>>& materials, Color color);
void PaintAsEnemy(const Ref<Object>& model);  // changes its team-coloured materials

}  // namespace Utility
