// Who lies on top. Of all popups that are shown the one opened last is drawn above every other screen, with whatever
// belongs to it, and takes the touches and the back key. HomeWorld looks after each frame.
#pragma once
#include <gtest/gtest.h>

#include <algorithm>
#include <climits>

#include "core/in_words.h"
#include "game/screens/ui_popup_panel_manager.h"
#include "ui/layer.h"
#include "ui/testing.h"
#include "ui/touch_area.h"
#include "world/screen.h"
#include "world/world.h"

class OnTop {
public:
    void Look() {
        if (testing::Test::HasFailure()) return;  // the first frame tells enough
        std::vector<Shown> now;
        for (const Ref<UIPopupPanel>& screen : World::Current().All<UIPopupPanel>()) now.push_back(Measure(screen));
        std::ranges::sort(now, [](const Shown& a, const Shown& b) {
            return a.isPopup != b.isPopup ? b.isPopup : a.screen->Host()->IsBefore(*b.screen->Host());
        });
        const bool isNew = now != std::exchange(m_shown, now);
        if (isNew) LookAtLayers();
        if (isNew) LookAtTouches();
        LookAtKey();
    }

private:
    struct Shown {
        Ref<UIPopupPanel> screen;
        bool isPopup = false;
        int lowest = INT_MAX, highest = INT_MIN;  // of its layers
        bool operator==(const Shown&) const = default;
    };
    static Shown Measure(const Ref<UIPopupPanel>& screen) {
        static constexpr int POPUPS = 11;  // lobby tabs, their bars and a battle's display are laid out below
        Shown one{screen, screen->PanelDepth() >= POPUPS};
        for (const Ref<DrawLayer>& layer : screen->Host()->AllBelow<DrawLayer>()) {
            one.lowest = std::min(one.lowest, layer->depth);
            one.highest = std::max(one.highest, layer->depth);
        }
        return one;
    }
    static std::string NameOf(const Ref<UIPopupPanel>& screen) { return screen ? screen->Host()->name : "nobody"; }

    // Whoever opens becomes the last child, and of two layers with one depth the later child's lies above.
    void LookAtLayers() const {
        for (size_t i = 1; i < m_shown.size(); ++i)
            for (size_t below = 0; below < i && m_shown[i].isPopup; ++below)
                EXPECT_LE(m_shown[below].highest, m_shown[i].lowest)
                    << NameOf(m_shown[below].screen) << " covers " << NameOf(m_shown[i].screen) << ", opened later";
    }

    // Whatever can be touched is tried, wherever it lies. Some popups leave room for those below.
    void LookAtTouches() const {
        const auto above = std::find_if(m_shown.rbegin(), m_shown.rend(), FillsScreen).base();
        if (above == m_shown.begin()) return;
        for (const Ref<TouchArea>& area : World::Current().All<TouchArea>()) {
            const Vector2 at = PixelOf(area->Host());
            if (!Rect(0, 0, Screen::Width(), Screen::Height()).Contains(at)) continue;
            const Ref<Object> taker = UnderFinger(at);
            const Ref<UIPopupPanel> screen = taker ? taker->Above<UIPopupPanel>() : Ref<UIPopupPanel>();
            EXPECT_TRUE(!screen || std::ranges::find(above - 1, m_shown.end(), screen, &Shown::screen) != m_shown.end())
                << taker->name << " of " << NameOf(screen) << " is touched through " << NameOf((above - 1)->screen);
        }
    }
    static bool FillsScreen(const Shown& one) {
        const Vector3 low = Root::Current()->ToInterface({}), high = -low;
        return one.isPopup &&
               std::ranges::any_of(one.screen->Host()->AllBelow<TouchArea>(ONLY_SHOWN), [&](const auto& area) {
                   const auto holds = [&](Vector3 point) {
                       return area->LocalRect().Contains(Vector2(area->Host()->ToLocal(point)));
                   };
                   return holds(low) && holds(high);
               });
    }

    void LookAtKey() {
        if (m_shown.empty()) return;
        const Ref<UIPopupPanel> last = m_shown.back().isPopup ? m_shown.back().screen : Ref<UIPopupPanel>();
        const Ref<UIPopupPanel> current = UIPopupPanelManager::CurrentMainPopupPanel();
        // One that the key has just closed is forgotten before the next key.
        const bool wasClosed = std::exchange(m_isClosed, current && !current->IsActive());
        EXPECT_TRUE(current == last || (m_isClosed && !wasClosed))
            << "the back key goes to " << NameOf(current) << " instead of " << NameOf(last);
    }

    std::vector<Shown> m_shown;  // popups last, in the order in which they were opened
    bool m_isClosed = false;     // whoever has the key
};
