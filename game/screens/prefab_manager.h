// The screens of a scene: one object a class, built from its layout when it is first asked for.
#pragma once
#include <string_view>
#include <vector>

#include "game/foundation/mono_singleton.h"
#include "game/screens/ui_popup_panel.h"

class Camera;

class PrefabManager : public MonoSingleton<PrefabManager> {
public:
    Ref<Object> m_tfParent;  // where screens are put; none: at the top of the scene
    Ref<Object> m_tfGame;
    Ref<Camera> UI2DCamera;
    FIELDS(m_tfParent, m_tfGame, UI2DCamera)

    // None when there is no layout: callers skip what they wanted of the screen.
    template <class T>
    static Ref<T> Get(std::string_view layout = {}) {
        return Instance().Find(TypeOf<T>(), layout).template As<T>();
    }
    // The screen if the player sees it now. Asking builds none.
    template <class T>
    static Ref<T> Shown() {
        const Ref<UIPopupPanel> panel = Instance().Built(TypeOf<T>());
        return panel && panel->IsActive() ? panel.template As<T>() : Ref<T>();
    }

    Ref<UIPopupPanel> Find(const Type& type, std::string_view layout);

private:
    Ref<UIPopupPanel> Built(const Type& type) const;
    std::vector<Ref<UIPopupPanel>> m_panelList;
};
