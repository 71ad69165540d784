// Checks after each frame of a HomeWorld that the popup opened last is drawn above all other screens, takes the touches
// and receives the back key.
#pragma once
#include <gtest/gtest.h>

#include <algorithm>
#include <climits>

#include "core/flag.h"
#include "game/screens/ui_popup_panel_manager.h"
#include "ui/layer.h"
#include "ui/testing.h"
#include "ui/touch_area.h"
#include "world/screen.h"
#include "world/world.h"

class PopupOrder {
public:
    void Check() {
        if (testing::Test::HasFailure()) return;  // later frames would only repeat the failure
        std::vector<ScreenLayers> screens;
        for (const Ref<UIPopupPanel>& screen : World::Current().All<UIPopupPanel>()) screens.push_back(Measure(screen));
        std::ranges::sort(screens, [](const ScreenLayers& a, const ScreenLayers& b) {
            return a.isPopup != b.isPopup ? b.isPopup : a.screen->Host()->IsBefore(*b.screen->Host());
        });
        const bool hasChanged = screens != std::exchange(m_screens, screens);
        if (hasChanged) CheckLayers();
        if (hasChanged) CheckTouches();
        CheckBackKey();
    }

private:
    struct ScreenLayers {
        Ref<UIPopupPanel> screen;
        bool isPopup = false;
        int lowestDepth = INT_MAX, highestDepth = INT_MIN;  // depths of its layers
        bool operator==(const ScreenLayers&) const = default;
    };
    static ScreenLayers Measure(const Ref<UIPopupPanel>& screen) {
        static constexpr int POPUP_DEPTH = 11;  // layouts of lobby tabs and bars have lower depths
        ScreenLayers layers{screen, screen->PanelDepth() >= POPUP_DEPTH};
        for (const Ref<DrawLayer>& layer : screen->Host()->AllBelow<DrawLayer>()) {
            layers.lowestDepth = std::min(layers.lowestDepth, layer->depth);
            layers.highestDepth = std::max(layers.highestDepth, layer->depth);
        }
        return layers;
    }
    static std::string NameOf(const Ref<UIPopupPanel>& screen) { return screen ? screen->Host()->name : "null"; }

    // Layers may have the same depth: then the popup opened last is drawn above, because it is the last child.
    void CheckLayers() const {
        for (size_t i = 1; i < m_screens.size(); ++i)
            for (size_t below = 0; below < i && m_screens[i].isPopup; ++below)
                EXPECT_LE(m_screens[below].highestDepth, m_screens[i].lowestDepth)
                    << NameOf(m_screens[below].screen) << " must not cover " << NameOf(m_screens[i].screen)
                    << ", which was opened later";
    }

    // Checks the centre of every touch area on the screen. Small popups leave the screens below them touchable.
    void CheckTouches() const {
        const auto firstAboveFullScreen = std::find_if(m_screens.rbegin(), m_screens.rend(), FillsScreen).base();
        if (firstAboveFullScreen == m_screens.begin()) return;
        for (const Ref<TouchArea>& area : World::Current().All<TouchArea>()) {
            const Vector2 at = PixelOf(area->Host());
            if (!Rect{0, 0, float(Screen::Width()), float(Screen::Height())}.Contains(at)) continue;
            const Ref<Object> touchedObject = ObjectAt(at);
            const Ref<UIPopupPanel> screen = touchedObject ? touchedObject->Above<UIPopupPanel>() : Ref<UIPopupPanel>();
            EXPECT_TRUE(!screen || std::ranges::find(firstAboveFullScreen - 1, m_screens.end(), screen,
                                                     &ScreenLayers::screen) != m_screens.end())
                << touchedObject->name << " of " << NameOf(screen) << " must not react to touches through "
                << NameOf((firstAboveFullScreen - 1)->screen);
        }
    }
    static bool FillsScreen(const ScreenLayers& layers) {
        const Vector3 bottomLeft = Root::Current()->ToInterface({}), topRight = -bottomLeft;
        return layers.isPopup &&
               std::ranges::any_of(layers.screen->Host()->AllBelow<TouchArea>(ONLY_SHOWN), [&](const auto& area) {
                   const auto contains = [&](Vector3 point) {
                       return area->LocalRect().Contains(Vector2(area->Host()->ToLocal(point)));
                   };
                   return contains(bottomLeft) && contains(topRight);
               });
    }

    void CheckBackKey() {
        if (m_screens.empty()) return;
        const Ref<UIPopupPanel> topPopup = m_screens.back().isPopup ? m_screens.back().screen : Ref<UIPopupPanel>();
        const Ref<UIPopupPanel> currentPopup = UIPopupPanelManager::CurrentMainPopupPanel();
        // A popup that the back key has closed may stay current for one more frame.
        const bool wasClosed = std::exchange(m_isCurrentClosed, currentPopup && !currentPopup->IsActive());
        EXPECT_TRUE(currentPopup == topPopup || (m_isCurrentClosed && !wasClosed))
            << "the back key must go to " << NameOf(topPopup) << " instead of " << NameOf(currentPopup);
    }

    std::vector<ScreenLayers> m_screens;  // popups last, in the order in which they were opened
    bool m_isCurrentClosed = false;
};
