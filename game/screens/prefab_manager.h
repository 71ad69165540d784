// The screens of a scene: one object per class, created from its layout when first requested.
#pragma once
#include <string_view>
#include <vector>

#include "game/foundation/mono_singleton.h"
#include "game/screens/ui_popup_panel.h"

class Camera;

class PrefabManager : public MonoSingleton<PrefabManager> {
public:
    Ref<Object> m_tfParent;  // parent of all screens; null for the scene's top level
    Ref<Object> m_tfGame;
    Ref<Camera> UI2DCamera;
    FIELDS(m_tfParent, m_tfGame, UI2DCamera)

    // Returns null if the screen has no layout. Callers must check this.
    template <class T>
    static Ref<T> Get(std::string_view layout = {}) {
        return Instance().FindOrCreate(TypeOf<T>(), layout).template As<T>();
    }
    // Returns the screen if it is visible. Doesn't create it.
    template <class T>
    static Ref<T> Shown() {
        const Ref<UIPopupPanel> panel = Instance().FindExisting(TypeOf<T>());
        return panel && panel->IsActive() ? panel.template As<T>() : Ref<T>();
    }

    Ref<UIPopupPanel> FindOrCreate(const Type& type, std::string_view layout);

private:
    Ref<UIPopupPanel> FindExisting(const Type& type) const;
    std::vector<Ref<UIPopupPanel>> m_panelList;
};
