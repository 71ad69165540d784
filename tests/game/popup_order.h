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
        std::vector<Shown> shown;
        for (const Ref<UIPopupPanel>& screen : World::Current().All<UIPopupPanel>()) shown.push_back(Measure(screen));
        std::ranges::sort(shown, [](const Shown& a, const Shown& b) {
            return a.isPopup != b.isPopup ? b.isPopup : a.screen->Host()->IsBefore(*b.screen->Host());
        });
        const bool hasChanged = shown != std::exchange(m_shown, shown);
        if (hasChanged) CheckLayers();
        if (hasChanged) CheckTouches();
        CheckBackKey();
    }

private:
    struct Shown {
        Ref<UIPopupPanel> screen;
        bool isPopup = false;
        int lowest = INT_MAX, highest = INT_MIN;  // depths of its layers
        bool operator==(const Shown&) const = default;
    };
    static Shown Measure(const Ref<UIPopupPanel>& screen) {
        static constexpr int POPUP_DEPTH = 11;  // layouts of lobby tabs and bars have lower depths
        Shown shown{screen, screen->PanelDepth() >= POPUP_DEPTH};
        for (const Ref<DrawLayer>& layer : screen->Host()->AllBelow<DrawLayer>()) {
            shown.lowest = std::min(shown.lowest, layer->depth);
            shown.highest = std::max(shown.highest, layer->depth);
        }
        return shown;
    }
    static std::string NameOf(const Ref<UIPopupPanel>& screen) { return screen ? screen->Host()->name : "null"; }

    // Layers may have the same depth: then the popup opened last is drawn above, because it is the last child.
    void CheckLayers() const {
        for (size_t i = 1; i < m_shown.size(); ++i)
            for (size_t below = 0; below < i && m_shown[i].isPopup; ++below)
                EXPECT_LE(m_shown[below].highest, m_shown[i].lowest)
                    << NameOf(m_shown[below].screen) << " covers " << NameOf(m_shown[i].screen)
                    << ", which was opened later";
    }

    // Touches the centre of every touch area on the screen. Small popups leave the screens below them touchable.
    void CheckTouches() const {
        const auto above = std::find_if(m_shown.rbegin(), m_shown.rend(), FillsScreen).base();
        if (above == m_shown.begin()) return;
        for (const Ref<TouchArea>& area : World::Current().All<TouchArea>()) {
            const Vector2 at = PixelOf(area->Host());
            if (!Rect{0, 0, float(Screen::Width()), float(Screen::Height())}.Contains(at)) continue;
            const Ref<Object> touched = ObjectAt(at);
            const Ref<UIPopupPanel> screen = touched ? touched->Above<UIPopupPanel>() : Ref<UIPopupPanel>();
            EXPECT_TRUE(!screen || std::ranges::find(above - 1, m_shown.end(), screen, &Shown::screen) != m_shown.end())
                << touched->name << " of " << NameOf(screen) << " can be touched through "
                << NameOf((above - 1)->screen);
        }
    }
    static bool FillsScreen(const Shown& shown) {
        const Vector3 low = Root::Current()->ToInterface({}), high = -low;
        return shown.isPopup &&
               std::ranges::any_of(shown.screen->Host()->AllBelow<TouchArea>(ONLY_SHOWN), [&](const auto& area) {
                   const auto contains = [&](Vector3 point) {
                       return area->LocalRect().Contains(Vector2(area->Host()->ToLocal(point)));
                   };
                   return contains(low) && contains(high);
               });
    }

    void CheckBackKey() {
        if (m_shown.empty()) return;
        const Ref<UIPopupPanel> last = m_shown.back().isPopup ? m_shown.back().screen : Ref<UIPopupPanel>();
        const Ref<UIPopupPanel> current = UIPopupPanelManager::CurrentMainPopupPanel();
        // A popup that the back key has closed may stay current for one more frame.
        const bool wasClosed = std::exchange(m_isCurrentClosed, current && !current->IsActive());
        EXPECT_TRUE(current == last || (m_isCurrentClosed && !wasClosed))
            << "the back key goes to " << NameOf(current) << " instead of " << NameOf(last);
    }

    std::vector<Shown> m_shown;  // popups last, in the order in which they were opened
    bool m_isCurrentClosed = false;
};
