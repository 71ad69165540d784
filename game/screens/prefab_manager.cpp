/*
 * Keeps the created screens in a list and returns the same object at each request for its class. A
 * screen enters the list only if its layout loads and contains the requested component.
 */
#include "game/screens/prefab_manager.h"

#include "game/foundation/utility_objects.h"
#include "world/camera.h"

COMPONENT(PrefabManager, Component)

Ref<UIPopupPanel> PrefabManager::FindExisting(const Type& type) const {
    // Skips destroyed screens. The type must match exactly; a derived class doesn't count.
    for (const Ref<UIPopupPanel>& panel : m_panelList)
        if (panel && &TypeOf(*panel) == &type) return panel;
    return {};
}

Ref<UIPopupPanel> PrefabManager::FindOrCreate(const Type& type, std::string_view layout) {
    if (Ref<UIPopupPanel> panel = FindExisting(type)) return panel;
    // `layout` matters only at creation; an existing screen is returned whatever its layout.
    const std::string path = "UI/" + (layout.empty() ? type.name : std::string(layout));
    Ref<Object> object = Utility::InstantiatePanel(path, m_tfParent, {});
    if (!object) return {};
    Ref<UIPopupPanel> panel = Ref<Component>(object->First(type)).As<UIPopupPanel>();
    if (panel)
        m_panelList.push_back(panel);
    else
        object->Destroy();  // a later request tries again
    return panel;
}
