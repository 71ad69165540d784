/*
 * Moves copies of one dot at random over a map area, puts a random name on a label and shows edge
 * marks by the yaw of the view. EnemyMinimapDisplay creates its dots in OnWake, and OnEnable
 * starts one routine for each, so the dots must exist by then. A routine picks a random target,
 * moves its dot there and repeats until the dot is gone.
 */
#include "game/battle/display/minimap.h"

#include <algorithm>
#include <cmath>

#include "core/random.h"
#include "game/rules/common_define.h"
#include "world/world.h"

COMPONENT(EnemyMinimapDisplay, Component)
COMPONENT(UIIngameMinimapEnemy, Component)
COMPONENT(UISideEnd, MonoBehaviourObject)

static constexpr int DOT_COUNT = 8;
static constexpr const char* NAMES_ON_MAP[] = {"Axle",   "Bolt",   "Clutch", "Diesel", "Exhaust", "Fender",
                                               "Gasket", "Hubcap", "Jack",   "Lugnut", "Piston",  "Sparky"};

void EnemyMinimapDisplay::OnWake() {
    if (!m_minimap || !m_orgEnemy) return;
    // Half the size, because NewPos picks from minus to plus this range: a map of 200 by 100 gives
    // x from -100 to 100 and y from -50 to 50.
    m_rangeMove = Vector2(m_minimap->width, m_minimap->height) * 0.5f;
    for (int i = 0; i < DOT_COUNT; ++i) {
        const Ref<Object> dot = m_orgEnemy->Copy(m_minimap->Host());
        dot->SetLocalScale({1, 1, 1});
        dot->SetLocalPosition(NewPos());
        Show(dot);
        m_listEnemies.push_back(dot);
    }
}

void EnemyMinimapDisplay::OnEnable() {
    for (const Ref<Object>& dot : m_listEnemies) Start(coMoveEnemy(dot));
}

Vector3 EnemyMinimapDisplay::NewPos() const {
    return {Random::Float(-m_rangeMove.x, m_rangeMove.x), Random::Float(-m_rangeMove.y, m_rangeMove.y), 0};
}

Routine EnemyMinimapDisplay::coMoveEnemy(Ref<Object> dot) {
    while (dot) {
        const Vector3 from = dot->LocalPosition(), to = NewPos();
        // The divisor is a speed in units per second, drawn anew for each leg. A distance of 60 at
        // speed 20 takes 3 seconds.
        const float seconds = distance(from, to) / Random::Float(10, 30);
        const double start = WorldClock().now;
        for (float progress = 0; progress < 1;) {
            co_await NextFrame();
            // The dot can be destroyed during the wait, so the check at the top of the outer loop
            // is not enough.
            if (!dot) co_return;
            // If the target equals the start, the leg takes 0 seconds; it then counts as finished,
            // which avoids dividing by 0.
            progress = seconds > 0 ? std::min(float(WorldClock().now - start) / seconds, 1.f) : 1;
            dot->SetLocalPosition(from + (to - from) * progress);
        }
    }
}

void UIIngameMinimapEnemy::OnStart() {
    m_labelName->SetText(NAMES_ON_MAP[Random::Int(0, int(std::size(NAMES_ON_MAP)))]);
}

void UISideEnd::OnStart() {
    Show(objLeft, false);
    Show(objRight, false);
    SetActive(true);
}

void UISideEnd::IsSideEnd(float yaw) {
    if (!objLeft || !objRight) return;
    // The comparison is exact, so a mark needs a yaw that was limited to this very value. Slightly
    // less hides both marks.
    if (std::abs(yaw) == CommonDefine::CAMERA_ROTATION_Y) return Show(yaw > 0 ? objRight : objLeft);
    Show(objLeft, false);
    Show(objRight, false);
}
